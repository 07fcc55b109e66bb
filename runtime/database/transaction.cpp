/*
 * Runs SQL on one SQLite connection and hands back rows through cursors. A statement is taken from
 * a store of idle compiled ones or compiled anew, gets its values, begins a transaction first if
 * it writes, is stepped, and goes back to the store. The outcome is left in the transaction's
 * public fields by `succeed` and `refuse`, so a later call replaces it. Cursors and the
 * transaction point to each other, which lets `disconnect` end the reads that are still open
 * before it closes the database.
 */
#include "runtime/database/transaction.h"

#include "runtime/core/files.h"
#include "runtime/database/sql_functions_p.h"
#include "runtime/database/sql_values_p.h"

#include <QElapsedTimer>
#include <QHash>
#include <QThread>

#include <sqlite3.h>

#include <cmath>
#include <fcntl.h>
#include <unistd.h>

namespace rt {

transaction sqlca;
int (*transaction::running_handlers)() = [] { return 0; };

namespace {

constexpr int most_idle_statements = 100;

/// A new, empty file for its owner alone, and for the group that the copied database is shared with.
bool make_empty_copy(const QString &file, const QString &copied)
{
    // O_EXCL makes this fail when the file exists, so a copy never overwrites one; VACUUM INTO
    // accepts a file that is there but empty.
    const int made = ::open(file.toUtf8().constData(), O_CREAT | O_EXCL | O_WRONLY | O_CLOEXEC, 0600);
    share_like(made, copied);
    return made >= 0 && ::close(made) == 0;
}

// The low byte holds the primary code, so extended ones count too: SQLITE_BUSY_SNAPSHOT is 517,
// and 517 & 0xFF is 5, SQLITE_BUSY.
bool is_locked(int result) { return (result & 0xFF) == SQLITE_BUSY || (result & 0xFF) == SQLITE_LOCKED; }

// These are extended codes, which `sqlite3_step` returns because `open_database` turns them on.
bool is_taken_key(int result) { return result == SQLITE_CONSTRAINT_PRIMARYKEY || result == SQLITE_CONSTRAINT_UNIQUE; }

QString words_for(int result, const char *reason)
{
    if (is_taken_key(result)) return "该记录已经存在！";
    // Tested before the switch, which would reduce it to plain SQLITE_READONLY.
    if (result == SQLITE_READONLY_DBMOVED) return "数据库文件已被移走或替换，请退出程序后重新登录！";
    switch (result & 0xFF) {
    case SQLITE_BUSY:
    case SQLITE_LOCKED: return "数据库正被其他程序使用，请稍后再试！";
    case SQLITE_FULL: return "磁盘空间不足！";
    case SQLITE_READONLY: return "数据库文件不能写入！";
    case SQLITE_CANTOPEN: return "数据库文件不存在或不能打开！";
    case SQLITE_IOERR: return "数据库文件读写失败！";
    case SQLITE_CORRUPT:
    case SQLITE_NOTADB: return "数据库文件已损坏！";
    default: return QString::fromUtf8(reason);
    }
}

int open_database(const connection &to, sqlite3 *&database)
{
    const QByteArray file = to.file.toUtf8();
    // Without SQLITE_OPEN_CREATE a missing file is an error and not a new empty database. The
    // handle may be set even on failure, so the caller has to close it.
    int result = sqlite3_open_v2(file.constData(), &database, SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX, nullptr);
    if (result != SQLITE_OK) return result;
    sqlite3_extended_result_codes(database, 1);
    sqlite3_busy_timeout(database, to.busy_ms);
    return sql::add_functions(database);
}

/// Changing a file's journal does not wait for other programs that do the same just now, so it is tried again.
int set_journal(sqlite3 *database, const connection &to)
{
    const bool ahead = to.journal == connection::journal_mode::write_ahead;
    const char *change = ahead ? "PRAGMA journal_mode=WAL" : "PRAGMA journal_mode=DELETE";
    QElapsedTimer waited;
    waited.start();
    int result = sqlite3_exec(database, change, nullptr, nullptr, nullptr);
    while (is_locked(result) && waited.elapsed() < to.busy_ms) {
        QThread::msleep(10);
        result = sqlite3_exec(database, change, nullptr, nullptr, nullptr);
    }
    return result;
}

int copy_compacted(sqlite3 *database, const QString &to)
{
    sqlite3_stmt *copy = nullptr;
    int result = sqlite3_prepare_v2(database, "VACUUM INTO ?", -1, &copy, nullptr);
    if (result == SQLITE_OK) result = sql::bind(copy, 1, to);
    if (result == SQLITE_OK) result = sqlite3_step(copy);
    sqlite3_finalize(copy);
    return result == SQLITE_DONE ? SQLITE_OK : result;
}

int set_synchronous(sqlite3 *database, connection::sync_mode how)
{
    // Indexed by `sync_mode`, so the order must match the enum: `full` is 1 and picks the second
    // text.
    static constexpr const char *change[] = {"PRAGMA synchronous=NORMAL", "PRAGMA synchronous=FULL", "PRAGMA synchronous=EXTRA"};
    return sqlite3_exec(database, change[int(how)], nullptr, nullptr, nullptr);
}

} // namespace

// What a cursor owns. It is held by pointer, so its address in `state::reading` stays valid when
// the cursor is moved. While `handle` is set, the compiled statement is out of the idle store;
// once stepping has ended it, `refusal` is empty after the last row and holds the reason after a
// failure.
struct cursor::statement
{
    transaction *owner = nullptr; ///< none once it has disconnected
    sqlite3_stmt *handle = nullptr;
    QString sql;
    QString refusal; ///< why there is no handle
    bool on_row = false;
    std::vector<sql::column_kind> kinds;

