/*
 * Carries changes of saved parties and names to their database table and then to the cached rows,
 * with one set of methods for both tables. The two static descriptions name the columns that
 * identify, find and change an entry, and the SQL is put together from those lists. A change runs
 * its statement first and touches the rows only when that succeeded, so a refusal leaves them as
 * they were. New and edited entries go in at their sorted place.
 */
#include "ftcommon/tables/saved_table.h"

#include "ftcommon/helpers/nvo_common.h"
#include "runtime/core/text.h"
#include "runtime/database/transaction.h"
#include "runtime/windows/dialogs.h"

#include <algorithm>

using rt::sqlca;

namespace {

// Gives the value to bind or store for a column name. A name not listed falls through to `xzbz`,
// so a new column needs its own line here.
rt::value field(const str_xmlb &entry, const QString &column)
{
    if (column == "kpfsbh") return rt::as_key(entry.kpfsbh);
    if (column == "bm") return rt::as_key(entry.bm);
    if (column == "nsrlx") return entry.nsrlx;
    if (column == "pyjm") return entry.pyjm;
    if (column == "nsrmc") return rt::as_key(entry.nsrmc);
    if (column == "nsrsbh") return entry.nsrsbh;
    if (column == "xmlx") return entry.xmlx;
    if (column == "xmmc") return rt::as_key(entry.xmmc);
    if (column == "syrq") return entry.syrq;
    if (column == "sycs") return rt::decimal(entry.sycs);
    return entry.xzbz;
}

std::vector<rt::value> fields(const str_xmlb &entry, const QStringList &columns)
{
    std::vector<rt::value> values;
    for (const QString &column : columns) values.push_back(field(entry, column));
    return values;
}

// Puts the ending after each column and the link between them: `xmlx` and `xmmc` with " = ?" and "
// AND " give "xmlx = ? AND xmmc = ?".
QString each(const QStringList &columns, const QString &ending, const QString &between) { return columns.join(ending + between) + ending; }

/// The row whose columns equal the entry's, as the table's key compares them.
long find(const rt::store &rows, const str_xmlb &entry, const QStringList &columns)
{
    const std::vector<rt::value> wanted = fields(entry, columns);
    return rows.find(1, rows.row_count(), [&](const rt::row &row) {
        for (std::size_t i = 0; i < wanted.size(); ++i) {
            const auto held = row.text(columns[qsizetype(i)]);
            // A null in the row matches nothing, not even an empty value in the entry.
            if (held.is_null() || !rt::same_text(held, wanted[i].text())) return false;
        }
        return true;
    });
}

bool is_marked(const rt::row &row) { return row.text("xzbz") == "1"; }

/// A transaction of its own, unless the caller has begun one.
bool store(const std::function<bool()> &write) { return sqlca.in_transaction() ? write() : sqlca.finish(write()); }

} // namespace

const saved_table &saved_table::parties()
{
    // `bm` is part of the identity but not of `found_by_use`, so a use finds its row by name and
    // number and must take the code from there.
    static const saved_table parties {
        .table_name = "t09qtnsrsbh",
        .columns = {"kpfsbh", "bm", "nsrlx", "pyjm", "nsrmc", "nsrsbh", "syrq", "sycs", "xzbz"},
        .identity = {"kpfsbh", "bm", "nsrlx", "nsrmc"},
        .found_by_use = {"nsrmc", "nsrsbh"},
        .found_by_change = {"bm"},
        .set_by_use = {"pyjm", "nsrsbh", "syrq", "sycs"},
        .set_by_change = {"bm", "pyjm", "nsrmc", "nsrsbh", "xzbz"},
        .order_column = "bm",
        .name_column = "nsrmc",
    };
    return parties;
}

const saved_table &saved_table::names()
{
    static const saved_table names {
        .table_name = "t09qtxmlb",
        .columns = {"kpfsbh", "xmlx", "xmmc", "pyjm", "syrq", "sycs", "xzbz"},
        .identity = {"kpfsbh", "xmlx", "xmmc"},
        .found_by_use = {"xmmc"},
        .found_by_change = {"xmmc"},
        .set_by_use = {"pyjm", "syrq", "sycs"},
        .set_by_change = {"xmmc", "pyjm", "xzbz"},
        .order_column = "xmmc",
        .name_column = "xmmc",
    };
    return names;
}

rt::text_order saved_table::order_of(const QString &column) { return column == "xmmc" ? rt::text_order::chinese : rt::text_order::codes; }

str_xmlb saved_table::entry_in(const rt::store &rows, long row) const
{
    // Only columns that this table has are asked for; the fields of the other table stay empty.
    // `syrq` and `sycs` are in both tables and need no such test.
    const auto text = [&](const char *column) { return columns.contains(column) ? QString(rows.text(row, column)) : QString(); };
    return {.kpfsbh = text("kpfsbh"),
            .bm = text("bm"),
            .nsrlx = text("nsrlx"),
            .pyjm = text("pyjm"),
            .nsrmc = text("nsrmc"),
            .nsrsbh = text("nsrsbh"),
            .xmlx = text("xmlx"),
            .xmmc = text("xmmc"),
            .syrq = rows.datetime(row, "syrq").value_or({}),
            .sycs = long(rows.number(row, "sycs").value_or(0)),
            .xzbz = text("xzbz")};
}

void saved_table::put(rt::store &rows, long row, const str_xmlb &entry) const
{
    for (const QString &column : columns) rows.set(row, column, field(entry, column));
}

