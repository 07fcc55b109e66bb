#include "runtime/core/clock.h"
#include "runtime/windows/application.h"
#include "runtime/windows/control.h"
#include "runtime/windows/keys.h"
#include "runtime/windows/loop_p.h"
#include "runtime/windows/toolkit_p.h"

#include <QAbstractButton>
#include <QAbstractSpinBox>
#include <QApplication>
#include <QComboBox>
#include <QInputMethod>
#include <QKeyEvent>
#include <QMenu>
#include <QMessageBox>
#include <QPointer>
#include <QToolTip>
#include <QWindow>

#include <utility>

namespace rt {

namespace {

quint64 now_ms() { return current_clock().monotonic_ms(); }

/// Alt with a letter that no enabled caption has; a field would take it for typed.
bool is_missed_access_key(const QKeyEvent &key)
{
    return key.modifiers() == Qt::AltModifier && !key.text().isEmpty() && key.text()[0].isPrint();
}

/// A blank with Control or Super, which switches an input method on, where there is none; a button would take it for its own.
bool is_missed_input_method_key(const QObject &to, const QKeyEvent &key)
{
    if (key.key() != Qt::Key_Space || !(key.modifiers() & (Qt::ControlModifier | Qt::MetaModifier))) return false;
    const auto *widget = qobject_cast<const QWidget *>(&to);
    return widget && !widget->testAttribute(Qt::WA_InputMethodEnabled);
}

/// Knows whether the operator is typing a text, wherever it goes.
class typing
{
public:
    /// Each key that is pressed, also one that is held back.
    void note(QObject &into, const QKeyEvent &key)
    {
        pressed_ms_ = key.timestamp();
        if (std::exchange(has_composed_, false)) typed_ms_ = pressed_ms_;
        if (key.key() == Qt::Key_Space) return;
        if (!is_letter(key) && key.key() != Qt::Key_Backspace) return end();
        into_ = &into;
        typed_ms_ = pressed_ms_;
    }

    /// An input method keeps the keys to itself, and their times too. A text that it only hands over may have been finished by a click.
    void note(const QWidget &into, const QInputMethodEvent &text)
    {
        const bool composed = std::exchange(composes_, !text.preeditString().isEmpty());
        const bool is_empty = !composes_ && text.commitString().isEmpty(); // one follows each finished text, too
        has_cancelled_ = is_empty && (composed || has_cancelled_);
        if (!composes_) return;
        into_ = into.window();
        has_composed_ = true;
    }

    /// Each key that a button gets. In a window letters are lost there; in a box they answer.
    void note_lost(const QAbstractButton &by, const QKeyEvent &key)
    {
        if (!control::of(&by) || only_changes_others(key)) return;
        if (is_letter(key)) ++lost_letters_;
        ends_with_blank_ = key.key() == Qt::Key_Space;
    }

    void end()
    {
        into_ = nullptr;
        lost_letters_ = 0;
        forget_cancelled();
    }

    /// The toolkit keeps what ibus has cancelled, and would enter it when the field is left. Done at once, this would take the
    /// next letters away from who types quickly.
    void forget_cancelled()
    {
        if (std::exchange(has_cancelled_, false)) QGuiApplication::inputMethod()->reset();
    }

    /// Whether a blank that this button gets is one of the text. A letter that has answered a box was no text: the box has gone.
    bool goes_on_at(const QAbstractButton &button) const
    {
        constexpr quint64 pause_ms = 1000;
        if (into_ && pressed_ms_ - typed_ms_ < pause_ms) return true;
        // Who has lost two letters takes the button for a field, however long he looks at his paper between two words.
        return lost_letters_ > 1 && !ends_with_blank_ && control::of(&button);
    }

private:
    static bool is_letter(const QKeyEvent &key)
    {
        const bool commands = key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
        return !commands && key.key() != Qt::Key_Space && !key.text().isEmpty() && key.text()[0].isPrint();
    }

    QPointer<QObject> into_; ///< the window that got the last letter
    quint64 typed_ms_ = 0, pressed_ms_ = 0;
    bool has_composed_ = false; ///< since the last key
    bool composes_ = false, has_cancelled_ = false;
    int lost_letters_ = 0;
    bool ends_with_blank_ = false; ///< what was lost
};

bool is_on_button() { return qobject_cast<QAbstractButton *>(QApplication::focusWidget()); }

/// Knows whether the key that is held has done its work. One press gives one answer: it does nothing more once it has pressed a
/// button, ticked or chosen something, nor after a window or box has come up or gone.
class held_key
{
public:
    bool is_new(const QKeyEvent &key) const { return !repeats(key) && !only_changes_others(key); }

