/*
 * Builds a wide list definition and shows one invoice from the disk in it. `d_dzkj_kjcs` takes
 * order and types from the invoice table, and headings, widths and looks from the usual on-screen
 * list; it is registered under the name by which the window's `dw_main` asks for it. On opening,
 * the window closes again unless the disk gives its time; `query` then has the reader fill the
 * three grids.
 */
#include "ftsingle/w_dzkj_kjcs.h"

#include "ftcommon/invoice/invoice_tables.h"
#include "ftcommon/issuing/issuing_period.h"
#include "ftparts/invoice_list.h"
#include "runtime/core/text.h"
#include "runtime/windows/dialogs.h"

/// The invoice list's columns, the hidden ones too, in the table's order.
static rt::definition d_dzkj_kjcs()
{
    rt::definition usual = invoice_list {}.on_screen(), list = invoice_table();
    std::vector<rt::list_column> columns {row_number_column(183)};
    for (const rt::column &column : list.columns) {
        const rt::object *cell = usual.find(column.name);
        // A table column that the usual list has no cell for is left out.
        if (!cell) continue;
        rt::list_column shown {usual.find(column.name + "_t")->text, column.name, cell->at.width, cell->look};
        if (!cell->look.visible) {
            // A hidden cell's width and look are of no use here: the look is reset, which drops
            // its `visible = false`, and the width is chosen by column, so one of size 1 gets 260
            // and `skm` gets 4000.
            shown.width = column.name == "skm" ? 4000 : column.size == 1 ? 260 : 603;
            shown.look = {};
            if (column.type == rt::column_type::datetime) shown.look.format = "[shortdate] [time]";
            if (column.type == rt::column_type::decimal) shown.look.align = rt::alignment::right;
            if (QStringList({"kpsj", "zfrq", "fplx"}).contains(column.name)) shown.look.align = rt::alignment::centre;
        }
        columns.push_back(shown);
    }
    rt::lay_out_list(list, columns);
    return list;
}

static const rt::registered<rt::definition> all_columns("d_dzkj_kjcs", d_dzkj_kjcs);
static const rt::registered<w_dzkj_kjcs> registration("w_dzkj_kjcs");

w_dzkj_kjcs::w_dzkj_kjcs() : w_ancestor("w_dzkj_kjcs", "负数发票开具", {3333, 1752})
{
    // clang-format off
    open             += [this] { post([this] { ue_open(); }); };
    cb_query.clicked += [this] { query(); };
    cb_exit.clicked  += [this] { close_window(); };
    // clang-format on
}

void w_dzkj_kjcs::ue_open()
{
    dw_main.insert_row();
    // The time itself is not used; reading it shows whether the disk answers.
    if (read_disk_time())
        em_fpdm.set_focus();
    else
        close_window();
}

/// A code or number of the wrong length leaves the grids as they are.
void w_dzkj_kjcs::query()
{
    const rt::wait_pointer wait;
    const QString number = rt::trim(em_fphm.text());
    QString failure;
    iuo_skpxx.of_read_fpmx_code(true, rt::trim(em_fpdm.text()), number, number, {dw_main, dw_qtxm1, dw_qtxm2}, true, failure);
}
