/*
 * Holds an invoice against what the disk reports at that moment: the number's status, the deadline
 * and the amount limits. A number must be blank before its deadline is looked at. `check_limits`
 * passes the net amount without its sign to `check_amount`, which adds it to the period's sum. An
 * unusable number or a passed deadline locks the form, while a text from `check_amount` becomes a
 * notice at the first fee item.
 */
#include "ftcommon/issuing/invoice_rules.h"

#include "ftcommon/invoice/invoice_states.h"
#include "ftcommon/invoice/nvo_fpmx2skpxx.h"
#include "ftcommon/issuing/issuing_period.h"
#include "globals.h"

// --- What the disk allows and has used up

static QString refusal_of(const QString &status, const QString &code, const QString &number, number_use use)
{
    const QString named = named_invoice(code, number), act = use == number_use::issuing ? "开具" : "作废";
    // Tested first to give voiding a text of its own; when issuing, a purged number goes on to the
    // tests below.
    if (status == number_status::purged && use == number_use::voiding)
        return named + " 已开具发票，对应的发票明细数据已被删除，不能作废此张发票！";
    if (is_issued(status)) return named + " 的发票已经开具，不能对此张发票再次" + act + "！";
    return unusable_number(status, code, number) + "，不能" + act + "此张发票！";
}

/// Why the amount is too high; "" when it is not. Negative invoices have a limit of their own together, and none singly.
static QString check_amount(const rt::decimal &amount, const invoice_rules &by)
{
    const bool is_positive = by.sign > 0;
    monitoring_data allowed;
    QString failure, reply;
    // Limits that cannot be read count as a refusal, with the disk's text as the reason.
    if (!nvo_fpmx2skpxx().of_read_skp_jksj(true, allowed, false, failure)) return failure;
    if (is_positive && amount > allowed.dzfpkpjexe)
        return by.words.above_single_limit + money_text(amount) + " 大于单张发票开票金额限额 " + money_text(allowed.dzfpkpjexe) + " ！";

    if (!nvo_skpcmd().of_skp_querycursum(gs_dkdw_dm, true, reply, false, failure)) return failure;
    const period_sums sums = read_period_sums(reply);
    // With 9,500 used up and a limit of 10,000, an amount of 500 still passes and 600 does not.
    // The amount comes without a sign, so the sum of the negative invoices must be a magnitude
    // too.
    const rt::decimal together = amount + (is_positive ? sums.positive : sums.negative);
    const rt::decimal limit = is_positive ? allowed.zcfpljjexe : allowed.tpljjexe;
    if (together <= limit) return {};
    return QString("当前开具的发票累计金额 %1 大于%2发票累计金额限额 %3 ！")
        .arg(money_text(together), is_positive ? "正数" : "负数", money_text(limit));
}

invoice_rules::outcome invoice_rules::check_number_and_deadline(const QString &code, const QString &number, number_use use)
{
    QString status, failure;
    if (!nvo_skpcmd().of_skp_getinvostatus(true, code, number, status, false, failure)) return invoice_refusal::unanswered(failure);
    return status == number_status::blank ? check_deadline() : invoice_refusal::locked(refusal_of(status, code, number, use));
}

invoice_rules::outcome invoice_rules::check_deadline()
{
    const QString reason = past_deadline();
    return reason.isEmpty() ? outcome() : invoice_refusal::locked(reason);
}

invoice_rules::outcome invoice_rules::check_limits(const invoice_stores &invoice) const
{
    // A missing `hjje` counts as 0.
    const rt::decimal net = invoice.main.decimal(invoice.main.current_row(), "hjje").value_or({}).absolute();
    const QString too_high = check_amount(net, *this);
    return too_high.isEmpty() ? outcome() : invoice_refusal::notice(too_high, &invoice.fee_items, 1, "sjje");
}
