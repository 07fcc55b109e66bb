#pragma once

#include "ftcommon/invoice/invoice_number.h"
#include "ftcontrols/ticked_list.h"
#include "ftcontrols/uo_controls.h"
#include "ftcontrols/uo_datawindow.h"
#include "ftcontrols/w_ancestor.h"

/// The list of such a window: the invoices within its conditions whose flag passes, "fpbz <> '1'".
rt::definition issued_invoice_list(const QString &flag_condition);

/// Finds issued invoices by day, code, number and machine, and lets the operator tick some. What is done with these is the
/// business of the windows made from it; each places its button for that at `action_place`, with tab order 50.
class w_issued_invoices : public w_ancestor
{
public:
    // clang-format off
    uo_statictext    st_result {this, "st_result", {2930,  340,  320,   92}, "", {.align = rt::alignment::centre, .size = 11}};
    uo_commandbutton cb_query  {this, "cb_query",  {2967,  104,  256,   92}, "查询[&Q]", {.tag = "查询发票明细！", .tab = 20}};
    uo_commandbutton cb_exit;
    uo_commandbutton cb_select {this, "cb_select", {2199, 1532,  302,  100}, "全选[&A]", {.tag = "选择数据！", .tab = 40, .enabled = false}};
    uo_statictext    st_show   {this, "st_show",   {  50,  680,   59,  752}, "查询结果︵双击查看详细信息 ︶"};
    uo_statictext    st_query  {this, "st_query",  {  50,  148,   59,  200}, "查询条件"};
    uo_datawindow    dw_show;
    uo_datawindow    dw_query  {this, "dw_query",  { 137,   40, 2738,  432}, "d_fpzf_cxtj", {.tab = 10}};
    uo_groupbox      gb_query  {this, "gb_query",  {2912,   16,  357,  240}, ""};
    uo_groupbox      gb_result {this, "gb_result", {2912,  260,  357,  212}, " 结果条数 "};
    // clang-format on

protected:
    struct particulars
    {
        QString class_name, title;
        QString list;                     ///< the name of its `issued_invoice_list`
        bool numbers_by_template = false; ///< invoice numbers are as long as the disk says; else 8 digits
        int list_tab = 30, exit_tab = 60;
    };
    static constexpr rt::place action_place {2583, 1532, 302, 100};

    explicit w_issued_invoices(const particulars &its);

    /// Once the window is on the screen; false closes it. Tells the operator itself.
    virtual bool may_begin() = 0;
    /// The button that acts on the ticked invoices; it is enabled while there are any.
    virtual rt::control &action() = 0;
    /// At a double click; shows the invoice's details.
    virtual void open_row(long row);

    std::vector<invoice_number> ticked_invoices() const; ///< from the top

    rt::event<> querying {this, "querying"}; ///< the conditions have passed, and the list is about to be replaced
    ticked_list ticks {dw_show, cb_select, [this](long ticked) { action().enable(ticked > 0); }};

private:
    void ue_open();
    void query();

    const bool numbers_by_template;
};
