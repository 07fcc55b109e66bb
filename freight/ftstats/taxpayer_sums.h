#pragma once

#include "ftparts/query_conditions.h"

/// What one taxpayer has received and sent. The conditions are those of `condition_form::taxpayer`; each function is false
/// when the database refused, and leaves no row then.

struct taxpayer
{
    QString number, name;
};

/// The consignees and consignors of the invoices that meet the conditions, each once, into `d_fptj_nsrsbh_nsrdm`.
bool find_taxpayers(const query_conditions &conditions, rt::store &candidates);

/// Three rows of `d_fptj_nsrsbh`: as consignee, as consignor, as either. None when no invoice names the taxpayer.
bool sum_by_role(const query_conditions &conditions, const taxpayer &chosen, rt::store &sums);
