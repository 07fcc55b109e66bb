#include "outside/office/tax_office.h"

#include "outside/device/disk_replies.h"
#include "outside/device/hex.h"
#include "outside/device/office_texts.h"
#include "runtime/core/clock.h"
#include "runtime/core/files.h"
#include "runtime/core/text.h"

#include <QCryptographicHash>

using namespace device;

namespace {

constexpr char register_file[] = "office/office.db";
constexpr int most_in_section = 65535;
constexpr qint64 highest_number = 99999999;

const QStringList register_tables = {
    R"(CREATE TABLE taxpayer (
        number        TEXT PRIMARY KEY,
        name          TEXT NOT NULL,
        office_code   TEXT NOT NULL,
        office_name   TEXT NOT NULL,
        secret        TEXT NOT NULL,
        transfer_disk TEXT NOT NULL DEFAULT '') STRICT)",
    R"(CREATE TABLE disk (
        number         TEXT PRIMARY KEY,
        taxpayer       TEXT    NOT NULL,
        invoice_kind   INTEGER NOT NULL DEFAULT 9,
        deadline_day   INTEGER NOT NULL DEFAULT 15,
        serial         INTEGER NOT NULL DEFAULT 1,
        declared_to    TEXT    NOT NULL DEFAULT '00000000',
        deadline       TEXT    NOT NULL,
        single_limit   INTEGER NOT NULL,
        positive_limit INTEGER NOT NULL,
        negative_limit INTEGER NOT NULL,
        period_from    TEXT    NOT NULL,
        period_to      TEXT    NOT NULL,
        red_days       INTEGER NOT NULL DEFAULT 180,
        flags          INTEGER NOT NULL DEFAULT 0) STRICT)",
    R"(CREATE TABLE section (
        code   TEXT    NOT NULL,
        first  INTEGER NOT NULL,
        count  INTEGER NOT NULL,
        disk   TEXT    NOT NULL,
        buyer  TEXT    NOT NULL,
        loaded INTEGER NOT NULL DEFAULT 0,
        PRIMARY KEY (code, first)) STRICT)",
    R"(CREATE TABLE report (
        disk     TEXT    NOT NULL,
        from_day TEXT    NOT NULL,
        to_day   TEXT    NOT NULL,
        digest   TEXT    NOT NULL,
        positive INTEGER NOT NULL,
        negative INTEGER NOT NULL,
        details  BLOB    NOT NULL,
        PRIMARY KEY (disk, from_day)) STRICT)",
    R"(CREATE TABLE notice (
        id        TEXT PRIMARY KEY,
        title     TEXT    NOT NULL,
        published TEXT    NOT NULL,
        must_read INTEGER NOT NULL,
        taxpayer  TEXT    NOT NULL,
        body      TEXT    NOT NULL) STRICT)",
};

bool has_digits(const QString &text, int count) { return text.size() == count && is_digits(text.toLatin1()); }

/// A report taken apart.
struct signed_report
{
    QString from, to, digest;
    QString positive, negative;
    QString period_from;
};

signed_report open_report(const tax_office::report &sent, const QByteArray &secret)
{
    const auto signature = unseal(sent.signature, secret);
    const auto state = signature ? unseal(sent.signature.mid(signature->length), secret) : std::nullopt;
    const bool whole = state && signature->kind == text_kind::report_signature && state->kind == text_kind::monitoring_state
                    && signature->disk == sent.disk && state->disk == sent.disk;
    if (!whole) throw tax_office::refusal {"the signature is not this disk's", tax_office::refusal::bad_report};
    return {.from = signature->value("from"),
            .to = signature->value("to"),
            .digest = signature->value("digest"),
            .positive = signature->value("positive"),
            .negative = signature->value("negative"),
            .period_from = state->value("period_from")};
}

sealed_text::lines section_lines(ledger::rows sections)
{
    sealed_text::lines lines;
    QString code, buyer;
    qint64 first = 0, count = 0;
    while (sections.fetch(code, first, count, buyer))
        lines.emplace_back("section", QStringList {code, eight_digits(first), QString::number(count), buyer}.join(','));
    return lines;
}

QString next_day(const QString &day) { return day_text(day_of(day).addDays(1)); }

/// Why the register can't take the report; empty when it can.
QString fault_of(const signed_report &report, const QByteArray &details, const row &disk)
{
    const QByteArray digest = QCryptographicHash::hash(details, QCryptographicHash::Sha256).toHex().toUpper();
    if (report.digest != digest) return "the details are not those that were signed";
    const QString declared_to = disk.text("declared_to");
    const QString first_due = day_of(declared_to).isValid() ? next_day(declared_to) : disk.text("period_from");
    if (report.from != report.period_from || report.from > first_due) return "the report leaves out a day";
    if (report.to < report.from) return "the report ends before it begins";
    return {};
}

/// A notice for everyone comes from the office of the first taxpayer.
const QString select_notices = R"(
    SELECT id, title, body, published, must_read, office_code, office_name FROM notice LEFT JOIN taxpayer
    ON number = iif(notice.taxpayer = '', (SELECT min(number) FROM taxpayer), notice.taxpayer) WHERE )";

