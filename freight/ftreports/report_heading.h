#pragma once

#include "ftparts/list_printing.h"

/// What stands above the monthly list and the stock report: month and date, the issuing unit and its tax office.
struct report_heading
{
    QString title;
    int width;
    int name_columns; ///< of a line of the two names
    QString month_format, date_format;
    QString document; ///< what the boxes call it

    list_heading layout() const;
    /// What the print button does.
    void print(const rt::store &rows, rt::store &dw_print, const QDate &month, const QDateTime &made) const;
};
