/*
 * Opens, shows and closes the program's windows, and keeps the toolkit's widgets behind them.
 * Opening makes the object by class name, puts it in `windows`, gives it its place, raises the
 * controls' constructors and then `open`, and presents it last. Closing asks first, raises
 * `close`, and moves the object to `closed_windows`, where it waits because its own handlers may
 * still be on the stack. Toolkit events come in through the body's event filter and are raised
 * inside `deliver`. Response windows wait in an event loop of their own, which closing ends.
 */
#include "window.h"

#include "clock.h"
#include "control.h"
#include "loop.h"
#include "menu.h"
#include "toolkit.h"

#include <QApplication>
#include <QCloseEvent>
#include <QLayout>
#include <QMainWindow>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QPointer>
#include <QScreen>
#include <QStatusBar>
#include <QThread>
#include <QTimer>
#include <QWindow>

#include <algorithm>

namespace rt {

namespace {

std::vector<std::unique_ptr<window>> windows;        ///< open ones, in the order of opening
std::vector<std::unique_ptr<window>> closed_windows; ///< until no handler of theirs can be running
// Set by `wait_for_last_window`; `finish_closing` ends this loop once `windows` is empty.
QEventLoop *waiting_for_last = nullptr;

/// Keeps the events of a closed window's widgets from the controls, which may be gone.
class silencer : public QObject
{
    bool eventFilter(QObject *, QEvent *) override { return true; }
};

// Reaches the descendants but not `all` itself. Signals and events need separate blocking: a
// widget can still emit a signal without receiving an event. One filter object serves every closed
// window, so nothing has to be removed before the widgets are deleted.
void silence(QWidget &all)
{
    static silencer one;
    for (QWidget *widget : all.findChildren<QWidget *>()) {
        widget->blockSignals(true);
        widget->installEventFilter(&one);
    }
}

} // namespace

// How a window is shown, chosen by the function that opens it. `sheet` and `background` live
// inside the frame's area, the others are windows of the desktop.
enum class standing { alone, modal, popup, sheet, background };

/// A window's place in the toolkit.
struct window::body : QObject
{
    static window *start(const QString &class_name, rt::parameter with, standing as);

    body(window &self, const QString &title, extent inside, window_kind kind, const window_look &look);
    ~body() override;

    void make_frame();
    void stand(standing as);
    void stand_in_frame();
    void present();
    void finish_closing();
    void resize_inside();
    void keep_in_frame();
    void cover_area();
    void slide(double from, double to, double seconds);
    void paint_at_once();
    bool eventFilter(QObject *watched, QEvent *what) override;

    window &self;
    const window_kind kind;
    const window_look look;
    standing as = standing::alone;
    // The size last asked for, in the program's own units. Pixels are derived from it, and `size`
    // gives it back unchanged while the pixels still match.
    extent inside_size;

    QPointer<QWidget> inside; ///< what the controls stand on
    QPointer<QWidget> top;    ///< what is shown, moved and closed: the inside itself or what surrounds it
    QMainWindow *main = nullptr;
    QMdiArea *area = nullptr; ///< of a frame

    std::unique_ptr<rt::menu> menu;
    std::unique_ptr<rt::toolbar> toolbar;

