#include "tests/outside/logged_in_disks.h"

#include "outside/device/disk_replies.h"
#include "outside/device/invoices.h"
#include "tests/killed_process.h"

static bool issue_next()
{
    log_in(device::tax_control_disk);
    device::disk_file disk(tax_disk);
    QByteArray reply;
    return tax_control::MakeoutInvo(0, 1, invoice_detail(device::next_blank(disk)->number.toInt()).toLatin1(), reply) == 0;
}

TEST(killed_issue, leaves_each_invoice_wholly_there_or_wholly_not)
{
    const rt::testing::session session;
    plug_new_disk(device::tax_control_disk);
    int writes = 0, issued = 0;
    for (bool was_killed = true; was_killed; ++writes) {
        was_killed = is_killed_after_writes(writes, issue_next);

        device::disk_file disk(tax_disk);
        int rows = 0, used = 0;
        disk.tables().select("SELECT count(*), (SELECT used FROM section) FROM invoice").fetch(rows, used);
        EXPECT_EQ(rows, used);
        EXPECT_TRUE(rows == issued + 1 || (was_killed && rows == issued)) << rows << " after " << issued;
        EXPECT_EQ(device::next_blank(disk)->number.toInt(), rows + 1);
        issued = rows;
        if (issued == 0) continue;
        const QByteArray latest = device::latest_invoice(disk).text;
        EXPECT_EQ(latest.mid(14, 292), invoice_detail(rows).toLatin1());
        EXPECT_EQ(latest.size(), 14 + 292 + 144);
    }
    EXPECT_GE(writes, 5);
    device::disk_file disk(tax_disk);
    QString state;
    disk.tables().select("PRAGMA integrity_check").fetch(state);
    EXPECT_EQ(state, "ok");
}
