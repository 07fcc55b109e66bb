#pragma once

#include "ftcommon/issuing/invoice_voiding.h"

/// The list of such a window: the rows of `void_results`.
rt::definition void_result_list();

/// What became of each number of a voiding run.
class void_results
{
public:
    /// `list_window`: the class of the window that lists them.
    explicit void_results(const QString &list_window);

    void add(const QString &code, const QString &number, const void_outcome &outcome);
    bool is_empty() const { return ids_result.row_count() == 0; }
    /// Tells how many numbers were voided; when one was not, opens the list of all.
    void show();

private:
    const QString list_window_;
    rt::store ids_result;
    bool went_well_ = true;
};
