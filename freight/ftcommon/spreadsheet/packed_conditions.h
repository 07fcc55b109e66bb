#pragma once

#include "ftcommon/helpers/shown_condition.h"

/// A query's conditions as the one text that the exporter takes: the last condition first, of each its label and its
/// text, and before each of these its length in bytes of GBK, filled up with blanks to four places.
QString pack_conditions(const shown_conditions &conditions);

/// Labels and texts in the order in which they stand packed.
shown_conditions unpack_conditions(QString packed);
