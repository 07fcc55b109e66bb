#include "ftcommon/suite_users.h"
#include "runtime/registry.h"

static const rt::registered<rt::definition> registration("d_welcome", suite_users);
