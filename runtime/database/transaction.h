#pragma once

#include "runtime/core/value.h"

#include <QStringList>

#include <memory>
#include <string_view>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace rt {

/// Marks a variable that takes a sum or another expression over money columns.
struct money
{
    explicit money(decimal &variable) : target(&variable) {}
    explicit money(nullable<decimal> &variable) : nullable_target(&variable) {}
    decimal *target = nullptr;
    nullable<decimal> *nullable_target = nullptr;
};

struct connection
{
    QString file;
    bool create = false; ///< a new file gets mode 0600
    enum class journal_mode { write_ahead, rollback } journal = journal_mode::write_ahead;
    enum class sync_mode { normal, full, extra } synchronous = sync_mode::full;
    int busy_ms = 10000;
};

class transaction;

/// The rows of a SELECT, read one by one; holds the read open while it lives.
class cursor
{
public:
    cursor(cursor &&) noexcept;
    ~cursor();

    /// Reads the next row into the variables, in column order; false when there is none or the read failed.
    template <class... Variables>
    bool fetch(Variables &&...variables)
    {
        if (!step()) return false;
        int column = 0;
        (take(column++, variables), ...);
        return true;
    }

    int column_count() const;
    QString column_name(int column) const;
    value column(int column) const; ///< by the column's declared type: money as a decimal, a date-time as one

private:
    friend class transaction;
    friend class store;
    struct statement;
    explicit cursor(std::unique_ptr<statement>);

    bool step();
    sqlite3_stmt *handle() const;
    void take(int column, QString &) const;          ///< null gives ""
    void take(int column, std::string_view &) const; ///< in UTF-8, until the next row is read
    void take(int column, int &) const;              ///< null gives 0
    void take(int column, long &) const;
    void take(int column, long long &) const;
    void take(int column, double &) const;
    void take(int column, decimal &) const;
    void take(int column, QDateTime &) const;
    void take(int column, QByteArray &) const;
    void take(int column, value &) const;
    void take(int column, const money &) const;
    template <class T>
    void take(int column, nullable<T> &variable) const
    {
        variable = {};
        if (column_is_null(column)) return;
        T plain {};
        take(column, plain);
        variable = plain;
    }
    bool column_is_null(int column) const;

    std::unique_ptr<statement> statement_;
};

/// The outcome of a SELECT of one row.
class selection
{
public:
    /// Takes the first row's columns; without a row the variables stay and `code` is 100.
    template <class... Variables>
    bool into(Variables &&...variables)
    {
        return rows_.fetch(variables...);
    }

private:
    friend class transaction;
    explicit selection(cursor rows) : rows_(std::move(rows)) {}
    cursor rows_;
};

/// A connection to a local database. A transaction begins at the first write and ends at `commit` or
/// `rollback`; reads hold nothing open. Used on one thread only. Values are always bound. Once the file has been removed or
/// replaced, nothing is written any more.
class transaction
{
public:
    transaction();
    ~transaction();
    transaction(const transaction &) = delete;

    int code = 0;      ///< of the latest call: 0 done, 100 no row, -1 refused
    QString text;      ///< why it was refused
    bool busy = false; ///< refused because another process kept the file locked
    bool key_exists = false;
    QString advice; ///< what the operator must do before anything can be written; mostly empty
    long rows = 0;  ///< how many the latest write changed

    bool connect(const connection &to);
    void disconnect(); ///< rolls back what is open
    bool is_connected() const;

    bool begin(); ///< takes the write lock at once, for a write that rests on what is read first
    [[nodiscard]] bool commit();
    bool rollback();
    /// Commits when all was written; else, or when that fails, rolls back and keeps the reason. Whether it is stored.
    [[nodiscard]] bool finish(bool written);
    bool in_transaction() const;

    /// True when it was done, also when it found no row (code 0, rows 0).
    template <class... Values>
    bool execute(const QString &sql, const Values &...values)
    {
        return run(sql, {value(values)...});
    }
    template <class... Values>
    selection select(const QString &sql, const Values &...values)
    {
        return selection(open(sql, {value(values)...}));
    }
    template <class... Values>
    cursor open_cursor(const QString &sql, const Values &...values)
    {
        return open(sql, {value(values)...});
    }

    /// The same with the values in a list, for statements put together at run time.
    bool run(const QString &sql, const std::vector<value> &values);
    cursor open(const QString &sql, const std::vector<value> &values);

    bool has_table(const QString &table);
    /// Column names as declared; empty when there is no such table.
    QStringList columns_of(const QString &table);

    /// A compacted, consistent copy of all committed rows, also while others write.
    bool copy_to(const QString &file);
    /// Compacts the file itself; refused while a transaction is open here or in another program.
    bool compact();

    /// Called by the error boundary: what was written is gone, and the handler that was still
    /// writing learns of it at its next write or commit.
    void roll_back_for_error();
    /// Tells how many events are running, one inside the other; set by the event system, so that a transaction
    /// works without it.
    static int (*running_handlers)();

private:
    friend class cursor;
    friend class store;
    /// With parameters named in the statement, ":name".
    cursor open_named(const QString &sql, const std::vector<std::pair<QString, value>> &values);

    struct state;
    std::unique_ptr<state> state_;
};

/// The program's transaction: stores and grids read and write through it.
extern transaction sqlca;

} // namespace rt
