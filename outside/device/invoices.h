#pragma once

#include "outside/device/disk_file.h"

namespace device {

// The rules by which the tax-control disk issues, voids and gives back invoices.

/// Signing days for a report closes them and all before, and so does the office's receipt; `tax_office::receive` builds on that.
void close_days(disk_file &disk, const QString &last);
/// A day that is closed or lies before the period: no invoice is issued or voided in it any more, and no clock goes back to it.
bool is_closed(const row &own, const QString &day);

/// A detail string has the form that the disk can read.
bool is_detail_string(const QByteArray &detail);
/// `kind` 0 positive, 1 negative. The reply is the tax-control code, the invoice code and the number.
outcome issue(disk_file &disk, int kind, int deduction, const QByteArray &detail);
/// The first 144 digits that seal a detail string with the taxpayer's secret.
QByteArray tax_control_code(const QByteArray &detail, const QByteArray &secret);

bool is_void_request(const QByteArray &request);
outcome void_invoice(disk_file &disk, const QByteArray &request);

/// Which invoices are read back: a range of numbers or of days.
struct read_condition
{
    int mode = -1; ///< 0 numbers, 1 days; -1 when the condition has neither form
    QString code;
    QString from, to;
};
read_condition read_condition_of(int mode, const QByteArray &condition);
outcome read_invoices(disk_file &disk, const read_condition &which);
outcome length_of_invoices(disk_file &disk, const read_condition &which);
outcome latest_invoice(disk_file &disk);

} // namespace device
