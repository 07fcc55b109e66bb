/*
 * Slides in, starts a timer of 6 seconds and closes when it fires.
 */
#include "upmain/w_popup.h"

static const rt::registered<w_popup> registration("w_popup");

w_popup::w_popup() : rt::window("w_popup", "", {1499, 800}, rt::window_kind::popup, {.title_bar = false, .icon = "AppIcon!"})
{
    constexpr int sliding_seconds = 2, shown_seconds = 6;
    // clang-format off
    open  += [this] { slide_in(sliding_seconds); start_timer(shown_seconds); };
    timer += [this] { close_window(); };
    // Done here, so that a close from w_update::close_companions slides out too.
    close += [this] { slide_out(sliding_seconds); };
    // clang-format on
}
