#include "runtime/core/clock.h"

#include <gtest/gtest.h>

#include <ctime>
#include <sys/syscall.h>
#include <unistd.h>

static time_t slept = 0;

// Goes before the C library's own. The machine's clocks can't be moved in a test, but one of them counts its sleep.
extern "C" int clock_gettime(clockid_t which, timespec *time) noexcept
{
    const auto result = int(::syscall(SYS_clock_gettime, which, time));
    if (which == CLOCK_BOOTTIME) time->tv_sec += slept;
    return result;
}

TEST(computer_clock, counts_the_time_that_the_computer_sleeps)
{
    const qint64 before = rt::system_clock().monotonic_ms();
    slept = 3600;
    EXPECT_GE(rt::system_clock().monotonic_ms() - before, 3600'000);
    slept = 0;
}
