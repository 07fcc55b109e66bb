#pragma once

#include "outside/device/disk_file.h"

namespace device {

// What the tax-control disk writes for the tax office and takes from it.

/// Signs the invoices of these days for a report, which closes the days.
outcome report_signature(disk_file &disk, const QString &from, const QString &to);
outcome monitoring_state(disk_file &disk, int application, int invoice_kind);

/// Each takes one sealed text, wholly or not at all.
outcome take_receipt(disk_file &disk, const QByteArray &text);
outcome take_monitoring_data(disk_file &disk, const QByteArray &text);
outcome take_sections(disk_file &disk, const QByteArray &text);
outcome take_clock(disk_file &disk, const QByteArray &text);

/// The values of the monitoring data, named as in the disk's row and in the text.
// clang-format off
inline constexpr const char *monitoring_values[] = {"deadline",    "single_limit", "positive_limit", "negative_limit",
                                                    "period_from", "period_to",    "red_days",       "flags"};
// clang-format on

} // namespace device
