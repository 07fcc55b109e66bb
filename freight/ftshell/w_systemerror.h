#pragma once

#include "ftcontrols/uo_controls.h"
#include "ftcontrols/uo_datawindow.h"
#include "ftcontrols/w_ancestor.h"

/// Tells of a run-time error; the operator decides whether the program goes on.
class w_systemerror : public w_ancestor
{
public:
    w_systemerror();

    // clang-format off
    uo_datawindow    dw_show     {this, "dw_show",     {  59,   56, 2185, 1152}, "d_systemerror", {.tooltiptype = 0, .enabled = false}};
    uo_commandbutton cb_print    {this, "cb_print",    {1179, 1256,  302,  100}, "打印[&P]", {.tag = "打印错误信息！", .tab = 30}};
    uo_commandbutton cb_continue {this, "cb_continue", {1563, 1256,  302,  100}, "继续[&C]", {.tag = "继续运行程序！", .tab = 20}};
    uo_commandbutton cb_exit     {this, "cb_exit",     {1947, 1256,  302,  100}, "终止[&X]", {.tag = "终止程序！",     .tab = 10}};
    // clang-format on

private:
    void print();
};
