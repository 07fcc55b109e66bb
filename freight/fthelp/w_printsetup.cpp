#include "fthelp/w_printsetup.h"

#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/print/nvo_printsetup.h"
#include "ftcommon/settings/print_sides.h"
#include "globals.h"
#include "runtime/core/text.h"
#include "runtime/grid/printing.h"
#include "runtime/windows/dialogs.h"

#include <algorithm>

static const rt::registered<w_printsetup> registration("w_printsetup");

w_printsetup::w_printsetup() : w_ancestor("w_printsetup", "打印边界设置", {1957, 832}, rt::window_kind::response)
{
    for (uo_editmask *field : fields) field->set_spin(1, "1", "99999");
    open += [this] {
        cb_print.enable(!rt::printer_names().isEmpty());
        show_margins();
        em_top.set_focus();
    };
    // clang-format off
    cb_print.clicked   += [this] { print_test_page(); };
    cb_default.clicked += [this] { restore_defaults(); };
    cb_setup.clicked   += [] { rt::printer_setup(); };
    cb_ok.clicked      += [this] { store_margins(); close_window(); };
    cb_cancel.clicked  += [this] { close_window(); };
    cb_app.clicked     += [this] { store_margins(); };
    // clang-format on
}

void w_printsetup::show_margins()
{
    for (std::size_t i = 0; i < fields.size(); ++i) fields[i]->set_text(QString::number(gs_prnset.*print_sides[i].margin));
}

void w_printsetup::store_margins()
{
    for (std::size_t i = 0; i < fields.size(); ++i) {
        const QString entered = rt::trim(fields[i]->text());
        gs_prnset.*print_sides[i].margin = entered.isEmpty() ? standard_margin : int(rt::to_integer(entered));
    }
    const str_print wanted = gs_prnset;
    nvo_printsetup::of_setup_modify(gs_prnset);
    show_outcome(wanted);
}

void w_printsetup::restore_defaults()
{
    if (!rt::ask("提示信息", "是否恢复缺省设置？")) return;
    nvo_printsetup::of_setup_restore(gs_prnset);
    show_outcome({standard_margin, standard_margin, standard_margin, standard_margin});
}

void w_printsetup::show_outcome(const str_print &wanted)
{
    show_margins();
    const bool stored =
        std::ranges::all_of(print_sides, [&](const print_side &side) { return gs_prnset.*side.margin == wanted.*side.margin; });
    if (!stored) rt::message_box("出错信息", "数据保存失败！");
}

void w_printsetup::print_test_page()
{
    if (!rt::ask("提示信息", "是否打印测试？")) return;
    if (!nvo_common::of_printer_setup(dw_print, true, 0, 0, 0, 0, nvo_common::b4_paper)) return;
    iuo_print.of_print_test(dw_print);
    dw_print.object("t_show").set_text("测试");
    const bool printed = [this] {
        const rt::wait_pointer waiting;
        return rt::print(dw_print, "发票打印测试") == 1;
    }();
    rt::message_box("提示信息", printed ? "发票测试打印成功！" : "发票测试打印失败！");
}
