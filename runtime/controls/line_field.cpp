#include "runtime/controls/line_field_p.h"

#include "runtime/controls/widgets_p.h"
#include "runtime/windows/keys.h"
#include "runtime/windows/toolkit_p.h"

#include <QApplication>
#include <QClipboard>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QTimer>

namespace rt {

namespace {

/// The operator has been elsewhere and goes on where he was.
bool comes_back(const QFocusEvent &event)
{
    const Qt::FocusReason reason = event.reason();
    return reason == Qt::ActiveWindowFocusReason || reason == Qt::PopupFocusReason || reason == Qt::MenuBarFocusReason;
}

/// Shift, Control and the like.
bool only_changes_others(const QKeyEvent &key)
{
    return (key.key() >= Qt::Key_Shift && key.key() <= Qt::Key_ScrollLock) || key.key() == Qt::Key_AltGr;
}

/// A keypad types its country's decimal sign.
QString typed_by(const QKeyEvent &key) { return key.key() == Qt::Key_Comma && key.modifiers() & Qt::KeypadModifier ? "." : key.text(); }

} // namespace

line_field::line_field(QWidget *parent) : QLineEdit(parent)
{
    connect(this, &QLineEdit::textEdited, this, [this] { has_edited_ = true; });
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
    static_cast<entry_validator *>(const_cast<QValidator *>(validator()))->make_room_for(text);
    setText(text);
    selectAll();
}

bool line_field::has_mask() const { return validator() && rules().has_mask(); }

void line_field::begin_anew()
{
    typed_.clear();
    corrects_ = false;
}

void line_field::expect_another()
{
    begin_anew();
    if (has_mask() && rules().is_number()) selectAll(); // no length tells where it begins
}

void line_field::forget_what_is_replaced()
{
    if (hasSelectedText() || text() != left_) begin_anew(); // by this key, or by code since the last one
}

/// A password that is not the operator's own typing cannot be corrected, since nobody sees what stands where.
void line_field::mark_unseen()
{
    if (echoMode() == Password && !has_edited_) selectAll();
}

// --- What comes in

/// A whole value counts at once, wherever the caret stands; anything else goes there.
void line_field::take_in(const QString &given)
{
    forget_what_is_replaced();
    const QString coming = rules().readable(given);
    if (coming.isEmpty() || isReadOnly() || (coming == " " && hasSelectedText())) return;
    const bool is_first = typed_.isEmpty(), was_whole = rules().fills_mask(typed_);
    typed_ += coming;
    for (const QString &whole : {coming, typed_})
        if (rules().fills_mask(whole)) return replace_all(whole);
    if (was_whole) typed_ = coming; // perhaps of another one

    const int from = hasSelectedText() ? selectionStart() : cursorPosition();
    const QString behind = text().mid(from + selectedText().size()), changed = text().left(from) + coming + behind;
    const bool is_sign = coming.size() == 1 && !coming[0].isDigit(), is_second_point = coming == "." && changed.count('.') > 1;
    if (is_sign && !hasSelectedText() && rules().is_sign_there(coming, behind)) return cursorForward(false);
    if (is_second_point || !rules().has_room_for(changed)) {
        const bool stands_on_digit = !hasSelectedText() && !behind.isEmpty() && behind[0].isDigit();
        if (stands_on_digit && coming.size() == 1 && !is_sign)
            setSelection(from, 1); // takes its place
        else if (!corrects_ && !was_whole && (is_first || is_second_point || rules().is_digits()))
            return replace_all(typed_); // has no room beside what stood there, so it is another value
        else if (!is_sign)
            return; // one digit too many; a sign stays, and who leaves the field is told
    }
    insert(coming);
    left_ = text();
}

void line_field::replace_all(const QString &text)
{
    typed_ = text;
    selectAll();
    insert(text);
    left_ = this->text();
}

void line_field::keyPressEvent(QKeyEvent *event)
{
    mark_unseen();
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
    left_ = text();
    if (text() == before) {
        if (!only_changes_others(event)) begin_anew();
    } else if (event.key() == Qt::Key_Backspace && !typed_.isEmpty()) {
        typed_.chop(1);
    } else {
        typed_.clear();
        corrects_ = !text().isEmpty();
    }
}

void line_field::inputMethodEvent(QInputMethodEvent *event)
{
    const QString finished = has_mask() ? event->commitString() : QString();
    if (!finished.isEmpty()) event->setCommitString({});
    QLineEdit::inputMethodEvent(event);
    if (!finished.isEmpty()) take_in(finished);
}

// --- The mouse

void line_field::mousePressEvent(QMouseEvent *event)
{
    pressed_at_ = event->pos();
    drags_ = false;
    enters_ = comes_by_click_;
    begin_anew();
    QLineEdit::mousePressEvent(event);
}

/// A hand that slips marks nothing.
void line_field::mouseMoveEvent(QMouseEvent *event)
{
    drags_ = drags_ || (event->pos() - pressed_at_).manhattanLength() >= QApplication::startDragDistance();
    if (drags_ || !(event->buttons() & Qt::LeftButton)) QLineEdit::mouseMoveEvent(event);
}

/// Pressing puts the caret down, which takes the mark away. In a date it stays there: it chooses the part that arrows step.
void line_field::mouseReleaseEvent(QMouseEvent *event)
{
    if (event->button() == Qt::MiddleButton && has_mask()) {
        take_in(QApplication::clipboard()->text(QClipboard::Selection));
        return;
    }
    QLineEdit::mouseReleaseEvent(event);
    const bool marks = enters_ && !(has_mask() && rules().is_moment());
    if (marks && !hasSelectedText()) selectAll();
    mark_unseen();
}

/// What is pasted from the menu replaces a value with a mask.
void line_field::contextMenuEvent(QContextMenuEvent *event)
{
    if (has_mask() && !hasSelectedText()) selectAll();
    QLineEdit::contextMenuEvent(event);
}

// --- The focus

void line_field::focusInEvent(QFocusEvent *event)
{
    QLineEdit::focusInEvent(event);
    if (!comes_back(*event)) {
        selectAll();
        begin_anew();
        has_edited_ = false;
        comes_by_click_ = event->reason() == Qt::MouseFocusReason;
        QTimer::singleShot(0, this, [this] { comes_by_click_ = false; }); // what follows at once is its press, or an arrow got that
    }
}

void line_field::focusOutEvent(QFocusEvent *event)
{
    QFocusEvent for_a_while(QEvent::FocusOut, Qt::ActiveWindowFocusReason); // the toolkit keeps the mark then, but not for a menu
    QLineEdit::focusOutEvent(event->reason() == Qt::MenuBarFocusReason ? &for_a_while : event);
}

} // namespace rt
