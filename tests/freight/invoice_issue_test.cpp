#include "tests/freight/issuing_client.h"

#include "outside/device/disk_file.h"
#include "tests/killed_process.h"
#include "tests/samples/agreement.h"

using rt::sqlca;

namespace {

const QString saved_on_disk_alone = "税控盘已开具此张发票，但数据保存到数据库过程中失败！请用“恢复明细数据”恢复！";

class issuing : public issuing_client
{
protected:
    issuing() { EXPECT_FALSE(rules.check(invoice)); }

    static QStringList rows(const QString &sql)
    {
        QStringList found;
        QString row;
        rt::cursor read = sqlca.open_cursor(sql);
        while (read.fetch(row)) found += row;
        return found;
    }
    static QStringList stored() { return rows("SELECT jdhm || ' ' || length(skm) FROM t09fpmx ORDER BY jdhm"); }

    invoice_issue unit;
};

TEST_F(issuing, puts_the_invoice_on_the_disk_and_into_the_database)
{
    enter_next({"运费", "装卸费", "保险费"});
    ASSERT_FALSE(rules.check(invoice));
    const QDateTime confirmed(QDate(2013, 5, 21), QTime(0, 0, 1));
    rt::testing::set_clock(confirmed);
    const issue_outcome outcome = unit.issue(invoice);
    EXPECT_EQ(outcome.result, issue_outcome::issued);
    EXPECT_EQ(outcome.disk_text + outcome.database_text, "");
    EXPECT_FALSE(sqlca.in_transaction());
    EXPECT_EQ(main.datetime(1, "kprq"), QDate(2013, 5, 21).startOfDay());
    EXPECT_EQ(main.datetime(1, "kpsj"), confirmed);

    const QString code = main.text(1, "jddm"), number = main.text(1, "jdhm");
    rt::store saved("d_fpzf_zfzz"), saved_fees("d_fpzf_zfzz_qtxm1"), read("d_fpzf_zfzz"), read_fees("d_fpzf_zfzz_qtxm1"),
        unused("d_fpzf_zfzz_qtxm2");
    EXPECT_EQ(saved.retrieve(code, number), 1);
    EXPECT_EQ(saved_fees.retrieve(code, number), 3);
    EXPECT_TRUE(service.of_read_fpmx_code(true, code, number, number, {read, read_fees, unused}, true, info));
    for (const rt::column_info &column : saved.columns()) {
        EXPECT_EQ(saved.cell(1, column.name), main.cell(1, column.name)) << qPrintable(column.name);
        EXPECT_EQ(saved.cell(1, column.name), read.cell(1, column.name)) << qPrintable(column.name);
    }
    for (long row = 1; row <= 3; ++row)
        for (const char *column : {"jdhm", "xh", "xmmc", "sjje", "sfhs", "bhsje"})
            EXPECT_EQ(saved_fees.cell(row, column), read_fees.cell(row, column)) << column;

    enter_next();
    EXPECT_NE(QString(main.text(1, "jdhm")), number);
    ASSERT_FALSE(rules.check(invoice));
    EXPECT_EQ(unit.issue(invoice).result, issue_outcome::issued) << "the next one, with the same unit";
    EXPECT_EQ(stored().size(), 2);
    EXPECT_EQ(rt::files_in("report", "*"), QStringList()) << "what was read back is what was sent";
}

TEST_F(issuing, is_held_to_the_limits_of_the_office_by_form_and_disk_alike)
{
    const auto issue_within = [&](const tax_office::limits_of_disk &limits) {
        office.limits(disk, limits, {});
        office.load(disk);
        enter_next(); // 90.09 without tax
        const bool form_refuses = rules.check(invoice).has_value();
        const QString refusal = unit.issue(invoice).disk_text.section("，", -1);
        EXPECT_EQ(form_refuses, !refusal.isEmpty());
        return refusal;
    };
    EXPECT_EQ(issue_within({.single = 9008}), "已超过单张发票开票金额限额！");
    EXPECT_EQ(issue_within({.single = 9009}), "");
    EXPECT_EQ(issue_within({.positive = 2 * 9009 - 1}), "已超过开票累计金额限额！");
    EXPECT_EQ(issue_within({.positive = 2 * 9009}), "");
    EXPECT_EQ(stored().size(), 2);
    expect_database_and_disk_to_agree();
}

TEST_F(issuing, waits_out_a_busy_disk_once_but_not_three_times)
{
    constexpr int busy = -2;
    switchboard::answer("MakeoutInvo", {busy}, 3);
    EXPECT_EQ(unit.issue(invoice).disk_text, "开具发票，通讯错误！");
    EXPECT_EQ(stored() + on_disk("SELECT number FROM invoice"), QStringList());

    switchboard::answer("MakeoutInvo", {busy});
    EXPECT_EQ(unit.issue(invoice).result, issue_outcome::issued);
    EXPECT_EQ(stored().size(), 1);
    expect_database_and_disk_to_agree();
}

TEST_F(issuing, leaves_nothing_behind_when_it_fails_before_the_disk_has_issued)
{
    const QString number = main.text(1, "jdhm");
    switchboard::answer("GetClock", {-1, {}, "040001"});
    issue_outcome outcome = unit.issue(invoice);
    EXPECT_EQ(outcome.result, issue_outcome::not_tried);
    EXPECT_TRUE(outcome.disk_text.startsWith("读取当前日期和时间")) << qPrintable(outcome.disk_text);

    // The last fee row is there already; the invoice and the first one are taken back.
    enter_next({"运费", "装卸费"});
    ASSERT_FALSE(rules.check(invoice));
    ASSERT_TRUE(sqlca.execute("INSERT INTO t09fpmxqtxm1 (jddm, jdhm, xh) VALUES (?, ?, 2)", main.text(1, "jddm"), number)
                && sqlca.commit());
    switchboard::record(true);
    outcome = unit.issue(invoice);
    EXPECT_EQ(outcome.result, issue_outcome::not_tried);
    EXPECT_EQ(outcome.database_text, "数据保存到数据库过程中失败！");
    EXPECT_TRUE(switchboard::calls().filter("MakeoutInvo").isEmpty());
    EXPECT_FALSE(sqlca.in_transaction());
    EXPECT_EQ(rows("SELECT jdhm FROM t09fpmx UNION ALL SELECT xh FROM t09fpmxqtxm1"), QStringList("2"));

    ASSERT_TRUE(sqlca.execute("DELETE FROM t09fpmxqtxm1") && sqlca.commit());
    office.set(disk, {{"single_limit", "1"}});
    outcome = unit.issue(invoice);
    EXPECT_EQ(outcome.result, issue_outcome::refused);
    EXPECT_TRUE(outcome.disk_text.contains("开具发票时")) << qPrintable(outcome.disk_text);
    EXPECT_FALSE(sqlca.in_transaction());
    EXPECT_EQ(rows("SELECT jdhm FROM t09fpmx UNION ALL SELECT xh FROM t09fpmxqtxm1"), QStringList());
    enter_next({"运费", "装卸费"});
    EXPECT_EQ(main.text(1, "jdhm"), number);

    office.set(disk, {{"single_limit", "10000000"}});
    ASSERT_FALSE(rules.check(invoice));
    for (const char *entry : {"QueryRTCKeyState", "GetCurStatus"}) switchboard::answer(entry, {-2});
    EXPECT_EQ(unit.issue(invoice).result, issue_outcome::refused) << "nobody is asked for the disk's PIN while rows are locked";
    EXPECT_EQ(unit.issue(invoice).result, issue_outcome::issued) << "the same invoice, tried again";
    EXPECT_EQ(stored(), QStringList(number + " 144"));
}

TEST_F(issuing, leaves_the_disk_alone_once_the_database_was_removed)
{
    ASSERT_TRUE(rt::remove_file("database/vorn.db"));
    switchboard::record(true);
    const issue_outcome outcome = unit.issue(invoice);
    EXPECT_EQ(outcome.result, issue_outcome::not_tried);
    EXPECT_EQ(outcome.database_text, "数据保存到数据库过程中失败！数据库文件已被移走或替换，请退出程序后重新登录！");
    EXPECT_EQ(switchboard::calls().filter("MakeoutInvo"), QStringList());
}

TEST_F(issuing, tells_when_the_disk_has_issued_and_something_fails_after_it)
{
    const QString number = main.text(1, "jdhm");
    switchboard::answer("ReadInvoDetailLength", {0, "000000000010"});
    switchboard::answer("ReadInvoDetail", {0, "something else"});
    issue_outcome outcome = unit.issue(invoice);
    EXPECT_EQ(outcome.result, issue_outcome::issued);
    EXPECT_EQ(outcome.disk_text, "税控盘内部数据异常，请迅速与厂商联系！");
    EXPECT_EQ(outcome.database_text, "");
    EXPECT_EQ(stored(), QStringList(number + " 144"));

    const struct
    {
        const char *failure; ///< of writing the tax-control code
        QStringList stored;
    } cases[] = {{"ABORT", {number + " 144", "00100002 0"}}, {"ROLLBACK", {number + " 144", "00100002 0"}}};
    for (const auto &[failure, expected] : cases) {
        enter_next();
        ASSERT_FALSE(rules.check(invoice));
        ASSERT_TRUE(sqlca.execute(QString("CREATE TRIGGER refuses BEFORE UPDATE ON t09fpmx BEGIN SELECT RAISE(%1, 'no'); END").arg(failure))
                    && sqlca.commit());
        outcome = unit.issue(invoice);
        EXPECT_EQ(outcome.result, issue_outcome::issued);
        EXPECT_EQ(outcome.database_text, saved_on_disk_alone) << failure;
        EXPECT_EQ(QString(main.text(1, "skm")).size(), 144);
        EXPECT_FALSE(sqlca.in_transaction());
        EXPECT_EQ(stored(), expected) << failure;
        ASSERT_TRUE(sqlca.execute("DROP TRIGGER refuses") && sqlca.commit());
    }
    enter_next();
    EXPECT_EQ(main.text(1, "jdhm"), "00100004") << "the third stands on the disk alone";
}

// --- Killed at any step

class killed_client : public issuing_client
{
protected:
    killed_client() { close(); }

