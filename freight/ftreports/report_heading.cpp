#include "ftreports/report_heading.h"

#include "ftcommon/helpers/nvo_common.h"
#include "globals.h"
#include "runtime/core/text.h"

list_heading report_heading::layout() const
{
    // clang-format off
    return {
        .title = title,
        .width = width,
        .left  = {  87, 398, 960, {{"ssrq", "所   属   期：", {}},    {"dkdw_dm", "开票单位代码：", {}},       {"dkdw_mc", "开票单位名称：", {}}}},
        .right = {1486, 507, 960, {{"zbrq", "制  表  日  期 ：", {}}, {"zgswjg_dm", "主管税务机关代码：", {}}, {"zgswjg_mc", "主管税务机关名称：", {}}}},
        .top = 180, .step = 64, .last_line_height = 96, .rule = 532, .page_numbers = true,
    };
    // clang-format on
}

void report_heading::print(const rt::store &rows, rt::store &dw_print, const QDate &month, const QDateTime &made) const
{
    const shown_conditions texts {
        {"ssrq", {}, rt::format(month, month_format)},
        {"zbrq", {}, rt::format(made, date_format)},
        {"dkdw_dm", {}, gs_dkdw_dm},
        {"dkdw_mc", {}, nvo_common::of_get_string(gs_dkdw_mc, name_columns)},
        {"zgswjg_dm", {}, gs_zgswjg_dm},
        {"zgswjg_mc", {}, nvo_common::of_get_string(gs_zgswjg_mc, name_columns)},
    };
    print_list(rows, dw_print, title, texts, document);
}
