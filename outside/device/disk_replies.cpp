#include "outside/device/disk_replies.h"

#include "outside/device/errors.h"
#include "outside/device/hex.h"
#include "runtime/core/text.h"

namespace device {

namespace {

constexpr int name_width = 160;

QByteArray name(const QString &text, int width = name_width) { return hex_text(rt::to_gbk(text), width); }

QByteArray padded(const QString &text, int width) { return text.toLatin1().leftJustified(width, ' ', true); }

/// Each block begins with its tag and its length.
outcome block(int tag, const QByteArray &content) { return done(hex_number(tag, 2) + hex_number(content.size(), 4) + content); }

QByteArray monitoring_data(const row &own)
{
    return own.text("deadline").toLatin1() + hex_number(own.number("single_limit"), 12) + hex_number(own.number("positive_limit"), 12)
         + hex_number(own.number("negative_limit"), 12) + "1" // details are reported
         + "1"                                                // key of the tax-control code
         + own.text("period_from").toLatin1() + own.text("period_to").toLatin1() + hex_number(own.number("invoice_kind"), 2)
         + hex_number(own.number("flags"), 2) + "00" // old invoices are checked
         + QByteArray(12, '0')                       // tax kind index
         + hex_number(own.number("red_days"), 4) + hex_number(own.number("issuer_kind"), 2);
}

QByteArray basic_registration(const row &own)
{
    return own.text("number").toLatin1() + padded(own.text("taxpayer"), 20) + own.text("start_of_use").toLatin1();
}

QByteArray general_registration(const row &own)
{
    return padded_office_code(own.text("office_code")) + name(own.text("office_name")) + name(own.text("taxpayer_name"))
         + padded(own.text("taxpayer_code"), 16) + name(own.text("other_info"));
}

QByteArray tax_rates(disk_file &disk)
{
    QByteArray listed;
    int position = 0;
    qint64 thousandths = 0;
    QString rate_name;
    ledger::rows rates = disk.tables().select("SELECT position, thousandths, name FROM rate ORDER BY position");
    while (rates.fetch(position, thousandths, rate_name)) listed += eight_digits(position) + hex_number(thousandths, 6) + name(rate_name);
    return listed;
}

bool is_blank(disk_file &disk, const QByteArray &code, const QByteArray &number)
{
    const qint64 wanted = number.toLongLong();
    if (eight_digits(wanted) != number) return false;
    return disk.tables()
        .select("SELECT 1 FROM section WHERE code = ? AND first + used <= ? AND first + count > ?", QString(code), wanted, wanted)
        .fetch();
}

} // namespace

outcome management_data(disk_file &disk, int tag)
{
    const row own = disk.values();
    if (disk.is(transfer_disk)) return tag == 17 ? block(tag, basic_registration(own)) : refused(error::nothing_found);
    switch (tag) {
    case 1: return block(tag, monitoring_data(own));
    case 2: return block(tag, basic_registration(own));
    case 3: return block(tag, general_registration(own));
    case 4: return block(tag, tax_rates(disk));
    default: return refused(error::nothing_found);
    }
}

QByteArray status_word(disk_file &disk, bool has_kind_selected)
{
    QByteArray word(16, '0');
    if (!has_kind_selected) word[6] = '1';
    if (!next_blank(disk)) word[15] = '1';
    return word;
}

QByteArray padded_office_code(const QString &code)
{
    const auto missing = std::max<qsizetype>(0, 11 - code.size());
    return hex_number(missing, 1) + QByteArray(missing, '0') + code.toLatin1();
}

std::optional<blank_invoice> next_blank(disk_file &disk)
{
    QString code;
    qint64 number = 0;
    const QString sql = "SELECT code, first + used FROM section WHERE used < count ORDER BY position LIMIT 1";
    if (!disk.tables().select(sql).fetch(code, number)) return {};
    return blank_invoice {code.toLatin1(), eight_digits(number)};
}

outcome held_sections(disk_file &disk)
{
    QByteArray listed, next_invoice, last_invoice;
    qint64 first = 0, count = 0, used = 0, left = 0;
    int sections = 0;
    QString bought, buyer, code;
    ledger::rows rows = disk.tables().select("SELECT bought, buyer, code, first, count, used FROM section ORDER BY position");
    while (rows.fetch(bought, buyer, code, first, count, used)) {
        ++sections;
        left += count - used;
        last_invoice = code.toLatin1() + eight_digits(first + count - 1);
        if (next_invoice.isEmpty() && used < count) next_invoice = code.toLatin1() + eight_digits(first + used);
        listed += bought.toLatin1() + name(buyer, 40) + code.toLatin1() + eight_digits(first) + hex_number(count, 4)
                + hex_number(count - used, 4);
    }
    if (sections == 0) return refused(error::nothing_found);
    return done((next_invoice.isEmpty() ? last_invoice : next_invoice) + hex_number(left, 8) + hex_number(sections, 2) + listed);
}

QList<section_range> sections_in(const QByteArray &reply)
{
    constexpr int head_length = 28, section_length = 74;
    QList<section_range> sections;
    for (qsizetype at = head_length; at + section_length <= reply.size(); at += section_length) {
        const QByteArray section = reply.mid(at, section_length);
        sections << section_range {field(section, 49, 10), field(section, 59, 8).toLongLong(), qint64(from_hex(field(section, 67, 4)))};
    }
    return sections;
}

QByteArray invoice_status(disk_file &disk, const QByteArray &code, const QByteArray &number)
{
    QString state;
    const QString sql = "SELECT state FROM invoice WHERE code = ? AND number = ?";
    if (disk.tables().select(sql, QString(code), QString(number)).fetch(state)) return state.toLatin1();
    return is_blank(disk, code, number) ? "10" : "11";
}

period_sums sums_of(disk_file &disk, const QString &from, const QString &to)
{
    period_sums sums;
    QString state;
    qint64 amount = 0;
    int count = 0;
    ledger::rows totals =
        disk.tables().select("SELECT state, sum(amount), sum(count) FROM day_total WHERE day BETWEEN ? AND ? GROUP BY state", from, to);
    while (totals.fetch(state, amount, count)) {
        if (state == "00") std::tie(sums.positive, sums.positives) = std::pair(amount, count);
        if (state == "01") std::tie(sums.negative, sums.negatives) = std::pair(amount, count);
        if (state == "02" || state == "03" || state == "04") sums.voided += count;
    }
    return sums;
}

QByteArray sums_reply(const period_sums &sums)
{
    return hex_number(sums.positive, 12) + QByteArray(60, '0') + hex_number(sums.negative, 12) + QByteArray(60, '0')
         + hex_number(sums.positives, 8) + hex_number(sums.negatives, 8) + hex_number(sums.voided, 8);
}

} // namespace device
