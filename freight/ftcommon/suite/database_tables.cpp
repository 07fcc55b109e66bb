/*
 * Brings the program's SQLite tables up to the shape of their definitions and records its version
 * in the database. A caller reads the registration, asks is_due, and calls update, which opens the
 * transaction, runs update_tables and commits. A refusal is passed up as false and only
 * tell_database_failure rolls back, so a failed update leaves its transaction open until that is
 * called.
 */
#include "ftcommon/suite/database_tables.h"

#include "globals.h"
#include "runtime/database/transaction.h"
#include "runtime/rows/store.h"
#include "runtime/windows/dialogs.h"

#include <algorithm>

using rt::sqlca;

namespace {

double program_version() { return gs_version_table.toDouble(); }

// `nullable` is for columns added to an existing table: SQLite refuses to add a NOT NULL column
// without a default. "varchar(20) not null" then becomes "varchar(20) COLLATE NOCASE".
QString column_text(const std::pair<QString, QString> &column, bool nullable = false)
{
    const auto &[name, type] = column;
    const QString collation = type.contains("char") ? " COLLATE NOCASE" : "";
    return name + " " + (nullable ? QString(type).remove(" not null") : type) + collation;
}

bool create(const table_definition &table)
{
    QStringList parts;
    for (const auto &column : table.columns) parts << column_text(column);
    parts << "CONSTRAINT PK_" + table.name.toUpper() + " PRIMARY KEY (" + table.key + ")";
    return sqlca.execute("CREATE TABLE " + table.name + " (" + parts.join(", ") + ")");
}

bool add_missing_columns(const table_definition &table, const QStringList &present)
{
    return std::ranges::all_of(table.columns, [&](const auto &column) {
        return present.contains(column.first, Qt::CaseInsensitive)
            || sqlca.execute("ALTER TABLE " + table.name + " ADD COLUMN " + column_text(column, true));
    });
}

bool add_missing_indexes(const table_definition &table)
{
    return std::ranges::all_of(table.indexes, [&](const auto &index) {
        return sqlca.execute("CREATE INDEX IF NOT EXISTS " + table.name + "_" + index.first + " ON " + table.name + " " + index.second);
    });
}

bool is_incomplete(const table_definition &table)
{
    const QStringList present = sqlca.columns_of(table.name);
    long indexes = 0;
    // Origin 'c' counts indexes made by CREATE INDEX, not the one behind the primary key. Only
    // their number is compared, so an index renamed in the definition does not make a table
    // incomplete.
    sqlca.select("SELECT count(*) FROM pragma_index_list(?) WHERE origin = 'c'", table.name).into(indexes);
    return indexes < std::ssize(table.indexes)
        || !std::ranges::all_of(table.columns, [&](const auto &column) { return present.contains(column.first, Qt::CaseInsensitive); });
}

bool register_table(const table_definition &table)
{
    const QString name = table.name.toUpper(), words = gs_fpmc + table.description;
    const bool updated =
        sqlca.execute("UPDATE tsksjbxx SET sjbxx = ?, bbxx = ? WHERE fplx = ? AND sjbm = ?", words, program_version(), gs_fplx, name);
    // No row hit means that the table is not registered yet. Only the INSERT writes sybz, so a
    // later update leaves the stored value alone.
    if (!updated || sqlca.rows > 0) return updated;
    return sqlca.execute("INSERT INTO tsksjbxx (fplx, sjbm, sjbxx, bbxx, sybz) VALUES (?, ?, ?, ?, ?)", gs_fplx, name, words,
                         program_version(), table.sybz);
}

} // namespace

std::vector<rt::column> table_definition::grid_columns() const
{
    std::vector<rt::column> found;
    for (const auto &[column, type] : columns) found.push_back(rt::column_declared(column, type));
    return found;
}

bool update_tables(const std::vector<table_definition> &definitions)
{
    return std::ranges::all_of(definitions, [](const table_definition &table) {
        const QStringList present = sqlca.columns_of(table.name);
        // A failed query must not pass for a missing table, which also has no columns and would be
        // created.
        if (sqlca.code == -1) return false;
        return (present.isEmpty() ? create(table) : add_missing_columns(table, present)) && add_missing_indexes(table)
            && register_table(table);
    });
}

bool program_registration::read()
{
    // A null bbxx is read as -1, below any version from 0 up, and so makes an update due.
    exists = sqlca.select("SELECT swyy, ifnull(bbxx, -1), sybz FROM tskfplx WHERE fplx = ?", gs_fplx).into(swyy, bbxx, sybz);
    return sqlca.code != -1;
}

bool program_registration::is_due(const std::vector<table_definition> &tables) const
{
    return !exists || sybz != "1" || bbxx < program_version() || std::ranges::any_of(tables, is_incomplete);
}

bool program_registration::update(const std::vector<table_definition> &tables) const
{
    if (!sqlca.begin() || !update_tables(tables)) return false;
    if (!sqlca.execute("UPDATE tskfplx SET fpmc = ?, swyy = ?, bbxx = ?, sybz = '1' WHERE fplx = ?", gs_fpmc, swyy, program_version(),
                       gs_fplx))
        return false;
    if (sqlca.rows == 0
        && !sqlca.execute("INSERT INTO tskfplx (fplx, fpmc, swyy, bbxx, sybz) VALUES (?, ?, ?, ?, '1')", gs_fplx, gs_fpmc, swyy,
                          program_version()))
        return false;
    return sqlca.commit();
}

bool tell_database_failure()
{
    // Taken before the rollback, so that its own outcome cannot replace the reason.
    const QString reason = sqlca.text;
    sqlca.rollback();
    rt::message_box("错误信息", "操作数据库失败！" + reason);
    return false;
}
