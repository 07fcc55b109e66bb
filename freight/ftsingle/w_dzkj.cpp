/*
 * Takes one window through invoice after invoice. Opening reads the time in use, then `set_up`
 * loads the lists and calls `wf_dzkj_add_fpmx`, which locks and empties the form and unlocks it
 * once the disk has given a number that passes the rules. `make` renews the number and time,
 * checks, asks and issues; `show_issued` then locks the entry again and offers printing and the
 * next invoice. The grids, `invoice` and `rules` belong to the base window, so all these steps
 * work on the same rows.
 */
#include "ftsingle/w_dzkj.h"

#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/issuing/invoice_voiding.h"
#include "ftcommon/issuing/issuing_period.h"
#include "ftcommon/print/numbered_form.h"
#include "globals.h"
#include "runtime/windows/dialogs.h"

w_dzkj::w_dzkj(const QString &class_name, const QString &title) : w_invoice_entry(class_name, title)
{
    // clang-format off
    open             += [this] { post([this] { ue_open(); }); };
    // When the operator declines, the button still has the focus and it goes back to the grid he
    // came from; a refusal that has moved the focus itself is left alone.
    cb_make.clicked  += [this] { work_and_come_back(cb_make, [this] { make(); }); };
    cb_print.clicked += [this] { print(); };
    cb_next.clicked  += [this] { wf_dzkj_add_fpmx(); };
    cb_exit.clicked  += [this] { close_window(); };
    // clang-format on
}

void w_dzkj::ue_open()
{
    const rt::wait_pointer wait;
    dw_main.insert_row();
    if (read_time_in_use())
        set_up();
    else
        close_window();
}

void w_dzkj::set_up()
{
    if (!wf_dzkj_initial_datastore()) return wf_dzkj_control_invalid();
    wf_dzkj_add_fpmx();
}

void w_dzkj::wf_dzkj_control_invalid()
{
    // Being virtual, this also runs when a refusal in the base window asks for a stop, so the
    // three buttons go dead together with the grids.
    for (rt::control *one : {&cb_make, &cb_print, &cb_next}) one->disable();
    w_invoice_entry::wf_dzkj_control_invalid();
}

bool w_dzkj::wf_dzkj_add_fpmx()
{
    const rt::wait_pointer wait;
    // Locked first: each early return below then leaves the form locked, since the entry opens
    // only at the end.
    wf_dzkj_control_invalid();
    for (rt::grid *one : {&dw_qtxm1, &dw_qtxm2, &dw_main}) one->reset();
    // The reset has removed the row that `ue_open` inserted, and the code from here on addresses
    // row 1 directly.
    dw_main.insert_row();
    dw_main.object("t_skm").set_text("");

    QString code, number, failure;
    if (!wf_dzkj_read_szsm() || !iuo_skpxx.of_read_skp_fphm(true, code, number, true, failure)) return false;
    iuo_skpxx.warn_of_few_blanks();
    if (const invoice_rules::outcome refused = invoice_rules::check_number_and_deadline(code, number)) {
        wf_dzkj_msgerr(*refused);
        return false;
    }
    const std::optional<QDateTime> now = read_disk_time();
    if (!now) return false;

    start_invoice(invoice, code, number, *now);
    pick_lists.begin_invoice();
    let_enter(true);
    cb_make.enable();
    // With `gs_kplx` "1" the carrier's fields are out of the tab order, see `fix_carrier`, so the
    // entry starts at the next party.
    dw_main.set_focus_at(1, gs_kplx == "1" ? "shrmc" : "cyrmc");
    return true;
}

// --- The buttons of an invoice that is complete

void w_dzkj::make()
{
    const rt::wait_pointer wait;
    QString failure;
    // The order counts: typed text reaches the grids first, then number and time are renewed, and
    // the check sees the invoice as it will be issued.
    if (!accept_entries() || !take_next_number() || !stamp_time(dw_main, true, failure) || !wf_dzkj_check_fpmx()) return;
    if (!rt::ask("提示信息", "是否开具发票？")) return;

    const issue_outcome outcome = issuing.issue(invoice);
    if (!outcome.disk_text.isEmpty()) rt::message_box("提示信息", outcome.disk_text);
    if (outcome.result == issue_outcome::issued) return show_issued(outcome);
    if (!outcome.database_text.isEmpty()) rt::message_box("出错信息", outcome.database_text);
    // An attempt that was not made leaves the form open for another try. One that failed is logged
    // and locks the form, the button for the next invoice included.
    if (outcome.result == issue_outcome::not_tried) return;
    nvo_common::of_write_log(gs_yhid, gs_yhlx, gs_fplx, "09", title(), "发票开具失败！");
    wf_dzkj_control_invalid();
}

/// Another window may have issued under the one that the form shows.
bool w_dzkj::take_next_number()
{
    QString code, number, failure;
    if (!iuo_skpxx.of_read_skp_fphm(true, code, number, true, failure)) return false;
    dw_main.set(1, "jddm", code);
    dw_main.set(1, "jdhm", number);
    return true;
}

void w_dzkj::show_issued(const issue_outcome &outcome)
{
    const QString done = "发票开具成功！";
    dw_main.object("t_skm").set_text(nvo_common::of_get_string(dw_main.text(1, "skm"), gi_skm_width));
    // Done even when `database_text` reports a failure: the invoice is issued either way, and just
    // the message differs.
    wf_dzkj_update();
    nvo_common::of_write_log(gs_yhid, gs_yhlx, gs_fplx, "03", title(), done);
    const bool is_saved = outcome.database_text.isEmpty();
    rt::message_box(is_saved ? "提示信息" : "出错信息", is_saved ? done : outcome.database_text);

    wf_dzkj_control_invalid();
    // Must follow the locking, which disables both buttons and moves the focus to the exit.
    cb_print.enable();
    cb_next.enable();
    cb_next.set_focus();
}

/// The pick lists learn from the invoice.
void w_dzkj::wf_dzkj_update()
{
    if (const std::optional<QDateTime> now = read_disk_time()) pick_lists.record_use(invoice, *now);
}

void w_dzkj::print()
{
    // Another sheet may have voided it since it was issued here.
    if (is_marked_voided(dw_main.text(1, "jddm"), dw_main.text(1, "jdhm")))
        return rt::message_box("提示信息", "此张发票已经作废，不能打印！");
    if (!rt::ask("提示信息", "是否打印发票？")) return;
    if (!nvo_common::of_printer_setup(dw_print, true, 0, 0, 0, 0, nvo_common::b4_paper)) return;
    rt::message_box("提示信息", print_on_numbered_form(invoice, dw_print) ? "发票打印成功！" : "发票打印失败！");
}
