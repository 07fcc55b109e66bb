/*
 * Turns the one value held in a variant into a text, a whole number, a decimal or a moment,
 * whichever the caller asks for. What has no sensible reading in the asked form gives null, not an
 * error. Texts are read with the functions of text.h, whose `to_integer` and `format` in turn call
 * back into this class.
 */
#include "runtime/core/value.h"

#include "runtime/core/text.h"

#include <limits>

namespace rt {

namespace {

// Joins several lambdas into one object, from which `std::visit` picks the overload for the type
// held.
template <class... Readers>
struct readers : Readers...
{
    using Readers::operator()...;
};
template <class... Readers>
readers(Readers...) -> readers<Readers...>;

nullable<QDateTime> read_datetime(const QString &text)
{
    const QString written = trim(text);
    const auto blank = written.indexOf(u' ');
    // Without a blank, `left(-1)` gives the whole text, which is then a date alone and means its
    // midnight. A time that cannot be read makes the whole result null.
    const auto day = to_date(written.left(blank));
    if (day.is_null()) return {};
    if (blank < 0) return start_of_day(day.value_or({}));
    const auto time = to_time(written.mid(blank));
    if (time.is_null()) return {};
    return date_time(day.value_or({}), time.value_or({}));
}

} // namespace

value::value(QDate day) : held_(start_of_day(day)) {}

nullable<QString> value::text() const
{
    return std::visit(readers {
                          [](std::monostate) { return nullable<QString>(); },
                          [](const QString &text) { return nullable(text); },
                          [](qint64 number) { return nullable(QString::number(number)); },
                          [](const rt::decimal &number) { return nullable(number.to_string()); },
                          [](double number) { return nullable(QString::number(number, 'f', QLocale::FloatingPointShortest)); },
                          [](const QDateTime &moment) { return nullable(moment.toString("yyyy-MM-dd HH:mm:ss")); },
                          [](const QByteArray &) { return nullable<QString>(); },
                      },
                      held_);
}

nullable<qint64> value::number() const
{
    if (const auto *number = std::get_if<qint64>(&held_)) return *number;
    constexpr long long largest = std::numeric_limits<qint64>::max();
    const auto read = decimal();
    // The range is checked before the conversion, so a number too large for 64 bits gives null and
    // not a wrapped one.
    if (read.is_null() || read.value_or({}).absolute() > rt::decimal(largest)) return {};
    return read.value_or({}).to_integer();
}

nullable<rt::decimal> value::decimal() const
{
    using result = nullable<rt::decimal>;
    // A text is tested before it is parsed. The last lambda takes the remaining types: nothing,
    // moments and bytes.
    return std::visit(readers {
                          [](const QString &text) { return is_number(text) ? result(rt::decimal::parse(text)) : result(); },
                          [](qint64 number) { return result(rt::decimal(number)); },
                          [](const rt::decimal &number) { return result(number); },
                          [](double number) { return result(rt::decimal::from_double(number)); },
                          [](const auto &) { return result(); },
                      },
                      held_);
}

nullable<QDateTime> value::datetime() const
{
    if (const auto *moment = std::get_if<QDateTime>(&held_)) return *moment;
    if (const auto *text = std::get_if<QString>(&held_)) return read_datetime(*text);
    return {};
}

} // namespace rt
