#pragma once

#include "runtime/rows/store.h"

#include <QHash>

#include <deque>
#include <limits>
#include <memory_resource>
#include <string_view>
#include <vector>

namespace rt {

/// Eight bytes that a column's type explains: a whole number, ten-thousandths, a moment in milliseconds,
/// or where a text stands in UTF-8.
using cell = qint64;
constexpr cell null_cell = std::numeric_limits<cell>::min();

struct stored_row
{
    cell *cells = nullptr;
    cell *as_read = nullptr; ///< the cells before the first change; none while nothing was changed
    bool is_new = true;      ///< not in the table yet
    bool is_shown = true;    ///< neither filtered out nor deleted

    const cell *read_cells() const { return as_read ? as_read : cells; }
};

/// The rows that one or several stores show. Cells and texts lie in blocks that are freed when all rows go.
struct row_buffer
{
    explicit row_buffer(std::vector<column> columns);

    const std::vector<column> columns;
    store *owner = nullptr;
    std::vector<store *> views; ///< all that show these rows, the owner first

    const std::deque<stored_row *> &shown() const { return filtered_ ? shown_ : all_; }
    const std::deque<stored_row *> &all() const { return all_; }
    const std::vector<stored_row *> &deleted() const { return deleted_; }
    stored_row *at(long row) const; ///< none when there is no such row
    /// The number of a shown row, looked for near `guess` first.
    long position_of(const stored_row *row, long guess) const;
    int index_of(const column_id &which) const;       ///< -1: none
    int index_of_known(const column_id &which) const; ///< the same where none is a mistake

    stored_row *make_row();
    void insert(long before, const std::vector<stored_row *> &rows);
    void remove(long row); ///< one that was read waits for `update`
    void clear();
    void overwrite(stored_row &row, std::size_t column, cell with);
    void accept_as_read();
    bool is_changed(const stored_row &row) const;
    bool is_changed(const stored_row &row, std::size_t column) const;

    void show_only(const condition &shown);
    void sort(std::size_t column, direction way, text_order order);

    cell keep_text(std::string_view text);
    cell keep_decimal(std::size_t column, qint64 ten_thousandths) const; ///< rounded to the column's places
    /// Null when the value does not fit the column.
    cell keep(std::size_t column, const value &what);
    cell copy(std::size_t column, const row_buffer &from, cell other);
    value read(std::size_t column, cell what) const;
    /// By the row's number in `columns`; null for a missing row or column.
    value read(const stored_row *row, const column_id &which) const;

    static std::string_view text_of(cell text);
    static cell keep_moment(const QDate &day, const QTime &time);
    static QDate day_of(cell moment);
    static QTime time_of(cell moment);

private:
    using blocks = std::pmr::monotonic_buffer_resource;

    void show_again();
    void keep_as_read(stored_row &row); ///< before its first change
    void gather_texts();

    QHash<QString, int> numbers_;
    blocks memory_;
    std::unique_ptr<blocks> texts_;
    std::size_t text_bytes_ = 0, overwritten_bytes_ = 0;
    std::deque<stored_row *> all_;   ///< cheap to take from at either end
    std::deque<stored_row *> shown_; ///< in use while a filter hides some
    std::vector<stored_row *> deleted_;
    bool filtered_ = false;
};

} // namespace rt
