#pragma once

#include "ftparts/query_conditions.h"

struct restore_outcome
{
    bool failed = false;        ///< the disk was not there, or the database refused; nothing has changed
    QStringList unread_days {}; ///< that the disk did not give completely; what it gave is restored
};

/// Makes the invoice tables hold what the tax-control disk holds of the invoices that meet the conditions, all or none of
/// them. Other invoices stay as they are. `restored` then lists them as they are stored, in the disk's order.
restore_outcome restore_invoices(const query_conditions &conditions, rt::store &restored);
