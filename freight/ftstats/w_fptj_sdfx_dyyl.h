#pragma once

#include "ftcontrols/uo_controls.h"
#include "ftcontrols/w_ancestor.h"
#include "ftstats/time_graphs.h"

/// What the window is opened with.
struct enlarged_graph
{
    time_points figures;
    time_graph shows;
    QString style;
};

/// One graph of the time-point analysis, large and with its totals, for printing.
class w_fptj_sdfx_dyyl : public w_ancestor
{
public:
    w_fptj_sdfx_dyyl();

    // clang-format off
    uo_statictext    st_msg   {this, "st_msg",   {  50, 1520, 3223,   96}, ""};
    uo_commandbutton cb_print {this, "cb_print", {2592, 1616,  302,  100}, "打印[&P]", {.tag = "打印实点分析统计结果", .tab = 20, .enabled = false}};
    uo_commandbutton cb_back  {this, "cb_back",  {2976, 1616,  302,  100}, "返回[&B]", {.tag = "退出实点分析统计打印预览", .tab = 10}};
    rt::graph        gr_show  {this, "gr_show",  {  50,   44, 3223, 1456}, ""};
    // clang-format on

private:
    void draw();
    void print();
};
