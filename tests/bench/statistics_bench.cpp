/*
 * Times statistics over 100,000 invoices of one year, both against a fixed limit and against a
 * bare SQLite statement on the same table. The database must be created before it is filled, and
 * all the measurements then share its rows. Of the two lambdas, report times whatever work it is
 * given, and report_groups hands it the retrieval of a grouped store.
 */
#include "ftstats/taxpayer_sums.h"
#include "ftstats/time_points.h"
#include "tests/bench/many_invoices.h"
#include "tests/bench/measure.h"
#include "tests/bench/plain_reading.h"
#include "tests/freight/local_database.h"

using statistics_speed = local_database;

TEST_F(statistics_speed, over_a_year)
{
    ASSERT_TRUE(database.of_database_create(gstr_datastore));
    add_many_invoices(100'000, {2013, 1, 1}, 365);
    const query_period year {{2013, 1, 1}, {2013, 12, 31}};
    const QMap<QString, QString> all {{"fphm_qs", "00000001"}, {"fphm_zz", "99999999"}, {"fplx", "111"}};
    const query_conditions composite {&condition_form::composite(), year, all}, by_taxpayer {&condition_form::taxpayer(), year, all};

    // Stored days carry a time, so as text '2013-12-31 00:00:00.000000' lies below '2014-01-01',
    // and the first of January 2014 lies above it.
    const QString of_year = " FROM t09fpmx WHERE kprq BETWEEN '2013-01-01' AND '2014-01-01'",
                  sums = ", count(jshj), sum(hjje), sum(se), sum(jshj)";
    const auto report = [](const QString &what, const QString &bare_statement, auto work) {
        const double seconds = median_seconds_of(work);
        report_time("statistic of 100,000 invoices " + what, seconds, 0.5);
        report_ratio("  / its bare statement", seconds, seconds_of_plain_reading(bare_statement), 2);
    };
    const auto report_groups = [&](const QString &what, const QString &definition, const QString &keys,
                                   const std::vector<rt::value> &values) {
        // Built outside the timed work, so only the retrieval counts.
        rt::store groups(definition);
        report(what, "SELECT " + keys + sums + of_year + " GROUP BY " + keys, [&] { EXPECT_GT(groups.retrieve_with(values), 0); });
    };
    report_groups("by date", "d_fptj_kprq", "kprq", {year.start(), year.end(), "111"});
    report_groups("by consignee", "d_fptj_shrsbh", "shrsbh, shrmc", composite.values());
    report_groups("by code", "d_fptj_fpdm", "jddm", composite.values());

    rt::store candidates("d_fptj_nsrsbh_nsrdm"), roles("d_fptj_nsrsbh");
    report("for 4,000 taxpayers", "SELECT shrsbh, shrmc, fhrsbh, fhrmc" + of_year,
           [&] { EXPECT_TRUE(find_taxpayers(by_taxpayer, candidates)); });
    // Without wildcards LIKE takes the whole name, so company 12 does not match. Party 1 stands in
    // 25 invoices on each side, as 100,000 rows go 25 times through the 4,000 parties.
    report("of one of them",
           "SELECT shrsbh, fhrsbh, hjje, se, jshj" + of_year + " AND (shrmc LIKE '示范商贸有限公司1' OR fhrmc LIKE '示范商贸有限公司1')",
           [&] {
               EXPECT_TRUE(sum_by_role(by_taxpayer, {"110108000000001", "示范商贸有限公司1"}, roles));
           });
    report("by time points", "SELECT kpsj, hjje, fpbz" + of_year, [&] { EXPECT_TRUE(time_points::of(year)); });
}
