#pragma once

#include "ftcontrols/uo_controls.h"
#include "ftcontrols/w_ancestor.h"
#include "runtime/windows/dialogs.h"

#include <optional>

/// A picture that goes by itself after two seconds, or at a click.
class w_splash : public w_ancestor
{
public:
    w_splash();

    uo_picture p_splash {this, "p_splash", {0, 0, 1989, 1172}, ".\\image\\splash.jpg", {.tag = "本软件正在启动，请稍等！"}};

private:
    std::optional<rt::wait_pointer> pointer; ///< over the picture; made when the window is open, since opening it puts all others away
};
