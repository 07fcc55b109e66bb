/*
 * Fills a store's rows from its layout's SELECT and writes pending deletes, changes and inserts
 * back to one table, all through `sqlca`. When reading, the columns of the result are matched to
 * store columns and turned into cells; when writing, the table's declaration is fetched or reused
 * from the store's state and decides how values are bound. A failure travels as code -1 with its
 * reason in `sqlca`. Writing does not commit and leaves everything pending: `update` clears that
 * right after its statements, `save_all` only after `finish` has succeeded for all the stores.
 */
#include "runtime/core/text.h"
#include "runtime/database/sql_values_p.h"
#include "runtime/database/transaction.h"
#include "runtime/rows/store_state_p.h"
#include "runtime/windows/registry.h"

#include <QRegularExpression>

#include <sqlite3.h>

namespace rt {

/// A table's columns as they are declared.
struct declared_table
{
    struct column
    {
        QString name, quoted_name;
        sql::column_kind kind;
    };

    QString name;
    int schema = 0; ///< the version of the database's schema
    std::vector<column> columns {};
};

namespace {

/// The source of the events of a store that is no control.
class plain_source : public event_source
{
public:
    using event_source::event_source;
    QString class_name() const override { return {}; }
};

QString quoted(const QString &name) { return '"' + QString(name).replace('"', "\"\"") + '"'; }

// Brings an argument to the type that the layout declares for it; null stays null for each type. A
// decimal given for a number goes as a double, anything else given for a number goes as it came.
value as_argument(argument_type type, const value &given)
{
    if (given.is_null()) return {};
    switch (type) {
    case argument_type::text: return given.text();
    case argument_type::key: return as_key(given.text());
    case argument_type::money: return given.decimal();
    case argument_type::datetime: return given.datetime();
    case argument_type::number: break;
    }
    const auto *exact = std::get_if<decimal>(&given.held());
    return exact ? value(exact->to_double()) : given;
}

/// Takes one column of a SELECT into the cells of one column.
struct column_reader
{
    int from;
    std::size_t to;
    column_type type;
    sql::column_kind kind;

    cell take(sqlite3_stmt *row, row_buffer &into) const
    {
        sqlite3_value *const held = sqlite3_column_value(row, from);
        const int stored = sqlite3_value_type(held);
        if (stored == SQLITE_NULL) return null_cell;
        if (type == column_type::text && stored == SQLITE_TEXT) return into.keep_text(sql::text_of(held));
        if (stored == SQLITE_INTEGER && type == column_type::decimal && kind == sql::column_kind::money)
            return into.keep_decimal(to, sqlite3_value_int64(held));
        if (stored == SQLITE_INTEGER && type == column_type::integer && kind == sql::column_kind::plain) return sqlite3_value_int64(held);
        if (stored == SQLITE_TEXT && type == column_type::datetime) {
            // Text that is no valid date reads as null and does not stop the retrieve.
            const auto [day, time] = sql::read_datetime(sql::text_of(held));
            return day.isValid() ? row_buffer::keep_moment(day, time) : null_cell;
        }
        return into.keep(to, sql::read(row, from, kind));
    }
};

/// By name when the definition has a column for each of the SELECT's, else by position.
std::vector<column_reader> readers_for(sqlite3_stmt *rows, const row_buffer &into)
{
    const int count = sqlite3_column_count(rows);
    std::vector<int> targets;
    for (int i = 0; i < count; ++i) targets.push_back(into.index_of(QString::fromUtf8(sqlite3_column_name(rows, i))));
    // One unmatched name is enough to put all columns by position: with code and total from the
    // SELECT and code and name in the store, total goes into name.
    const bool by_name = std::ranges::find(targets, -1) == targets.end();

    std::vector<column_reader> readers;
    for (int i = 0; i < count; ++i) {
        const auto to = std::size_t(by_name ? targets[std::size_t(i)] : i);
        if (to >= into.columns.size()) break;
        const column &target = into.columns[to];
        if (target.type == column_type::decimal && !target.is_money) sql::require_declared(rows, i);
        // SQLite knows a declared type only for plain table columns, not for a sum, so a money
        // column counts as money whatever the SELECT declares.
        readers.push_back({i, to, target.type, target.is_money ? sql::column_kind::money : sql::kind_of(sqlite3_column_decltype(rows, i))});
    }
    return readers;
}

/// Looks into the database only when its schema has changed since `known`: that takes longer than to write a row.
std::shared_ptr<const declared_table> declaration_of(const QString &table, const std::shared_ptr<const declared_table> &known)
{
    int schema = 0;
    sqlca.select("PRAGMA schema_version").into(schema);
    if (known && known->name == table && known->schema == schema) return known;

    declared_table read {.name = table, .schema = schema};
    QString name, type;
    cursor declared = sqlca.open_cursor("SELECT name, type FROM pragma_table_info(?)", table);
    while (declared.fetch(name, type)) read.columns.push_back({name, quoted(name), sql::kind_of(type.toUtf8().constData())});
    if (sqlca.code == -1) read.schema = -1; // to be read again
    return std::make_shared<const declared_table>(std::move(read));
}

/// Writes pending changes, each value as its table column is declared.
class table_writer
{
public:
    // Keeps only the columns that both table and rows have; others take part in no statement.
    // Writing is possible only when the layout names keys and each of them was found this way. The
    // rows are held by reference and must outlive the writer.
    table_writer(const row_buffer &rows, const definition &layout, const declared_table &declared)
        : rows_(rows), table_(quoted(layout.table))
    {
        for (const declared_table::column &column : declared.columns) {
            const int index = rows.index_of(column.name);
            if (index < 0) continue;
            const target one {std::size_t(index), column.quoted_name, column.kind, layout.keys.contains(column.name, Qt::CaseInsensitive)};
            targets_.push_back(one);
            if (one.is_key) keys_.push_back(one);
        }
        complete_ = !keys_.empty() && keys_.size() == std::size_t(layout.keys.size());
    }

