/*
 * Builds a list and a form for parties (t09qtnsrsbh) and for names (t09qtxmlb), and registers them
 * under the strings by which windows ask for them. They all start from `over`, which brings the
 * table's columns and a background but no table name or keys. The lists then get their columns
 * from lay_out_list, the forms a label and a field for each form_line.
 */
#include "ftcommon/tables/client_tables.h"
#include "runtime/windows/registry.h"

// The rows of these come by sharing or are put in by the window; `nvo_datastore` saves them.

namespace {

constexpr rt::alignment centre = rt::alignment::centre;

rt::definition over(const table_definition &table) { return {.columns = table.grid_columns(), .background = rt::colour::button_face}; }

rt::definition d_cyxx_nsrsbh()
{
    rt::definition list = over(t09qtnsrsbh());
    // clang-format off
    rt::lay_out_list(list, {
        {"序号",         "compute_serial", 146, {.align = centre}, rt::row_number},
        {"选择",         "xzbz",           123, {.tab = 10, .align = centre, .edit = rt::check_edit()}},
        {"上次使用日期", "syrq",           379, {.align = centre, .format = "yyyy-mm-dd"}},
        {"使用次数",     "sycs",           251, {.align = centre, .format = "###,##0"}},
        {"编码",         "bm",             460},
        {"纳税人名称",   "nsrmc",          910},
        {"拼音简码",     "pyjm",           400},
        {"纳税人识别号", "nsrsbh",         600},
        {"纳税人类型",   "nsrlx",          320, {.visible = false}},
        {"开票方识别号", "kpfsbh",         485, {.visible = false}},
    });
    // clang-format on
    return list;
}

// The visible widths add up to 2582, within the 2747 of dw_show in w_cyxx_xmlb; wider columns soon
// need the scroll bar.
rt::definition d_cyxx_xmlb()
{
    rt::definition list = over(t09qtxmlb());
    // clang-format off
    rt::lay_out_list(list, {
        {"序号",         "compute_serial", 183, {.align = centre}, rt::row_number},
        {"选择",         "xzbz",           183, {.tab = 10, .align = centre, .edit = rt::check_edit()}},
        {"上次使用日期", "syrq",           379, {.align = centre, .format = "yyyy-mm-dd"}},
        {"使用次数",     "sycs",           251, {.align = centre, .format = "###,##0"}},
        {"项目名称",     "xmmc",           946},
        {"拼音简码",     "pyjm",           640},
        {"开票方识别号", "kpfsbh",         398, {.visible = false}},
        {"项目类型",     "xmlx",           256, {.visible = false}},
    });
    // clang-format on
    return list;
}

struct form_line
{
    QString label, column;
    int y;
    rt::cell_look look;
};

// Stacks labels on the left and fields on the right. The caller sets each y and the height, which
// must clear the last line: 828 + 56 = 884 within 908 for parties, 768 + 56 = 824 within 848 for
// names.
rt::definition form_over(const table_definition &table, int height, int label_width, int field_x, int field_width,
                         const std::vector<form_line> &lines)
{
    rt::definition form = over(table);
    form.detail.height = height;
    // Taken by value because `look` is changed below while `lines` is const.
    for (auto [label, column, y, look] : lines) {
        look.border = rt::border::lowered;
        // A line given a tab, such as bm with 10, gets the window colour; syrq and sycs are given
        // none.
        if (look.tab) look.background = rt::colour::window_background;
        // w_saved_form finds the label of the name column by this "_t" suffix, as in nsrmc_t, to
        // set its text.
        form.detail.objects.push_back(rt::text_object(column + "_t", label, {69, y, label_width, 56}, {.align = rt::alignment::right}));
        form.detail.objects.push_back(rt::field(column, {field_x, y, field_width, 56}, look));
    }
    return form;
}

rt::definition d_cyxx_nsrsbh_zjxg()
{
    // clang-format off
    return form_over(t09qtnsrsbh(), 908, 544, 654, 1413, {
        {"上次使用日期：", "syrq",   148, {.format = "yyyy-mm-dd"}},
        {"使用次数：",     "sycs",   284, {.format = "###,##0"}},
        {"编码：",         "bm",     420, {.tab = 10, .edit = rt::mask_edit("################")}},
        {"纳税人名称：",   "nsrmc",  556, {.tab = 20, .edit = rt::text_edit()}},
        {"拼音简码：",     "pyjm",   692, {.tab = 30, .edit = rt::upper_case_edit()}},
        {"纳税人识别号：", "nsrsbh", 828, {.tab = 40, .edit = rt::without_composing(rt::upper_case_edit())}},
    });
    // clang-format on
}

rt::definition d_cyxx_xmlb_zjxg()
{
    // clang-format off
    return form_over(t09qtxmlb(), 848, 567, 699, 1312, {
        {"上次使用日期：", "syrq", 204, {.format = "[shortdate] [time]"}},
        {"使用次数：",     "sycs", 392, {.format = "###,##0"}},
        {"项目名称：",     "xmmc", 580, {.tab = 10, .edit = rt::text_edit()}},
        {"拼音简码：",     "pyjm", 768, {.tab = 20, .edit = rt::upper_case_edit()}},
    });
    // clang-format on
}

// A string here that differs from the one a window passes shows up only at run time, not in
// compiling.
const rt::registered<rt::definition> parties("d_cyxx_nsrsbh", d_cyxx_nsrsbh);
const rt::registered<rt::definition> names("d_cyxx_xmlb", d_cyxx_xmlb);
const rt::registered<rt::definition> party("d_cyxx_nsrsbh_zjxg", d_cyxx_nsrsbh_zjxg);
const rt::registered<rt::definition> name("d_cyxx_xmlb_zjxg", d_cyxx_xmlb_zjxg);

} // namespace
