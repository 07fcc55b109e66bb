#pragma once

#include "ftcommon/invoice/nvo_fpmx2skpxx.h"

/// Why the disk's own day allows no more issuing or voiding, in the operator's words; "" while it does.
QString check_deadline();
QString check_deadline(const QDateTime &today, const monitoring_data &allowed); ///< with what has been read already
/// Tells the operator itself, for a window that opens: the disk's clock, the start of use, the deadline.
bool may_begin_issuing();
