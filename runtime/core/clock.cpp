/*
 * Gives the program its time through a replaceable clock: `current_clock()` returns the one set
 * with `use_clock()`, or the computer's own if that is null.
 */
#include "runtime/core/clock.h"

#include <atomic>
#include <chrono>
#include <ctime>
#include <thread>

namespace rt {

namespace {

class computer_clock : public clock
{
public:
    QDateTime now() const override { return QDateTime::currentDateTime(); }

    // Not affected by `set()`, so it suits measuring durations.
    qint64 monotonic_ms() const override
    {
        timespec time {};
        clock_gettime(CLOCK_BOOTTIME, &time); // the one that runs on while the computer sleeps
        return qint64(time.tv_sec) * 1000 + time.tv_nsec / 1000000;
    }

    bool set(const QDateTime &moment) override
    {
        if (!moment.isValid()) return false;
        const qint64 since_epoch = moment.toMSecsSinceEpoch();
        // 1500 ms become 1 s and 500000000 ns.
        const timespec time {.tv_sec = time_t(since_epoch / 1000), .tv_nsec = long(since_epoch % 1000) * 1000000};
        // False also when the process lacks the privilege to set the time.
        return clock_settime(CLOCK_REALTIME, &time) == 0;
    }

    void sleep_ms(qint64 duration) override { std::this_thread::sleep_for(std::chrono::milliseconds(duration)); }
};

std::atomic<clock *> clock_in_force = nullptr;

} // namespace

clock &system_clock()
{
    static computer_clock clock;
    return clock;
}

clock &current_clock()
{
    clock *other = clock_in_force;
    return other ? *other : system_clock();
}

// The clock stays the caller's and must live as long as it is in force.
void use_clock(clock *other) { clock_in_force = other; }

} // namespace rt
