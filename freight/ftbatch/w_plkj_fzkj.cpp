/*
 * Ties the list of issued invoices to a batch issuer: cb_make issues the ticked rows, and a new
 * query empties the batch. If preparing fails, may_begin still returns true, but with the query
 * and the list disabled.
 */
#include "ftbatch/w_plkj_fzkj.h"

#include "ftcommon/issuing/issuing_period.h"

// Keeps the source invoice's code and number beside the result, in fpdm_old and fphm_old.
static void by_original(rt::store &results, long row, const invoice_number &listed, const rt::store &)
{
    results.set(row, "fpdm_old", listed.code);
    results.set(row, "fphm_old", listed.number);
}

w_plkj_fzkj::w_plkj_fzkj()
    : w_issued_invoices({.class_name = "w_plkj_fzkj", .title = "发票复制开具", .list = "d_plkj_fzkj"}),
      issuing(*this, dw_show, {"1", rules_of_copy(), results_of_copy, by_original})
{
    // clang-format off
    querying        += [this] { issuing.batch.clear(); };
    cb_make.clicked += [this] { issuing.issue(ticks.rows()); };
    // clang-format on
}

bool w_plkj_fzkj::may_begin()
{
    if (!may_begin_issuing()) return false;
    if (issuing.prepare()) return true;
    for (rt::control *one : std::initializer_list<rt::control *> {&cb_query, &dw_query, &dw_show}) one->disable();
    cb_exit.set_focus();
    return true;
}

static const rt::registered<w_plkj_fzkj> registration("w_plkj_fzkj");
