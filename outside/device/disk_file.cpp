#include "outside/device/disk_file.h"

#include "outside/device/hex.h"
#include "runtime/core/clock.h"
#include "runtime/core/files.h"

#include <QCryptographicHash>

#include <algorithm>

namespace device {

namespace {

constexpr int busy_ms = 5000;

// `changes` counts the changes made, so that one can be found again after its commit has failed.
const QString common_columns = R"(
    number        TEXT    NOT NULL,
    taxpayer      TEXT    NOT NULL,
    secret        TEXT    NOT NULL,
    pin_check     TEXT    NOT NULL,
    pin_left      INTEGER NOT NULL DEFAULT 10,
    clock         TEXT    NOT NULL DEFAULT '+0',
    clock_state   TEXT    NOT NULL DEFAULT '0000',
    applications  TEXT    NOT NULL DEFAULT '1,2',
    edition       TEXT    NOT NULL DEFAULT 'SK-SIM-2.00',
    capacity      INTEGER NOT NULL DEFAULT 67108864,
    start_of_use  TEXT    NOT NULL DEFAULT '00000000000000',
    changes       INTEGER NOT NULL DEFAULT 0)";

const QString tax_control_columns = R"(,
    deadline       TEXT    NOT NULL DEFAULT '00000000',
    single_limit   INTEGER NOT NULL DEFAULT 0,
    positive_limit INTEGER NOT NULL DEFAULT 0,
    negative_limit INTEGER NOT NULL DEFAULT 0,
    period_from    TEXT    NOT NULL DEFAULT '00000000',
    period_to      TEXT    NOT NULL DEFAULT '00000000',
    invoice_kind   INTEGER NOT NULL DEFAULT 9,
    kinds          TEXT    NOT NULL DEFAULT '9',
    flags          INTEGER NOT NULL DEFAULT 0,
    red_days       INTEGER NOT NULL DEFAULT 180,
    issuer_kind    INTEGER NOT NULL DEFAULT 0,
    office_code    TEXT    NOT NULL DEFAULT '',
    office_name    TEXT    NOT NULL DEFAULT '',
    taxpayer_name  TEXT    NOT NULL DEFAULT '',
    taxpayer_code  TEXT    NOT NULL DEFAULT '',
    other_info     TEXT    NOT NULL DEFAULT '',
    declared_to    TEXT    NOT NULL DEFAULT '00000000',
    receipt_serial INTEGER NOT NULL DEFAULT 1,
    data_serial    INTEGER NOT NULL DEFAULT 1)";

/// Puts an invoice's row ("new", "old") into the totals of its day, or takes it out. A voided one counts on the day of its voiding.
QString counting(const QString &row, int sign)
{
    return QString("INSERT INTO day_total VALUES (iif(%1.void_day = '', %1.day, %1.void_day), %1.state, %2 * %1.amount, %2) "
                   "ON CONFLICT DO UPDATE SET amount = amount + excluded.amount, count = count + excluded.count; ")
        .arg(row)
        .arg(sign);
}

const QStringList tax_control_tables = {
    R"(CREATE TABLE rate (
        position    INTEGER PRIMARY KEY,
        thousandths INTEGER NOT NULL,
        name        TEXT    NOT NULL) STRICT)",
    R"(CREATE TABLE section (
        position INTEGER PRIMARY KEY,
        code     TEXT    NOT NULL,
        first    INTEGER NOT NULL,
        count    INTEGER NOT NULL,
        used     INTEGER NOT NULL DEFAULT 0,
        bought   TEXT    NOT NULL,
        buyer    TEXT    NOT NULL) STRICT)",
    R"(CREATE TABLE invoice (
        entry           INTEGER PRIMARY KEY,
        code            TEXT    NOT NULL,
        number          TEXT    NOT NULL,
        day             TEXT    NOT NULL,
        state           TEXT    NOT NULL,
        amount          INTEGER NOT NULL,
        deduction       INTEGER NOT NULL,
        void_day        TEXT    NOT NULL DEFAULT '',
        void_time       TEXT    NOT NULL DEFAULT '',
        voider          TEXT    NOT NULL DEFAULT '',
        reversed_code   TEXT    NOT NULL DEFAULT '',
        reversed_number TEXT    NOT NULL DEFAULT '',
        tax_code        BLOB    NOT NULL DEFAULT x'',
        detail          BLOB    NOT NULL,
        UNIQUE (code, number)) STRICT)",
    "CREATE INDEX invoice_by_day ON invoice (day, entry, state)",
    "CREATE INDEX invoice_by_void_day ON invoice (void_day, void_time) WHERE void_day <> ''",
    R"(CREATE TABLE day_total (
        day    TEXT    NOT NULL,
        state  TEXT    NOT NULL,
        amount INTEGER NOT NULL,
        count  INTEGER NOT NULL,
        PRIMARY KEY (day, state)) STRICT, WITHOUT ROWID)",
    "CREATE TRIGGER invoice_added AFTER INSERT ON invoice BEGIN " + counting("new", 1) + "END",
    "CREATE TRIGGER invoice_changed AFTER UPDATE OF state ON invoice BEGIN " + counting("old", -1) + counting("new", 1) + "END",
};

