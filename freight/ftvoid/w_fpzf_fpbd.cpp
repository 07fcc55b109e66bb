/*
 * Prints the ticked invoices of a list of issued ones again. This window gathers the ticks, asks
 * once for all of them and logs the run; reading, printing and counting lie with
 * `invoice_reprint`.
 */
#include "ftvoid/w_fpzf_fpbd.h"

#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/issuing/issuing_period.h"
#include "ftvoid/invoice_reprint.h"
#include "globals.h"
#include "runtime/windows/dialogs.h"

static const rt::registered<w_fpzf_fpbd> registration("w_fpzf_fpbd");
static const rt::registered<rt::definition> list("d_fpzf_fpbd", [] { return issued_invoice_list("fpbz <> '1'"); });

w_fpzf_fpbd::w_fpzf_fpbd()
    : w_issued_invoices({.class_name = "w_fpzf_fpbd", .title = "发票补打", .list = "d_fpzf_fpbd", .list_tab = 0, .exit_tab = 30})
{
    cb_print.clicked += [this] { print_ticked(); };
}

/// The disk has to answer; printing knows no deadline.
bool w_fpzf_fpbd::may_begin() { return read_disk_time().has_value(); }

void w_fpzf_fpbd::print_ticked()
{
    if (dw_show.row_count() == 0) return;
    const std::vector<invoice_number> invoices = ticked_invoices();
    if (invoices.empty()) return rt::message_box("提示信息", "请选择所要打印的发票！");
    if (!rt::ask("提示信息", QString("是否打印所选的 %1 张发票？").arg(invoices.size()))) return;

    invoice_reprint reprint;
    // False for `ab_tip`: the reason why an invoice cannot be read is not told, and it only counts
    // as failed in the tally. Without a printer nothing is logged.
    if (!reprint.print(invoices, false)) return;
    nvo_common::of_write_log(gs_yhid, gs_yhlx, gs_fplx, "07", title(), "打印发票成功！");
    rt::message_box("提示信息", reprint.tally());
}