    bool write_all()
    {
        // The lookup of the declaration may have failed before; going on would replace its reason
        // by the one about the key.
        if (sqlca.code == -1) return false;
        if (!complete_) return refuse("no such table or key: " + table_);
        // Deletes go first and inserts last, so that a key becomes free before it is used again:
        // deleting the row with key 5 and inserting a new one with key 5 works in one go.
        for (const stored_row *row : rows_.deleted())
            if (!remove(*row)) return false;
        for (const stored_row *row : rows_.all())
            if (!row->is_new && row->as_read && !change(*row)) return false;
        for (const stored_row *row : rows_.all())
            if (row->is_new && !insert(*row)) return false;
        return true;
    }

private:
    struct target
    {
        std::size_t column;
        QString name;
        sql::column_kind kind;
        bool is_key;
    };

    static bool refuse(const QString &reason)
    {
        sqlca.code = -1;
        sqlca.text = reason;
        return false;
    }

    // A text key gets the form that `as_argument` gives to key arguments, so that both are
    // compared alike. Decimals go as doubles unless the column is declared as money.
    value bound(const target &where, const cell *cells) const
    {
        const value plain = rows_.read(where.column, cells[where.column]);
        if (plain.is_null()) return {};
        if (where.kind == sql::column_kind::money) return plain.decimal();
        if (where.is_key && rows_.columns[where.column].type == column_type::text) return as_key(plain.text());
        const auto *exact = std::get_if<decimal>(&plain.held());
        return exact ? value(exact->to_double()) : plain;
    }

    // Uses the cells as they were read, so a row whose key was changed is still looked up under
    // its old one. IS also matches null with null, which = would not. The values are appended, so
    // those of earlier question marks must already be in the list.
    QString found_by_key(const stored_row &row, std::vector<value> &values) const
    {
        QStringList conditions;
        for (const target &key : keys_) {
            conditions << key.name + " IS ?";
            values.push_back(bound(key, row.read_cells()));
        }
        return " WHERE " + conditions.join(" AND ");
    }

    bool remove(const stored_row &row) const
    {
        std::vector<value> values;
        const QString where = found_by_key(row, values);
        return sqlca.run("DELETE FROM " + table_ + where, values);
    }

    bool change(const stored_row &row) const
    {
        QStringList changes;
        std::vector<value> values;
        for (const target &one : targets_) {
            if (!rows_.is_changed(row, one.column)) continue;
            changes << one.name + " = ?";
            values.push_back(bound(one, row.cells));
        }
        if (changes.isEmpty()) return true;
        const QString where = found_by_key(row, values);
        if (!sqlca.run("UPDATE " + table_ + " SET " + changes.join(", ") + where, values)) return false;
        // An UPDATE that hits nothing is no error for SQLite; here it means that no row has the
        // key as read any more, and it is made a failure.
        return sqlca.rows > 0 || refuse("记录已被其他程序修改或删除！");
    }

    bool insert(const stored_row &row) const
    {
        QStringList names, places;
        std::vector<value> values;
        for (const target &one : targets_) {
            names << one.name;
            places << "?";
            values.push_back(bound(one, row.cells));
        }
        return sqlca.run("INSERT INTO " + table_ + " (" + names.join(", ") + ") VALUES (" + places.join(", ") + ")", values);
    }

