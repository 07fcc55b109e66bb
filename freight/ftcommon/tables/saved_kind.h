#pragma once

#include "ftcommon/tables/saved_table.h"

/// One of the saved lists, of parties or of names: its cached rows, and what its windows call it.
struct saved_kind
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
    static const saved_kind *of(const saved_table &table, const QString &code);
    static const saved_kind &parties(const QString &code) { return *of(saved_table::parties(), code); }
    static const saved_kind &names(const QString &code) { return *of(saved_table::names(), code); }

    /// Makes the issuing unit's list loaded and whole. False when it could not be read, of which the operator has been told.
    bool load() const;
    /// Shows the rows whose column contains the text; "" shows all.
    void narrow(const QString &column, const QString &text) const;
    /// These two return false when the database refused; then nothing has changed.
    bool save(const str_xmlb &before, const str_xmlb &after) const;
    bool delete_ticked() const;

private:
    bool holds_parties() const { return &table == &saved_table::parties(); }
};
