#include "ftshell/w_splash.h"

static const rt::registered<w_splash> registration("w_splash");

w_splash::w_splash() : w_ancestor("w_splash", "", {1989, 1172}, rt::window_kind::response, {.title_bar = false})
{
    open += [this] {
        start_timer(2);
        post([this] { pointer.emplace(); });
    };
    // clang-format off
    timer            += [this] { close_window(); };
    p_splash.clicked += [this] { close_window(); };
    // clang-format on
}
