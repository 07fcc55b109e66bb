/*
 * Fills dw_show with the error on opening; continuing closes just this window, while the exit
 * button halts the whole program.
 */
#include "upmain/w_systemerror.h"

#include "ftshell/error_form.h"
#include "runtime/windows/application.h"

static const rt::registered<w_systemerror> registration("w_systemerror");

w_systemerror::w_systemerror() : rt::window("w_systemerror", "系统错误", {2313, 1480}, rt::window_kind::response, {.icon = "AppIcon!"})
{
    // clang-format off
    open                += [this] { show_error(dw_show); };
    cb_continue.clicked += [this] { close_window(); };
    cb_exit.clicked     += [] { rt::halt(); };
    // clang-format on
}
