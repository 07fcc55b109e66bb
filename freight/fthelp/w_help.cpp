#include "fthelp/w_help.h"

static const rt::registered<w_help> registration("w_help");

w_help::w_help() : w_ancestor("w_help", "在线帮助", {1618, 1056}, rt::window_kind::response)
{
    cb_ok.clicked += [this] { close_window(); };
}
