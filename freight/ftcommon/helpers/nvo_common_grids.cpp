#include "ftcommon/helpers/nvo_common.h"

#include "globals.h"
#include "runtime/grid/printing.h"
#include "runtime/rows/store.h"
#include "runtime/windows/dialogs.h"

#include <algorithm>

int nvo_common::of_rowscopy(const rt::store &source, long startrow, long endrow, rt::store &target, long beforerow)
{
    std::vector<std::pair<QString, int>> columns; // names that both have, with their number in the target
    for (const rt::column_info &column : source.columns())
        if (const int number = target.column_number(column.name)) columns.emplace_back(column.name, number);

    // Read before anything is inserted: source and target may show the same rows.
    const long first = std::max(std::min(startrow, endrow), 1L);
    const long last = std::min(std::max(startrow, endrow), source.row_count());
    std::vector<std::vector<rt::value>> rows;
    for (long row = first; row <= last; ++row) {
        auto &cells = rows.emplace_back();
        for (const auto &[name, number] : columns) cells.push_back(source.cell(row, name));
    }

    const long count = target.row_count();
    const long before = beforerow > count || count == 0 ? 0 : beforerow < 0 ? 1 : beforerow;
    for (const auto &cells : rows) {
        const long row = target.insert_row(before);
        for (std::size_t i = 0; i < columns.size(); ++i) target.set(row, columns[i].second, cells[i]);
    }
    return 1;
}

bool nvo_common::has_printer(bool ab_tip)
{
    if (!rt::default_printer().isEmpty()) return true;
    const bool is_gone = !rt::printer_names().isEmpty();
    if (ab_tip) rt::message_box("提示信息", is_gone ? "所选的打印机已经不存在，请在“打印设置”中按“其它设置”重新选择！" : rt::no_printer);
    return false;
}

bool nvo_common::of_printer_setup(rt::store &dw_win, bool ab_tip, int ai_top, int ai_bottom, int ai_left, int ai_right, int ai_papersize)
{
    constexpr int last_predefined_paper = 41;
    if (!has_printer(ab_tip)) return false;
    rt::page_setting page = dw_win.layout().page;
    page.top = gs_prnset.top + std::max(ai_top, 0);
    page.bottom = gs_prnset.bottom + std::max(ai_bottom, 0);
    page.left = gs_prnset.left + std::max(ai_left, 0);
    page.right = gs_prnset.right + std::max(ai_right, 0);
    page.paper = ai_papersize >= 0 && ai_papersize <= last_predefined_paper ? ai_papersize : 0;
    dw_win.set_page(page);
    return true;
}

bool nvo_common::of_fphm_setmask(rt::store &adw_win, const std::vector<std::pair<QString, int>> &columns)
{
    const bool all_set = std::all_of(columns.begin(), columns.end(), [&](const auto &column) {
        return adw_win.object(column.first).set_mask(QString(std::max(column.second, 0), '#'));
    });
    if (!all_set) rt::message_box("错误信息", "修改数据格式失败！");
    return all_set;
}
