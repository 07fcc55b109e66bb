/*
 * Puts an edit field over one grid cell and carries what is typed there back into the store.
 * `open` builds the field, typing sets `touched_`, and the accepting methods read the text by the
 * column's type and hand a differing value to `change`, which raises `itemchanged` and then
 * stores. `changing_` points at the change whose event is running, and `keeps_text_` keeps the
 * field from being reloaded or marked while handlers work on its cell. Since handlers can move or
 * close the field, the code checks `is_at` before it touches the text again.
 */
#include "runtime/grid/cell_editor_p.h"

#include "runtime/controls/line_field_p.h"
#include "runtime/controls/widgets_p.h"
#include "runtime/core/text.h"
#include "runtime/grid/multi_line_field_p.h"
#include "runtime/rows/shown_text.h"
#include "runtime/windows/dialogs.h"
#include "runtime/windows/loop_p.h"
#include "runtime/windows/toolkit_p.h"

#include <QApplication>
#include <QInputMethod>
#include <QKeyEvent>
#include <QScopeGuard>
#include <QScrollBar>

namespace rt {

namespace {

constexpr int line_edit_margin = 2; // the toolkit's own, left and right of the text

entry_rules rules_of(const edit_style &style)
{
    return {.mask = style.how == edit_style::kind::mask ? style.mask : QString(),
            .limit = style.limit,
            .upper_case = style.upper_case,
            .composing = style.composing};
}

bool is_number_type(const value &held)
{
    return std::holds_alternative<decimal>(held.held()) || std::holds_alternative<double>(held.held());
}

// One text among the two is enough to compare both as text; only otherwise does `store::compare`
// decide.
bool same(const value &a, const value &b)
{
    const bool text = std::holds_alternative<QString>(a.held()) || std::holds_alternative<QString>(b.held());
    return text ? QString(a.text()) == QString(b.text()) : store::compare(a, b) == 0;
}

} // namespace

QString text_to_edit(const object &of, const value &held)
{
    if (held.is_null()) return {};
    const cell_look &look = of.look;
    QString pattern = look.edit.how == edit_style::kind::mask ? look.edit.mask : look.format;
    // Grouping commas would be in the way while typing, so a pattern `#,##0.00` is used as
    // `###0.00`.
    if (is_number_type(held)) return format(held, pattern.remove(','));
    if (std::holds_alternative<QDateTime>(held.held())) return format(held, pattern.isEmpty() ? "yyyy-mm-dd" : pattern);
    return held.text();
}

// Blank text is a valid null in any column but a text one, which keeps what was typed, spaces
// included. In an integer column "-" gives true and null, "3.0" is taken, and "3.5" is refused
// because rounding changes it. Whenever the result is false, `into` is null.
bool read_text(column_type type, const QString &typed, value &into)
{
    into = value();
    if (type == column_type::text) {
        into = typed;
        return true;
    }
    const QString text = trim(typed);
    if (text.isEmpty()) return true;
    if (type == column_type::datetime) {
        into = value(text).datetime();
        return !into.is_null();
    }
    const QString number = without_grouping(text);
    if (QString("-.").contains(number)) return true; // begun, but without a digit
    if (!is_number(number)) return false;
    const decimal read = decimal::parse(number);
    if (!read.is_storable() || (type == column_type::integer && read != read.rounded(0))) return false;
    into = read;
    return true;
}

cell_editor::cell_editor(grid &owner, rows_area &area) : owner_(owner), area_(area) {}

cell_editor::~cell_editor()
{
    // The frame is a child of the viewport, which owns it, so only the filter is taken off here.
    if (field_) field_->removeEventFilter(this);
}

// --- The field

void cell_editor::open(long row, const object &of)
{
    close();
    row_ = row;
    column_ = of.name;
    frame_ = new QWidget(area_.viewport());
    if (of.look.edit.how == edit_style::kind::lines)
        make_lines();
    else
        make_line(of);
    // The look comes first: `load` needs the entry rules in force, and `place` measures with the
    // font set here.
    apply_look(of);
    load();
    place();
    field_->installEventFilter(this);
    field_->setAttribute(Qt::WA_NoMousePropagation); // the area may have handed it the click
    frame_->show();

    // Moving the focus from the area into its own field is no arrival at the grid; while this
    // lives, `eventFilter` raises neither `getfocus` nor `losefocus`.
    const quiet_focus quiet;
    area_.setFocusProxy(field_);
    field_->setFocus(Qt::OtherFocusReason);
    // Both are used up by this opening, whether or not the caret goes back, so an old place can't
    // turn up in a later one.
    const typing_place left = std::exchange(was_typing_at_, {});
    if (std::exchange(comes_back, false)) put_caret_back(left);
}

void cell_editor::make_line(const object &of)
{
    auto *line = new line_field(frame_);
    line->setFrame(false);
    line->setEchoMode(of.look.edit.how == edit_style::kind::password ? QLineEdit::Password : QLineEdit::Normal);
    line->setAlignment(to_qt(of.look.align));
    connect(line, &QLineEdit::textEdited, this, [this] { typed(); });
    field_ = line;
}

void cell_editor::make_lines()
{
    auto *lines = new multi_line_field(frame_);
    // Unlike `textEdited` of a line, this signal also comes when code sets the text, which is why
    // `set_text` blocks it.
    connect(lines, &QTextEdit::textChanged, this, [this] { typed(); });
    field_ = lines;
}

void cell_editor::apply_look(const object &of)
{
    const cell_look &look = of.look;
    // The field has to hide the cell's painted text beneath it, so a transparent cell gets the
    // window's background.
    const long background = look.background == colour::transparent ? colour::window_background : look.background;
    QPalette palette = frame_->palette();
    palette.setColor(QPalette::Base, to_qcolor(background));
    palette.setColor(QPalette::Window, to_qcolor(background));
    palette.setColor(QPalette::Text, to_qcolor(look.colour));
    frame_->setPalette(palette);
    frame_->setAutoFillBackground(true);
    field_->setFont(area_.painter().font(of));

    if (auto *line = dynamic_cast<line_field *>(field_)) {
        line->setReadOnly(look.edit.display_only);
        line->set_rules(rules_of(look.edit));
    } else {
        auto *lines = static_cast<multi_line_field *>(field_);
        lines->setReadOnly(look.edit.display_only);
        lines->limit = look.edit.limit;
        lines->space_lines();
    }
}

// The frame covers the cell and the field only its text, so that typed text stands where the
// painted text stood. Called again whenever the cell has moved; does nothing without a field or
// when the column is gone.
void cell_editor::place()
{
    const object *of = cell();
    if (!frame_ || !of) return;
    QRect box = area_.cell_box(row_, *of);
    // The painter reckons within the row's design, the box within the viewport. An object designed
    // at y 4 whose cell box begins at y 64 has its text moved down by 60; the second argument is
    // the height by which the cell exceeds its design.
    const QRectF text = area_.painter()
                            .text_box(*of, box.height() - area_.painter().box(of->at).height())
                            .translated(QPointF(box.topLeft()) - area_.painter().box(of->at).topLeft());
    // The frame ends behind the text to leave the list's arrow uncovered; `field_at` takes a press
    // right of this edge for one on the arrow.
    if (has_list(*of)) box.setRight(int(text.right()) + 1);
    frame_->setGeometry(box);

    const QRect inside = text.translated(-box.topLeft()).toRect();
    if (qobject_cast<QLineEdit *>(field_)) {
        const QFont font = field_->font();
        const QFontMetrics metrics(font);
        // Puts both baselines on one line: with the text box at 3, a baseline of 12 and an ascent
        // of 10, the field begins at 5.
        const int top = inside.top() + qRound(text_baseline(font)) - metrics.ascent();
        const int gap = of->look.align == alignment::right ? 2 : 0; // which the toolkit leaves behind the text
        field_->setGeometry(inside.left() - line_edit_margin + gap, top, inside.width() + 2 * line_edit_margin, metrics.height());
    } else {
        const int line = int(line_height(field_->font()));
        // With a height of 50 and lines of 16, the 2 left over are taken off and three whole lines
        // remain.
        field_->setGeometry(inside.adjusted(0, 0, 0, -(inside.height() % line))); // no line is cut
    }
    // Asked for anew, since `box` may have lost the arrow's part and the mark goes round the whole
    // cell.
    area_.mark(area_.cell_box(row_, *of));
}

void cell_editor::look_closed()
{
    auto *line = dynamic_cast<line_field *>(field_);
    if (!line) return static_cast<multi_line_field *>(field_)->verticalScrollBar()->setValue(0);
    const QString shown = shown_text(*cell(), loaded_);
    // An unaltered number is shown grouped again: "1234.50" in the field matches "1,234.50"
    // without its comma. Any other text is shown as it stands.
    const QString text = QString(shown).remove(',') == line->text() ? shown : line->text();
    line->look_closed(text, fitted(*cell(), line->font(), text, line->width() - 2 * line_edit_margin));
}

void cell_editor::open_menu(QPoint on_screen)
{
    if (!field_) return;
    QContextMenuEvent wanted(QContextMenuEvent::Mouse, pressed_part()->mapFromGlobal(on_screen), on_screen);
    QCoreApplication::sendEvent(pressed_part(), &wanted);
}

QWidget *cell_editor::field_at(QPoint in_rows) const
{
    // Without an open field the result is null too, as `pressed_part` then returns the null
    // `field_`.
    const bool is_on_arrow = frame_ && has_list(*cell()) && in_rows.x() > frame_->geometry().right();
    return is_on_arrow ? nullptr : pressed_part();
}

QWidget *cell_editor::pressed_part() const
{
    // In a scroll area the viewport receives the mouse, not the area itself.
    auto *lines = qobject_cast<QAbstractScrollArea *>(field_);
    return lines ? lines->viewport() : field_;
}

void cell_editor::close()
{
    if (!frame_) return;
    const quiet_focus quiet;
    // Asked before anything is taken apart. The proxy must also go before the area gets the focus,
    // or it would pass the focus straight back to the field.
    const bool focused = has_focus();
    field_->removeEventFilter(this);
    area_.setFocusProxy(nullptr);
    if (focused) area_.setFocus(Qt::OtherFocusReason);
    frame_->hide();
    frame_->deleteLater(); // one of its own events may be running
    frame_ = nullptr;
    field_ = nullptr;
    touched_ = false;
    owes_refusal_ = false;
}

// The window's focus widget is asked, not the application's, so this holds while another window is
// active.
bool cell_editor::has_focus() const { return frame_ && frame_->window()->focusWidget() == field_; }

const object *cell_editor::cell() const { return area_.painter().cell(column_); }

QString cell_editor::text() const
{
    if (const auto *line = qobject_cast<const QLineEdit *>(field_)) return line->text();
    return field_ ? static_cast<const multi_line_field *>(field_)->text() : QString();
}

void cell_editor::set_text(const QString &text)
{
    if (auto *line = dynamic_cast<line_field *>(field_)) {
        line->hold(text);
    } else {
        auto *lines = static_cast<multi_line_field *>(field_);
        const QSignalBlocker not_typed(lines);
        lines->set_text(text);
        mark_text();
    }
}

void cell_editor::mark_text()
{
    if (keeps_text_ || !field_) return;
    if (auto *line = dynamic_cast<line_field *>(field_)) return line->selectAll();
    auto *lines = static_cast<multi_line_field *>(field_);
    if (!lines->isReadOnly()) lines->selectAll();
}

/// None in a number or a date, which is entered anew.
cell_editor::typing_place cell_editor::typing_at() const
{
    const object *of = frame_ ? cell() : nullptr;
    if (!of || of->look.edit.how == edit_style::kind::mask) return {};
    const auto *line = qobject_cast<const QLineEdit *>(field_);
    const QTextCursor in_lines = line ? QTextCursor() : static_cast<const multi_line_field *>(field_)->textCursor();
    // Marked text has no caret worth keeping. The empty place has row 0, where the grid opens no
    // field, so `put_caret_back` ignores it.
    if (line ? line->hasSelectedText() : in_lines.hasSelection()) return {};
    return {row_, column_, text(), line ? line->cursorPosition() : in_lines.position()};
}

void cell_editor::put_caret_back(const typing_place &left)
{
    // Blanks at the ends may differ; if anything else does, the old position means nothing and the
    // text stays as `load` left it.
    if (!is_at(left.row, left.column) || trim(text()) != trim(left.text)) return;
    set_text(left.text); // a rule may have dropped the blank before the next word
    if (auto *line = qobject_cast<QLineEdit *>(field_)) return line->setCursorPosition(left.caret);
    auto *lines = static_cast<multi_line_field *>(field_);
    QTextCursor caret = lines->textCursor();
    // The count includes the document's closing separator: "abc" counts 4, and 3 is the last valid
    // position.
    caret.setPosition(std::min(left.caret, lines->document()->characterCount() - 1));
    lines->setTextCursor(caret);
}

void cell_editor::load()
{
    const object *of = cell();
    if (!frame_ || !of) return;
    loaded_ = owner_.cell(row_, column_);
    const QString shown = text_to_edit(*of, loaded_);
    // An untouched field that already shows this text is left alone, which spares its caret and
    // selection.
    if (shown != text() || touched_) set_text(shown);
    touched_ = false;
}

// --- Taking over

void cell_editor::typed()
{
    // Set first, because `types` and the handlers of `editchanged` may ask for the text to be
    // accepted, which does nothing while it is false.
    touched_ = true;
    types();
    leave_text_alone([this] { deliver([this] { owner_.editchanged.raise(row_, column_, text()); }); });
}

/// Whatever `work` makes of the cell, the operator goes on with his text where he is.
void cell_editor::leave_text_alone(const std::function<void()> &work)
{
    // Copies, since `work` may move the editor to another cell.
    const long row = row_;
    const QString column = column_;
    {
        // The former state is put back rather than false, so an inner call doesn't end the
        // protection of an outer one.
        const bool outer = std::exchange(keeps_text_, true);
        const auto ended = qScopeGuard([&] { keeps_text_ = outer; });
        work();
    }
    const object *of = is_at(row, column) ? cell() : nullptr;
    if (!of) return;
    loaded_ = owner_.cell(row, column);
    // Decided afresh: with "12" in the field, it is false if the handler has stored 12 and true if
    // the row still holds 5.
    touched_ = text() != text_to_edit(*of, loaded_);
}

bool cell_editor::read(value &into) const
{
    const std::vector<column> &columns = owner_.layout().columns;
    const int number = owner_.column_number(column_);
    // Column numbers begin at 1; a column that isn't found is read as text.
    return read_text(number > 0 ? columns[number - 1].type : column_type::text, text(), into);
}

/// Within `itemchanged` the row still holds the old value. A rule that goes on with the new one accepts it from there; `change`,
/// which raised the event, then finds it stored.
bool cell_editor::accept_what_fits()
{
    if (changing_) {
        store_change(*changing_);
        return true;
    }
    // The committed text arrives as typed and sets `touched_`, so this has to come before that is
    // tested.
    if (!keeps_text_ && has_focus()) { // what is still being composed
        QGuiApplication::inputMethod()->commit();
        QGuiApplication::inputMethod()->reset(); // some would send it once more, or never
    }
    if (!frame_ || !touched_) return true;

    const QString text = this->text();
    value to;
    if (!read(to)) return false;
    // Retyping the same value, such as "12.0" over 12, raises no `itemchanged`.
    if (!same(to, owner_.cell(row_, column_))) change(row_, column_, to, text);
    return true;
}

bool cell_editor::accept()
{
    const bool fits = accept_what_fits();
    // Within `leave_text_alone` the text may be half typed, so a misfit is only returned, not
    // told.
    if (!fits && !keeps_text_) refuse();
    return fits;
}

/// A box that came up while the focus moves would swallow the click that moves it. And what was clicked may tell the refusal
/// itself, lead back to the field or close the window.
bool cell_editor::accept_on_leaving()
{
    if (accept_what_fits()) return true;
    // If a refusal is already owed, a second one isn't posted. Returning to the field, closing it
    // or an earlier refusal clears the flag, and the posted call then does nothing.
    if (std::exchange(owes_refusal_, true)) return false;
    post_after_input(owner_, [this] {
        if (owes_refusal_) accept();
    });
    return false;
}

/// Where the grid refuses without a word, he would believe to be there already, and type the next value into this cell.
bool cell_editor::accept_to_go_on()
{
    const bool fits = accept_what_fits();
    if (!fits) refuse(/*always_tells=*/true);
    return fits;
}

/// Who has been told begins anew, or goes into the marked text to correct it.
void cell_editor::refuse(bool always_tells)
{
    owes_refusal_ = false;
    const QString text = this->text();
    // A changed count of waiting windows shows that a box came up, from the handler or from here.
    // If `itemerror` returns 1 without one, `accept` stays silent and marks nothing, while
    // `accept_to_go_on` still shows the box.
    const long boxes = waiting::count();
    const auto is_told = [boxes] { return waiting::count() != boxes; };
    if (owner_.itemerror.raise(row_, column_, text) != 1 || (always_tells && !is_told()))
        message_box("错误信息", "“" + text + "”不能作为此栏的内容！");
    if (is_told()) mark_text();
}

void cell_editor::accept_for_now()
{
    value to;
    if (!frame_ || !touched_ || changing_ || !read(to)) return;
    leave_text_alone([this] { accept(); });
    // Left true, the next accepting would write the old text over the rule's value.
    touched_ = false; // also where a rule has written something else into the cell
}

void cell_editor::change(long row, const QString &column, const value &to, const QString &text, long picked_row)
{
    // Holds copies, so the value goes to the cell where the change began, even if the handler
    // moves on.
    pending_change one {row, column, to, picked_row};
    {
        pending_change *const outer = std::exchange(changing_, &one);
        const auto ended = qScopeGuard([&] { changing_ = outer; });
        owner_.itemchanged.raise(row, column, text);
        // Still inside the guard: while `changing_` is set, `cell_written` doesn't reload the
        // field in the middle of the write. The reload follows below, if the field is still there.
        store_change(one);
    }
    if (!keeps_text_ && is_at(row, column)) load();
}

void cell_editor::store_change(pending_change &one)
{
    if (one.stored) return;
    // Set before the write, so that a call coming back here from within `set` doesn't store twice.
    one.stored = true;
    owner_.set(one.row, one.column, one.to);
}

void cell_editor::cell_written()
{
    // Only a value other than the one last loaded replaces the text; a write elsewhere in the row
    // leaves unfinished typing alone.
    if (frame_ && !keeps_text_ && !changing_ && !same(owner_.cell(row_, column_), loaded_)) load();
}

void cell_editor::look_changed()
{
    if (const object *of = frame_ ? cell() : nullptr) apply_look(*of);
}

bool cell_editor::eventFilter(QObject *field, QEvent *event)
{
    if (field != field_) return false;
    if (event->type() == QEvent::KeyPress) {
        const QPointer<QObject> still_there = field; // the grid's handler may have waited for a window
        const bool done = key && key(*static_cast<QKeyEvent *>(event));
        // The field gets the key by a direct call, and only if the grid didn't use it; returning
        // true then keeps the toolkit from delivering it again.
        if (!done && still_there) field->event(event);
        if (auto *line = done && still_there ? dynamic_cast<line_field *>(field) : nullptr) line->expect_another();
        event->accept(); // or it would reach the grid again
        return true;
    }
    // Composing counts as typing before any text has arrived, so the cell is brought into view in
    // time.
    if (event->type() == QEvent::InputMethod && !static_cast<QInputMethodEvent *>(event)->preeditString().isEmpty()) types();
    if (event->type() == QEvent::Wheel) return QCoreApplication::sendEvent(area_.viewport(), event); // to which it does not find by itself
    if (event->type() != QEvent::FocusIn && event->type() != QEvent::FocusOut) return false;

    const Qt::FocusReason reason = static_cast<QFocusEvent *>(event)->reason();
    const bool came = event->type() == QEvent::FocusIn;
    if (came) owes_refusal_ = false;
    if (!came) was_typing_at_ = typing_at(); // before the toolkit takes the mark away
    // Handled by the field first, so that `getfocus` and `losefocus` find its focus state settled.
    // A popup or the menu bar taking the focus is not a leaving and raises neither.
    field->event(event);
    if (quiet_focus::holds() || reason == Qt::PopupFocusReason || reason == Qt::MenuBarFocusReason) return true;
    deliver([&] { (came ? owner_.getfocus : owner_.losefocus).raise(); });
    return true;
}

} // namespace rt
