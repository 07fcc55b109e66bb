#include "ftshell/w_main.h"

#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/settings/nvo_profile.h"
#include "ftcommon/settings/nvo_systemsetup.h"
#include "ftshell/program_steps.h"
#include "globals.h"
#include "runtime/core/files.h"
#include "runtime/windows/application.h"
#include "runtime/windows/dialogs.h"

static const rt::registered<w_main> registration("w_main");

w_main::w_main() : w_ancestor_frame("w_main", gs_appname, {2199, 1528})
{
    set_menu(program_steps::menu());
    open += [this] {
        maximise();
        rt::open_background("w_back");
        nvo_common::of_write_log(gs_yhid, gs_yhlx, gs_fplx, "01", "", "登陆系统！");
        nvo_systemsetup::of_setup_initial();
        post([this] { ue_open(); });
    };
    // clang-format off
    closequery += [this] { return ask_to_leave(); };
    close      += [this] { end_session(); };
    logout     += [] { nvo_profile().of_backup_database(); };
    // clang-format on
}

void w_main::ue_open()
{
    if (!program_steps::create_database()) program_steps::close_database(true);
    ask_for_backup_folder();
    program_steps::begin_work();
}

/// The settings stay open until they name one.
void w_main::ask_for_backup_folder()
{
    if (!rt::folder_exists(nvo_profile().of_vorn_read_backuppath())) rt::open_response("w_cssz");
}

int w_main::ask_to_leave() { return rt::ask("提示信息", "是否退出本软件？") ? 0 : 1; }

void w_main::end_session()
{
    nvo_common::of_write_log(gs_yhid, gs_yhlx, gs_fplx, "02", "", "退出系统！");
    program_steps::close_database(false);
    rt::application::make_way(); // a backup may take long
    nvo_profile().of_backup_database();
}
