#pragma once

#include "ftcontrols/uo_controls.h"
#include "ftcontrols/uo_datawindow.h"
#include "ftparts/query_conditions.h"

/// A form of conditions above their result, which can be printed and exported. Its operation code makes it a query, a
/// statistic or the restore from the disk.
class uo_fpcx_fhxx : public rt::panel
{
public:
    /// What the three kinds of work are called.
    struct wording
    {
        QString verb, button, result, result_tip;
    };
    struct operation
    {
        enum kind { query, statistic, restore };

        QString czlx;
        kind is;
        QString title;
        /// The result's definition; with "_dyyl" appended, its print layout. Both stand in the library of the menu: `ftquery`,
        /// `ftstats` or `ftexchange`.
        QString list;
        bool by_taxpayer = false;
    };

    uo_fpcx_fhxx(rt::host *where, const QString &own_name, rt::place at, const QString &as_czlx);

    const operation &mode;
    const wording &words;

    // clang-format off
    uo_commandbutton cb_exit  {this, "cb_exit",  {2967,  548,  256,  92}, "退出[&X]",   {.tag = "退出" + mode.title + "！",     .tab = 60}};
    uo_commandbutton cb_save  {this, "cb_save",  {2967,  400,  256,  92}, "保存[&S]",   {.tag = "保存" + words.verb + "结果！", .tab = 50}};
    uo_commandbutton cb_print {this, "cb_print", {2967,  252,  256,  92}, "打印[&P]",   {.tag = "打印" + words.verb + "结果！", .tab = 30}};
    uo_commandbutton cb_query {this, "cb_query", {2967,  104,  256,  92}, words.button, {.tag = words.verb + "发票明细！",      .tab = 20}};
    uo_statictext1   st_hint  {this, "st_hint",  { 466, 1568, 2455,  48}};
    uo_datawindow    dw_show  {this, "dw_show",  { 137,  752, 3136, 788}, mode.list,    {.tag = words.result_tip, .tooltiptype = mode.by_taxpayer, .horizontal_scroll = true, .vertical_scroll = true}};
    uo_datawindow    dw_query {this, "dw_query", { 137,   24, 2757, 700}, {},           {.tag = "请输入" + words.verb + "条件！", .tab = 10}};
    uo_statictext    st_show  {this, "st_show",  {  50,  820,   59, 700}, words.result, {.align = rt::alignment::centre}};
    uo_statictext    st_query {this, "st_query", {  50,  188,   59, 344}, {},           {.align = rt::alignment::centre}};
    uo_groupbox      gb_query {this, "gb_query", {2926,    0,  347, 728}, {},           {.tooltiptype = 0}};
    // clang-format on

    rt::store dw_print {mode.list + "_dyyl"};

private:
    const condition_form &form() const { return mode.by_taxpayer ? condition_form::taxpayer() : condition_form::composite(); }
    bool lists_invoices() const { return mode.is != operation::statistic; }
    QString document_title() const { return mode.by_taxpayer ? "发票" + mode.title : mode.title; }

    void of_initial();
    void run();
    bool of_czlx_hffpmx(); ///< whether invoices were restored
    void offer_result(bool on);
    void print();

    query_conditions istr_field; ///< of the listed result
};
