#include "runtime/grid/grid_view_p.h"

#include "runtime/controls/widgets_p.h"
#include "runtime/windows/keys.h"
#include "runtime/windows/toolkit_p.h"
#include "runtime/windows/window.h"

#include <QApplication>
#include <QKeyEvent>
#include <QScrollBar>

#include <algorithm>

namespace rt {

namespace {

bool is_ticked(const object &of) { return of.look.edit.how == edit_style::kind::check_box; }

/// Whether its text stands in a field while it is the current cell.
bool has_field(const object &of) { return !is_ticked(of) && of.look.edit.typing; }

bool is_enterable(const object *of) { return of && of->kind == object_kind::column && of->look.tab > 0 && of->look.visible; }

} // namespace

grid_view::grid_view(grid &owner) : owner_(owner), area_(new rows_area(owner))
{
    area_->setParent(owner.parent().host_widget());
    editor_ = std::make_unique<cell_editor>(owner, *area_);
    editor_->key = [this](QKeyEvent &event) { return press_key(event); };
    editor_->types = [this] { show_change(); };
    area_->highlighted = [this](long row) { return owner_.is_selected(row); };
    area_->scrolled = [this] { show_mark(); };
    area_->enabled_or_disabled = [this] { edit(); };
    area_->pressed = [this](rows_area::spot at, QPoint point) { press(at, point); };
    area_->released = [this] { owner_.released.raise(); };
    area_->doubleclicked = [this](rows_area::spot at, QPoint point) {
        owner_.doubleclicked.raise(units::x_from_pixels(point.x()), units::y_from_pixels(point.y()), at.row, at.name());
    };
    area_->middle_pressed = [this](rows_area::spot at, QPoint in_rows) {
        if (open_field(at)) area_->hand_over_to(editor_->field_at(in_rows));
    };
    area_->menu_wanted = [this](rows_area::spot at, QPoint on_screen) {
        if (open_field(at)) editor_->open_menu(on_screen);
    };
    area_->moved = [this](rows_area::spot at) { owner_.mousemove.raise(at.row, at.name()); };
    owner_.getfocus += [this] { edit(); };
    owner_.losefocus += [this] { focus_left(); };
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget *, QWidget *now) { deliver([&] { follow_focus(control::of(now)); }); });
}

grid_view::~grid_view()
{
    const quiet_focus quiet;
    editor_.reset();
}

// --- The current cell

/// The cells of a row that can be entered, in tab order.
std::vector<const object *> grid_view::stops() const
{
    std::vector<const object *> found;
    for (const object &one : owner_.layout().detail.objects)
        if (is_enterable(&one)) found.push_back(&one);
    std::ranges::stable_sort(found, {}, [](const object *one) { return one->look.tab; });
    return found;
}

/// The current cell: the first that can be entered until the operator or code chose another.
const object *grid_view::cell()
{
    const object *now = area_->painter().cell(column_);
    if (is_enterable(now)) return now;
    const std::vector<const object *> all = stops();
    column_ = all.empty() ? QString() : all.front()->name;
    return all.empty() ? nullptr : all.front();
}

const QString &grid_view::column()
{
    cell();
    return column_;
}

bool grid_view::go_to(long row, const QString &column)
{
    if (row != owner_.current_row() || column != column_) {
        if (!editor_->accept()) return false;
        close_lists();
        end_spelling();
        const QString before = column_;
        if (is_enterable(area_->painter().cell(column))) column_ = column;
        if (row != owner_.current_row() && !owner_.store::scroll_to_row(row)) {
            column_ = before;
            return false;
        }
    }
    area_->reveal(row, cell());
    edit();
    return true;
}

/// The same for the operator's hands.
bool grid_view::walk_to(long row, const QString &column)
{
    const bool stays = row == owner_.current_row() && column == column_;
    return (stays || editor_->accept_to_go_on()) && go_to(row, column);
}

bool grid_view::step(bool forward)
{
    const std::vector<const object *> all = stops();
    if (all.empty()) return false;
    const auto now = std::ranges::find(all, column(), &object::name);
    const long row = owner_.current_row();
    const long next_row = row + (forward ? 1 : -1);
    if (forward ? now + 1 != all.end() : now != all.begin())
        walk_to(row, (*(forward ? now + 1 : now - 1))->name);
    else if (next_row < 1 || next_row > owner_.row_count())
        return false;
    else
        walk_to(next_row, (forward ? all.front() : all.back())->name);
    return true;
}

/// Opens the current cell's field while the grid has the focus; one whose text was not taken over stays open without it.
void grid_view::edit()
{
    const long row = owner_.current_row();
    const bool keeps_field = looks_elsewhere_ && editor_->is_at(row, column_); // a new one would take the keyboard from there
    const bool ready = row > 0 && owner_.is_enabled() && (owner_.has_focus() || keeps_field);
    const object *now = ready ? cell() : nullptr;
    const bool there = editor_->is_at(row, column_);
    if (now && has_field(*now)) {
        if (!there) editor_->open(row, *now);
    } else if (now || !there || !editor_->is_touched()) {
        editor_->close();
    }
    show_mark();
}

