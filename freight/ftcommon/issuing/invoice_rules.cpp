/*
 * Sets up the variants of the rules and runs the checks up to the first refusal. `check` begins
 * with what the stores themselves show, goes on to the original of a negative invoice, and ends
 * with number, deadline and limits. On the way it recalculates the totals, so even a refused
 * invoice may have been changed.
 */
#include "ftcommon/issuing/invoice_rules.h"

#include "ftcommon/invoice/invoice_number.h"
#include "globals.h"

// --- The ways of issuing

invoice_rules rules_of_negative(std::function<bool(const QString &question)> confirms)
{
    return {.sign = -1, .confirms = std::move(confirms)};
}

invoice_rules rules_of_copy() { return {.words = {.issuing_unit = "代开单位", .totals_differ = "发票的合计金额与其他项目金额不一致！"}}; }

invoice_rules rules_of_import()
{
    // Built on the rules for copies, so a change to those reaches imports too.
    invoice_rules rules = rules_of_copy();
    rules.words.wrong_gross = "税额错误！";
    rules.words.above_single_limit = "当前开具的发票金额 ";
    return rules;
}

invoice_rules rules_of_batch_editor() { return {.has_disk_number = false}; }

// --- The checks

invoice_rules::outcome invoice_rules::check(const invoice_stores &invoice) const
{
    if (const outcome refused = check_row_counts(invoice)) return refused;
    if (const outcome refused = ib_check_data ? check_rate(invoice) : outcome()) return refused;
    // The rate must have passed first, since any rate that is not negative would be computed with.
    // The later checks then see the new totals.
    if (ib_check_data) calculate_totals(invoice);
    if (const outcome refused = check_fields(invoice)) return refused;
    if (const outcome refused = ib_check_data ? check_totals(invoice) : outcome()) return refused;

    // Stays invalid for a positive invoice, and when the original's details gave no day; the check
    // of the original's day is then skipped.
    QDate original_issued;
    if (sign < 0) {
        if (const outcome refused = check_original_status(invoice)) return refused;
        if (const outcome refused = check_original_amount(invoice, original_issued)) return refused;
    }
    const auto [code, number] = number_in(invoice.main, invoice.main.current_row());
    if (const outcome refused = has_disk_number ? check_number_and_deadline(code, number) : check_deadline()) return refused;
    if (const outcome refused = original_issued.isValid() ? check_original_day(original_issued) : outcome()) return refused;
    return check_limits(invoice);
}

invoice_rules::outcome invoice_rules::check_row_counts(const invoice_stores &invoice) const
{
    const auto too_many = [](int most) { return invoice_refusal {QString("项目清单列表最多为 %1 条！").arg(most)}; };
    const long fees = invoice.fee_items.row_count(), others = invoice.second_items.row_count();
    // Comes before all else because the later checks read the main store's current row.
    if (invoice.main.row_count() == 0) return invoice_refusal {"数据内容有问题！"};
    // A single row in either store is enough.
    if (fees + others == 0) return invoice_refusal {"项目清单列表最少为 1 条！"};
    if (fees > gi_num_qtxm1) return too_many(gi_num_qtxm1);
    if (others > gi_num_qtxm2) return too_many(gi_num_qtxm2);
    return {};
}

invoice_rules::outcome invoice_rules::check_rate(const invoice_stores &invoice) const
{
    const rt::nullable<rt::decimal> rate = invoice.main.decimal(invoice.main.current_row(), "slv");
    const rt::store &rates = gstr_datastore.ds_slv;
    // `find` gives a row number, so above 0 means found. The rate is compared in percent, as it is
    // stored.
    if (rates.find(1, rates.row_count(), [&](const rt::row &one) { return one.decimal("slv") == rate; }) > 0) return {};
    return invoice_refusal {"税率错误！", &invoice.main, 1, "slv"};
}
