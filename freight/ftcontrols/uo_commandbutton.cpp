#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/spreadsheet/packed_conditions.h"
#include "ftcontrols/uo_controls.h"
#include "runtime/windows/dialogs.h"

void uo_commandbutton::of_saveexcel(const rt::store &dw_win, const QString &as_title, const shown_conditions &as_param)
{
    if (rt::ask("提示信息", "是否保存为Excel文件？")) nvo_common::of_saveto_excel(dw_win, as_title, pack_conditions(as_param));
}
