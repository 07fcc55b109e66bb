#pragma once

#include "ftcontrols/uo_controls.h"
#include "ftcontrols/uo_datawindow.h"
#include "ftcontrols/w_ancestor.h"

/// Saved taxpayers of one party kind, with the tree of their codes.
class w_cyxx_nsrsbh : public w_ancestor
{
public:
    w_cyxx_nsrsbh();

    // clang-format off
    uo_commandbutton cb_select {this, "cb_select", {1106, 1356,  302,  100}, "全选[&A]", {.tag = "选择数据！", .tab = 20}};
    uo_commandbutton cb_exit   {this, "cb_exit",   {2624, 1356,  302,  100}, "退出[&X]", {.tag = "退出！",     .tab = 10}};
    uo_commandbutton cb_modify {this, "cb_modify", {2245, 1356,  302,  100}, "修改[&M]", {.tag = "修改数据！", .tab = 50}};
    uo_commandbutton cb_del    {this, "cb_del",    {1865, 1356,  302,  100}, "删除[&D]", {.tag = "删除数据！", .tab = 40}};
    uo_commandbutton cb_add    {this, "cb_add",    {1486, 1356,  302,  100}, "增加[&I]", {.tag = "增加数据！", .tab = 30}};
    uo_datawindow    dw_bm     {this, "dw_bm",     { 869,  100, 1998, 1164}, "d_cyxx_nsrsbh", {.tooltiptype = 0, .horizontal_scroll = true, .vertical_scroll = true}};
    uo_treeview      tv_bm     {this, "tv_bm",     { 114,   96,  713, 1164}, {.tooltiptype = 0}};
    uo_groupbox      gb_bm     {this, "gb_bm",     {  59,   32, 2862, 1276}, ""};
    // clang-format on
};
