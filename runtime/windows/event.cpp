/*
 * Runs handlers, keeps track of which are running, queues calls for later and reports what they
 * throw. A running_event puts its handler on a stack while it lives; posted calls wait in a queue
 * until can_run lets them go, and run_next_call hands them to deliver one at a time. deliver lets
 * no exception from a handler out: handle_error reports it, or, during call_toolkit, it is kept
 * and thrown again once the toolkit has returned. A waiting object sets that keeping aside while a
 * window or box waits. All this state is global and nested, so these objects must end in the
 * reverse order of their creation.
 */
#include "runtime/windows/event.h"

#include "runtime/core/mistakes.h"
#include "runtime/database/transaction.h"
#include "runtime/windows/application.h"
#include "runtime/windows/loop_p.h"
#include "runtime/windows/toolkit_p.h"

#include <QCursor>
#include <QDebug>
#include <QGuiApplication>

#include <algorithm>
#include <deque>
#include <exception>
#include <optional>

namespace rt {

error_record error;
std::function<void(const error_record &)> on_error;

/// The first exception that a call into the toolkit caused.
struct kept_error
{
    std::exception_ptr what;
};

namespace {

struct running
{
    const event_source *source;
    const char *name;
    int exceptions; ///< in flight when it began
    long id;
};
// The innermost is last. Ids start at 1, so 0 in `posted_by` means that no event has to end first.
std::vector<running> events;
long last_id = 0;

struct posted_call
{
    const event_source *source;
    long posted_by; ///< the event that must have ended first
    std::function<void()> run;
    std::optional<int> depth {}; ///< for one that waits until the input is dealt with: how many events may be running
};
std::deque<posted_call> calls;

struct error_place
{
    QString window, object, event;
    bool known = false;
};
// Filled by the innermost event that an exception leaves, and emptied by current_error when it is
// reported.
error_place failed_at;

kept_error *keeper = nullptr; ///< of the toolkit call that is under way
waiting *innermost_wait = nullptr;
long waits = 0; ///< for a window or a box, so far

error_record current_error()
{
    error_record found;
    try {
        // Throws the current exception again to sort it by type, so this must be called from
        // within a catch block.
        throw;
    } catch (const runtime_error &thrown) {
        found.number = thrown.number;
        found.text = QString::fromUtf8(thrown.what());
        found.line = thrown.line;
    } catch (const std::exception &thrown) {
        found.text = QString::fromUtf8(thrown.what());
    } catch (...) {
        found.text = "unknown error";
    }
    const error_place place = std::exchange(failed_at, {});
    found.window = place.window;
    found.object = place.object;
    found.event = place.event;
    return found;
}

void log(const error_record &what)
{
    qCritical().noquote()
        << QString("%1.%2.%3, line %4: %5").arg(what.window, what.object, what.event, QString::number(what.line), what.text);
    if (on_error) on_error(what);
}

void handle_error()
{
    // A failure while systemerror is being handled is rolled back and logged, but does not raise
    // systemerror again, which could go on without end.
    static bool telling = false;

    const error_record found = current_error();
    sqlca.roll_back_for_error();
    log(found);
    if (telling || !current_application()) return;

    telling = true;
    error = found;
    try {
        current_application()->systemerror.raise();
    } catch (...) {
        log(current_error());
    }
    telling = false;
}

bool can_run(const posted_call &call)
{
    // `depth` holds the call back while input is under way or more events run than were waiting
    // when it was posted.
    if (call.depth && (input_is_under_way() || running_events() > *call.depth)) return false;
    const window *home = call.source->home();
    // A call also waits while its window is still opening, or while the event that posted it is on
    // the stack.
    return !(home && is_opening(*home)) && std::ranges::find(events, call.posted_by, &running::id) == events.end();
}

// The oldest call that can run, not simply the oldest: a blocked one does not hold up those behind
// it.
auto next_call() { return stillness::holds() ? calls.end() : std::ranges::find_if(calls, can_run); }

} // namespace

event_source::~event_source()
{
    // Queued calls hold a bare pointer to their source, which must not outlive it.
    std::erase_if(calls, [this](const posted_call &call) { return call.source == this; });
}

static void enqueue(posted_call call)
{
    if (const window *place = call.source->home(); place && has_closed(*place)) return;
    calls.push_back(std::move(call));
    wake_loop();
}

/// Events that wait for a window to close, and so have no part in what is done in it.
static int waiting_events() { return innermost_wait ? innermost_wait->depth : 0; }

void event_source::post(std::function<void()> f)
{
    // Events that merely wait for a box are not waited for in turn. With two of them beneath a
    // box, a call posted by a third waits for the third; one posted with only the two running is
    // free at once.
    enqueue({this, running_events() > waiting_events() ? events.back().id : 0, std::move(f)});
}

void post_after_input(const event_source &source, std::function<void()> f) { enqueue({&source, 0, std::move(f), waiting_events()}); }

running_event::running_event(const event_source *source, const char *name)
{
    events.push_back({source, name, std::uncaught_exceptions(), ++last_id});
}

running_event::~running_event()
{
    const running ended = events.back();
    events.pop_back();
    // More exceptions in flight than at the start means that one is leaving this event. Outer
    // events find the place known and leave it alone.
    if (std::uncaught_exceptions() > ended.exceptions) {
        if (!failed_at.known) failed_at = {ended.source->class_name(), ended.source->own_name(), ended.name, true};
    } else if (!ended.exceptions) {
        failed_at = {}; // whatever failed inside was caught there
    }
    // The end of an event can free calls that waited for it, and the end of the last one lets
    // closed windows be dealt with.
    if (!calls.empty() || (events.empty() && closed_windows_wait())) wake_loop();
}

int running_events() { return int(events.size()); }

// The constant exists only for the assignment, which is made during static initialisation.
static const auto told_transactions = transaction::running_handlers = running_events;

bool calls_pending() { return next_call() != calls.end(); }

void run_next_call()
{
    const auto next = next_call();
    if (next == calls.end()) return;
    // Taken out of the queue before it runs, because the call may itself post or drop calls.
    const posted_call call = std::move(*next);
    calls.erase(next);
    if (!calls.empty()) wake_loop();
    deliver([&call] {
        const running_event running(call.source, "posted");
        call.run();
    });
}

void drop_calls(const window &closed)
{
    std::erase_if(calls, [&](const posted_call &call) { return call.source->home() == &closed; });
}

void deliver(const std::function<void()> &f)
{
    // Once one handler has failed within a toolkit call, the later ones of that call are skipped.
    if (keeper && keeper->what) return;
    try {
        const bool was_writing = sqlca.in_transaction();
        f();
        // Only a transaction that this handler opened counts, not one that was already open.
        if (!was_writing && sqlca.in_transaction()) note_mistake("a handler has left a transaction open");
    } catch (...) {
        if (keeper)
            keeper->what = std::current_exception();
        else
            handle_error();
    }
}

void call_toolkit(const std::function<void()> &f)
{
    kept_error kept;
    // Calls can nest: each keeps its own exception, and the outer keeper is back in place before
    // the rethrow, so that the enclosing deliver can catch it.
    kept_error *const outer = std::exchange(keeper, &kept);
    deliver(f);
    keeper = outer;
    if (kept.what) std::rethrow_exception(kept.what);
}

waiting::waiting(QWidget *for_what)
    : for_what(for_what), depth(running_events()), outer_(innermost_wait), kept_(std::exchange(keeper, nullptr))
{
    if (for_what) {
        if (sqlca.in_transaction()) note_mistake("a window or box waits for the operator while the database is locked");
        innermost_wait = this;
        ++waits;
        // Wait pointers are taken off for the operator and counted, so that the destructor can put
        // back as many.
        for (; QGuiApplication::overrideCursor(); ++wait_pointers_) QGuiApplication::restoreOverrideCursor();
    }
    wake_loop();
}

waiting::~waiting()
{
    innermost_wait = outer_;
    keeper = kept_;
    for (; wait_pointers_; --wait_pointers_) QGuiApplication::setOverrideCursor(Qt::WaitCursor);
    wake_loop();
}

waiting *waiting::innermost() { return innermost_wait; }

long waiting::count() { return waits; }

} // namespace rt
