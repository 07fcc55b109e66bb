#include "outside/device/disk_file.h"
#include "runtime/database/transaction.h"
#include "runtime/testing/testing.h"

#include <QProcess>

#include <gtest/gtest.h>

using device::ledger;
using rt::sqlca;

namespace {

/// Each row's columns as one text.
QStringList lines(ledger &file, const QString &sql)
{
    QStringList found;
    QString line;
    ledger::rows rows = file.select(sql);
    while (rows.fetch(line)) found << line;
    return found;
}

QStringList lines(const QString &sql)
{
    QStringList found;
    QString line;
    rt::cursor rows = sqlca.open_cursor(sql);
    while (rows.fetch(line)) found << line;
    return found;
}

void play(const QString &program, const QStringList &words = {})
{
    QProcess process;
    process.setProcessChannelMode(QProcess::MergedChannels);
    process.start(program, words);
    EXPECT_TRUE(process.waitForFinished(60'000));
    EXPECT_EQ(process.exitCode(), 0) << process.readAll().toStdString();
}

} // namespace

TEST(sample_data, disk_tax_office_and_database_agree)
{
    const rt::testing::session session;
    play(SAMPLE_USERS);
    play(SAMPLE_YEAR, {"4"});

    device::disk_file disk(device::disk_in_slot(device::tax_control_disk));
    ledger office;
    ASSERT_TRUE(disk.is(device::tax_control_disk) && office.open({.file = "office/office.db"})
                && sqlca.connect({.file = "database/vorn.db"}));

    const QStringList issued =
        lines("SELECT printf('%s %s %s %d', jdhm, strftime('%Y%m%d', kprq), fpbz, abs(hjje) / 100) FROM t09fpmx ORDER BY jdhm");
    EXPECT_GT(issued.size(), 50);
    EXPECT_EQ(issued, lines(disk.records(), "SELECT printf('%08d %s %s %d', number, day, CASE state WHEN '00' THEN '0' WHEN '01' THEN '2' "
                                            "WHEN '03' THEN '1' END, amount) FROM invoice ORDER BY number"));
    EXPECT_EQ(lines("SELECT DISTINCT fpbz FROM t09fpmx ORDER BY fpbz"), QStringList({"0", "1", "2"}));
    EXPECT_EQ(
        lines("SELECT printf('%s %d', jdhm, hjje) FROM t09fpmx ORDER BY jdhm"),
        lines("SELECT printf('%s %d', i.jdhm, sum(bhsje) * iif(fpbz = '2', -1, 1)) FROM t09fpmxqtxm1 f JOIN t09fpmx i USING (jddm, jdhm) "
              "GROUP BY i.jdhm ORDER BY i.jdhm"));

    const QStringList reported =
        lines(office, "SELECT printf('%s %d %d', substr(from_day, 1, 6), positive, negative) FROM report ORDER BY from_day");
    EXPECT_EQ(reported.size(), 4);
    EXPECT_EQ(
        reported,
        lines(
            "SELECT printf('%s %d %d', strftime('%Y%m', kprq), sum(iif(fpbz = '0', hjje, 0)) / 100, sum(iif(fpbz = '2', -hjje, 0)) / 100) "
            "FROM t09fpmx WHERE kprq < date('now', 'localtime', 'start of month') GROUP BY strftime('%Y%m', kprq)"));

    EXPECT_GE(lines(disk.records(), "SELECT sum(count - used) FROM section").value(0).toInt(), 50);
    EXPECT_LE(std::abs(device::disk_time(disk.values()).secsTo(device::local_time())), 1);
    EXPECT_EQ(lines("SELECT yhlx FROM tskyhxx ORDER BY yhlx"), QStringList({"1", "2", "2"}));
    EXPECT_EQ(lines("SELECT count(*) FROM t09qtnsrsbh"), QStringList("100"));
    sqlca.disconnect();
}
