/*
 * Runs a window that searches issued invoices by the operator's conditions and hands the ticked
 * ones to the window derived from it. Opening posts ue_open(), which asks may_begin() and then
 * fills in the conditions; query() reads them back, clears the old result and fills dw_show. The
 * condition form and the list's WHERE clause and arguments come from one source,
 * condition_form::numbers(), and so stay in step.
 */
#include "ftvoid/w_issued_invoices.h"

#include "ftcommon/helpers/nvo_common.h"
#include "ftparts/invoice_list.h"
#include "ftparts/query_conditions.h"
#include "globals.h"
#include "runtime/windows/dialogs.h"

static const rt::registered<rt::definition> conditions("d_fpzf_cxtj", [] { return condition_form::numbers().layout(); });

rt::definition issued_invoice_list(const QString &flag_condition)
{
    const condition_form &form = condition_form::numbers();
    return invoice_list {.where = form.where() + " AND " + flag_condition, .arguments = form.arguments(), .with_ticks = true}.on_screen();
}

// action() and may_begin() are pure virtual, so the constructor reaches them only through
// handlers, which must not run before the derived window is complete.
w_issued_invoices::w_issued_invoices(const particulars &its)
    : w_ancestor(its.class_name, its.title, {3333, 1752}),
      cb_exit(this, "cb_exit", {2967, 1532, 302, 100}, "退出[&X]", {.tag = "退出" + its.title + "！", .tab = its.exit_tab}),
      dw_show(this, "dw_show", {137, 512, 3131, 992}, its.list, {.tab = its.list_tab, .horizontal_scroll = true, .vertical_scroll = true}),
      numbers_by_template(its.numbers_by_template)
{
    // clang-format off
    open                  += [this] { dw_query.insert_row(); action().disable(); post([this] { ue_open(); }); };
    cb_query.clicked      += [this] { query(); };
    dw_show.doubleclicked += [this](int, int, long row, const QString &) { if (row > 0) open_row(row); };
    cb_exit.clicked       += [this] { close_window(); };
    // clang-format on
}

void w_issued_invoices::ue_open()
{
    const rt::wait_pointer wait;
    if (!may_begin()) {
        close_window();
        return;
    }
    // gi_len_jdhm is 0 until the disk's template has been read, so that must be done by the time
    // may_begin() returns true.
    if (numbers_by_template) nvo_common::of_fphm_setmask(dw_query, {{"fphm_qs", gi_len_jdhm}, {"fphm_zz", gi_len_jdhm}});
    condition_form::numbers().preset(dw_query);
}

void w_issued_invoices::query()
{
    const std::optional<int> number_length = numbers_by_template ? std::optional(gi_len_jdhm) : std::nullopt;
    const std::optional<query_conditions> asked = condition_form::numbers().read(dw_query, number_length);
    if (!asked) return;
    // Raised before the reset, so its listeners still find the old rows; refused conditions leave
    // the list as it was.
    querying.raise();

    dw_show.reset();
    st_result.set_text("0");
    cb_select.set_text("全选[&A]");
    action().disable();
    cb_select.enable(find_rows(dw_show, asked->values()));
    st_result.set_text(QString::number(dw_show.row_count()));
    dw_query.set_focus();
}

void w_issued_invoices::open_row(long row) { dw_show.of_show_cxfpmx("w_fpcx_fpmx", row, gs_kplx, false); }

std::vector<invoice_number> w_issued_invoices::ticked_invoices() const
{
    std::vector<invoice_number> invoices;
    for (const long row : ticks.rows()) invoices.push_back(number_in(dw_show, row));
    return invoices;
}
