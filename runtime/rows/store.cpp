/*
 * Gives callers a layout and its rows, which lie in a buffer that several stores may share. Each
 * store has its own layout, current row and highlights. Inserting, deleting, copying, filtering
 * and sorting go through alter, which corrects the current row of each view before telling them; a
 * changed cell needs only tell. A notice may end sharing, so the buffer is held by a shared
 * pointer meanwhile and views are checked again. When the owner of a buffer leaves, the other
 * views get empty rows of their own.
 */
#include "runtime/rows/store.h"

#include "runtime/core/mistakes.h"
#include "runtime/core/text.h"
#include "runtime/rows/row_buffer_p.h"
#include "runtime/rows/store_state_p.h"
#include "runtime/windows/registry.h"

#include <QLoggingCategory>

#include <algorithm>

namespace rt {

namespace {

bool have_same_columns(const row_buffer &a, const row_buffer &b)
{
    // Names must match exactly and in the same order; sizes may differ.
    return std::ranges::equal(a.columns, b.columns, [](const column &x, const column &y) { return x.name == y.name && x.type == y.type; });
}

/// A null, and what an emptied field of any kind holds.
bool is_empty(const value &what)
{
    const auto *text = std::get_if<QString>(&what.held());
    const auto *moment = std::get_if<QDateTime>(&what.held());
    return what.is_null() || (text && trim(*text).isEmpty()) || (moment && !moment->isValid());
}

// Goes by position in the variant, so it must follow any change in the order of the alternatives.
bool is_number_value(const value &what) { return what.held().index() >= 2 && what.held().index() <= 4; }

QString type_name(const column &of)
{
    switch (of.type) {
    case column_type::text: return QString("char(%1)").arg(of.size);
    case column_type::decimal: return QString("decimal(%1)").arg(of.size);
    case column_type::integer: return "long";
    case column_type::datetime: return "datetime";
    }
    return {};
}

} // namespace

// --- What a view keeps for itself

store::state::state(store &owner) : owner(owner) { show_new_rows(); }

void store::state::show_new_rows()
{
    buffer = std::make_shared<row_buffer>(layout.columns);
    buffer->owner = &owner;
    buffer->views = {&owner};
    current = 0;
    // These point at rows of the former buffer.
    highlighted.clear();
}

void store::state::leave()
{
    // This must come before the erase: dismiss_views spares the first in the list, which would
    // then be a view instead of the owner.
    if (buffer->owner == &owner) dismiss_views();
    std::erase(buffer->views, &owner);
    show_new_rows();
}

void store::state::dismiss_views()
{
    const std::shared_ptr<row_buffer> rows = buffer;
    while (rows->views.size() > 1) {
        store *view = rows->views.back();
        // Taken off the list before it is told, so that a nested call does not find it there.
        rows->views.pop_back();
        view->state_->show_new_rows();
        view->changed(change::rows, 0);
    }
}

void store::state::tell(change what, long row)
{
    const std::shared_ptr<row_buffer> rows = buffer;
    const std::vector<store *> views = rows->views; // a view may come or go meanwhile
    for (store *view : views)
        if (std::ranges::find(rows->views, view) != rows->views.end()) view->changed(what, row);
}

// `apply` must not free rows, because the remembered pointers are read after it; reset, which
// frees them, goes through forget_rows instead.
void store::state::alter(change what, long row, const std::function<void(row_buffer &)> &apply)
{
    const std::shared_ptr<row_buffer> rows = buffer;
    std::vector<std::pair<store *, const stored_row *>> current_before;
    for (store *view : rows->views) current_before.emplace_back(view, rows->at(view->state_->current));
    apply(*rows);

    std::vector<store *> moved;
    for (const auto &[view, before] : current_before) {
        const long count = long(rows->shown().size());
        long &now = view->state_->current;
        // A row still shown is followed by its pointer: with row 3 current, an insert before 2
        // makes it 4. Otherwise the number stays, held within the rows: deleting row 3 of 3 gives
        // 2, and no rows give 0. A store without a current row gets row 1 once there are rows.
        now = before && before->is_shown ? rows->position_of(before, now) : std::clamp(now, std::min(1L, count), count);
        // Only a different row counts as a move; a new number for the same row does not.
        if (rows->at(now) != before) moved.push_back(view);
    }
    tell(what, row);
    for (store *view : moved)
        if (std::ranges::find(rows->views, view) != rows->views.end()) view->changed(change::current_row, view->current_row());
}

void store::state::forget_rows()
{
    // Highlights are pointers into the memory that clear frees, so each view drops them first.
    for (store *view : buffer->views) {
        view->state_->highlighted.clear();
        view->state_->current = 0;
    }
    buffer->clear();
}

// --- Definition

store::store() : state_(std::make_unique<state>(*this)) {}
store::store(const QString &definition_name) : store() { set_definition(definition_name); }

store::store(const rt::definition &layout) : store() { set_definition(layout); }

// Without this a shared buffer would go on telling a store that is gone.
store::~store() { state_->leave(); }

bool store::set_definition(const QString &name)
{
    const rt::definition *found = find_definition(name);
    set_definition(found ? *found : rt::definition());
    // Set after the call, because the overload clears the name. An unknown name leaves the store
    // with an empty definition.
    if (found) state_->name = name;
    if (!found) note_mistake("there is no definition " + name);
    return found;
}

void store::set_definition(const rt::definition &layout)
{
    state_->name.clear();
    // Must be in place before leave, which makes the new buffer from these columns.
    state_->layout = layout;
    state_->leave();
    changed(change::layout, 0);
    changed(change::rows, 0);
}

const definition &store::layout() const { return state_->layout; }

const QString &store::definition_name() const { return state_->name; }

std::vector<column_info> store::columns() const
{
    std::vector<column_info> found;
    for (const column &one : state_->layout.columns) {
        const rt::object *cell = state_->layout.find(one.name);
        // Column `price` has its cell under `price` and its heading under `price_t`; either may be
        // missing.
        const rt::object *header = state_->layout.find(one.name + "_t");
        found.push_back({one.name, type_name(one), cell ? cell->at.width : 0, cell && cell->look.visible,
                         cell ? cell->look.format : QString(), header ? header->text : QString()});
    }
    return found;
}

// -1 becomes 0, so 0 means no such column.
int store::column_number(const QString &name) const { return state_->buffer->index_of(name) + 1; }

object_access store::object(const QString &name) { return {*this, state_->layout.find(name)}; }

void store::set_page(const page_setting &page) { state_->layout.page = page; }

// --- Rows

long store::row_count() const { return long(state_->buffer->shown().size()); }

long store::current_row() const { return state_->current; }

long store::insert_row(long before)
{
    // A number outside the rows appends: with 5 rows, 0 and 9 both give 6.
    const long number = before >= 1 && before <= row_count() ? before : row_count() + 1;
    state_->alter(change::rows, number, [&](row_buffer &rows) {
        stored_row *fresh = rows.make_row();
        const std::vector<column> &columns = state_->layout.columns;
        for (std::size_t i = 0; i < columns.size(); ++i) fresh->cells[i] = rows.keep(i, columns[i].initial);
        rows.insert(number, {fresh});
    });
    return number;
}

bool store::delete_row(long row)
{
    if (!state_->buffer->at(row)) return false;
    state_->alter(change::rows, row, [row](row_buffer &rows) { rows.remove(row); });
    return true;
}

void store::reset()
{
    state_->forget_rows();
    state_->tell(change::rows, 0);
}

bool store::copy_rows(long from, long to, store &target, long before) const
{
    from = std::max(from, 1L);
    to = std::min(to, row_count());
    if (from > to) return false;

    const std::shared_ptr<row_buffer> source = state_->buffer;
    target.state_->alter(change::rows, 0, [&](row_buffer &rows) {
        std::vector<stored_row *> copies;
        for (long number = from; number <= to; ++number) {
            copies.push_back(rows.make_row());
            // Columns pair up by position, not by name, and those beyond the source's stay null.
            for (std::size_t i = 0; i < std::min(rows.columns.size(), source->columns.size()); ++i)
                copies.back()->cells[i] = rows.copy(i, *source, source->at(number)->cells[i]);
        }
        // Inserted after all copies are made, since the target may share these rows and the
        // numbers being read would shift.
        rows.insert(before, copies);
    });
    return true;
}

bool store::scroll_to_row(long row)
{
    if (!state_->buffer->at(row)) return false;
    if (std::exchange(state_->current, row) != row) changed(change::current_row, row);
    return true;
}

void store::select_row(long row, bool on)
{
    auto &highlighted = state_->highlighted;
    // Row 0 means all: turning on takes the shown rows, turning off clears hidden ones too.
    // Pointers are kept, so a highlight stays with its row through a sort.
    if (row == 0 && !on) highlighted.clear();
    if (row == 0 && on) highlighted.insert(state_->buffer->shown().begin(), state_->buffer->shown().end());
    if (const stored_row *one = state_->buffer->at(row); one && on) highlighted.insert(one);
    if (const stored_row *one = state_->buffer->at(row); one && !on) highlighted.erase(one);
    changed(change::highlight, row);
}

bool store::is_selected(long row) const { return state_->highlighted.contains(state_->buffer->at(row)); }

// --- Cells

value store::cell(long row, const column_id &column) const { return state_->buffer->read(state_->buffer->at(row), column); }

nullable<QString> store::text(long row, const column_id &column) const { return cell(row, column).text(); }

nullable<qint64> store::number(long row, const column_id &column) const { return cell(row, column).number(); }

nullable<decimal> store::decimal(long row, const column_id &column) const { return cell(row, column).decimal(); }

nullable<QDateTime> store::datetime(long row, const column_id &column) const { return cell(row, column).datetime(); }

bool store::set(long row, const column_id &which, const value &to)
{
    row_buffer &rows = *state_->buffer;
    stored_row *found = rows.at(row);
    const int column = rows.index_of_known(which);
    if (!found || column < 0) return false;

    const rt::cell kept = rows.keep(std::size_t(column), to);
    // A null made from something that was not empty means the column could not hold it, so the old
    // value stays.
    if (kept == null_cell && !is_empty(to)) return false;
    rows.overwrite(*found, std::size_t(column), kept);
    state_->tell(change::cells, row);
    return true;
}

// --- Search and order

long store::find(long from, long to, const condition &holds) const
{
    const std::shared_ptr<row_buffer> rows = state_->buffer;
    // The range is cut to the shown rows, and an empty one gives 0, as when nothing is found.
    for (long number = std::max(from, 1L); number <= std::min(to, row_count()); ++number)
        if (holds(row(*rows, *rows->at(number)))) return number;
    return 0;
}

void store::filter(const condition &shown)
{
    state_->alter(change::rows, 0, [&](row_buffer &rows) { rows.show_only(shown); });
}

void store::sort(const column_id &which, direction way, text_order order)
{
    const int column = state_->buffer->index_of_known(which);
    if (column < 0) return;
    state_->alter(change::order, 0, [&](row_buffer &rows) { rows.sort(std::size_t(column), way, order); });
}

int store::compare(const value &a, const value &b, text_order order)
{
    const auto sign = [](auto ordering) { return ordering < 0 ? -1 : ordering > 0 ? 1 : 0; };
    // Null against a value gives 0 - 1 = -1 and two nulls give 0, so nulls come first, as in
    // row_buffer::sort.
    if (a.is_null() || b.is_null()) return int(b.is_null()) - int(a.is_null());
    if (is_number_value(a) && is_number_value(b)) return sign(a.decimal().value_or(0) <=> b.decimal().value_or(0));
    const auto *first = std::get_if<QDateTime>(&a.held());
    const auto *second = std::get_if<QDateTime>(&b.held());
    if (first && second) return *first < *second ? -1 : *second < *first ? 1 : 0;
    if (order == text_order::chinese) return sign(compare_chinese(a.text(), b.text()));
    return sign(QString(a.text()).toUtf8().compare(QString(b.text()).toUtf8()));
}

// --- Sharing

bool store::share(store &view)
{
    if (&view == this || !have_same_columns(*state_->buffer, *view.state_->buffer)) return false;
    // Without this, a view that owns the rows would dismiss the others, this store included,
    // before joining.
    if (view.state_->buffer == state_->buffer) return true;
    // The view gives up its own rows here, and if others shared them, they are dismissed.
    view.state_->leave();
    view.state_->buffer = state_->buffer;
    state_->buffer->views.push_back(&view);
    view.state_->current = std::min(1L, row_count());
    view.changed(change::rows, 0);
    if (view.current_row() > 0) view.changed(change::current_row, view.current_row());
    return true;
}

void store::end_sharing()
{
    // The owner keeps the rows while its views start empty; any other store leaves alone and
    // starts empty itself.
    if (state_->buffer->owner == this) return state_->dismiss_views();
    state_->leave();
    changed(change::rows, 0);
}

void store::changed(change, long) {}
void store::database_refused(const QString &) {}

} // namespace rt
