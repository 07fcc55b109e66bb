#include "runtime/windows/application.h"
#include "runtime/windows/drawing_p.h"
#include "runtime/windows/keys.h"
#include "runtime/windows/menu.h"
#include "runtime/windows/toolkit_p.h"
#include "runtime/windows/window.h"

#include <QAbstractButton>
#include <QApplication>
#include <QKeyEvent>
#include <QPointer>
#include <QShortcutEvent>
#include <QToolBar>

#include <algorithm>
#include <limits>

namespace rt {

namespace {

std::function<bool()> tips_test = [] { return true; };

/// Turns what the toolkit tells a widget into the events of its control.
class watcher : public QObject
{
public:
    watcher(control &owner, QWidget *widget) : QObject(widget), owner_(owner)
    {
        setObjectName("rt::control");
        widget->installEventFilter(this);
        if (QWidget *inner = widget->focusProxy()) inner->installEventFilter(this);
    }

    control &owner() const { return owner_; }

protected:
    bool eventFilter(QObject *widget, QEvent *event) override
    {
        switch (event->type()) {
        case QEvent::FocusIn:
        case QEvent::FocusOut: move_focus_to(widget, event); return true;
        case QEvent::KeyPress: press(widget, static_cast<QKeyEvent *>(event)); return true;
        case QEvent::Shortcut: return press_shortcut(static_cast<QShortcutEvent *>(event));
        default: return false;
        }
    }

private:
    /// The widget first, so that a handler finds the focus where it is. A list or menu of its own takes none away.
    void move_focus_to(QObject *widget, QEvent *event)
    {
        const bool comes = event->type() == QEvent::FocusIn;
        widget->event(event);
        if (comes == focused_ || (!comes && QApplication::activePopupWidget())) return;
        focused_ = comes;
        if (!quiet_focus::holds()) deliver([&] { (comes ? owner_.getfocus : owner_.losefocus).raise(); });
    }

    void press(QObject *widget, QKeyEvent *event)
    {
        const QPointer<QObject> alive(this);
        const int key = to_key(*event), modifiers = to_modifiers(*event);
        if (key == key_tab) {
            move_focus(owner_.host_window(), event->key() != Qt::Key_Backtab && !(modifiers & with_shift));
            event->accept();
            return;
        }
        int done = 0;
        if (!owner_.keeps_key(key, modifiers)) deliver([&] { done = raise_keydown(key, modifiers); });
        if (alive && !done) {
            if (qobject_cast<QAbstractButton *>(widget) && key >= key_left && key <= key_down)
                move_focus(owner_.host_window(), key == key_right || key == key_down);
            else
                widget->event(event);
        }
        event->accept(); // the widgets around it have their own keys
    }

    int raise_keydown(int key, int modifiers)
    {
        window &where = owner_.host_window();
        if (const int done = owner_.take_key(key, modifiers)) return done;
        return where.keydown.raise(key, modifiers);
    }

    bool press_shortcut(QShortcutEvent *event)
    {
        const QString keys = event->key().toString(QKeySequence::PortableText);
        return keys.startsWith("Alt+") && press_accelerator(owner_.host_window(), keys.back());
    }