bool saved_table::record_use(rt::store &rows, str_xmlb entry) const
{
    entry.nsrmc = rt::trim(entry.nsrmc);
    entry.nsrsbh = rt::trim(entry.nsrsbh);
    entry.xmmc = rt::trim(entry.xmmc);
    for (const QString &column : found_by_use)
        if (rt::is_blank(field(entry, column).text())) return true;

    if (const long row = find(rows, entry, found_by_use)) {
        // The UPDATE finds its row by `identity`, which for parties includes the code; the cached
        // row supplies it.
        if (columns.contains("bm")) entry.bm = rows.text(row, "bm");
        // A null or negative count is taken as 0, so it becomes 1, while 4 becomes 5.
        entry.sycs = long(std::max<qint64>(0, rows.number(row, "sycs").value_or(0))) + 1;
        return update_both(rows, row, {"syrq", "sycs"}, entry);
    }
    entry.pyjm = nvo_common::of_get_initialspell(field(entry, name_column).text());
    entry.sycs = 1;
    entry.xzbz = "0";
    return add(rows, entry);
}

bool saved_table::write_use(rt::store &rows, const str_xmlb &entry, long row) const { return update_both(rows, row, set_by_use, entry); }

/// The cached row then shows what the table holds, which a colleague may have corrected since it was read.
bool saved_table::update_both(rt::store &rows, long row, const QStringList &set, const str_xmlb &entry) const
{
    const rt::wait_pointer waiting;
    // The entry serves twice, for the new values and for the key, so its identity columns must
    // already equal those in the table.
    if (!store([&] { return update_table(set, entry, entry); })) return false;
    const QString query = "SELECT " + set_by_use.join(", ") + " FROM " + table_name + " WHERE " + each(identity, " = ?", " AND ");
    rt::cursor stored = sqlca.open(query, fields(entry, identity));
    // The columns arrive in the order of `set_by_use`, which is why one index serves both sides.
    // More is read back than `record_use` writes: initials, for example, come from the table and
    // not from the entry.
    if (stored.fetch())
        for (int i = 0; i < set_by_use.size(); ++i) rows.set(row, set_by_use[i], stored.column(i));
    rows.accept_as_read();
    return true;
}

bool saved_table::add(rt::store &rows, const str_xmlb &entry) const
{
    const rt::wait_pointer waiting;
    // One placeholder per column, nine for parties and seven for names, filled in the same order
    // by `fields`.
    const QString places = QStringList(columns.size(), "?").join(", ");
    const QString insertion = "INSERT INTO " + table_name + " (" + columns.join(", ") + ") VALUES (" + places + ")";
    if (!store([&] { return sqlca.run(insertion, fields(entry, columns)); })) return false;
    insert_into(rows, entry);
    return true;
}

bool saved_table::change(rt::store &rows, str_xmlb before, str_xmlb after) const
{
    const rt::wait_pointer waiting;
    before.xzbz = after.xzbz = "0";
    // Looks with the old values, since the edit may have altered the very column that finds the
    // row. If no cached row has them, the new entry is added instead.
    const long row = find(rows, before, found_by_change);
    if (row == 0) return add(rows, after);
    if (!sqlca.finish(update_table(set_by_change, after, before))) return false;

    // Date and count of use are not in `set_by_change`, so the table keeps its own. The cached row
    // is built anew from `after` and would lose them if they were not carried over here.
    after.syrq = rows.datetime(row, "syrq").value_or({});
    after.sycs = long(rows.number(row, "sycs").value_or(0));
    // The edit may have changed the sort column, so the row is taken out and inserted again where
    // it now belongs.
    rows.delete_row(row);
    insert_into(rows, after);
    return true;
}

bool saved_table::remove_marked(rt::store &rows) const
{
    const rt::wait_pointer waiting;
    const QString deletion = "DELETE FROM " + table_name + " WHERE " + each(identity, " = ?", " AND ");
    long row = 0;
    while ((row = rows.find(row + 1, rows.row_count(), is_marked)) > 0) {
        std::vector<rt::value> values;
        for (const QString &column : identity) values.push_back(rows.cell(row, column));
        // One refusal takes back the deletions already run, and no cached row has been removed
        // yet.
        if (!sqlca.run(deletion, values)) return sqlca.finish(false);
    }
    if (!sqlca.finish(true)) return false;

    // Goes from the last row to the first, because a deletion moves later rows up: with 2 and 3
    // marked, deleting 2 first would make 3 the new 2, and a forward loop would pass over it.
    for (row = rows.row_count(); row > 0; --row)
        if (rows.text(row, "xzbz") == "1") rows.delete_row(row);
    rows.accept_as_read();
    return true;
}

// `to` gives the new values and `which` the identity to look for, so a key column can itself
// change. The values are bound in that order, as the placeholders of SET come before those of
// WHERE. An UPDATE that matches no row counts as failure, for instance when the entry is gone from
// the table.
bool saved_table::update_table(const QStringList &set, const str_xmlb &to, const str_xmlb &which) const
{
    std::vector<rt::value> values = fields(to, set);
    std::ranges::copy(fields(which, identity), std::back_inserter(values));
    const QString update = "UPDATE " + table_name + " SET " + each(set, " = ?", ", ") + " WHERE " + each(identity, " = ?", " AND ");
    return sqlca.run(update, values) && sqlca.rows > 0;
}

void saved_table::insert_into(rt::store &rows, const str_xmlb &entry) const
{
    const rt::value own = field(entry, order_column);
    // Looks for the first row that sorts after the entry, using the order that belongs to the sort
    // column. Between codes 001 and 003, a new 002 finds row 2 and is inserted there.
    const long next = rows.find(1, rows.row_count(), [&](const rt::row &row) {
        return rt::store::compare(row.text(order_column), own, order_of(order_column)) > 0;
    });
    put(rows, rows.insert_row(next), entry);
    rows.accept_as_read();
}
