#include "tests/outside/logged_in_disks.h"

#include "outside/device/disk_replies.h"
#include "outside/device/invoices.h"

#include <csignal>
#include <random>
#include <sys/wait.h>
#include <unistd.h>

namespace {

/// Issues from the next blank on and tells of each invoice that the disk has answered for.
[[noreturn]] void issue_until_killed(int answered)
{
    log_in(device::tax_control_disk);
    for (;;) {
        device::disk_file disk(tax_disk);
        const int number = device::next_blank(disk)->number.toInt();
        QByteArray reply;
        const bool issued = tax_control::MakeoutInvo(0, 1, invoice_detail(number).toLatin1(), reply) == 0;
        if (!issued || ::write(answered, &number, sizeof number) != sizeof number) ::_exit(1);
    }
}

/// Kills an issuing process after that time; gives the last number that it had an answer for, or `before`.
int last_answer_when_killed(int microseconds, int before)
{
    int ends[2];
    EXPECT_EQ(::pipe(ends), 0);
    const pid_t child = ::fork();
    if (child == 0) issue_until_killed(ends[1]);
    ::close(ends[1]);

    int last = before;
    if (::read(ends[0], &last, sizeof last) != sizeof last) last = before;
    ::usleep(useconds_t(microseconds));
    ::kill(child, SIGKILL);
    while (::read(ends[0], &last, sizeof last) == sizeof last) {
    }
    ::close(ends[0]);
    int status = 0;
    ::waitpid(child, &status, 0);
    EXPECT_TRUE(WIFSIGNALED(status)) << "the child ended by itself";
    return last;
}

} // namespace

TEST(killed_issue, leaves_each_invoice_wholly_there_or_wholly_not)
{
    const rt::testing::session session;
    plug_new_disk(device::tax_control_disk, {{"positive_limit", "100000000000"}});
    device::disk_file(tax_disk).records().execute("UPDATE section SET count = 60000");

    constexpr int tries = 15; // --gtest_repeat makes more
    std::random_device random;
    int issued = 0;
    for (int i = 0; i < tries; ++i) {
        const int answered = last_answer_when_killed(int(random() % 20000), issued);

        device::disk_file disk(tax_disk);
        int rows = 0, used = 0;
        disk.records().select("SELECT count(*), (SELECT used FROM section) FROM invoice").fetch(rows, used);
        EXPECT_EQ(rows, used);
        EXPECT_TRUE(rows == answered || rows == answered + 1) << rows << " rows, " << answered << " answered";
        EXPECT_EQ(device::next_blank(disk)->number.toInt(), rows + 1);
        const QByteArray latest = device::latest_invoice(disk).text;
        EXPECT_EQ(latest.mid(14, 292), invoice_detail(rows).toLatin1());
        EXPECT_EQ(latest.size(), 14 + 292 + 144);
        issued = rows;
    }
    device::disk_file disk(tax_disk);
    QString state;
    disk.records().select("PRAGMA integrity_check").fetch(state);
    EXPECT_EQ(state, "ok");
}
