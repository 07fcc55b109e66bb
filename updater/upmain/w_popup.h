#pragma once

#include "runtime/controls/controls.h"
#include "runtime/windows/window.h"

/// Slides into the corner of the screen, asks to close the suite's programs, and slides out again. It takes the keyboard
/// from nobody, who may be typing an invoice, and lets the frame be closed.
class w_popup : public rt::window
{
public:
    w_popup();

    // clang-format off
    rt::static_text st_msg   {this, "st_msg",   {114, 276, 1262, 304}, "    请关闭“Quellon”，以便程序升级。谢谢！", {.face = "楷体_GB2312", .size = 16, .bold = true, .colour = rt::colour::dark_red}};
    rt::static_text st_title {this, "st_title", {434,  88,  544, 108}, "提示信息", {.align = rt::alignment::centre, .face = "楷体_GB2312", .size = 18, .bold = true, .colour = rt::colour::dark_red}};
    // clang-format on
};
