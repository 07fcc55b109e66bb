#include "outside/device/invoices.h"

#include "outside/device/disk_replies.h"
#include "outside/device/errors.h"
#include "outside/device/hex.h"
#include "runtime/core/large_blocks.h"

#include <QMessageAuthenticationCode>

#include <algorithm>

namespace device {

namespace {

constexpr int tax_code_length = 144;
constexpr int shortest_detail = 292, longest_detail = 130000;
constexpr int void_request_length = 150;
constexpr int refuses_unknown_original = 2; ///< bit of the monitoring flags

/// What the disk reads of a detail string.
struct detail_fields
{
    explicit detail_fields(const QByteArray &detail)
        : day(field(detail, 1, 8)), total(from_hex(field(detail, 9, 12))), tax_office(field(detail, 105, 12)),
          issuing_unit(field(detail, 157, 20).trimmed()), code(field(detail, 237, 10)), number(field(detail, 247, 8)),
          original_code(field(detail, 255, 10)), original_number(field(detail, 265, 8))
    {
        for (int i = 0; i < 6; ++i) classes += from_hex(field(detail, 21 + 12 * i, 12));
    }

    QString day;
    quint64 total = 0, classes = 0; ///< hundredths
    QByteArray tax_office, issuing_unit, code, number, original_code, original_number;
};

/// An invoice begun before midnight may reach the disk after it.
bool is_current_day(const QString &day, const row &own)
{
    const QDate today = disk_time(own).date();
    return day == day_text(today) || day == day_text(today.addDays(-1));
}

bool is_before_deadline(const row &own) { return day_text(disk_time(own).date()) < own.text("deadline"); }

bool may_be_reversed(disk_file &disk, const detail_fields &invoice, const row &own)
{
    const QByteArray status = invoice_status(disk, invoice.original_code, invoice.original_number);
    if (status == "11") return (own.number("flags") & refuses_unknown_original) == 0;
    return status == "00" || status == "12";
}

/// Why the disk doesn't issue this invoice; done when it does.
outcome check_issue(disk_file &disk, const row &own, bool negative, const QByteArray &detail)
{
    const detail_fields invoice(detail);
    const auto blank = next_blank(disk);
    if (!blank) return refused(error::no_blank_invoice);
    if (invoice.code != blank->code || invoice.number != blank->number) {
        const QByteArray status = invoice_status(disk, invoice.code, invoice.number);
        const bool voided = status == "02" || status == "03" || status == "04";
        return refused(voided ? error::already_voided : error::wrong_number);
    }
    if (invoice.issuing_unit != own.text("taxpayer").toLatin1()) return refused(error::wrong_taxpayer);
    if (invoice.tax_office != padded_office_code(own.text("office_code"))) return refused(error::wrong_tax_office);
    if (!is_current_day(invoice.day, own) || is_closed(own, invoice.day)) return refused(error::wrong_date);
    if (!is_before_deadline(own)) return refused(error::deadline_reached);

    const auto limit = [&](const char *name) { return quint64(own.number(name)); };
    if (invoice.classes != invoice.total) return refused(error::amounts_differ);
    if (!negative && invoice.total > limit("single_limit")) return refused(error::above_single_limit);
    const period_sums sums = sums_of(disk, own.text("period_from"), end_of_time);
    const quint64 issued = quint64(negative ? sums.negative : sums.positive);
    if (issued + invoice.total > limit(negative ? "negative_limit" : "positive_limit")) return refused(error::above_period_limit);

    if (negative && !may_be_reversed(disk, invoice, own)) return refused(error::no_original);
    if (detail.size() + tax_code_length > disk.free_space(own)) return refused(error::disk_full);
    return done();
}

void use_up_blank(disk_file &disk)
{
    disk.tables().execute("UPDATE section SET used = used + 1 WHERE position = "
                          "(SELECT position FROM section WHERE used < count ORDER BY position LIMIT 1)");
}

struct void_fields
{
    explicit void_fields(const QByteArray &request)
        : day(field(request, 1, 8)), voider(field(request, 93, 40)), code(field(request, 133, 10)), number(field(request, 143, 8))
    {
    }

