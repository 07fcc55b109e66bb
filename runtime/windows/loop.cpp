/*
 * Drives posted calls and window timers through one object in the Qt event loop. A wake-up queues
 * an event that runs a posted call, and a single alarm set for the earliest due time runs the
 * timers. Before input is delivered, catch_up does the posted work directly instead. Both paths
 * stop while a stillness lives, and the end of the outermost one starts them again.
 */
#include "runtime/windows/loop_p.h"

#include "runtime/core/clock.h"
#include "runtime/windows/toolkit_p.h"
#include "runtime/windows/window.h"

#include <QGuiApplication>
#include <QPointer>
#include <QTimer>

#include <algorithm>

namespace rt {

namespace {

struct ticking
{
    window *which;
    qint64 every, due;
};
std::vector<ticking> timers;
int still = 0;
// A count, since a call that catch_up runs may lead to another catch_up.
int catching_up = 0;

/// Lives in the event loop and serves posted calls and timers there.
class server : public QObject
{
public:
    explicit server(QObject *parent) : QObject(parent)
    {
        alarm_.setSingleShot(true);
        alarm_.setTimerType(Qt::PreciseTimer);
        connect(&alarm_, &QTimer::timeout, this, [] { run_due_timers(); });
    }

    void wake()
    {
        // Further wakes before the event arrives add nothing. The flag is cleared before the call
        // runs, so a wake from within it queues a new event.
        if (std::exchange(woken_, true)) return;
        QCoreApplication::postEvent(this, new QEvent(QEvent::User));
    }

    void set_alarm()
    {
        if (const qint64 due = next_tick(); due >= 0)
            alarm_.start(int(std::max<qint64>(due - current_clock().monotonic_ms(), 1)));
        else
            alarm_.stop();
    }

private:
    bool event(QEvent *what) override
    {
        if (what->type() != QEvent::User) return QObject::event(what);
        woken_ = false;
        if (!catching_up) delete_closed_windows(); // the toolkit still holds the window that a key or click is for
        run_next_call();
        return true;
    }

    QTimer alarm_;
    bool woken_ = false;
};

// Null while there is no application. The server is the application's child and goes with it,
// which the QPointer notices.
server *the_server()
{
    static QPointer<server> only;
    if (!only && QCoreApplication::instance()) only = new server(QCoreApplication::instance());
    return only;
}

} // namespace

void wake_loop()
{
    if (server *one = the_server()) one->wake();
}

void handle_events(QEventLoop::ProcessEventsFlags flags)
{
    const waiting wait;
    QCoreApplication::processEvents(flags);
}

bool catch_up()
{
    const long waits = waiting::count();
    ++catching_up;
    while (!stillness::holds()) {
        if (calls_pending())
            run_next_call();
        else if (windows_come_up())
            handle_events(QEventLoop::ExcludeUserInputEvents | QEventLoop::WaitForMoreEvents);
        else
            break;
    }
    --catching_up;
    // Their deletion was put off while catching_up was set.
    if (closed_windows_wait()) wake_loop();
    return waiting::count() == waits;
}

bool input_is_under_way() { return catching_up || QGuiApplication::mouseButtons() != Qt::NoButton; }

stillness::stillness() { ++still; }

stillness::~stillness()
{
    if (--still) return;
    wake_loop();
    if (server *one = the_server()) one->set_alarm();
}

bool stillness::holds() { return still > 0; }

void start_ticking(window &which, double seconds)
{
    stop_ticking(which);
    const qint64 every = std::max<qint64>(qint64(seconds * 1000), 1);
    timers.push_back({&which, every, current_clock().monotonic_ms() + every});
    if (server *one = the_server()) one->set_alarm();
}

void stop_ticking(const window &which)
{
    // The alarm stays set; if it finds nothing due, run_due_timers just sets it anew.
    std::erase_if(timers, [&](const ticking &one) { return one.which == &which; });
}

void run_due_timers()
{
    const qint64 now = current_clock().monotonic_ms();
    while (!stillness::holds()) {
        const auto next = std::ranges::min_element(timers, {}, &ticking::due);
        if (next == timers.end() || next->due > now) break;
        // Moved on before the handler runs, which may change the list and invalidate next. With
        // every 100 and due 1000, a run at 1030 gives 1100 and keeps the beat; one at 1250 gives
        // 1350, dropping the missed ticks.
        next->due += next->every;
        if (next->due <= now) next->due = now + next->every;
        window &which = *next->which;
        deliver([&] { which.timer.raise(); });
    }
    if (server *one = the_server()) one->set_alarm();
}

qint64 next_tick()
{
    const auto next = std::ranges::min_element(timers, {}, &ticking::due);
    return next == timers.end() ? -1 : next->due;
}

} // namespace rt
