#pragma once

#include "runtime/database/transaction.h"

#include <QMap>

#include <optional>

namespace device {

/// One row, read by the names of its columns. One that is missing is a failure of its file.
class row
{
public:
    QString text(const char *column) const { return at(column).text(); }
    qint64 number(const char *column) const { return at(column).number().value_or(0); }
    QList<int> list(const char *column) const;  ///< "1,2"
    QByteArray bytes(const char *column) const; ///< from hexadecimal digits

    const QMap<QString, rt::value> &columns() const { return columns_; }

private:
    friend class ledger;
    rt::value at(const char *column) const;

    QMap<QString, rt::value> columns_;
};

/// A database file. What fails in it is thrown, so that rules read straight on.
class ledger
{
public:
    struct failure
    {
        bool busy = false; ///< another process kept the file locked, and nothing was changed
        QString text {};
    };

    class rows
    {
    public:
        /// Reads the next row into the variables; false when there is none.
        template <class... Variables>
        bool fetch(Variables &&...variables)
        {
            if (cursor_.fetch(variables...)) return true;
            if (owner_.file_.code < 0) owner_.fail();
            return false;
        }
        /// The next row with all its columns.
        std::optional<row> next();

    private:
        friend class ledger;
        rows(ledger &owner, rt::cursor cursor) : owner_(owner), cursor_(std::move(cursor)) {}
        ledger &owner_;
        rt::cursor cursor_;
    };

    /// While it lives, the reads between two changes see one state of the file and lock it once.
    class steady_view
    {
    public:
        explicit steady_view(ledger &of) : of_(of) { of_.is_steady_ = true; }
        ~steady_view() { of_.is_steady_ = false, of_.read_lock_.reset(); }

    private:
        ledger &of_;
    };

    bool open(const rt::connection &to) { return file_.connect(to); }

    template <class... Values>
    rows select(const QString &sql, const Values &...values)
    {
        if (is_steady_) hold_read_lock();
        return rows(*this, file_.open_cursor(sql, values...));
    }

    /// The first row with all its columns.
    template <class... Values>
    std::optional<row> find(const QString &sql, const Values &...values)
    {
        return select(sql, values...).next();
    }

    /// Gives the number of rows changed. Outside `change` it is a change of its own.
    template <class... Values>
    long execute(const QString &sql, const Values &...values)
    {
        return run(sql, {rt::value(values)...});
    }
    long run(const QString &sql, const std::vector<rt::value> &values);
    /// A new row; its table and the names of its columns are the program's own.
    void insert(const QString &table, const QMap<QString, QString> &row);
    long written() const { return written_; } ///< rows changed since the change began

    /// Gives back the room of what was removed.
    void compact()
    {
        if (!file_.compact()) fail();
    }

    bool has_column(const QString &table, const QString &column) { return file_.columns_of(table).contains(column); }

    /// Does the work as one change: wholly there when this returns true, wholly undone when the work
    /// returns false or throws.
    template <class Work>
    bool change(Work work)
    {
        read_lock_.reset(); // else two processes that want to write would wait for each other
        if (!file_.begin()) fail();
        written_ = 0;
        try {
            if (!work()) {
                file_.rollback();
                return false;
            }
            if (!file_.commit()) fail();
        } catch (const failure &reason) {
            file_.rollback();
            throw failure {false, reason.text};
        } catch (...) {
            file_.rollback();
            throw;
        }
        return true;
    }

private:
    [[noreturn]] void fail() const { throw failure {file_.busy, file_.text}; }
    void hold_read_lock();

    rt::transaction file_;
    long written_ = 0;
    bool is_steady_ = false;
    std::optional<rows> read_lock_; ///< a selection that is not read to its end
};

} // namespace device