std::vector<tax_office::published_notice> notices_in(ledger::rows rows)
{
    std::vector<tax_office::published_notice> found;
    tax_office::published_notice one;
    while (rows.fetch(one.id, one.title, one.body, one.published, one.must_read, one.office_code, one.office_name)) found.push_back(one);
    return found;
}

} // namespace

tax_office::tax_office()
{
    const bool opened = rt::make_private_folder("office") && register_.open({.file = register_file, .create = true});
    if (!opened) throw refusal {"the register can't be opened"};
    if (register_.has_column("taxpayer", "number")) return;
    register_.change([&] {
        if (register_.has_column("taxpayer", "number")) return false;
        for (const QString &table : register_tables) register_.execute(table);
        return true;
    });
}

row tax_office::disk_row(const QString &number)
{
    if (auto disk = register_.find("SELECT * FROM disk WHERE number = ?", number)) return *disk;
    throw refusal {"no tax-control disk " + number, refusal::unregistered};
}

row tax_office::taxpayer_row(const QString &number)
{
    if (auto taxpayer = register_.find("SELECT * FROM taxpayer WHERE number = ?", number)) return *taxpayer;
    throw refusal {"no taxpayer " + number, refusal::unregistered};
}

void tax_office::check_owner(const QString &disk, const QString &taxpayer)
{
    if (disk_row(disk).text("taxpayer") != taxpayer) throw refusal {"the disk " + disk + " is another taxpayer's", refusal::unregistered};
}

// --- Invoice sections and monitoring data

void tax_office::sell(const section &wanted)
{
    const row disk = disk_row(wanted.disk);
    const qint64 first = wanted.first.toLongLong(), last = first + wanted.count - 1;
    const bool well_formed = has_digits(wanted.code, 10) && has_digits(wanted.first, 8) && wanted.count >= 1
                          && wanted.count <= most_in_section && last <= highest_number;
    if (!well_formed)
        throw refusal {"a section has a code of 10 digits, a first number of 8 digits and 1 to 65535 invoices", refusal::bad_section};
    if (!is_gbk_line(wanted.buyer)) throw refusal {"a buyer's name is one line of characters in GBK", refusal::bad_section};
    const QString buyer = wanted.buyer.isEmpty() ? taxpayer_row(disk.text("taxpayer")).text("name") : wanted.buyer;

    register_.change([&] {
        const bool is_waiting = register_
                                    .select("SELECT 1 FROM section WHERE code = ? AND first = ? AND count = ? AND disk = ? AND loaded = 0",
                                            wanted.code, first, wanted.count, wanted.disk)
                                    .fetch();
        if (is_waiting) return false;
        const bool is_sold =
            register_.select("SELECT 1 FROM section WHERE code = ? AND first <= ? AND first + count > ?", wanted.code, last, first).fetch();
        if (is_sold) throw refusal {"numbers of this section were sold before", refusal::bad_section};
        register_.execute("INSERT INTO section (code, first, count, disk, buyer) VALUES (?, ?, ?, ?, ?)", wanted.code, first, wanted.count,
                          wanted.disk, buyer);
        return true;
    });
}

QByteArray tax_office::text_for(const section &sold)
{
    const sealed_text::lines alone =
        section_lines(register_.select("SELECT code, first, count, buyer FROM section WHERE disk = ? AND code = ? AND first = ?", sold.disk,
                                       sold.code, sold.first.toLongLong()));
    return seal_for(disk_row(sold.disk), text_kind::purchased_sections, alone);
}

void tax_office::confirm_loaded(const section &sold)
{
    if (!mark_loaded(sold.disk, sold.code, sold.first.toLongLong(), sold.count))
        throw refusal {"no such section was sold", refusal::bad_section};
}

bool tax_office::mark_loaded(const QString &disk, const QString &code, qint64 first, qint64 count)
{
    return register_.execute("UPDATE section SET loaded = 1 WHERE disk = ? AND code = ? AND first = ? AND count = ?", disk, code, first,
                             count)
         > 0;
}

/// What a disk lists among its sections has reached it.
bool tax_office::mark_loaded(const QString &disk, const QByteArray &section_reply)
{
    long marked = 0;
    for (const section_range &held : sections_in(section_reply)) marked += mark_loaded(disk, held.code, held.first, held.count);
    return marked > 0;
}

void tax_office::limits(const QString &disk, const limits_of_disk &limits, const QMap<QString, QString> &others)
{
    disk_row(disk);
    QMap<QString, QString> values = others;
    if (values.contains("deadline")) values["deadline"] = day_in(values["deadline"]);
    register_.change([&] {
        for (const char *name : {"deadline", "red_days", "flags"})
            if (values.contains(name)) register_.execute(QString("UPDATE disk SET %1 = ? WHERE number = ?").arg(name), values[name], disk);
        return register_.execute("UPDATE disk SET single_limit = ?, positive_limit = ?, negative_limit = ?, serial = serial + 1 "
                                 "WHERE number = ?",
                                 limits.single, limits.positive, limits.negative, disk)
             > 0;
    });
}

