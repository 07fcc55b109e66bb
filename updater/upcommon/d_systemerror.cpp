/*
 * Registers a white error_form under the name d_systemerror.
 */
#include "ftshell/error_form.h"
#include "runtime/windows/registry.h"

static const rt::registered<rt::definition> registration("d_systemerror", [] { return error_form(rt::colour::white); });
