#include "runtime/windows/window_body_p.h"

#include "runtime/core/clock.h"
#include "runtime/windows/control.h"
#include "runtime/windows/loop_p.h"
#include "runtime/windows/toolkit_p.h"

#include <QApplication>
#include <QCloseEvent>
#include <QMdiSubWindow>
#include <QMenu>
#include <QMenuBar>
#include <QPainter>
#include <QScreen>
#include <QStatusBar>
#include <QThread>
#include <QTimer>
#include <QWindow>

#include <algorithm>

namespace rt {

namespace {

/// What controls stand on; a popup shows by a line where it ends.
class ground : public QWidget
{
    void paintEvent(QPaintEvent *) override
    {
        if (!isWindow() || !(windowFlags() & Qt::FramelessWindowHint)) return;
        QPainter painter(this);
        painter.setPen(palette().color(QPalette::Dark));
        painter.drawRect(rect().adjusted(0, 0, -1, -1));
    }
};

/// Keeps the events of a closed window's widgets from the controls, which may be gone.
class silencer : public QObject
{
    /// A timer that its widget never hears of would never stop.
    bool eventFilter(QObject *, QEvent *what) override { return what->type() != QEvent::Timer; }
};

void silence(QWidget &all)
{
    static silencer one;
    for (QWidget *widget : all.findChildren<QWidget *>()) {
        widget->blockSignals(true);
        widget->installEventFilter(&one);
    }
}

} // namespace

window::body::body(window &self, const QString &title, extent inside, window_kind kind, const window_look &look)
    : self(self), kind(kind), look(look), inside_size(inside)
{
    if (kind == window_kind::frame)
        make_frame();
    else
        top = this->inside = new ground;
    top->setWindowTitle(title);
    if (!look.icon.isEmpty()) top->setWindowIcon(load_picture(look.icon, 32, 32));

    QPalette colours = this->inside->palette();
    colours.setColor(QPalette::Window, to_qcolor(look.background));
    this->inside->setPalette(colours);
    this->inside->setAutoFillBackground(true);
    this->inside->installEventFilter(this);
    if (top != this->inside) top->installEventFilter(this);
    resize_inside();
}

window::body::~body()
{
    toolbar.reset();
    menu.reset();
    if (inside) inside->removeEventFilter(this);
    if (top) top->removeEventFilter(this);
    delete inside;
    delete top;
}

void window::body::make_frame()
{
    main = new QMainWindow;
    area = new QMdiArea;
    area->setHorizontalScrollBarPolicy(Qt::ScrollBarAsNeeded);
    area->setVerticalScrollBarPolicy(Qt::ScrollBarAsNeeded);
    area->setActivationOrder(QMdiArea::ActivationHistoryOrder); // a closed sheet gives way to the one last used
    area->setBackground(to_qcolor(application_workspace));
    main->setCentralWidget(area);
    if (look.status_line) main->statusBar();
    top = main;
    inside = area;
    connect(area, &QMdiArea::subWindowActivated, this, [](QMdiSubWindow *sheet) {
        for (window *one : open_windows())
            if (sheet && one->internals().top == sheet) return deliver([&] { one->activate.raise(); });
    });
}

void window::body::resize_inside()
{
    const QSize size(units::x_to_pixels(inside_size.width), units::y_to_pixels(inside_size.height));
    const bool resizable = main || (kind == window_kind::main && as == standing::alone) || as == standing::background;
    if (resizable)
        top->resize(size);
    else
        inside->setFixedSize(size);
    if (as == standing::sheet) top->adjustSize();
}

QPoint window::body::corner() const { return top->isWindow() ? screen_for_windows()->geometry().topLeft() : QPoint(); }

void window::body::stand(standing how)
{
    as = how;
    if (as == standing::sheet || as == standing::background) return stand_in_frame();

    Qt::WindowFlags flags = Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowSystemMenuHint | Qt::WindowCloseButtonHint;
    if (!look.title_bar || as == standing::popup) flags = Qt::FramelessWindowHint;
    if (kind == window_kind::frame || (kind == window_kind::main && as == standing::alone))
        flags |= Qt::Window | Qt::WindowMinMaxButtonsHint;
    else
        flags |= Qt::Dialog;
    if (takes_no_focus()) flags |= Qt::WindowDoesNotAcceptFocus;
    top->setAttribute(Qt::WA_ShowWithoutActivating, takes_no_focus());
    top->setWindowFlags(flags);
    if (as == standing::modal) top->setWindowModality(Qt::ApplicationModal);
    resize_inside();
    const QRect room = screen_for_windows()->availableGeometry();
    top->resize(top->size().boundedTo(room.size()));
    top->move(room.center() - QRect(QPoint(), top->size()).center());
}

void window::body::stand_in_frame()
{
    QMdiArea &client = *frame()->internals().area;
    if (as == standing::background) {
        inside->setParent(client.viewport());
        inside->setMinimumSize(0, 0);
        inside->setMaximumSize(QWIDGETSIZE_MAX, QWIDGETSIZE_MAX);
        inside->setAttribute(Qt::WA_TransparentForMouseEvents);
        inside->lower();
        client.viewport()->installEventFilter(this);
        return cover_area();
    }
    auto *sheet = new QMdiSubWindow;
    sheet->setWindowFlags(look.title_bar ? Qt::SubWindow | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowSystemMenuHint
                                               | Qt::WindowCloseButtonHint
                                         : Qt::SubWindow | Qt::FramelessWindowHint);
    sheet->setWidget(inside);
    sheet->setFocusPolicy(Qt::NoFocus); // a click beside its controls leaves the keyboard where it is
    const QList<QAction *> entries = sheet->systemMenu()->actions();
    for (QAction *entry : entries)
        if (entry->isCheckable()) sheet->systemMenu()->removeAction(entry); // it would keep this sheet above the one with the keyboard
    sheet->setWindowTitle(inside->windowTitle());
    sheet->installEventFilter(this);
    client.addSubWindow(sheet);
    sheet->hide();
    top = sheet;
    resize_inside();
    keep_in_frame();
    keep_focus_of(*sheet);
}

/// The toolkit forgets a focus that was in a grid's cell, whose field goes when the sheet is left, and may bring back
/// one from an earlier visit.
void window::body::keep_focus_of(QMdiSubWindow &sheet)
{
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget *, QWidget *now) {
        if (!closed && inside->isAncestorOf(now) && control::of(now)) last_focused = control::of(now)->widget();
    });
    connect(&sheet, &QMdiSubWindow::aboutToActivate, this, [this] {
        if (closed) return;
        if (QWidget *const focused = inside->focusWidget() ? inside->focusWidget() : last_focused.data()) focused->setFocus();
    });
}

