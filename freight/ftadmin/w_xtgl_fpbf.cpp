/*
 * Lists invoices by the conditions entered and exports the listed ones with their two item tables.
 * One condition form lays out the input, supplies the WHERE clause of the list and reads the
 * values, so the arguments fit the query. Each query decides whether the export button is enabled;
 * the export takes the rows then shown in dw_show and fetches their items through a callback.
 */
#include "ftadmin/w_xtgl_fpbf.h"

#include "ftcommon/invoice/invoice_tables.h"
#include "ftparts/invoice_list.h"
#include "ftparts/query_conditions.h"
#include "ftreports/invoice_xml_file.h"

namespace {

const condition_form &form() { return condition_form::numbers(); }

const rt::registered<rt::definition> conditions("d_xtgl_fpbf_cxtj", [] { return form().layout(); });
const rt::registered<rt::definition> list("d_xtgl_fpbf", [] { return invoice_list {form().where(), form().arguments()}.on_screen(); });
const rt::registered<rt::definition> fee_items("d_xtgl_fpbf_qtxm1", fee_item_table);
const rt::registered<rt::definition> second_items("d_xtgl_fpbf_qtxm2", second_item_table);
const rt::registered<w_xtgl_fpbf> registration("w_xtgl_fpbf");

} // namespace

w_xtgl_fpbf::w_xtgl_fpbf() : w_ancestor("w_xtgl_fpbf", "导出发票明细", {3333, 1752})
{
    // clang-format off
    open              += [this] { post([this] { form().preset(dw_query); }); };
    cb_query.clicked  += [this] { query(); };
    cb_backup.clicked += [this] { export_list(); };
    cb_exit.clicked   += [this] { close_window(); };
    // clang-format on
    show_clicked_invoices(dw_show);
}

void w_xtgl_fpbf::query()
{
    const std::optional<query_conditions> wanted = form().read(dw_query);
    if (!wanted) return;
    cb_backup.enable(find_rows(dw_show, wanted->values()));
    dw_query.set_focus();
}

void w_xtgl_fpbf::export_list()
{
    rt::store ids_qtxm1("d_xtgl_fpbf_qtxm1"), ids_qtxm2("d_xtgl_fpbf_qtxm2");
    save_as_xml({dw_show, ids_qtxm1, ids_qtxm2}, "发票明细导出完毕！", [&] { return read_items(ids_qtxm1) && read_items(ids_qtxm2); });
}

bool w_xtgl_fpbf::read_items(rt::store &items) const
{
    constexpr int append = 2;
    // Without this answer each retrieve would empty the store first, and only the last invoice's
    // items would remain. With three invoices listed, three retrieves gather their items in one
    // store.
    items.retrievestart() += [] { return append; };
    for (long row = 1; row <= dw_show.row_count(); ++row)
        if (items.retrieve(dw_show.text(row, "jddm"), dw_show.text(row, "jdhm")) < 0) return false;
    return true;
}
