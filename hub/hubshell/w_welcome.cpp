#include "hubshell/w_welcome.h"

#include "ftcommon/suite/program_descriptor.h"
#include "ftcommon/suite/suite_users.h"
#include "globals.h"
#include "runtime/core/files.h"
#include "runtime/core/processes.h"
#include "runtime/core/text.h"
#include "runtime/windows/dialogs.h"

namespace {

const rt::registered<w_welcome> registration("w_welcome");

bool is_installed(const QString &type_code)
{
    return program_descriptor::is_type_code(type_code) && rt::file_exists(rt::program_file("vorn" + type_code + "app"));
}

bool start(const QString &type_code)
{
    const launch_argument session = operator_session();
    const bool is_whole = !session.yhmc.isNull() && !session.yhlx.isNull() && !session.isenter.isNull();
    return is_whole && rt::start_program("vorn" + type_code + "app", session.to_text(), program_descriptor::of_type(type_code).argument);
}

} // namespace

w_welcome::w_welcome() : login_window({2281, 1180})
{
    open += [this] { list_programs(); };
}

/// Each item's value is the program's invoice type code.
void w_welcome::list_programs()
{
    for (long row = 1; row <= gds_fplx.row_count(); ++row)
        ddlb_name.add_item(rt::trim(gds_fplx.text(row, "name")), rt::trim(gds_fplx.text(row, "fplx")));
    if (ddlb_name.count() == 0) ddlb_name.add_item(gs_fpmc);
    if (ddlb_name.count() == 1) ddlb_name.select(1);
}

int w_welcome::wf_run_system()
{
    constexpr int stays_open = 0, is_administrator = 1, program_runs = 2;
    if (gs_yhlx == "1") return is_administrator;
    const QString obstacle = start_chosen_program();
    if (obstacle.isEmpty()) return program_runs;
    rt::message_box("错误信息", obstacle);
    ddlb_name.set_focus();
    return stays_open;
}

QString w_welcome::start_chosen_program() const
{
    const int chosen = ddlb_name.selected();
    const QString name = ddlb_name.item(chosen), type_code = ddlb_name.value(chosen);
    if (name.isEmpty() && !is_installed(type_code)) return "请选择开票软件！";
    if (gds_fplx.row_count() == 0) return "权限不够，不能进入“" + name + "”开票软件！";
    if (!is_installed(type_code)) return "“" + name + "”开票软件不存在！";
    if (!start(type_code)) return "启动“" + name + "”开票软件时错误，请重新运行！";
    return {};
}
