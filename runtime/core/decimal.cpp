/*
 * Does exact decimal arithmetic on a signed 128-bit whole number and a count of places: 12.50 is
 * held as 1250 with 2 places, or as 125 with 1. The same value may thus stand in several forms,
 * which is why comparison goes by value and printing first drops the needless zeros. Sums,
 * products and quotients scale their operands by powers of ten through the checked helpers, which
 * throw instead of wrapping round. Only `rounded_quotient` rounds, and `rounded` and `quotient`
 * both go through it.
 */
#include "runtime/core/decimal.h"

#include <QLocale>

#include <algorithm>
#include <limits>
#include <stdexcept>

namespace rt {

namespace {

__extension__ typedef __int128 wide;
__extension__ typedef unsigned __int128 unsigned_wide;

constexpr int most_digits = 38;

[[noreturn]] void throw_overflow() { throw std::overflow_error("decimal: more than 38 digits"); }

wide checked_product(wide a, wide b)
{
    wide result;
    if (__builtin_mul_overflow(a, b, &result)) throw_overflow();
    return result;
}

wide checked_sum(wide a, wide b)
{
    wide result;
    if (__builtin_add_overflow(a, b, &result)) throw_overflow();
    return result;
}

// 10^38 is the largest power of ten that a signed 128-bit number holds. An exponent of zero or
// less gives 1.
wide power_of_ten(int exponent)
{
    if (exponent > most_digits) throw_overflow();
    wide result = 1;
    while (exponent-- > 0) result *= 10;
    return result;
}

wide without_sign(wide number) { return number < 0 ? -number : number; }

/// The quotient, rounded to a whole number, halves away from zero.
wide rounded_quotient(wide dividend, wide divisor)
{
    const wide cut = dividend / divisor;
    const wide rest = without_sign(dividend % divisor);
    // Compares the rest with what is missing to the divisor, since doubling the rest could
    // overflow. 25 / 10 cuts to 2 with rest 5; 5 < 5 fails, so it becomes 3.
    if (rest < without_sign(divisor) - rest) return cut;
    // The direction comes from the operands, as the cut quotient may be 0 and have no sign: -5 /
    // 10 gives -1.
    return cut + ((dividend < 0) == (divisor < 0) ? 1 : -1);
}

// Turns 1250 with 2 places into 125 with 1. Zeros before the point stay, and a zero value ends
// with no places.
void drop_needless_zeros(wide &digits, int &places)
{
    while (places > 0 && digits % 10 == 0) {
        digits /= 10;
        --places;
    }
}

std::string digits_of(wide number)
{
    auto rest = unsigned_wide(without_sign(number));
    std::string digits;
    // Runs at least once, so that 0 gives "0" and not an empty text.
    do {
        digits.push_back(char('0' + int(rest % 10)));
        rest /= 10;
    } while (rest);
    std::reverse(digits.begin(), digits.end());
    return digits;
}

} // namespace

decimal decimal::parse(const QString &text)
{
    QStringView rest(text);
    while (rest.startsWith(u' ')) rest = rest.mid(1);
    while (rest.endsWith(u' ')) rest.chop(1);
    const bool negative = rest.startsWith(u'-');
    if (negative || rest.startsWith(u'+')) rest = rest.mid(1);

    decimal result;
    bool after_point = false, any_digit = false;
    for (const QChar character : rest) {
        if (character == u'.' && !after_point) {
            after_point = true;
            continue;
        }
        // A second point ends up here too and makes the whole text 0.
        if (character < u'0' || character > u'9') return {};
        any_digit = true;
        // Further digits are passed over, but still checked to be digits.
        if (after_point && result.places_ == most_digits) continue;
        wide longer;
        if (__builtin_mul_overflow(result.digits_, wide(10), &longer)
            || __builtin_add_overflow(longer, wide(character.unicode() - u'0'), &longer)) {
            // Once the 128 bits are full, decimals are cut off without rounding, while a whole
            // part that is too long gives 0. `result` still holds the last number that fitted.
            if (after_point) break;
            return {};
        }
        result.digits_ = longer;
        result.places_ += after_point;
    }
    if (!any_digit) return {};
    drop_needless_zeros(result.digits_, result.places_);
    return negative ? -result : result;
}

decimal decimal::from_ten_thousandths(qint64 count)
{
    decimal result;
    result.digits_ = count;
    result.places_ = 4;
    drop_needless_zeros(result.digits_, result.places_);
    return result;
}

decimal decimal::from_double(double number, int places)
{
    // Goes through the shortest text that reads back as the same double, so 1.005 rounds to 1.01
    // at two places, although its binary value lies slightly below. The format 'f' avoids
    // exponents, which `parse` would take for no number; infinities and NaN become 0.
    return parse(QString::number(number, 'f', QLocale::FloatingPointShortest)).rounded(places);
}

decimal decimal::rounded(int places) const
{
    // Never adds places: 1.5 rounded to four still has one. Callers that need a fixed scale must
    // multiply up themselves.
    if (places_ <= places) return *this;
    decimal result;
    result.digits_ = rounded_quotient(digits_, power_of_ten(places_ - places));
    result.places_ = places;
    return result;
}

decimal decimal::absolute() const { return digits_ < 0 ? -*this : *this; }

qint64 decimal::ten_thousandths() const
{
    const decimal money = rounded(4);
    // Brings shorter numbers up to four places: 1.5 is 15 with one place, so 15 * 10^3 = 15000.
    const wide count = checked_product(money.digits_, power_of_ten(4 - money.places_));
    if (count != qint64(count)) throw_overflow();
    return qint64(count);
}

// The limit is 922337203685477.5807 on either side of zero, compared before any rounding.
bool decimal::is_storable() const { return absolute() <= from_ten_thousandths(std::numeric_limits<qint64>::max()); }

qint64 decimal::to_integer() const
{
    const wide whole = digits_ / power_of_ten(places_);
    if (whole != qint64(whole)) throw_overflow();
    return qint64(whole);
}

// Reading the text rounds once to the nearest double; converting the digits and then dividing
// could round twice.
double decimal::to_double() const { return to_string().toDouble(); }

QString decimal::to_string() const
{
    decimal shortest = *this;
    drop_needless_zeros(shortest.digits_, shortest.places_);
    return shortest.to_string(shortest.places_);
}

QString decimal::to_string(int places) const
{
    const decimal shown = rounded(places);
    std::string digits = digits_of(shown.digits_);
    // Pads so that a digit stands before the point: 0.05 has the digits "5" and 2 places, becomes
    // "005" and then "0.05".
    if (int(digits.size()) <= shown.places_) digits.insert(0, shown.places_ + 1 - digits.size(), '0');
    digits.append(places - shown.places_, '0');
    if (places > 0) digits.insert(digits.size() - places, 1, '.');
    // The sign comes last, as the padding and the point count digits alone. What rounds to zero
    // shows no minus: -0.004 at two places is "0.00".
    if (shown.digits_ < 0) digits.insert(0, 1, '-');
    return QString::fromStdString(digits);
}

decimal decimal::operator-() const
{
    decimal result = *this;
    result.digits_ = -digits_;
    return result;
}

decimal &decimal::operator+=(const decimal &other)
{
    const int places = std::max(places_, other.places_);
    // 1.5 + 0.25 becomes 150 + 25 with two places. `places_` changes only after this line, so an
    // overflow leaves the number as it was.
    digits_ = checked_sum(checked_product(digits_, power_of_ten(places - places_)),
                          checked_product(other.digits_, power_of_ten(places - other.places_)));
    places_ = places;
    return *this;
}

decimal &decimal::operator-=(const decimal &other) { return *this += -other; }

decimal operator*(const decimal &a, const decimal &b)
{
    decimal x = a, y = b;
    // Needless zeros would use up digits and places: 1.50 * 2.00 is worked out as 15 * 2 = 30 with
    // one place.
    drop_needless_zeros(x.digits_, x.places_);
    drop_needless_zeros(y.digits_, y.places_);
    x.digits_ = checked_product(x.digits_, y.digits_);
    x.places_ += y.places_;
    if (x.places_ > most_digits) throw_overflow();
    return x;
}

std::strong_ordering operator<=>(const decimal &a, const decimal &b)
{
    const wide unit_a = power_of_ten(a.places_), unit_b = power_of_ten(b.places_);
    // Whole parts are compared first, so that large numbers need no scaling, which could overflow.
    if (const auto whole = a.digits_ / unit_a <=> b.digits_ / unit_b; whole != 0) return whole;
    const int places = std::max(a.places_, b.places_);
    // The remainders keep their signs, so -0.5 and 0.5, both with whole part 0, are told apart
    // here. For 1.5 and 1.25 it compares 50 with 25.
    return a.digits_ % unit_a * power_of_ten(places - a.places_) <=> b.digits_ % unit_b * power_of_ten(places - b.places_);
}

decimal quotient(const decimal &dividend, const decimal &divisor, int places)
{
    if (divisor.is_zero()) throw std::domain_error("decimal: division by zero");
    // The power of ten that gives the result its places: 1 / 0.3 at two places has shift 2 + 1 - 0
    // = 3, and 1000 / 3 gives 333, that is 3.33.
    const int shift = places + divisor.places_ - dividend.places_;
    decimal result;
    result.places_ = places;
    // A dividend with more places than needed makes the divisor larger instead of being cut first,
    // which would round twice.
    if (shift < 0) {
        result.digits_ = rounded_quotient(dividend.digits_, checked_product(divisor.digits_, power_of_ten(-shift)));
        return result;
    }
    result.digits_ = rounded_quotient(checked_product(dividend.digits_, power_of_ten(shift)), divisor.digits_);
    return result;
}

} // namespace rt
