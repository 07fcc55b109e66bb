#include "hubshell/hubapp.h"

#include "ftcommon/suite/suite_users.h"
#include "globals.h"
#include "hubcommon/nvo_database.h"
#include "runtime/windows/window.h"

hubapp::hubapp() : rt::application("hubapp")
{
    // clang-format off
    open        += [this] { start(); };
    systemerror += [] { rt::open_response("w_systemerror"); };
    destroy     += [] { nvo_database().of_database_close(false); };
    // clang-format on
    rt::show_tips_while([] { return gs_tooltip == "1"; });
}

void hubapp::start()
{
    if (!nvo_database().of_database_open()) return;
    if (no_users_yet()) rt::open_response("w_xtgl_yhxx_zjxg", "1");
    if (no_users_yet()) return;
    if (rt::open_response("w_welcome") == "1") rt::open_window("w_main");
}
