#include "outside/device/disk_file.h"
#include "outside/device/disk_replies.h"
#include "outside/device/errors.h"
#include "outside/device/hex.h"
#include "outside/device/office_texts.h"
#include "outside/office/tax_office.h"
#include "runtime/core/files.h"
#include "runtime/core/text.h"

#include <QRandomGenerator>

#include <algorithm>

using namespace device;

namespace {

constexpr int deadline_day = 15;
constexpr int demo_invoices = 100;
constexpr char demo_code[] = "1100131730";

/// The file of a disk that must be there.
struct known_disk : disk_file
{
    known_disk(const QString &number, disk_type type) : disk_file(number)
    {
        if (!is(type)) throw tax_office::refusal {"no such disk: " + number};
    }
};

disk_type type_of(const QString &number)
{
    const disk_file disk(number);
    if (disk.is(tax_control_disk)) return tax_control_disk;
    if (disk.is(transfer_disk)) return transfer_disk;
    throw tax_office::refusal {"no such disk: " + number};
}

/// What a disk has already is no failure.
void expect(const outcome &answer, const QByteArray &known = {})
{
    if (!answer.is_done() && answer.text != known) throw tax_office::refusal {"the disk refuses: " + answer.text};
}

QString new_secret()
{
    QByteArray secret(32, '\0');
    std::ranges::generate(secret, [] { return char(QRandomGenerator::system()->generate()); });
    return secret.toHex().toUpper();
}

bool is_taxpayer_number(const QString &number)
{
    const auto allowed = [](QChar c) { return (c >= u'0' && c <= u'9') || (c >= u'A' && c <= u'Z'); };
    return number.size() >= 15 && number.size() <= 20 && std::ranges::all_of(number, allowed);
}

/// Rates in percent, "11,6,3".
QStringList rates_in(const QString &list)
{
    const QStringList rates = list.split(',', Qt::SkipEmptyParts);
    const auto is_rate = [](const QString &rate) {
        const rt::decimal percent = rt::decimal::parse(rate);
        return rt::is_number(rate) && percent >= 0 && percent <= 100;
    };
    if (!std::ranges::all_of(rates, is_rate)) throw tax_office::refusal {"a rate lies between 0 and 100"};
    return rates;
}

void check(const tax_office::new_disk &wanted)
{
    if (!is_taxpayer_number(wanted.taxpayer)) throw tax_office::refusal {"a taxpayer number has 15 to 20 digits or capital letters"};
    const QString &office = wanted.office_code;
    const bool office_known = office.isEmpty() || (office.size() >= 2 && office.size() <= 11 && is_digits(office.toLatin1()));
    if (!office_known) throw tax_office::refusal {"a tax office code has 2 to 11 digits"};
    if (wanted.pin.isEmpty() || rt::gbk_length(wanted.pin) > 8) throw tax_office::refusal {"a PIN has 1 to 8 characters"};
    for (const QString &text : {wanted.name, wanted.office_name, wanted.pin})
        if (!is_gbk_line(text)) throw tax_office::refusal {"a name or PIN is one line of characters in GBK"};
    rates_in(wanted.rates);
}

QDateTime time_of(const QString &text)
{
    if (text == "now") return local_time();
    QDateTime time = QDateTime::fromString(text, "yyyy-MM-dd HH:mm:ss");
    time.setTimeSpec(Qt::UTC);
    if (!time.isValid()) throw tax_office::refusal {"a time is \"now\" or \"YYYY-MM-DD HH:MM:SS\""};
    return time;
}

QString clock_setting(const QString &time, bool still)
{
    if (still) return clock_text(time_of(time));
    return time == "now" ? "+0" : running_clock(time_of(time));
}

void set_rates(disk_file &disk, const QString &rates)
{
    ledger &tables = disk.tables();
    tables.execute("DELETE FROM rate");
    for (const QString &rate : rates_in(rates))
        tables.execute("INSERT INTO rate (thousandths, name) VALUES (?, ?)", (rt::decimal::parse(rate).rounded(3) * 1000).to_integer(),
                       rate + "%");
}

/// The report of one disk as the client has put it onto the transfer disk.
tax_office::report report_on(disk_file &transfer, const QString &disk, int kind)
{
    tax_office::report sent {.disk = disk};
    QByteArray payload;
    int serial = 0;
    ledger::rows declared =
        transfer.tables().select("SELECT serial, payload FROM record WHERE area = 0 AND disk = ? AND kind = ? ORDER BY serial", disk, kind);
    while (declared.fetch(serial, payload)) (serial == 0 ? sent.signature : sent.details) += payload;
    transfer.tables().select("SELECT payload FROM record WHERE area = 1 AND disk = ? AND kind = ?", disk, kind).fetch(sent.sections);
    return sent;
}

/// "name=value" for each column that is no secret.
QString described(const row &held)
{
    QStringList parts;
    for (auto column = held.columns().begin(); column != held.columns().end(); ++column)
        if (column.key() != "secret" && column.key() != "pin_check") parts << column.key() + "=" + QString(column.value().text());
    return parts.join(' ');
}

} // namespace

