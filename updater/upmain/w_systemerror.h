#pragma once

#include "runtime/controls/controls.h"
#include "runtime/grid/grid.h"
#include "runtime/windows/window.h"

/// Tells of a run-time error; the operator decides whether the updater goes on.
class w_systemerror : public rt::window
{
public:
    w_systemerror();

    // clang-format off
    rt::command_button cb_exit     {this, "cb_exit",     {1947, 1256,  302,  100}, "终止[&X]", {.tag = "终止程序！",     .tab = 30}};
    rt::command_button cb_continue {this, "cb_continue", {1563, 1256,  302,  100}, "继续[&C]", {.tag = "继续运行程序！", .tab = 20}};
    rt::grid           dw_show     {this, "dw_show",     {  59,   56, 2185, 1152}, "d_systemerror", {.enabled = false}};
    // clang-format on
};
