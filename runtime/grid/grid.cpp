/*
 * Joins the store to its view: `changed` passes on what happens to rows, cells and layout, and
 * calls about editing, focus and lists go to `grid_view` and its editor. Focus drives the editor:
 * the view opens the current cell's field on `getfocus`, so methods that lead there prepare the
 * cell first.
 */
#include "runtime/grid/grid.h"

#include "runtime/grid/grid_view_p.h"
#include "runtime/windows/dialogs.h"
#include "runtime/windows/window.h"

namespace rt {

grid::grid(host *where, const QString &own_name, place at, const QString &definition_name, const look &with)
    : control(where, own_name, at, {}, with), view_(std::make_unique<grid_view>(*this))
{
    if (!definition_name.isEmpty()) set_definition(definition_name);
    rows_area &area = view_->area();
    area.setFrameStyle(with.border == border::none ? int(QFrame::NoFrame) : int(QFrame::StyledPanel) | QFrame::Sunken);
    if (with.hand_pointer) area.viewport()->setCursor(Qt::PointingHandCursor);
    adopt(&area, with);
    area.installEventFilter(view_.get()); // keys are the grid's before they are the window's
}

// Defined here because the header only declares `grid_view`, which `unique_ptr` must know in full
// to delete.
grid::~grid() = default;

void grid::take_flags(const look &with) { set_scroll_bars(with.horizontal_scroll, with.vertical_scroll); }

void grid::changed(change what, long row)
{
    if (!view_) return;
    switch (what) {
    case change::layout: view_->follow_layout(); break;
    case change::cells: view_->follow_cells(row); break;
    case change::current_row:
        // The view goes first, so that a handler finds the new row's cell current; the row is then
        // asked for anew.
        view_->follow_current_row();
        rowfocuschanged.raise(current_row());
        break;
    default: view_->follow_rows();
    }
}

void grid::database_refused(const QString &reason)
{
    if (dberror.raise(reason) != 1) message_box("错误信息", reason);
}

bool grid::accept_text() { return view_->editor().accept(); }

void grid::accept_what_fits() { view_->editor().accept_what_fits(); }

QString grid::edited_text() const
{
    // Without an open field this is the stored text of the current cell.
    const cell_editor &editor = view_->editor();
    return editor.is_open() ? editor.text() : QString(text(current_row(), view_->column()));
}

QString grid::current_column() const { return view_->column(); }

void grid::set_focus_at(long row, const QString &column)
{
    // The result isn't needed: if the typed text is refused, the focus returns to that text,
    // marked for correction.
    view_->go_to(row, column);
    set_focus();
    view_->editor().mark_text();
}

void grid::come_back()
{
    // Set before the focus moves, since the field that opens on arrival uses it up.
    view_->editor().comes_back = true;
    set_focus();
}

void grid::next_cell()
{
    // `step` is false only where no cell follows; after a refused text it is true, and the focus
    // stays.
    if (!view_->step(true)) host_window().focus_next();
}

void grid::previous_cell()
{
    if (!view_->step(false)) host_window().focus_previous();
}

void grid::open_list() { view_->open_list(); }

void grid::show_matches() { view_->show_matches(); }

store *grid::list(const QString &column)
{
    pick_list *found = view_->list(column);
    // The view also keeps lists of fixed codes, which are not handed out.
    return found && found->style().how == edit_style::kind::drop_down ? found : nullptr;
}

long grid::picked_row() const { return view_->editor().picked_row(); }

place grid::cell_place(long row, const QString &object) const
{
    const rows_area &area = view_->area();
    const QRect box = area.object_box(row, object);
    // An object that has no visible box gives an empty place.
    if (box.isEmpty()) return {};
    const QPoint corner = area.viewport()->mapTo(host_window().host_widget(), box.topLeft());
    return {units::x_from_pixels(corner.x()), units::y_from_pixels(corner.y()), units::x_from_pixels(box.width()),
            units::y_from_pixels(box.height())};
}

void grid::set_scroll_bars(bool horizontal, bool vertical)
{
    rows_area &area = view_->area();
    area.setHorizontalScrollBarPolicy(horizontal ? Qt::ScrollBarAsNeeded : Qt::ScrollBarAlwaysOff);
    area.setVerticalScrollBarPolicy(vertical ? Qt::ScrollBarAsNeeded : Qt::ScrollBarAlwaysOff);
    area.let_wheel_scroll = vertical;
}

// Keeps the column. It also fails when the text being typed doesn't fit, as `go_to` accepts that
// before it changes rows.
bool grid::scroll_to_row(long row) { return row > 0 && row <= row_count() && view_->go_to(row, view_->column()); }

} // namespace rt
