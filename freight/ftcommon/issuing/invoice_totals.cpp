/*
 * Works out net, tax and gross from the fee items, and later checks the stored totals against the
 * same arithmetic. `amounts_of` splits one row, `calculate_totals` adds the rows up into the main
 * row, and `check_totals` repeats the sum. Both must use `amounts_of`, because rounding by row and
 * rounding the sum can differ by cents. It works without signs; `calculate_totals` puts them back,
 * `check_totals` compares magnitudes.
 */
#include "ftcommon/issuing/invoice_rules.h"

namespace {

struct amounts
{
    rt::decimal net, tax, gross;

    amounts &operator+=(const amounts &other)
    {
        net += other.net;
        tax += other.tax;
        gross += other.gross;
        return *this;
    }
    amounts operator*(int by) const { return {net * by, tax * by, gross * by}; }
};

/// The rate as a fraction; null when the invoice has none that can be computed with.
rt::nullable<rt::decimal> rate_of(const rt::store &main)
{
    const rt::nullable<rt::decimal> percent = main.decimal(main.current_row(), "slv");
    if (percent.is_null() || percent < 0) return {};
    // The factor is 0.01: 6 percent becomes 0.06. A rate of 0 is valid and not the same as none.
    return percent * rt::nullable(rt::decimal::from_ten_thousandths(100));
}

/// A minus among positive fees deducts; where there are none, it says nothing.
bool has_positive(const rt::store &fees)
{
    // So -50 and -30 alone count as 80, while 100 and -30 make 70.
    return fees.find(1, fees.row_count(), [](const rt::row &one) { return one.decimal("sjje") > 0; }) > 0;
}

QString tax_flag(const rt::store &fees, long row) { return fees.text(row, "sfhs") == "0" ? "0" : "1"; }

/// Each fee row is rounded by itself: its tax when the amount excludes tax, else its net amount.
amounts amounts_of(const rt::store &fees, long row, const rt::decimal &rate)
{
    // At 6 percent, 100 without tax gives tax 6.00 and gross 106.00; 100 with tax gives net 94.34
    // and tax 5.66. The third amount comes from adding or subtracting, so net and tax always make
    // up gross exactly.
    const rt::decimal entered = fees.decimal(row, "sjje").value_or({}).absolute();
    if (tax_flag(fees, row) == "0") {
        const rt::decimal tax = (entered * rate).rounded(2);
        return {entered, tax, entered + tax};
    }
    const rt::decimal net = quotient(entered, rate + 1, 2);
    return {net, entered - net, entered};
}

} // namespace

bool invoice_rules::calculate_totals(const invoice_stores &invoice, long flag_row) const
{
    auto &[main, fees, unused] = invoice;
    const rt::nullable<rt::decimal> rate = rate_of(main);
    if (rate.is_null()) return false;

    // For 100 and -30 without tax at 6 percent, the totals become net 70, tax 4.20 and gross
    // 74.20.
    const bool deducts = sign > 0 && has_positive(fees);
    amounts total;
    for (long row = 1; row <= fees.row_count(); ++row) {
        fees.set(row, "sfhs", tax_flag(fees, flag_row > 0 ? flag_row : row));
        const rt::decimal entered = fees.decimal(row, "sjje").value_or({});
        fees.set(row, "sjje", sign < 0 ? entered.absolute() : entered); // a deduction stays one, to be refused
        const amounts fee = amounts_of(fees, row, rate.value_or({})) * (deducts && entered < 0 ? -1 : 1);
        fees.set(row, "bhsje", fee.net);
        total += fee;
    }

    const long row = main.current_row();
    // The sign goes on the totals alone: the fee rows of a negative invoice stay positive, so a
    // net sum of 100 is stored as -100.
    main.set(row, "xmje1", total.net * sign);
    main.set(row, "hjje", total.net * sign);
    main.set(row, "se", total.tax * sign);
    main.set(row, "jshj", total.gross * sign);
    return true;
}

invoice_rules::outcome invoice_rules::check_totals(const invoice_stores &invoice) const
{
    auto &[main, fees, unused] = invoice;
    const rt::nullable<rt::decimal> rate = rate_of(main);
    // Refuses without a message.
    if (rate.is_null()) return invoice_refusal {without_a_word};

    amounts total;
    for (long row = 1; row <= fees.row_count(); ++row) {
        // `calculate_totals` leaves differing flags alone unless it gets a `flag_row`, so they
        // come to light here.
        if (fees.text(row, "sfhs") != fees.text(1, "sfhs")) return invoice_refusal {"是否含税错误！", &fees, 1, "sfhs"};
        total += amounts_of(fees, row, rate.value_or({}));
    }

    const std::tuple<const char *, rt::decimal, QString> stored[] = {
        {"hjje", total.net, words.totals_differ}, {"se", total.tax, "发票的税额错误！"}, {"jshj", total.gross, "发票的价税合计错误！"}};
    for (const auto &[column, expected, message] : stored) {
        // The stored -106 of a negative invoice matches an expected 106. A deduction does not
        // match: 100 and -30 are stored as 70, but add up to 130 here.
        const rt::decimal size = main.decimal(main.current_row(), column).value_or({}).absolute();
        if (size.rounded(2) != expected) return invoice_refusal {message, &fees, 1, "sjje"};
    }
    return {};
}
