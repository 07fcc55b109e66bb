/*
 * Carries values into SQLite parameters and out of result columns. `bind` picks the SQLite call by
 * the kind held; `read` goes by the storage class of the cell and by the column kind it is given,
 * which `kind_of` finds. Money is stored as a whole number of ten-thousandths and a date-time as
 * text, so the cell alone does not tell them from plain numbers and texts: read as plain, they
 * come back as those.
 */
#include "runtime/database/sql_values_p.h"

#include "runtime/core/text.h"

#include <sqlite3.h>

#include <charconv>
#include <cmath>

namespace rt::sql {

namespace {

void put_number(char *to, int number, int digits)
{
    // Fills from the last digit backwards, so short numbers get leading zeros: 7 with two digits
    // gives "07".
    for (int i = digits - 1; i >= 0; --i, number /= 10) to[i] = char('0' + number % 10);
}

int take_number(std::string_view text, std::size_t from, std::size_t digits)
{
    if (text.size() < from + digits) return -1;
    int number = -1;
    const char *end = text.data() + from + digits;
    return std::from_chars(text.data() + from, end, number).ptr == end ? number : -1;
}

struct binder
{
    sqlite3_stmt *statement;
    int number;

    int operator()(std::monostate) const { return sqlite3_bind_null(statement, number); }
    int operator()(qint64 whole) const { return sqlite3_bind_int64(statement, number, whole); }
    int operator()(const rt::decimal &amount) const { return sqlite3_bind_int64(statement, number, amount.ten_thousandths()); }
    int operator()(double plain) const { return sqlite3_bind_double(statement, number, plain); }
    int operator()(const QString &text) const { return bind_text(text.toUtf8()); }
    int operator()(const QDateTime &moment) const
    {
        return moment.isValid() ? bind_text(datetime_text(moment)) : sqlite3_bind_null(statement, number);
    }
    int operator()(const QByteArray &bytes) const
    {
        return sqlite3_bind_blob64(statement, number, bytes.constData(), sqlite3_uint64(bytes.size()), SQLITE_TRANSIENT);
    }

    int bind_text(const QByteArray &text) const
    {
        // SQLITE_TRANSIENT has SQLite copy the bytes at once; callers pass temporaries that are
        // gone before the statement runs.
        return sqlite3_bind_text64(statement, number, text.constData(), sqlite3_uint64(text.size()), SQLITE_TRANSIENT, SQLITE_UTF8);
    }
};

} // namespace

column_kind kind_of(const char *declared_type)
{
    if (!declared_type) return column_kind::plain;
    if (sqlite3_stricmp(declared_type, "currency") == 0) return column_kind::money;
    if (sqlite3_stricmp(declared_type, "timestamp") == 0 || sqlite3_stricmp(declared_type, "datetime") == 0) return column_kind::datetime;
    return column_kind::plain;
}

QByteArray datetime_text(const QDateTime &moment)
{
    const QDate day = moment.date();
    const QTime time = moment.time();
    // The separators and the last three zeros stay from this pattern: 123 ms becomes ".123000".
    // With a fixed width, comparing texts also compares moments.
    QByteArray text("0000-00-00 00:00:00.000000");
    char *to = text.data();
    put_number(to, day.year(), 4);
    put_number(to + 5, day.month(), 2);
    put_number(to + 8, day.day(), 2);
    put_number(to + 11, time.hour(), 2);
    put_number(to + 14, time.minute(), 2);
    put_number(to + 17, time.second(), 2);
    put_number(to + 20, time.msec(), 3);
    return text;
}

std::pair<QDate, QTime> read_datetime(std::string_view text)
{
    const QDate day(take_number(text, 0, 4), take_number(text, 5, 2), take_number(text, 8, 2));
    if (text.size() == 10) return {day, QTime(0, 0)};
    // A text of 19 characters has no fraction and gets 0 ms; one cut inside the time, such as
    // "2012-05-01 13:45", has -1 for its seconds and ends as an invalid day.
    const int milliseconds = text.size() > 19 ? take_number(text, 20, 3) : 0;
    const QTime time(take_number(text, 11, 2), take_number(text, 14, 2), take_number(text, 17, 2), milliseconds);
    return time.isValid() ? std::pair(day, time) : std::pair<QDate, QTime>();
}

void require_declared(sqlite3_stmt *statement, int column)
{
    // A plain table column has its declared type here; SUM of a currency column has none, though
    // its number is in ten-thousandths.
    if (sqlite3_column_decltype(statement, column)) return;
    throw std::logic_error(std::string(sqlite3_column_name(statement, column)) + " is read as a decimal without being marked as money");
}

std::string_view text_of(sqlite3_value *text)
{
    // The text must be asked for before its length, since the first call may convert the cell; a
    // null gives an empty view.
    const auto *bytes = reinterpret_cast<const char *>(sqlite3_value_text(text));
    return {bytes, std::size_t(sqlite3_value_bytes(text))};
}

int bind(sqlite3_stmt *statement, int number, const value &to) { return std::visit(binder {statement, number}, to.held()); }

value read(sqlite3_stmt *statement, int column, column_kind kind)
{
    switch (sqlite3_column_type(statement, column)) {
    case SQLITE_INTEGER: {
        const qint64 number = sqlite3_column_int64(statement, column);
        return kind == column_kind::money ? value(decimal::from_ten_thousandths(number)) : value(number);
    }
    case SQLITE_FLOAT: {
        const double number = sqlite3_column_double(statement, column);
        // An average over money can fall between two units: 10000.5 is rounded to 10001, thus
        // 1.0001.
        return kind == column_kind::money ? value(decimal::from_ten_thousandths(std::llround(number))) : value(number);
    }
    case SQLITE_TEXT: {
        const std::string_view text = text_of(sqlite3_column_value(statement, column));
        // A text that is no date-time is not dropped but handed on as text.
        if (kind == column_kind::datetime)
            if (const auto [day, time] = read_datetime(text); day.isValid()) return date_time(day, time);
        return QString::fromUtf8(text.data(), qsizetype(text.size()));
    }
    case SQLITE_BLOB:
        return QByteArray(static_cast<const char *>(sqlite3_column_blob(statement, column)), sqlite3_column_bytes(statement, column));
    default: return {};
    }
}

} // namespace rt::sql
