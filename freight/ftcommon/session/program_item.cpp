#include "ftcommon/session/program_item.h"

#include "ftcommon/session/nvo_database.h"
#include "ftcommon/suite/program_descriptor.h"
#include "ftcommon/suite/suite_users.h"
#include "globals.h"
#include "runtime/core/files.h"
#include "runtime/core/processes.h"
#include "runtime/windows/dialogs.h"
#include "runtime/windows/window.h"

namespace {

QString session_as_argument()
{
    launch_argument session = operator_session();
    session.skpbh = gs_skpbh;
    session.skpkl = gs_skpkl;
    return session.to_text();
}

/// False when one wants to stay open.
bool close_sheets()
{
    while (rt::frame() && !rt::frame()->sheets().empty())
        if (!rt::frame()->sheets().front()->close_window()) return false;
    return true;
}

void switch_program(const QString &type_code)
{
    const QString program = "vorn" + type_code + "app";
    if (!rt::file_exists(rt::program_file(program))) return;
    const program_descriptor descriptor = program_descriptor::of_type(type_code);
    if (!rt::start_program(program, session_as_argument(), descriptor.argument))
        return rt::message_box("错误信息", "启动“" + descriptor.appname + "”开票软件时错误，请重新运行！");
    if (close_sheets()) nvo_database().of_database_close(gstr_datastore, true);
}

} // namespace

void add_program_item(rt::menu_item &above, const QString &text, const QString &type_code)
{
    rt::menu_item &added = above.add({.name = "m_item", .text = text, .tag = type_code});
    added.clicked += [type_code] { switch_program(type_code); };
}
