#pragma once

#include "ftcommon/invoice/device_invoice.h"
#include "ftcommon/invoice/invoice_tables.h"

/// Stores for one invoice that no window shows.
struct invoice_in_hand
{
    rt::store main {invoice_table()}, fee_items {fee_item_table()}, second_items {second_item_table()};
    const invoice_stores stores {main, fee_items, second_items};
};
