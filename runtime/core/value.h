#pragma once

#include "runtime/core/decimal.h"
#include "runtime/core/nullable.h"

#include <QByteArray>
#include <QDateTime>
#include <QString>

#include <variant>

namespace rt {

/// What a cell holds and what an SQL statement is given: null, a text, a number, a date-time or bytes.
class value
{
public:
    using storage = std::variant<std::monostate, QString, qint64, rt::decimal, double, QDateTime, QByteArray>;

    value() = default;
    value(const char *text) : held_(QString::fromUtf8(text)) {}
    value(QString text) : held_(std::move(text)) {}
    value(int number) : held_(qint64(number)) {}
    value(long number) : held_(qint64(number)) {}
    value(long long number) : held_(qint64(number)) {}
    value(rt::decimal number) : held_(number) {}
    value(double number) : held_(number) {}
    value(QDateTime moment) : held_(std::move(moment)) {}
    value(QDate day);
    value(QByteArray bytes) : held_(std::move(bytes)) {}
    template <class T>
    value(const nullable<T> &other)
    {
        if (!other.is_null()) *this = value(other.value_or({}));
    }

    bool is_null() const { return held_.index() == 0; }
    const storage &held() const { return held_; }

    /// Each reads any kind of value; one that does not fit the kind asked for gives null.
    nullable<QString> text() const;
    nullable<qint64> number() const;
    nullable<rt::decimal> decimal() const;
    nullable<QDateTime> datetime() const;

    friend bool operator==(const value &, const value &) = default;

private:
    storage held_;
};

} // namespace rt
