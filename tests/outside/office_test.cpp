#include "tests/after_writes.h"
#include "tests/outside/logged_in_disks.h"
#include "tests/outside/signed_report.h"

#include "outside/device/hex.h"
#include "outside/device/transfer_records.h"
#include "runtime/core/files.h"
#include "runtime/core/text.h"

#include <QProcess>

using namespace device;

namespace {

/// A taxpayer's disks on 20 December 2013, with three invoices issued on the 18th, 19th and 20th.
class office : public testing::Test
{
protected:
    office()
    {
        pair = tax.create({.taxpayer = "110108123456789", .name = "示范货运有限公司", .clock = "2013-12-18 09:00:00"});
        tax.sell({.disk = pair.tax_control, .code = first_code, .first = "00000001", .count = 100});
        tax.load(pair.tax_control);
        for (int number = 1; number <= 3; ++number) {
            const QString day = "201312" + QString::number(17 + number);
            tax.clock({pair.tax_control}, "2013-12-" + day.right(2) + " 09:00:00", true);
            issue(number, day);
        }
    }

    /// On the disk's day; a negative one when it reverses another.
    void issue(int number, const QString &day, const QString &reversed = {})
    {
        disk_file disk(pair.tax_control);
        const QString detail = with_fields(invoice_detail(number, day), {{105, "011101080000"}, {255, reversed}});
        EXPECT_TRUE(device::issue(disk, reversed.isEmpty() ? 0 : 1, 1, detail.toLatin1()).is_done());
    }

    tax_office::report report_of(const QString &from, const QString &to) { return signed_report(pair.tax_control, from, to); }

    /// Onto the transfer disk.
    void write(record_area area, int serial, const QByteArray &payload)
    {
        disk_file transfer(pair.transfer);
        const QByteArray head = pair.tax_control.toLatin1() + "09" + hex_number(serial, 8);
        EXPECT_TRUE(write_record(transfer, area, head + payload).is_done());
    }

    void expect_refusal(const tax_office::report &report, const QString &reason)
    {
        const QStringList before = tax.show(pair.tax_control);
        try {
            tax.receive(report);
            ADD_FAILURE() << "received, not refused: " << reason.toStdString();
        } catch (const tax_office::refusal &refused) {
            EXPECT_EQ(refused.reason, reason);
        }
        EXPECT_EQ(tax.show(pair.tax_control), before);
    }

    static bool is_refused(const std::function<void()> &work)
    {
        try {
            work();
            return false;
        } catch (const tax_office::refusal &) {
            return true;
        }
    }

    QString receipt(const char *value) { return disk_file(pair.tax_control).values().text(value); }

    rt::testing::session session;
    tax_office tax;
    tax_office::disk_pair pair;
};

} // namespace

TEST_F(office, receives_whole_reports_alone)
{
    const tax_office::report whole = report_of("20131201", "20131231");
    tax_office::report changed = whole;
    changed.details[20] = 'X';
    expect_refusal(changed, "the details are not those that were signed");
    expect_refusal(report_of("20131219", "20131231"), "the report leaves out a day");
    expect_refusal(report_of("20131201", "20131130"), "the report ends before it begins");

    const auto other = tax.create({.taxpayer = "110108999999999", .name = "别人"});
    tax_office::report of_another = whole;
    of_another.disk = other.tax_control;
    expect_refusal(of_another, "the signature is not this disk's");
    of_another.disk = "660000000099";
    expect_refusal(of_another, "no tax-control disk 660000000099");

    tax.receive(whole);
    const QStringList received = tax.show(pair.tax_control);
    tax.receive(whole);
    EXPECT_EQ(tax.show(pair.tax_control), received) << "the same report twice";
}

TEST_F(office, begins_the_next_year_after_december)
{
    tax.receive(report_of("20131201", "20131231"));
    tax.load(pair.tax_control);
    EXPECT_EQ(receipt("declared_to"), "20131231");
    EXPECT_EQ(receipt("period_from") + receipt("period_to"), "2014010120140131");
    EXPECT_EQ(receipt("deadline"), "20140215");
    tax.load(pair.tax_control);
}

TEST_F(office, goes_on_within_a_month_and_keeps_later_reports)
{
    const tax_office::report first = report_of("20131201", "20131218");
    tax.receive(first);
    tax.load(pair.tax_control);
    EXPECT_EQ(receipt("period_from") + receipt("period_to"), "2013121920131231");
    tax.receive(report_of("20131219", "20131231"));
    tax.receive(first);
    tax.load(pair.tax_control);
    EXPECT_EQ(receipt("declared_to"), "20131231") << "an old report that comes again takes nothing back";
}