void window::body::cover_area() { inside->setGeometry(frame()->internals().area->viewport()->rect()); }

void window::body::keep_in_frame()
{
    const QSize free = frame()->internals().area->viewport()->size() - top->size();
    top->move(std::max(std::min(top->x(), free.width()), 0), std::max(std::min(top->y(), free.height()), 0));
}

/// Whether the whole sheet can be seen; else the client area scrolls.
bool window::body::fits_frame() const
{
    const QSize client = frame()->internals().area->viewport()->size();
    return client.width() >= top->width() && client.height() >= top->height();
}

bool window::body::takes_no_focus() const { return kind == window_kind::popup || as == standing::popup || as == standing::background; }

void window::body::present()
{
    opened = true;
    if (hidden || closed) return wake_loop();
    call_toolkit([this] {
        if (as == standing::modal || as == standing::popup) bring_before_all(*top);
        const bool has_chosen = inside->focusWidget(); // showing a sheet gives the focus to the control that was made first
        top->show();
        inside->show();
        if (main) main->windowHandle()->installEventFilter(this);
        if (takes_no_focus()) return;
        self.bring_to_front();
        if (!has_chosen || !self.focused()) focus_first(self);
    });
}

void window::body::vanish()
{
    if (main)
        for (window *left : static_cast<frame_window &>(self).sheets()) left->internals().vanish();
    QMdiArea *const client = as == standing::sheet ? frame()->internals().area : nullptr;
    closed = true;
    stop_ticking(self);
    drop_calls(self);
    silence(*top);
    retire(self);
    call_toolkit([this, client] {
        // Else hiding hands the focus on as Tab does, and the sheet behind loses its place.
        if (QWidget *focused = client ? top->focusWidget() : nullptr) focused->clearFocus();
        top->hide();
        if (client) client->removeSubWindow(top);
        if (as == standing::background) inside->setParent(nullptr);
    });
}

