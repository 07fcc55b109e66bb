/*
 * Voids blank invoices one at a time, each being the next number that the disk gives. Showing a
 * number enables the voiding button and disables the one for the next; a voiding swaps them, so a
 * number is not voided twice from the same form. When no record can be set up, the form and both
 * buttons are disabled and only leaving remains.
 */
#include "ftvoid/w_fpzf_zfzz.h"

#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/issuing/invoice_voiding.h"
#include "ftcommon/issuing/issuing_period.h"
#include "globals.h"
#include "runtime/windows/dialogs.h"

static const rt::registered<w_fpzf_zfzz> registration("w_fpzf_zfzz");

w_fpzf_zfzz::w_fpzf_zfzz() : w_ancestor("w_fpzf_zfzz", "空白发票单张作废", {3333, 1752})
{
    // clang-format off
    open            += [this] { dw_main.insert_row(); post([this] { ue_open(); }); };
    cb_zf.clicked   += [this] { void_shown(); };
    cb_next.clicked += [this] { show_next(); };
    cb_exit.clicked += [this] { close_window(); };
    // clang-format on
}

void w_fpzf_zfzz::ue_open()
{
    if (read_time_in_use())
        show_next();
    else
        close_window();
}

void w_fpzf_zfzz::show_next()
{
    const rt::wait_pointer wait;
    if (!wf_fpzf_add_fpmx()) return wf_fpzf_control_invalid();
    cb_zf.enable();
    cb_next.disable();
    cb_zf.set_focus();
}

/// Puts the record of the disk's next blank number on the form; when there is none, the operator has been told.
bool w_fpzf_zfzz::wf_fpzf_add_fpmx()
{
    // Cleared before the disk is asked, so that a failure leaves an empty row and not the number
    // before.
    dw_main.reset();
    dw_main.insert_row();
    cb_exit.set_focus();

    QString code, number, failure;
    if (!iuo_skpxx.of_read_skp_fphm(true, code, number, true, failure)) return false;
    iuo_skpxx.warn_of_few_blanks();
    if (const invoice_rules::outcome refused = invoice_rules::check_number_and_deadline(code, number, number_use::voiding)) {
        // The false that follows disables the form in `show_next`, even if the refusal does not
        // ask for a stop.
        wf_fpzf_msgerr(*refused);
        return false;
    }
    const std::optional<QDateTime> now = read_disk_time();
    if (now) start_void_record(dw_main, code, number, *now);
    return now.has_value();
}

void w_fpzf_zfzz::void_shown()
{
    const rt::wait_pointer wait;
    QString failure;
    // The record got its time when it was shown; it is stamped anew because the operator may have
    // waited, and checked after that.
    if (!stamp_void_time(dw_main, true, failure)) return;
    if (const invoice_rules::outcome refused = check_void_record(dw_main)) return wf_fpzf_msgerr(*refused);
    if (!rt::ask("提示信息", "是否作废此张发票？")) return;

    const auto log = [](const QString &code, const QString &text) {
        nvo_common::of_write_log(gs_yhid, gs_yhlx, gs_fplx, code, "空白发票作废", text);
    };
    const void_outcome outcome = void_blank(dw_main);
    if (outcome.is_voided()) {
        cb_next.enable();
        cb_next.set_focus();
        cb_zf.disable();
        log("04", "发票作废成功！");
    }
    const bool database_failed = outcome.result == void_outcome::not_saved || outcome.result == void_outcome::voided_on_disk_alone;
    // Only a full `voided` gets the plain success text; the other outcomes show their reason.
    rt::message_box(database_failed ? "出错信息" : "提示信息", outcome.result == void_outcome::voided ? "发票作废成功！" : outcome.reason);
    // Of the outcomes that are not successes, only a refusal by the disk is logged as a failed
    // voiding.
    if (outcome.result != void_outcome::disk_refused) return;
    log("09", "发票作废失败！");
    cb_exit.set_focus();
}

void w_fpzf_zfzz::wf_fpzf_msgerr(const invoice_refusal &refused)
{
    if (!refused.message.isEmpty()) rt::message_box(refused.title, refused.message);
    // Without `stop` the controls stay as they are, so a refused record on the form can be tried
    // again.
    if (refused.stop) wf_fpzf_control_invalid();
    cb_exit.set_focus();
}

void w_fpzf_zfzz::wf_fpzf_control_invalid()
{
    for (rt::control *one : std::initializer_list<rt::control *> {&dw_main, &dw_qtxm1, &dw_qtxm2, &cb_zf, &cb_next}) one->disable();
    cb_exit.set_focus();
}