    bool opened = false; ///< its `open` has run
    bool hidden = false;
    // Set by the first paint of the inside, or 300 ms after it is shown if no paint has come.
    // `is_opening` and `paint_at_once` depend on it.
    bool painted = false;
    bool closing = false;
    bool closed = false;
    QEventLoop *loop = nullptr; ///< of the opener that waits for it
    nullable<QString> result;
};

// Except for a frame, `inside` and `top` start as the same widget; they part when `stand_in_frame`
// wraps the inside in a sheet. The place is not known yet, so `stand` sizes the window again.
window::body::body(window &self, const QString &title, extent inside, window_kind kind, const window_look &look)
    : self(self), kind(kind), look(look), inside_size(inside)
{
    if (kind == window_kind::frame)
        make_frame();
    else
        top = this->inside = new QWidget;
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
    // The toolbar goes before the menu it was attached from, the same order as in `set_menu`.
    toolbar.reset();
    menu.reset();
    if (inside) inside->removeEventFilter(this);
    if (top) top->removeEventFilter(this);
    // Both may name one widget, or the inside may be a child of the top. The first delete clears
    // the QPointers to what it destroyed, so the second then acts on null.
    delete inside;
    delete top;
}

void window::body::make_frame()
{
    main = new QMainWindow;
    area = new QMdiArea;
    area->setHorizontalScrollBarPolicy(Qt::ScrollBarAsNeeded);
    area->setVerticalScrollBarPolicy(Qt::ScrollBarAsNeeded);
    area->setBackground(to_qcolor(134217728 + 12));
    main->setCentralWidget(area);
    if (look.status_line) main->statusBar();
    top = main;
    inside = area;
    connect(area, &QMdiArea::subWindowActivated, this, [](QMdiSubWindow *sheet) {
        // The toolkit reports a null sheet when none is active. Returning with the first match
        // also ends the walk over `windows`, which the handler may change by opening or closing
        // one.
        for (const auto &one : windows)
            if (sheet && one->body_->top == sheet) return deliver([&] { one->activate.raise(); });
    });
}

void window::body::resize_inside()
{
    const QSize size(units::x_to_pixels(inside_size.width), units::y_to_pixels(inside_size.height));
    // A user can resize a frame, and a main window that stands alone; a background follows the
    // frame's area. Everything else gets a fixed inside, and a sheet then shrinks or grows around
    // it.
    const bool resizable = main || (kind == window_kind::main && as == standing::alone) || as == standing::background;
    if (resizable)
        top->resize(size);
    else
        inside->setFixedSize(size);
    if (as == standing::sheet) top->adjustSize();
}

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
    if (as == standing::popup) {
        // A popup must not take the focus from the window the operator is typing in, neither when
        // it appears nor when it is clicked.
        flags |= Qt::WindowDoesNotAcceptFocus;
        top->setAttribute(Qt::WA_ShowWithoutActivating);
    }
    top->setWindowFlags(flags);
    if (as == standing::modal) top->setWindowModality(Qt::ApplicationModal);
    // Whether the window is resizable depends on `as`, which the constructor did not know. It also
    // has to come before the centring, which uses the size.
    resize_inside();
    const QRect screen = QGuiApplication::primaryScreen()->geometry();
    // The centre of a rectangle at the origin is half the size. On a 1920 by 1080 screen at 0,0
    // the centre is 959,539; a 400 by 300 window has 199,149, so it goes to 760,390.
    top->move(screen.center() - QRect(QPoint(), top->size()).center());
}

// Needs an open frame, whose area it uses without asking. A background becomes a plain child of
// the viewport, below the sheets and transparent to the mouse; a sheet gets a QMdiSubWindow around
// its inside.
void window::body::stand_in_frame()
{
    QMdiArea &client = *frame()->body_->area;
    if (as == standing::background) {
        inside->setParent(client.viewport());
        inside->setAttribute(Qt::WA_TransparentForMouseEvents);
        inside->lower();
        // The viewport's resize events reach `eventFilter` this way, which then calls `cover_area`
        // to keep the background as large as the area.
        client.viewport()->installEventFilter(this);
        return cover_area();
    }
    auto *sheet = new QMdiSubWindow;
    sheet->setWindowFlags(look.title_bar ? Qt::SubWindow | Qt::CustomizeWindowHint | Qt::WindowTitleHint |
                                               Qt::WindowSystemMenuHint | Qt::WindowCloseButtonHint
                                         : Qt::SubWindow | Qt::FramelessWindowHint);
    sheet->setWidget(inside);
    sheet->setWindowTitle(inside->windowTitle());
    sheet->installEventFilter(this);
    client.addSubWindow(sheet);
    // Stays hidden while the constructors and `open` run; `present` shows it.
    sheet->hide();
    // From here on, moving, hiding and closing act on the sheet, and a close request counts when
    // it arrives there.
    top = sheet;
    resize_inside();
    keep_in_frame();
}

void window::body::cover_area()
{
    inside->setGeometry(frame()->body_->area->viewport()->rect());
}

void window::body::keep_in_frame()
{
    const QRect client = frame()->body_->area->viewport()->rect();
    const QPoint most(client.width() - top->width(), client.height() - top->height());
    // The lower bound is applied last, so a sheet larger than the area keeps its upper left corner
    // in view. In an area 800 wide, a sheet of 300 at x 600 moves to 500; one of 1000 has a limit
    // of -200 and ends at 0.
    top->move(std::max(std::min(top->x(), most.x()), 0), std::max(std::min(top->y(), most.y()), 0));
}

