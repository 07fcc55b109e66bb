#pragma once

#include "runtime/windows/dialogs.h"
#include "runtime/windows/window.h"

#include <optional>

/// Keeps the updater's icon in the tray while it is open. It is seen only when the icon cannot be read.
class w_systray : public rt::window
{
public:
    w_systray();

private:
    bool wf_addtotray(const QString &as_icon, const QString &as_tips);
    void wf_removefromtray() { icon.reset(); }

    std::optional<rt::tray_icon> icon;
};
