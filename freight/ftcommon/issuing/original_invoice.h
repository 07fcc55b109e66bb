#pragma once

#include "ftcommon/invoice/device_invoice.h"

/// Makes the stores hold the negative invoice that reverses an original in full, as the disk holds that, under the disk's
/// next number. When it fails they stay as they are; `ab_tip` tells the operator why.
bool start_reversal(const invoice_stores &invoice, const QString &original_code, const QString &original_number, bool ab_tip,
                    QString &as_returninfo);
