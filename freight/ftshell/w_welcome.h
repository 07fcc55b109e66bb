#pragma once

#include "ftshell/login_window.h"
#include "globals.h"

/// The freight client's login window.
class w_welcome : public login_window
{
public:
    w_welcome() : login_window({2281, 1184}) {}

    uo_statictext st_name {
        this, "st_name", {1033, 216, 1193, 72}, gs_fpmc, {.align = rt::alignment::centre, .face = "楷体_GB2312", .size = 10, .bold = true}};
};
