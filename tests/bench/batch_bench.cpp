/*
 * Measures the import of a batch file and the issuing of its records, each by how the time grows
 * with the size of the file. Both tests make their XML with `file_of` and read it into the
 * fixture's `batch`. The import is compared with a smaller import, the issuing with plain commits
 * made in the same loop, so that a slow disk weighs on both sides.
 */
#include "ftbatch/batch_file.h"
#include "ftbatch/batch_run.h"
#include "runtime/core/text.h"
#include "tests/bench/measure.h"
#include "tests/bench/two_durable_commits.h"
#include "tests/freight/issuing_client.h"

namespace {

QByteArray file_of(int records)
{
    const QString record = R"(  <fpmx_row>
    <shrmc>示范商贸有限公司</shrmc> <shrsbh>110108000000002</shrsbh>
    <fhrmc>示范 R&amp;D 机电有限公司</fhrmc> <fhrsbh>110108000000003</fhrsbh>
    <spfmc>示范商贸有限公司</spfmc> <spfsbh>110108000000002</spfsbh>
    <dzmc>北京－上海</dzmc> <yshwxx>建材 18吨</yshwxx> <slv>11</slv>
    <czch>重型货车 京A12345</czch> <ccdw>20吨</ccdw> <bz>运单 86001</bz> <skr>王五</skr> <fhr>赵六</fhr>
    <child_row_qtxm>
      <child_qtxm><xmmc>运费</xmmc><sjje>540.00</sjje><sfhs>1</sfhs></child_qtxm>
      <child_qtxm><xmmc>装卸费</xmmc><sjje>27.00</sjje><sfhs>1</sfhs></child_qtxm>
    </child_row_qtxm>
  </fpmx_row>
)";
    // The record is repeated as text before the conversion, so the whole file is in GBK, including
    // the Chinese names.
    return rt::to_gbk("<fpmx>\n" + record.repeated(records) + "</fpmx>\n");
}

class batch_speed : public issuing_client
{
protected:
    double seconds_to_import(int records)
    {
        // Made before the clock starts; only reading the file and listing its records are timed.
        const QByteArray file = file_of(records);
        rt::store list("d_plkj_plkj");
        const double seconds = median_seconds_of([&] {
            EXPECT_TRUE(read_batch_file(file, batch));
            batch.list_in(list);
        });
        EXPECT_EQ(list.row_count(), records);
        return seconds;
    }

    invoice_batch batch;
};

} // namespace

TEST_F(batch_speed, import)
{
    const double usual = seconds_to_import(10'000);
    report_time("import of 10,000 records", usual, 1);
    // Linear is 4, and more for memory that comes fresh from the system; a search for each record would give 16.
    report_ratio("import of 40,000 records / of 10,000", seconds_to_import(40'000), usual, 6);
}

TEST_F(batch_speed, run)
{
    constexpr int count = 1'000;
    // Enough numbers for both rounds below, which issue `count` invoices each.
    office.sell({.disk = disk, .code = "1100131730", .first = "00500001", .count = 2 * count});
    office.load(disk);
    two_durable_commits commits;

    for (const int records : {count, 40 * count}) {
        ASSERT_TRUE(read_batch_file(file_of(records), batch));
        batch_run run(batch, rules_of_import());
        double issuing_time = 0, committing_time = 0;
        // Always the last 1,000 records: 1 to 1,000 of the small file, 39,001 to 40,000 of the
        // large one. A search from the front for each record would thus show in the second ratio.
        for (int position = records - count + 1; position <= records; ++position) {
            const QString key = QString::number(position);
            issuing_time += seconds_of([&] { EXPECT_EQ(run.issue({key, key}).reason, ""); });
            // Made right after each issue, so that both sums meet the same state of the disk.
            committing_time += seconds_of([&] { commits.make(); });
        }
        report_ratio(QString("run of the last 1,000 of %1 records / 2,000 commits").arg(records), issuing_time, committing_time, 2);
    }
}
