/*
 * Compares the voiding of an invoice with two durable commits. Each of forty rounds issues an
 * invoice and voids it, voids the blank one that follows, and makes the commits. Taking turns like
 * this lets a slow spell of the disk fall on all three sums, and the issuing itself stays untimed.
 */
#include "ftcommon/issuing/invoice_voiding.h"
#include "runtime/core/clock.h"
#include "tests/bench/measure.h"
#include "tests/bench/two_durable_commits.h"
#include "tests/freight/issuing_client.h"

using voiding_speed = issuing_client;

TEST_F(voiding_speed, is_that_of_its_two_commits)
{
    constexpr int rounds = 40;
    two_durable_commits commits;
    rt::store record("d_fpzf_zfzz");
    double issued_time = 0, blank_time = 0, committing_time = 0;
    for (int i = 0; i < rounds; ++i) {
        ASSERT_FALSE(rules.check(invoice));
        ASSERT_EQ(invoice_issue().issue(invoice).result, issue_outcome::issued);
        issued_time += seconds_of([&] { EXPECT_TRUE(void_issued(main.text(1, "jddm"), main.text(1, "jdhm")).is_voided()); });
        // Moves on to an invoice not yet issued, which is then voided as a blank.
        enter_next();
        blank_time += seconds_of([&] {
            start_void_record(record, main.text(1, "jddm"), main.text(1, "jdhm"), rt::now());
            EXPECT_TRUE(!check_void_record(record) && void_blank(record).is_voided());
        });
        enter_next();
        committing_time += seconds_of([&] { commits.make(); });
    }
    report_ratio(QString("%1 issued invoices voided / two commits each").arg(rounds), issued_time, committing_time, 2);
    report_ratio(QString("%1 blank invoices voided / two commits each").arg(rounds), blank_time, committing_time, 2);
}
