#pragma once

#include "ftcommon/invoice/device_invoice.h"
#include "ftcommon/invoice/invoice_number.h"
#include "ftcommon/invoice/invoice_tables.h"

#include <QHash>

/// The invoices behind a list's rows, by the code and number that they are listed under. Imported and edited ones are kept
/// here; any other is the one that the tables hold. They have no second item list.
class invoice_batch
{
public:
    void clear();
    /// Replaces the one with that code and number.
    void keep(const invoice_stores &invoice);
    /// Makes the stores hold a copy, or nothing when there is no such invoice; false when the tables cannot be read.
    bool fetch(const invoice_number &listed, const invoice_stores &into) const;
    /// Makes a list show the invoices of a batch that was just filled, in their order.
    void list_in(rt::store &list) const;

private:
    struct rows_of_invoice
    {
        long main, first_fee, last_fee;
    };

    rt::store ids_save_main {invoice_table()};
    rt::store ids_save_qtxm1 {fee_item_table()};
    QHash<std::pair<QString, QString>, rows_of_invoice> kept_; ///< replaced rows stay in the stores until `clear`
};
