#pragma once

#include <QDate>

/// Puts the report of these days onto the transfer disk, in place of an earlier one: signature, invoices and invoice
/// sections. The operator is told of a failure.
bool report_to_transfer_disk(const QDate &first, const QDate &last);
