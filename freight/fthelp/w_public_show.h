#pragma once

#include "ftcontrols/uo_controls.h"
#include "ftcontrols/w_ancestor.h"

/// The notice that stands while the program works and answers nothing. Shown by `rt::popup`.
class w_public_show : public w_ancestor
{
public:
    w_public_show();

    uo_statictext st_msg {
        this, "st_msg", {183, 96, 782, 72}, "正在处理数据请稍等！", {.align = rt::alignment::centre, .size = 12, .bold = true}};
};
