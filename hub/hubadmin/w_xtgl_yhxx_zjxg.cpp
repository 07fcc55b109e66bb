#include "hubadmin/w_xtgl_yhxx_zjxg.h"

#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/suite/suite_users.h"
#include "globals.h"
#include "runtime/windows/dialogs.h"

static const rt::registered<w_xtgl_yhxx_zjxg> registration("w_xtgl_yhxx_zjxg");

w_xtgl_yhxx_zjxg::w_xtgl_yhxx_zjxg() : w_ancestor("w_xtgl_yhxx_zjxg", "用户信息", {2313, 1480}, rt::window_kind::response)
{
    // clang-format off
    open                += [this] { read_parameter(); };
    closequery          += [this] { return ask_to_save(); };
    cb_save.clicked     += [this] { wf_save_data(true); };
    cb_back.clicked     += [this] { close_with(is_save); };
    dw_show.editchanged += [this] { cb_save.enable(); };
    dw_show.itemchanged += [this] { cb_save.enable(); };
    // clang-format on
}

void w_xtgl_yhxx_zjxg::read_parameter()
{
    cb_save.disable();
    const QString *given = parameter<QString>();
    if (!given) return;
    const bool changes = given->startsWith("20") || given->startsWith("21");
    if (changes) is_yhid = given->mid(2);
    if (changes ? is_yhid.isEmpty() : *given != "1") return;
    ib_own_record = given->startsWith("21");
    if (changes) dw_show.set_definition("d_xtgl_yhxx_modify");
    post([this] { ue_open(); });
}

void w_xtgl_yhxx_zjxg::ue_open()
{
    if (is_yhid.isEmpty()) {
        user.start_new();
        if (no_users_yet()) fix_type();
    } else if (!user.read(is_yhid)) {
        dw_show.disable();
        return rt::message_box("错误信息", "读取数据失败！");
    }
    dw_show.set_focus();
}

/// Somebody has to manage the others.
void w_xtgl_yhxx_zjxg::fix_type()
{
    dw_show.set(1, "yhlx", "1");
    rt::object_access type = dw_show.object("yhlx");
    type.set_tab(0);
    type.set_border(rt::border::none);
    type.set_background(rt::colour::transparent);
}

int w_xtgl_yhxx_zjxg::ask_to_save()
{
    if (!cb_save.is_enabled() || !rt::ask("提示信息", "数据已被修改，是否保存？", rt::answer::yes)) return 0;
    return wf_save_data(false) < 0 ? 1 : 0;
}

bool w_xtgl_yhxx_zjxg::wf_check_data()
{
    dw_show.accept_text();
    const auto fault = user.check();
    if (!fault) return true;
    rt::message_box("错误信息", fault->message);
    dw_show.set_focus_at(1, fault->column);
    return false;
}

int w_xtgl_yhxx_zjxg::wf_save_data(bool ab_tip)
{
    constexpr int failed = -2, refused = -1, declined = 0, saved = 1;
    if (!wf_check_data()) return refused;
    if (ab_tip && !rt::ask("提示信息", "是否保存数据？")) return declined;
    if (!store_user()) {
        nvo_common::of_write_log(gs_yhid, gs_yhlx, gs_fplx, "09", "用户信息", "数据更改失败！");
        rt::message_box("出错信息", "数据保存失败！");
        return failed;
    }
    if (ib_own_record) begin_session(dw_show, 1, dw_show.text(1, "yhkl"));
    cb_save.disable();
    nvo_common::of_write_log(gs_yhid, gs_yhlx, gs_fplx, "05", "用户信息", "数据更改成功！");
    rt::message_box("提示信息", "数据保存成功！");
    is_save = "1";
    return saved;
}

bool w_xtgl_yhxx_zjxg::store_user()
{
    const rt::wait_pointer waiting;
    return user.save();
}
