#include "ftcommon/issuing/original_invoice.h"

#include "ftcommon/invoice/invoice_states.h"
#include "ftcommon/issuing/invoice_issue.h"
#include "ftcommon/issuing/invoice_on_disk.h"
#include "ftcommon/issuing/invoice_rules.h"
#include "runtime/windows/dialogs.h"

namespace {

/// What speaks against it as an original, a sentence without its end; "" when nothing does.
QString fault_of(const QString &status, const QString &code, const QString &number)
{
    if (status == number_status::positive || status == number_status::purged) return {};
    if (status == number_status::negative) return named_invoice(code, number) + " 的发票已经是负数发票";
    if (status == number_status::blank) return named_invoice(code, number) + " 的发票未开具";
    return unusable_number(status, code, number);
}

/// The carrier stays the original's, also when the issuing unit has been renamed since.
void turn_into_negative(rt::store &main, const QString &code, const QString &number, const QDateTime &time)
{
    const std::pair<const char *, rt::value> cells[] = {{"fpbz", invoice_flag::negative},
                                                        {"tpdm", main.cell(1, "jddm")},
                                                        {"tphm", main.cell(1, "jdhm")},
                                                        {"cyrmc", main.cell(1, "cyrmc")},
                                                        {"cyrsbh", main.cell(1, "cyrsbh")}};
    stamp_invoice(main, code, number, time);
    for (const auto &[column, value] : cells) main.set(1, column, value);
    for (const char *column : {"xmje1", "xmje2", "hjje", "se", "jshj"}) main.set(1, column, -main.decimal(1, column).value_or({}));
}

} // namespace

// --- The look-up

bool start_reversal(const invoice_stores &invoice, const QString &original_code, const QString &original_number, bool ab_tip,
                    QString &as_returninfo)
{
    const auto fail = [&](const QString &title, const QString &text) {
        as_returninfo = text;
        if (ab_tip) rt::message_box(title, text);
        return false;
    };
    QString status, code, number;
    if (!nvo_skpcmd().of_skp_getinvostatus(true, original_code, original_number, status, ab_tip, as_returninfo)) return false;
    if (const QString fault = fault_of(status, original_code, original_number); !fault.isEmpty()) return fail("提示信息", fault + "！");

    nvo_fpmx2skpxx disk;
    QDateTime day, time;
    if (!disk.of_read_skp_fphm(true, code, number, ab_tip, as_returninfo)) return false;
    if (!disk.of_read_skp_time(true, day, time, ab_tip, as_returninfo)) return false;
    invoice_on_disk original;
    if (!original.read(original_code, original_number, ab_tip, as_returninfo)) return false;
    // The status of a purged invoice leaves open which sign it had.
    if (QString(original.main.text(1, "fpbz")) != invoice_flag::positive) return fail("错误信息", "读取数据失败！");

    turn_into_negative(original.main, code, number, time);
    for (rt::store *one : {&invoice.main, &invoice.fee_items, &invoice.second_items}) one->reset();
    original.main.copy_rows(1, 1, invoice.main);
    original.fee_items.copy_rows(1, original.fee_items.row_count(), invoice.fee_items);
    return true;
}

// --- The rules at issue

invoice_rules::outcome invoice_rules::check_original_status(const invoice_stores &invoice) const
{
    const long row = invoice.main.current_row();
    const QString code = invoice.main.text(row, "tpdm"), number = invoice.main.text(row, "tphm");
    monitoring_data allowed;
    QString status, failure;
    if (!nvo_fpmx2skpxx().of_read_skp_jksj(true, allowed, false, failure)) return invoice_refusal::unanswered(failure);
    if (!nvo_skpcmd().of_skp_getinvostatus(true, code, number, status, false, failure)) return invoice_refusal::unanswered(failure);

    const QString fault = fault_of(status, code, number);
    if (fault.isEmpty()) return {};
    const bool is_asked = status == number_status::not_on_this_disk && allowed.jcypbz != 1;
    if (!is_asked) return invoice_refusal::notice(fault + "，不能对此张发票开具负数发票！", &invoice.main, row, "tpdm");
    if (confirms && confirms(fault + "，是否对此张发票开具负数发票？")) return {};
    return invoice_refusal {without_a_word, &invoice.main, row, "tpdm"};
}

invoice_rules::outcome invoice_rules::check_original_amount(const invoice_stores &invoice, QDate &issued) const
{
    const long row = invoice.main.current_row();
    const QString code = invoice.main.text(row, "tpdm"), number = invoice.main.text(row, "tphm");
    nvo_skpcmd disk;
    QString status, failure;
    if (!disk.of_skp_getinvostatus(true, code, number, status, false, failure)) return invoice_refusal::unanswered(failure);
    if (status != number_status::positive) return {};
    invoice_on_disk original;
    if (!original.read(code, number, true, failure)) return invoice_refusal::unanswered(without_a_word);
    issued = original.main.datetime(1, "kprq").value_or({}).date();

    const rt::decimal amount = invoice.main.decimal(row, "hjje").value_or({}).absolute();
    const rt::decimal most = original.main.decimal(1, "hjje").value_or({}).absolute();
    if (!most.is_zero() && amount > most) {
        const QString message = QString("发票金额合计(￥%1元)不能大于原始发票金额合计(￥%2元)！");
        return invoice_refusal {message.arg(money_text(amount), money_text(most)), &invoice.fee_items, 1, "xmmc"};
    }

    // The disk's record of a positive invoice names the latest one that reversed it.
    const QString reversing_code = original.main.text(1, "tpdm"), reversing_number = original.main.text(1, "tphm");
    if (reversing_code.isEmpty() || reversing_number.isEmpty()) return {};
    if (!disk.of_skp_getinvostatus(true, reversing_code, reversing_number, status, false, failure))
        return invoice_refusal::notice(failure, &invoice.fee_items, 1, "xmmc");
    if (!is_issued(status)) return {};
    return invoice_refusal::notice(named_invoice(code, number) + " 的发票已经开具过负数发票，不能再次开具负数发票！");
}

invoice_rules::outcome invoice_rules::check_original_day(const QDate &issued) const
{
    nvo_fpmx2skpxx disk;
    monitoring_data allowed;
    QDateTime day, time;
    QString failure;
    if (!disk.of_read_skp_jksj(true, allowed, false, failure) || !disk.of_read_skp_time(true, day, time, false, failure))
        return invoice_refusal::locked(failure);

    const QDate today = day.date();
    if (allowed.tpxdts > 0 && issued < today.addDays(-allowed.tpxdts))
        return invoice_refusal::locked("此张发票已经超过开负数发票限定天数，不能对此张发票开具负数发票！");
    if (issued >= allowed.sbsjqsrq.date() && issued.year() == today.year() && issued.month() == today.month())
        return invoice_refusal::locked("当月开具的正数发票不能开具负数发票！");
    return {};
}