void grid_view::show_mark()
{
    if (editor_->is_open()) return editor_->place();
    const long row = owner_.current_row();
    const bool marked = row > 0 && owner_.is_enabled() && owner_.has_focus() && cell();
    area_->mark(marked ? area_->cell_box(row, *cell()) : QRect());
}

/// The field goes, unless it holds a text that does not fit or the operator only looks at another window.
void grid_view::focus_left()
{
    close_lists();
    if (editor_->is_changing()) return;
    looks_elsewhere_ = looks_at_another_window(*area_);
    if (editor_->has_focus() || looks_elsewhere_) return editor_->accept_for_now();
    end_spelling();
    if (!editor_->accept_on_leaving() || editor_->has_focus()) return;
    editor_->close();
    show_mark();
}

/// From another window he may come back to another control.
void grid_view::follow_focus(const control *now)
{
    if (!looks_elsewhere_ || !now || &now->host_window() != &owner_.host_window()) return;
    looks_elsewhere_ = false;
    if (now != &owner_) focus_left();
}

/// Without rows there is no current cell; the first row to come begins at its first one.
void grid_view::follow_rows()
{
    if (owner_.row_count() == 0) column_.clear();
    area_->rows_changed();
    follow_current_row();
}

void grid_view::follow_cells(long row)
{
    area_->cells_changed(row);
    editor_->cell_written();
}

void grid_view::follow_layout()
{
    area_->layout_changed();
    std::erase_if(lists_, [this](const auto &one) {
        const object *of = area_->painter().cell(one.first);
        return !of || of->look.edit.list != one.second->style().list;
    });
    editor_->look_changed();
    follow_current_row();
}

void grid_view::follow_current_row()
{
    edit();
    editor_->cell_written();
}

// --- The operator's hands

void grid_view::press(const rows_area::spot &at, QPoint point)
{
    const QString name = at.name();
    const auto list = lists_.find(name);
    const bool list_was_open = list != lists_.end() && list->second->closed_by_this_press();
    const bool is_beside = is_beside_cells(at), was_open = editor_->is_at(at.row, name);
    if (is_beside)
        owner_.host_window().bring_to_front();
    else if (!owner_.has_focus())
        owner_.set_focus();
    if (owner_.clicked.raise(units::x_from_pixels(point.x()), units::y_from_pixels(point.y()), at.row, name) == 1) return;
    if (is_beside || at.row < 1 || at.row > owner_.row_count()) return;

    const bool entered = is_enterable(area_->painter().cell(name));
    if (!walk_to(at.row, entered ? name : column_) || !entered || column_ != name) return;
    const object &pressed = *cell();
    if (is_ticked(pressed)) tick(at.row, pressed);
    QWidget *field = editor_->field_at(point - area_->viewport()->pos());
    if (field && !was_open) editor_->look_closed();
    area_->hand_over_to(field);
    if (has_list(pressed) && !list_was_open && !field) open_list();
}

/// There a form leaves the keyboard where it is, unless a total leads to another row; a list takes it wherever it is clicked.
bool grid_view::is_beside_cells(const rows_area::spot &at) const
{
    const bool is_form = std::ranges::any_of(stops(), [](const object *one) { return has_field(*one); });
    const object *hit = area_->painter().cell(at.name());
    return is_form && !is_enterable(hit) && (!hit || at.row == owner_.current_row());
}

/// For a click that means the cell's field alone.
bool grid_view::open_field(const rows_area::spot &at)
{
    if (at.row < 1 || !is_enterable(at.what) || !has_field(*at.what)) return false;
    if (!owner_.has_focus()) owner_.set_focus();
    return walk_to(at.row, at.name());
}

bool grid_view::eventFilter(QObject *, QEvent *event)
{
    return event->type() == QEvent::KeyPress && press_key(*static_cast<QKeyEvent *>(event));
}

/// True when the key means nothing more to the field.
bool grid_view::press_key(QKeyEvent &event)
{
    const bool spells = event.key() == Qt::Key_Backspace || (types_text(event) && event.text() != "\r");
    if (!spells && !only_changes_others(event)) end_spelling();
    bool done = false;
    deliver([&] { done = handle_key(to_key(event), to_modifiers(event)) || (spells && spell(event)); });
    return done;
}

bool grid_view::handle_key(int key, int modifiers)
{
    const auto list = lists_.find(column_);
    if (list != lists_.end() && !modifiers && list->second->press(key)) return true;
    if (owner_.keydown.raise(key, modifiers) == 1) return true;

    const object *now = cell();
    const bool lines = editor_->is_open() && now && now->look.edit.how == edit_style::kind::lines;
    const bool down = key == key_down;
    switch (key) {
    case key_tab: modifiers &with_shift ? owner_.previous_cell() : owner_.next_cell(); return true;
    case key_enter: return (!(modifiers & with_control) && owner_.enterkey.raise() == 1) || !lines;
    case key_f1 + 3: return open_list();
    case key_up:
    case key_down:
        if (modifiers & with_alt) return open_list() || true;
        if (lines) return false;
        if (now && has_list(*now) && !has_field(*now))
            step_entry(down ? 1 : -1);
        else
            move_row(down ? 1 : -1);
        return true;
    case ' ':
        if (!now || !is_ticked(*now) || owner_.current_row() < 1) return false;
        tick(owner_.current_row(), *now);
        return true;
    default: return !lines && move_with_key(key);
    }
}

