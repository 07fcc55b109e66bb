/*
 * Holds the entry that issuing windows build on: the grids' events, the fee items' buttons and the
 * handling of refusals. Typing narrows a saved list or computes the totals anew, and an accepted
 * change completes a party or updates the totals. A derived window opens the form with `let_enter`
 * and calls `accept_entries` and `wf_dzkj_check_fpmx` before it issues. Refusals end in
 * `wf_dzkj_msgerr`, which locks the form, leads to the exit or puts the cursor on the cell
 * concerned.
 */
#include "ftsingle/w_invoice_entry.h"

#include "ftcommon/issuing/invoice_issue.h"
#include "ftcontrols/ticked_list.h"
#include "globals.h"
#include "runtime/windows/dialogs.h"
#include "runtime/windows/keys.h"

/// The other columns take any text.
static int refuse_amount(const QString &text)
{
    rt::message_box("错误信息", "“" + text + "”不能作为金额！");
    return 1;
}

w_invoice_entry::w_invoice_entry(const QString &class_name, const QString &title, rt::window_kind kind)
    : w_ancestor(class_name, title, {3333, 1752}, kind)
{
    open += [this] { fix_carrier(); };
    // Left until the window opens, because a derived window's own controls do not exist yet while
    // this constructor runs.
    open += [this] { watch_focus(); };

    // clang-format off
    dw_main.dropdown    += [this](const QString &column) { main_list_opens(column); };
    dw_main.editchanged += [this](long, const QString &column, const QString &text) { typed_in_main(column, text); };
    dw_main.itemchanged += [this](long row, const QString &column, const QString &text) { changed_in_main(row, column, text); };
    dw_main.keydown     += [this](int key, int modifiers) { pick_saved_party(key, modifiers); };
    dw_main.losefocus   += [this] { wf_dzkj_calculate_hjje(); };

    dw_qtxm1.dropdown    += [this](const QString &column) { pick_lists.narrow_by_held(dw_qtxm1, column); };
    dw_qtxm1.editchanged += [this](long, const QString &column, const QString &text) { typed_in_fees(column, text); };
    dw_qtxm1.itemchanged += [this](long row, const QString &column, const QString &) { changed_in_fees(row, column); };
    dw_qtxm1.itemerror   += [](long, const QString &, const QString &text) { return refuse_amount(text); };
    dw_qtxm1.keydown     += [this](int key, int modifiers) { pick_saved_fee(key, modifiers); };
    dw_qtxm1.enterkey    += [this] { enter_in_fees(); };
    dw_qtxm1.losefocus   += [this] { wf_dzkj_calculate_hjje(); };
    // clang-format on

    for (rt::grid *one : {&dw_main, &dw_qtxm1}) {
        // Covers what the operator enters. Code that changes a grid itself, such as
        // `delete_fee_item`, raises `edited` on its own.
        one->editchanged += [this] { edited.raise(); };
        one->itemchanged += [this] { edited.raise(); };
    }

    cb_add.clicked += [this] { add_fee_item(); };
    cb_del.clicked += [this] { work_and_come_back(cb_del, [this] { delete_fee_item(); }); };
}

void w_invoice_entry::watch_focus()
{
    for (rt::control *one : controls()) one->losefocus += [this, one] { last_focused_ = one; };
}

/// Who has walked to the button by keys comes from the one beside it, and stays.
void w_invoice_entry::work_and_come_back(rt::control &button, const std::function<void()> &work)
{
    // Noted before the work, whose dialogs may change `last_focused_`. The cast gives null when
    // the focus came from something other than a grid, and then nothing is done afterwards.
    auto *const from = dynamic_cast<rt::grid *>(last_focused_);
    work();
    if (from && button.has_focus()) from->come_back();
}

/// Who issues invoices for himself is the carrier.
void w_invoice_entry::fix_carrier()
{
    if (gs_kplx != "1") return;
    for (const char *column : {"cyrmc", "cyrsbh"}) {
        // A tab order of 0 keeps the cursor out of the field.
        dw_main.object(column).set_tab(0);
        dw_main.object(column).set_background(rt::colour::transparent);
    }
}

bool w_invoice_entry::wf_dzkj_initial_datastore()
{
    // The lists are offered whatever the reading below brings; that alone decides the result.
    pick_lists.offer(dw_main, dw_qtxm1);
    return wf_dzkj_read_szsm();
}

bool w_invoice_entry::wf_dzkj_read_szsm()
{
    QString failure;
    // Fills the shared `ds_slv`. This runs at the start, for each new invoice and again before
    // each check, so the rules follow a fresh reading.
    return iuo_skpxx.of_read_skp_szsm(true, gstr_datastore.ds_slv, true, failure);
}

// --- The invoice's own fields

void w_invoice_entry::main_list_opens(const QString &column)
{
    // A field just cleared must reach the row first, or the list would be narrowed by the value
    // that the row still holds.
    if (dw_main.edited_text().isEmpty()) dw_main.accept_text();
    pick_lists.narrow_by_held(dw_main, column);
}

void w_invoice_entry::typed_in_main(const QString &column, const QString &text)
{
    if (pick_lists.narrow_by_typed(dw_main, column, text)) dw_main.show_matches();
}

void w_invoice_entry::changed_in_main(long row, const QString &column, const QString &text)
{
    pick_lists.complete(dw_main, row, column, text);
    // The other columns leave the totals until the grid loses the focus.
    if (column == "slv") wf_dzkj_calculate_hjje();
}

/// Opens a saved list; whether the operator picked one of its entries.
static bool picks_saved(const QString &list_window, const QString &kind)
{
    // Cleared first: a list closed without a choice would otherwise count as picked through the 1
    // of an earlier pick.
    gstr_datastore.xzjg = 0;
    rt::open_response(list_window, kind + "2");
    return gstr_datastore.xzjg == 1;
}