    control &owner_;
    bool focused_ = false;
};

/// All controls of a host and of the hosts in it, in tab order.
void collect(const host &where, std::vector<control *> &into)
{
    std::vector<control *> sorted = where.controls();
    std::ranges::stable_sort(sorted, {},
                             [](const control *one) { return one->tab_order() ? one->tab_order() : std::numeric_limits<int>::max(); });
    for (control *one : sorted) {
        into.push_back(one);
        if (const host *inner = dynamic_cast<const host *>(one)) collect(*inner, into);
    }
}

std::vector<control *> in_tab_order(const host &where)
{
    std::vector<control *> all;
    collect(where, all);
    return all;
}

bool can_take_focus(const control &one, window &where)
{
    const QWidget *widget = one.widget();
    return widget && widget->focusPolicy() != Qt::NoFocus && widget->isEnabled() && widget->isVisibleTo(where.host_widget());
}

} // namespace

void show_tips_while(std::function<bool()> test) { tips_test = std::move(test); }

bool tips_wanted(const QWidget &of) { return qobject_cast<const QToolBar *>(of.parentWidget()) ? toolbars().tips : tips_test(); }

bool move_focus(window &where, bool forward)
{
    std::vector<control *> all = in_tab_order(where);
    const auto current = std::ranges::find(all, control::of(where.host_widget()->focusWidget()));
    if (current != all.end()) std::ranges::rotate(all, current + 1);
    if (!forward) {
        if (current != all.end()) std::ranges::rotate(all, all.end() - 1); // the current one stays last
        std::ranges::reverse(all);
    }
    const auto next = std::ranges::find_if(all, [&](control *one) { return one->tab_order() > 0 && can_take_focus(*one, where); });
    if (next == all.end() || (*next)->has_focus()) return false;
    where.host_widget()->window()->setAttribute(Qt::WA_KeyboardFocusChange); // else a button does not show its focus
    call_toolkit([&] { (*next)->widget()->setFocus(forward ? Qt::TabFocusReason : Qt::BacktabFocusReason); });
    return true;
}

void focus_first(window &where)
{
    for (control *one : in_tab_order(where))
        if (one->tab_order() > 0 && can_take_focus(*one, where))
            return call_toolkit([one] { one->widget()->setFocus(Qt::TabFocusReason); });
}

bool press_accelerator(window &where, QChar letter)
{
    const QKeySequence wanted(Qt::ALT | Qt::Key(letter.toUpper().unicode()));
    std::vector<control *> found;
    for (control *one : in_tab_order(where))
        if (one->has_accelerator() && can_take_focus(*one, where) && QKeySequence::mnemonic(one->text()) == wanted) found.push_back(one);
    if (found.empty()) return false;

    const auto current = std::ranges::find_if(found, &control::has_focus);
    control *chosen = current == found.end() || current + 1 == found.end() ? found.front() : *(current + 1);
    const QPointer<QAbstractButton> button = qobject_cast<QAbstractButton *>(chosen->widget());
    deliver([chosen] { chosen->set_focus(); });
    if (button && found.size() == 1) button->click();
    return true;
}

control::control(host *where, const QString &own_name, place at, const QString &text, const look &with)
    : event_source(own_name), parent_(where), text_(text), tag_(with.tag), where_(at), tab_(with.tab), visible_(with.visible),
      enabled_(with.enabled)
{
    where->controls_.push_back(this);
}

control::~control()
{
    std::erase(parent_->controls_, this);
    const quiet_focus quiet;
    delete widget_;
}

QString control::class_name() const { return host_window().class_name(); }

window &control::host_window() const { return parent_->host_window(); }

host &control::parent() const { return *parent_; }

bool looks_at_another_window(const QWidget &from)
{
    const control *before = control::of(&from), *now = control::of(QApplication::focusWidget());
    return !now || (before && &before->host_window() != &now->host_window());
}

control *control::of(const QWidget *widget)
{
    for (; widget; widget = widget->parentWidget())
        if (auto *found = widget->findChild<QObject *>("rt::control", Qt::FindDirectChildrenOnly))
            return &static_cast<watcher *>(found)->owner();
    return nullptr;
}

void control::adopt(QWidget *widget, const look &with)
{
    widget_ = widget;
    widget->setObjectName(own_name());
    new watcher(*this, widget);
    if (with.tooltiptype.value_or(1)) widget->setToolTip(with.tag);
    if (tab_ == 0 && widget->focusPolicy() == Qt::StrongFocus) widget->setFocusPolicy(Qt::ClickFocus);

    widget->setFont(font_for(with.face.value_or("宋体"), with.size.value_or(9), with.bold.value_or(false), with.italic, with.underline));
    if (with.colour) set_colour(*with.colour);
    if (with.background) set_background(*with.background);

    set_place(where_);
    widget->setEnabled(enabled_);
    if (with.on_top)
        widget->raise();
    else
        widget->lower();
    text_changed();
    take_flags(with);
    widget->setVisible(visible_);
}

void control::set_up(place at, const QString &text, const look &with)
{
    enable(with.enabled);
    take_flags(with);
    if (at.width > 0 && at.height > 0) set_place(at);
    set_text(text);
    set_tag(with.tag);
    show(with.visible);
}

void control::set_text(const QString &text)
{
    text_ = text;
    text_changed();
}

bool control::is_enabled() const { return enabled_; }

void control::enable(bool on)
{
    enabled_ = on;
    if (!widget_ || widget_->isEnabled() == on) return;
    const quiet_focus quiet;
    if (!on && has_focus()) move_focus(host_window(), true);
    widget_->setEnabled(on);
}

bool control::is_visible() const { return visible_; }

void control::show(bool on)
{
    visible_ = on;
    if (!widget_) return;
    const quiet_focus quiet;
    if (!on && has_focus()) move_focus(host_window(), true);
    widget_->setVisible(on);
}

place control::where() const { return where_; }

void control::set_place(place where)
{
    where_ = where;
    if (widget_) widget_->setGeometry(to_pixels(where));
}

void control::move(int x, int y) { set_place({x, y, where_.width, where_.height}); }

void control::resize(int width, int height) { set_place({where_.x, where_.y, width, height}); }

void control::set_focus()
{
    if (widget_) call_toolkit([this] { widget_->setFocus(Qt::OtherFocusReason); });
}

bool control::has_focus() const { return widget_ && of(widget_->window()->focusWidget()) == this; }

void control::set_colour(long colour)
{
    if (!widget_) return;
    QPalette palette = widget_->palette();
    for (const QPalette::ColorRole role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText}) {
        palette.setColor(QPalette::Active, role, to_qcolor(colour));
        palette.setColor(QPalette::Inactive, role, to_qcolor(colour));
    }
    widget_->setPalette(palette);
}

void control::set_background(long colour)
{
    if (!widget_) return;
    QPalette palette = widget_->palette();
    for (const QPalette::ColorRole role : {QPalette::Window, QPalette::Base}) palette.setColor(role, to_qcolor(colour));
    widget_->setPalette(palette);
    widget_->setAutoFillBackground(colour != colour::transparent);
}

void control::set_bold(bool on)
{
    if (!widget_) return;
    QFont font = widget_->font();
    font.setBold(on);
    widget_->setFont(font);
}

void control::set_font(const QString &face, int points)
{
    if (!widget_) return;
    const QFont old = widget_->font();
    widget_->setFont(font_for(face, points, old.bold(), old.italic(), old.underline()));
}

void control::bring_to_front()
{
    if (widget_) widget_->raise();
}

} // namespace rt