/// Keys that leave the cell; in a field the sideways ones are its own.
bool grid_view::move_with_key(int key)
{
    const bool in_field = editor_->is_open();
    const auto scroll = [&](QScrollBar::SliderAction action) {
        const bool has_bar = area_->horizontalScrollBarPolicy() != Qt::ScrollBarAlwaysOff;
        if (!in_field && has_bar) area_->horizontalScrollBar()->triggerAction(action);
        return !in_field;
    };
    switch (key) {
    case key_page_up: move_row(-area_->rows_in_view()); return true;
    case key_page_down: move_row(area_->rows_in_view()); return true;
    case key_home:
        if (!in_field) move_row(-owner_.row_count());
        return !in_field;
    case key_end:
        if (!in_field) move_row(owner_.row_count());
        return !in_field;
    case key_left: return scroll(QScrollBar::SliderSingleStepSub);
    case key_right: return scroll(QScrollBar::SliderSingleStepAdd);
    default: return false;
    }
}

/// What keys change is seen, and its list hangs there. While a button is down the rows stay beneath the hand: a press elsewhere
/// also finishes a text that is being composed.
void grid_view::show_change()
{
    const long row = owner_.current_row();
    const object *now = cell();
    if (!now || QGuiApplication::mouseButtons() || area_->viewport()->rect().contains(area_->cell_box(row, *now))) return;
    close_lists();
    area_->reveal(row, now);
}

void grid_view::move_row(long by)
{
    const long count = owner_.row_count();
    if (count > 0) go_to(std::clamp(owner_.current_row() + by, 1L, count), column_);
}

void grid_view::tick(long row, const object &box)
{
    const edit_style &style = box.look.edit;
    if (style.display_only) return;
    show_change();
    const QString to = owner_.text(row, box.name) == style.on ? style.off : style.on;
    editor_->change(row, QString(box.name), to, to);
}

// --- Lists

pick_list *grid_view::list(const QString &column)
{
    const auto known = lists_.find(column);
    if (known != lists_.end()) return known->second.get();
    const object *of = area_->painter().cell(column);
    if (!of || (of->look.edit.how != edit_style::kind::drop_down && of->look.edit.how != edit_style::kind::code_table)) return nullptr;

    auto made = std::make_unique<pick_list>(of->look.edit);
    made->picked = [this, column](long row, const value &chosen) {
        show_change();
        editor_->change(owner_.current_row(), column, chosen, chosen.text(), row);
    };
    return (lists_[column] = std::move(made)).get();
}

bool grid_view::open_list()
{
    const long row = owner_.current_row();
    if (row < 1 || !owner_.is_enabled() || !cell() || !has_list(*cell())) return false;
    const QString of = column_;
    owner_.dropdown.raise(of);
    pick_list *opening = list(of);
    if (!opening || !cell() || column_ != of || owner_.current_row() != row) return false;
    opening->open(*area_, on_screen(*cell()), owner_.cell(row, of));
    return true;
}

/// A cell of the current row.
QRect grid_view::on_screen(const object &of) const
{
    const QRect box = area_->cell_box(owner_.current_row(), of);
    return {area_->viewport()->mapToGlobal(box.topLeft()), box.size()};
}

void grid_view::show_matches()
{
    pick_list *of = editor_->is_open() && has_list(*cell()) ? list(column_) : nullptr;
    if (!of) return;
    if (!of->offers_more_than(editor_->text())) return of->close();
    if (!of->is_open()) of->open(*area_, on_screen(*cell()), value());
    of->follow_typing();
}

void grid_view::close_lists()
{
    for (auto &[name, list] : lists_) list->close();
}

void grid_view::end_spelling()
{
    const auto list = lists_.find(column_);
    if (list != lists_.end()) list->second->end_spelling();
}

/// Lists of fixed codes have none to spell.
bool grid_view::spell(const QKeyEvent &key)
{
    const object *now = cell();
    const long row = owner_.current_row();
    if (row < 1 || !now || now->look.edit.how != edit_style::kind::drop_down || has_field(*now)) return false;
    show_change(); // first, since it closes the lists, which ends what is spelled there
    list(column_)->spell(key, owner_.cell(row, column_));
    return true;
}

/// To the next or previous entry of a list whose field takes no typing.
void grid_view::step_entry(int by)
{
    const long row = owner_.current_row();
    if (row > 0) list(column_)->pick_beside(owner_.cell(row, column_), by);
}

} // namespace rt
