/*
 * Voids the ticked invoices of a list of issued ones, one after the other, and shows what became
 * of each. Two questions come before the first is touched, since voiding cannot be undone. The
 * outcomes gather in a `void_results`, which chooses between a message and a list.
 */
#include "ftvoid/w_fpzf_zfsj.h"

#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/helpers/please_wait.h"
#include "ftcommon/issuing/invoice_issue.h"
#include "ftcommon/issuing/issuing_period.h"
#include "ftvoid/void_results.h"
#include "globals.h"
#include "runtime/windows/dialogs.h"

static const rt::registered<w_fpzf_zfsj> registration("w_fpzf_zfsj");
static const rt::registered<rt::definition> list("d_fpzf_zfsj", [] { return issued_invoice_list("fpbz <> '1'"); });

w_fpzf_zfsj::w_fpzf_zfsj()
    : w_issued_invoices({.class_name = "w_fpzf_zfsj", .title = "已开具发票作废", .list = "d_fpzf_zfsj", .numbers_by_template = true})
{
    cb_zf.clicked += [this] { void_ticked(); };
}

bool w_fpzf_zfsj::may_begin() { return may_begin_issuing(); }

void w_fpzf_zfsj::void_ticked()
{
    // Asked again here, as what held on opening may have changed by the time of the click.
    if (!may_begin_issuing() || dw_show.row_count() == 0) return;
    const std::vector<invoice_number> invoices = ticked_invoices();
    if (invoices.empty()) return rt::message_box("提示信息", "请选择所要作废的发票！");
    if (!rt::ask("提示信息", "此作废操作将无法还原，请您谨慎操作！是否继续？")) return;
    if (!rt::ask("提示信息", QString("是否作废所选的 %1 张发票？").arg(invoices.size()))) return;

    void_results results("w_fpzf_zfsj_czjg");
    void_each(invoices, results);
    nvo_common::of_write_log(gs_yhid, gs_yhlx, gs_fplx, "04", title(), "发票作废成功！");
    results.show();
}

/// Once the database has missed one, the disk is asked for no more.
void w_fpzf_zfsj::void_each(const std::vector<invoice_number> &invoices, void_results &results)
{
    const please_wait waiting;
    bool database_failed = false;
    for (const auto &[code, number] : invoices) {
        // The rest still get a row each: if the second of five is missed by the database, the
        // third to fifth are listed as not saved without being tried.
        const void_outcome outcome = database_failed ? void_outcome {void_outcome::not_saved, not_saved_text} : void_issued(code, number);
        // A refusal by the disk does not count here, so the invoices behind it are still tried.
        database_failed |= outcome.result == void_outcome::not_saved || outcome.result == void_outcome::voided_on_disk_alone;
        results.add(code, number, outcome);
    }
}
