/*
 * Sets up the frame and, through a posted ue_open, opens the tray window and the sheet that
 * upgrades; closing the frame closes the companions too.
 */
#include "upmain/w_main.h"

#include "globals.h"
#include "upmain/w_update.h"

static const rt::registered<w_main> registration("w_main");

w_main::w_main() : rt::frame_window("w_main", gs_appname, {1806, 1256}, {.icon = "AppIcon!", .status_line = true})
{
    set_menu("m_popup");
    // clang-format off
    open  += [this] { post([this] { ue_open(); }); };
    close += [] { w_update::close_companions(); };
    // clang-format on
}

void w_main::ue_open()
{
    rt::open_window("w_systray");
    rt::open_sheet("w_update");
}
