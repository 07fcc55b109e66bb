/*
 * Carries out what a window offers its program: closing, showing, placing, sliding, focus, menu
 * and toolbar, and for the frame its sheets. The state lives in the body, whose flags opened,
 * hidden, closing and closed decide what a call may do. Closing asks closequery first, for a frame
 * then its sheets, then raises close and lets the body vanish. Sizes and places come in as layout
 * units and are turned into pixels here, and calls that may cause events go through call_toolkit,
 * so that exceptions from handlers reach the caller.
 */
#include "runtime/windows/window.h"

#include "runtime/windows/control.h"
#include "runtime/windows/loop_p.h"
#include "runtime/windows/toolkit_p.h"
#include "runtime/windows/window_body_p.h"

#include <QLayout>
#include <QMdiSubWindow>
#include <QScopeGuard>

namespace rt {

// The body is made last, when the window's own events exist, but before the constructor of any
// derived class has run.
window::window(const QString &class_name, const QString &title, extent inside, window_kind kind, const window_look &look)
    : event_source(class_name), body_(std::make_unique<body>(*this, title, inside, kind, look))
{
}

// Defined here because destroying the body needs its full type.
window::~window() = default;

window_kind window::kind() const { return body_->kind; }

bool window::close_window()
{
    // A handler that calls this while the window is closing gets false at once, and a window that
    // has closed answers true without raising anything again.
    if (body_->closing || body_->closed) return body_->closed;

    // Resets the flag on every way out, exceptions included. It writes into the body, so the
    // window must outlive this call.
    struct attempt
    {
        bool &closing;
        explicit attempt(bool &closing) : closing(closing) { closing = true; }
        ~attempt() { closing = false; }
    } const attempt(body_->closing);

    if (closequery.raise() == 1) return false;
    // The list is a copy, and closing one sheet may close others, hence has_closed. A refusal
    // stops here: if the first sheet closes and the second refuses, the first stays closed and the
    // frame stays open.
    if (auto *holder = dynamic_cast<frame_window *>(this))
        for (window *sheet : holder->sheets())
            if (!has_closed(*sheet) && !sheet->close_window()) return false;
    // Past this point the window goes even if a close handler throws; the caller still gets the
    // exception.
    try {
        close.raise();
    } catch (...) {
        body_->vanish();
        throw;
    }
    body_->vanish();
    return true;
}

bool window::close_with(const QString &result)
{
    // Leaves the result of the attempt that is running, or has succeeded, as it is.
    if (body_->closing || body_->closed) return close_window();
    body_->result = result;
    // Runs after close_window has returned or thrown, so a window that stays open keeps no result.
    const auto refused = qScopeGuard([this] {
        if (!body_->closed) body_->result = {};
    });
    return close_window();
}

void window::show()
{
    // Before opening, this just takes back an earlier hide.
    body_->hidden = false;
    if (body_->opened) body_->present();
}

void window::hide()
{
    body_->hidden = true;
    call_toolkit([this] { body_->top->hide(); });
}

bool window::is_visible() const { return body_->top->isVisible(); }

void window::set_size(extent inside)
{
    // Kept in units as given, so that size can return it unrounded.
    body_->inside_size = inside;
    call_toolkit([this] { body_->resize_inside(); });
}

extent window::size() const
{
    const QSize size = (body_->main ? body_->top : body_->inside)->size();
    const extent given = body_->inside_size;
    // what was asked for, free of rounding, while it still holds
    if (size == QSize(units::x_to_pixels(given.width), units::y_to_pixels(given.height))) return given;
    return {units::x_from_pixels(size.width()), units::y_from_pixels(size.height())};
}

void window::set_place(int x, int y)
{
    call_toolkit([&] {
        // Counted from the body's corner, which where subtracts again. A place is read back from
        // pixels: x = 100 becomes 22 pixels and returns as 101.
        body_->top->move(body_->corner() + QPoint(units::x_to_pixels(x), units::y_to_pixels(y)));
        if (body_->as == standing::sheet) body_->keep_in_frame();
    });
}

place window::where() const
{
    const QPoint at = body_->top->pos() - body_->corner();
    const extent inside = size();
    return {units::x_from_pixels(at.x()), units::y_from_pixels(at.y()), inside.width, inside.height};
}

extent window::room() const { return body_->as == standing::sheet ? frame()->client_size() : screen_size(); }

QString window::title() const { return body_->top->windowTitle(); }

void window::set_title(const QString &title) { body_->top->setWindowTitle(title); }

void window::bring_to_front()
{
    // A hidden window stays hidden; show has to come first.
    if (body_->hidden || !body_->opened) return;
    call_toolkit([this] {
        if (auto *sheet = qobject_cast<QMdiSubWindow *>(body_->top)) return frame()->internals().area->setActiveSubWindow(sheet);
        if (body_->as == standing::background) return;
        // Clears just this one bit, so a maximised window comes back maximised.
        if (body_->top->isMinimized()) body_->top->setWindowState(body_->top->windowState() & ~Qt::WindowMinimized);
        body_->top->raise();
        body_->top->activateWindow();
    });
}

void window::start_timer(double seconds)
{
    if (!body_->closed) start_ticking(*this, seconds);
}

void window::stop_timer() { stop_ticking(*this); }

void window::slide_in(double seconds)
{
    QWidget &top = *body_->top;
    // Changing a flag hides a visible window in Qt, so one that already shows is left as it is.
    if (!top.isVisible()) top.setWindowFlag(Qt::WindowStaysOnTopHint);
    body_->slide(0, 1, seconds);
    top.clearMask();
}

void window::slide_out(double seconds)
{
    body_->slide(1, 0, seconds);
    hide();
}

// The innermost control that holds the focus, or none if it lies outside this window's controls.
control *window::focused() const
{
    QWidget *const with_focus = body_->inside->window()->focusWidget();
    if (!with_focus) return nullptr;
    control *found = nullptr;
    const std::function<void(const host &)> search = [&](const host &where) {
        for (control *one : where.controls()) {
            // The focus may sit on a child of the control's widget. The search then goes inside,
            // and a match there replaces this one: an edit in a container wins over the container.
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

menu *window::menu() const { return body_->menu.get(); }

void window::set_menu(const QString &class_name)
{
    if (!body_->main) return;
    // The toolbar refers to the menu and must go before it. References that toolbar() gave out
    // earlier end here.
    body_->toolbar.reset();
    body_->menu = make_menu(class_name);
    body_->toolbar = attach_menu(body_->menu.get(), *body_->main);
}

toolbar &window::toolbar()
{
    if (!body_->main) throw runtime_error(0, "only a frame has a toolbar");
    // Made on first use, when no menu has brought one.
    if (!body_->toolbar) body_->toolbar = attach_menu(nullptr, *body_->main);
    return *body_->toolbar;
}

QWidget *window::host_widget() { return body_->inside; }

frame_window::frame_window(const QString &class_name, const QString &title, extent inside, const window_look &look)
    : window(class_name, title, inside, window_kind::frame, look)
{
}

std::vector<window *> frame_window::sheets() const
{
    std::vector<window *> found;
    const QList<QMdiSubWindow *> order = internals().area->subWindowList(QMdiArea::StackingOrder);
    // Qt lists the stack from back to front, so it is walked in reverse.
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
    // Notes a request made before the first painting; later the window state alone carries it.
    own.comes_up_maximised = !own.painted;
    call_toolkit([&] { own.top->setWindowState((own.top->windowState() & ~Qt::WindowMinimized) | Qt::WindowMaximized); });
}

void frame_window::minimise()
{
    body &own = internals();
    // Adds to the state, so that a maximised frame is still maximised when it is restored.
    call_toolkit([&] { own.top->setWindowState(own.top->windowState() | Qt::WindowMinimized); });
}

extent frame_window::client_size() const
{
    const body &own = internals();
    // Until the frame shows, its layout may not have run and the area would report an outdated
    // size.
    if (!own.main->isVisible()) own.main->layout()->activate();
    const QSize size = own.area->viewport()->size();
    return {units::x_from_pixels(size.width()), units::y_from_pixels(size.height())};
}

} // namespace rt
