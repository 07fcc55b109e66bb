/*
 * Puts the report for the given days onto the transfer disk, with data read from the tax-control
 * disk; the first step that fails ends the chain.
 */
#include "ftcommon/exchange/transfer_report.h"

#include "ftcommon/invoice/nvo_fpmx2skpxx.h"
#include "globals.h"

bool report_to_transfer_disk(const QDate &first, const QDate &last)
{
    const QString no_section = "00";
    nvo_skpcmd disks;
    nvo_fpmx2skpxx invoices;
    QString state, signature, sections, told;
    // The order matters: state and signature are joined for the invoice transfer, and the section
    // list closes the report.
    return disks.of_skp_readrtcinvoice(true, gi_taxapp, gi_fplx, state, true, told)
        && disks.of_skp_getsignature(true, first, last, signature, true, told)
        && invoices.of_write_bssj_fpmx(gs_dkdw_dm, true, first, last, signature + state)
        && disks.of_skp_queryinvosection(true, sections, /*ab_null=*/true, true, told)
        && disks.of_csp_writecheckinvodetail(gs_dkdw_dm, true, invoices.transfer_record(0, sections.isEmpty() ? no_section : sections),
                                             true, told);
}
