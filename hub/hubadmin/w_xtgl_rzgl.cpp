/*
 * Queries the operation log into a list and deletes, saves or restores rows of it. A query checks
 * the form, keeps its arguments in `last_query` and retrieves with them; a failed deletion repeats
 * that retrieval without looking at the form again. Deletion and backup work on the ticked rows,
 * while a restore replaces the list with the rows read from the file. After each change of the
 * list `follow_rows` brings the count, the buttons and the ticks up to date.
 */
#include "hubadmin/w_xtgl_rzgl.h"

#include "ftcommon/helpers/file_to_write.h"
#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/helpers/please_wait.h"
#include "globals.h"
#include "hubadmin/table_file.h"
#include "hubcontrols/ticked_deletion.h"
#include "runtime/core/clock.h"
#include "runtime/core/files.h"
#include "runtime/core/text.h"
#include "runtime/database/transaction.h"
#include "runtime/windows/dialogs.h"

namespace {

const rt::registered<w_xtgl_rzgl> registration("w_xtgl_rzgl");

const QString file_filter = "XML Files (*.XML)";

// A null in the form's single row becomes an invalid date.
QDate day_in(const rt::store &form, const char *column) { return form.datetime(1, column).value_or({}).date(); }

QString words_for(table_file::outcome failure)
{
    using enum table_file::outcome;
    switch (failure) {
    case no_rows: return "没有数据行";
    case empty: return "空文件";
    case cannot_open: return "不能打开文件";
    case other_table: return "指定的文件不是本系统支持的文件";
    // Stands for `damaged`; `restore_rows` deals with `refused` and `restored` without asking
    // here.
    default: return "读文件内容时出错";
    }
}

void log(const QString &operation, const QString &outcome)
{
    nvo_common::of_write_log(gs_yhid, gs_yhlx, gs_fplx, operation, "日志管理", outcome);
}

} // namespace

w_xtgl_rzgl::w_xtgl_rzgl() : w_ancestor("w_xtgl_rzgl", "日志管理", {3333, 1752})
{
    // Puts the focus back on the query form after each of these buttons. `cb_select` gets no
    // further handler here, as `ticks` is given that button.
    for (uo_commandbutton *button : {&cb_query, &cb_select, &cb_del, &cb_backup, &cb_restore})
        button->clicked += [this] { dw_query.set_focus(); };
    // clang-format off
    open               += [this] { preset_conditions(); follow_rows(); };
    cb_query.clicked   += [this] { query(); };
    cb_del.clicked     += [this] { delete_rows(); };
    cb_backup.clicked  += [this] { back_up_rows(); };
    cb_restore.clicked += [this] { restore_rows(); };
    cb_exit.clicked    += [this] { close_window(); };
    // clang-format on
}

void w_xtgl_rzgl::preset_conditions()
{
    const QDate today = rt::today();
    dw_query.insert_row();
    // Opened on 17 May 2024, the form offers 1 May to 17 May and the operator's own id.
    dw_query.set(1, "qsrq", QDate(today.year(), today.month(), 1));
    dw_query.set(1, "zzrq", today);
    dw_query.set(1, "yhid", gs_yhid);
    dw_query.set_focus();
}

void w_xtgl_rzgl::follow_ticks(long ticked)
{
    cb_del.enable(ticked > 0);
    cb_backup.enable(ticked > 0);
}

void w_xtgl_rzgl::follow_rows()
{
    st_result.set_text(QString::number(dw_show.row_count()));
    cb_select.enable(dw_show.row_count() > 0);
    ticks.count_again();
}

// --- Query

bool w_xtgl_rzgl::check_conditions()
{
    constexpr int longest_id = 20;
    // Only a date can fail to fit; the form then still holds the one before.
    const QString unfit = dw_query.accept_text() ? QString() : dw_query.current_column();
    // For the column whose input was not accepted this gives an invalid date, so that the older
    // value in the form is not checked in its place.
    const auto day = [&](const char *column) { return column == unfit ? QDate() : day_in(dw_query, column); };
    const QDate first = day("qsrq"), last = day("zzrq");
    if (const QString fault = nvo_common::day_fault(first, "起始日期", 2008); !fault.isEmpty()) return refuse("qsrq", fault);
    if (const QString fault = nvo_common::day_fault(last, "终止日期", 2008); !fault.isEmpty()) return refuse("zzrq", fault);
    if (first > last) return refuse("qsrq", "起始日期不能晚于终止日期！");
    // The trimmed id is written back because `query` reads it from the form again.
    const QString yhid = rt::trim_invisible(dw_query.text(1, "yhid"));
    dw_query.set(1, "yhid", yhid);
    // The length is measured in GBK, where a Chinese character takes two bytes, so ten of them
    // reach the limit of 20.
    return rt::gbk_length(yhid) <= longest_id || refuse("yhid", "用户ＩＤ内容最长不超过２０个字符！");
}