const QStringList transfer_tables = {
    R"(CREATE TABLE record (
        area    INTEGER NOT NULL,
        disk    TEXT    NOT NULL,
        kind    INTEGER NOT NULL,
        serial  INTEGER NOT NULL,
        payload BLOB    NOT NULL,
        PRIMARY KEY (area, disk, kind, serial)) STRICT)",
    R"(CREATE TABLE reply (
        disk   TEXT    NOT NULL,
        kind   INTEGER NOT NULL,
        letter TEXT    NOT NULL,
        text   BLOB    NOT NULL,
        PRIMARY KEY (disk, kind, letter)) STRICT)",
};

rt::connection connection_to(const QString &number, bool create)
{
    return {.file = disk_path(number),
            .create = create,
            .journal = rt::connection::journal_mode::rollback,
            .synchronous = rt::connection::sync_mode::extra,
            .busy_ms = busy_ms};
}

bool is_disk_number(const QString &text) { return text.size() == 12 && is_digits(text.toLatin1()); }

} // namespace

disk_file::disk_file(const QString &number) : number_(number)
{
    if (!is_disk_number(number) || !rt::file_exists(disk_path(number)) || !tables_.open(connection_to(number, false))) return;
    int version = 0;
    tables_.select("PRAGMA user_version").fetch(version);
    type_ = version - 1;
}

row disk_file::values(const QString &columns)
{
    if (auto own = tables_.find("SELECT " + columns + " FROM disk")) return *own;
    throw ledger::failure {.text = "disk without values"};
}

outcome disk_file::change(const std::function<outcome()> &work)
{
    outcome result;
    qint64 own_change = 0;
    try {
        tables_.change([&] {
            result = work();
            if (!result.is_done() || tables_.written() == 0) return false;
            tables_.execute("UPDATE disk SET changes = changes + 1");
            tables_.select("SELECT changes FROM disk").fetch(own_change);
            return true;
        });
    } catch (const ledger::failure &) {
        if (own_change == 0 || !has_change(own_change)) throw;
    }
    return result;
}

bool disk_file::has_change(qint64 change)
{
    try {
        return tables_.select("SELECT 1 FROM disk WHERE changes = ?", change).fetch();
    } catch (const ledger::failure &) {
        return false;
    }
}

qint64 disk_file::free_space(const row &own)
{
    qint64 used = 0;
    tables_
        .select("SELECT (page_count - freelist_count) * page_size "
                "FROM pragma_page_count, pragma_freelist_count, pragma_page_size")
        .fetch(used);
    return std::max<qint64>(0, own.number("capacity") - used);
}

QString disk_path(const QString &number) { return "disks/" + number + ".disk"; }

bool make_disk(disk_type type, const QMap<QString, QString> &values)
{
    const QString number = values["number"];
    const bool is_tax_control = type == tax_control_disk;
    if (!is_disk_number(number) || !rt::make_private_folder("disks")) return false;

    QMap<QString, QString> row = values;
    if (is_tax_control && !row.contains("taxpayer_code")) row["taxpayer_code"] = row["taxpayer"].right(16);

    ledger file;
    if (!file.open(connection_to(number, true))) return false;
    try {
        return file.change([&] {
            if (file.has_column("disk", "number")) return false;
            file.execute("CREATE TABLE disk (" + common_columns + (is_tax_control ? tax_control_columns : "") + ") STRICT");
            for (const QString &table : is_tax_control ? tax_control_tables : transfer_tables) file.execute(table);
            file.insert("disk", row);
            file.execute("PRAGMA user_version = " + QString::number(type + 1));
            return true;
        });
    } catch (const ledger::failure &) {
        return false;
    }
}

QString pin_check(const QString &number, const QByteArray &pin)
{
    return QCryptographicHash::hash(number.toLatin1() + pin, QCryptographicHash::Sha256).toHex().toUpper();
}

QString slot_path(disk_type type) { return type == tax_control_disk ? "disks/taxcontrol.slot" : "disks/transfer.slot"; }

QString disk_in_slot(disk_type type) { return QString::fromLatin1(rt::read_file(slot_path(type)).value_or(QByteArray())).trimmed(); }

QDateTime local_time()
{
    const QDateTime now = rt::now();
    const QTime time = now.time();
    return QDateTime(now.date(), QTime(time.hour(), time.minute(), time.second()), Qt::UTC);
}

QDateTime disk_time(const row &own)
{
    const QString clock = own.text("clock");
    const bool runs = clock.startsWith('+') || clock.startsWith('-');
    return runs ? local_time().addSecs(clock.toLongLong()) : clock_time(clock);
}

QString running_clock(const QDateTime &time)
{
    const qint64 shift = local_time().secsTo(time);
    return (shift < 0 ? "" : "+") + QString::number(shift);
}

QString clock_text(const QDateTime &time) { return time.toString("yyyyMMddhhmmss"); }

QDateTime clock_time(const QString &text)
{
    if (text.size() != 14 || !is_digits(text.toLatin1())) return {};
    const int clock = text.right(6).toInt();
    const QDate day = day_of(text.left(8));
    const QTime time(clock / 10000, clock / 100 % 100, clock % 100);
    return day.isValid() && time.isValid() ? QDateTime(day, time, Qt::UTC) : QDateTime();
}

QString day_text(const QDate &day) { return day.toString("yyyyMMdd"); }

QDate day_of(const QString &text)
{
    if (text.size() != 8 || !is_digits(text.toLatin1())) return {};
    const int day = text.toInt();
    return QDate(day / 10000, day / 100 % 100, day % 100);
}

} // namespace device
