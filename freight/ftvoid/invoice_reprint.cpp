/*
 * Reads each wanted invoice back from the disk, prints it on a numbered form and counts what
 * worked and what did not. The printer is set up once, before the first invoice; after that a
 * failure does not stop the rest.
 */
#include "ftvoid/invoice_reprint.h"

#include "ftcommon/disk/nvo_skpcmd.h"
#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/invoice/invoice_states.h"
#include "ftcommon/issuing/invoice_on_disk.h"
#include "ftcommon/print/numbered_form.h"
#include "runtime/windows/dialogs.h"

/// Only an invoice that is issued and not voided is read.
static bool wf_fpzf_read_fpmx(const invoice_number &wanted, invoice_on_disk &into, bool ab_tip)
{
    QString status, failure;
    if (!nvo_skpcmd().of_skp_getinvostatus(true, wanted.code, wanted.number, status, false, failure)) return false;
    return (status == number_status::positive || status == number_status::negative)
        && into.read(wanted.code, wanted.number, ab_tip, failure);
}

bool invoice_reprint::print(const std::vector<invoice_number> &invoices, bool ab_tip)
{
    const rt::wait_pointer wait;
    rt::store dw_print("d_dzkj_dyyl_fpmx"); // stands in `ftsingle`, whose windows print with it too
    if (!nvo_common::of_printer_setup(dw_print, true, 0, 0, 0, 0, nvo_common::b4_paper)) return false;
    invoice_on_disk held;
    for (const invoice_number &one : invoices) {
        // One holder serves all invoices, so nothing is printed after a failed read, when it might
        // still hold the invoice before.
        const bool is_printed = wf_fpzf_read_fpmx(one, held, ab_tip) && print_on_numbered_form(held.stores, dw_print);
        // The counts go on from their present values, so each run takes a fresh object.
        ++(is_printed ? printed : failed);
    }
    return true;
}

QString invoice_reprint::tally() const
{
    if (failed == 0) return QString("%1 张发票打印全部成功！").arg(printed);
    if (printed == 0) return QString("%1 张发票打印全部失败！").arg(failed);
    return QString("%1 张发票打印成功，%2 张发票打印失败！").arg(printed).arg(failed);
}
