#include "ftshell/w_systemerror.h"

#include "ftcommon/helpers/nvo_common.h"
#include "ftshell/program_steps.h"
#include "runtime/grid/printing.h"
#include "runtime/windows/dialogs.h"

static const rt::registered<w_systemerror> registration("w_systemerror");

w_systemerror::w_systemerror() : w_ancestor("w_systemerror", "系统错误", {2313, 1480}, rt::window_kind::response)
{
    // clang-format off
    open                += [this] { show_error(); };
    cb_print.clicked    += [this] { print(); };
    cb_continue.clicked += [this] { close_window(); };
    cb_exit.clicked     += [] { program_steps::close_database(true); };
    // clang-format on
}

static QString in_one_sentence(const rt::error_record &what)
{
    const QString kind = what.window.startsWith("w", Qt::CaseInsensitive) ? "窗口" : "菜单";
    return "在[" + what.window + "]" + kind + "上<" + what.object + ">部件的“" + what.event + "”事件脚本第" + QString::number(what.line)
         + "行中，导致系统错误操作！错误信息是：" + what.text;
}

void w_systemerror::show_error()
{
    constexpr int columns = 50;
    const rt::error_record &what = rt::error;
    dw_show.insert_row();
    // clang-format off
    dw_show.set(1, "errornum",    QString::number(what.number));
    dw_show.set(1, "message",     nvo_common::of_get_string(what.text, columns));
    dw_show.set(1, "where",       what.window);
    dw_show.set(1, "object",      what.object);
    dw_show.set(1, "objectevent", what.event);
    dw_show.set(1, "line",        QString::number(what.line));
    dw_show.set(1, "detail",      nvo_common::of_get_string(in_one_sentence(what), columns));
    // clang-format on
}

void w_systemerror::print()
{
    if (!rt::ask("提示信息", "是否打印？") || !nvo_common::of_printer_setup(dw_show, true, 0, 0, 0, 0, 0)) return;
    rt::message_box("提示信息", rt::print(dw_show) == 1 ? "数据打印成功！" : "数据打印失败！");
}
