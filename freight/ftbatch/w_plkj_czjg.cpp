/*
 * Shows what became of each invoice of a run and prints the new ones on request. One class serves
 * both kinds of run, as the layout supplies the title, the definition and the columns to read. Two
 * small subclasses each bind one layout, so that the window can be opened by its registered name
 * alone.
 */
#include "ftbatch/w_plkj_czjg.h"

#include "ftcommon/issuing/issuing_period.h"
#include "ftvoid/invoice_reprint.h"
#include "runtime/windows/dialogs.h"

w_plkj_czjg::w_plkj_czjg(const result_layout &layout)
    : w_result_list(layout.window, layout.title, layout.definition, QString("退出") + layout.title + "！"), layout_(layout)
{
    // clang-format off
    open             += [this] { post([this] { ue_open(); }); };
    cb_print.clicked += [this] { print(); };
    // clang-format on
}

/// The invoices are printed as the disk holds them, so it has to answer.
void w_plkj_czjg::ue_open() { cb_print.enable(read_disk_time().has_value()); }

void w_plkj_czjg::print()
{
    if (!rt::ask("提示信息", "是否打印发票？")) return;
    std::vector<invoice_number> issued;
    for (long row = 1; row <= dw_show.row_count(); ++row) {
        const invoice_number one {dw_show.text(row, layout_.code), dw_show.text(row, layout_.number)};
        // Rows of failed invoices hold empty text in these columns and drop out; the others are
        // printed in list order.
        if (!one.code.isEmpty() && !one.number.isEmpty()) issued.push_back(one);
    }

    invoice_reprint printing;
    // When print gives false, no closing message follows. Otherwise the tally is told only if some
    // invoice failed.
    if (!printing.print(issued, layout_.tells_unread)) return;
    rt::message_box("提示信息", printing.failed == 0 ? "发票打印完毕！" : printing.tally());
}

namespace {

struct w_plkj_plkj_czjg : w_plkj_czjg
{
    w_plkj_plkj_czjg() : w_plkj_czjg(results_of_import) {}
};

struct w_plkj_fzkj_czjg : w_plkj_czjg
{
    w_plkj_fzkj_czjg() : w_plkj_czjg(results_of_copy) {}
};

const rt::registered<w_plkj_plkj_czjg> of_import(results_of_import.window);
const rt::registered<w_plkj_fzkj_czjg> of_copy(results_of_copy.window);

} // namespace
