/*
 * Times two reports of 10,000 invoices: a monthly list read from the disk, and an XML export of
 * what the database holds. Each test first makes its rows, then opens the window and works it by
 * clicks. The row counts show that the whole amount was really handled.
 */
#include "ftadmin/w_xtgl_fpbf.h"
#include "ftreports/w_qdgl_fpqd.h"
#include "outside/device/disk_file.h"
#include "tests/bench/many_invoices.h"
#include "tests/bench/measure.h"
#include "tests/freight/issuing_client.h"

using namespace rt::testing;

namespace {

using report_speed = issuing_client;
constexpr int invoices = 10'000;

} // namespace

TEST_F(report_speed, a_month_from_the_disk)
{
    enter_next({"运费", "装卸费"});
    ASSERT_EQ(told(rules.check(invoice)), "");
    ASSERT_EQ(invoice_issue().issue(invoice).result, issue_outcome::issued);
    // Numbers 2 to 10,000 join the issued entry, so the disk holds just as many as the list must
    // show. The other code keeps them apart from that entry, and detail is copied unchanged.
    device::disk_file(disk).tables().execute(
        "WITH RECURSIVE n(i) AS (SELECT 2 UNION ALL SELECT i + 1 FROM n WHERE i < ?) "
        "INSERT INTO invoice (code, number, day, state, amount, deduction, detail) "
        "SELECT '9999999999', printf('%08d', i), printf('201305%02d', 1 + i % 31), state, 1, deduction, detail FROM n, invoice WHERE entry = 1",
        invoices);

    auto &list = dynamic_cast<w_qdgl_fpqd &>(*rt::open_window("w_qdgl_fpqd"));
    settle();
    report_time("monthly list of 10,000 invoices", median_seconds_of([&] { click(list.cb_query); }), 1);
    EXPECT_EQ(list.dw_show.row_count(), invoices);
}

TEST_F(report_speed, an_export_from_the_database)
{
    add_many_invoices(invoices, QDate(2013, 5, 1), 20);
    auto &exported = dynamic_cast<w_xtgl_fpbf &>(*rt::open_window("w_xtgl_fpbf"));
    settle();
    click(exported.cb_query);
    EXPECT_EQ(exported.dw_show.row_count(), invoices);
    // File name and message are laid down before the click that needs them, and for one export, so
    // it is timed once.
    expect_file(session.folder() + "/export.XML");
    expect_message("发票明细导出完毕！");
    report_time("XML export of 10,000 invoices", seconds_of([&] { click(exported.cb_backup); }), 3);
}