TEST_F(office, changes_nothing_for_a_late_report)
{
    const tax_office::report late = report_of("20131201", "20131218");
    tax.receive(report_of("20131201", "20131220"));
    const auto held = [&] { return tax.show("110108123456789") + tax.show(pair.tax_control).filter("report: "); };
    const QStringList before = held();
    tax.clock({pair.tax_control}, "2013-12-21 09:00:00", true);
    issue(4, "20131221", first_code + "00000001");
    const tax_office::report tells_of_the_reversal = report_of("20131201", "20131220");
    for (const tax_office::report &one : {late, tells_of_the_reversal}) {
        tax.receive(one);
        EXPECT_EQ(held(), before);
    }
}

TEST_F(office, fetches_what_is_whole_and_leaves_the_rest)
{
    const tax_office::report report = report_of("20131201", "20131231");
    write(declare_records, 0, report.signature);
    EXPECT_EQ(tax.fetch(pair.transfer), QStringList("refused: " + pair.tax_control + ", the details are not those that were signed"));
    write(declare_records, 1, report.details);
    write(section_records, 0, "00");
    EXPECT_EQ(tax.fetch(pair.transfer), QStringList("received: " + pair.tax_control));
    EXPECT_EQ(tax.fetch(pair.transfer), QStringList());

    disk_file transfer(pair.transfer), disk(pair.tax_control);
    EXPECT_TRUE(take_receipt(disk, read_reply(transfer, pair.tax_control, 9, text_kind::report_receipt).text).is_done());
}

TEST_F(office, leaves_a_report_that_is_written_while_it_fetches)
{
    const auto write_report = [&](const tax_office::report &report) {
        write(declare_records, 0, report.signature);
        write(declare_records, 1, report.details);
    };
    const QStringList received("received: " + pair.tax_control);
    write_report(report_of("20131201", "20131218"));
    const tax_office::report newer = report_of("20131201", "20131219");
    after_writes(0, [&] { write_report(newer); });
    EXPECT_EQ(tax.fetch(pair.transfer), received);
    EXPECT_EQ(tax.fetch(pair.transfer), received);
    EXPECT_EQ(tax.fetch(pair.transfer), QStringList());
    tax.load(pair.tax_control);
    EXPECT_EQ(receipt("declared_to"), "20131219");
}

TEST_F(office, refuses_a_report_that_begins_within_another)
{
    disk_file disk(pair.tax_control);
    tax.receive(report_of("20131201", "20131218"));
    const QByteArray older_data = tax.texts_for(pair.tax_control)[text_kind::monitoring_data];
    tax.receive(report_of("20131201", "20131219"));
    EXPECT_TRUE(take_monitoring_data(disk, older_data).is_done());
    expect_refusal(report_of("20131219", "20131231"), "the report begins within one that was received");
    tax.load(pair.tax_control);
    tax.receive(report_of("20131220", "20131231"));
}

TEST_F(office, purges_the_days_that_it_has_and_frees_their_room)
{
    for (int number = 4; number <= 60; ++number) issue(number, "20131220");
    tax.clock({pair.tax_control}, "2013-12-21 09:00:00", true);
    const tax_office::report report = report_of("20131201", "20131220");
    disk_file disk(pair.tax_control);
    const auto free_room = [&] { return disk.free_space(disk.values()); };
    const auto refusal_of = [&](const QString &day) {
        try {
            tax.purge(pair.tax_control, day);
            return QString();
        } catch (const tax_office::refusal &refused) {
            return refused.reason;
        }
    };
    const qint64 room = free_room();
    EXPECT_EQ(refusal_of("2013-12-20"), "this day has not been reported") << "signed, but not received";
    tax.receive(report);
    EXPECT_EQ(refusal_of("2013-12-21"), "this day has not been reported");
    EXPECT_EQ(refusal_of("2013-12-32"), "2013-12-32 is no day of the form YYYYMMDD or YYYY-MM-DD");
    EXPECT_EQ(refusal_of("20131219"), "");
    EXPECT_EQ(read_invoices(disk, {.mode = 1, .code = {}, .from = "20131201", .to = "20131231"}).text.size(), 58 * (14 + 292 + 144));
    EXPECT_EQ(refusal_of("2013-12-20"), "");
    EXPECT_GT(free_room(), room + 57 * 400);
    EXPECT_EQ(receipt("period_from"), "20131221") << "the disk must not report them again";
}

