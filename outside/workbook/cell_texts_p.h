#pragma once

#include <QDate>
#include <QTime>

#include <algorithm>
#include <charconv>
#include <optional>
#include <string_view>

/// The forms in which a workbook reads and keeps numbers and dates.

inline bool is_digit(char character) { return character >= '0' && character <= '9'; }

inline bool is_digits(std::string_view text) { return !text.empty() && std::ranges::all_of(text, is_digit); }

/// "-12.50"; not "012", which is a code.
inline bool is_decimal(std::string_view text)
{
    if (text.starts_with('-')) text.remove_prefix(1);
    const std::size_t point = text.find('.');
    const std::string_view whole = text.substr(0, point);
    return is_digits(whole) && (whole.size() == 1 || whole[0] != '0') && (point == text.npos || is_digits(text.substr(point + 1)));
}

template <class Number>
Number number_in(std::string_view digits)
{
    Number number {};
    std::from_chars(digits.data(), digits.data() + digits.size(), number);
    return number;
}

struct moment
{
    QDate day;
    QTime time;
};

/// "YYYY-MM-DD", with or without " HH:MM:SS".
inline std::optional<moment> moment_in(std::string_view text)
{
    constexpr std::string_view form = "0000-00-00 00:00:00";
    const bool has_time = text.size() == form.size();
    const auto fits = [](char given, char wanted) { return wanted == '0' ? is_digit(given) : given == wanted; };
    if (!std::ranges::equal(text, has_time ? form : form.substr(0, 10), fits)) return {};

    const auto part = [text](std::size_t at, std::size_t digits = 2) { return number_in<int>(text.substr(at, digits)); };
    const moment read {QDate(part(0, 4), part(5), part(8)), has_time ? QTime(part(11), part(14), part(17)) : QTime(0, 0)};
    return read.day.isValid() && read.time.isValid() ? std::optional(read) : std::nullopt;
}
