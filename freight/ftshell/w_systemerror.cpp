#include "ftshell/w_systemerror.h"

#include "ftcommon/helpers/nvo_common.h"
#include "ftshell/error_form.h"
#include "ftshell/program_steps.h"
#include "runtime/grid/printing.h"
#include "runtime/windows/dialogs.h"

static const rt::registered<rt::definition> form("d_systemerror", [] { return error_form(rt::colour::button_face); });
static const rt::registered<w_systemerror> registration("w_systemerror");

w_systemerror::w_systemerror() : w_ancestor("w_systemerror", "系统错误", {2313, 1480}, rt::window_kind::response)
{
    // clang-format off
    open                += [this] { show_error(dw_show); };
    cb_print.clicked    += [this] { print(); };
    cb_continue.clicked += [this] { close_window(); };
    cb_exit.clicked     += [] { program_steps::close_database(true); };
    // clang-format on
}

void w_systemerror::print()
{
    if (!rt::ask("提示信息", "是否打印？") || !nvo_common::of_printer_setup(dw_show, true, 0, 0, 0, 0, 0)) return;
    rt::message_box("提示信息", rt::print(dw_show) == 1 ? "数据打印成功！" : "数据打印失败！");
}
