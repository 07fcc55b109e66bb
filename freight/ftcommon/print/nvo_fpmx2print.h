#pragma once

namespace rt {
class store;
}

/// Fills a print grid from one invoice, for the caller to print onto the pre-printed stock. It prints nothing itself;
/// the caller has given the grid its margins with `nvo_common::of_printer_setup` before.
/// The caller's own grids stay as they are, pending edits apart.
class nvo_fpmx2print
{
public:
    static constexpr int ii_width = 300, ii_height = 177; ///< of the custom page, in millimetres

    /// Placeholders, today's date and zero amounts, to see where the fields land on the paper.
    void of_print_test(rt::store &adw_print);

    /// For `d_dzkj_dyyl_fpmx` and `d_fpcx_dyyl_fpmx`.
    void of_print_fpmx(rt::store &adw_main, rt::store &adw_qtxm1, rt::store &adw_qtxm2, rt::store &adw_print);

    /// For stock whose boxes lie elsewhere. Print grids: `d_fpcx_dyyl_fpmx1`; `d_dzkj_dyyl_fpmx1` and `2`,
    /// `d_fpcx_dyyl_fpmx2` and `d_1`; those that end in `3` and `4`.
    void of_print_fpmx1(rt::store &adw_main, rt::store &adw_qtxm1, rt::store &adw_qtxm2, rt::store &adw_print);
    void of_print_fpmx2(rt::store &adw_main, rt::store &adw_qtxm1, rt::store &adw_qtxm2, rt::store &adw_print);
    void of_print_fpmx3(rt::store &adw_main, rt::store &adw_qtxm1, rt::store &adw_qtxm2, rt::store &adw_print);
};
