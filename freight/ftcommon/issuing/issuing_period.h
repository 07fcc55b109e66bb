#pragma once

#include <QString>

/// Why the disk's own day allows no more issuing or voiding, in the operator's words; "" while it does.
QString check_deadline();
/// Tells the operator itself, for a window that opens: the disk's clock, the start of use, the deadline.
bool may_begin_issuing();
