#pragma once

#include "runtime/rows/store.h"

/// What an invoice is known by, on the disk and in the database.
struct invoice_number
{
    QString code, number;
};

/// That of the invoice in a row of the invoice table.
inline invoice_number number_in(const rt::store &invoices, long row) { return {invoices.text(row, "jddm"), invoices.text(row, "jdhm")}; }