    ~statement();
    void end();
    void find_kinds();
};

// What the transaction shares with its cursors. `idle` owns the compiled statements that are not
// in use, by their SQL; `reading` lists living cursors without owning them.
struct transaction::state
{
    explicit state(transaction &owner) : owner(owner) {}

    transaction &owner;
    sqlite3 *database = nullptr;
    connection connected;
    QHash<QString, sqlite3_stmt *> idle;
    std::vector<cursor::statement *> reading;
    int writing_since = 0; ///< how many events ran when the transaction began
    bool lost = false;     ///< what a handler has written was rolled back under it

    bool succeed(int code = 0)
    {
        owner.code = code;
        owner.text.clear();
        owner.advice.clear();
        owner.busy = owner.key_exists = false;
        return true;
    }

    bool refuse(const QString &reason)
    {
        succeed(-1);
        owner.text = reason;
        return false;
    }

    // SQLite's message belongs to its latest call, so this must run before the statement is given
    // back. The flags are set after the inner `refuse`, which clears them.
    bool refuse(int result)
    {
        refuse(words_for(result, database ? sqlite3_errmsg(database) : sqlite3_errstr(result)));
        owner.busy = is_locked(result);
        owner.key_exists = is_taken_key(result);
        if (result == SQLITE_READONLY_DBMOVED) owner.advice = owner.text;
        return false;
    }

    bool refuse_lost() { return refuse("事务已被撤销！"); }

    /// For what begins and ends transactions; `prepare` would begin one itself.
    bool run_plain(const QString &sql)
    {
        sqlite3_stmt *statement = idle.take(sql);
        if (!statement) statement = compile(sql);
        if (!statement) return false;
        const int result = sqlite3_step(statement);
        const bool done = result == SQLITE_DONE ? succeed() : refuse(result);
        give_back(sql, statement);
        return done;
    }

    /// The statement, ready to run with its values; none when it was refused.
    template <class Values>
    sqlite3_stmt *prepare(const QString &sql, const Values &values)
    {
        // Taken out of the store while it runs, so a second use of the same SQL meanwhile compiles
        // its own and does not reset this one.
        sqlite3_stmt *statement = idle.take(sql);
        if (!statement) statement = compile(sql);
        if (!statement) return nullptr;
        // Values come first, so a wrong number of them begins no transaction. A statement that
        // only reads begins none.
        if (bind_all(statement, values) && (sqlite3_stmt_readonly(statement) || start_writing())) return statement;
        give_back(sql, statement);
        return nullptr;
    }

    sqlite3_stmt *compile(const QString &sql)
    {
        if (!database) {
            refuse("数据库没有连接！");
            return nullptr;
        }
        const QByteArray text = sql.toUtf8();
        sqlite3_stmt *statement = nullptr;
        const char *rest = nullptr;
        const int result =
            sqlite3_prepare_v3(database, text.constData(), int(text.size()) + 1, SQLITE_PREPARE_PERSISTENT, &statement, &rest);
        // `rest` points behind the first statement. "DELETE FROM a; DELETE FROM b" leaves text
        // there and is refused, as is an empty text, for which SQLite gives SQLITE_OK but no
        // statement.
        const bool is_one = statement && QByteArray(rest).trimmed().isEmpty();
        if (result == SQLITE_OK && is_one) return statement;
        sqlite3_finalize(statement);
        if (result == SQLITE_OK)
            refuse("not exactly one statement");
        else
            refuse(result);
        return nullptr;
    }