TEST_F(office, forgets_what_is_taken_back)
{
    const auto reopen = [&](const QString &day) { return !is_refused([&] { tax.reopen(pair.tax_control, day); }); };
    EXPECT_FALSE(reopen("2013-12-01")) << "nothing was reported";
    tax.receive(report_of("20131201", "20131219"));
    tax.load(pair.tax_control);
    tax.receive(report_of("20131220", "20131231")); // and no answer reaches the disk
    EXPECT_FALSE(reopen("2013-12-02")) << "a report holds the day before too";

    EXPECT_TRUE(reopen("2013-12-01"));
    EXPECT_EQ(receipt("declared_to") + receipt("period_from") + receipt("deadline"), "201311302013120120140115");
    issue(4, "20131220");
    tax.receive(report_of("20131201", "20131218"));
    tax.load(pair.tax_control);
    EXPECT_EQ(receipt("declared_to") + receipt("period_from"), "2013121820131219");
    EXPECT_EQ(tax.show(pair.tax_control).filter("report: ").size(), 1);

    report_of("20131219", "20131220"); // signed, and never sent
    EXPECT_TRUE(reopen("2013-12-19"));
    issue(5, "20131220");
}

TEST_F(office, sells_each_number_once)
{
    const auto sell = [&](const QString &code, const QString &first, int count) {
        return !is_refused([&] { tax.sell({.disk = pair.tax_control, .code = code, .first = first, .count = count}); });
    };
    EXPECT_FALSE(sell(first_code, "00000100", 1));
    EXPECT_TRUE(sell(first_code, "00000101", 10));
    EXPECT_TRUE(sell(first_code, "00000101", 10)) << "given again until it is loaded";
    EXPECT_FALSE(sell(first_code, "00000101", 11));
    tax.load(pair.tax_control);
    EXPECT_FALSE(sell(first_code, "00000101", 10));
    EXPECT_FALSE(sell("123", "00000101", 10));
    EXPECT_FALSE(sell("1100999999", "99999999", 2));
    EXPECT_FALSE(sell("1100999999", "00000001", 65536));
}

TEST_F(office, makes_the_disks_of_a_renamed_taxpayer_under_the_new_name)
{
    const QString taxpayer = "110108123456789";
    const auto names_on_next_disk = [this](const tax_office::new_disk &wanted) {
        const row disk = disk_file(tax.create(wanted).tax_control).values();
        return disk.text("taxpayer_name") + " " + disk.text("office_code") + " " + disk.text("office_name");
    };
    EXPECT_EQ(names_on_next_disk({.taxpayer = taxpayer, .name = "新名货运有限公司"}), "新名货运有限公司 11101080000 示范区国家税务局");
    EXPECT_EQ(names_on_next_disk({.taxpayer = taxpayer, .name = "", .office_code = "12", .office_name = "新局"}),
              "新名货运有限公司 12 新局");
    EXPECT_EQ(names_on_next_disk({.taxpayer = taxpayer, .name = "新名货运有限公司"}), "新名货运有限公司 12 新局");
    EXPECT_EQ(receipt("taxpayer_name"), "示范货运有限公司") << "the disk from before";
}

TEST_F(office, takes_no_text_that_a_disk_cannot_tell)
{
    for (const char *text : {"张三\nsection=1100999999,00000001,100,张三", "张三\r", "刘䶮", "𠮷"}) {
        SCOPED_TRACE(text);
        EXPECT_TRUE(is_refused([&] { tax.sell({pair.tax_control, "1100888888", "00000001", 1, text}); }));
        EXPECT_TRUE(is_refused([&] { tax.create({.taxpayer = "110108999999999", .name = text}); }));
        EXPECT_TRUE(is_refused([&] { tax.create({.taxpayer = "110108999999999", .name = "别人", .office_name = text}); }));
        EXPECT_TRUE(is_refused([&] { tax.set(pair.tax_control, {{"taxpayer_name", text}}); }));
        EXPECT_TRUE(is_refused([&] { tax.notice({.title = text, .body = "正文"}); }));
    }
}