    void close()
    {
        nvo_skpcmd().of_public_closedisk(tax_control_disk);
        sqlca.disconnect();
    }
    void open()
    {
        ASSERT_TRUE(sqlca.connect({.file = "database/vorn.db"}));
        log_in();
    }

    bool issue_next()
    {
        open();
        enter_next({"运费", "装卸费", "保险费"});
        return !rules.check(invoice) && invoice_issue().issue(invoice).result == issue_outcome::issued;
    }

    /// How many invoices the disk has that the database has not; every one in the database must be whole and the disk's.
    int missing_in_database()
    {
        rt::store saved("d_fpzf_zfzz"), fees("d_fpzf_zfzz_qtxm1");
        rt::cursor keys = sqlca.open_cursor("SELECT jddm, jdhm FROM t09fpmx");
        QString code, number;
        int count = 0;
        for (; keys.fetch(code, number); ++count) {
            EXPECT_EQ(saved.retrieve(code, number), 1);
            EXPECT_EQ(fees.retrieve(code, number), 3);
            EXPECT_TRUE(service.of_read_fpmx_code(true, code, number, number, invoice, true, info));
            EXPECT_EQ(saved.text(1, "skm"), main.text(1, "skm")) << qPrintable(number);
        }
        long orphans = -1;
        sqlca
            .select(
                "SELECT count(*) FROM t09fpmxqtxm1 f WHERE NOT EXISTS (SELECT 1 FROM t09fpmx m WHERE m.jddm = f.jddm AND m.jdhm = f.jdhm)")
            .into(orphans);
        EXPECT_EQ(orphans, 0);
        int issued = 0;
        device::disk_file(disk).tables().select("SELECT count(*) FROM invoice").fetch(issued);
        return issued - count;
    }
};

TEST_F(killed_client, never_has_an_invoice_in_part_or_without_the_disk)
{
    constexpr int stride = 5;
    int writes = first_of_every(stride), killed = 0;
    for (bool was_killed = true; was_killed; writes += stride) {
        was_killed = is_killed_after_writes(writes, [this] { return issue_next(); });
        killed += was_killed;
        open();
        EXPECT_LE(missing_in_database(), killed);
        close();
    }
    EXPECT_GE(killed, 5);
}

} // namespace