// Runs after `open`, and again from `show`. A window that its own `open` has hidden is not shown,
// but `is_opening` turns false for it here, so the loop is woken all the same.
void window::body::present()
{
    opened = true;
    if (hidden || closed) return wake_loop();
    call_toolkit([this] {
        top->show();
        inside->show();
        if (as == standing::popup || as == standing::background) return;
        self.bring_to_front();
        // A control that already has the focus, for example from the `open` handler, keeps it.
        if (!self.focused()) focus_first(self);
    });
}

// The common end of each closing, with no questions asked and no events raised. Setting `closed`
// first makes `eventFilter` pass everything by and ends a running `slide`. The widgets are
// silenced before hiding, since hiding can itself cause focus changes that would reach the
// controls.
void window::body::finish_closing()
{
    closed = true;
    stop_ticking(self);
    drop_calls(self);
    silence(*top);
    top->hide();
    // The area gives up the sheet without deleting it; the body's destructor does that.
    if (auto *sheet = qobject_cast<QMdiSubWindow *>(top)) frame()->body_->area->removeSubWindow(sheet);

    const auto own = std::ranges::find(windows, &self, &std::unique_ptr<window>::get);
    // Moved, not destroyed: the caller is often a handler of this very window, and `close_window`
    // still touches the body afterwards. Pointers to the window stay valid until `closed_windows`
    // is emptied.
    closed_windows.push_back(std::move(*own));
    windows.erase(own);
    if (loop) loop->quit();
    if (windows.empty() && waiting_for_last) waiting_for_last->quit();
    wake_loop();
}

/// Lets the upper part of the window look out of the lower right corner of the screen, more or less of it as time goes on.
void window::body::slide(double from, double to, double seconds)
{
    constexpr int step_ms = 15;
    const QRect room = QGuiApplication::primaryScreen()->availableGeometry();
    const qint64 start = current_clock().monotonic_ms();
    // The pause stands in the loop's step, so `closed` is tested after it and after the events
    // handled before it. With `seconds` at 0 or less the first round goes straight to the end
    // position.
    for (double passed = 0; !closed; current_clock().sleep_ms(step_ms)) {
        if (seconds > 0) passed = std::min((current_clock().monotonic_ms() - start) / (seconds * 1000), 1.0);
        else passed = 1;
        // `from` and `to` are shares of the full height. Going from 0 to 1 in 2 seconds, a window
        // 200 high has passed 0.25 after 500 ms and shows its upper 50 rows; with the room's last
        // row at 1079 its top is at 1030. At least one row stays.
        const int height = std::max(int(top->height() * (from + (to - from) * passed)), 1);
        top->setMask(QRect(0, 0, top->width(), height));
        top->move(room.right() + 1 - top->width(), room.bottom() + 1 - height);
        top->show();
        handle_events();
        if (passed >= 1) return;
    }
}

/// Returns when the window is on the screen whole; nothing but painting happens meanwhile.
void window::body::paint_at_once()
{
    const stillness still;
    // Gives up after 100 rounds, some 200 ms of sleep, so that a popup that never gets a paint
    // event cannot hold up the caller.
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
        // The toolkit must not close the widget by itself: `close_window` may be refused, and if
        // it goes through, `finish_closing` does the hiding.
        what->ignore();
        deliver([this] { self.close_window(); });
        return true;
    case QEvent::Resize:
        // Sizes set before `open` has run are part of the setup and raise nothing.
        if (watched == inside && opened) deliver([this] { self.resize.raise(); });
        if (watched != inside && as == standing::background) cover_area();
        return false;
    case QEvent::WindowActivate:
        // Sheets are no windows of the desktop; their `activate` comes from the area's signal
        // connected in `make_frame`.
        if (watched == top && top->isWindow()) deliver([this] { self.activate.raise(); });
        return false;
    case QEvent::KeyPress:
        // The window gets the key when none of its controls has the focus.
        if (watched == top && !self.focused()) {
            const auto &key = static_cast<QKeyEvent &>(*what);
            deliver([&] { self.keydown.raise(to_key(key), to_modifiers(key)); });
        }
        return false;
    case QEvent::Show:
        // one that something else covers is never painted
        if (watched == inside && !painted) QTimer::singleShot(300, this, [this] { painted = true, wake_loop(); });
        return false;
    case QEvent::Paint:
        if (!painted) wake_loop();
        painted = true;
        return false;
    default:
        return false;
    }
}

window::window(const QString &class_name, const QString &title, extent inside, window_kind kind, const window_look &look)
    : event_source(class_name), body_(std::make_unique<body>(*this, title, inside, kind, look))
{
}

// Defined here because the unique_ptr needs the complete `body` to delete it.
window::~window() = default;

window_kind window::kind() const
{
    return body_->kind;
}

