#pragma once

#include "ftcontrols/uo_controls.h"
#include "ftcontrols/uo_datawindow.h"
#include "runtime/windows/window.h"

/// What fills the frame behind all sheets: a picture, and the status bar along its lower edge.
class w_back : public rt::window
{
public:
    w_back();

    // clang-format off
    uo_datawindow dw_status_bar {this, "dw_status_bar", {0, 800, 6999,  92}, "d_status_bar", {.on_top = true, .border = rt::border::none}};
    uo_picture    p_back        {this, "p_back",        {0,   0,  887, 616}, ".\\image\\back.gif"};
    // clang-format on

private:
    void lay_out();
    void show_status();
};