    const row_buffer &rows_;
    const QString table_;
    std::vector<target> targets_, keys_;
    bool complete_;
};

} // namespace

// The event is made at the first call, and `retrieve_with` raises it only if it has been made. A
// store that is an event source itself serves as the source; any other gets one of its own, which
// the state owns.
event<> &store::retrievestart()
{
    if (!state_->retrievestart) {
        const event_source *source = dynamic_cast<event_source *>(this);
        if (!source) source = (state_->own_source = std::make_unique<plain_source>(state_->name)).get();
        state_->retrievestart = std::make_unique<event<>>(source, "retrievestart");
    }
    return *state_->retrievestart;
}

long store::retrieve_with(const std::vector<value> &arguments)
{
    constexpr int append = 2;
    const bool keeps_rows = state_->retrievestart && state_->retrievestart->raise() == append;
    if (!keeps_rows) reset();

    const rt::definition &layout = state_->layout;
    bool done = true;
    state_->alter(change::rows, 0, [&](row_buffer &rows) {
        if (layout.select.isEmpty()) return;
        std::vector<std::pair<QString, value>> named;
        // Pairs by position as far as both lists go: of three arguments for two declared names,
        // the third is ignored.
        for (std::size_t i = 0; i < std::min(arguments.size(), layout.arguments.size()); ++i)
            named.emplace_back(layout.arguments[i].name, as_argument(layout.arguments[i].type, arguments[i]));

        cursor found = sqlca.open_named(layout.select, named);
        std::vector<column_reader> readers;
        std::vector<stored_row *> read;
        while (found.step()) {
            if (readers.empty()) readers = readers_for(found.handle(), rows);
            read.push_back(rows.make_row());
            read.back()->is_new = false;
            for (const column_reader &one : readers) read.back()->cells[one.to] = one.take(found.handle(), rows);
        }
        done = sqlca.code != -1;
        // Rows read before a failure are not put in, so no half result is shown.
        if (!done) return;
        rows.insert(0, read);
        sqlca.code = 0;
    });
    if (done) return row_count();
    database_refused(sqlca.text);
    return -1;
}

bool store::state::write_rows()
{
    declared = declaration_of(layout.table, declared);
    return table_writer(*buffer, layout, *declared).write_all();
}

// Nothing is committed here, yet the rows count as stored from now on. Whoever rolls back later
// must retrieve again to have them agree with the table.
int store::update()
{
    if (state_->write_rows()) {
        accept_as_read();
        return 1;
    }
    database_refused(sqlca.text);
    return -1;
}

bool save_all(std::initializer_list<store *> stores)
{
    const auto write = [](const store *one) { return one->state_->write_rows(); };
    // Stops at the first store that fails, and `finish` is told the outcome. Since the pending
    // marks are cleared only below, after it has succeeded, a failed save can be tried again.
    if (!sqlca.finish(std::ranges::all_of(stores, write))) return false;
    for (store *one : stores) one->accept_as_read();
    return true;
}

void store::accept_as_read() { state_->buffer->accept_as_read(); }

bool store::is_changed() const
{
    const row_buffer &rows = *state_->buffer;
    return !rows.deleted().empty() || std::ranges::any_of(rows.all(), [&](const stored_row *row) { return rows.is_changed(*row); });
}

// The order of the tests decides: "varchar(20) not null" is text of width 20, and "char" without a
// number gets width 0. Only the first word is asked for a date, so "datetime not null" is looked
// up as "datetime". What is left becomes decimal.
column column_declared(const QString &name, const QString &type)
{
    static const QRegularExpression width("\\((\\d+)\\)");
    if (type.contains("char", Qt::CaseInsensitive)) return text_column(name, width.match(type).captured(1).toInt());
    const QByteArray first_word = type.section(' ', 0, 0).toUtf8();
    if (sql::kind_of(first_word.constData()) == sql::column_kind::datetime) return datetime_column(name);
    if (type.contains("int", Qt::CaseInsensitive)) return integer_column(name);
    return decimal_column(name);
}

definition definition_of_table(const QString &table)
{
    definition made;
    made.select = "SELECT * FROM " + quoted(table);
    made.table = table;
    QString name, type;
    int key = 0;
    cursor declared = sqlca.open_cursor("SELECT name, type, pk FROM pragma_table_info(?)", table);
    while (declared.fetch(name, type, key)) {
        made.columns.push_back(column_declared(name, type));
        // SQLite gives 0 for a column outside the primary key, and for the others their place in
        // the key, from 1.
        if (key > 0) made.keys << name;
    }
    return made;
}

} // namespace rt
