#include "hubcontrols/ticked_deletion.h"

#include "runtime/windows/dialogs.h"

#include <ranges>

bool confirms_deletion(const ticked_list &ticks, const QString &what)
{
    if (!ticks.rows().empty()) return rt::ask("提示信息", "是否删除所选" + what + "？");
    rt::message_box("提示信息", "请选择所要删除的" + what + "！");
    return false;
}

bool delete_ticked(const ticked_list &ticks, rt::store &list)
{
    for (const long row : ticks.rows() | std::views::reverse) list.delete_row(row);
    return list.update() == 1;
}