// Returns whether the window is closed. A call from within its own closing does nothing and
// returns false. `closequery` comes first and refuses with 1; a frame then closes its sheets, and
// one refusal keeps the frame open, though sheets closed before that stay closed.
bool window::close_window()
{
    if (body_->closing || body_->closed) return body_->closed;

    struct attempt
    {
        bool &closing;
        explicit attempt(bool &closing) : closing(closing) { closing = true; }
        ~attempt() { closing = false; }
    } const attempt(body_->closing);

    if (closequery.raise() == 1) return false;
    if (auto *holder = dynamic_cast<frame_window *>(this))
        for (window *sheet : holder->sheets())
            if (!has_closed(*sheet) && !sheet->close_window()) return false;
    try {
        close.raise();
    } catch (...) {
        // An error in `close` does not keep the window open: it is taken down first, and the error
        // then goes on to the caller.
        body_->finish_closing();
        throw;
    }
    body_->finish_closing();
    return true;
}

bool window::close_with(const QString &result)
{
    if (!body_->closing && !body_->closed) body_->result = result;
    const bool done = close_window();
    // A refused closing must not leave its result behind, or a later plain close would hand it to
    // the opener.
    if (!done) body_->result = {};
    return done;
}

// Before `open` has finished this just withdraws an earlier `hide`; `start` presents the window
// afterwards.
void window::show()
{
    body_->hidden = false;
    if (body_->opened) body_->present();
}

void window::hide()
{
    body_->hidden = true;
    call_toolkit([this] { body_->top->hide(); });
}

bool window::is_visible() const
{
    return body_->top->isVisible();
}

void window::set_size(extent inside)
{
    body_->inside_size = inside;
    call_toolkit([this] { body_->resize_inside(); });
}

extent window::size() const
{
    // `resize_inside` applies the size to a frame as a whole but to the content of other windows,
    // so it is measured the same way here.
    const QSize size = (body_->main ? body_->top : body_->inside)->size();
    const extent given = body_->inside_size;
    // what was asked for, free of rounding, while it still holds
    if (size == QSize(units::x_to_pixels(given.width), units::y_to_pixels(given.height))) return given;
    return {units::x_from_pixels(size.width()), units::y_from_pixels(size.height())};
}

void window::set_place(int x, int y)
{
    call_toolkit([&] {
        body_->top->move(units::x_to_pixels(x), units::y_to_pixels(y));
        if (body_->as == standing::sheet) body_->keep_in_frame();
    });
}

place window::where() const
{
    const QPoint corner = body_->top->pos();
    const extent inside = size();
    return {units::x_from_pixels(corner.x()), units::y_from_pixels(corner.y()), inside.width, inside.height};
}

extent window::room() const
{
    return body_->as == standing::sheet ? frame()->client_size() : screen_size();
}

QString window::title() const
{
    return body_->top->windowTitle();
}

void window::set_title(const QString &title)
{
    body_->top->setWindowTitle(title);
}

void window::bring_to_front()
{
    if (body_->hidden || !body_->opened) return;
    call_toolkit([this] {
        if (auto *sheet = qobject_cast<QMdiSubWindow *>(body_->top)) return frame()->body_->area->setActiveSubWindow(sheet);
        if (body_->as == standing::background) return;
        if (body_->top->isMinimized()) body_->top->setWindowState(body_->top->windowState() & ~Qt::WindowMinimized);
        body_->top->raise();
        body_->top->activateWindow();
    });
}

void window::start_timer(double seconds)
{
    start_ticking(*this, seconds);
}

void window::stop_timer()
{
    stop_ticking(*this);
}

void window::slide_in(double seconds)
{
    QWidget &top = *body_->top;
    // Changing a window flag hides a visible window in Qt, so it is done only while the window is
    // not shown.
    if (!top.isVisible()) top.setWindowFlag(Qt::WindowStaysOnTopHint);
    body_->slide(0, 1, seconds);
    top.clearMask();
}

void window::slide_out(double seconds)
{
    body_->slide(1, 0, seconds);
    hide();
}

// For a sheet the focus widget is that of the whole frame and may belong to another sheet; the
// search covers this window's own controls and then finds none. A control inside another
// overwrites the outer match, so the innermost one is returned.
control *window::focused() const
{
    QWidget *const with_focus = body_->inside->window()->focusWidget();
    if (!with_focus) return nullptr;
    control *found = nullptr;
    const std::function<void(const host &)> search = [&](const host &where) {
        for (control *one : where.controls()) {
            if (one->widget() && (one->widget() == with_focus || one->widget()->isAncestorOf(with_focus))) found = one;
            if (const auto *inner = dynamic_cast<const host *>(one)) search(*inner);
        }
    };
    search(*this);
    return found;
}

