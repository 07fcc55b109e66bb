#pragma once

#include "ftcommon/invoice/nvo_fpmx2skpxx.h"

#include <optional>

/// Why the disk's own day allows no more issuing or voiding, in the operator's words; "" while it does.
QString past_deadline();
QString past_deadline(const QDateTime &today, const monitoring_data &allowed); ///< with what has been read already

// --- For windows: these tell the operator why they fail

std::optional<QDateTime> read_disk_time();
std::optional<QDateTime> read_time_in_use(); ///< none also before the start of use
bool may_begin_issuing();                    ///< from the start of use until the deadline
