#pragma once

#include "ftbatch/batch_run.h"
#include "ftbatch/w_plkj_czjg.h"

/// Where a list's invoices come from, and what differs with it.
struct batch_source
{
    QString s_kjlx; ///< as the editor knows it
    invoice_rules rules;
    result_layout results;
    /// Writes into a result row which invoice it is about.
    void (*identify)(rt::store &results, long row, const invoice_number &listed, const rt::store &main);
};

/// What the windows that issue many invoices do with the rows of their list.
class batch_issuing
{
public:
    batch_issuing(rt::window &window, rt::store &list, batch_source source);

    /// Warns of few blank invoices and reads the tax rates; false when these cannot be read, of which the operator has been told.
    static bool prepare();
    /// Opens the editor on a row's invoice.
    void edit(long row);
    /// Asks, issues the rows' invoices, and shows what became of each.
    void issue(const std::vector<long> &rows);

    invoice_batch batch;

private:
    struct run_summary
    {
        long issued = 0;
        QString loss {}; ///< what the operator has to know of an invoice that the database lacks
    };
    run_summary run(const std::vector<long> &rows, rt::store &ids_result) const;

    rt::window &window_;
    rt::store &list_;
    const batch_source source_;
};
