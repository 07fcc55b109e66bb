/*
 * Lets the operator pick an entry from a list that drops below or above a cell, by pointer, by
 * keys, or by spelling it without opening the list. The class is itself the store of the entries,
 * and the area that paints them is made at the first opening and then kept. Opening highlights the
 * row of the current value, keys and pointer move the highlight, and a pick closes the list before
 * `picked` is called. Two event filters help: one on the application closes the open list when the
 * operator turns elsewhere, one on the list's window hands clicks not meant for it to the window
 * beneath.
 */
#include "runtime/grid/pick_list_p.h"

#include "runtime/controls/widgets_p.h"
#include "runtime/core/clock.h"
#include "runtime/windows/keys.h"

#include <QApplication>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QScreen>
#include <QScrollBar>
#include <QTimer>
#include <QWindow>

#include <algorithm>

namespace rt {

namespace {

const QString shown_code = "shown", stored_code = "stored";
constexpr qint64 reading_ms = 200; // nobody aims at an entry sooner than this after it has come up

definition code_table()
{
    definition table;
    table.columns = {text_column(shown_code, 100), text_column(stored_code, 100)};
    table.detail = {68, {field(shown_code, {9, 6, 900, 56})}};
    return table;
}

} // namespace

/// Closes the list when the operator goes on elsewhere.
class pick_list::outside_watcher : public QObject
{
public:
    explicit outside_watcher(pick_list &list) : list_(list) {}

protected:
    bool eventFilter(QObject *target, QEvent *event) override
    {
        // The filter sits on the whole application and so sees events of windows and other objects
        // too; the cast below holds for widgets alone.
        if (!target->isWidgetType()) return false;
        const auto *widget = static_cast<QWidget *>(target);
        const QWidget *area = list_.widget();
        switch (event->type()) {
        case QEvent::MouseButtonPress:
            // The list is a window of its own, so a press on its rows or its scroll bar leaves it
            // open.
            if (widget->window() != area) list_.close_by_press();
            break;
        case QEvent::Move:
        case QEvent::Resize:
        case QEvent::Hide:
        case QEvent::WindowDeactivate:
            // The list is placed in screen coordinates and would stay behind when the window
            // beneath it moves.
            if (widget == area->parentWidget()->window()) list_.close();
            break;
        default: break;
        }
        // The event goes on to its target, so the press that closes the list also does its work
        // there.
        return false;
    }

private:
    pick_list &list_;
};

/// The display sends the list also the clicks that were made before anybody could see it, and those that come after it has
/// gone: they are for what stands beneath.
class pick_list::late_clicks : public QObject
{
public:
    explicit late_clicks(pick_list &list) : list_(list) {}

protected:
    bool eventFilter(QObject *, QEvent *event) override
    {
        const bool presses = event->type() == QEvent::MouseButtonPress;
        if (!presses && event->type() != QEvent::MouseButtonRelease && event->type() != QEvent::MouseButtonDblClick) return false;
        const auto &mouse = static_cast<QMouseEvent &>(*event);
        if (presses) note_press(mouse);
        // Release and double click go the way of the press before them, so that one click is not
        // split between two windows.
        if (!passes_on_) return false;
        pass_on(mouse);
        return true;
    }

private:
    void note_press(const QMouseEvent &press)
    {
        const QPoint at = press.globalPosition().toPoint();
        // The first press of a double click may have closed the list, and the second would then
        // fall through to what is beneath. At an interval of 400 ms and a drag distance of 10, a
        // press 150 ms later and 2 pixels off still goes to the list.
        const bool picks_twice = !passes_on_ && press.timestamp() - pressed_ms_ < quint64(QApplication::doubleClickInterval())
                              && (at - pressed_at_).manhattanLength() < QApplication::startDragDistance();
        passes_on_ = !picks_twice && !list_.can_be_meant(at);
        pressed_at_ = at;
        pressed_ms_ = press.timestamp();
    }

    void pass_on(const QMouseEvent &mouse)
    {
        QWindow *beneath = list_.widget()->parentWidget()->window()->windowHandle();
        const QPointF at = mouse.globalPosition();
        QMouseEvent again(mouse.type(), beneath->mapFromGlobal(at), at, mouse.button(), mouse.buttons(), mouse.modifiers());
        // Sent to the window, not to a widget, so that the toolkit finds the widget under the
        // pointer itself. It is delivered before the call returns, which is why the event may live
        // on the stack.
        QCoreApplication::sendEvent(beneath, &again);
    }