    void press(int key = kept_key)
    {
        waits_ = waits();
        has_answered_ = false;
        pressed_ = {key, now_ms()};
    }

    /// Only now the focus is where the former keys have led.
    void let_in(const QKeyEvent &key)
    {
        if (is_new(key)) has_answered_ = answers(key) && !moves(key); // what opens a list goes on in it
    }

    void release(const QKeyEvent &key)
    {
        constexpr quint64 longest_tap_ms = 200;
        const bool is_last = pressed_.key == key.key() || pressed_.key == kept_key;
        released_ = {key.key(), key.timestamp(), now_ms(), is_last && now_ms() - pressed_.ms > longest_tap_ms};
    }

    /// The toolkit marks a repeat only if it has come already when the release is read; the display gives both one time. fcitx sends
    /// them on without it: a key that was held and is back sooner than a hand could press it again was never let go.
    bool repeats(const QKeyEvent &key) const
    {
        if (key.isAutoRepeat()) return true;
        if (key.key() != released_.key) return false;
        if (key.timestamp() > 0) return key.timestamp() == released_.timestamp;
        constexpr quint64 shortest_pause_ms = 60;
        return released_.was_held && now_ms() - released_.ms < shortest_pause_ms;
    }

    /// Whether a repeat would do more than was meant.
    bool has_done_its_work(const QKeyEvent &key) const { return answers(key) || has_answered_ || waits_ != waits(); }

private:
    static bool moves(const QKeyEvent &key) { return moves_about(to_key(key)) || to_key(key) == key_tab; }

    static bool answers(const QKeyEvent &key)
    {
        const bool chooses = is_on_button() || qobject_cast<QMenu *>(QApplication::activePopupWidget()) || ticks_or_picks(key);
        return key.modifiers() & Qt::AltModifier || (chooses && !moves(key));
    }

    /// As a sign does where no text is entered.
    static bool ticks_or_picks(const QKeyEvent &key)
    {
        const QWidget *at = QApplication::focusWidget();
        return at && !at->testAttribute(Qt::WA_InputMethodEnabled) && !key.text().isEmpty() && key.text()[0].isPrint();
    }

    static std::pair<long, waiting *> waits() { return {waiting::count(), waiting::innermost()}; }

    bool has_answered_ = false;
    std::pair<long, waiting *> waits_; ///< when the last key was pressed in this program

    static constexpr int kept_key = 0; ///< by an input method, so nobody knows which one it was
    struct
    {
        int key = kept_key;
        quint64 ms = 0;
    } pressed_; ///< the last one, which alone repeats

    struct
    {
        int key = 0;
        quint64 timestamp = 0, ms = 0; ///< the display's, and when it came
        bool was_held = false;
    } released_;
};

/// Knows whether the right button has only opened a menu. It comes up beneath a hand that may slip before it lets go.
class menu_click
{
public:
    void press(const QMouseEvent &click)
    {
        was_open_ = qobject_cast<QMenu *>(QApplication::activePopupWidget());
        at_ = click.globalPosition();
        ms_ = click.timestamp();
    }

    void release(const QMouseEvent &click)
    {
        constexpr quint64 longest_ms = 400;
        constexpr double slip = 20; // pixels
        const bool is_quick = click.timestamp() - ms_ < longest_ms && QLineF(at_, click.globalPosition()).length() < slip;
        only_opens_ = is_quick && !was_open_ && click.button() == Qt::RightButton;
    }

