/*
 * Keeps rows as arrays of eight-byte cells, with texts stored apart and reached by address. A
 * value becomes a cell through keep or copy, overwrite puts it in a row, and read turns it back.
 * all_ holds the rows in order; while a filter is on, shown_ holds the chosen ones in the same
 * order. The blocks take nothing back singly, so a pointer to a row stays good until clear, but
 * the address of a text also changes when gather_texts runs.
 */
#include "runtime/rows/row_buffer_p.h"

#include "runtime/core/large_blocks.h"
#include "runtime/core/mistakes.h"
#include "runtime/core/text.h"

#include <algorithm>
#include <cstring>

namespace rt {

namespace {

constexpr std::size_t first_block = 4096;
constexpr qint64 day_ms = 24 * 60 * 60 * 1000;

qint64 rounded_to(qint64 number, qint64 step)
{
    // Half a step is added away from zero because division cuts towards zero: with step 100, 12350
    // becomes 12400 and -12350 becomes -12400, while 12349 falls to 12300.
    const qint64 half = number < 0 ? -step / 2 : step / 2;
    return (number + half) / step * step;
}

/// Sorts the rows by what `key` takes from each; the keys are made once.
template <class Key, class Less>
void sort_by(std::deque<stored_row *> &rows, direction way, Key key, Less less)
{
    using entry = std::pair<decltype(key(*rows.front())), stored_row *>;
    std::vector<entry> entries;
    entries.reserve(rows.size());
    for (stored_row *row : rows) entries.emplace_back(key(*row), row);
    // Descending swaps the arguments instead of reversing the result, so rows with equal keys keep
    // their earlier order both ways.
    if (way == direction::ascending)
        std::ranges::stable_sort(entries, [&](const entry &a, const entry &b) { return less(a.first, b.first); });
    else
        std::ranges::stable_sort(entries, [&](const entry &a, const entry &b) { return less(b.first, a.first); });
    std::ranges::transform(entries, rows.begin(), &entry::second);
}

} // namespace

row_buffer::row_buffer(std::vector<column> given)
    : columns(std::move(given)), memory_(first_block, large_blocks()), texts_(std::make_unique<blocks>(first_block, large_blocks()))
{
    for (std::size_t i = 0; i < columns.size(); ++i) numbers_.insert(columns[i].name, int(i));
}

// --- Rows

stored_row *row_buffer::at(long row) const
{
    return row >= 1 && std::size_t(row) <= shown().size() ? shown()[std::size_t(row) - 1] : nullptr;
}

long row_buffer::position_of(const stored_row *row, long guess) const
{
    // A single insert or removal shifts a row by one place at most, so these three often spare the
    // full search. A row that is not shown yields the count plus one.
    for (const long near : {guess, guess + 1, guess - 1})
        if (at(near) == row) return near;
    return std::ranges::find(shown(), row) - shown().begin() + 1;
}

stored_row *row_buffer::make_row()
{
    std::pmr::polymorphic_allocator<> allocator(&memory_);
    auto *row = allocator.new_object<stored_row>();
    row->cells = allocator.allocate_object<cell>(columns.size());
    std::fill_n(row->cells, columns.size(), null_cell);
    return row;
}

void row_buffer::insert(long before, const std::vector<stored_row *> &rows)
{
    // `before` counts shown rows, so the neighbour is looked up once and then found in each list.
    // If rows 2 and 5 of all_ are shown, inserting before 2 lands in front of the fifth in all_. A
    // number out of range appends. New rows join shown_ without being tested against the filter.
    const stored_row *next = at(before);
    const auto put = [&](std::deque<stored_row *> &into) {
        into.insert(next ? std::ranges::find(into, next) : into.end(), rows.begin(), rows.end());
    };
    put(all_);
    if (filtered_) put(shown_);
}

void row_buffer::remove(long row)
{
    // The row must exist; store::delete_row checks that first.
    stored_row *gone = at(row);
    const auto position = row - 1;
    if (filtered_) {
        shown_.erase(shown_.begin() + position);
        std::erase(all_, gone);
    } else {
        all_.erase(all_.begin() + position);
    }
    // The row's memory stays, so alter can still read this flag and see that a current row is
    // gone.
    gone->is_shown = false;
    if (!gone->is_new) deleted_.push_back(gone);
}

void row_buffer::clear()
{
    // The lists are emptied before the blocks go, so that no pointer to a freed row is left in
    // them.
    all_.clear();
    deleted_.clear();
    show_again();
    memory_.release();
    texts_->release();
    text_bytes_ = overwritten_bytes_ = 0;
}

void row_buffer::keep_as_read(stored_row &row)
{
    // Just the first change takes the copy, so as_read stays at what was read. Text cells copy
    // only the address, which is why gather_texts must move the texts of as_read too.
    if (row.is_new || row.as_read) return;
    row.as_read = std::pmr::polymorphic_allocator<>(&memory_).allocate_object<cell>(columns.size());
    std::copy_n(row.cells, columns.size(), row.as_read);
}

void row_buffer::accept_as_read()
{
    deleted_.clear();
    for (stored_row *row : all_) {
        row->as_read = nullptr;
        row->is_new = false;
    }
}

bool row_buffer::is_changed(const stored_row &row, std::size_t column) const
{
    const cell now = row.cells[column], before = row.read_cells()[column];
    if (now == before) return false;
    // A text cell is an address, so the same words set again give a different cell and the bytes
    // must decide. Null has no bytes and must not reach text_of.
    const bool both_texts = columns[column].type == column_type::text && now != null_cell && before != null_cell;
    return !both_texts || text_of(now) != text_of(before);
}

bool row_buffer::is_changed(const stored_row &row) const
{
    if (row.is_new) return true;
    if (!row.as_read) return false;
    // A row set back to its first values counts as unchanged, although as_read is there.
    for (std::size_t i = 0; i < columns.size(); ++i)
        if (is_changed(row, i)) return true;
    return false;
}

// --- Filter and order

void row_buffer::show_again()
{
    filtered_ = false;
    shown_.clear();
    for (stored_row *row : all_) row->is_shown = true;
}

void row_buffer::show_only(const condition &holds)
{
    if (!holds) return show_again();
    std::deque<stored_row *> found;
    // The test covers all_, not just the rows shown now, so a new filter replaces the earlier one
    // instead of narrowing it.
    for (stored_row *one : all_)
        if (holds(row(*this, *one))) found.push_back(one);
    for (stored_row *one : all_) one->is_shown = false;
    for (stored_row *one : found) one->is_shown = true;
    shown_ = std::move(found);
    filtered_ = true;
}

void row_buffer::sort(std::size_t column, direction way, text_order order)
{
    if (all_.empty()) return;
    const auto text = [column](const stored_row &row) {
        // Nulls come first when ascending: the flag is false for them, and in the other types
        // null_cell is the lowest number.
        const cell found = row.cells[column];
        return std::pair(found != null_cell, found == null_cell ? std::string_view() : text_of(found));
    };
    if (columns[column].type != column_type::text) {
        sort_by(
            all_, way, [column](const stored_row &row) { return row.cells[column]; }, std::less<>());
    } else if (order == text_order::codes) {
        sort_by(all_, way, text, std::less<>());
    } else {
        const auto decoded = [&](const stored_row &row) {
            const auto [present, bytes] = text(row);
            return std::pair(present, QString::fromUtf8(bytes.data(), qsizetype(bytes.size())));
        };
        sort_by(all_, way, decoded,
                [](const auto &a, const auto &b) { return a.first != b.first ? b.first : compare_chinese(a.second, b.second) < 0; });
    }
    if (!filtered_) return;
    // Rebuilt from the flags, so it follows the new order without testing the filter again.
    shown_.clear();
    std::ranges::copy_if(all_, std::back_inserter(shown_), &stored_row::is_shown);
}

// --- Cells

int row_buffer::index_of(const column_id &which) const
{
    // Numbers count from 1 outside and from 0 here: number 3 gives index 2.
    if (which.name_.isEmpty()) return which.number_ >= 1 && std::size_t(which.number_) <= columns.size() ? which.number_ - 1 : -1;
    if (const auto found = numbers_.constFind(which.name_); found != numbers_.constEnd()) return *found;
    const auto same =
        std::ranges::find_if(columns, [&](const column &one) { return one.name.compare(which.name_, Qt::CaseInsensitive) == 0; });
    return same == columns.end() ? -1 : int(same - columns.begin());
}

int row_buffer::index_of_known(const column_id &which) const
{
    const int index = index_of(which);
    if (index < 0 && !columns.empty())
        note_mistake("there is no column " + (which.name_.isEmpty() ? QString::number(which.number_) : which.name_));
    return index;
}

void row_buffer::overwrite(stored_row &row, std::size_t column, cell with)
{
    keep_as_read(row);
    const cell old = std::exchange(row.cells[column], with);
    if (columns[column].type != column_type::text || old == null_cell) return;
    overwritten_bytes_ += sizeof(quint32) + text_of(old).size();
    // With 20000 bytes of texts and 100 rows of 10 columns, the limit is 4096 + 10000 + 1000 =
    // 15096. Gathering must follow the exchange, as it moves only texts that a row holds and would
    // leave `with` behind.
    if (overwritten_bytes_ > first_block + text_bytes_ / 2 + all_.size() * columns.size()) gather_texts();
}

/// Moves the texts that rows still hold into new blocks, and frees the old ones.
void row_buffer::gather_texts()
{
    // `old` keeps the former blocks alive to the end of the function, since text_of still reads
    // from them.
    const auto old = std::exchange(texts_, std::make_unique<blocks>(first_block, large_blocks()));
    text_bytes_ = overwritten_bytes_ = 0;
    const auto gather = [this](const stored_row *row) {
        for (cell *cells : {row->cells, row->as_read})
            for (std::size_t i = 0; cells && i < columns.size(); ++i)
                if (columns[i].type == column_type::text && cells[i] != null_cell) cells[i] = keep_text(text_of(cells[i]));
    };
    std::ranges::for_each(all_, gather);
    std::ranges::for_each(deleted_, gather);
}

/// The length in four bytes, then the text.
cell row_buffer::keep_text(std::string_view text)
{
    static constexpr quint32 empty = 0;
    // An empty text is not null, so it gets the address of a fixed zero length, which outlives the
    // blocks and takes no room in them.
    if (text.empty()) return reinterpret_cast<cell>(&empty);
    const auto length = quint32(text.size());
    text_bytes_ += sizeof length + text.size();
    auto *bytes = static_cast<char *>(texts_->allocate(sizeof length + text.size(), 1));
    std::memcpy(bytes, &length, sizeof length);
    std::memcpy(bytes + sizeof length, text.data(), text.size());
    return reinterpret_cast<cell>(bytes);
}

std::string_view row_buffer::text_of(cell text)
{
    const auto *bytes = reinterpret_cast<const char *>(text);
    quint32 length;
    std::memcpy(&length, bytes, sizeof length);
    return {bytes + sizeof length, length};
}

cell row_buffer::keep_decimal(std::size_t column, qint64 ten_thousandths) const
{
    static constexpr qint64 steps[] = {10000, 1000, 100, 10};
    const int places = columns[column].size;
    // Two places mean steps of 100: 1.2350, held as 12350, becomes 12400. Sizes other than 0 to 3
    // leave the number as it is.
    return places >= 0 && places < 4 ? rounded_to(ten_thousandths, steps[places]) : ten_thousandths;
}

// Julian day 10 at one second past midnight gives 864001000; day_of and time_of split it again by
// division and remainder.
cell row_buffer::keep_moment(const QDate &day, const QTime &time) { return day.toJulianDay() * day_ms + time.msecsSinceStartOfDay(); }

QDate row_buffer::day_of(cell moment) { return QDate::fromJulianDay(moment / day_ms); }

QTime row_buffer::time_of(cell moment) { return QTime::fromMSecsSinceStartOfDay(int(moment % day_ms)); }

cell row_buffer::keep(std::size_t column, const value &what)
{
    switch (columns[column].type) {
    case column_type::text: {
        const auto text = what.text();
        if (text.is_null()) return null_cell;
        const QByteArray bytes = text.value_or({}).toUtf8();
        return keep_text({bytes.constData(), std::size_t(bytes.size())});
    }
    case column_type::decimal: {
        const auto number = what.decimal();
        const bool fits = !number.is_null() && number.value_or({}).is_storable();
        return fits ? keep_decimal(column, number.value_or({}).ten_thousandths()) : null_cell;
    }
    case column_type::integer: return what.number().value_or(null_cell);
    case column_type::datetime: {
        const QDateTime moment = what.datetime().value_or({});
        return moment.isValid() ? keep_moment(moment.date(), moment.time()) : null_cell;
    }
    }
    return null_cell;
}

cell row_buffer::copy(std::size_t column, const row_buffer &from, cell other)
{
    if (other == null_cell) return null_cell;
    if (columns[column].type != from.columns[column].type) return keep(column, from.read(column, other));
    switch (columns[column].type) {
    // The address belongs to the other buffer's blocks, so the bytes are copied into this one's.
    case column_type::text: return keep_text(text_of(other));
    // Rounded again, because this column may keep fewer places.
    case column_type::decimal: return keep_decimal(column, other);
    default: return other;
    }
}

value row_buffer::read(std::size_t column, cell what) const
{
    if (what == null_cell) return {};
    switch (columns[column].type) {
    case column_type::text: {
        const std::string_view text = text_of(what);
        return QString::fromUtf8(text.data(), qsizetype(text.size()));
    }
    case column_type::decimal: return decimal::from_ten_thousandths(what);
    case column_type::integer: return what;
    case column_type::datetime: return date_time(day_of(what), time_of(what));
    }
    return {};
}

value row_buffer::read(const stored_row *row, const column_id &which) const
{
    // A missing row gives null without a note, while an unknown column in an existing row is noted
    // as a mistake.
    const int column = row ? index_of_known(which) : -1;
    return column < 0 ? value() : read(std::size_t(column), row->cells[column]);
}

nullable<QString> row::text(const column_id &column) const { return buffer_.read(&row_, column).text(); }

nullable<qint64> row::number(const column_id &column) const { return buffer_.read(&row_, column).number(); }

nullable<decimal> row::decimal(const column_id &column) const { return buffer_.read(&row_, column).decimal(); }

nullable<QDateTime> row::datetime(const column_id &column) const { return buffer_.read(&row_, column).datetime(); }

} // namespace rt
