#pragma once

#include "outside/device/disk_file.h"

namespace device {

// What the disks answer about themselves, position by position.

/// Blocks 1 to 4 of the tax-control disk, block 17 of the transfer disk.
outcome management_data(disk_file &disk, int tag);
QByteArray status_word(disk_file &disk, bool has_kind_selected);

/// Half the digits of invoice code and number, original code and number at 15, 23, 31 and 39.
inline constexpr char invoice_template[] = "0000000900000005000000040000000500000004";

/// The tax office's code in 12 characters: a digit n, n zeros, the code.
QByteArray padded_office_code(const QString &code);

struct blank_invoice
{
    QByteArray code, number;
};
std::optional<blank_invoice> next_blank(disk_file &disk);
outcome held_sections(disk_file &disk);

struct section_range
{
    QString code;
    qint64 first = 0, count = 0;
};
/// The sections that such a reply lists.
QList<section_range> sections_in(const QByteArray &reply);

/// "00" positive, "01" negative, "02" to "04" voided, "10" blank, "11" not on this disk, "12" details removed.
QByteArray invoice_status(disk_file &disk, const QByteArray &code, const QByteArray &number);

struct period_sums
{
    qint64 positive = 0, negative = 0; ///< total before tax, hundredths
    int positives = 0, negatives = 0, voided = 0;
};
period_sums sums_of(disk_file &disk, const QString &from, const QString &to);
QByteArray sums_reply(const period_sums &sums);
/// The current period lasts until new monitoring data come.
inline constexpr char end_of_time[] = "99999999";

} // namespace device
