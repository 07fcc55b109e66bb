#pragma once

#include "runtime/windows/event.h"

#include <QEventLoop>

#include <functional>

class QWidget;

/// Event loops: posted calls, timers, waits for windows and boxes. For the runtime's own sources.
namespace rt {

/// How many events are running, one inside the other.
int running_events();

/// Has the event loop look for posted calls that can run and for closed windows that can go.
void wake_loop();
/// Whether a posted call could run now.
bool calls_pending();
void run_next_call();
/// Posts a call that waits until the operator's click or key has been dealt with, and whatever it brings up has closed.
void post_after_input(const event_source &source, std::function<void()> f);
/// Whether a mouse button is held or a key or click is about to be delivered.
bool input_is_under_way();
/// Forgets what was posted to a window and its controls.
void drop_calls(const window &closed);

/// A wait for a window, a box or a while; what the event loop delivers meanwhile has error boundaries of its own.
class waiting
{
public:
    explicit waiting(QWidget *for_what = nullptr);
    ~waiting();
    waiting(const waiting &) = delete;

    /// The innermost wait for a window or a box; none when nothing is waited for.
    static waiting *innermost();
    /// How many waits for a window or a box there have been.
    static long count();

    QWidget *const for_what;
    const int depth;       ///< events that were running when it began
    bool attended = false; ///< the test driver has seen it

private:
    waiting *outer_;
    struct kept_error *kept_;
    int wait_pointers_ = 0; ///< put away, so that the operator sees that it is his turn
};

/// Handles what is pending, without waiting for more.
void handle_events(QEventLoop::ProcessEventsFlags flags = QEventLoop::AllEvents);

/// Runs all posted calls that can run, and waits until each window that comes up is on the screen. False when a window or
/// box has been waited for meanwhile.
bool catch_up();

/// While one lives no posted call and no timer runs.
class stillness
{
public:
    stillness();
    ~stillness();
    stillness(const stillness &) = delete;
    static bool holds();
};

// --- Timers of windows follow the clock in force.
void start_ticking(window &which, double seconds);
void stop_ticking(const window &which);
void run_due_timers();
qint64 next_tick(); ///< by `clock::monotonic_ms`; -1 without any

/// Told of every run-time error, also those that are only logged; for the test driver.
extern std::function<void(const error_record &)> on_error;

class application;
application *current_application(); ///< none in a program without one

// --- opening.cpp
/// Closes a window whatever it says about it.
void abandon(window &which);
/// Returns when no window is open.
void wait_for_last_window();
/// Has a dialog stand in front of all windows, the waiting popup too.
void bring_before_all(QWidget &dialog);
/// Until it has been painted or has returned from `open` hidden: what is posted to it waits.
bool is_opening(const window &which);
/// Whether one has been shown but not painted yet.
bool windows_come_up();
bool has_closed(const window &which);
bool closed_windows_wait();
/// Deletes the closed windows unless a handler is running.
void delete_closed_windows();

} // namespace rt