void window::focus_next()
{
    post([this] { move_focus(*this, true); });
}

void window::focus_previous()
{
    post([this] { move_focus(*this, false); });
}

menu *window::menu() const
{
    return body_->menu.get();
}

void window::set_menu(const QString &class_name)
{
    if (!body_->main) return;
    body_->toolbar.reset();
    body_->menu = make_menu(class_name);
    body_->toolbar = attach_menu(body_->menu.get(), *this, *body_->main);
}

// Made without a menu if none is set. `set_menu` destroys the toolbar and attaches another, so
// don't keep the reference across that call.
toolbar &window::toolbar()
{
    if (!body_->main) throw runtime_error(0, "only a frame has a toolbar");
    if (!body_->toolbar) body_->toolbar = attach_menu(nullptr, *this, *body_->main);
    return *body_->toolbar;
}

QWidget *window::host_widget()
{
    return body_->inside;
}

frame_window::frame_window(const QString &class_name, const QString &title, extent inside, const window_look &look)
    : window(class_name, title, inside, window_kind::frame, look)
{
}

// Topmost sheet first, hence the reversed walk over the toolkit's order, which runs from bottom to
// top. Backgrounds are not in the area's list and are added last. `close_window` asks them in this
// order.
std::vector<window *> frame_window::sheets() const
{
    std::vector<window *> found;
    const QList<QMdiSubWindow *> order = internals().area->subWindowList(QMdiArea::StackingOrder);
    for (auto top = order.rbegin(); top != order.rend(); ++top)
        for (window *one : open_windows())
            if (one->internals().top == *top) found.push_back(one);
    for (window *one : open_windows())
        if (one->internals().as == standing::background) found.push_back(one);
    return found;
}

void frame_window::maximise()
{
    body &own = internals();
    call_toolkit([&] { own.top->setWindowState((own.top->windowState() & ~Qt::WindowMinimized) | Qt::WindowMaximized); });
}

extent frame_window::client_size() const
{
    const body &own = internals();
    // Before the frame is shown its layout has not run, and the viewport would not have its real
    // size yet.
    if (!own.main->isVisible()) own.main->layout()->activate();
    const QSize size = own.area->viewport()->size();
    return {units::x_from_pixels(size.width()), units::y_from_pixels(size.height())};
}

// True until the first paint, except that a window hidden after its `open` counts as finished,
// since no paint is due.
bool is_opening(const window &which)
{
    const window::body &body = which.internals();
    return !body.painted && !(body.opened && body.hidden);
}

bool has_closed(const window &which)
{
    return which.internals().closed;
}

bool closed_windows_wait()
{
    return !closed_windows.empty();
}

void delete_closed_windows()
{
    // A running handler or a waiting opener may still use one of these objects.
    if (running_events() || waiting::innermost()) return;
    // The list is emptied before any destructor runs, so one that leads back here finds nothing to
    // delete twice.
    const std::vector<std::unique_ptr<window>> going = std::move(closed_windows);
    closed_windows.clear();
}

namespace {

/// Stands for a window whose object is not made yet.
struct coming_window : event_source
{
    using event_source::event_source;
    QString class_name() const override { return own_name(); }
};

// Inner controls get their event before the one that holds them. The list is copied because a
// handler may change it.
void raise_constructors(const host &where)
{
    const std::vector<control *> controls = where.controls();
    for (control *one : controls) {
        if (const auto *inner = dynamic_cast<const host *>(one)) raise_constructors(*inner);
        one->constructor.raise();
    }
}

} // namespace

/// Makes a window and runs its opening; it may have closed itself by then. None when the name is not registered.
window *window::body::start(const QString &class_name, rt::parameter with, standing as)
{
    std::unique_ptr<window> made;
    {
        // Errors and events during creation need a source although the window does not exist yet;
        // the scope ends that as soon as the object is made.
        const coming_window coming(class_name);
        const running_event creation(&coming, "create");
        made = make_window(class_name);
    }
    if (!made) return nullptr;

    window &opening = *made;
    // Registered before its handlers run, so that `find_window` finds it and a nested request for
    // the same class doesn't open a second one.
    windows.push_back(std::move(made));
    window::body &body = opening.internals();
    opening.parameter_ = std::move(with);
    body.stand(as);
    try {
        raise_constructors(opening);
        if (!body.closed) opening.open.raise();
    } catch (...) {
        // A window whose opening failed goes away without `closequery` or `close`, and the caller
        // gets the error.
        if (!body.closed) body.finish_closing();
        throw;
    }
    if (!body.closed) body.present();
    return &opening;
}

