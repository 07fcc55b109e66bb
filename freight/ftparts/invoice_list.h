#pragma once

#include "runtime/rows/definition.h"

/// Invoices, one a line in the colour of its kind, over all columns of `t09fpmx`.
struct invoice_list
{
    QString where {}; ///< "": the rows are put in by code
    std::vector<rt::argument> arguments {};
    QString order = "kprq, jddm, jdhm";
    bool with_ticks = false; ///< `xzbz` stands behind the row's number, for a `ticked_list`

    rt::definition on_screen() const;
};