    QString day;
    QByteArray voider, code, number;
};

/// The beginning of a detail string: all that is known of a number that was never issued.
QByteArray detail_of_blank(const void_fields &voided, const row &own)
{
    const QByteArray day = voided.day.toLatin1();
    const QByteArray time = clock_text(disk_time(own)).right(6).toLatin1();
    const QByteArray taxpayer = own.text("taxpayer").toLatin1().leftJustified(20, ' ', true);
    return day + QByteArray(96, '0') + padded_office_code(own.text("office_code")) + taxpayer + QByteArray(20, ' ') + taxpayer + time + day
         + time + voided.voider + voided.code + voided.number;
}

outcome void_blank(disk_file &disk, const void_fields &voided, const row &own)
{
    if (is_closed(own, voided.day)) return refused(error::wrong_date);
    const auto blank = next_blank(disk);
    if (!blank || voided.code != blank->code || voided.number != blank->number) return refused(error::wrong_number);
    disk.tables().execute("INSERT INTO invoice (code, number, day, state, amount, deduction, void_day, void_time, voider, detail) "
                          "VALUES (?, ?, ?, '02', 0, 0, ?, ?, ?, ?)",
                          QString(voided.code), QString(voided.number), voided.day, voided.day, clock_text(disk_time(own)).right(6),
                          QString(voided.voider), detail_of_blank(voided, own));
    use_up_blank(disk);
    return done();
}

outcome void_issued(disk_file &disk, const void_fields &voided, const row &own)
{
    QString day;
    disk.tables().select("SELECT day FROM invoice WHERE code = ? AND number = ?", QString(voided.code), QString(voided.number)).fetch(day);
    if (is_closed(own, day)) return refused(error::already_reported);
    disk.tables().execute("UPDATE invoice SET state = CASE state WHEN '00' THEN '03' ELSE '04' END, "
                          "void_day = ?, void_time = ?, voider = ? WHERE code = ? AND number = ?",
                          voided.day, clock_text(disk_time(own)).right(6), QString(voided.voider), QString(voided.code),
                          QString(voided.number));
    return done();
}

// --- Reading back

constexpr char invoice_columns[] =
    "SELECT state, deduction, void_day, void_time, voider, reversed_code, reversed_number, detail, tax_code ";

/// The next invoice of a selection of `invoice_columns`, as it is given back; empty after the last.
QByteArray read_invoice(ledger::rows &rows, const QByteArray &invoice_kind)
{
    QString state, void_day, void_time, voider, reversed_code, reversed_number;
    int deduction = 0;
    QByteArray detail, tax_code;
    if (!rows.fetch(state, deduction, void_day, void_time, voider, reversed_code, reversed_number, detail, tax_code)) return {};

    const auto put = [&](int position, const QString &text) { detail.replace(position - 1, text.size(), text.toLatin1()); };
    if (state == "03" || state == "04") put(183, void_day + void_time + voider);
    if (state == "00" && !reversed_code.isEmpty()) put(255, reversed_code + reversed_number);
    const QByteArray body = detail + tax_code;
    return invoice_kind + QByteArray::number(deduction) + "00000" + hex_number(body.size() / 2, 4) + state.toLatin1() + body;
}

ledger::rows select_invoices(disk_file &disk, const QString &columns, const read_condition &which)
{
    if (which.mode == 0)
        return disk.tables().select(columns + "FROM invoice WHERE code = ? AND number BETWEEN ? AND ? AND state <> '12' ORDER BY number",
                                    which.code, which.from, which.to);
    return disk.tables().select(columns + "FROM invoice WHERE day BETWEEN ? AND ? AND state <> '12' ORDER BY day, entry", which.from,
                                which.to);
}

QByteArray kind_digits(disk_file &disk) { return hex_number(disk.number("invoice_kind"), 2); }

} // namespace

void close_days(disk_file &disk, const QString &last)
{
    disk.tables().execute("UPDATE disk SET declared_to = ? WHERE declared_to < ?", last, last);
}

bool is_closed(const row &own, const QString &day) { return day <= own.text("declared_to") || day < own.text("period_from"); }

bool is_detail_string(const QByteArray &detail)
{
    return detail.size() >= shortest_detail && detail.size() <= longest_detail && detail.size() % 2 == 0
        && day_of(detail.left(8)).isValid();
}

outcome issue(disk_file &disk, int kind, int deduction, const QByteArray &detail)
{
    return disk.change([&] {
        const row own = disk.values();
        const outcome checked = check_issue(disk, own, kind == 1, detail);
        if (!checked.is_done()) return checked;

        const detail_fields invoice(detail);
        const QByteArray tax_code = tax_control_code(detail, own.bytes("secret"));
        const QString code = invoice.code, number = invoice.number;
        disk.tables().execute("INSERT INTO invoice (code, number, day, state, amount, deduction, tax_code, detail) "
                              "VALUES (?, ?, ?, ?, ?, ?, ?, ?)",
                              code, number, invoice.day, kind == 1 ? "01" : "00", qint64(invoice.total), deduction, tax_code, detail);
        use_up_blank(disk);
        if (kind == 1)
            disk.tables().execute("UPDATE invoice SET reversed_code = ?, reversed_number = ? WHERE code = ? AND number = ?", code, number,
                                  QString(invoice.original_code), QString(invoice.original_number));
        return done(tax_code + invoice.code + invoice.number);
    });
}

QByteArray tax_control_code(const QByteArray &detail, const QByteArray &secret)
{
    QByteArray digits;
    for (const char *round : {"1", "2", "3"})
        digits += QMessageAuthenticationCode::hash(detail + round, secret, QCryptographicHash::Sha256).toHex();
    return digits.left(tax_code_length).toUpper();
}

bool is_void_request(const QByteArray &request) { return request.size() == void_request_length && day_of(request.left(8)).isValid(); }

outcome void_invoice(disk_file &disk, const QByteArray &request)
{
    const void_fields voided(request);
    return disk.change([&] {
        const row own = disk.values();
        if (!is_current_day(voided.day, own)) return refused(error::wrong_date);
        if (!is_before_deadline(own)) return refused(error::deadline_reached);

        const QByteArray status = invoice_status(disk, voided.code, voided.number);
        if (status == "10") return void_blank(disk, voided, own);
        if (status == "00" || status == "01") return void_issued(disk, voided, own);
        if (status == "11") return refused(error::wrong_number);
        return refused(status == "12" ? error::no_such_invoice : error::already_voided);
    });
}

read_condition read_condition_of(int mode, const QByteArray &condition)
{
    read_condition which;
    if (mode == 0 && condition.size() == 22 && is_digits(condition.left(18))) {
        const qint64 first = field(condition, 11, 8).toLongLong();
        const auto count = qint64(from_hex(field(condition, 19, 4)));
        which.code = field(condition, 1, 10);
        which.from = eight_digits(first);
        which.to = eight_digits(std::min<qint64>(first + count - 1, 99999999));
        if (count > 0) which.mode = 0;
    }
    if (mode == 1 && condition.size() == 16) {
        which.from = field(condition, 1, 8);
        which.to = field(condition, 9, 8);
        if (day_of(which.from).isValid() && day_of(which.to).isValid()) which.mode = 1;
    }
    return which;
}

outcome read_invoices(disk_file &disk, const read_condition &which)
{
    const QByteArray kind = kind_digits(disk);
    ledger::rows rows = select_invoices(disk, invoice_columns, which);
    QByteArray reply;
    for (QByteArray one = read_invoice(rows, kind); !one.isEmpty(); one = read_invoice(rows, kind)) rt::append_long(reply, one);
    return reply.isEmpty() && which.mode == 0 ? refused(error::no_such_invoice) : done(reply);
}

outcome length_of_invoices(disk_file &disk, const read_condition &which)
{
    qint64 length = 0, one = 0;
    ledger::rows rows = select_invoices(disk, "SELECT 14 + length(detail) + length(tax_code) ", which);
    while (rows.fetch(one)) length += one;
    return length == 0 && which.mode == 0 ? refused(error::no_such_invoice) : done(hex_number(length, 12));
}

outcome latest_invoice(disk_file &disk)
{
    ledger::rows rows = disk.tables().select(QString(invoice_columns) + "FROM invoice WHERE state <> '12' ORDER BY entry DESC LIMIT 1");
    const QByteArray invoice = read_invoice(rows, kind_digits(disk));
    return invoice.isEmpty() ? refused(error::no_such_invoice) : done(invoice);
}

} // namespace device
