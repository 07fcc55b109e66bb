#pragma once

#include "ftcommon/invoice/nvo_fpmx2skpxx.h"
#include "ftcommon/issuing/invoice_rules.h"
#include "ftcontrols/uo_controls.h"
#include "ftcontrols/uo_datawindow.h"
#include "ftcontrols/w_ancestor.h"
#include "ftsingle/invoice_pick_lists.h"

/// The form on which one invoice is entered, laid out like the printed one: its fields with their pick lists, its fee
/// items, its totals. What becomes of the invoice is the business of the windows made from it.
class w_invoice_entry : public w_ancestor
{
public:
    // clang-format off
    uo_commandbutton cb_add   {this, "cb_add",   {3054,  864,  256,   92}, "增加[&I]", {.tag = "增加项目！", .tab = 30}};
    uo_commandbutton cb_del   {this, "cb_del",   {3054,  992,  256,   92}, "删除[&D]", {.tag = "删除项目！", .tab = 40}};
    uo_datawindow    dw_qtxm2 {this, "dw_qtxm2", {2034,  744,  896,  488}, "d_dzkj_zskj_qtxm2", {.visible = false}};
    uo_datawindow    dw_qtxm1 {this, "dw_qtxm1", { 137,  748, 1723,  488}, "d_dzkj_zskj_qtxm1", {.tab = 20, .vertical_scroll = true}};
    uo_datawindow    dw_main  {this, "dw_main",  {  14,   16, 3022, 1640}, "d_dzkj_zskj", {.tab = 10}};
    // clang-format on

protected:
    w_invoice_entry(const QString &class_name, const QString &title, rt::window_kind kind = rt::window_kind::sheet);

    /// Fills the pick lists and reads the disk's tax rates; false when these cannot be read.
    bool wf_dzkj_initial_datastore();
    /// The office may change them while the form is open.
    bool wf_dzkj_read_szsm();
    /// Takes over what is being typed. False when it does not fit: its field has told that and has the focus.
    bool accept_entries();
    /// The totals follow the fee items; with a row, all take its tax-included flag. False without a tax rate.
    bool wf_dzkj_calculate_hjje(long flag_row = 0);

    /// Whether the invoice passes the rules, at the tax rates that the disk has now; else the operator has been told.
    bool wf_dzkj_check_fpmx();
    /// For a button that may lead nowhere: who has clicked it, or pressed its access key, then goes on in the field where he was.
    void work_and_come_back(rt::control &button, const std::function<void()> &work);
    void let_enter(bool on);
    /// Tells why an invoice is refused and leads to where it can be mended.
    void wf_dzkj_msgerr(const invoice_refusal &refused);
    virtual void wf_dzkj_control_invalid(); ///< locks the form: only the way out is left
    virtual rt::control &way_out() = 0;

    rt::event<> edited {this, "edited"}; ///< the operator has changed the invoice

    const invoice_stores invoice {dw_main, dw_qtxm1, dw_qtxm2};
    invoice_rules rules;
    invoice_pick_lists pick_lists;
    nvo_fpmx2skpxx iuo_skpxx;

private:
    void watch_focus();
    void fix_carrier();
    void typed_in_main(const QString &column, const QString &text);
    void changed_in_main(long row, const QString &column, const QString &text);
    void main_list_opens(const QString &column);
    void pick_saved_party(int key, int modifiers);

    void typed_in_fees(const QString &column, const QString &text);
    void changed_in_fees(long row, const QString &column);
    void enter_in_fees();
    void pick_saved_fee(int key, int modifiers);
    void add_fee_item();
    void delete_fee_item();

    rt::control *last_focused_ = nullptr; ///< what the keyboard has left last
};
