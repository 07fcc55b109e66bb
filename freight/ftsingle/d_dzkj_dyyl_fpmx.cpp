#include "ftcommon/print/printed_invoice.h"
#include "runtime/windows/registry.h"

/// Print grids for pre-printed stock; one for each way in which the stock's boxes lie.
using print_grid = rt::registered<rt::definition>;

static rt::definition d_dzkj_dyyl_fpmx() { return printed_invoice(invoice_paper::pre_printed); }
static rt::definition d_dzkj_dyyl_fpmx1() { return with_wide_date(lowered(d_dzkj_dyyl_fpmx())); }

/// For stock that has "%" printed behind the tax rate.
static rt::definition d_dzkj_dyyl_fpmx4()
{
    rt::definition invoice = with_wide_date(d_dzkj_dyyl_fpmx());
    invoice.find("t_slv0")->look.visible = false;
    return invoice;
}

/// For stock that has "年", "月" and "日" printed too.
static rt::definition d_dzkj_dyyl_fpmx3()
{
    rt::definition invoice = d_dzkj_dyyl_fpmx4();
    for (const char *name : {"t_12", "t_15", "t_14"}) invoice.find(name)->look.visible = false;
    return invoice;
}

static const print_grid first("d_dzkj_dyyl_fpmx", d_dzkj_dyyl_fpmx);
static const print_grid second("d_dzkj_dyyl_fpmx1", d_dzkj_dyyl_fpmx1);
static const print_grid third("d_dzkj_dyyl_fpmx2", d_dzkj_dyyl_fpmx1);
static const print_grid fourth("d_dzkj_dyyl_fpmx3", d_dzkj_dyyl_fpmx3);
static const print_grid fifth("d_dzkj_dyyl_fpmx4", d_dzkj_dyyl_fpmx4);
