/*
 * Checks that issuing an invoice takes no longer when the disk already holds many in the period.
 * Issues alternate with pairs of commits, and the ratio of their medians is reported for 1,000 and
 * for 50,000 invoices held.
 */
#include "outside/device/disk_file.h"
#include "tests/bench/measure.h"
#include "tests/bench/two_durable_commits.h"
#include "tests/freight/issuing_client.h"

namespace {

constexpr int rounds = 30;

class issue_speed : public issuing_client
{
protected:
    /// Copies of the disk's first invoice, under another code.
    void fill_period(int count)
    {
        // Numbers run from the present count up to `count`, so a later, larger call does not
        // repeat those of an earlier one. The copies have an amount of 1 and an empty detail,
        // which keeps sums and file small.
        device::disk_file(disk).tables().execute(
            "WITH RECURSIVE n(i) AS (SELECT count(*) FROM invoice UNION ALL SELECT i + 1 FROM n WHERE i < ?) "
            "INSERT INTO invoice (code, number, day, state, amount, deduction, detail) "
            "SELECT '9999999999', printf('%08d', i), day, state, 1, deduction, x'' FROM n, invoice WHERE entry = 1",
            count);
    }

    // Ends with the next invoice entered, so it can be called again at once.
    void issue_next()
    {
        EXPECT_EQ(told(rules.check(invoice)), "");
        EXPECT_EQ(issuing.issue(invoice).result, issue_outcome::issued);
        enter_next();
    }

    invoice_issue issuing;
};

} // namespace

TEST_F(issue_speed, does_not_depend_on_the_period)
{
    two_durable_commits commits;
    // Puts the first invoice onto the disk; without it `fill_period` would have nothing to copy.
    issue_next();
    for (const int held : {1'000, 50'000}) {
        fill_period(held);
        std::vector<double> issues, pairs;
        for (int i = 0; i < rounds; ++i) {
            issues.push_back(seconds_of([&] { issue_next(); }));
            pairs.push_back(seconds_of([&] { commits.make(); }));
        }
        report_ratio(QString("%1 issues after %2 in the period / two commits each").arg(rounds).arg(held), rounds * median(issues),
                     rounds * median(pairs), 2);
    }
}
