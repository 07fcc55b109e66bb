/*
 * Builds the grid definitions through which invoices are read from their tables and shown.
 * `of_invoice` makes a query by invoice code and number out of a table's description, and the two
 * forms start from such a definition and add only what is seen, so they read the same columns as
 * the bare tables. In the invoice form, positions below the fee area are written for the plain
 * kind and moved up by one common amount for the others.
 */
#include "ftcommon/invoice/invoice_tables.h"

#include "ftcommon/tables/client_tables.h"

using rt::alignment;
using rt::border;

namespace {

/// A table's rows for one invoice.
rt::definition of_invoice(const table_definition &table, const QString &order = {})
{
    // Taken from the table's own description, so a column added there is selected here without
    // further work.
    QStringList names;
    for (const auto &[column, type] : table.columns) names << column;
    // `order` is appended as it stands and must begin with a blank. The argument names have to
    // match those after the colons in the select, and the table's key must separate its columns by
    // a comma and one blank, or the split leaves them joined.
    return {
        .columns = table.grid_columns(),
        .select = "SELECT " + names.join(", ") + " FROM " + table.name + " WHERE jddm = :as_jddm AND jdhm = :as_jdhm" + order,
        .arguments = {{"as_jddm", rt::argument_type::key}, {"as_jdhm", rt::argument_type::key}},
        .table = table.name,
        .keys = table.key.split(", "),
    };
}

rt::object caption(const QString &name, const QString &text, rt::place at, alignment align = alignment::centre)
{
    return rt::text_object(name, text, at, {.align = align});
}

// For values of a single line. The colour comes after the format, so a caller who wants only a
// colour passes {} for the format.
rt::object shown(const QString &column, rt::place at, const QString &format = {}, long colour = rt::colour::window_text)
{
    return rt::field(column, at, {.colour = colour, .border = border::lowered, .format = format, .one_line = true});
}

// For longer texts, which `shown` would hold to one line.
rt::object box(const QString &column, rt::place at)
{
    return rt::field(column, at, {.border = border::lowered, .edit = rt::display_lines()});
}

} // namespace

rt::definition invoice_table() { return of_invoice(t09fpmx()); }
// `xh` is the place of an item within its invoice, counted from 1 when it is read from the disk;
// without this order the rows could come back in any sequence.
rt::definition fee_item_table() { return of_invoice(t09fpmxqtxm1(), " ORDER BY xh"); }
rt::definition second_item_table() { return of_invoice(t09fpmxqtxm2(), " ORDER BY xh"); }