// --- Reports and what the office answers

/// Each day of a disk comes to stand in exactly one report here:
/// - The disk closes the days that it signs (`device::close_days`), so their invoices stay as they were reported. A late report brings
///   nothing new, and a longer one can take the place of those that it covers.
/// - No day is left out: a report begins with the disk's period, at the latest on the day after the last one received (`fault_of`).
/// - No day stands twice: a report takes the place of all from its first day on, and is refused when it begins within an earlier one.
void tax_office::receive(const report &sent)
{
    register_.change([&] {
        const row disk = disk_row(sent.disk);
        const signed_report report = open_report(sent, taxpayer_row(disk.text("taxpayer")).bytes("secret"));
        const QString fault = fault_of(report, sent.details, disk);
        if (!fault.isEmpty()) throw refusal {fault, refusal::bad_report};
        if (report.to <= disk.text("declared_to")) return false; // a late one: these days are here, and perhaps later ones too
        if (begins_within_another(sent.disk, report.from))
            throw refusal {"the report begins within one that was received", refusal::bad_report};

        register_.execute("DELETE FROM report WHERE disk = ? AND from_day >= ?", sent.disk, report.from);
        register_.execute("INSERT INTO report VALUES (?, ?, ?, ?, ?, ?, ?)", sent.disk, report.from, report.to, report.digest,
                          report.positive, report.negative, sent.details);
        begin_next_period(disk, report.to);
        mark_loaded(sent.disk, sent.sections);
        return true;
    });
}

bool tax_office::begins_within_another(const QString &disk, const QString &from)
{
    return register_.select("SELECT 1 FROM report WHERE disk = ? AND from_day < ? AND to_day >= ?", disk, from, from).fetch();
}

void tax_office::begin_next_period(const row &disk, const QString &declared_to)
{
    const disk_period next = period_from(day_of(declared_to).addDays(1), int(disk.number("deadline_day")));
    register_.execute("UPDATE disk SET declared_to = ?, period_from = ?, period_to = ?, deadline = ?, serial = serial + 1 WHERE number = ?",
                      declared_to, next.from, next.to, next.deadline, disk.text("number"));
}

tax_office::texts tax_office::texts_for(const QString &number)
{
    const row disk = disk_row(number);
    sealed_text::lines values;
    for (const char *name : monitoring_values) values.emplace_back(name, disk.text(name));

    texts made;
    made[text_kind::report_receipt] = seal_for(disk, text_kind::report_receipt, {{"declared_to", disk.text("declared_to")}});
    made[text_kind::monitoring_data] = seal_for(disk, text_kind::monitoring_data, values);
    const sealed_text::lines waiting = section_lines(
        register_.select("SELECT code, first, count, buyer FROM section WHERE disk = ? AND loaded = 0 ORDER BY rowid", number));
    if (!waiting.isEmpty()) made[text_kind::purchased_sections] = seal_for(disk, text_kind::purchased_sections, waiting);
    return made;
}

QByteArray tax_office::seal_for(const row &disk, text_kind kind, const sealed_text::lines &payload)
{
    return seal(kind, disk.text("number"), int(disk.number("invoice_kind")), quint32(disk.number("serial")), payload,
                taxpayer_row(disk.text("taxpayer")).bytes("secret"));
}

// --- Notices

QString tax_office::notice(const message &published)
{
    for (const char unreadable : {'"', '&', '<'})
        if (published.title.contains(unreadable)) throw refusal {"a title can't hold a double quotation mark, & or <"};
    if (!is_gbk_line(published.title)) throw refusal {"a title is one line of characters in GBK"};
    if (!rt::first_outside_gbk(published.body).isEmpty()) throw refusal {"a notice can't hold characters outside GBK"};

    QString id;
    register_.change([&] {
        register_.select("SELECT printf('%012d', coalesce(max(id), 0) + 1) FROM notice").fetch(id);
        register_.execute("INSERT INTO notice VALUES (?, ?, ?, ?, ?, ?)", id, published.title, rt::now().toString("yyyy-MM-dd HH:mm:ss"),
                          int(published.must_read), published.taxpayer, published.body);
        return true;
    });
    return id;
}

std::vector<tax_office::published_notice> tax_office::notices_between(const QString &taxpayer, const QString &first_day,
                                                                      const QString &last_day)
{
    taxpayer_row(taxpayer);
    return notices_in(register_.select(select_notices + "notice.taxpayer IN ('', ?) AND date(published) BETWEEN ? AND ? ORDER BY id",
                                       taxpayer, first_day, last_day));
}

std::vector<tax_office::published_notice> tax_office::notices_after(const QString &taxpayer, const QString &id)
{
    taxpayer_row(taxpayer);
    return notices_in(register_.select(select_notices + "notice.taxpayer IN ('', ?) AND id > ? ORDER BY id", taxpayer, id));
}

tax_office::published_notice tax_office::find_notice(const QString &id)
{
    const auto found = notices_in(register_.select(select_notices + "id = ?", id));
    if (found.empty()) throw refusal {"no notice " + id, refusal::no_notice};
    return found.front();
}
