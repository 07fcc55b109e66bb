#pragma once

#include "runtime/rows/definition.h"

/// Invoices in groups, one a line: their count `fpsl` and the sums `hjje`, `se` and `jshj`, above a line of totals.
/// The database does the counting.
struct grouped_sums
{
    struct key
    {
        QString caption, column;
        QString source; ///< over the columns of `t09fpmx`
    };

    std::vector<key> keys; ///< one, or a party's name and number; the groups are ordered by the last one first
    QString where;
    std::vector<rt::argument> arguments;

    rt::definition on_screen() const; ///< `list_heading::over` makes the print layout of it
};
