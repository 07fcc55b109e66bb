#pragma once

#include <QString>

#include <vector>

/// One condition of a query as it stands above the rows, on paper and in a spreadsheet.
struct shown_condition
{
    QString name;  ///< of its column in the form: "kprq_qs"
    QString label; ///< "开票起始日期："
    QString text;  ///< "#2013-05-01#"
};
using shown_conditions = std::vector<shown_condition>;
