#pragma once

#include "ftcommon/tables/saved_list.h"
#include "ftcontrols/w_ancestor.h"

/// What the windows over a saved list and the forms for its entries have in common: they are opened with the list's code
/// and the digit of a mode, need the disk and the list's rows, and leave `xgbz` and `xzjg` in `gstr_datastore` as they close.
/// Any other parameter leaves them idle.
class w_saved_entries : public w_ancestor
{
protected:
    w_saved_entries(const QString &class_name, const QString &title, rt::extent inside, const saved_table &table);

    QString given(); ///< the parameter
    bool read_list_and_mode();
    /// Reads the disk's day and makes the list whole. Else the operator has been told, and the window is closed.
    bool load_or_close();

    const saved_table &table;
    const saved_list *list = nullptr;
    QString is_czlx; ///< the mode, "1" or "2"
    QDateTime idt_skpdate;
    bool ib_open = false;    ///< the rows are loaded
    bool ib_modify = false;  ///< they may have been changed
    bool has_picked = false; ///< one of them, for the opener
};