disk_period period_from(const QDate &day, int deadline_day)
{
    const QDate next_month = QDate(day.year(), day.month(), 1).addMonths(1);
    return {day_text(day), day_text(next_month.addDays(-1)), day_text(next_month.addDays(deadline_day - 1))};
}

QString day_in(const QString &text)
{
    for (const char *form : {"yyyyMMdd", "yyyy-MM-dd"})
        if (const QDate day = QDate::fromString(text, form); day.isValid()) return day_text(day);
    throw tax_office::refusal {text + " is no day of the form YYYYMMDD or YYYY-MM-DD"};
}

bool is_gbk_line(const QString &text)
{
    const auto is_control = [](QChar one) { return one < u' '; };
    return std::ranges::none_of(text, is_control) && rt::first_outside_gbk(text).isEmpty();
}

QString tax_office::free_number(const QString &prefix)
{
    for (qint64 count = 1;; ++count) {
        const QString number = prefix + QString("%1").arg(count, 10, 10, QChar('0'));
        const bool is_registered = register_.select("SELECT 1 FROM disk WHERE number = ?", number).fetch();
        if (!is_registered && !rt::file_exists(disk_path(number))) return number;
    }
}

tax_office::disk_pair tax_office::create(const new_disk &wanted)
{
    check(wanted);
    const QDateTime time = time_of(wanted.clock);
    const disk_period period = period_from(QDate(time.date().year(), time.date().month(), 1), deadline_day);
    disk_pair made;
    register_.change([&] {
        const row taxpayer = registered_taxpayer(wanted);
        made.tax_control = wanted.number.isEmpty() ? free_number("66") : wanted.number;

        const QMap<QString, QString> registered = {
            {"number", made.tax_control},
            {"taxpayer", wanted.taxpayer},
            {"deadline", period.deadline},
            {"single_limit", QString::number(wanted.limits.single)},
            {"positive_limit", QString::number(wanted.limits.positive)},
            {"negative_limit", QString::number(wanted.limits.negative)},
            {"period_from", period.from},
            {"period_to", period.to},
        };
        QMap<QString, QString> on_disk = registered;
        // clang-format off
        on_disk.insert({
            {"secret", taxpayer.text("secret")},
            {"pin_check", pin_check(made.tax_control, rt::to_gbk(wanted.pin))},
            {"clock", clock_setting(wanted.clock, false)},
            {"start_of_use", clock_text(time)},
            {"kinds", wanted.kinds},
            {"office_code", taxpayer.text("office_code")},
            {"office_name", taxpayer.text("office_name")},
            {"taxpayer_name", taxpayer.text("name")},
        });
        // clang-format on
        register_.insert("disk", registered);
        if (!make_disk(tax_control_disk, on_disk)) throw refusal {"the disk " + made.tax_control + " can't be made"};
        set(made.tax_control, {{"rates", wanted.rates}});

        made.transfer = taxpayer.text("transfer_disk");
        made.transfer_is_new = made.transfer.isEmpty();
        if (made.transfer_is_new) made.transfer = make_transfer_disk(wanted, taxpayer);
        return true;
    });
    return made;
}

