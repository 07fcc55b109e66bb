/*
 * Carries the chosen rows of an invoice list through one issue run: ask, issue row by row, write
 * one log entry, then open the result window. A list row only names an invoice by code and number;
 * the batch supplies its content. What differs between the kinds of list comes in through source_,
 * so nothing here branches on the kind.
 */
#include "ftbatch/batch_issuing.h"

#include "ftbatch/w_plkj_fpmx.h"
#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/helpers/please_wait.h"
#include "globals.h"
#include "runtime/windows/dialogs.h"

batch_issuing::batch_issuing(rt::window &window, rt::store &list, batch_source source)
    : window_(window), list_(list), source_(std::move(source))
{
}

bool batch_issuing::prepare()
{
    nvo_fpmx2skpxx iuo_skpxx;
    QString failure;
    iuo_skpxx.warn_of_few_blanks();
    return iuo_skpxx.of_read_skp_szsm(true, gstr_datastore.ds_slv, true, failure);
}

void batch_issuing::edit(long row)
{
    if (row > 0) rt::open_response("w_plkj_fpmx", str_fpmx_message {source_.s_kjlx, &batch, &list_, row});
}

void batch_issuing::issue(const std::vector<long> &rows)
{
    if (rows.empty()) return rt::message_box("提示信息", "请选择所要开具的发票！");
    if (!rt::ask("提示信息", QString("是否开具所选的 %1 张发票？").arg(rows.size()))) return;

    rt::store ids_result(source_.results.definition);
    const auto [issued, loss] = run(rows, ids_result);
    // One issued invoice is enough for the run to be logged as a success, even when the other rows
    // failed.
    const bool any = issued > 0;
    nvo_common::of_write_log(gs_yhid, gs_yhlx, gs_fplx, any ? "03" : "09", window_.title(), any ? "发票开具成功！" : "发票开具失败！");
    if (!loss.isEmpty()) rt::message_box("出错信息", loss);
    rt::open_response(source_.results.window, ids_result);
}

batch_issuing::run_summary batch_issuing::run(const std::vector<long> &rows, rt::store &ids_result) const
{
    const please_wait waiting;
    // One batch_run serves all rows. Once a lost invoice or a locked database has ended it, the
    // rows that follow fail with that same reason, yet each still gets its result row.
    batch_run running(batch, source_.rules);
    run_summary summary;
    for (const long row : rows) {
        const invoice_number listed = number_in(list_, row);
        const batch_outcome outcome = running.issue(listed);
        // A failed invoice gets empty text for both, by which the result window knows not to print
        // it.
        const auto [code, number] = outcome.issued.value_or(invoice_number {"", ""});
        summary.issued += bool(outcome.issued);
        if (outcome.is_lost) summary.loss = outcome.reason;

        const long result = ids_result.insert_row();
        // latest() refers to the run's own main row, which the next issue overwrites, so it has to
        // be read within this pass.
        source_.identify(ids_result, result, listed, running.latest());
        ids_result.set(result, "xh", QString::number(result));
        ids_result.set(result, "czjg", outcome.issued ? "开具成功" : "开具失败");
        ids_result.set(result, source_.results.code, code);
        ids_result.set(result, source_.results.number, number);
        ids_result.set(result, "sbyy", outcome.reason);
    }
    return summary;
}
