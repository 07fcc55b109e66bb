#pragma once

#include "ftcommon/disk/nvo_skpcmd.h"
#include "ftcontrols/uo_controls.h"
#include "ftcontrols/uo_datawindow.h"
#include "ftcontrols/w_ancestor.h"
#include "ftreports/stock_report.h"

/// The invoice numbers that the disk held, received and used in one of its last three months.
class w_qdgl_fplycybb : public w_ancestor
{
public:
    w_qdgl_fplycybb();

    // clang-format off
    uo_datawindow    dw_print {this, "dw_print", {1426,  760,  686,  400}, "d_qdgl_fplycybb_dyyl", {.visible = false}};
    uo_commandbutton cb_print {this, "cb_print", {2583, 1532,  302,  100}, "打印[&P]", {.tag = "打印发票领用存月报表！", .tab = 30, .enabled = false}};
    uo_commandbutton cb_exit  {this, "cb_exit",  {2967, 1532,  302,  100}, "退出[&X]", {.tag = "退出发票领用存月报表！", .tab = 10}};
    uo_commandbutton cb_tj    {this, "cb_tj",    {2830,   36,  256,   92}, "统计[&T]", {.tag = "统计发票领用存月报表！", .tab = 20}};
    uo_radiobutton   rb_date3 {this, "rb_date3", {1979,   52,  480,   60}, "",         {.size = 10, .checked = true}};
    uo_radiobutton   rb_date2 {this, "rb_date2", {1408,   52,  480,   60}, "",         {.size = 10}};
    uo_radiobutton   rb_date1 {this, "rb_date1", { 841,   52,  480,   60}, "",         {.size = 10}};
    uo_statictext    st_title {this, "st_title", { 261,   56,  480,   56}, "报表所属年月：", {.size = 10}};
    uo_datawindow    dw_show  {this, "dw_show",  {  55,  164, 3214, 1328}, "d_qdgl_fplycybb", {.tooltiptype = 0, .horizontal_scroll = true, .vertical_scroll = true}};
    // clang-format on

private:
    void ue_open();
    void offer_months(const QDate &today);
    void wf_tj_data();
    QStringList wf_tj_fpmx(stock_months &months); ///< the days that were not read completely
    bool wf_tj_fpdxx(stock_months &months);

    const std::array<uo_radiobutton *, 3> month_buttons {&rb_date1, &rb_date2, &rb_date3};
    QDateTime idt_skpdate;
    QDate shown_month;
    nvo_skpcmd iuo_cmd;
};
