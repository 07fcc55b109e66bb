#pragma once

#include "runtime/rows/row_buffer_p.h"

#include <unordered_set>

namespace rt {

/// What a store keeps for itself beside the rows, which it may share.
struct store::state
{
    explicit state(store &owner);

    store &owner;
    rt::definition layout;
    QString name;
    std::shared_ptr<row_buffer> buffer;
    long current = 0;
    std::unordered_set<const stored_row *> highlighted;
    std::unique_ptr<event_source> own_source; ///< of a store that is no control
    std::unique_ptr<event<>> retrievestart;
    std::shared_ptr<const struct declared_table> declared; ///< as the table was when rows were last written

    void show_new_rows(); ///< empty ones of its own
    void leave();         ///< the rows shown so far; those who share rows of this store lose them
    void dismiss_views(); ///< all but the owner
    void tell(change what, long row);
    /// Changes the rows; each view's current row stays the one that it was, as far as it is still shown.
    void alter(change what, long row, const std::function<void(row_buffer &)> &apply);
    void forget_rows(); ///< without telling the views
    bool write_rows();  ///< into the table, without a commit
};

} // namespace rt
