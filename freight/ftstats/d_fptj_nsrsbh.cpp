/*
 * Defines the layouts for one taxpayer's statistics: the amounts of single invoices, the
 * candidates to pick from, and the sums by role on screen and on paper. Only the first has a
 * SELECT; the candidates and the role sums are put in row by row by `find_taxpayers` and
 * `sum_by_role`. Both forms of the role list come from one function, so their columns cannot drift
 * apart.
 */
#include "ftparts/invoice_list.h"
#include "ftparts/query_conditions.h"
#include "runtime/windows/registry.h"

namespace {

/// The amounts of one taxpayer's invoices.
rt::definition d_fptj_nsrsbh_fpje()
{
    const condition_form &form = condition_form::taxpayer();
    // The rows are not summed here: both numbers are read along with the amounts so that
    // `sum_by_role` can tell each invoice's roles.
    return {
        .columns = {rt::text_column("shrsbh", 40), rt::text_column("fhrsbh", 40), rt::decimal_column("hjje"), rt::decimal_column("se"),
                    rt::decimal_column("jshj")},
        .select = "SELECT shrsbh, fhrsbh, hjje, se, jshj FROM t09fpmx WHERE " + form.where(),
        .arguments = form.arguments(),
    };
}

/// The taxpayers to choose from.
rt::definition d_fptj_nsrsbh_nsrdm()
{
    // `find_taxpayers` sets the number and the name only, so `xzbz` relies on the "0" given here.
    rt::definition list {.columns = {rt::text_column("xzbz", 50, "0"), rt::text_column("nsrdm", 100), rt::text_column("nsrmc", 400)}};
    // clang-format off
    list.detail = {76, {
        rt::field("xzbz",  { 18, 12,   82, 56}, {.tab = 10, .align = rt::alignment::centre, .edit = rt::check_edit()}),
        rt::field("nsrdm", {110, 12,  590, 56}, {.align = rt::alignment::centre}),
        rt::field("nsrmc", {718, 12,  990, 56}, {.one_line = true}),
    }};
    // clang-format on
    return list;
}

/// One taxpayer's sums in each role, and what the roles mean.
rt::definition role_list(bool explained)
{
    rt::definition list {.background = rt::colour::button_face};
    // `role_sums::append_to` sets the cells by these names, so a column renamed here must be
    // renamed there too.
    list.columns = {rt::text_column("nsrmc", 200), rt::text_column("nsrdm", 40),  rt::text_column("nsrlx", 40),
                    rt::decimal_column("fpsl", 0), rt::decimal_column("hjje", 2), rt::decimal_column("se", 2),
                    rt::decimal_column("jshj", 2)};
    // clang-format off
    rt::lay_out_list(list, {
        row_number_column(133),
        {"纳税人名称", "nsrmc", 658, {.auto_height = true}},
        centred_column("纳税人识别号", "nsrdm", 562),
        centred_column("类型",         "nsrlx", 183),
        number_column("发票数量",      "fpsl",  233, "###,##0"),
        number_column("合计金额",      "hjje",  411),
        number_column("税额",          "se",    384),
        number_column("价税合计",      "jshj",  411),
    });
    // The notes are hidden rather than left out, because `w_fptj_nsrsbh::offer_result` looks them
    // up by name and shows them once there are rows.
    const rt::cell_look note {.visible = explained};
    // The notes stand 68 apart, and the last ends at 316 + 56 = 372, within the band's 416.
    list.summary = {416, {
        rt::text_object("t_2", "纳税人内容说明：", {183, 112, 571, 56}, note),
        rt::text_object("t_3", "收货人：发票中的收货人识别号与统计条件中的纳税人识别号相同。", {288, 180, 2200, 56}, note),
        rt::text_object("t_4", "发货人：发票中的发货人识别号与统计条件中的纳税人识别号相同。", {288, 248, 2200, 56}, note),
        rt::text_object("t_5", "收＋发：发票中的收货人识别号或发货人识别号与统计条件中的纳税人识别号相同。", {288, 316, 2200, 56}, note),
    }};
    // clang-format on
    return list;
}

rt::definition d_fptj_nsrsbh_dyyl()
{
    // The heading's lines are kept and only their place and widths are replaced, to suit this
    // list.
    list_heading heading = condition_form::taxpayer().heading("发票纳税人识别号统计");
    heading.left = {206, 430, 768, heading.left.lines};
    heading.right = {1431, 526, 1078, heading.right.lines};
    return heading.over(role_list(true));
}

// clang-format off
const rt::registered<rt::definition> definitions[] = {
    {"d_fptj_nsrsbh_fpje",  d_fptj_nsrsbh_fpje},
    {"d_fptj_nsrsbh_nsrdm", d_fptj_nsrsbh_nsrdm},
    {"d_fptj_nsrsbh",       [] { return role_list(false); }},
    {"d_fptj_nsrsbh_dyyl",  d_fptj_nsrsbh_dyyl},
};
// clang-format on

} // namespace
