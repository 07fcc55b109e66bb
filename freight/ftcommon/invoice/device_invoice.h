#pragma once

#include "runtime/rows/store.h"

#include <QString>

/// The stores that hold invoices: their main rows, all their fee items, all rows of their second item list.
struct invoice_stores
{
    rt::store &main;
    rt::store &fee_items;
    rt::store &second_items;
};

/// The text that the tax-control disk takes for an invoice: the main store's current row and all item rows.
/// Amounts go as magnitudes; the disk learns apart from it whether the invoice is negative.
QString device_string(const invoice_stores &invoice);

/// The text that voids an invoice number; `total` is the invoice's total before tax.
QString void_string(const QDate &day, const rt::decimal &total, const QString &voider, const QString &code, const QString &number);

inline constexpr int detail_head = 14; ///< characters before each invoice in the disk's detail reply

/// One invoice of that reply: the head, the string that was issued, its tax-control code.
struct detail_record
{
    QStringView state; ///< "00" positive, "01" negative, voided: "02" blank, "03" positive, "04" negative
    QStringView body;
    bool is_whole = false; ///< as long as its head says

    QStringView code() const;
    QStringView number() const;
};

/// Cuts a reply into its records. One that is not whole is the last: nothing after it can be told apart.
std::vector<detail_record> detail_records(QStringView reply);

/// Appends the reply's invoices to the stores; false when a record is damaged, which appends nothing.
bool append_invoices(QStringView reply, const invoice_stores &invoices);