rt::definition invoice_form(invoice_form_kind kind)
{
    const bool plain = kind == invoice_form_kind::plain;
    const bool below_look_up = kind == invoice_form_kind::below_look_up;
    // The fee area shrinks by this amount and the rows below move up by it: the totals at 1232
    // stand at 1144 with a rise of 88 and at 1048 with 184. The captions beside the area move by
    // half of it, which keeps them in its middle.
    const int rise = plain ? 0 : below_look_up ? 184 : 88; // of all that stands below the fee area
    const QString money = "###,##0.00";

    rt::definition form = invoice_table();
    form.background = rt::colour::button_face;
    // Must reach below the last row. Plain ends at 1544 + 56 = 1600; with the original's row it is
    // 1628 - 88 + 56 = 1596, both within 1612. Below the look-up it is 1628 - 184 + 56 = 1500,
    // within 1516.
    form.detail.height = below_look_up ? 1516 : 1612;
    form.detail.objects = {
        caption("kprq_t", "开票日期：", {37, 28, 329, 56}, alignment::right),
        shown("kprq", {379, 28, 1189, 56}, "yyyy-mm-dd"),
        caption("jddm_t", "发票代码：", {1600, 28, 329, 56}, alignment::right),
        shown("jddm", {1943, 28, 1047, 56}, {}, rt::colour::dark_red),
        caption("jqbh_t", "机器编号：", {37, 100, 329, 56}, alignment::right),
        shown("jqbh", {379, 100, 1189, 56}),
        caption("jdhm_t", "发票号码：", {1600, 100, 329, 56}, alignment::right),
        shown("jdhm", {1943, 100, 1047, 56}, {}, rt::colour::dark_red),

        caption("cyrmc_t", "承 运 人 及", {37, 184, 329, 56}),
        shown("cyrmc", {379, 184, 1189, 56}),
        caption("cyrsbh_t", "纳税人识别号", {37, 256, 329, 56}),
        shown("cyrsbh", {379, 256, 1189, 56}),
        caption("spfmc_t", "实际受票方及", {37, 336, 329, 56}),
        shown("spfmc", {379, 336, 1189, 56}),
        caption("spfsbh_t", "纳税人识别号", {37, 408, 329, 56}),
        shown("spfsbh", {379, 408, 1189, 56}),
        caption("shrmc_t", "收 货 人 及", {37, 488, 329, 56}),
        shown("shrmc", {379, 488, 1189, 56}),
        caption("shrsbh_t", "纳税人识别号", {37, 560, 329, 56}),
        shown("shrsbh", {379, 560, 1189, 56}),
        caption("fhrmc_t", "发 货 人 及", {1600, 488, 329, 56}),
        shown("fhrmc", {1943, 488, 1047, 56}),
        caption("fhrsbh_t", "纳税人识别号", {1600, 560, 329, 56}),
        shown("fhrsbh", {1943, 560, 1047, 56}),
        caption("skm_t", "密 码 区", {1605, 204, 69, 240}),
        rt::text_object("t_skm", "", {1691, 184, 1298, 280}, {.border = border::lowered}),

        caption("dz_t", "起运地、经由、到达地", {37, 640, 585, 56}),
        shown("dz", {635, 640, 2354, 56}),
        caption("qtxm2_t", "费用项目及金额", {37, 796 - rise / 2, 64, 340}),
        caption("qtxm1_t", "运输货物信息", {1870, 824 - rise / 2, 64, 292}),
        box("qtxm1", plain ? rt::place {1947, 720, 1042, 488} : rt::place {1947, 728, 1042, below_look_up ? 300 : 384}),

        caption("hjje_t", "合计金额", {37, 1232 - rise, 224, 56}),
        shown("hjje", {274, 1232 - rise, 571, 56}, money),
        caption("slv_t", "税率（%）", {878, 1232 - rise, 247, 56}),
        shown("slv", {1138, 1232 - rise, 256, 56}, rate_format),
        caption("se_t", "税额", {1426, 1232 - rise, 133, 56}),
        shown("se", {1573, 1232 - rise, 571, 56}, money),
        caption("jshj_t", "价税合计", {2176, 1232 - rise, 229, 56}),
        shown("jshj", {2418, 1232 - rise, 571, 56}, money),

        caption("czch_t", "车种车号", {37, 1312 - rise, 224, 56}, alignment::right),
        shown("czch", {274, 1312 - rise, 617, 56}),
        caption("ccdw_t", "车船吨位", {923, 1312 - rise, 224, 56}),
        shown("ccdw", {1161, 1312 - rise, 407, 56}),
        caption("bz_t", "备  注", {1605, 1344 - rise, 69, 152}),
        box("bz", {1687, 1312 - rise, 1303, 208}),
        caption("zgswjg_mc_t", "主管税务机关", {37, 1392 - rise, 329, 56}),
        shown("zgswjg_mc", {379, 1392 - rise, 1189, 56}),
        caption("zgswjg_dm_t", "及代码", {37, 1464 - rise, 329, 56}),
        shown("zgswjg_dm", {379, 1464 - rise, 1189, 56}),

        caption("skr_t", "收  款  人", {37, 1544 - rise, 329, 56}),
        shown("skr", {379, 1544 - rise, 608, 56}),
        caption("fhr_t", "复  核  人", {1033, 1544 - rise, 329, 56}),
        shown("fhr", {1376, 1544 - rise, 608, 56}),
        caption("kpr_t", "开  票  人", {2039, 1544 - rise, 329, 56}),
        shown("kpr", {2382, 1544 - rise, 608, 56}),
    };
    // `short_fee_area` moves its rows up as well but gets no fields here, so the place of this row
    // stays empty for the caller. The plain kind has no room for it.
    if (kind == invoice_form_kind::with_original || below_look_up) {
        // clang-format off
        form.detail.objects.insert(form.detail.objects.end(), {
            caption("tpdm_t", "原始发票代码", {1033, 1628 - rise, 329, 56}),
            shown("tpdm", {1376, 1628 - rise, 608, 56}, {}, rt::colour::dark_red),
            caption("tphm_t", "原始发票号码", {2039, 1628 - rise, 329, 56}),
            shown("tphm", {2382, 1628 - rise, 608, 56}, {}, rt::colour::dark_red),
        });
        // clang-format on
    }
    return form;
}

// Header and detail are separate bands with their own vertical origin, and the detail repeats for
// each item. A caption and its field share left edge and width, such as 699 and 443, so a column
// has to be moved in both.
rt::definition fee_item_form()
{
    rt::definition form = fee_item_table();
    form.background = rt::colour::button_face;
    // clang-format off
    form.header = {104, {
        caption("xmmc_t", "费用项目", {18, 32, 658, 56}),
        caption("sjje_t", "金额", {699, 32, 443, 56}),
        caption("sfhs_t", "是否含税", {1166, 32, 443, 56}),
    }};
    // The height is that of one item: fields from 16 to 72 within 88 leave the same 16 above and
    // below. `sfhs` holds "1" or "0", and the code table shows the words for them.
    form.detail = {88, {
        shown("xmmc", {18, 16, 658, 56}),
        rt::field("sjje", {699, 16, 443, 56}, {.align = alignment::right, .border = border::lowered, .format = "###,##0.00"}),
        rt::field("sfhs", {1166, 16, 443, 56},
                  {.align = alignment::centre, .border = border::lowered, .edit = rt::code_edit({{"含税", "1"}, {"不含税", "0"}})}),
    }};
    // clang-format on
    return form;
}