/// Alt alone leads there. So does that of Alt+F4 when it is let go before the question comes up, and after a 否 the keyboard would be
/// in the menu bar.
void window::body::leave_menu_bar()
{
    if (!qobject_cast<QMenuBar *>(main->focusWidget())) return;
    const QMdiSubWindow *sheet = area->currentSubWindow();
    QWidget *const before = sheet ? sheet->widget()->focusWidget() : area;
    if (before) before->setFocus();
}

/// Lets the upper part of the window look out of the lower right corner of the screen, more or less of it as time goes on.
void window::body::slide(double from, double to, double seconds)
{
    constexpr int step_ms = 15;
    const QRect room = screen_for_windows()->availableGeometry();
    const qint64 start = current_clock().monotonic_ms();
    for (double passed = 0; passed < 1 && !closed; current_clock().sleep_ms(step_ms)) {
        passed = seconds > 0 ? std::min((current_clock().monotonic_ms() - start) / (seconds * 1000), 1.0) : 1;
        const int height = std::max(int(top->height() * (from + (to - from) * passed)), 1);
        top->setMask(QRect(0, 0, top->width(), height));
        top->move(room.right() + 1 - top->width(), room.bottom() + 1 - height);
        top->show();
        handle_events();
    }
}

void window::body::note_painted()
{
    painted = true;
    wake_loop();
}

/// Returns when the window is on the screen whole; nothing but painting happens meanwhile.
void window::body::paint_at_once()
{
    const stillness still;
    for (int tries = 0; tries < 100 && !painted; ++tries) {
        handle_events(QEventLoop::ExcludeUserInputEvents | QEventLoop::ExcludeSocketNotifiers);
        if (!painted) QThread::msleep(2);
    }
    top->repaint();
}

bool window::body::eventFilter(QObject *watched, QEvent *what)
{
    if (closed) return false;
    switch (what->type()) {
    case QEvent::Close:
        if (watched != top) return false;
        what->ignore();
        if (look.title_bar) deliver([this] { self.close_window(); });
        return true;
    case QEvent::Resize:
        if (watched == inside && opened) deliver([this] { self.resize.raise(); });
        if (watched != inside && as == standing::background) cover_area();
        return false;
    case QEvent::Move: // by the mouse or by scrolling
        if (watched == top && as == standing::sheet && fits_frame()) keep_in_frame();
        if (watched == inside && as == standing::background) cover_area();
        return false;
    case QEvent::MouseButtonPress: // beside the controls, which take the focus and bring their sheet to the front with it
        if (watched == top && as == standing::sheet) deliver([this] { self.bring_to_front(); });
        return false;
    case QEvent::WindowActivate:
        if (watched == main) leave_menu_bar();
        if (watched == top && top->isWindow()) deliver([this] { self.activate.raise(); });
        return false;
    case QEvent::KeyPress:
        if (watched == top && !self.focused()) {
            const auto &key = static_cast<QKeyEvent &>(*what);
            deliver([&] { self.keydown.raise(to_key(key), to_modifiers(key)); });
        }
        return false;
    case QEvent::Show:
        // one that something else covers gets no paint event
        if (watched == inside && !painted) QTimer::singleShot(300, this, [this] { note_painted(); });
        return false;
    case QEvent::Expose: // of a frame, which its client area covers: it is painted right after
        if (std::exchange(comes_up_maximised, false)) ask_to_maximise(*top->windowHandle());
        [[fallthrough]];
    case QEvent::Paint:
        if (!painted && (watched == inside || watched == top->windowHandle())) note_painted();
        return false;
    default: return false;
    }
}

} // namespace rt
