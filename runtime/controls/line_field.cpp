#include "runtime/controls/line_field_p.h"

#include "runtime/controls/widgets_p.h"
#include "runtime/core/text.h"
#include "runtime/windows/keys.h"
#include "runtime/windows/toolkit_p.h"

#include <QApplication>
#include <QClipboard>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QMenu>
#include <QMimeData>

#include <algorithm>
#include <utility>

namespace rt {

namespace {

/// A keypad types its country's decimal sign.
QString typed_by(const QKeyEvent &key) { return key.key() == Qt::Key_Comma && key.modifiers() & Qt::KeypadModifier ? "." : key.text(); }

/// Else the toolkit would erase what is marked.
bool can_paste_from(QClipboard::Mode where) { return !one_line(QApplication::clipboard()->text(where)).isEmpty(); }

bool pastes_nothing(const QKeyEvent &key)
{
    if (!key.matches(QKeySequence::Paste)) return false;
    const bool is_marked_elsewhere = key.modifiers() == (Qt::ControlModifier | Qt::ShiftModifier); // with Insert
    return !can_paste_from(is_marked_elsewhere ? QClipboard::Selection : QClipboard::Clipboard);
}

} // namespace

line_field::line_field(QWidget *parent) : QLineEdit(parent)
{
    connect(this, &QLineEdit::textEdited, this, [this] { visit_.note_edit(); });
}

void line_field::set_rules(const entry_rules &rules)
{
    const auto *old = static_cast<const entry_validator *>(validator());
    if (old && old->rules() == rules) return;
    setValidator(new entry_validator(rules, this));
    delete old;
}

void line_field::hold(const QString &text)
{
    look_open();
    static_cast<entry_validator *>(const_cast<QValidator *>(validator()))->make_room_for(text);
    setText(text);
    selectAll();
    visit_.begin_anew();
}

bool line_field::has_mask() const { return validator() && checker().has_mask(); }

void line_field::begin_anew()
{
    typed_.clear();
    typed_after_look_.clear();
    corrects_ = false;
}

void line_field::expect_another()
{
    begin_anew();
    if (has_mask() && checker().is_number()) selectAll(); // no length tells where it begins
}

void line_field::forget_what_is_replaced()
{
    if (hasSelectedText() || text() != text_after_typing_) begin_anew(); // by this key, or by code since the last one
}

/// A password that is not the operator's own typing cannot be corrected, since nobody sees what stands where.
void line_field::mark_unseen()
{
    if (echoMode() == Password && !visit_.has_edited()) selectAll();
}

// --- What comes in

/// A whole value counts at once, wherever the caret stands; anything else goes there.
void line_field::take_in(const QString &given)
{
    forget_what_is_replaced();
    if (checker().is_moment() && hasSelectedText() && marks_nothing()) setCursorPosition(selectionStart()); // of a lone separator
    const QString coming = checker().readable(given);
    if (coming.isEmpty() || isReadOnly() || (coming == " " && hasSelectedText())) return;
    const bool is_first = typed_.isEmpty(), was_whole = checker().fills_mask(typed_);
    typed_ += coming;
    typed_after_look_ += coming;
    for (const QString &whole : {coming, typed_, typed_after_look_})
        if (checker().fills_mask(whole)) return replace_all(whole);
    if (was_whole) typed_ = coming; // perhaps of another one

    const int from = hasSelectedText() ? selectionStart() : cursorPosition();
    const QString behind = text().mid(from + selectedText().size()), changed = text().left(from) + coming + behind;
    const bool is_sign = coming.size() == 1 && !coming[0].isDigit(), is_second_point = coming == "." && changed.count('.') > 1;
    if (is_sign && !hasSelectedText() && checker().is_sign_there(coming, behind)) return cursorForward(false);
    if (is_second_point || !checker().has_room_for(changed)) {
        const bool stands_on_digit = !hasSelectedText() && !behind.isEmpty() && behind[0].isDigit();
        if (stands_on_digit && coming.size() == 1 && !is_sign)
            setSelection(from, 1); // takes its place
        else if (!corrects_ && !was_whole && (is_first || is_second_point || checker().is_digits()))
            return replace_all(typed_); // has no room beside what stood there, so it is another value
        else if (!is_sign)
            return; // one digit too many; a sign stays, and who leaves the field is told
    }
    insert(coming);
    text_after_typing_ = text();
}

void line_field::replace_all(const QString &text)
{
    typed_ = text;
    selectAll();
    insert(text);
    text_after_typing_ = this->text();
}

void line_field::keyPressEvent(QKeyEvent *event)
{
    if (!only_changes_others(*event)) type_into_click();
    mark_unseen();
    if (!has_mask() && pastes_nothing(*event)) return;
    if (!has_mask()) return QLineEdit::keyPressEvent(event);
    if (event->matches(QKeySequence::Paste)) return take_in(QApplication::clipboard()->text());
    if (types_text(*event) && event->text() != "\r") return take_in(typed_by(*event));
    press_other_key(*event);
}

void line_field::press_other_key(QKeyEvent &event)
{
    forget_what_is_replaced();
    const QString before = text();
    QLineEdit::keyPressEvent(&event);
    text_after_typing_ = text();
    if (text() == before) {
        if (!only_changes_others(event)) begin_anew();
    } else if (event.key() == Qt::Key_Backspace && !typed_.isEmpty()) {
        typed_.chop(1);
        typed_after_look_.chop(1);
    } else {
        begin_anew();
        corrects_ = !text().isEmpty();
    }
}

void line_field::inputMethodEvent(QInputMethodEvent *event)
{
    if (!event->preeditString().isEmpty() || !event->commitString().isEmpty()) type_into_click();
    const QString finished = has_mask() ? event->commitString() : QString();
    if (!finished.isEmpty()) event->setCommitString({});
    QLineEdit::inputMethodEvent(event);
    if (!finished.isEmpty()) take_in(finished);
}

QVariant line_field::inputMethodQuery(Qt::InputMethodQuery asked) const
{
    const bool refuses = asked == Qt::ImEnabled && validator() && !checker().rules().composing;
    return refuses ? false : QLineEdit::inputMethodQuery(asked);
}

// --- The mouse

void line_field::mousePressEvent(QMouseEvent *event)
{
    if (event->button() == Qt::MiddleButton && visit_.is_held()) return; // pastes over what the left one marks
    if (open_)
        event->setModifiers({}); // nothing stands there yet that Shift could mark more of
    else
        closed_font_.reset();
    if (event->button() != Qt::RightButton) { // which only opens the menu
        visit_.press(*event);
        begin_anew();
    }
    QLineEdit::mousePressEvent(event);
}

/// Of a value with a mask it marks more than a word.
void line_field::mouseDoubleClickEvent(QMouseEvent *event)
{
    visit_.press(*event);
    begin_anew();
    if (has_mask()) return QLineEdit::mousePressEvent(event);
    if (closed_font_) look_closed(text(), *closed_font_);
    QLineEdit::mouseDoubleClickEvent(event);
}

void line_field::mouseMoveEvent(QMouseEvent *event)
{
    if (event->buttons() & Qt::LeftButton) mark_up_to(*event);
}

void line_field::mouseReleaseEvent(QMouseEvent *event)
{
    if (event->button() == Qt::MiddleButton) return paste_marked_elsewhere();
    if (event->button() == Qt::LeftButton) mark_up_to(*event);
    QLineEdit::mouseReleaseEvent(event);
    if (event->button() != Qt::LeftButton) return;
    mark_for_click();
    mark_unseen();
    look_open();
}

/// On the line: above and below it the toolkit would mark up to an end. A hand that doesn't aim any more has marked nothing.
void line_field::mark_up_to(const QMouseEvent &hand)
{
    const bool has_dragged = visit_.drags();
    visit_.follow_hand(hand);
    if (!visit_.drags() && !has_dragged) return;
    const QPointF beside(visit_.drags() ? hand.position().x() : visit_.pressed_at().x(), visit_.pressed_at().y());
    QMouseEvent along(QEvent::MouseMove, beside, hand.globalPosition(), Qt::NoButton, Qt::LeftButton, hand.modifiers());
    QLineEdit::mouseMoveEvent(&along);
}

void line_field::look_closed(const QString &text, const QFont &narrowed)
{
    open_ = {this->text(), font()};
    closed_font_ = narrowed;
    setFont(narrowed);
    if (text != this->text()) setText(text);
    repaint(); // only then the toolkit knows where it stands
}

/// The mark stays on its digits when the commas between them go.
void line_field::look_open()
{
    const std::optional<look> open = std::exchange(open_, {});
    if (!open) return;
    setFont(open->font);
    if (text() == open->text) return;
    const auto without_commas = [held = text()](int at) { return at - int(held.left(at).count(',')); };
    const int caret = cursorPosition(), other_end = hasSelectedText() ? selectionStart() + selectionEnd() - caret : caret;
    setText(open->text);
    setSelection(without_commas(other_end), without_commas(caret) - without_commas(other_end));
}

/// Pressing puts the caret down, which takes the mark away.
void line_field::mark_for_click()
{
    if (has_mask() && visit_.count() == 2 && checker().is_moment()) return mark_part_at(visit_.pressed_at());
    if (has_mask() && visit_.count() > 1) return selectAll();
    if (visit_.is_first() && first_click_marks() && marks_nothing()) return selectAll();
    if (!has_mask() || !checker().is_number() || visit_.has_edited()) return;
    const bool is_beside = !hasSelectedText() && character_at(visit_.pressed_at()) < 0;
    if (is_beside || stands_for_nothing()) selectAll();
}

/// Who is quick types before he lets the button go.
void line_field::type_into_click()
{
    if (visit_.is_held()) {
        mark_for_click();
        visit_.end_click();
    }
    look_open();
}

/// The one under that point; -1 before the first one.
int line_field::character_at(QPoint point)
{
    const int nearest = cursorPositionAt(point); // where the caret would go, which may be behind it
    if (nearest >= text().size()) return nearest - 1;
    const int half = fontMetrics().horizontalAdvance(text()[nearest]) / 2 + 1;
    return cursorPositionAt(point + QPoint(half, 0)) > nearest ? nearest : nearest - 1;
}

/// Of a date or time; a separator belongs to what it leads to, the last one to what it ends.
void line_field::mark_part_at(QPoint point)
{
    const QString held = text();
    const auto is_digit = [&](int at) { return at >= 0 && at < held.size() && held[at].isDigit(); };
    int from = std::max(character_at(point), 0);
    while (from < held.size() && !is_digit(from)) ++from;
    while (from > 0 && !is_digit(from)) --from;
    while (is_digit(from - 1)) --from;
    int to = from;
    while (is_digit(to)) ++to;
    setSelection(from, to - from);
}

/// Or only a sign that the mask sets by itself.
bool line_field::marks_nothing() const
{
    const QString signs = has_mask() ? QString(checker().rules().mask).remove('0') : QString();
    return signs.contains(selectedText());
}

/// An amount that nobody has entered.
bool line_field::stands_for_nothing() const
{
    return std::ranges::all_of(text(), [](QChar one) { return one == '0' || one == '.'; });
}

/// With the middle button, from any program.
void line_field::paste_marked_elsewhere()
{
    if (visit_.is_held())
        type_into_click();
    else if (visit_.enters() || (has_mask() && !visit_.has_edited()))
        selectAll();
    mark_unseen();
    if (isReadOnly() || !can_paste_from(QClipboard::Selection)) return;
    const QString marked = QApplication::clipboard()->text(QClipboard::Selection);
    has_mask() ? take_in(marked) : insert(marked);
}

/// The toolkit's own, whose 粘贴 erases nothing where there is no text, and replaces a value with a mask whole.
void line_field::contextMenuEvent(QContextMenuEvent *event)
{
    QMenu *menu = createStandardContextMenu();
    menu->setAttribute(Qt::WA_DeleteOnClose);
    const QString paste_key = QKeySequence(QKeySequence::Paste).toString(QKeySequence::NativeText);
    for (QAction *one : menu->actions()) {
        if (!one->text().endsWith(paste_key)) continue;
        one->disconnect(this);
        connect(one, &QAction::triggered, this, [this] {
            if (!can_paste_from(QClipboard::Clipboard)) return;
            if (!has_mask()) return paste();
            selectAll();
            take_in(QApplication::clipboard()->text());
        });
    }
    menu->popup(event->globalPos());
}

/// So does what is dropped there.
void line_field::dropEvent(QDropEvent *event)
{
    if (!has_mask() || isReadOnly()) return QLineEdit::dropEvent(event);
    event->acceptProposedAction();
    selectAll();
    take_in(event->mimeData()->text());
}

// --- The focus

void line_field::focusInEvent(QFocusEvent *event)
{
    QLineEdit::focusInEvent(event);
    typed_after_look_.clear();
    const bool goes_on = visit_.follow_focus(*event, *this);
    if (goes_on) return;
    selectAll();
    begin_anew();
}

void line_field::focusOutEvent(QFocusEvent *event)
{
    look_open();
    const bool goes_on = visit_.follow_focus(*event, *this), keeps_mark = goes_on && event->reason() != Qt::PopupFocusReason;
    QFocusEvent for_a_while(QEvent::FocusOut, Qt::ActiveWindowFocusReason); // for which the toolkit does so
    QLineEdit::focusOutEvent(keeps_mark ? &for_a_while : event);
}

} // namespace rt
