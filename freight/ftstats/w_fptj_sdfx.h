/*
 * Declares a window that turns one set of figures into six graphs. The operator gives a period, a
 * run fills the figures, and each graph draws its own view of them. The table of graphs holds
 * references to the controls above it, so a graph that is added needs a row there to be set up,
 * drawn and enlarged.
 */
#pragma once

#include "ftcontrols/uo_controls.h"
#include "ftcontrols/w_ancestor.h"
#include "ftstats/time_graphs.h"

/// Six graphs of when invoices are issued; a double click enlarges one.
class w_fptj_sdfx : public w_ancestor
{
public:
    w_fptj_sdfx();

    // clang-format off
    uo_statictext      st_clew         {this, "st_clew",         { 160, 1548,  814,  64}, "双击图表可以放大查看！", {.size = 11, .bold = true}};
    // The graphs stand in two rows of three: counts above, at y 152, and amounts below, at y 832.
    // From left to right they go by month, weekday and hour.
    rt::graph          gr_hour_money   {this, "gr_hour_money",   {2208,  832, 1065, 668}, ""};
    rt::graph          gr_day_money    {this, "gr_day_money",    {1129,  832, 1065, 668}, ""};
    rt::graph          gr_month_money  {this, "gr_month_money",  {  50,  832, 1065, 668}, ""};
    rt::graph          gr_hour_number  {this, "gr_hour_number",  {2208,  152, 1065, 668}, ""};
    rt::graph          gr_day_number   {this, "gr_day_number",   {1129,  152, 1065, 668}, ""};
    rt::graph          gr_month_number {this, "gr_month_number", {  50,  152, 1065, 668}, ""};
    uo_commandbutton   cb_exit         {this, "cb_exit",         {2967, 1532,  302, 100}, "退出[&X]", {.tag = "退出实点分析统计！", .tab = 40}};
    uo_commandbutton   cb_stat         {this, "cb_stat",         {2789,   16,  302, 100}, "统计[&T]", {.tag = "实点分析统计！",     .tab = 30}};
    // Hidden with its label, yet still in use: opening sets its text, and an enlarged graph takes
    // its style from it.
    uo_dropdownlistbox ddlb_way        {this, "ddlb_way",        {1705, 1540,  663, 492}, "", {.tag = "请选择图像显示风格！", .visible = false, .sorted = true, .editable = true}};
    uo_editmask        em_zzrq         {this, "em_zzrq",         {1682,   32,  402,  84}, "", {.tag = "请输入发票开具的终止日期！", .tab = 20, .mask = "yyyy-mm-dd"}};
    uo_editmask        em_qsrq         {this, "em_qsrq",         { 603,   32,  402,  84}, "", {.tag = "请输入发票开具的起始日期！", .tab = 10, .mask = "yyyy-mm-dd"}};
    uo_statictext      st_way          {this, "st_way",          {1394, 1556,  283,  64}, "显示风格：", {.visible = false}};
    uo_statictext      st_zzrq         {this, "st_zzrq",         {1271,   48,  389,  48}, "开票终止日期："};
    uo_statictext      st_qsrq         {this, "st_qsrq",         { 192,   48,  389,  48}, "开票起始日期："};
    // clang-format on

private:
    // Runs on opening; sets the period to this month and prepares the graphs before anything is
    // counted.
    void preset();
    // Clears all six graphs when the counting fails.
    void run();
    void apply_style();
    // `which` is the view from the table row of the graph that was double-clicked.
    void enlarge(const time_graph &which);

    // clang-format off
    const std::pair<rt::graph &, time_graph> graphs[6] = {
        {gr_month_number, {time_points::count,  time_points::month}},
        {gr_day_number,   {time_points::count,  time_points::weekday}},
        {gr_hour_number,  {time_points::count,  time_points::hour}},
        {gr_month_money,  {time_points::amount, time_points::month}},
        {gr_day_money,    {time_points::amount, time_points::weekday}},
        {gr_hour_money,   {time_points::amount, time_points::hour}},
    };
    // clang-format on
    time_points figures; ///< of the last run
};
