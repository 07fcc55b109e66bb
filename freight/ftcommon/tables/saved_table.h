#pragma once

#include "structures.h"

#include <QStringList>

/// One of the two tables behind the saved lists, that of parties or that of names: the columns that matter to each change,
/// and how it reaches the table and the cached rows.
struct saved_table
{
    QString table_name;
    QStringList columns;         ///< all of them
    QStringList identity;        ///< find a row in the table
    QStringList found_by_use;    ///< find the entry that an invoice has used
    QStringList found_by_change; ///< find the entry that is being edited
    QStringList set_by_use;
    QStringList set_by_change;
    QString order_column; ///< the store's sort column, which no two rows share
    QString name_column;  ///< the column that the initials are of

    static const saved_table &parties();
    static const saved_table &names();

    /// By codes, or in Chinese order for names.
    static rt::text_order order_of(const QString &column);

    str_xmlb entry_in(const rt::store &rows, long row) const;
    void put(rt::store &rows, long row, const str_xmlb &entry) const;

    bool record_use(rt::store &rows, str_xmlb entry) const;
    bool write_use(rt::store &rows, const str_xmlb &entry, long row) const;
    bool add(rt::store &rows, const str_xmlb &entry) const;
    bool change(rt::store &rows, str_xmlb before, str_xmlb after) const;
    bool remove_marked(rt::store &rows) const;

private:
    bool update_both(rt::store &rows, long row, const QStringList &set, const str_xmlb &entry) const;
    bool update_table(const QStringList &set, const str_xmlb &to, const str_xmlb &which) const;
    void insert_into(rt::store &rows, const str_xmlb &entry) const;
};
