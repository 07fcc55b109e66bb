#pragma once

#include <QString>

#include <compare>

namespace rt {

/// An exact decimal number of up to 38 digits. Sums, differences and products are exact;
/// the one division rounds, halves away from zero, to the places asked for.
class decimal
{
public:
    constexpr decimal() = default;
    constexpr decimal(int whole) : digits_(whole) {}
    constexpr decimal(long whole) : digits_(whole) {}
    constexpr decimal(long long whole) : digits_(whole) {}

    /// "1234.50"; blanks around are ignored, anything that is no number gives 0.
    static decimal parse(const QString &text);
    static decimal from_ten_thousandths(qint64 count);
    /// The nearest decimal with the given places.
    static decimal from_double(double number, int places = 4);

    decimal rounded(int places) const;
    decimal absolute() const;
    bool is_zero() const { return digits_ == 0; }
    /// Rounded to four places, as money stands in the database; throws unless it is storable.
    qint64 ten_thousandths() const;
    bool is_storable() const;
    qint64 to_integer() const; ///< cut towards zero
    double to_double() const;
    /// Plain digits without grouping or needless zeros: "-0.5".
    QString to_string() const;
    /// Plain digits with exactly that many places: "-0.50".
    QString to_string(int places) const;

    decimal operator-() const;
    decimal &operator+=(const decimal &other);
    decimal &operator-=(const decimal &other);
    friend decimal operator+(decimal a, const decimal &b) { return a += b; }
    friend decimal operator-(decimal a, const decimal &b) { return a -= b; }
    friend decimal operator*(const decimal &a, const decimal &b);
    friend bool operator==(const decimal &a, const decimal &b) { return (a <=> b) == 0; }
    friend std::strong_ordering operator<=>(const decimal &a, const decimal &b);

    /// The exact quotient, rounded once. A zero divisor throws.
    friend decimal quotient(const decimal &dividend, const decimal &divisor, int places);

private:
    __extension__ typedef __int128 wide;

    wide digits_ = 0;
    int places_ = 0;
};

decimal quotient(const decimal &dividend, const decimal &divisor, int places);

} // namespace rt
