/*
 * Turns the parameter of the window into either an empty form for a new user or the record of an
 * existing one. `read_parameter` sets the id and the layout first and posts `ue_open`, which then
 * fills the form.
 */
#include "hubadmin/w_xtgl_yhxx_zjxg.h"

#include "ftcommon/suite/suite_users.h"
#include "runtime/windows/dialogs.h"

static const rt::registered<w_xtgl_yhxx_zjxg> registration("w_xtgl_yhxx_zjxg");

w_xtgl_yhxx_zjxg::w_xtgl_yhxx_zjxg()
    : w_user_form("w_xtgl_yhxx_zjxg", "用户信息", rt::window_kind::response, "d_xtgl_yhxx_register",
                  {.without_type = "选择用户类型！", .unset_isidkl = "10"})
{
    // clang-format off
    open            += [this] { read_parameter(); };
    cb_back.clicked += [this] { close_with(is_save); };
    // clang-format on
}

void w_xtgl_yhxx_zjxg::read_parameter()
{
    const QString *given = parameter<QString>();
    if (!given) return;
    // "20ab" changes the user "ab". A bare "20", or anything else but "1", leaves without posting
    // `ue_open`.
    const bool changes = given->startsWith("20") || given->startsWith("21");
    if (changes) is_yhid = given->mid(2);
    if (changes ? is_yhid.isEmpty() : *given != "1") return;
    ib_own_record = given->startsWith("21");
    // The layout has to be in place before the posted `ue_open` reads the record into it.
    if (changes) dw_show.set_definition("d_xtgl_yhxx_modify");
    post([this] { ue_open(); });
}

void w_xtgl_yhxx_zjxg::ue_open()
{
    if (is_yhid.isEmpty()) {
        user.start_new();
        if (no_users_yet()) fix_type();
    } else if (!user.read(is_yhid)) {
        // Without a record there is nothing to change, so the form is locked.
        dw_show.disable();
        return rt::message_box("错误信息", "读取数据失败！");
    }
    dw_show.set_focus();
}

/// Somebody has to manage the others.
void w_xtgl_yhxx_zjxg::fix_type()
{
    // Sets the type to administrator and makes the field look like fixed text, outside the tab
    // order.
    dw_show.set(1, "yhlx", "1");
    rt::object_access type = dw_show.object("yhlx");
    type.set_tab(0);
    type.set_border(rt::border::none);
    type.set_background(rt::colour::transparent);
}
