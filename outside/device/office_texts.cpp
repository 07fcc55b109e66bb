#include "outside/device/office_texts.h"

#include "outside/device/disk_replies.h"
#include "outside/device/errors.h"
#include "outside/device/hex.h"
#include "outside/device/invoices.h"
#include "outside/device/sealed_text.h"
#include "runtime/core/text.h"

#include <QCryptographicHash>

namespace device {

namespace {

constexpr int most_sections = 255;

outcome sealed(text_kind kind, const row &own, const sealed_text::lines &payload)
{
    return done(
        seal(kind, own.text("number"), int(own.number("invoice_kind")), quint32(own.number("data_serial")), payload, own.bytes("secret")));
}

/// Opens a text from outside and hands it on when it is meant for this disk.
outcome take(disk_file &disk, text_kind kind, const QByteArray &text,
             const std::function<outcome(const sealed_text &, const row &)> &accept)
{
    return disk.change([&] {
        const row own = disk.values();
        const auto opened = unseal(text, own.bytes("secret"));
        const bool names_disk = kind != text_kind::clock;
        if (!opened || opened->length != text.size() || opened->kind != kind) return refused(error::foreign_text);
        if (names_disk && opened->disk != disk.number()) return refused(error::foreign_text);
        if (names_disk && opened->invoice_kind != own.number("invoice_kind")) return refused(error::wrong_invoice_kind);
        return accept(*opened, own);
    });
}

struct section
{
    /// Code, first number and count, each followed by a comma, then the buyer.
    explicit section(const QString &line)
        : code(line.section(',', 0, 0)), first(line.section(',', 1, 1).toLongLong()), count(line.section(',', 2, 2).toLongLong()),
          buyer(line.section(',', 3))
    {
    }

    QString code;
    qint64 first = 0, count = 0;
    QString buyer;
};

bool is_held(disk_file &disk, const section &bought)
{
    return disk.tables()
        .select("SELECT 1 FROM section WHERE code = ? AND first = ? AND count = ?", bought.code, bought.first, bought.count)
        .fetch();
}

bool overlaps_another(disk_file &disk, const section &bought)
{
    return disk.tables()
        .select("SELECT 1 FROM section WHERE code = ? AND first < ? AND first + count > ?", bought.code, bought.first + bought.count,
                bought.first)
        .fetch();
}

int sections_held(disk_file &disk)
{
    int count = 0;
    disk.tables().select("SELECT count(*) FROM section").fetch(count);
    return count;
}

/// The latest day and time at which an invoice was issued or voided, 14 digits; empty when none was.
QString latest_entry(disk_file &disk)
{
    QString issued, voided;
    disk.tables()
        .select("SELECT max(day || CAST(substr(detail, 177, 6) AS TEXT)) FROM invoice "
                "WHERE day = (SELECT max(day) FROM invoice)")
        .fetch(issued);
    disk.tables()
        .select("SELECT void_day || void_time FROM invoice WHERE void_day <> '' ORDER BY void_day DESC, void_time DESC LIMIT 1")
        .fetch(voided);
    return std::max(issued, voided);
}

} // namespace

outcome report_signature(disk_file &disk, const QString &from, const QString &to)
{
    return disk.change([&] {
        if (from <= to) close_days(disk, to);
        const row own = disk.values();
        const outcome details = read_invoices(disk, {.mode = 1, .code = {}, .from = from, .to = to});
        const period_sums sums = sums_of(disk, from, to);
        int days = 0;
        disk.tables().select("SELECT count(DISTINCT day) FROM invoice WHERE day BETWEEN ? AND ? AND state <> '12'", from, to).fetch(days);

        const QByteArray digest = QCryptographicHash::hash(details.text, QCryptographicHash::Sha256).toHex().toUpper();
        return sealed(text_kind::report_signature, own,
                      {{"from", from},
                       {"to", to},
                       {"clock", clock_text(disk_time(own))},
                       {"days", QString::number(days)},
                       {"digest", digest},
                       {"positive", QString::number(sums.positive)},
                       {"negative", QString::number(sums.negative)}});
    });
}

outcome monitoring_state(disk_file &disk, int application, int invoice_kind)
{
    const row own = disk.values();
    if (!own.list("applications").contains(application)) return refused(error::no_such_application);
    if (own.number("invoice_kind") != invoice_kind) return refused(error::wrong_invoice_kind);
    return sealed(
        text_kind::monitoring_state, own,
        {{"period_from", own.text("period_from")}, {"period_to", own.text("period_to")}, {"declared_to", own.text("declared_to")}});
}

outcome take_receipt(disk_file &disk, const QByteArray &text)
{
    return take(disk, text_kind::report_receipt, text, [&](const sealed_text &receipt, const row &own) {
        if (receipt.serial <= own.number("receipt_serial")) return refused(error::receipt_known);
        close_days(disk, receipt.value("declared_to"));
        disk.tables().execute("UPDATE disk SET receipt_serial = ?", qint64(receipt.serial));
        return done();
    });
}

outcome take_monitoring_data(disk_file &disk, const QByteArray &text)
{
    return take(disk, text_kind::monitoring_data, text, [&](const sealed_text &data, const row &own) {
        if (data.serial < own.number("data_serial")) return refused(error::wrong_date);
        if (data.serial == own.number("data_serial")) return done();
        for (const char *name : monitoring_values) disk.tables().execute(QString("UPDATE disk SET %1 = ?").arg(name), data.value(name));
        disk.tables().execute("UPDATE disk SET data_serial = ?", qint64(data.serial));
        return done();
    });
}

outcome take_sections(disk_file &disk, const QByteArray &text)
{
    return take(disk, text_kind::purchased_sections, text, [&](const sealed_text &purchase, const row &own) {
        for (const auto &[name, line] : purchase.payload) {
            const section bought(line);
            if (is_held(disk, bought)) continue;
            if (overlaps_another(disk, bought)) return refused(error::wrong_number);
            if (sections_held(disk) >= most_sections) return refused(error::sections_full);
            disk.tables().execute("INSERT INTO section (code, first, count, bought, buyer) VALUES (?, ?, ?, ?, ?)", bought.code,
                                  bought.first, bought.count, day_text(disk_time(own).date()), bought.buyer);
        }
        return disk.tables().written() > 0 ? done() : refused(error::sections_known);
    });
}

outcome take_clock(disk_file &disk, const QByteArray &text)
{
    return take(disk, text_kind::clock, text, [&](const sealed_text &clock, const row &own) {
        const QDateTime time = clock_time(clock.value("time"));
        if (!time.isValid() || clock_text(time) < latest_entry(disk) || is_closed(own, day_text(time.date())))
            return refused(error::wrong_date);
        disk.tables().execute("UPDATE disk SET clock = ?", running_clock(time));
        return done();
    });
}

} // namespace device
