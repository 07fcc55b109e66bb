/*
 * Shows the users of the chosen type and leads to adding, changing or deleting them. Each
 * retrieval clears the state of the ticks; adding and changing happen in a response window, after
 * which the list is read again. Deletion refuses the operator's own record and is kept only if an
 * administrator is left.
 */
#include "hubadmin/w_xtgl_yhxx.h"

#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/helpers/please_wait.h"
#include "globals.h"
#include "hubcontrols/ticked_deletion.h"
#include "runtime/database/transaction.h"
#include "runtime/windows/dialogs.h"

static const rt::registered<w_xtgl_yhxx> registration("w_xtgl_yhxx");

w_xtgl_yhxx::w_xtgl_yhxx() : w_ancestor("w_xtgl_yhxx", "用户管理", {3333, 1752})
{
    // clang-format off
    open              += [this] { post([this] { wf_query("0"); }); };
    rb_all.clicked    += [this] { wf_query("0"); };
    rb_admin.clicked  += [this] { wf_query("1"); };
    rb_normal.clicked += [this] { wf_query("2"); };
    cb_add.clicked    += [this] { open_form("1"); };
    cb_modify.clicked += [this] { change_user(); };
    cb_del.clicked    += [this] { delete_users(); };
    cb_exit.clicked   += [this] { close_window(); };
    // clang-format on
}

void w_xtgl_yhxx::wf_query(const QString &as_yhlx)
{
    const long found = while_waiting([&] { return dw_show.retrieve(as_yhlx); });
    start_without_ticks();
    if (found < 0) rt::message_box("提示信息", "查询数据失败！");
    cb_exit.set_focus();
}

// Keeps the type chosen by the radio buttons; "0" is the fallback.
void w_xtgl_yhxx::query_again() { wf_query(rb_admin.checked() ? "1" : rb_normal.checked() ? "2" : "0"); }

void w_xtgl_yhxx::follow_ticks(long ticked)
{
    cb_del.enable(ticked > 0);
    // Enabled for several ticks too; `change_user` then asks for exactly one.
    cb_modify.enable(ticked > 0);
}

// Needed after the rows were read again or deleted, because the button's text and state still
// belong to the former ticks.
void w_xtgl_yhxx::start_without_ticks()
{
    cb_select.enable(dw_show.row_count() > 0);
    cb_select.set_text("全选[&A]");
    follow_ticks(0);
}

void w_xtgl_yhxx::open_form(const QString &parameter)
{
    rt::open_response("w_xtgl_yhxx_zjxg", parameter);
    // Runs even if the form was left without saving, as its result is not looked at.
    query_again();
}

void w_xtgl_yhxx::change_user()
{
    if (dw_show.row_count() < 1) return;
    const std::vector<long> ticked = ticks.rows();
    if (ticked.size() != 1) return rt::message_box("提示信息", "请选择一条记录进行修改！");
    const QString yhid = dw_show.text(ticked.front(), "yhid");
    // "20" opens the record of somebody else at once. The operator's own record needs the identity
    // check to return "1" first, and "21" tells the form whose it is.
    if (yhid != gs_yhid) return open_form("20" + yhid);
    if (rt::open_response("w_xtgl_yhxx_sfyz") == "1") open_form("21" + yhid);
}

void w_xtgl_yhxx::delete_users()
{
    if (dw_show.row_count() < 1) return;
    // One tick on the operator's own record stops the whole deletion, before any question is
    // asked.
    for (const long row : ticks.rows())
        if (dw_show.text(row, "yhid") == gs_yhid)
            return rt::message_box("错误信息", "用户ＩＤ：" + gs_yhid + " 是当前登陆用户，不能被删除！");
    if (!confirms_deletion(ticks, "记录", "yhmc")) return;

    const bool deleted = store_deletion();
    // The text takes `sqlca.advice` now, since `query_again` uses the database again and may
    // change it.
    const QString outcome = deleted ? "数据删除成功！" : "数据删除失败！" + rt::sqlca.advice;
    if (deleted)
        start_without_ticks();
    else
        query_again();
    if (dw_show.scroll_to_row(1)) dw_show.set_focus();
    nvo_common::of_write_log(gs_yhid, gs_yhlx, gs_fplx, deleted ? "06" : "09", "用户管理", outcome);
    rt::message_box(deleted ? "提示信息" : "出错信息", outcome);
}

/// Another hub may have deleted this operator meanwhile, so the administrators are counted under the write lock.
bool w_xtgl_yhxx::store_deletion()
{
    const rt::wait_pointer waiting;
    const auto administrator_remains = [] { return rt::sqlca.select("SELECT 1 FROM tskyhxx WHERE yhlx = '1'").into(); };
    // The second check runs only if the deletion worked, and sees the table without the deleted
    // users. If no row with type '1' is left, `finish` gets false and the deletion counts as
    // failed.
    return rt::sqlca.finish(delete_ticked(ticks, dw_show) && administrator_remains());
}