    bool bind_all(sqlite3_stmt *statement, const std::vector<value> &values)
    {
        if (sqlite3_bind_parameter_count(statement) != int(values.size())) return refuse("wrong number of values");
        for (std::size_t i = 0; i < values.size(); ++i)
            if (const int result = sql::bind(statement, int(i) + 1, values[i]); result != SQLITE_OK) return refuse(result);
        return true;
    }

    bool bind_all(sqlite3_stmt *statement, const std::vector<std::pair<QString, value>> &values)
    {
        int bound = 0;
        for (const auto &[name, one] : values) {
            const int number = sqlite3_bind_parameter_index(statement, (':' + name).toUtf8().constData());
            // A value that the statement does not name is passed over: a, b and c for ":a" and
            // ":b" bind 2 of 2. A name used twice in the SQL is one parameter.
            if (number == 0) continue;
            if (const int result = sql::bind(statement, number, one); result != SQLITE_OK) return refuse(result);
            ++bound;
        }
        return bound == sqlite3_bind_parameter_count(statement) || refuse("wrong number of values");
    }

    template <class Values>
    cursor open(const QString &sql, const Values &values)
    {
        auto opened = std::make_unique<cursor::statement>();
        opened->owner = &owner;
        opened->sql = sql;
        // A refusal still gives a cursor; it keeps the reason and repeats it at the first `step`,
        // since other calls may have changed the fields by then.
        opened->handle = prepare(sql, values);
        if (opened->handle)
            succeed();
        else
            opened->refusal = owner.text;
        reading.push_back(opened.get());
        return cursor(std::move(opened));
    }

    // Leaves an open transaction as it is, so only the first write takes the lock. BEGIN IMMEDIATE
    // takes it at once: a locked file shows here and not halfway through the work.
    bool start_writing()
    {
        // Refused until `commit`, `rollback` or `disconnect` has cleared this; otherwise the
        // second half of the undone work would be stored as a transaction of its own.
        if (lost) return refuse_lost();
        if (!sqlite3_get_autocommit(database)) return true;
        writing_since = running_handlers();
        if (!run_plain("BEGIN IMMEDIATE")) return false;
        if (!has_moved()) return true; // not while it waited for the lock either
        run_plain("ROLLBACK");
        return refuse(SQLITE_READONLY_DBMOVED);
    }

    /// SQLite itself asks this only for a file with a rollback journal.
    bool has_moved() const
    {
        int moved = 0;
        sqlite3_file_control(database, "main", SQLITE_FCNTL_HAS_MOVED, &moved);
        return moved != 0;
    }

    /// After some errors the database has rolled back by itself; the writing handler must not go on with half its work.
    void notice_loss(bool was_open)
    {
        if (was_open && sqlite3_get_autocommit(database)) lost = true;
    }

    void give_back(const QString &sql, sqlite3_stmt *statement)
    {
        // The reset ends the read, and clearing the bindings frees the values and keeps them out
        // of the next run.
        sqlite3_reset(statement);
        sqlite3_clear_bindings(statement);
        // Two uses of the same SQL overlapped and the other came back first; one is enough to
        // keep.
        if (idle.contains(sql)) {
            sqlite3_finalize(statement);
            return;
        }
        if (idle.size() >= most_idle_statements) forget_idle();
        idle.insert(sql, statement);
    }