/// Ctrl and the digit of the party's kind.
void w_invoice_entry::pick_saved_party(int key, int modifiers)
{
    const long row = dw_main.current_row();
    // Ctrl must be the one modifier, so Ctrl with Shift does nothing. Rows count from 1; less
    // means there is no current row.
    if (modifiers != rt::with_control || row < 1) return;
    for (const party_fields &one : listed_parties()) {
        // The list opens only for the kind that matches the digit, because `||` skips
        // `picks_saved` for the others.
        if (one.kind != QChar(key) || !picks_saved("w_cyxx_nsrsbh", one.kind)) continue;
        pick_lists.take(one, dw_main, row, {gstr_datastore.s_nsrmc, gstr_datastore.s_nsrsbh});
        edited.raise();
    }
}

// --- The fee items

void w_invoice_entry::typed_in_fees(const QString &column, const QString &text)
{
    // Columns without a list keep the totals in step with each keystroke.
    if (pick_lists.narrow_by_typed(dw_qtxm1, column, text))
        dw_qtxm1.show_matches();
    else
        wf_dzkj_calculate_hjje();
}

void w_invoice_entry::changed_in_fees(long row, const QString &column)
{
    // A name does not touch the totals. For `sfhs` the row goes along, so a change in item 3
    // passes 3, while a change of amount passes 0.
    if (column != "xmmc") wf_dzkj_calculate_hjje(column == "sfhs" ? row : 0);
}

void w_invoice_entry::pick_saved_fee(int key, int modifiers)
{
    const long row = dw_qtxm1.current_row();
    if (key != '4' || modifiers != rt::with_control || row < 1) return;
    if (!picks_saved("w_cyxx_xmlb", gs_xmlb_qtxm1)) return;
    dw_qtxm1.set(row, "xmmc", gstr_datastore.s_xmmc);
    edited.raise();
}

/// Enter in the last cell of all begins the next fee item, after the focus has moved on.
void w_invoice_entry::enter_in_fees()
{
    if (dw_qtxm1.current_column() != "sfhs" || dw_qtxm1.current_row() != dw_qtxm1.row_count()) return;
    post([this] { cb_add.clicked.raise(); });
}

void w_invoice_entry::add_fee_item()
{
    // Typed text and totals are settled first, so that the rules judge the existing items as they
    // now stand before another is added.
    if (!accept_entries() || !wf_dzkj_calculate_hjje()) return;
    if (const invoice_rules::outcome refused = rules.check_before_adding(dw_qtxm1)) return wf_dzkj_msgerr(*refused);
    dw_qtxm1.set_focus_at(append_fee_item(dw_qtxm1), "xmmc");
    cb_del.enable();
    edited.raise();
}

void w_invoice_entry::delete_fee_item()
{
    const long row = dw_qtxm1.current_row();
    if (row < 1) return;
    // Marks the item while the question is open; the mark is taken off again whatever the answer.
    dw_qtxm1.select_row(row);
    const bool sure = confirms_deletion({dw_qtxm1.text(row, "xmmc")}, "记录");
    dw_qtxm1.select_row(0, false);
    if (!sure) return;
    dw_qtxm1.delete_row(row);
    edited.raise();
    wf_dzkj_calculate_hjje();
    // Goes through the button's event, so the fresh item that replaces the last one passes the
    // same checks as any added by hand.
    if (dw_qtxm1.row_count() == 0) cb_add.clicked.raise();
}

bool w_invoice_entry::accept_entries()
{
    for (rt::grid *one : {&dw_main, &dw_qtxm1, &dw_qtxm2}) {
        // Stops at the first grid that refuses its text and leaves the focus there for the
        // correction.
        if (one->accept_text()) continue;
        one->set_focus();
        return false;
    }
    return true;
}

bool w_invoice_entry::wf_dzkj_calculate_hjje(long flag_row)
{
    // Unlike `accept_entries` this refuses nothing, since it also runs in the middle of typing,
    // when a cell may hold half an amount.
    for (rt::grid *one : {&dw_main, &dw_qtxm1, &dw_qtxm2}) one->accept_what_fits();
    return rules.calculate_totals(invoice, flag_row);
}

// --- Refusals

bool w_invoice_entry::wf_dzkj_check_fpmx()
{
    if (!wf_dzkj_read_szsm()) return false;
    const invoice_rules::outcome refused = rules.check(invoice);
    if (refused) wf_dzkj_msgerr(*refused);
    return !refused;
}

void w_invoice_entry::let_enter(bool on)
{
    // The element type is spelled out because grids and buttons are different classes, from which
    // none could be deduced.
    for (rt::control *one : std::initializer_list<rt::control *> {&dw_main, &dw_qtxm1, &dw_qtxm2, &cb_add, &cb_del}) one->enable(on);
}

void w_invoice_entry::wf_dzkj_msgerr(const invoice_refusal &refused)
{
    // A refusal without a message is silent but still acts below. Stopping goes before leaving,
    // and leaving before the cell; a refusal that names neither grid moves no focus.
    if (!refused.message.isEmpty()) rt::message_box(refused.title, refused.message);
    if (refused.stop) return wf_dzkj_control_invalid();
    if (refused.leave) return way_out().set_focus();
    for (rt::grid *one : {&dw_main, &dw_qtxm1})
        if (refused.grid == one) one->set_focus_at(refused.row, refused.column);
}

void w_invoice_entry::wf_dzkj_control_invalid()
{
    let_enter(false);
    // After the locking, since none of the disabled grids can be worked in; the derived window
    // names the button.
    way_out().set_focus();
}
