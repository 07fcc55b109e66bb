/*
 * Runs the upgrade from a hidden window: open posts ue_open, which works through ole_internet,
 * offers the hub on success, pauses and closes the window. The close handler stops ole_internet
 * before it closes the companions.
 */
#include "upmain/w_update.h"

#include "globals.h"
#include "runtime/core/files.h"
#include "runtime/core/processes.h"
#include "runtime/windows/dialogs.h"

static const rt::registered<w_update> registration("w_update");

static void offer_hub()
{
    const QString hub = "derozaapp";
    // The file is tested first, so nobody is asked about a hub that is not there.
    if (rt::file_exists(rt::program_file(hub)) && rt::ask("提示信息", "“" + gs_appname + "”升级完毕，是否现在运行程序？"))
        rt::start_program(hub);
}

w_update::w_update() : rt::window("w_update", gs_appname, {1307, 808}, rt::window_kind::main, {.icon = "AppIcon!"})
{
    // clang-format off
    open  += [this] { hide(); post([this] { ue_open(); }); };
    close += [this] { ole_internet.stop(); close_companions(); };
    // clang-format on
}

/// The frame may close this window in any pause.
void w_update::ue_open()
{
    rt::open_window("w_systray");
    if (ole_internet.of_internet_upgrade_program()) offer_hub();
    ole_internet.pause(); // the icon stays for a while
    close_window();
}

void w_update::close_companions()
{
    // Windows not open are skipped, so frame and sheet may both call this.
    for (const char *name : {"w_popup", "w_systray"})
        if (rt::window *companion = rt::find_window(name)) companion->close_window();
}
