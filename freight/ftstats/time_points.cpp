/*
 * Counts a period's invoices in one pass over the database, which groups them by hour and flag.
 * Each group is then added to three divisions at once, month, weekday and hour, so a total can be
 * taken from any one of them. Years are not kept apart: the same month of two years shares a
 * bucket.
 */
#include "ftstats/time_points.h"

#include "ftcommon/invoice/invoice_states.h"
#include "runtime/database/transaction.h"

#include <numeric>

std::optional<time_points> time_points::of(const query_period &period)
{
    static const QStringList flags {invoice_flag::positive, invoice_flag::negative, invoice_flag::voided}; // in the order of `kind`
    // The first 13 characters are the day and the hour, "yyyy-mm-dd hh". Where `kpsj` is null only
    // the ten of the date remain, and the empty hour is read as 0.
    rt::cursor hours = rt::sqlca.open_cursor("SELECT substr(ifnull(kpsj, date(kprq)), 1, 13), fpbz, count(*), sum(hjje) FROM t09fpmx "
                                             "WHERE kprq BETWEEN ? AND ? GROUP BY 1, 2",
                                             period.start(), period.end());
    time_points counted;
    QString day_and_hour, flag;
    long invoices = 0;
    rt::decimal net;
    while (hours.fetch(day_and_hour, flag, invoices, rt::money(net))) {
        const QDate day = QDate::fromString(day_and_hour.left(10), Qt::ISODate);
        // Groups with another flag or an unreadable day are left out of all figures.
        if (flags.contains(flag) && day.isValid())
            counted.add(kind(flags.indexOf(flag)), day, int(day_and_hour.mid(11).toUInt() % 24), invoices, net);
    }
    if (rt::sqlca.code < 0) return {};
    return counted;
}

void time_points::add(kind of, const QDate &day, int hour_of_day, long invoices, const rt::decimal &net)
{
    // Buckets count from 0: March goes to 2. Qt numbers Monday 1 to Sunday 7, so the remainder
    // puts Sunday at 0.
    for (const auto &[by, bucket] : {std::pair(month, day.month() - 1), {weekday, day.dayOfWeek() % 7}, {hour, hour_of_day}}) {
        figures_[count][of][by][bucket] += invoices;
        figures_[amount][of][by][bucket] += net;
    }
}

QStringList time_points::bucket_names(division by)
{
    if (by == weekday) return {"星期天", "星期一", "星期二", "星期三", "星期四", "星期五", "星期六"};
    QStringList names;
    for (int i = 0; i < (by == month ? 12 : 24); ++i) names << (by == month ? QString::number(i + 1) : QString::asprintf("%02d", i));
    return names;
}

rt::decimal time_points::total(measure what, kind of) const
{
    // Each invoice is in exactly one month, so the months add up to the whole; the 12 unused
    // places stay zero.
    const auto &months = figures_[what][of][month];
    return std::accumulate(months.begin(), months.end(), rt::decimal());
}

// Counts are tested, not amounts, because positive and negative amounts can cancel out.
bool time_points::is_empty() const { return (total(count, positive) + total(count, negative) + total(count, voided)).is_zero(); }
