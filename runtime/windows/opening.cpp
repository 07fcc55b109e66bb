/*
 * Opens windows by class name, waits for modal ones and keeps closed ones until they can be
 * deleted. `windows` owns what is open; `retire` moves a window to `closed_windows`, where its
 * object stays usable for handlers that are still running. `start` does the opening: make the
 * object, list it, settle its standing, raise the constructors, raise `open`, present it. The
 * public functions go through `start`, and a modal window is then waited for in a nested event
 * loop that `retire` ends.
 */
#include "runtime/windows/control.h"
#include "runtime/windows/loop_p.h"
#include "runtime/windows/toolkit_p.h"
#include "runtime/windows/window.h"
#include "runtime/windows/window_body_p.h"

#include <QMap>
#include <QPointer>
#include <QThread>
#include <QWindow>

#include <algorithm>

namespace rt {

namespace {

// Both outlive the program: when the display goes, the toolkit ends it where it stands, with windows that still need one another.
auto &windows = *new std::vector<std::unique_ptr<window>>;        ///< open ones, in the order of opening
auto &closed_windows = *new std::vector<std::unique_ptr<window>>; ///< until no handler of theirs can be running
// Set while `wait_for_last_window` runs; `retire` ends that loop when the last window goes.
QEventLoop *waiting_for_last = nullptr;

} // namespace

// The window must still be in `windows`. Only its owning pointer moves, so its address stays
// valid, and the erased slot is empty and destroys nothing.
void retire(window &closed)
{
    const auto own = std::ranges::find(windows, &closed, &std::unique_ptr<window>::get);
    closed_windows.push_back(std::move(*own));
    windows.erase(own);
    if (QEventLoop *waiting = closed.internals().loop) waiting->quit();
    if (windows.empty() && waiting_for_last) waiting_for_last->quit();
    wake_loop();
}

// True from the making of a window until its first painting. Once opened, a window that is hidden,
// or that stands in a hidden frame, no longer counts, since no painting is to be expected.
bool is_opening(const window &which)
{
    const window::body &body = which.internals();
    if (body.painted) return false;
    if (!body.opened) return true;
    const bool in_frame = body.as == standing::sheet || body.as == standing::background;
    return !body.hidden && !(in_frame && frame()->internals().hidden);
}

bool windows_come_up()
{
    return std::ranges::any_of(windows, [](const auto &one) {
        const window::body &body = one->internals();
        return body.opened && !body.painted && body.top->isVisible();
    });
}

bool has_closed(const window &which) { return which.internals().closed; }

bool closed_windows_wait() { return !closed_windows.empty(); }

void delete_closed_windows()
{
    // A running handler or a waiting caller may still use a closed window, so nothing is deleted
    // until both are over.
    if (running_events() || waiting::innermost()) return;
    // The shared list is emptied before the destructors run, so one that closes another window
    // adds to a fresh list and not to the one being destroyed.
    const std::vector<std::unique_ptr<window>> going = std::exchange(closed_windows, {});
}

namespace {

/// Stands for a window whose object is not made yet.
struct coming_window : event_source
{
    using event_source::event_source;
    QString class_name() const override { return own_name(); }
};

// Goes through a copy of the list, so a handler that adds controls does not upset the loop.
// Controls inside a host get their event before the host itself.
void raise_constructors(const host &where)
{
    const std::vector<control *> controls = where.controls();
    for (control *one : controls) {
        if (const auto *inner = dynamic_cast<const host *>(one)) raise_constructors(*inner);
        one->constructor.raise();
    }
}

standing standing_by_kind(window_kind kind)
{
    if (kind == window_kind::response) return standing::modal;
    return kind == window_kind::sheet && frame() ? standing::sheet : standing::alone;
}

} // namespace

/// Makes a window and runs its opening; it may have closed itself by then. None when the name is not registered.
window *window::body::start(const QString &class_name, rt::parameter with, standing as)
{
    std::unique_ptr<window> made;
    {
        // While the object is being made there is no window to name as the source of "create", so
        // this one stands in. Both end with the block, before any of the window's own events.
        const coming_window coming(class_name);
        const running_event creation(&coming, "create");
        made = make_window(class_name);
    }
    if (!made) return nullptr;

    window &opening = *made;
    // Listed before its handlers run, so that they can find it by name and `retire` can find it if
    // it closes itself during the opening.
    windows.push_back(std::move(made));
    window::body &body = opening.internals();
    opening.parameter_ = std::move(with);
    // `alone` leaves the choice to the window's kind: a response window becomes modal, and a sheet
    // stands in the frame if there is one.
    body.stand(as == standing::alone ? standing_by_kind(body.kind) : as);
    try {
        raise_constructors(opening);
        // A constructor handler may have closed the window already; then neither `open` nor the
        // presentation follows.
        if (!body.closed) opening.open.raise();
    } catch (...) {
        if (!body.closed) body.vanish();
        throw;
    }
    if (!body.closed) body.present();
    return &opening;
}

namespace {

/// The desktop uncovers a window before it activates it; painted now, it is whole however long the caller works.
void paint_when_active(const QPointer<QWidget> behind)
{
    const stillness still;
    for (int tries = 0; tries < 100; ++tries) {
        // Asked before the events are handled, so one more round runs after the window has become
        // active and its painting gets done. Without a window behind, a single round is enough.
        // The pauses add up to at most about 200 ms.
        const bool is_active = !behind || behind->isActiveWindow();
        handle_events(QEventLoop::ExcludeUserInputEvents | QEventLoop::ExcludeSocketNotifiers);
        if (is_active) return;
        QThread::msleep(2);
    }
}

/// A box and its window that close at once can leave the desktop without a window that has the focus.
void give_focus_back()
{
    const waiting *wait = waiting::innermost();
    // The window of the innermost wait comes first, since that is where the user was; otherwise it
    // is the frame.
    QWidget *behind = wait ? wait->for_what : frame() ? frame()->internals().top.data() : nullptr;
    if (!behind || !behind->isVisible()) return;
    behind->activateWindow();
    paint_when_active(behind);
}

/// Waits until a window that has just opened has closed; its result.
nullable<QString> wait_for(window &opened)
{
    window::body &body = opened.internals();
    const bool was_shown = !body.closed;
    // A window that closed itself while opening needs no loop, but its result is still collected.
    // The block also ends the wait before `give_focus_back` asks for the innermost one.
    if (was_shown) {
        const waiting wait(body.top);
        QEventLoop loop;
        body.loop = &loop;
        loop.exec();
    }
    const auto closed = std::ranges::find(closed_windows, &opened, &std::unique_ptr<window>::get);
    // Taken out of the list so that the object lives until the result has been copied for the
    // return, and is deleted right after.
    const std::unique_ptr<window> going = std::move(*closed);
    closed_windows.erase(closed);
    if (was_shown) give_focus_back();
    return body.result;
}

// One window of a class is open at a time: a second call brings the first to the front and drops
// `with`. Null comes back for a modal window, which is gone by then, and for one that closed
// itself while opening.
window *open_as(const QString &class_name, parameter with, standing as)
{
    if (window *there = find_window(class_name)) {
        there->bring_to_front();
        return there;
    }
    window *const opened = window::body::start(class_name, std::move(with), as);
    if (opened && opened->internals().as == standing::modal) {
        wait_for(*opened);
        return nullptr;
    }
    return opened && !has_closed(*opened) ? opened : nullptr;
}

} // namespace

window *open_window(const QString &class_name, parameter with) { return open_as(class_name, std::move(with), standing::alone); }

window *open_sheet(const QString &class_name, parameter with)
{
    return open_as(class_name, std::move(with), frame() ? standing::sheet : standing::alone);
}

window *open_background(const QString &class_name) { return open_as(class_name, {}, standing::background); }

// The result is null when the window is open already or its name is not registered.
nullable<QString> open_response(const QString &class_name, parameter with)
{
    if (window *there = find_window(class_name)) {
        there->bring_to_front();
        return {};
    }
    window *const opened = window::body::start(class_name, std::move(with), standing::modal);
    return opened ? wait_for(*opened) : nullable<QString>();
}

namespace {

QMap<QString, int> shown_popups; ///< how many hold each

} // namespace

// The first holder opens the window and later ones just raise the count. With two holders, the
// first `end` brings it from 2 to 1 and leaves the window; the second reaches 0 and closes it.
popup::popup(const QString &class_name, parameter with) : class_name_(class_name)
{
    if (find_window(class_name) && !shown_popups[class_name]) class_name_.clear(); // something else has opened it
    if (class_name_.isEmpty()) return;
    if (!shown_popups[class_name])
        if (window *shown = window::body::start(class_name, std::move(with), standing::popup)) shown->internals().paint_at_once();
    ++shown_popups[class_name];
}

popup::~popup()
{
    deliver([this] { end(); });
}

void popup::end()
{
    if (class_name_.isEmpty()) return;
    // Clearing the name makes a second `end`, such as the destructor's after an explicit one, do
    // nothing.
    const QString ending = std::exchange(class_name_, {});
    if (--shown_popups[ending]) return;
    if (window *shown = find_window(ending)) shown->close_window();
}

void abandon(window &which)
{
    if (!has_closed(which)) which.internals().vanish();
}

void wait_for_last_window()
{
    // Should the loop return while windows are still open, it is entered again; with none open it
    // does not start.
    QEventLoop loop;
    waiting_for_last = &loop;
    while (!windows.empty()) loop.exec();
    waiting_for_last = nullptr;
    delete_closed_windows();
}

void bring_before_all(QWidget &dialog)
{
    QWidget *behind = nullptr;
    for (const auto &one : windows) {
        const window::body &body = one->internals();
        const bool shown = body.top != &dialog && body.top->isWindow() && body.top->isVisible();
        // The first suitable window is taken, and a later one replaces it only if it does not
        // stand alone. With A alone, M modal and B alone, opened in this order, M is chosen.
        if (shown && !body.takes_no_focus() && (!behind || body.as != standing::alone)) behind = body.top;
    }
    dialog.winId(); // makes its native window
    if (behind) dialog.windowHandle()->setTransientParent(behind->windowHandle());
}

frame_window *frame() { return instance<frame_window>(); }

// Searches the open windows alone, so a closed one that waits for deletion is not found.
window *find_window(const QString &class_name)
{
    const auto found = std::ranges::find(windows, class_name, [](const auto &one) { return one->own_name(); });
    return found == windows.end() ? nullptr : found->get();
}

std::vector<window *> open_windows()
{
    std::vector<window *> all;
    for (const auto &one : windows) all.push_back(one.get());
    return all;
}

} // namespace rt
