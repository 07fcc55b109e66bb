#include "fthelp/w_about.h"

static const rt::registered<w_about> registration("w_about");

w_about::w_about() : w_ancestor("w_about", "关于", {1170, 804}, rt::window_kind::response)
{
    cb_ok.clicked += [this] { close_window(); };
}
