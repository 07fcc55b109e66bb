#pragma once

#include "outside/device/disk_file.h"
#include "outside/device/sealed_text.h"

namespace device {

// What the transfer disk carries: reports to the tax office and its replies.

enum record_area { declare_records = 0, section_records = 1 };

/// A record begins with disk number, invoice kind and serial, 22 characters.
bool is_transfer_record(const QByteArray &record);
/// A declare record with the serial 0 begins a new report.
outcome write_record(disk_file &disk, record_area area, const QByteArray &record);
outcome read_declare_records(disk_file &disk, const QString &tax_control_disk);
/// The office's text of this kind for one tax-control disk.
outcome read_reply(disk_file &disk, const QString &tax_control_disk, int invoice_kind, text_kind kind);
/// The transfer disk's time, sealed for the tax-control disks of its taxpayer.
outcome sealed_clock(disk_file &disk);

} // namespace device
