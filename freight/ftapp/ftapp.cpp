#include "ftapp/ftapp.h"

#include "ftcommon/session/nvo_database.h"
#include "ftcommon/suite/launch_argument.h"
#include "globals.h"
#include "runtime/windows/dialogs.h"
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
    const auto session = launch_argument::read(commandline).value_or(launch_argument());
    if (!is_only_client_for(session)) return;
    if (session.yhid.isEmpty()) running.reset(); // it only says that the hub has to be started, which may happen at once
    if (nvo_database().of_database_open(false, commandline)) rt::open_window("w_main");
}

/// False while another client runs, which comes to the front where it can. When it is another operator's, or stands on another
/// display, this one has been told.
bool ftapp::is_only_client_for(const launch_argument &session)
{
    const auto take_place = [&] {
        running.emplace(own_name(), launch_argument {.yhid = session.yhid, .yhmc = session.yhmc}.to_text());
        return running->is_first();
    };
    if (take_place()) return true;
    const auto at_work = launch_argument::read(running->note_of_first()).value_or(launch_argument());
    const bool is_own = session.yhid.isEmpty() || at_work.yhid.isEmpty() || (session.yhid == at_work.yhid && session.yhmc == at_work.yhmc);
    if (is_own && running->raise_first()) return false;
    rt::message_box("提示信息", at_work.yhmc + "正在使用本软件，请先退出！");
    if (take_place()) return true; // who was asked to leave may have done so
    running->raise_first();
    return false;
}