namespace {

// A class has one window at a time here: if it is open already, that one comes to the front and
// `with` is dropped. Null also when the window closed itself during its opening.
window *open_as(const QString &class_name, parameter with, standing as)
{
    if (window *there = find_window(class_name)) {
        there->bring_to_front();
        return there;
    }
    window *opened = window::body::start(class_name, std::move(with), as);
    return opened && !has_closed(*opened) ? opened : nullptr;
}

} // namespace

window *open_window(const QString &class_name, parameter with)
{
    return open_as(class_name, std::move(with), standing::alone);
}

window *open_sheet(const QString &class_name, parameter with)
{
    return open_as(class_name, std::move(with), frame() ? standing::sheet : standing::alone);
}

window *open_background(const QString &class_name)
{
    return open_as(class_name, {}, standing::background);
}

// Blocks until the window has closed and returns what `close_with` left, or null. If the class is
// open already, it is brought to the front and nothing is waited for. A window that closed itself
// in `open` skips the loop, which nobody would end.
nullable<QString> open_response(const QString &class_name, parameter with)
{
    if (window *there = find_window(class_name)) {
        there->bring_to_front();
        return {};
    }
    window *const opened = window::body::start(class_name, std::move(with), standing::modal);
    if (!opened) return {};

    window::body &body = opened->internals();
    if (!body.closed) {
        const waiting wait(body.top);
        QEventLoop loop;
        body.loop = &loop;
        loop.exec();
    }
    const nullable<QString> result = body.result;
    // Deleted here because `delete_closed_windows` does nothing while the caller's handler runs.
    // The result is copied out before that.
    std::erase_if(closed_windows, [&](const auto &one) { return one.get() == opened; });
    return result;
}

namespace {

QMap<QString, int> shown_popups; ///< how many hold each

} // namespace

// Holders of one class share a window. The first takes the count from 0 to 1 and opens it, a
// second makes it 2 and returns; the ends go 2 to 1, which leaves it up, and 1 to 0, which closes
// it.
popup::popup(const QString &class_name, parameter with) : class_name_(class_name)
{
    if (shown_popups[class_name]++ || find_window(class_name)) return;
    if (window *shown = window::body::start(class_name, std::move(with), standing::popup)) shown->internals().paint_at_once();
}

popup::~popup()
{
    // Closing runs handlers that may throw, and an exception must not leave a destructor.
    deliver([this] { end(); });
}

void popup::end()
{
    if (class_name_.isEmpty()) return;
    // The emptied name marks this holder as ended, so the destructor after an explicit `end` does
    // not count down twice.
    const QString ending = std::exchange(class_name_, {});
    if (--shown_popups[ending]) return;
    if (window *shown = find_window(ending)) shown->close_window();
}

void abandon(window &which)
{
    if (!has_closed(which)) which.internals().finish_closing();
}

void wait_for_last_window()
{
    // Asked again after each loop, because a window may have opened between the quit and the
    // return.
    while (!windows.empty()) {
        QEventLoop loop;
        waiting_for_last = &loop;
        loop.exec();
    }
    delete_closed_windows();
}

void bring_before_all(QWidget &dialog)
{
    QWidget *behind = nullptr;
    for (const auto &one : windows) {
        const window::body &body = one->internals();
        // Windows come in opening order. One that stands alone is taken only if nothing was found
        // before, while a later modal window or popup replaces the choice: with a frame, a
        // response window and another lone window, the response window wins.
        if (body.top->isWindow() && body.top->isVisible() && (!behind || body.as != standing::alone)) behind = body.top;
    }
    dialog.winId(); // makes its native window
    if (behind) dialog.windowHandle()->setTransientParent(behind->windowHandle());
}

frame_window *frame()
{
    return instance<frame_window>();
}

window *find_window(const QString &class_name)
{
    const auto found = std::ranges::find(windows, class_name, [](const auto &one) { return one->own_name(); });
    return found == windows.end() ? nullptr : found->get();
}

// A copy, so callers can open or close windows while they walk through it.
std::vector<window *> open_windows()
{
    std::vector<window *> all;
    for (const auto &one : windows) all.push_back(one.get());
    return all;
}

} // namespace rt
