#pragma once

#include "ftcontrols/uo_controls.h"
#include "ftcontrols/uo_datawindow.h"
#include "ftcontrols/w_ancestor.h"

/// One saved taxpayer, to be added or changed.
class w_cyxx_nsrsbh_zjxg : public w_ancestor
{
public:
    w_cyxx_nsrsbh_zjxg();

    // clang-format off
    uo_commandbutton cb_back {this, "cb_back", {2071, 1144,  302,  100}, "返回[&B]", {.tag = "退出！",     .tab = 10}};
    uo_commandbutton cb_save {this, "cb_save", {1687, 1144,  302,  100}, "保存[&S]", {.tag = "保存数据！", .tab = 20}};
    uo_datawindow    dw_show {this, "dw_show", {  59,   56, 2309, 1044}, "d_cyxx_nsrsbh_zjxg", {.tooltiptype = 0, .tab = 30}};
    // clang-format on
};
