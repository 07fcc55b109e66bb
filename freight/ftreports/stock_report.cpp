#include "ftreports/stock_report.h"

#include "ftcommon/invoice/device_invoice.h"
#include "ftcommon/invoice/invoice_states.h"
#include "globals.h"

#include <ranges>

namespace {

stock_block opening_stock(const stock_month &month)
{
    range_list held = month.bqkj.ranges;
    held.insert(held.end(), month.qmkc.ranges.begin(), month.qmkc.ranges.end());
    return {month.bqkj.count + month.qmkc.count - month.bqlg.count, wf_tj_minus(held, month.bqlg.ranges)};
}

} // namespace

void stock_block::add(const number_range &range)
{
    count += range.count();
    ranges.push_back(range);
}

stock_months wf_calculate_month(const QDate &as_date)
{
    stock_months months;
    QDate last_day = as_date;
    for (stock_month &month : months | std::views::reverse) {
        month = {last_day.addDays(1 - last_day.day()), last_day};
        last_day = month.first_day.addDays(-1);
    }
    return months;
}

bool count_invoices(QStringView reply, stock_month &month)
{
    bool all_whole = true;
    for (const detail_record &record : detail_records(reply)) {
        bool is_number = false;
        const qint64 number = record.is_whole ? record.number().toLongLong(&is_number) : 0;
        if (!is_number || record.number().size() != gi_len_jdhm) {
            all_whole = false;
            continue;
        }
        const number_range invoice {record.code().toString(), number, number};
        month.bqkj.add(invoice);
        if (is_voided(record.state)) month.bqzfys.add(invoice);
    }
    return all_whole;
}

void count_stock(const std::vector<invoice_section> &sections, stock_months &months)
{
    for (const invoice_section &section : sections) {
        const qint64 first = section.first.toLongLong(), last = first + section.count - 1;
        if (section.left > 0) months.back().qmkc.add({section.code, last - section.left + 1, last});
        const QDate bought = QDate::fromString(section.bought, "yyyyMMdd");
        for (stock_month &month : months)
            if (bought.addDays(1 - bought.day()) == month.first_day) month.bqlg.add({section.code, first, last});
    }

    stock_block closing = months.back().qmkc;
    for (stock_month &month : months | std::views::reverse) {
        month.qmkc = closing;
        closing = month.qckc = opening_stock(month);
    }
}
