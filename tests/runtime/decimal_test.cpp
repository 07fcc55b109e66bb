/*
 * Checks rt::decimal through its public calls: reading and writing text, rounding, exact division,
 * comparison and conversion to integers. Expected values are mostly built with number(), so the
 * arithmetic tests rest on parse() and on == being right; the first test compares strings instead.
 */
#include "runtime/core/decimal.h"

#include <gtest/gtest.h>

using rt::decimal;

static decimal number(const char *text) { return decimal::parse(text); }

// Text that is not wholly a number reads as 0 instead of stopping at the first bad character: 12a
// gives 0, not 12. The overlong last case gives 0 as well.
TEST(decimal, reads_and_writes_plain_digits)
{
    // clang-format off
    const struct { const char *text, *written; } cases[] = {
        {"1234.50", "1234.5"}, {"  -0.5 ", "-0.5"}, {".5", "0.5"}, {"007", "7"}, {"+3.", "3"}, {"", "0"}, {"-", "0"},
        {"1,000", "0"}, {"12a", "0"}, {"1.2.3", "0"}, {"99999999999999999999.9999", "99999999999999999999.9999"},
        {"12345678901234567890123456789012345678901234567890", "0"},
    };
    // clang-format on
    for (const auto &[text, written] : cases) EXPECT_EQ(number(text).to_string(), written) << text;
    EXPECT_EQ(number("-0.5").to_string(2), "-0.50");
    // -0.004 rounds to nothing at two places, and the sign has to go with it.
    EXPECT_EQ(number("-0.004").to_string(2), "0.00");
    EXPECT_EQ(number("1234.5").to_string(0), "1235");
}

TEST(decimal, rounds_halves_away_from_zero)
{
    EXPECT_EQ(number("2.345").rounded(2), number("2.35"));
    EXPECT_EQ(number("-2.345").rounded(2), number("-2.35"));
    EXPECT_EQ(number("2.3449999").rounded(2), number("2.34"));
    // The double nearest to 2.675 lies just below it, so rounding the binary value itself would
    // give 2.67.
    EXPECT_EQ(decimal::from_double(2.675, 2), number("2.68"));
}

TEST(decimal, tax_of_an_amount_is_exact_before_it_is_rounded)
{
    // Tax included in an amount at 11 %, and one that a double would round down.
    EXPECT_EQ(quotient(number("1110.00") * 11, decimal(111), 2), number("110"));
    EXPECT_EQ(quotient(number("0.05"), decimal(10), 2), number("0.01"));
    EXPECT_EQ(quotient(number("-1"), decimal(3), 4), number("-0.3333"));
    EXPECT_EQ(quotient(number("123456.789"), number("0.001"), 0), number("123456789"));
    EXPECT_EQ(quotient(number("1.23456"), decimal(1), 2), number("1.23"));
    EXPECT_THROW(quotient(decimal(1), decimal(), 2), std::domain_error);
}

TEST(decimal, compares_across_places_and_sizes)
{
    EXPECT_EQ(number("1.50"), number("1.5"));
    EXPECT_LT(number("-1.51"), number("-1.5"));
    EXPECT_GT(number("99999999999999999999999999999999999999"), number("0.00000001"));
}

TEST(decimal, keeps_money_as_ten_thousandths)
{
    EXPECT_EQ(number("12.34567").ten_thousandths(), 123457);
    EXPECT_EQ(decimal::from_ten_thousandths(-15000), number("-1.5"));
    // Cut off towards zero, where rounding would give -2.
    EXPECT_EQ(number("-1.9").to_integer(), -1);
    EXPECT_THROW(number("99999999999999999999").ten_thousandths(), std::overflow_error);
}