    bool only_opens() const { return only_opens_; }

private:
    QPointF at_;
    quint64 ms_ = 0;
    bool was_open_ = false, only_opens_ = false;
};

/// What a click counts for: a control with all that it has opened inside itself, or a single widget of a box or menu.
QWidget *target_at(QPoint on_screen)
{
    QWidget *hit = QApplication::widgetAt(on_screen);
    const control *of = control::of(hit);
    return of && of->widget()->window() == hit->window() ? of->widget() : hit;
}

/// The toolkit has the wheel change these in passing, and lead the keyboard there. What an open list shows is a window of its own.
bool is_list_or_number(const QObject &what)
{
    return qobject_cast<const QComboBox *>(&what) || qobject_cast<const QAbstractSpinBox *>(&what);
}

/// Sees all events first: holds back input that is not meant for where it would go, and shows tips.
class gatekeeper : public QObject
{
public:
    using QObject::QObject;

private:
    bool eventFilter(QObject *to, QEvent *what) override
    {
        switch (what->type()) {
        case QEvent::ShortcutOverride: // the first event of a key
            if (to->isWindowType()) note_press(*to, static_cast<QKeyEvent &>(*what));
            key_is_let_in_ = let_in(to, static_cast<QKeyEvent &>(*what));
            return !key_is_let_in_;
        case QEvent::Shortcut: return !std::exchange(key_is_let_in_, false);
        case QEvent::KeyPress:
            if (!let_press_in(to, static_cast<QKeyEvent &>(*what)) || waits_unseen()) return true;
            return deal_with(*to, static_cast<QKeyEvent &>(*what));
        case QEvent::KeyRelease:
            held_.release(static_cast<QKeyEvent &>(*what));
            return !catch_up_before(to) || has_pressed(*to, static_cast<QKeyEvent &>(*what));
        case QEvent::MouseButtonRelease:
            wake_loop(); // for what waits until the click is over
            // That of the window goes on, or the toolkit would take the button for held, and show no tips.
            if (qobject_cast<QMenu *>(to) && menu_click_.only_opens()) return true;
            [[fallthrough]];
        case QEvent::MouseButtonPress:
        case QEvent::MouseButtonDblClick: return to->isWindowType() ? !let_in(to, static_cast<QMouseEvent &>(*what)) : waits_unseen();
        case QEvent::MouseMove: return waits_unseen();
        case QEvent::Polish: // before it is first shown
            if (is_list_or_number(*to)) take_no_focus_by_wheel(static_cast<QWidget &>(*to));
            return false;
        case QEvent::Wheel: return !catch_up_before(to) || passes_over(*to, *what);
        case QEvent::ContextMenu: return !catch_up_before(to);
        case QEvent::InputMethod:
            if (auto *field = qobject_cast<QWidget *>(to)) typing_.note(*field, static_cast<QInputMethodEvent &>(*what));
            if (!static_cast<QInputMethodEvent &>(*what).preeditString().isEmpty()) held_.press(); // by a key that was kept
            if (waits_unseen() || is_beneath(*to)) static_cast<QInputMethodEvent &>(*what).setCommitString({});
            return to->property("readOnly").toBool(); // the toolkit would write there
        case QEvent::FocusAboutToChange: typing_.forget_cancelled(); return false;
        case QEvent::Close:
            if (is_popup(*to)) return false; // a window that comes up closes it first, and would wait for itself
            if (to->isWindowType()) note_close_box(static_cast<QWindow &>(*to));
            if (!what->spontaneous() || catch_up_before(to)) return false;
            what->ignore();
            return true;
        case QEvent::Quit: halt(); // the desktop ends the session
        case QEvent::ToolTip: return show_tip(to, static_cast<QHelpEvent &>(*what));
        default: return false;
        }
    }

    /// A menu or an open list.
    static bool is_popup(const QObject &what) { return what.isWindowType() && static_cast<const QWindow &>(what).type() == Qt::Popup; }

    void note_press(QObject &into, const QKeyEvent &key)
    {
        if (!held_.is_new(key)) return;
        held_.press(key.key());
        typing_.note(into, key);
    }

    /// Does what came before a key or click that is about to be delivered there. False when it must not be: it was not meant for
    /// what stands beneath a window that this has brought up.
    static bool catch_up_before(QObject *to) { return !waits_unseen() && (!to->isWindowType() || catch_up()); }

    /// A screen reader hears of a key first and sends it on later, when the first event of the next one may have come already.
    bool let_press_in(QObject *to, const QKeyEvent &key)
    {
        const QWindow *modal = QGuiApplication::modalWindow();
        const bool beneath = to->isWindowType() && modal && to != modal && !is_popup(*to);
        if (!key.spontaneous()) return !beneath && let_in(to, key);
        return std::exchange(key_is_let_in_, false) || !to->isWindowType();
    }

    bool let_in(QObject *to, const QKeyEvent &key)
    {
        const bool repeats = held_.repeats(key); // known only as long as nothing else is done
        if (!catch_up_before(to) || (repeats && held_.has_done_its_work(key))) return false;
        held_.let_in(key);
        return true;
    }

    /// True when the toolkit must not see that key.
    bool deal_with(QObject &to, const QKeyEvent &key)
    {
        if (is_missed_access_key(key) || is_missed_input_method_key(to, key)) return true;
        auto *button = qobject_cast<QAbstractButton *>(&to);
        return button && press(*button, key);
    }

