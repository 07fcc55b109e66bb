#pragma once

#include "ftreports/report_heading.h"
#include "ftreports/stock_report.h"

/// The stock report as rows of `d_qdgl_fplycybb` and `d_qdgl_fplycybb_dyyl`: a pair of columns for each block.

const report_heading &stock_heading();

/// Row n takes each block's n-th range, a last row the totals; a month without any range gives no rows.
void wf_tj_write(const stock_month &month, rt::store &dw_win);
