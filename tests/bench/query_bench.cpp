/*
 * Times invoice queries on a database of 500,000 invoices, and the restoring of invoices from the
 * disk. The fixture issues one real invoice to leave a template on the disk, then swaps the
 * database's rows for made ones. The test clicks through four query windows, compares a month's
 * retrieval with the same statement on bare SQLite, and fills the disk only for the restores at
 * the end.
 */
#include "ftparts/invoice_restore.h"
#include "outside/device/disk_file.h"
#include "tests/bench/many_invoices.h"
#include "tests/bench/measure.h"
#include "tests/freight/issuing_client.h"

#include <sqlite3.h>

using namespace rt::testing;

namespace {

/// Ten years of 50,000 invoices each; today is the last day of May 2013.
class query_speed : public issuing_client
{
protected:
    query_speed()
    {
        EXPECT_FALSE(rules.check(invoice));
        EXPECT_EQ(invoice_issue().issue(invoice).result, issue_outcome::issued);
        // Only the database is emptied; the disk keeps its invoice, which fill_disk copies.
        for (const QString table : {"t09fpmx", "t09fpmxqtxm1"}) EXPECT_TRUE(rt::sqlca.execute("DELETE FROM " + table));
        // About 137 invoices fall on a day, so May has some 4,240, more than the 4,000 that the
        // test asks for.
        add_many_invoices(500'000, QDate(2004, 1, 1), 3650);
        set_clock(QDateTime(QDate(2013, 5, 31), QTime(10, 30)));
    }

    /// Copies of the disk's one invoice under other numbers, from its day to the end of the month.
    void fill_disk(int count)
    {
        // The counter stops at count - 1, as the template is one of the count. In detail,
        // positions 1 to 8 hold the day and 247 to 254 the number; eight characters replace eight,
        // so the rest keeps its place. i = 12 gives number 90000012 and day 20130520.
        device::disk_file(disk).tables().execute(
            "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i + 1 < ?), "
            "made AS (SELECT printf('9%07d', i) AS own, printf('201305%02d', 20 + i % 12) AS issued FROM n) "
            "INSERT INTO invoice (code, number, day, state, amount, deduction, tax_code, detail) "
            "SELECT code, own, issued, state, amount, deduction, tax_code, "
            "CAST(issued || substr(detail, 9, 238) || own || substr(detail, 255) AS BLOB) FROM made, invoice WHERE entry = 1",
            count);
    }
};

/// Reads every column of what the list's own statement finds, and keeps nothing.
double seconds_of_plain_query(const rt::store &list, const std::vector<rt::value> &values)
{
    sqlite3 *database = nullptr;
    sqlite3_open_v2(qPrintable(rt::path("database/vorn.db")), &database, SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX, nullptr);
    // A bare connection does not know kind_mask. The substitute picks one character by the flag:
    // with '101', flag 1 picks the second, a '0', and the row is dropped.
    const QString sql = QString(list.layout().select).replace("kind_mask(:as_fpbz, fpbz)", "substr(:as_fpbz, 1 + fpbz, 1) = '1'");
    sqlite3_stmt *rows = nullptr;
    EXPECT_EQ(sqlite3_prepare_v2(database, sql.toUtf8(), -1, &rows, nullptr), SQLITE_OK);
    // Binds by position, so the values must come in the order in which the statement first names
    // its parameters.
    for (int i = 0; const rt::value &one : values) {
        const QDateTime *moment = std::get_if<QDateTime>(&one.held());
        // Milliseconds and three zeros make up the six decimals of the stored moments, which are
        // compared as text.
        const QString text = moment ? moment->toString("yyyy-MM-dd HH:mm:ss.zzz000") : QString(one.text());
        sqlite3_bind_text(rows, ++i, text.toUtf8(), -1, SQLITE_TRANSIENT);
    }
    const double seconds = median_seconds_of([&] {
        while (sqlite3_step(rows) == SQLITE_ROW)
            for (int i = 0; i < sqlite3_column_count(rows); ++i) sqlite3_column_text(rows, i);
        sqlite3_reset(rows);
    });
    sqlite3_finalize(rows);
    sqlite3_close(database);
    return seconds;
}

} // namespace

TEST_F(query_speed, of_a_month_and_of_a_restore)
{
    for (const QString window : {"w_fpcx_kprq", "w_fpcx_zfrq", "w_fpcx_nsrsbh", "w_fpcx_fhxx"}) {
        rt::open_window(window);
        settle();
        report_time("a month of 500,000 invoices on the screen, " + window, median_seconds_of([] { click(find("cb_query")); }), 0.1);
    }
    rt::grid &list = find<rt::grid>("dw_show");
    const query_conditions month = *condition_form::composite().read(find<rt::grid>("dw_query"));
    const double seconds = median_seconds_of([&] { EXPECT_GT(list.retrieve_with(month.values()), 4000); });
    report_ratio("a month's composite query / SQLite's C interface", seconds, seconds_of_plain_query(list, month.values()), 1.5);

    fill_disk(10'000);
    // The first round finds the copies missing from the database, the second finds them stored. A
    // repeated run would no longer meet the first state, so each is timed once.
    for (const QString what : {"10,000 lost invoices restored", "10,000 stored invoices restored"}) {
        report_time(what, seconds_of([&] { EXPECT_FALSE(restore_invoices(month, list).failed); }), 2);
        EXPECT_EQ(list.row_count(), 10'000);
    }
}
