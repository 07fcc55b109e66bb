/*
 * Ties the tray icon to the window's life: opening creates it and hides the window, closing
 * destroys it.
 */
#include "upmain/w_systray.h"

#include "globals.h"

static const rt::registered<w_systray> registration("w_systray");

w_systray::w_systray() : rt::window("w_systray", gs_appname, {1705, 968}, rt::window_kind::main, {.icon = "AppIcon!"})
{
    // clang-format off
    open  += [this] { if (wf_addtotray(gs_oldicon, gs_tips)) hide(); };
    close += [this] { wf_removefromtray(); };
    // clang-format on
}

bool w_systray::wf_addtotray(const QString &as_icon, const QString &as_tips)
{
    constexpr int longest_tip = 64;
    // Tips keep their first 64 characters. An unreadable icon's object stays until the close.
    if (icon.emplace(as_icon, as_tips.left(longest_tip)).was_read()) return true;
    rt::message_box("错误信息", "图标装载失败！");
    return false;
}
