#pragma once

#include "ftcommon/disk/invoice_sections.h"
#include "ftreports/number_ranges.h"

#include <QDate>

#include <array>

/// Invoices that the report counts together.
struct stock_block
{
    qint64 count = 0;
    range_list ranges {};

    void add(const number_range &range);
};

/// What became of the disk's invoice numbers in one month: opening + received - issued = closing.
struct stock_month
{
    QDate first_day, last_day;
    stock_block qckc {};    ///< opening stock
    stock_block bqlg {};    ///< received
    stock_block bqkj {};    ///< issued, the voided ones among them
    stock_block bqjhwkj {}; ///< returned unissued, of which the disk knows nothing
    stock_block bqzfys {};  ///< voided
    stock_block qmkc {};    ///< closing stock
};
using stock_months = std::array<stock_month, 3>; ///< the oldest first

/// The month of that day, up to it, and the two before; nothing is counted yet.
stock_months wf_calculate_month(const QDate &as_date);

/// Counts the records of the disk's detail reply as issued and voided; false when one is damaged, which counts nothing.
bool count_invoices(QStringView reply, stock_month &month);

/// Once the invoices are counted: what was received, and from what is left today back to each month's stock.
void count_stock(const std::vector<invoice_section> &sections, stock_months &months);
