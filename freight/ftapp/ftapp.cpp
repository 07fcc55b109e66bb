#include "ftapp/ftapp.h"

#include "ftcommon/session/nvo_database.h"
#include "globals.h"
#include "runtime/windows/window.h"

ftapp::ftapp() : rt::application("ftapp")
{
    reads_standard_input = true;
    // clang-format off
    open        += [this](const QString &commandline) { start(commandline); };
    systemerror += [] { rt::open_response("w_systemerror"); };
    // clang-format on
    rt::show_tips_while([] { return gs_tooltip == "1"; });
}

void ftapp::start(const QString &commandline)
{
    running.emplace(own_name());
    if (!running->is_first()) return running->raise_first();
    if (nvo_database().of_database_open(false, commandline)) rt::open_window("w_main");
}
