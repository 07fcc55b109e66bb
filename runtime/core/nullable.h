/*
 * Wraps a value that may be missing and carries the null rules of a database through comparisons
 * and arithmetic. Each operator on two wrapped values first asks `both` and only then touches the
 * contents. The templates for a plain right-hand value wrap it and pass on to those operators, so
 * the rules stand in one place.
 */
#pragma once

#include <QString>

#include <concepts>
#include <optional>
#include <type_traits>
#include <utility>

namespace rt {

template <class T>
class nullable;

// Leaves out `nullable<T>` itself, so that two wrapped values take the plain overloads and are not
// wrapped again.
template <class U, class T>
concept plain_for = std::is_constructible_v<T, const U &> && !std::is_same_v<U, nullable<T>>;

/// A cell's or a database column's value, which may be null.
/// Every comparison with a null one is false, "!=" and "<" included; arithmetic with it gives null.
template <class T>
class nullable
{
    // What can be multiplied by itself counts as a number; a date, for one, gets no arithmetic.
    static constexpr bool is_number = !std::is_same_v<T, QString> && requires(T a) { a *a; };

public:
    nullable() = default;
    nullable(T value) : value_(std::move(value)) {}
    // A null pointer gives an empty text that is there, so `is_null` is false for it.
    nullable(const char *text) requires std::is_same_v<T, QString> : value_(QString::fromUtf8(text)) {}

    bool is_null() const { return !value_; }
    T value_or(T other) const { return value_ ? *value_ : std::move(other); }

    /// A null text reads as "" where a plain one is wanted.
    operator T() const requires std::is_same_v<T, QString> { return value_or({}); }

    friend bool operator==(const nullable &a, const nullable &b) { return both(a, b) && *a.value_ == *b.value_; }
    // Not the opposite of "==": with a null on either side both are false, so `!(a == b)` and `a
    // != b` differ.
    friend bool operator!=(const nullable &a, const nullable &b) { return both(a, b) && !(*a.value_ == *b.value_); }
    friend bool operator<(const nullable &a, const nullable &b) { return both(a, b) && *a.value_ < *b.value_; }
    friend bool operator>(const nullable &a, const nullable &b) { return b < a; }
    // Built from "<" alone, so T needs no more than "==" and "<". The check for nulls must stay
    // outside the negation, or a null would compare as true.
    friend bool operator<=(const nullable &a, const nullable &b) { return both(a, b) && !(*b.value_ < *a.value_); }
    friend bool operator>=(const nullable &a, const nullable &b) { return b <= a; }

    // With a plain value on the right, so that a text's own comparisons do not compete.
    template <plain_for<T> U>
    friend bool operator==(const nullable &a, const U &b)
    {
        // Converts to T first, so a number column can be compared with a plain int.
        return a == nullable(T(b));
    }
    template <plain_for<T> U>
    friend bool operator!=(const nullable &a, const U &b)
    {
        return a != nullable(T(b));
    }
    template <plain_for<T> U>
    friend bool operator<(const nullable &a, const U &b)
    {
        return a < nullable(T(b));
    }
    template <plain_for<T> U>
    friend bool operator>(const nullable &a, const U &b)
    {
        return a > nullable(T(b));
    }
    template <plain_for<T> U>
    friend bool operator<=(const nullable &a, const U &b)
    {
        return a <= nullable(T(b));
    }
    template <plain_for<T> U>
    friend bool operator>=(const nullable &a, const U &b)
    {
        return a >= nullable(T(b));
    }

    // A plain T on either side becomes a `nullable` through the constructor above.
    friend nullable operator+(const nullable &a, const nullable &b) requires is_number
    {
        return both(a, b) ? nullable(*a.value_ + *b.value_) : nullable();
    }
    friend nullable operator-(const nullable &a, const nullable &b) requires is_number
    {
        return both(a, b) ? nullable(*a.value_ - *b.value_) : nullable();
    }
    friend nullable operator*(const nullable &a, const nullable &b) requires is_number
    {
        return both(a, b) ? nullable(*a.value_ * *b.value_) : nullable();
    }

private:
    // Must come before any `*value_`, since reading an empty optional is undefined.
    static bool both(const nullable &a, const nullable &b) { return a.value_ && b.value_; }

    std::optional<T> value_;
};

} // namespace rt
