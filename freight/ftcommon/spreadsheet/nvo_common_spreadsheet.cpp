/*
 * Exports a store's rows to an Excel workbook that the operator names, and offers to open the
 * result. Both public methods go through export_rows and give it a callback that fills the new
 * workbook: one has the store save its rows to a temporary file and lays out what the workbook
 * opened from it, the other writes cell by cell. The callback runs only once there are rows and a
 * file name.
 */
#include "ftcommon/helpers/file_to_write.h"
#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/helpers/please_wait.h"
#include "ftcommon/helpers/work_folder.h"
#include "ftcommon/spreadsheet/sheet_layout.h"
#include "globals.h"
#include "runtime/core/files.h"
#include "runtime/core/text.h"
#include "runtime/windows/dialogs.h"

#include <QDir>
#include <QScopeGuard>
#include <QUuid>

namespace {

using filling = std::function<bool(workbook &)>;

QString chosen_file() { return file_to_write("xlsx", "Excel文件(*.xlsx)"); }

bool write_workbook(const QString &file, const filling &fill)
{
    // Lives until the return, so it is gone before export_rows shows its next message.
    const please_wait waiting;
    workbook book;
    return fill(book) && book.saveas(file);
}

bool export_rows(const rt::store &rows, const filling &fill)
{
    if (rows.row_count() < 1) {
        rt::message_box("提示信息", "没有找到符合条件的数据！");
        return false;
    }
    const QString file = chosen_file();
    if (file.isEmpty()) return false;
    if (!write_workbook(file, fill)) {
        rt::message_box("出错信息", "保存数据失败");
        return false;
    }
    // The rows are saved by now, so a failure to open them is told but the export still counts as
    // done.
    if (rt::ask("提示信息", "数据已经保存成功，是否现在查看保存结果？") && !rt::open_document(file))
        rt::message_box("出错信息", "连接到EXCEL失败，请确认您的系统是否已经安装EXCEL！");
    return true;
}

bool hand_over(const rt::store &rows, workbook &book)
{
    const QString folder = own_work_folder(gs_temp_folder), file = folder + "/" + QUuid::createUuid().toString(QUuid::Id128) + ".rows";
    // Runs on every return, after the last call of the return expression, so the file is there for
    // as long as book.open runs.
    const QScopeGuard tidy([&] {
        rt::remove_file(file);
        QDir().rmdir(rt::path(folder)); // unless it holds more
    });
    return make_work_folder(folder) && rows.save(file) == 1 && book.open(file);
}

} // namespace

bool nvo_common::of_saveto_excel(const rt::store &dw_win, const QString &as_title, const QString &as_param)
{
    return export_rows(dw_win, [&](workbook &book) {
        if (!hand_over(dw_win, book)) return false;
        lay_out_saved_rows(book, dw_win, rt::trim(as_title), rt::trim(as_param));
        return true;
    });
}

bool nvo_common::of_saveas_excel(const rt::store &dw_win, const QString &as_title)
{
    return export_rows(dw_win, [&](workbook &book) {
        lay_out_cell_by_cell(book, dw_win, rt::trim(as_title));
        return true;
    });
}
