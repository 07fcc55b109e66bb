#pragma once

#include "structures.h"

#include <QStringList>

/// How one kind of saved entries is kept: its table, and the columns that matter to each change.
struct saved_list
{
    QString table;
    QStringList columns;         ///< all of them
    QStringList identity;        ///< find a row in the table
    QStringList found_by_use;    ///< find the entry that an invoice has used
    QStringList found_by_change; ///< find the entry that is being edited
    QStringList set_by_use;
    QStringList set_by_change;
    QString order; ///< the store's sort column, which no two rows share
    QString name;  ///< the column that the initials are of

    static const saved_list &parties();
    static const saved_list &names();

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
    bool update_table(const QStringList &set, const str_xmlb &to, const str_xmlb &which) const;
    void insert_into(rt::store &rows, const str_xmlb &entry) const;
};
