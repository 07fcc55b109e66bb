/*
 * Shows the operator's own record locked and opens it for editing after an identity check. On
 * opening, an empty form comes first and a posted read fills it; cb_modify is enabled only if that
 * read succeeds. unlock() waits for the answer "1", reads the record again and only then enables
 * the fields, so that edits start from the current row.
 */
#include "ftadmin/w_xtgl_czy.h"

#include "ftadmin/user_form.h"
#include "globals.h"
#include "runtime/windows/dialogs.h"

namespace {

/// Until it is unlocked all fields look alike, and the password is not shown.
rt::definition d_xtgl_czy()
{
    // Tab order 0 makes id and type plain text, so they stay fixed even after unlocking.
    rt::definition form = user_form(0, 0, "*********");
    for (rt::object &one : form.detail.objects) {
        if (one.kind != rt::object_kind::column) continue;
        one.look.border = rt::border::lowered;
        one.look.background = rt::colour::button_face;
    }
    form.find("yhkl")->look.visible = false;
    form.find("isenter_t")->text = "是否用回车键代替Tab键：";
    form.find("isenter")->look.edit = rt::code_edit({{"代替", "1"}, {"不代替", "0"}});
    return form;
}

const rt::registered<rt::definition> form("d_xtgl_czy", d_xtgl_czy);
const rt::registered<w_xtgl_czy> registration("w_xtgl_czy");

} // namespace

w_xtgl_czy::w_xtgl_czy()
    : w_user_form("w_xtgl_czy", "操作员信息", rt::window_kind::sheet, "d_xtgl_czy",
                  {.without_type = "用户类型内容不能为空！", .unset_isidkl = ""})
{
    ib_own_record = true;
    dw_show.disable();
    // clang-format off
    open              += [this] { show_empty_form(); post([this] { cb_modify.enable(read_record()); }); };
    cb_modify.clicked += [this] { unlock(); };
    cb_exit.clicked   += [this] { close_window(); };
    // clang-format on
}

void w_xtgl_czy::show_empty_form()
{
    dw_show.reset();
    dw_show.insert_row();
}

bool w_xtgl_czy::read_record()
{
    // read() also succeeds for an id without a user and leaves a new record. Here that is an
    // error, or a later save would add a user.
    if (user.read(gs_yhid) && !user.is_new()) return true;
    show_empty_form();
    rt::message_box("错误信息", "读取数据失败！");
    return false;
}

void w_xtgl_czy::unlock()
{
    if (rt::open_response("w_xtgl_czy_sfyz").value_or("0") != "1") return;
    // Done before the read, so the button stays disabled whether or not that succeeds.
    cb_modify.disable();
    if (!read_record()) return; // an administrator may have changed it since the window opened
    dw_show.enable();
    dw_show.object("yhkl").set_visible(true);
    for (const char *fixed : {"yhid", "yhlx"}) dw_show.object(fixed).set_border(rt::border::none);
    for (const char *free : {"yhmc", "yhkl", "isenter", "fpsyzs", "bssyts"})
        dw_show.object(free).set_background(rt::colour::window_background);
    dw_show.set_focus_at(1, "yhmc");
}
