/*
 * Measures how long a backup and a restore of 100,000 invoices take, and how much memory the
 * process needs at its peak.
 */
#include "tests/bench/many_invoices.h"
#include "tests/bench/measure.h"
#include "tests/hub/client_in_hub.h"
#include "tests/hub/hub_users.h"

#include "hubadmin/registered_tables.h"

#include <sys/resource.h>

namespace {

using backup = hub_users;

TEST_F(backup, a_hundred_thousand_invoices_go_out_and_come_back)
{
    register_client();
    add_many_invoices(100'000, {2013, 1, 1}, 365);
    registered_tables tables = tables_in_use().value();
    // Only the invoices and their items stay in the list, hence the 2 that both calls must return.
    std::erase_if(tables, [](const registered_table &table) { return table.sjbm != "T09FPMX" && table.sjbm != "T09FPMXQTXM1"; });

    report_time("backup: 100,000 invoices with their items", seconds_of([&] { EXPECT_EQ(back_up(tables, session.folder()), 2); }), 10);
    // Emptied first, so that the rows counted below can only come from the restore.
    for (const registered_table &table : tables) change("DELETE FROM " + table.sjbm);
    report_time("restore: the same", seconds_of([&] { EXPECT_EQ(restore(tables, session.folder()), 2); }), 10);
    EXPECT_EQ(listed("SELECT count(*) FROM t09fpmx"), "100000");

    rusage used;
    getrusage(RUSAGE_SELF, &used);
    // Linux gives `ru_maxrss` in kilobytes. It is the peak since the process began, so filling the
    // tables counts too.
    report_memory("backup and restore: most memory of the process", double(used.ru_maxrss) / 1024, 100);
}

} // namespace
