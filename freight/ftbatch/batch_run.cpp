#include "ftbatch/batch_run.h"

#include "globals.h"
#include "outside/device/tax_control.h"

batch_run::batch_run(const invoice_batch &batch, invoice_rules rules) : batch_(batch), rules_(std::move(rules))
{
    QString failure;
    if (!iuo_skpxx.of_read_skp_szsm(true, gstr_datastore.ds_slv, false, failure)) ended_by_ = failure;
}

batch_outcome batch_run::issue(const invoice_number &listed)
{
    const bool is_read = batch_.fetch(listed, hand_.stores);
    if (ended_by_) return {*ended_by_};
    if (!is_read) return {"读取数据失败！"};
    if (const invoice_rules::outcome refused = check()) return {refused->message};

    const issue_outcome outcome = issuing_.issue(hand_.stores);
    const QString told = outcome.disk_text + outcome.database_text;
    const bool is_issued = outcome.result == issue_outcome::issued, is_lost = is_issued && !outcome.database_text.isEmpty();
    // Each further one would stand on the disk alone too, or wait for the lock as long.
    if (is_lost || outcome.is_locked) ended_by_ = not_saved_text;
    if (!is_issued) return {told};
    return {told, number_in(latest(), 1), is_lost};
}

/// What can be told without the disk is told first.
invoice_rules::outcome batch_run::check()
{
    if (const invoice_rules::outcome refused = rules_.check_row_counts(hand_.stores)) return refused;
    if (const invoice_rules::outcome refused = rules_.check_rate(hand_.stores)) return refused;
    if (const invoice_rules::outcome refused = take_next_number()) return refused;
    return rules_.check(hand_.stores);
}

invoice_rules::outcome batch_run::take_next_number()
{
    QString code, number, failure;
    QDateTime day, time;
    if (iuo_skpxx.of_read_skp_fphm(true, code, number, false, failure) && iuo_skpxx.of_read_skp_time(true, day, time, false, failure)) {
        stamp_invoice(hand_.main, code, number, time);
        return {};
    }
    // Each further try to open the disk might ask for its PIN again, or tell that it is another one.
    QByteArray status;
    if (tax_control::GetCurStatus(tax_control_disk, status) != 0) ended_by_ = failure;
    return invoice_refusal {failure};
}
