#pragma once

#include "ftcommon/invoice/device_invoice.h"

#include <functional>

/// Writes the invoices into an XML file that the operator names, and says `done` when it stands, else what went wrong.
/// `fill` runs once the name is known; false: the stores could not be filled.
void save_as_xml(const invoice_stores &invoices, const QString &done, const std::function<bool()> &fill = {});
