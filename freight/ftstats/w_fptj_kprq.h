/*
 * A window for statistics by day: two date fields and three check boxes set the conditions, one
 * list shows the result, and buttons run, print, save and leave. The controls are public members
 * that add themselves to the window by `this`, while the work is done in private methods that the
 * constructor ties to the buttons.
 */
#pragma once

#include "ftcontrols/uo_controls.h"
#include "ftcontrols/uo_datawindow.h"
#include "ftcontrols/w_ancestor.h"

/// Count and sums of the invoices of each day.
class w_fptj_kprq : public w_ancestor
{
public:
    // Only ties the handlers. Opening the window fills in this month's dates but reads no
    // invoices; that waits for `cb_stat`.
    w_fptj_kprq();

    // clang-format off
    uo_commandbutton cb_print {this, "cb_print", {2199, 1532,  302,  100}, "打印[&P]", {.tag = "打印统计结果！", .tab = 40, .enabled = false}};
    uo_checkbox      cbx_zf   {this, "cbx_zf",   {2843,   52,  370,   60}, "作废发票", {.tag = "统计作废发票！", .checked = true}};
    uo_checkbox      cbx_fs   {this, "cbx_fs",   {2459,   52,  370,   60}, "负数发票", {.tag = "统计负数发票！", .checked = true}};
    // All three kinds start ticked, so a first run covers them all. With none ticked, `run` asks
    // for a kind and reads nothing.
    uo_checkbox      cbx_zs   {this, "cbx_zs",   {2075,   52,  370,   60}, "正数发票", {.tag = "统计正数发票！", .checked = true}};
    uo_commandbutton cb_exit  {this, "cb_exit",  {2967, 1532,  302,  100}, "退出[&X]", {.tag = "退出开具日期统计！", .tab = 60}};
    // Disabled at first, like `cb_print`: there is nothing to save until a run has found rows.
    uo_commandbutton cb_save  {this, "cb_save",  {2583, 1532,  302,  100}, "保存[&S]", {.tag = "保存统计结果！", .tab = 50, .enabled = false}};
    uo_commandbutton cb_stat  {this, "cb_stat",  {1815, 1532,  302,  100}, "统计[&T]", {.tag = "统计发票明细！", .tab = 30}};
    uo_editmask      em_zzrq  {this, "em_zzrq",  {1399,   32,  402,   84}, "", {.tag = "请输入发票开具的终止日期！", .tab = 20, .mask = "yyyy-mm-dd"}};
    // The `.tab` numbers rise from here through the end date and the buttons to `cb_exit`, against
    // the order of declaration.
    uo_editmask      em_qsrq  {this, "em_qsrq",  { 530,   32,  402,   84}, "", {.tag = "请输入发票开具的起始日期！", .tab = 10, .mask = "yyyy-mm-dd"}};
    uo_statictext    st_zzrq  {this, "st_zzrq",  {1010,   48,  389,   48}, "开具终止日期："};
    uo_statictext    st_qsrq  {this, "st_qsrq",  { 146,   48,  389,   48}, "开票起始日期："};
    uo_statictext    st_show  {this, "st_show",  {  55,  496,   59,  636}, "统        计        结        果"};
    uo_datawindow    dw_show  {this, "dw_show",  { 137,  152, 3136, 1344}, "d_fptj_kprq", {.horizontal_scroll = true, .vertical_scroll = true}};
    uo_groupbox      gb_fpbz  {this, "gb_fpbz",  {1929,    0, 1344,  136}, ""};
    // clang-format on

private:
    QString kind_mask() const;
    // Leaves the list and `shown` as they were when the period is not accepted or no kind is
    // ticked.
    void run();

    // A store without a control, used for printing only; its layout is made from that of
    // `dw_show`.
    rt::store dw_print {"d_fptj_kprq_dyyl"};
    shown_conditions shown; ///< of the last run
};