    /// A blank presses a button at once, as Enter does; the toolkit would wait until the bar is let go, and the operator types on by
    /// then. Who types a text does not see that a box has come up, or that a button has the focus: his next blank is not for it.
    bool press(QAbstractButton &button, const QKeyEvent &key)
    {
        const bool is_within_text = typing_.goes_on_at(button);
        typing_.note_lost(button, key);
        if (key.key() != Qt::Key_Space) return false;
        if (is_within_text) return true;
        if (button.isCheckable()) return false;
        if (!button.isDown()) button.click(); // else the mouse is about to
        return true;
    }

    static bool has_pressed(const QObject &to, const QKeyEvent &released)
    {
        const auto *button = qobject_cast<const QAbstractButton *>(&to);
        return button && !button->isCheckable() && released.key() == Qt::Key_Space;
    }

    /// The second click of a double click counts only for what got the first one, not for what that has brought up or to light.
    bool let_in(QObject *to, const QMouseEvent &click)
    {
        if (click.type() == QEvent::MouseButtonPress) menu_click_.press(click);
        if (click.type() == QEvent::MouseButtonRelease) menu_click_.release(click);
        if (click.type() != QEvent::MouseButtonPress) return catch_up_before(to) && !is_stray_;
        const QPoint at = click.globalPosition().toPoint();
        const quint64 at_once = QApplication::doubleClickInterval();
        const quint64 ms = click.timestamp(); // 0: the mouse tells none, or the toolkit repeats the click that has closed a list
        const bool follows = ((ms && ms - last_click_.ms < at_once) || now_ms() - closed_ms_ < at_once)
                          && (at - last_click_.at).manhattanLength() < QApplication::startDragDistance();
        typing_.end();
        if (!follows) last_click_ = {nullptr, at, ms};
        if (!catch_up_before(to)) return false;
        QWidget *const hit = target_at(at);
        is_stray_ = follows && hit != last_click_.target;
        if (!is_stray_) last_click_ = {hit, last_click_.at, ms};
        return !is_stray_;
    }

    /// A click there is known only by what it does: the close box is the desktop's, in the frame around the window.
    void note_close_box(const QWindow &closing)
    {
        const auto *box = qobject_cast<QMessageBox *>(QApplication::activeModalWidget());
        if (box && box->clickedButton()) return; // its answer closes it
        const QPoint at = QCursor::pos();
        if (!closing.frameGeometry().contains(at) || closing.geometry().contains(at)) return;
        last_click_ = {nullptr, at, last_click_.ms};
        closed_ms_ = now_ms();
    }

    static void take_no_focus_by_wheel(QWidget &field)
    {
        field.setFocusPolicy(Qt::FocusPolicy(field.focusPolicy() & Qt::StrongFocus)); // which leaves clicks and Tab
    }

    /// To what lies around, which scrolls.
    static bool passes_over(const QObject &field, QEvent &wheel)
    {
        if (!is_list_or_number(field)) return false;
        wheel.ignore();
        return true;
    }

    /// An input method sends the finished text to where the focus still is, which the toolkit lets pass.
    static bool is_beneath(const QObject &to)
    {
        const auto *widget = qobject_cast<const QWidget *>(&to);
        const QWidget *modal = QApplication::activeModalWidget();
        return widget && modal && widget->window() != modal && widget->window()->windowType() != Qt::Popup;
    }

    static bool waits_unseen()
    {
        const waiting *wait = waiting::innermost();
        return wait && !wait->for_what->isVisible();
    }

    static bool show_tip(QObject *to, const QHelpEvent &where)
    {
        auto *widget = qobject_cast<QWidget *>(to);
        if (!widget || widget->toolTip().isEmpty()) return false;
        if (tips_wanted(*widget)) QToolTip::showText(where.globalPos(), plain_tip(widget->toolTip()), widget);
        return true;
    }

    typing typing_;
    held_key held_;
    menu_click menu_click_;

    struct
    {
        QPointer<QWidget> target;
        QPoint at;
        quint64 ms = 0;
    } last_click_;
    quint64 closed_ms_ = 0; ///< when a window went by its close box, which is a click too
    bool is_stray_ = false; ///< the click that is held down

    bool key_is_let_in_ = false; ///< a blocked window gets no first event, yet the toolkit tries its shortcuts
};

} // namespace

void install_gatekeeper() { qApp->installEventFilter(new gatekeeper(qApp)); }

} // namespace rt
