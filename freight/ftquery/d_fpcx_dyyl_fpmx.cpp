#include "ftcommon/print/printed_invoice.h"
#include "runtime/windows/registry.h"

/// Print grids for plain paper: the invoice with its form.
using print_grid = rt::registered<rt::definition>;

static rt::definition d_fpcx_dyyl_fpmx() { return printed_invoice(invoice_paper::plain); }
static rt::definition d_fpcx_dyyl_fpmx2() { return with_wide_date(lowered(d_fpcx_dyyl_fpmx())); }
static rt::definition d_fpcx_dyyl_fpmx3() { return with_wide_date(d_fpcx_dyyl_fpmx()); }

static rt::definition d_fpcx_dyyl_fpmx1()
{
    // clang-format off
    return with_places(with_whole_date(lowered(d_fpcx_dyyl_fpmx()), {2944, 212, 635, 76}), {
        {"cyrmc",     { 485,  364, 1221, 56}},
        {"cyrsbh",    { 512,  460, 1193, 76}},
        {"spfmc",     { 485,  592, 1221, 56}},
        {"spfsbh",    { 512,  680, 1193, 76}},
        {"shrmc",     { 485,  816, 1221, 56}},
        {"shrsbh",    { 512,  908, 1193, 76}},
        {"fhrmc",     {2158,  816, 1358, 56}},
        {"fhrsbh",    {2185,  908, 1330, 76}},
        {"dz",        { 754, 1040, 2761, 56}},
        {"t_hjje",    { 375, 1756,  827, 76}},
        {"t_slv",     {1390, 1756,  160, 76}},
        {"jqbh",      {2619, 1756,  896, 76}},
        {"p_rmb",     { 494, 1884,   69, 60}},
        {"t_jshj_dx", { 567, 1884, 1787, 56}},
        {"t_jshj_xx", {2597, 1876,  919, 76}},
        {"zgswjg_mc", { 485, 2136, 1221, 56}},
        {"zgswjg_dm", { 512, 2232, 1193, 76}},
        {"skr",       { 352, 2352,  722, 56}},
        {"fhr",       {1335, 2352,  494, 56}},
        {"kpr",       {2080, 2352,  722, 56}},
    });
    // clang-format on
}

static const print_grid first("d_fpcx_dyyl_fpmx", d_fpcx_dyyl_fpmx);
static const print_grid second("d_fpcx_dyyl_fpmx1", d_fpcx_dyyl_fpmx1);
static const print_grid third("d_fpcx_dyyl_fpmx2", d_fpcx_dyyl_fpmx2);
static const print_grid fourth("d_fpcx_dyyl_fpmx3", d_fpcx_dyyl_fpmx3);
static const print_grid fifth("d_fpcx_dyyl_fpmx4", d_fpcx_dyyl_fpmx3);
