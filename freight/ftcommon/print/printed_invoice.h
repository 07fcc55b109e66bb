#pragma once

#include "runtime/rows/definition.h"

/// The printed invoice. All print grids are made from it; `nvo_fpmx2print` fills them.

/// Pre-printed stock carries the form already; plain paper gets it with the values.
enum class invoice_paper { pre_printed, plain };
rt::definition printed_invoice(invoice_paper paper);

/// The same lower down the page, below a strip for code and number.
rt::definition lowered(rt::definition invoice);

/// With more room for the digits of the date.
rt::definition with_wide_date(rt::definition invoice);

/// With the issue date as one value, and no "%" of its own behind the tax rate.
rt::definition with_whole_date(rt::definition invoice, rt::place date);

struct placed_object
{
    const char *name;
    rt::place at;
};
rt::definition with_places(rt::definition invoice, const std::vector<placed_object> &places);
