#pragma once

#include "outside/workbook/workbook.h"
#include "runtime/rows/store.h"

/// How a list stands in a sheet, from the top: title, conditions, headings, rows, sums. The columns are those that the
/// operator sees, in the order of the definition.

/// Lays out a workbook that holds what the store has saved: a line of column names, then all cells of its rows.
void lay_out_saved_rows(workbook &book, const rt::store &rows, const QString &title, const QString &packed_conditions);

/// Fills an empty workbook with the cells' texts as the list shows them.
void lay_out_cell_by_cell(workbook &book, const rt::store &rows, const QString &title);
