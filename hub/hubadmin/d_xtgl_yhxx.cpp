#include "ftadmin/user_form.h"
#include "runtime/windows/registry.h"

/// The forms in which one user is added and changed.
namespace {

const rt::registered<rt::definition> add_form("d_xtgl_yhxx_register", [] { return user_form(10, 40, ""); });
const rt::registered<rt::definition> change_form("d_xtgl_yhxx_modify", [] { return user_form(0, 0, "*********"); });

} // namespace
