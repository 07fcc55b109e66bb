/*
 * Lets the operator pick tables in two lists and copies them to files or adds rows from files
 * again. Opening presets both folders and posts the reading of the table list, which fills the
 * backup side; the restore side stays empty until a folder is chosen, and then shows the known
 * tables whose file exists there. Each list is filled from a vector in the same order, and a
 * selection is turned back into tables by position. Both jobs run under `while_waiting`, yield the
 * number of tables that succeeded, and end in the same `report`.
 */
#include "hubadmin/w_xtgl_bfhf.h"

#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/helpers/please_wait.h"
#include "globals.h"
#include "runtime/core/clock.h"
#include "runtime/core/files.h"
#include "runtime/core/text.h"
#include "runtime/windows/dialogs.h"

namespace {

const rt::registered<w_xtgl_bfhf> registration("w_xtgl_bfhf");

void fill(rt::list_box &list, const registered_tables &tables)
{
    list.clear();
    for (const registered_table &table : tables) list.add_item(table.list_item());
}

// List items count from 1 and the vector from 0, so selected item 3 yields `listed[2]`. `listed`
// must be the vector that `fill` last put into this list, in unchanged order.
registered_tables selected_in(const rt::list_box &list, const registered_tables &listed)
{
    registered_tables selected;
    for (int item = 1; item <= list.count(); ++item)
        if (list.is_selected(item)) selected.push_back(listed[item - 1]);
    return selected;
}

/// Tells the operator when it is not; `work` is "备份" or "恢复".
bool is_usable(const QString &folder, const QString &work)
{
    if (rt::folder_exists(folder)) return true;
    rt::message_box("提示信息",
                    folder.isEmpty() ? "请选择" + work + "路径！" : "路径 " + folder + " 不存在，请选择正确的" + work + "路径！");
    return false;
}

} // namespace

w_xtgl_bfhf::w_xtgl_bfhf() : w_ancestor("w_xtgl_bfhf", "数据备份与恢复", {3333, 1752})
{
    // clang-format off
    open                        += [this] { preset_folders(); post([this] { ue_open(); }); };
    cb_backup_browse.clicked    += [this] { choose_backup_folder(); };
    lb_backup.selectionchanged  += [this] { cb_backup.enable(); };
    cb_backup.clicked           += [this] { back_up_selected(); };
    cb_restore_browse.clicked   += [this] { choose_restore_folder(); };
    lb_restore.selectionchanged += [this] { cb_restore.enable(); };
    cb_restore.clicked          += [this] { restore_selected(); };
    cb_exit.clicked             += [this] { close_window(); };
    // clang-format on
}

void w_xtgl_bfhf::preset_folders()
{
    sle_backup.set_text(gs_sysdir);
    sle_restore.set_text(gs_sysdir);
}

void w_xtgl_bfhf::ue_open()
{
    const auto found = tables_in_use();
    // On failure the method ends before `tables` is touched, so the list and its vector still
    // agree.
    if (!found) return rt::message_box("错误信息", "读取数据失败！");
    tables = *found;
    fill(lb_backup, tables);
}

QString w_xtgl_bfhf::choose_folder(const QString &title)
{
    sle_backup.set_focus();
    return rt::choose_folder(title, gs_sysdir);
}

void w_xtgl_bfhf::choose_backup_folder()
{
    const QString folder = choose_folder("请选择备份路径");
    if (!folder.isEmpty()) sle_backup.set_text(folder);
}

void w_xtgl_bfhf::back_up_selected()
{
    const registered_tables selected = selected_in(lb_backup, tables);
    // The button stays enabled when the last selected item is deselected, so an empty selection is
    // still possible here and ends silently.
    if (selected.empty() || !rt::ask("提示信息", "是否备份？")) return;
    const QString chosen = rt::trim(sle_backup.text());
    if (!is_usable(chosen, "备份")) return sle_backup.set_focus();
    // A backup on 5 March 2024 goes to the subfolder "20240305" of the chosen folder; a second one
    // on that day goes to the same subfolder.
    const QString folder = rt::path(chosen) + "/" + rt::format(rt::today(), "yyyymmdd");
    if (!rt::make_folder(folder)) return rt::message_box("提示信息", "创建路径 " + folder + " 失败，请手工创建备份路径！");

    const int succeeded = while_waiting([&] { return back_up(selected, folder); });
    report("备份", succeeded, int(selected.size()), lb_backup, cb_backup);
}

// No day is added to the folder here, unlike in `back_up_selected`, so the operator picks the
// day's folder itself. Cancelling keeps the former folder and list.
void w_xtgl_bfhf::choose_restore_folder()
{
    const QString folder = choose_folder("请选择恢复路径");
    if (folder.isEmpty()) return;
    // Starts from all tables each time, so that a second choice of folder is not narrowed by the
    // first.
    restorable = tables;
    std::erase_if(restorable, [&](const registered_table &table) { return !rt::file_exists(table.file_in(folder)); });
    fill(lb_restore, restorable);
    // The refilled list has no selection yet; the next `selectionchanged` enables the button
    // again.
    cb_restore.disable();
    sle_restore.set_text(folder);
}

void w_xtgl_bfhf::restore_selected()
{
    if (!rt::ask("提示信息", "是否恢复？")) return;
    // With a single file on offer there is nothing to choose, so it is selected for the operator.
    if (lb_restore.count() == 1) lb_restore.select(1);
    const registered_tables selected = selected_in(lb_restore, restorable);
    if (selected.empty()) return rt::message_box("提示信息", "请选择要恢复的文件！");
    const QString folder = sle_restore.text();
    // The folder may have vanished since it was chosen.
    if (!is_usable(folder, "恢复")) {
        cb_restore.disable();
        return cb_restore_browse.set_focus();
    }

    const int succeeded = while_waiting([&] { return restore(selected, folder); });
    // One restored table is enough for the log to say success: 1 of 5 is logged as "08", and only
    // the message of `report` gives the exact counts.
    const bool any = succeeded > 0;
    nvo_common::of_write_log(gs_yhid, gs_yhlx, gs_fplx, any ? "08" : "09", "数据备份与恢复", any ? "数据恢复成功！" : "数据恢复失败！");
    report("恢复", succeeded, int(selected.size()), lb_restore, cb_restore);
}

void w_xtgl_bfhf::report(const QString &work, int succeeded, int total, rt::list_box &list, rt::command_button &button)
{
    // `arg` replaces the lowest marker left, so the three numbers fill %1 to %3 and
    // `counts.arg(work)` then fills each %4. With 3 of 5 done they are 5, 3 and 2.
    const QString counts =
        QString("共有 %1 文件需要%4，其中 %2 文件%4成功，%3 文件%4失败！").arg(total).arg(succeeded).arg(total - succeeded);
    rt::message_box("提示信息", succeeded == total ? work + "完毕！" : counts.arg(work));
    list.select(0);
    button.disable();
    sle_backup.set_focus();
}