    void forget_idle()
    {
        for (sqlite3_stmt *statement : std::as_const(idle)) sqlite3_finalize(statement);
        idle.clear();
    }
};

// --- Reading

cursor::statement::~statement()
{
    end();
    if (owner) std::erase(owner->state_->reading, this);
}

void cursor::statement::end()
{
    on_row = false;
    // Runs at the end of the rows, on disconnect and on destruction; the exchange makes later
    // calls do nothing. `disconnect` ends a statement before it clears `owner`, so a handle
    // implies an owner.
    if (handle) owner->state_->give_back(sql, std::exchange(handle, nullptr));
}

void cursor::statement::find_kinds()
{
    kinds.resize(std::size_t(sqlite3_column_count(handle)));
    for (std::size_t i = 0; i < kinds.size(); ++i) kinds[i] = sql::kind_of(sqlite3_column_decltype(handle, int(i)));
}

cursor::cursor(std::unique_ptr<statement> opened) : statement_(std::move(opened)) {}
cursor::cursor(cursor &&) noexcept = default;
cursor::~cursor() = default;

bool cursor::step()
{
    statement &now = *statement_;
    if (!now.owner) return false;
    transaction::state &state = *now.owner->state_;
    // Stepping again after the end repeats the outcome: 100 after the last row, the kept reason
    // after a failure.
    if (!now.handle) {
        if (now.refusal.isEmpty())
            state.succeed(100);
        else
            state.refuse(now.refusal);
        return false;
    }

    const int result = sqlite3_step(now.handle);
    if (result == SQLITE_ROW) {
        if (now.kinds.empty()) now.find_kinds();
        return now.on_row = state.succeed();
    }
    if (result == SQLITE_DONE)
        state.succeed(100);
    else
        state.refuse(result);
    // Kept for further calls; empty after the last row, because `succeed` has cleared it. The
    // statement ends now and not with the cursor, so a cursor that lives on holds no read open.
    now.refusal = now.owner->text;
    now.end();
    return false;
}

sqlite3_stmt *cursor::handle() const { return statement_->handle; }

int cursor::column_count() const { return statement_->handle ? sqlite3_column_count(statement_->handle) : 0; }

QString cursor::column_name(int column) const
{
    return statement_->handle ? QString::fromUtf8(sqlite3_column_name(statement_->handle, column)) : QString();
}

value cursor::column(int column) const
{
    if (!statement_->on_row || column < 0 || column >= column_count()) return {};
    return sql::read(statement_->handle, column, statement_->kinds[std::size_t(column)]);
}

bool cursor::column_is_null(int column) const { return this->column(column).is_null(); }

void cursor::take(int column, QString &variable) const
{
    const value read = this->column(column);
    const auto *plain = std::get_if<QString>(&read.held());
    variable = plain ? *plain : read.text().value_or({});
}

void cursor::take(int column, std::string_view &variable) const
{
    variable = sql::text_of(sqlite3_column_value(statement_->handle, column));
}

void cursor::take(int column, int &variable) const { variable = int(this->column(column).number().value_or(0)); }

void cursor::take(int column, long &variable) const { variable = long(this->column(column).number().value_or(0)); }

void cursor::take(int column, long long &variable) const { variable = this->column(column).number().value_or(0); }

void cursor::take(int column, decimal &variable) const
{
    // Throws before a wrong amount is read: a SUM over money of 12.5 arrives as 125000, and
    // nothing marks it as ten-thousandths. Such a column needs `money`.
    sql::require_declared(statement_->handle, column);
    variable = this->column(column).decimal().value_or(0);
}

void cursor::take(int column, QDateTime &variable) const { variable = this->column(column).datetime().value_or({}); }

void cursor::take(int column, value &variable) const { variable = this->column(column); }

void cursor::take(int column, double &variable) const
{
    const value read = this->column(column);
    const auto *plain = std::get_if<double>(&read.held());
    variable = plain ? *plain : read.decimal().value_or(0).to_double();
}

void cursor::take(int column, QByteArray &variable) const
{
    const value read = this->column(column);
    const auto *bytes = std::get_if<QByteArray>(&read.held());
    variable = bytes ? *bytes : QString(read.text()).toUtf8();
}

void cursor::take(int column, const money &variable) const
{
    nullable<decimal> amount;
    if (!column_is_null(column)) {
        // Read as money whatever the declared type, as a sum has none: 125000 gives 12.5. Null
        // becomes 0 in a plain decimal and stays null in a nullable one.
        const value read = sql::read(statement_->handle, column, sql::column_kind::money);
        amount = read.decimal();
    }
    if (variable.target) *variable.target = amount.value_or(0);
    if (variable.nullable_target) *variable.nullable_target = amount;
}

// --- Connection and transactions

transaction::transaction() : state_(std::make_unique<state>(*this)) {}
transaction::~transaction() { disconnect(); }

bool transaction::connect(const connection &to)
{
    disconnect();
    state_->connected = to;
    state_->connected.file = path(to.file);
    // Must come before opening, which does not create a file.
    if (to.create) make_private_file(to.file); // SQLite gives its side files the same mode

    int result = open_database(state_->connected, state_->database);
    if (result == SQLITE_OK) result = set_journal(state_->database, to);
    if (result == SQLITE_OK) result = set_synchronous(state_->database, to.synchronous);
    if (result == SQLITE_OK) return state_->succeed();

    state_->refuse(result);
    sqlite3_close(std::exchange(state_->database, nullptr));
    return false;
}

void transaction::disconnect()
{
    // Each cursor's statement first goes back to the idle store, which is then emptied:
    // `sqlite3_close` refuses while a statement is left. Without an owner, a cursor that outlives
    // the connection gives no more rows. Closing rolls back an open transaction.
    for (cursor::statement *open : std::exchange(state_->reading, {})) {
        open->end();
        open->owner = nullptr;
    }
    state_->forget_idle();
    state_->lost = false;
    sqlite3_close(std::exchange(state_->database, nullptr));
}

bool transaction::is_connected() const { return state_->database; }

bool transaction::in_transaction() const { return state_->database && !sqlite3_get_autocommit(state_->database); }

bool transaction::begin()
{
    if (!is_connected()) return state_->refuse("数据库没有连接！");
    // Inside an open transaction this begins nothing and succeeds; there is no nesting.
    return state_->start_writing() && state_->succeed();
}

bool transaction::commit()
{
    // Told once: the flag is cleared here, so the next write can begin afresh.
    if (std::exchange(state_->lost, false)) return state_->refuse_lost();
    return in_transaction() ? state_->run_plain("COMMIT") : state_->succeed();
}

bool transaction::rollback()
{
    state_->lost = false;
    return in_transaction() ? state_->run_plain("ROLLBACK") : state_->succeed();
}

bool transaction::finish(bool written)
{
    if (written && commit()) return true;
    // `rollback` overwrites the fields, so the reason is copied first and put back after. A failed
    // COMMIT can leave the transaction open, hence the rollback.
    const auto why = std::tuple(code, text, busy, key_exists, advice);
    rollback();
    std::tie(code, text, busy, key_exists, advice) = why;
    return false;
}

void transaction::roll_back_for_error()
{
    if (!in_transaction()) return;
    rollback();
    // Set after `rollback`, which clears it. With one event still running, a transaction begun at
    // 1 belongs to that one, as 1 <= 1, and is lost to it; for one begun at 2 the handler has
    // already ended, and the flag stays off.
    state_->lost = state_->writing_since <= running_handlers(); // else the handler that wrote is the one that failed
}

// --- Statements

bool transaction::run(const QString &sql, const std::vector<value> &values)
{
    rows = 0;
    sqlite3_stmt *statement = state_->prepare(sql, values);
    if (!statement) return false;

    const bool was_open = in_transaction();
    // `sqlite3_changes64` keeps the count of the last INSERT, UPDATE or DELETE, so CREATE TABLE
    // would report that of an earlier one; it is used only when the total has moved.
    const auto changes_before = sqlite3_total_changes64(state_->database);
    int result = sqlite3_step(statement);
    while (result == SQLITE_ROW) result = sqlite3_step(statement);
    const bool done = result == SQLITE_DONE ? state_->succeed() : state_->refuse(result);
    if (done && sqlite3_total_changes64(state_->database) != changes_before) rows = long(sqlite3_changes64(state_->database));

    state_->give_back(sql, statement);
    if (!done) state_->notice_loss(was_open);
    return done;
}

cursor transaction::open(const QString &sql, const std::vector<value> &values) { return state_->open(sql, values); }

cursor transaction::open_named(const QString &sql, const std::vector<std::pair<QString, value>> &values)
{
    return state_->open(sql, values);
}

bool transaction::has_table(const QString &table) { return !columns_of(table).isEmpty(); }

QStringList transaction::columns_of(const QString &table)
{
    QStringList names;
    QString name;
    cursor columns = open_cursor("SELECT name FROM pragma_table_info(?)", table);
    while (columns.fetch(name)) names << name;
    // Running out of rows is the normal end here; a refusal stays in `code`.
    if (code == 100) code = 0;
    return names;
}

// VACUUM cannot run inside a transaction, so it must not go through `run`, which would begin one.
bool transaction::compact() { return is_connected() ? state_->run_plain("VACUUM") : state_->refuse("数据库没有连接！"); }

bool transaction::copy_to(const QString &file)
{
    if (!is_connected()) return state_->refuse("数据库没有连接！");
    const QString target = path(file);
    // Returns before the `unlink` below, so a file that was already there stays.
    if (!make_empty_copy(target, state_->connected.file)) return state_->refuse(SQLITE_CANTOPEN);

    // Over a connection of its own, since this one may have rows that are not committed yet.
    sqlite3 *reader = nullptr;
    int result = open_database(state_->connected, reader);
    if (result == SQLITE_OK) result = copy_compacted(reader, target);
    // The copy counts as made only once it is on the drive; a failed sync is reported as
    // SQLITE_FULL.
    if (result == SQLITE_OK && !sync_to_drive(target)) result = SQLITE_FULL;
    const QString reason = words_for(result, sqlite3_errmsg(reader));
    sqlite3_close(reader);
    if (result == SQLITE_OK) return state_->succeed();

    ::unlink(target.toUtf8().constData());
    // Given as text, since the other `refuse` would ask this connection for its message and not
    // `reader`. `busy` comes after, as `refuse` clears it.
    state_->refuse(reason);
    state_->owner.busy = is_locked(result);
    return false;
}

} // namespace rt
