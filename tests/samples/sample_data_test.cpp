/*
 * Runs the two sample programs in a fresh session, the users first and then the year, and checks
 * that the database, disk and office they leave behind agree. The counts after that make sure that
 * there was enough data for the agreement to mean something.
 */
#include "runtime/testing/testing.h"
#include "tests/samples/agreement.h"

#include <QProcess>

static void play(const QString &program, const QStringList &words = {})
{
    QProcess process;
    // With both channels merged, the failure message below also shows what the program wrote to
    // its error output.
    process.setProcessChannelMode(QProcess::MergedChannels);
    process.start(program, words);
    EXPECT_TRUE(process.waitForFinished(-1)); // it has a time limit of its own
    EXPECT_EQ(process.exitCode(), 0) << process.readAll().toStdString();
}

TEST(sample_data, disk_tax_office_and_database_agree)
{
    const rt::testing::session session;
    play(SAMPLE_USERS);
    play(SAMPLE_YEAR, {"4", "2014-01-01"});

    expect_database_and_disk_to_agree();
    expect_office_to_agree();
    EXPECT_GT(in_database("SELECT jdhm FROM t09fpmx").size(), 50);
    EXPECT_EQ(in_database("SELECT DISTINCT fpbz FROM t09fpmx ORDER BY fpbz"), QStringList({"0", "1", "2"}));
    // These are the last days of the four months before 2014-01-01, the date given to SAMPLE_YEAR.
    EXPECT_EQ(at_office("SELECT to_day FROM report ORDER BY to_day"), QStringList({"20130930", "20131031", "20131130", "20131231"}));

    EXPECT_GE(on_disk("SELECT sum(count - used) FROM section").value(0).toInt(), 50);
    EXPECT_EQ(on_disk("SELECT clock FROM disk"), QStringList("+0")) << "it goes with the computer's";
    EXPECT_EQ(in_database("SELECT yhlx FROM tskyhxx ORDER BY yhlx"), QStringList({"1", "2", "2"}));
    EXPECT_EQ(in_database("SELECT count(*) FROM t09qtnsrsbh"), QStringList("100"));
}