row tax_office::registered_taxpayer(const new_disk &wanted)
{
    register_.execute("INSERT OR IGNORE INTO taxpayer (number, name, office_code, office_name, secret) VALUES (?, '', ?, ?, ?)",
                      wanted.taxpayer, "11101080000", "示范区国家税务局", new_secret());
    const std::pair<const char *, QString> given[] = {
        {"name", wanted.name}, {"office_code", wanted.office_code}, {"office_name", wanted.office_name}};
    for (const auto &[column, text] : given)
        if (!text.isEmpty()) register_.execute(QString("UPDATE taxpayer SET %1 = ? WHERE number = ?").arg(column), text, wanted.taxpayer);
    return taxpayer_row(wanted.taxpayer);
}

QString tax_office::make_transfer_disk(const new_disk &wanted, const row &taxpayer)
{
    const QString number = free_number("77");
    const bool made = make_disk(transfer_disk, {{"number", number},
                                                {"taxpayer", wanted.taxpayer},
                                                {"secret", taxpayer.text("secret")},
                                                {"pin_check", pin_check(number, rt::to_gbk(wanted.pin))},
                                                {"clock", clock_setting(wanted.clock, false)},
                                                {"start_of_use", clock_text(time_of(wanted.clock))}});
    if (!made) throw refusal {"the disk " + number + " can't be made"};
    register_.execute("UPDATE taxpayer SET transfer_disk = ? WHERE number = ?", number, wanted.taxpayer);
    return number;
}

tax_office::disk_pair tax_office::demo()
{
    disk_pair made = create({.taxpayer = "110108123456789", .name = "示范货物运输有限公司"});
    qint64 next = 0;
    register_.select("SELECT coalesce(max(first + count), 100001) FROM section WHERE code = ?", demo_code).fetch(next);
    sell({.disk = made.tax_control, .code = demo_code, .first = eight_digits(next), .count = demo_invoices});
    load(made.tax_control);
    plug(made.tax_control);
    plug(made.transfer);
    return made;
}

void tax_office::plug(const QString &number)
{
    if (!rt::write_private_file(slot_path(type_of(number)), number.toLatin1())) throw refusal {"the slot can't be written"};
}

void tax_office::unplug(const QString &number)
{
    const disk_type type = type_of(number);
    if (disk_in_slot(type) != number) throw refusal {"the disk " + number + " is not plugged in"};
    if (!rt::write_private_file(slot_path(type), {})) throw refusal {"the slot can't be written"};
}

void tax_office::clock(const QStringList &disks, const QString &time, bool still)
{
    const QString setting = clock_setting(time, still);
    for (const QString &number : disks) type_of(number);
    for (const QString &number : disks) set(number, {{"clock", setting}});
}

void tax_office::purge(const QString &number, const QString &last_day)
{
    known_disk disk(number, tax_control_disk);
    const QString day = day_in(last_day);
    if (day > disk_row(number).text("declared_to")) throw refusal {"this day has not been reported"};
    expect(take_monitoring_data(disk, texts_for(number)[text_kind::monitoring_data])); // else it reports the days again, emptied
    expect(disk.change([&] {
        disk.tables().execute("UPDATE invoice SET state = '12', detail = x'', tax_code = x'' WHERE day <= ? AND state IN ('00', '01')",
                              day);
        return done();
    }));
    disk.tables().compact();
}

void tax_office::set(const QString &number, const QMap<QString, QString> &values)
{
    known_disk disk(number, type_of(number));
    expect(disk.change([&] {
        for (auto value = values.begin(); value != values.end(); ++value) {
            if (!is_gbk_line(value.value())) throw refusal {"a value is one line of characters in GBK"};
            if (value.key() == "rates" && disk.is(tax_control_disk)) {
                set_rates(disk, value.value());
                continue;
            }
            if (!disk.values().columns().contains(value.key())) throw refusal {"a disk has no column " + value.key()};
            disk.tables().execute("UPDATE disk SET " + value.key() + " = ?", value.value());
        }
        return done();
    }));
}

// --- Reports and replies

void tax_office::load(const QString &number)
{
    const texts waiting = texts_for(number);
    known_disk disk(number, tax_control_disk);
    expect(take_receipt(disk, waiting[text_kind::report_receipt]), error::receipt_known);
    expect(take_monitoring_data(disk, waiting[text_kind::monitoring_data]));
    if (!waiting.contains(text_kind::purchased_sections)) return;
    expect(take_sections(disk, waiting[text_kind::purchased_sections]), error::sections_known);
    register_.change([&] { return mark_loaded(number, held_sections(disk).text); });
}