bool w_xtgl_rzgl::refuse(const QString &column, const QString &why)
{
    rt::message_box("错误信息", why);
    dw_query.set_focus_at(1, column);
    return false;
}

void w_xtgl_rzgl::query()
{
    if (!check_conditions() || !rt::ask("提示信息", "是否查询？")) return;
    // Wildcards on both sides let a part of the id suffice: "ad" becomes "%ad%", and an empty id
    // "%%".
    const QString yhid_pattern = "%" + dw_query.text(1, "yhid").value_or("") + "%";
    // The last day is taken to its end, so that entries made during that day are included. The
    // order is that of the arguments `retrieve_with` hands on.
    last_query = {day_in(dw_query, "qsrq"), rt::end_of_day(day_in(dw_query, "zzrq")), yhid_pattern, dw_query.text(1, "yhlx").value_or("0"),
                  dw_query.text(1, "czlx").value_or("00")};
    retrieve();
}

/// Before the first query the list is just emptied.
void w_xtgl_rzgl::retrieve()
{
    dw_show.reset();
    // Only a negative result is a failure; a query that finds nothing just leaves the list empty.
    const bool failed = !last_query.empty() && while_waiting([this] { return dw_show.retrieve_with(last_query); }) < 0;
    follow_rows();
    if (failed) rt::message_box("提示信息", "查询数据失败！");
}

// --- Deletion

void w_xtgl_rzgl::delete_rows()
{
    if (dw_show.row_count() < 1 || !confirms_deletion(ticks, "记录", "rzsj")) return;
    // `finish` is given the outcome of the deletion, and its own result decides what is logged and
    // told.
    if (while_waiting([this] { return rt::sqlca.finish(delete_ticked(ticks, dw_show)); })) {
        follow_rows();
        log("06", "日志管理删除成功！");
        return rt::message_box("提示信息", "数据保存成功！");
    }
    // After a failure the list may no longer match the table, so the last query is run again
    // before the operator is told.
    retrieve();
    log("09", "日志管理删除失败！");
    rt::message_box("出错信息", "保存数据失败！");
}

// --- Backup and restore

void w_xtgl_rzgl::back_up_rows()
{
    if (dw_show.row_count() < 1 || !rt::ask("提示信息", "是否备份？")) return;
    const QString file = file_to_write("XML", file_filter);
    if (file.isEmpty()) return;
    if (!while_waiting([&] { return write_ticked(file); })) return rt::message_box("错误信息", "备份失败！请重试！");
    rt::message_box("提示信息", "备份成功！");
}

// Works on copies, so the list on screen keeps its ticks.
bool w_xtgl_rzgl::write_ticked(const QString &file)
{
    rt::store saved("d_xtgl_rzgl");
    for (const long row : ticks.rows()) {
        dw_show.copy_rows(row, row, saved);
        // `copy_rows` has just appended the row, so it is the last one. Its tick is reset, or the
        // file would carry it.
        saved.set(saved.row_count(), "xzbz", "0");
    }
    return table_file::write_rows(saved, file);
}

void w_xtgl_rzgl::restore_rows()
{
    if (!rt::ask("提示信息", "是否恢复？")) return;
    const QString file = rt::choose_file("选择文件", "XML", file_filter);
    if (file.isEmpty()) return;

    // `restore` puts every row it reads into `dw_show`, so older rows have to go first.
    // `last_query` stays as it was: a deletion that fails later brings back the earlier query, not
    // the restored rows.
    dw_show.reset();
    const table_file::outcome outcome = while_waiting([&] { return table_file::restore("tskrzgl", file, &dw_show); });
    // Rows may have been read before the failure, but none was inserted; they are removed, so that
    // the list does not show what the table lacks.
    outcome == table_file::outcome::restored ? dw_show.accept_as_read() : dw_show.reset();
    follow_rows();
    if (outcome == table_file::outcome::refused) return rt::message_box("提示信息", "数据恢复失败！");
    if (outcome != table_file::outcome::restored)
        return rt::message_box("提示信息", "系统日志.XML 导入失败，" + words_for(outcome) + " ！");
    log("08", "数据恢复成功！");
    rt::message_box("提示信息", "数据恢复成功！");
}
