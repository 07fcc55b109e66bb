#pragma once

#include "tests/after_writes.h"

#include <gtest/gtest.h>

#include <csignal>
#include <sys/wait.h>
#include <unistd.h>

/// Does the work in a process of its own, which dies at the same step however fast the machine is; false when it ended before.
/// The work tells whether it succeeded, and opens what it needs: an open database must not cross a fork.
inline bool is_killed_after_writes(int count, const std::function<bool()> &work)
{
    const pid_t child = ::fork();
    if (child == 0) {
        after_writes(count, [] { ::raise(SIGKILL); });
        ::_exit(work() ? 0 : 1);
    }
    int status = 0;
    ::waitpid(child, &status, 0);
    const bool was_killed = WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL;
    EXPECT_TRUE(was_killed || (WIFEXITED(status) && WEXITSTATUS(status) == 0)) << "the work failed by itself";
    return was_killed;
}

/// Where a test begins that tries only each so-many-th step: --gtest_shuffle lets it try others each time.
inline int first_of_every(int stride) { return testing::UnitTest::GetInstance()->random_seed() % stride; }
