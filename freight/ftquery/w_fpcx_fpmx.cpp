#include "ftquery/w_fpcx_fpmx.h"

#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/invoice/invoice_tables.h"
#include "ftcommon/print/nvo_fpmx2print.h"
#include "globals.h"
#include "runtime/grid/printing.h"
#include "runtime/windows/dialogs.h"

#include <QMap>

static const rt::registered<w_fpcx_fpmx> registration("w_fpcx_fpmx");

// clang-format off
static const QMap<QString, QString> form_of_kind {
    {"1", "d_fpcx_fpmx_zskj"},
    {"2", "d_fpcx_fpmx_fskj"},
    {"3", "d_fpcx_fpmx_zfsj"},
    {"4", "d_fpcx_fpmx_zfzz"},
};
// clang-format on

w_fpcx_fpmx::w_fpcx_fpmx() : w_ancestor("w_fpcx_fpmx", "发票明细", {3333, 1752}, rt::window_kind::response)
{
    // clang-format off
    open             += [this] { read_parameter(); };
    cb_print.clicked += [this] { print(); };
    cb_back.clicked  += [this] { close_window(); };
    // clang-format on
}

void w_fpcx_fpmx::read_parameter()
{
    if (const auto *given = parameter<str_datawindow>()) istr_cxfpmx = *given;
    if (!form_of_kind.contains(istr_cxfpmx.fpbz)) return;
    cb_print.show(istr_cxfpmx.print);
    take_form_of(istr_cxfpmx.fpbz);
    post([this] { ue_open(); });
}

void w_fpcx_fpmx::take_form_of(const QString &kind)
{
    if (!form_of_kind.contains(kind)) return;
    dw_main.set_definition(form_of_kind[kind]);
    dw_main.object("t_show").set_visible(istr_cxfpmx.print);
    dw_print.object("t_show").set_text(dw_main.object("t_show").text());

    const bool is_short = kind == "2" || kind == "3";
    dw_qtxm1.set_place({137, is_short ? 752 : 748, 1723, is_short ? 392 : 488});
    dw_qtxm1.show(kind != "4");
}

void w_fpcx_fpmx::ue_open()
{
    cb_back.set_focus();
    rt::store invoice(invoice_table());
    const auto read = [this](rt::store &rows) { return rows.retrieve(istr_cxfpmx.fpdm, istr_cxfpmx.fphm) >= 0; };
    if (!read(invoice) || !read(dw_qtxm1) || !read(dw_qtxm2)) return rt::message_box("错误信息", "读取数据失败！");
    if (invoice.row_count() == 0) return;

    take_form_of(str_datawindow::kind_of(invoice, 1)); // it may have been voided since the opener listed it
    invoice.copy_rows(1, 1, dw_main);
    dw_main.object("t_skm").set_text(nvo_common::of_get_string(invoice.text(1, "skm"), gi_skm_width));
    cb_print.enable(!rt::printer_names().isEmpty());
}

void w_fpcx_fpmx::print()
{
    if (!rt::ask("提示信息", "是否打印？")) return;
    if (!nvo_common::of_printer_setup(dw_print, true, 0, 0, 0, 0, 0)) return;
    nvo_fpmx2print().of_print_fpmx(dw_main, dw_qtxm1, dw_qtxm2, dw_print);
    rt::message_box("提示信息", rt::print(dw_print) == 1 ? "数据打印成功！" : "数据打印失败！");
}
