#pragma once

#include "ftcommon/invoice/nvo_fpmx2skpxx.h"
#include "ftcommon/issuing/invoice_in_hand.h"

/// One invoice as the tax-control disk holds it, whatever the database says.
struct invoice_on_disk : invoice_in_hand
{
    /// Whether the stores hold it now. `ab_tip`: tell what the disk has to say when they don't.
    bool read(const QString &code, const QString &number, bool ab_tip, QString &as_returninfo)
    {
        return nvo_fpmx2skpxx().of_read_fpmx_code(true, code, number, number, stores, ab_tip, as_returninfo) && main.row_count() > 0;
    }
};
