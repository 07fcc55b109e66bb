/*
 * Serves the dialog for the frame's toolbar. Opening it looks the toolbar up and fills the option
 * boxes; from then on a click changes the toolbar or the settings straight away, with no step to
 * confirm. The marks and the caption of the show button are read back from `bar`, not remembered
 * here.
 */
#include "fthelp/w_toolbars.h"

#include "ftcommon/settings/nvo_systemsetup.h"
#include "runtime/windows/dialogs.h"

static const rt::registered<w_toolbars> registration("w_toolbars");

w_toolbars::w_toolbars() : w_ancestor("w_toolbars", "工具条管理", {1509, 836}, rt::window_kind::response)
{
    open += [this] {
        list_toolbar();
        nvo_systemsetup::of_toolbar_initial(cbx_usercontrol, cbx_showtext, cbx_powertips);
        cb_exit.set_focus();
    };
    // clang-format off
    lb_toolbar.selectionchanged += [this] { show_state(); };
    for (const placement &one : placements) one.button.clicked += [this, side = one.side] { place(side); };
    for (uo_checkbox *option : {&cbx_usercontrol, &cbx_showtext, &cbx_powertips}) option->clicked += [this] { store_options(); };
    cb_visible.clicked += [this] { toggle(); };
    cb_exit.clicked    += [this] { close_window(); };
    // clang-format on
}

void w_toolbars::list_toolbar()
{
    // Without a frame or its menu `bar` stays null. The buttons that use it are then disabled and
    // the list stays empty, because their handlers dereference `bar` without asking.
    if (rt::frame() && rt::frame()->menu()) bar = &rt::frame()->toolbar();
    cb_visible.enable(bar);
    for (const placement &one : placements) one.button.enable(bar);
    if (!bar) return;
    lb_toolbar.add_item(bar->title());
    lb_toolbar.select(1);
    show_state();
}

void w_toolbars::show_state()
{
    for (const placement &one : placements) one.button.set_checked(one.side == bar->side());
    cb_visible.set_text(bar->is_visible() ? "隐藏[&H]" : "显示[&S]");
}

void w_toolbars::toggle()
{
    bar->show(!bar->is_visible());
    show_state();
}

void w_toolbars::place(rt::toolbar_side side)
{
    bar->set_side(side);
    // A floating bar needs a spot of its own: it goes to 100, 100 and keeps its width and height.
    if (side == rt::toolbar_side::floating) bar->set_place({100, 100, bar->where().width, bar->where().height});
}

void w_toolbars::store_options()
{
    nvo_systemsetup::of_toolbar_modify(cbx_usercontrol, cbx_showtext, cbx_powertips);
    const rt::toolbar_settings now = rt::toolbars();
    // Success is judged by comparing the settings now in force with the three boxes; one
    // difference is enough for the error.
    const bool stored =
        now.movable == cbx_usercontrol.checked() && now.texts == cbx_showtext.checked() && now.tips == cbx_powertips.checked();
    if (!stored) rt::message_box("出错信息", "数据保存失败！");
}