    pick_list &list_;
    bool passes_on_ = false; ///< the click that was made last
    QPoint pressed_at_;
    quint64 pressed_ms_ = 0;
};

pick_list::pick_list(const edit_style &style)
    : style_(style), watcher_(std::make_unique<outside_watcher>(*this)), late_clicks_(std::make_unique<late_clicks>(*this))
{
    if (style.how == edit_style::kind::drop_down) {
        set_definition(style.list);
        return;
    }
    set_definition(code_table());
    for (const edit_style::code &one : style.codes) {
        const long row = insert_row();
        set(row, shown_code, one.shown);
        set(row, stored_code, one.stored);
    }
}

// Stands here because the two filter classes must be complete where their pointers are destroyed.
pick_list::~pick_list() = default;

QString pick_list::stored_column() const { return style_.how == edit_style::kind::drop_down ? style_.stored : stored_code; }

long pick_list::row_of(const value &stored) const
{
    const QString wanted = stored.text(), column = stored_column();
    return find(1, row_count(), [&](const rt::row &one) { return one.text(column) == wanted; });
}

void pick_list::pick_beside(const value &current, int below)
{
    if (ended_.is_entry && ended_.after == current) return;
    // Of five rows, row 5 and one below gives 5 again, and nothing is picked; a value that is in
    // no row counts as 0, so one below gives row 1. Without rows both bounds are 0, which equals
    // `now`.
    const long now = row_of(current), row = std::clamp(now + below, std::min(1L, row_count()), row_count());
    if (row != now) pick(row);
}

/// "6", "6.00" and "6%" are one number; a keypad's point may be a comma.
long pick_list::row_spelled(const QString &typed) const
{
    // "6,5%" is looked up as the number 6.5; text that gives no number is looked up as typed,
    // comma and percent sign included.
    const value number = value(QString(typed).remove('%').replace(',', '.')).decimal();
    return row_of(number.is_null() ? value(typed) : number);
}

void pick_list::spell(const QKeyEvent &key, const value &current)
{
    constexpr quint64 pause_ms = 1000;
    const quint64 now = key.timestamp() ? key.timestamp() : current_clock().monotonic_ms(); // the program may have been busy since
    // A key continues the spelling only within a second and while the cell still holds what the
    // spelling put there. With entries 1 and 12, "1" picks 1 and a "2" 300 ms later picks 12;
    // after two seconds the "2" stands alone.
    const bool goes_on = !spelled_.text.isEmpty() && now - spelled_.at_ms < pause_ms && spelled_.after == current;
    spelling next = goes_on ? spelled_ : spelling {.before = current};
    next.at_ms = now;
    if (key.key() == Qt::Key_Backspace)
        next.text.chop(1);
    else
        next.text += key.text();
    const long row = row_spelled(next.text);
    next.is_entry = row > 0;
    next.after = next.is_entry ? cell(row, stored_column()) : next.before;
    // Must come before `spelled_` is set: closing empties its text, and the next key could not
    // continue it.
    if (next.is_entry) close();
    spelled_ = next;
    if (picked && next.after != current) picked(row, next.after);
}

void pick_list::make_area(QWidget &owner)
{
    area_ = std::make_unique<rows_area>(*this);
    // Unlike a popup, a tool tip window grabs no mouse, so presses elsewhere reach their widgets
    // and the watcher has to close the list.
    area_->setParent(&owner, Qt::ToolTip | Qt::FramelessWindowHint);
    area_->setAttribute(Qt::WA_ShowWithoutActivating);
    area_->setFocusPolicy(Qt::NoFocus);
    area_->setFrameStyle(QFrame::StyledPanel | QFrame::Sunken);
    area_->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    area_->highlighted = [this](long row) { return marked_ && row == current_row(); };
    area_->pressed = [this](rows_area::spot at, QPoint) {
        if (at.row > 0) pick(at.row);
    };
    area_->moved = [this](rows_area::spot at) {
        if (style_.follows_pointer && at.row > 0 && !(marked_ && at.row == current_row())) mark(at.row);
    };
}

void pick_list::open(QWidget &owner, QRect cell, const value &current)
{
    if (!area_) make_area(owner);
    cell_ = cell;
    end_spelling();
    // A list just opened takes clicks at once; only rows that typing has changed must first have
    // stood for `reading_ms`.
    typed_at_.reset();
    forget_highlight();
    if (const long row = row_of(current)) mark(row);
    fit();
    area_->show();
    // There is no window handle before the area has been shown. Installing the same filter again
    // at a later opening does not double it.
    area_->windowHandle()->installEventFilter(late_clicks_.get());
    area_->raise();
    area_->reveal(current_row());
    qApp->installEventFilter(watcher_.get());
}

bool pick_list::is_open() const { return area_ && area_->isVisible(); }

void pick_list::close()
{
    spelled_.text.clear(); // the next key begins another
    if (!is_open()) return;
    area_->hide();
    qApp->removeEventFilter(watcher_.get());
}

void pick_list::close_by_press()
{
    close();
    closed_by_press_ = true;
    // The flag lasts until the event loop runs again, so that whatever the same press reaches next
    // can still ask for it.
    QTimer::singleShot(0, area_.get(), [this] { closed_by_press_ = false; });
}

bool pick_list::can_be_meant(QPoint on_screen) const
{
    const bool is_read = !typed_at_ || current_clock().monotonic_ms() - *typed_at_ >= reading_ms;
    return is_open() && is_read && area_->geometry().contains(on_screen);
}

/// As high as its rows, below the cell where there is room, else above it.
void pick_list::fit()
{
    const int frame = 2 * area_->frameWidth();
    const double row = area_->painter().height(section::detail);
    // An empty list still shows one line. With 12 rows of height 20, 8 lines allowed, no header
    // and a frame of 2 in all, the height is 162 and the list scrolls.
    const long lines = std::clamp(row_count(), 1L, long(style_.list_lines));
    const int height = int(std::ceil(lines * row + area_->painter().height(section::header))) + frame;
    const bool scrolls = row_count() > lines;
    const int own_width = int(std::ceil(area_->content_width())) + frame + (scrolls ? area_->verticalScrollBar()->sizeHint().width() : 0);
    const int field = cell_.width() + 2; // with the frame that shows the focus
    // `list_width` is a percentage: a cell of 100 makes a field of 102, and 150 percent of it 153.
    // A drop-down is widened further if its columns need it.
    const int width = std::max(field * style_.list_width / 100, style_.how == edit_style::kind::drop_down ? own_width : 0);

    const QScreen *screen = QGuiApplication::screenAt(cell_.center());
    const QRect room = (screen ? screen : QGuiApplication::primaryScreen())->availableGeometry();
    // In a room from 0 to 1000, a list of 300 for a cell from 800 to 820 would end at 1122, and
    // there is more room above: it goes to 499.
    const bool below = cell_.bottom() + 2 + height <= room.bottom() || cell_.top() - room.top() < room.bottom() - cell_.bottom();
    const int left = std::max(room.left(), std::min(cell_.left() - 1, room.right() - width));
    area_->setGeometry(left, below ? cell_.bottom() + 2 : cell_.top() - 1 - height, width, height);
}

void pick_list::changed(change what, long)
{
    if (!area_) return;
    if (what == change::layout) area_->layout_changed();
    area_->rows_changed();
    if (!is_open()) return;
    if (what == change::rows || what == change::order) fit();
    if (what == change::current_row) area_->reveal(current_row());
}

void pick_list::mark(long row)
{
    marked_ = true;
    scroll_to_row(row);
    // Needed even if the row was the current one already, since then only `marked_` is new.
    area_->rows_changed();
}

void pick_list::follow_typing()
{
    typed_at_ = current_clock().monotonic_ms();
    forget_highlight();
}

bool pick_list::offers_more_than(const QString &typed) const
{
    return row_count() > 1 || (row_count() == 1 && typed.compare(cell(1, stored_column()).text(), Qt::CaseInsensitive) != 0);
}

void pick_list::forget_highlight()
{
    marked_ = chosen_by_key_ = false;
    if (area_) area_->rows_changed();
}

void pick_list::pick(long row)
{
    // Read before closing and before the handler runs, either of which may change the rows.
    const value chosen = cell(row, stored_column());
    close();
    if (picked) picked(row, chosen);
}

bool pick_list::press(int key)
{
    if (!is_open()) return false;
    const long page = style_.list_lines;
    switch (key) {
    case key_up: return move_highlight(-1);
    case key_down: return move_highlight(1);
    case key_page_up: return move_highlight(-page);
    case key_page_down: return move_highlight(page);
    case key_escape: close(); return true;
    case key_enter:
    case key_tab: {
        // The row marked at opening is not picked by these keys; an arrow or page key must have
        // been pressed since. Tab reports false even after a pick, so that the caller can still
        // move on, while Enter is used up by it.
        const bool picks = chosen_by_key_ && current_row() > 0;
        if (picks) pick(current_row());
        return picks && key == key_enter;
    }
    default: return false;
    }
}

bool pick_list::move_highlight(long by)
{
    // Without a highlight the way begins just outside the rows: down from 0 to row 1, up from
    // behind the end to the last. It stops at the ends and does not wrap.
    const long from = marked_ ? current_row() : by > 0 ? 0 : row_count() + 1;
    if (row_count() > 0) mark(std::clamp(from + by, 1L, row_count()));
    chosen_by_key_ = true;
    return true;
}

} // namespace rt
