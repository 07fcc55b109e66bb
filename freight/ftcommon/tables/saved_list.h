#pragma once

#include "ftcommon/tables/saved_table.h"

#include <span>

/// One of the saved lists, say of consignees or of fee items, and what its windows call it. Three others serve it:
/// - `gstr_datastore` holds its rows for the whole run, and all windows share them;
/// - `saved_table` keeps them in the database, one for all lists of parties and one for all lists of names;
/// - `nvo_datastore` reads and changes both together.
struct saved_list
{
    const saved_table &table;
    QString code; ///< `nsrlx` or `xmlx`
    rt::store &rows;
    long &state;
    int limit; ///< of a name, in bytes of GBK
    QString title;
    QString label; ///< of the name
    QString form_title = title, form_label = label;

    /// None for an unknown code.
    static const saved_list *of(const saved_table &table, const QString &code);
    static const saved_list &parties(const QString &code) { return *of(saved_table::parties(), code); }
    static const saved_list &names(const QString &code) { return *of(saved_table::names(), code); }

    /// Makes the issuing unit's list loaded and whole. False when it could not be read, of which the operator has been told.
    bool load() const;
    /// Reads all that are loaded again, whole, if another program has written since. When that fails they stay as they are, the
    /// operator is told once, and the next call tries again.
    static void follow_other_programs();
    /// Shows the rows whose column contains the text; "" shows all.
    void narrow(const QString &column, const QString &text) const;
    /// These two return false when the database refused; then nothing has changed.
    bool save(const str_xmlb &before, const str_xmlb &after) const;
    bool delete_ticked() const;

private:
    static std::span<const saved_list> all();
    bool holds_parties() const { return &table == &saved_table::parties(); }
};
