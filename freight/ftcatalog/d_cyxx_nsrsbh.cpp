/*
 * Lays out saved parties as a list and as a form for one of them, and registers both. Each starts
 * from saved_parties, which carries the table's name and keys besides the columns. The list adds
 * its columns through lay_out_list, the form through the local `line`, one label and field per
 * call.
 */
#include "ftcommon/tables/client_tables.h"
#include "runtime/windows/registry.h"

namespace {

/// The saved parties; the rows come by sharing or are put in by the window.
rt::definition saved_parties()
{
    // kpfsbh and nsrlx are keys beside bm, so one code can stand once for each issuer and kind.
    return {
        .columns = t09qtnsrsbh().grid_columns(),
        .table = t09qtnsrsbh().name,
        .keys = {"kpfsbh", "bm", "nsrlx"},
        .background = rt::colour::button_face,
    };
}

rt::definition d_cyxx_nsrsbh()
{
    constexpr rt::alignment centre = rt::alignment::centre;
    // The visible widths add up to 4003, so a control 3430 wide, as dw_bm of w_cyxx_nsrsbh is, has
    // to scroll sideways.
    rt::definition list = saved_parties();
    // clang-format off
    rt::lay_out_list(list, {
        {"序号",         "compute_serial", 146, {.align = centre}, rt::row_number},
        {"选择",         "xzbz",           123, {.tab = 10, .align = centre, .edit = rt::check_edit()}},
        {"上次使用日期", "syrq",           453, {.align = centre, .format = "yyyy-mm-dd"}},
        {"使用次数",     "sycs",           210, {.align = centre, .format = "###,##0"}},
        {"编码",         "bm",             562},
        {"纳税人名称",   "nsrmc",         1307},
        {"拼音简码",     "pyjm",           498},
        {"纳税人识别号", "nsrsbh",         704},
        {"纳税人类型",   "nsrlx",          320, {.visible = false}},
        {"开票方识别号", "kpfsbh",         485, {.visible = false}},
    });
    // clang-format on
    return list;
}

rt::definition d_cyxx_nsrsbh_zjxg()
{
    rt::definition form = saved_parties();
    form.detail.height = 908;

    // Takes `look` by value, so the border and colour set here stay with this one line. It appends
    // to `form` by reference, so the calls must come before the return.
    const auto line = [&form](const QString &label, const QString &column, int y, rt::cell_look look) {
        look.border = rt::border::lowered;
        if (look.tab) look.background = rt::colour::window_background;
        form.detail.objects.push_back(rt::text_object(column + "_t", label, {69, y, 544, 56}, {.align = rt::alignment::right}));
        form.detail.objects.push_back(rt::field(column, {654, y, 1413, 56}, look));
    };
    // clang-format off
    line("上次使用日期：", "syrq",   148, {.format = "yyyy-mm-dd"});
    line("使用次数：",     "sycs",   284, {.format = "###,##0"});
    line("编码：",         "bm",     420, {.tab = 10, .edit = rt::mask_edit("################")});
    line("纳税人名称：",   "nsrmc",  556, {.tab = 20, .edit = rt::text_edit(72)});
    // 25 equals longest_initials in entry_rules.cpp; change the two together.
    line("拼音简码：",     "pyjm",   692, {.tab = 30, .edit = rt::text_edit(25)});
    // clang-format on
    line("纳税人识别号：", "nsrsbh", 828, {.tab = 40, .edit = rt::text_edit(20)});
    return form;
}

const rt::registered<rt::definition> list("d_cyxx_nsrsbh", d_cyxx_nsrsbh);
const rt::registered<rt::definition> form("d_cyxx_nsrsbh_zjxg", d_cyxx_nsrsbh_zjxg);

} // namespace
