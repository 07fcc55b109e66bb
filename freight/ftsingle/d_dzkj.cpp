#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/invoice/invoice_tables.h"
#include "ftcommon/tables/client_tables.h"
#include "globals.h"
#include "runtime/windows/registry.h"

namespace {

/// Makes a shown column one that takes entry.
void let_enter(rt::definition &form, const QString &column, int tab, rt::edit_style edit)
{
    rt::cell_look &look = form.find(column)->look;
    look.tab = tab;
    look.edit = std::move(edit);
    look.background = rt::colour::window_background;
}

/// A party's list shows number and name; the field takes one of the two.
rt::edit_style party_list(const QString &taken) { return rt::list_edit("d_dzkj_dwc_nsrsbh", taken, taken); }
rt::edit_style number_list() { return rt::without_composing(party_list("nsrsbh")); }
rt::edit_style name_list() { return rt::list_edit("d_dzkj_dwc_xmlb", "xmmc", "xmmc"); }

/// The tax rate is one of the list, also where keys spell it.
rt::edit_style rate_list()
{
    rt::edit_style list = rt::list_edit("d_dzkj_dwc_slv", "slv", "slv");
    list.typing = false;
    list.follows_pointer = false;
    return list;
}

/// No field has a limit of its own: what is too long is refused by the rules, in words.
rt::definition entry_form(invoice_form_kind kind)
{
    rt::definition form = invoice_form(kind);
    // clang-format off
    let_enter(form, "cyrmc",   10, party_list("nsrmc"));
    let_enter(form, "cyrsbh",  20, number_list());
    let_enter(form, "shrmc",   30, party_list("nsrmc"));
    let_enter(form, "shrsbh",  40, number_list());
    let_enter(form, "fhrmc",   50, party_list("nsrmc"));
    let_enter(form, "fhrsbh",  60, number_list());
    let_enter(form, "spfmc",   70, party_list("nsrmc"));
    let_enter(form, "spfsbh",  80, number_list());
    let_enter(form, "dz",      90, rt::text_edit());
    let_enter(form, "slv",    100, rate_list());
    let_enter(form, "czch",   110, rt::text_edit());
    let_enter(form, "ccdw",   120, rt::text_edit());
    let_enter(form, "skr",    130, name_list());
    let_enter(form, "fhr",    140, name_list());
    let_enter(form, "qtxm1",  170, rt::lines_edit());
    let_enter(form, "bz",     180, rt::lines_edit());
    // clang-format on
    return form;
}

rt::definition d_dzkj_zskj() { return entry_form(invoice_form_kind::plain); }

/// The window fits the two masks to the disk's template.
rt::definition d_dzkj_fskj()
{
    rt::definition form = entry_form(invoice_form_kind::below_look_up);
    let_enter(form, "tpdm", 150, rt::mask_edit("##########"));
    let_enter(form, "tphm", 160, rt::mask_edit("########"));
    return form;
}

rt::definition d_dzkj_zskj_qtxm1()
{
    rt::definition form = fee_item_form();
    let_enter(form, "xmmc", 10, name_list());
    let_enter(form, "sjje", 20, rt::mask_edit("###,###,##0.00"));
    let_enter(form, "sfhs", 30, form.find("sfhs")->look.edit);
    return form;
}

// --- The fields' lists

rt::definition d_dzkj_dwc_nsrsbh()
{
    constexpr int number_width = 22; // bytes, so that the names stand below each other
    rt::definition list;
    list.columns = t09qtnsrsbh().grid_columns();
    list.detail = {68, {rt::computed("party", {9, 8, 2250, 52}, [](const rt::cell_context &at) -> rt::value {
                       return nvo_common::of_fill_character(at.rows.text(at.row, "nsrsbh"), 1, number_width, " ")
                            + at.rows.text(at.row, "nsrmc");
                   })}};
    return list;
}

rt::definition d_dzkj_dwc_xmlb()
{
    rt::definition list;
    list.columns = t09qtxmlb().grid_columns();
    list.detail = {68, {rt::field("xmmc", {9, 8, 600, 52})}};
    return list;
}

rt::definition d_dzkj_dwc_slv()
{
    rt::definition list;
    list.columns = {rt::decimal_column("slv", 2)};
    list.detail = {68, {rt::field("slv", {9, 8, 200, 52}, {.format = rate_format})}};
    return list;
}

const rt::registered<rt::definition> invoice("d_dzkj_zskj", d_dzkj_zskj);
const rt::registered<rt::definition> fee_items("d_dzkj_zskj_qtxm1", d_dzkj_zskj_qtxm1);
const rt::registered<rt::definition> second_items("d_dzkj_zskj_qtxm2", second_item_table);
const rt::registered<rt::definition> negative_invoice("d_dzkj_fskj", d_dzkj_fskj);
const rt::registered<rt::definition> negative_fee_items("d_dzkj_fskj_qtxm1", d_dzkj_zskj_qtxm1);
const rt::registered<rt::definition> negative_second_items("d_dzkj_fskj_qtxm2", second_item_table);
const rt::registered<rt::definition> parties("d_dzkj_dwc_nsrsbh", d_dzkj_dwc_nsrsbh);
const rt::registered<rt::definition> names("d_dzkj_dwc_xmlb", d_dzkj_dwc_xmlb);
const rt::registered<rt::definition> rates("d_dzkj_dwc_slv", d_dzkj_dwc_slv);

} // namespace
