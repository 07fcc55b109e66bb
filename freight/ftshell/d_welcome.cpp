#include "ftcommon/suite/suite_users.h"
#include "runtime/windows/registry.h"

static const rt::registered<rt::definition> registration("d_welcome", suite_users);
