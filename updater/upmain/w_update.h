#pragma once

#include "runtime/windows/window.h"
#include "upcommon/uo_internet.h"

/// The hidden sheet in which the upgrade runs; afterwards it offers to start the hub and closes.
class w_update : public rt::window
{
public:
    w_update();

    uo_internet ole_internet {this, "ole_internet"};

    static void close_companions(); ///< the notice and the tray icon

private:
    void ue_open();
};
