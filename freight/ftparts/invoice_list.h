#pragma once

#include "ftparts/list_printing.h"
#include "runtime/rows/definition.h"

class uo_datawindow;

/// Invoices, one a line in the colour of its kind, over all columns of `t09fpmx`.
struct invoice_list
{
    /// A column of the voiding that is shown too.
    enum class extra { none, void_date, voider };

    QString where {}; ///< "": the rows are put in by code
    std::vector<rt::argument> arguments {};
    QString order = "kprq, jddm, jdhm";
    bool with_ticks = false;  ///< `xzbz` stands behind the row's number, for a `ticked_list`
    extra with = extra::none; ///< such lists hold voided invoices only, and need no colours

    rt::definition on_screen() const;
    static std::vector<rt::list_column> shown_columns(); ///< from the row's number on
    /// The same rows as they are printed: number, date, code, invoice number, recipient, total and kind.
    static rt::definition on_paper(const list_heading &heading);
};

/// A click highlights an invoice of the list, a double click shows it and offers to print it.
void show_clicked_invoices(uo_datawindow &list);

/// Columns that many lists have.
rt::list_column row_number_column(int width);
rt::list_column centred_column(const QString &caption, const QString &column, int width, const QString &format = {});
rt::list_column number_column(const QString &caption, const QString &column, int width, const QString &format = "###,##0.00");