/// The program, as it is called from a shell.
class taxoffice : public testing::Test
{
protected:
    int run(const QStringList &words)
    {
        QProcess program;
        program.start(TAXOFFICE, words);
        program.waitForFinished();
        output = QString::fromUtf8(program.readAllStandardOutput());
        return program.exitCode();
    }
    /// What a command prints that must succeed.
    QString printed_by(const QStringList &words)
    {
        EXPECT_EQ(run(words), 0) << words.join(' ').toStdString();
        return output;
    }

    rt::testing::session session;
    QString output;
};

TEST_F(taxoffice, is_driven_from_the_command_line)
{
    EXPECT_EQ(
        run({"create", "110108123456789", "名", "--limits", "10", "20.5", "30", "--kinds", "9,12", "--rates", "11,1.5", "--pin", "税控"}),
        0);
    EXPECT_EQ(output, "660000000001\n770000000001\n");
    EXPECT_EQ(run({"clock", "660000000001", "770000000001", "2013-06-03 09:00:00", "--still"}), 0);
    EXPECT_EQ(run({"set", "660000000001", "edition=SK-SIM-1.80", "rates="}), 0);
    EXPECT_EQ(run({"set", "660000000001", "number = 1; --=1"}), 1);
    EXPECT_EQ(run({"plug", "660000000009"}), 1);
    EXPECT_EQ(run({"sell", "660000000001", "1100123456"}), 2);
    const QString huge(20, '9');
    for (const QStringList &words : {QStringList {"limits", "660000000001", huge, "1", "1"},
                                     {"limits", "660000000001", "1", "-1", "1"},
                                     {"set", "660000000001", "rates=" + huge},
                                     {"create", "110108123456780", "名", "--rates", huge}})
        EXPECT_EQ(run(words), 1) << words.join(' ').toStdString();
    EXPECT_FALSE(rt::file_exists(disk_path("660000000002")));

    const row disk = disk_file("660000000001").values();
    EXPECT_EQ(disk.number("positive_limit"), 2050);
    EXPECT_EQ(disk.text("clock"), "20130603090000");
    EXPECT_EQ(disk.text("edition"), "SK-SIM-1.80");
    EXPECT_EQ(disk.text("pin_check"), pin_check("660000000001", rt::to_gbk("税控"))) << "as the client sends it";
}

TEST_F(taxoffice, carries_a_taxpayer_into_the_next_month)
{
    const QString disk = "660000000001", transfer = "770000000001";
    EXPECT_EQ(printed_by({"demo"}), disk + "\n" + transfer + "\n");
    run({"clock", disk, transfer, "2013-06-03 09:00:00", "--still"});
    run({"set", disk, "period_from=20130601", "period_to=20130630", "deadline=20130715"});
    disk_file own(disk), carrier(transfer);
    const QString detail = with_fields(invoice_detail(100001), {{105, "011101080000"}, {237, "1100131730"}});
    EXPECT_TRUE(device::issue(own, 0, 1, detail.toLatin1()).is_done());
    const tax_office::report june = signed_report(disk, "20130601", "20130630");
    const QByteArray head = disk.toLatin1() + "090000000";
    write_record(carrier, declare_records, head + "0" + june.signature);
    write_record(carrier, declare_records, head + "1" + june.details);

    EXPECT_EQ(printed_by({"fetch", transfer}), "received: " + disk + "\n");
    EXPECT_EQ(printed_by({"show", transfer}).count("reply: "), 2);
    printed_by({"sell", disk, "1100999999", "00000001", "50"});
    printed_by({"reply", transfer});
    EXPECT_EQ(printed_by({"show", transfer}).count("reply: "), 3) << "the section too";
    printed_by({"load", disk});
    printed_by({"purge", disk, "2013-06-30"});
    const QString shown = printed_by({"show", disk});
    for (const char *part : {"period_from=20130701", "code=1100999999 count=50", "invoices: amount=1234 count=1 state=12",
                             "report: from_day=20130601 negative=0 positive=1234 to_day=20130630"})
        EXPECT_TRUE(shown.contains(part)) << part << "\n" << shown.toStdString();

    printed_by({"unplug", disk});
    EXPECT_EQ(disk_in_slot(tax_control_disk), "");
    EXPECT_EQ(run({"unplug", disk}), 1);
    EXPECT_TRUE(rt::write_file("notice.txt", QString("正文").toUtf8()));
    EXPECT_EQ(printed_by({"notice", "通知", rt::path("notice.txt"), "--must-read"}), "000000000001\n");
    EXPECT_EQ(run({"notice", "\"通知\"", rt::path("notice.txt")}), 1);
}
