#pragma once

#include "ftcommon/helpers/shown_condition.h"
#include "runtime/rows/store.h"

/// What the print button of a list does: asks, prints the rows in a print layout with the same columns, and tells how it went.
/// The layout's `t_title` takes the title, and "t_" + a condition's name its text.
void print_list(const rt::store &rows, rt::store &dw_print, const QString &title, const shown_conditions &conditions);
