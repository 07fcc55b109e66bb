#pragma once

#include "runtime/controls/controls.h"
#include "runtime/grid/grid.h"

/// The ticks of a list's column `xzbz`, and the button that sets or clears them all. Its caption follows the ticks;
/// what else does is the window's business.
class ticked_list
{
public:
    /// `follow` is told how many rows are ticked, whenever the operator or `tick_all` has changed that.
    ticked_list(rt::grid &list, rt::command_button &select, std::function<void(long ticked)> follow);

    std::vector<long> rows() const;                 ///< the ticked ones, from the top
    QStringList texts(const QString &column) const; ///< of the same rows
    void tick_all(bool on);
    /// Brings caption and window in step with rows that code has read, added or deleted.
    void count_again() { show_count(long(rows().size())); }

private:
    void ticked_by_hand(long row, bool on);
    void show_count(long ticked);

    rt::grid &list_;
    rt::command_button &select_;
    std::function<void(long)> follow_;
};

/// Asks whether these are to go: names the one, or tells how many they are. `what` is what they are: "记录".
bool confirms_deletion(const QStringList &names, const QString &what);
/// The same for the ticked rows, which are named by that column; tells when none is ticked.
bool confirms_deletion(const ticked_list &ticks, const QString &what, const QString &name_column);
