/*
 * Combines a query form, a list of log entries with ticks, and buttons that act on either. `ticks`
 * reports the number of ticked rows to `follow_ticks`, which enables deletion and backup, while
 * `follow_rows` reacts to a change of the rows themselves. The arguments of the last query outlive
 * later edits of the form.
 */
#pragma once

#include "ftcontrols/ticked_list.h"
#include "ftcontrols/uo_controls.h"
#include "ftcontrols/uo_datawindow.h"
#include "ftcontrols/w_ancestor.h"

/// The operation log: its rows are queried, deleted, written to a file and added from one.
class w_xtgl_rzgl : public w_ancestor
{
public:
    w_xtgl_rzgl();

    // clang-format off
    uo_commandbutton cb_exit    {this, "cb_exit",    {2967, 1532,  302, 100}, "退出[&X]", {.tag = "退出日志管理！", .tab = 70}};
    uo_commandbutton cb_restore {this, "cb_restore", {2583, 1532,  302, 100}, "恢复[&R]", {.tag = "恢复日志！",     .tab = 60}};
    uo_commandbutton cb_backup  {this, "cb_backup",  {2199, 1532,  302, 100}, "备份[&B]", {.tag = "备份日志！",     .tab = 50}};
    uo_commandbutton cb_del     {this, "cb_del",     {1815, 1532,  302, 100}, "删除[&D]", {.tag = "删除日志记录！", .tab = 40}};
    uo_commandbutton cb_select  {this, "cb_select",  {1431, 1532,  302, 100}, "全选[&A]", {.tag = "选择日志记录！", .tab = 30}};
    uo_commandbutton cb_query   {this, "cb_query",   {2962,  104,  274,  92}, "查询[&Q]", {.tag = "查询操作日志！", .tab = 20}};
    uo_statictext    st_result  {this, "st_result",  {2930,  340,  320,  92}, "0",        {.align = rt::alignment::centre, .size = 11}};
    uo_datawindow    dw_show    {this, "dw_show",    { 137,  512, 3131, 992}, "d_xtgl_rzgl",       {.tooltiptype = 0, .horizontal_scroll = true, .vertical_scroll = true}};
    uo_datawindow    dw_query   {this, "dw_query",   { 137,   40, 2738, 432}, "d_xtgl_rzgl_query", {.tooltiptype = 0, .tab = 10}};
    uo_statictext    st_show    {this, "st_show",    {  50,  812,   59, 344}, "查  询  结  果"};
    uo_statictext    st_query   {this, "st_query",   {  50,  148,   59, 200}, "查询条件"};
    uo_groupbox      gb_query   {this, "gb_query",   {2912,   16,  357, 240}, "",           {.tooltiptype = 0}};
    uo_groupbox      gb_result  {this, "gb_result",  {2912,  260,  357, 212}, " 结果条数 ", {.tooltiptype = 0}};
    // clang-format on

private:
    void preset_conditions();
    void follow_ticks(long ticked);
    // To be called whenever the rows of `dw_show` were replaced or removed; it also has the ticks
    // counted anew.
    void follow_rows();
    // False after the first fault, which has then been shown and has the focus.
    bool check_conditions();
    // Returns false in every case, so that a check can end with `return refuse(...)`.
    bool refuse(const QString &column, const QString &why);
    void query();
    void retrieve();
    void delete_rows();
    void back_up_rows();
    // Writes the ticked rows only, in the order in which `ticks` lists them.
    bool write_ticked(const QString &file);
    void restore_rows();

    // Declared after `dw_show` and `cb_select`, since members are constructed in the order of
    // declaration and this one refers to both.
    ticked_list ticks {dw_show, cb_select, [this](long ticked) { follow_ticks(ticked); }};
    // Empty until the first query has passed its checks; then first moment, last moment, id
    // pattern, `yhlx` and `czlx`.
    std::vector<rt::value> last_query; ///< its arguments
};
