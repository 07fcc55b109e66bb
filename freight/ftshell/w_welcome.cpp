#include "ftshell/w_welcome.h"

static const rt::registered<w_welcome> registration("w_welcome");
