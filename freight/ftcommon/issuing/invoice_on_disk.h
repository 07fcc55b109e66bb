#pragma once

#include "ftcommon/issuing/invoice_in_hand.h"

/// One invoice as the tax-control disk holds it, whatever the database says.
struct invoice_on_disk : invoice_in_hand
{
    /// Whether the stores hold it now. Else `as_returninfo` says why they don't, and with `ab_tip` the operator has been told.
    bool read(const QString &code, const QString &number, bool ab_tip, QString &as_returninfo);
};
