#pragma once

#include "ftcommon/invoice/nvo_fpmx2skpxx.h"
#include "ftcontrols/uo_controls.h"
#include "ftcontrols/uo_datawindow.h"
#include "ftcontrols/w_ancestor.h"

/// One month's invoices as the tax-control disk holds them; the database has no part in it.
class w_qdgl_fpqd : public w_ancestor
{
public:
    w_qdgl_fpqd();

    // clang-format off
    uo_commandbutton cb_save    {this, "cb_save",    {2199, 1532,  302,  100}, "保存[&S]", {.tag = "保存查询结果！",               .tab = 40, .enabled = false}};
    uo_statictext1   st_explain {this, "st_explain", { 466, 1444, 2455,   48}};
    uo_statictext    st_tj      {this, "st_tj",      { 219,   48,  718,   48}, "请输入需要查询的相关信息："};
    uo_commandbutton cb_query   {this, "cb_query",   {2793,   28,  256,   92}, "查询[&Q]", {.tag = "查询所属期内的发票明细清单！", .tab = 50}};
    uo_statictext    st__date   {this, "st__date",   {1253,   48,  402,   56}, "清单所属期：", {.align = rt::alignment::right}};
    uo_editmask      em_date    {this, "em_date",    {1691,   32,  434,   84}, "",         {.tag = "请输入清单所属期！",           .tab = 20, .mask = "yyyy-mm", .auto_skip = true}};
    uo_commandbutton cb_print   {this, "cb_print",   {2583, 1532,  302,  100}, "打印[&P]", {.tag = "打印查询结果！",               .tab = 30, .enabled = false}};
    uo_commandbutton cb_exit    {this, "cb_exit",    {2967, 1532,  302,  100}, "退出[&X]", {.tag = "退出发票明细清单！",           .tab = 10}};
    uo_datawindow    dw_show    {this, "dw_show",    {  55,  152, 3214, 1260}, "d_qdgl_fpqd",      {.tooltiptype = 0, .horizontal_scroll = true, .vertical_scroll = true}};
    uo_datawindow    dw_print   {this, "dw_print",   {1678,  788,  686,  400}, "d_qdgl_fpqd_dyyl", {.visible = false}};
    // clang-format on

    /// Puts each row's date into `jqbh`; an empty list gets one row of dashes.
    static void wf_write_fpmx(rt::store &adw_print);

private:
    void ue_open();
    void offer_month(const QDate &day);
    std::optional<QDate> entered_month(); ///< its first day; none when the operator has been told what is wrong
    void query();
    bool read_month(QStringList &unread_days);

    QDate idate_ssrq; ///< first day of the listed month
    QDateTime idt_skpdate;
    rt::store ids_main {"d_qdgl_fpqd"}, ids_qtxm1 {"d_qdgl_fpqd_qtxm1"}, ids_qtxm2 {"d_qdgl_fpqd_qtxm2"};
    const invoice_stores invoices {ids_main, ids_qtxm1, ids_qtxm2};
    nvo_fpmx2skpxx iuo_skpxx;
};