void tax_office::reopen(const QString &number, const QString &first_day)
{
    known_disk disk(number, tax_control_disk);
    const QString day = day_in(first_day), day_before = day_text(day_of(day).addDays(-1));
    if (day > disk.text("declared_to")) throw refusal {"this day has not been reported"};
    register_.change([&] {
        const row registered = disk_row(number);
        if (day > registered.text("declared_to")) return false; // the disk signed a report that never came
        if (begins_within_another(number, day)) throw refusal {"a report holds this day and earlier ones"};
        register_.execute("DELETE FROM report WHERE disk = ? AND from_day >= ?", number, day);
        begin_next_period(registered, day_before);
        return true;
    });
    set(number, {{"declared_to", day_before}});
    load(number);
}

QStringList tax_office::fetch(const QString &transfer)
{
    known_disk disk(transfer, transfer_disk);
    struct sender
    {
        QString disk;
        int kind = 0;
    };
    QList<sender> senders;
    sender next;
    ledger::rows rows = disk.tables().select("SELECT disk, kind FROM record WHERE area = 0 AND serial = 0 ORDER BY disk, kind");
    while (rows.fetch(next.disk, next.kind)) senders << next;

    QStringList told;
    QList<std::pair<sender, report>> received;
    for (const sender &from : senders) {
        try {
            const report sent = report_on(disk, from.disk, from.kind);
            receive(sent);
            received.emplace_back(from, sent);
            told << "received: " + from.disk;
        } catch (const refusal &refused) {
            told << "refused: " + from.disk + ", " + refused.reason;
        }
    }
    expect(disk.change([&] {
        for (const auto &[from, sent] : received) {
            if (report_on(disk, from.disk, from.kind) != sent) continue; // a newer one has come meanwhile
            disk.tables().execute("DELETE FROM record WHERE disk = ? AND kind = ?", from.disk, from.kind);
        }
        return done();
    }));
    reply(transfer);
    return told;
}

void tax_office::reply(const QString &transfer)
{
    known_disk disk(transfer, transfer_disk);
    QStringList numbers;
    QString number;
    ledger::rows rows = register_.select("SELECT number FROM disk WHERE taxpayer = ?", disk.values().text("taxpayer"));
    while (rows.fetch(number)) numbers << number;

    expect(disk.change([&] {
        for (const QString &to : std::as_const(numbers)) {
            const qint64 kind = disk_row(to).number("invoice_kind");
            const texts answers = texts_for(to);
            disk.tables().execute("DELETE FROM reply WHERE disk = ?", to);
            for (auto answer = answers.begin(); answer != answers.end(); ++answer)
                disk.tables().execute("INSERT INTO reply VALUES (?, ?, ?, ?)", to, kind, letter_of(answer.key()), answer.value());
        }
        return done();
    }));
}

QStringList tax_office::show(const QString &number)
{
    QStringList lines;
    const auto add = [&](const QString &title, ledger::rows rows) {
        while (const auto row = rows.next()) lines << title + ": " + described(*row);
    };
    add("taxpayer", register_.select("SELECT * FROM taxpayer WHERE number = ?", number));
    if (!lines.isEmpty()) {
        add("disk", register_.select("SELECT * FROM disk WHERE taxpayer = ?", number));
        return lines;
    }
    known_disk disk(number, type_of(number));
    ledger &tables = disk.tables();
    add("disk", tables.select("SELECT * FROM disk"));
    if (disk.is(transfer_disk)) {
        add("record", tables.select("SELECT disk, kind, area, serial, length(payload) AS length FROM record"));
        add("reply", tables.select("SELECT disk, kind, letter FROM reply"));
        return lines;
    }
    add("section", tables.select("SELECT * FROM section"));
    add("invoices", tables.select("SELECT state, count(*) AS count, sum(amount) AS amount FROM invoice GROUP BY state"));
    add("report", register_.select("SELECT from_day, to_day, positive, negative FROM report WHERE disk = ?", number));
    return lines;
}
