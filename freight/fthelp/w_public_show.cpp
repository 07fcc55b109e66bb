#include "fthelp/w_public_show.h"

static const rt::registered<w_public_show> registration("w_public_show");

w_public_show::w_public_show() : w_ancestor("w_public_show", "", {1102, 260}, rt::window_kind::popup, {.title_bar = false}) {}
