/*
 * Runs the restore window against a test disk and compares the database before and after. The
 * fixture issues three invoices so that disk and tables agree; a test then deletes or alters rows,
 * or makes the disk or the database refuse, and calls restore, which types the conditions, clicks
 * and checks messages, list and buttons. The clock and the entry sheet main carry over from step
 * to step, so the order of issuing matters. The last cases cover the views of the disk and the
 * wording of its free space.
 */
#include "ftcommon/issuing/invoice_voiding.h"
#include "tests/freight/issuing_client.h"

#include "ftparts/uo_skcx_skpxx.h"

using namespace rt::testing;
using rt::sqlca;

namespace {

const QString succeeded = "数据恢复成功！", failed = "数据恢复失败！";

/// Three invoices on the disk and in the database: two of 20 May, one of the midnight after.
class filled_disk : public issuing_client
{
protected:
    // The third invoice is the last one entered, so its sheet is still in main when a test begins.
    filled_disk()
    {
        issue({"运费", "装卸费", "保险费"});
        issue({"运费"}, "shrmc", "别的50%公司");
        set_clock(QDate(2013, 5, 21).startOfDay());
        issue({"吊装2m?"}, "qtxm1", "木材 10m?");
    }

    void issue(const QStringList &fees, const QString &column = "bz", const QString &text = "")
    {
        enter_next(fees);
        main.set(1, column, text);
        EXPECT_EQ(told(rules.check(invoice)), "");
        EXPECT_EQ(invoice_issue().issue(invoice).result, issue_outcome::issued);
    }

    static void change(const QString &sql) { EXPECT_TRUE(sqlca.finish(sqlca.execute(sql))) << qPrintable(sqlca.text); }

    /// Every cell of the three tables, a line a row.
    static QStringList tables()
    {
        QStringList lines;
        for (const QString table : {"t09fpmx", "t09fpmxqtxm1", "t09fpmxqtxm2"}) {
            // quote() writes NULL as a word and puts text in quotes, so NULL differs from an empty
            // text; without it one NULL cell would make the whole joined line NULL.
            const QString cells = "quote(" + sqlca.columns_of(table).join(") || quote(") + ")";
            QString line;
            // Sorting by the joined line makes the result independent of the order in which a
            // restore inserts rows.
            for (rt::cursor rows = sqlca.open_cursor("SELECT " + cells + " FROM " + table + " ORDER BY 1"); rows.fetch(line);)
                lines << line;
        }
        return lines;
    }

    static rt::grid &open(const QString &window)
    {
        rt::open_window(window);
        settle();
        return find<rt::grid>("dw_show");
    }

    /// What the operator is told; the list and its buttons must go by that.
    static void restore(const QStringList &told, const std::vector<std::pair<QString, QString>> &conditions = {})
    {
        const rt::grid &list = open("w_xxjh_hfmxsj");
        for (const auto &[column, text] : conditions) find<rt::grid>("dw_query").set(1, column, text);
        for (const QString &text : told) expect_message(text);
        click(find("cb_query"));
        EXPECT_EQ(messages(), told);
        // A partial restore tells of success and of the missing days, and must fill the list.
        // Without the success message the list stays empty, even if the tables hold rows from an
        // earlier run.
        EXPECT_EQ(list.row_count() > 0, told.contains(succeeded));
        EXPECT_EQ(find("cb_print").is_enabled(), told.contains(succeeded));
        EXPECT_FALSE(sqlca.in_transaction());
        click(find("cb_exit"));
    }

    const QStringList lose_all {"DELETE FROM t09fpmx", "DELETE FROM t09fpmxqtxm1"};
    const QString reads_a_day = "ReadInvoDetailLength(1,";
};

TEST_F(filled_disk, brings_back_every_cell_that_was_lost)
{
    const QStringList before = tables();
    for (const QString &sql : lose_all) change(sql);
    restore({succeeded});
    EXPECT_EQ(tables(), before);
}

// The disk keeps the question mark it was given while the tables now have ³ in its place. A
// restore must treat the two as equal and leave the ³.
TEST_F(filled_disk, mends_stored_invoices_but_keeps_their_rare_characters)
{
    change("UPDATE t09fpmx SET qtxm1 = replace(qtxm1, '?', '³')");
    change("UPDATE t09fpmxqtxm1 SET xmmc = replace(xmmc, '?', '³')");
    const QStringList before = tables();
    restore({succeeded});
    EXPECT_EQ(tables(), before);

    change("UPDATE t09fpmx SET skm = NULL, hjje = 1, fpbz = '1', zfrq = kprq, bz = '别的'");
    change("UPDATE t09fpmxqtxm1 SET xh = iif(xh = 1, 0, 9) WHERE xmmc IN ('运费', '保险费')");
    // Rows the disk does not know, under invoices it does know, have to go again.
    change("INSERT INTO t09fpmxqtxm2 (jddm, jdhm, xh) SELECT jddm, jdhm, 1 FROM t09fpmx");
    restore({succeeded});
    EXPECT_EQ(tables(), before);
}

TEST_F(filled_disk, leaves_what_the_disk_does_not_know)
{
    enter_next();
    start_void_record(main, main.text(1, "jddm"), main.text(1, "jdhm"), rt::now());
    ASSERT_EQ(void_blank(main).result, void_outcome::voided);
    const QStringList before = tables();
    restore({succeeded});
    EXPECT_EQ(tables(), before) << "a voided blank has no type there";
}

TEST_F(filled_disk, brings_back_voidings_that_only_the_disk_has_seen)
{
    // Voids through the service alone, so the tables learn nothing of it. A sheet without a total
    // is voided with zero.
    const auto void_on_disk = [this] {
        EXPECT_TRUE(service.of_fpkj_blankoutinvo(gs_dkdw_dm, true, main.text(1, "jddm"), main.text(1, "jdhm"),
                                                 main.decimal(1, "hjje").value_or({}), rt::now(), "李四", info));
    };
    void_on_disk();
    enter_next();
    void_on_disk();

    restore({succeeded});
    QString voided;
    sqlca.select("SELECT group_concat(hjje || ' ' || zfr || ' ' || date(zfsj)) FROM t09fpmx WHERE fpbz = '1'").into(voided);
    // Amounts are stored in ten-thousandths: 900900 is 90.09, the one fee of the third invoice.
    // The unused number gets a row of its own.
    EXPECT_EQ(voided, "900900 李四 2013-05-21,0 李四 2013-05-21");
}

TEST_F(filled_disk, restores_only_what_meets_the_conditions)
{
    // One less than the number in main is the second invoice. toInt drops the leading zeros and
    // arg pads to eight digits again: 00001000 gives 999, then 00000999.
    const QString second = QString("%1").arg(QString(main.text(1, "jdhm")).toInt() - 1, 8, 10, QChar('0'));
    for (const QString &sql : lose_all) change(sql);
    for (const auto &condition : {std::pair<QString, QString> {"kpr", "李"}, {"shrmc", "别_"}, {"fplx", "011"}, {"fphm_qs", "99999999"}})
        restore({"没有找到符合条件的数据！"}, {condition});
    EXPECT_EQ(tables(), QStringList());

    // As a wildcard the percent sign would bring back three invoices. Taken literally it fits just
    // the second, which is a header and one fee.
    restore({succeeded}, {{"shrmc", "%"}});
    EXPECT_EQ(tables().size(), 2);
    EXPECT_EQ(tables().filter("'" + second + "'").size(), 2);
}

TEST_F(filled_disk, changes_nothing_when_a_part_of_the_restore_fails)
{
    for (const QString &sql : lose_all) change(sql);
    // The third invoice has text in qtxm1, so at least its header is refused, and whatever was
    // inserted before it must be rolled back.
    change("CREATE TRIGGER refusal BEFORE INSERT ON t09fpmx WHEN new.qtxm1 <> '' BEGIN SELECT raise(ABORT, 'no'); END");
    restore({failed});
    EXPECT_EQ(tables(), QStringList());

    change("DROP TRIGGER refusal");
    change("ALTER TABLE t09fpmxqtxm2 RENAME TO gone");
    restore({failed});
    change("ALTER TABLE gone RENAME TO t09fpmxqtxm2");

    office.unplug(disk);
    restore({"无法连接税控盘！", failed});
    EXPECT_EQ(tables(), QStringList());
}

TEST_F(filled_disk, names_the_days_that_could_not_be_restored)
{
    const switchboard::scripted refusal {.result = -1, .error = "09D101"};
    for (const QString &sql : lose_all) change(sql);
    // Two refusals meet the two days from 20 May to the present 21 May, so nothing is read and
    // success is not told.
    switchboard::answer("ReadInvoDetailLength", refusal, 2);
    restore({"数据未完全读取！\r\n2013-05-20、2013-05-21"}, {{"kprq_qs", "2013-05-20"}});
    switchboard::answer("ReadInvoDetailLength", refusal);
    restore({succeeded, "数据未完全读取！\r\n2013-05-20"}, {{"kprq_qs", "2013-05-20"}});
    EXPECT_EQ(tables().size(), 2);

    set_clock(QDateTime(QDate(2013, 5, 31), QTime(9, 0)));
    // 20 to 30 May are eleven days: ten are named, then the total is given.
    switchboard::answer("ReadInvoDetailLength", refusal, 11);
    restore({"数据未完全读取！\r\n2013-05-20、2013-05-21、2013-05-22、2013-05-23、2013-05-24、2013-05-25、2013-05-26、2013-05-27、"
             "2013-05-28、2013-05-29 等 11 天"},
            {{"kprq_qs", "2013-05-20"}, {"kprq_zz", "2013-05-30"}});
}

/// Else an invoice that a colleague voids after it was read would become valid again.
TEST_F(filled_disk, is_read_only_while_nobody_else_can_write)
{
    rt::transaction colleague;
    ASSERT_TRUE(colleague.connect({.file = "database/vorn.db"}) && colleague.begin());
    // The short wait for the lock lets the refusal come quickly. The lock must be asked for before
    // the disk is read, hence no recorded call below.
    ASSERT_TRUE(sqlca.connect({.file = "database/vorn.db", .busy_ms = 50}));
    switchboard::record(true);
    restore({failed});
    EXPECT_EQ(switchboard::calls().filter(reads_a_day), QStringList());
    EXPECT_TRUE(colleague.rollback());
    restore({succeeded});
}

TEST_F(filled_disk, gives_what_it_issued_while_its_clock_was_wrong)
{
    for (const int day : {30, 22}) {
        set_clock(QDateTime(QDate(2013, 5, day), QTime(9, 0)));
        issue({"运费"});
    }
    // The start of use now lies after the two invoices of 20 May, which must come back all the
    // same.
    office.set(disk, {{"start_of_use", "20130521000000"}});
    const QStringList before = tables();
    for (const QString &sql : lose_all) change(sql);
    restore({succeeded}, {{"kprq_qs", "2013-05-01"}, {"kprq_zz", "2013-06-30"}});
    EXPECT_EQ(tables(), before);
}

TEST_F(filled_disk, is_asked_for_no_day_of_another_century)
{
    switchboard::record(true);
    // The range is cut to 2000-01-01 through 2099-12-31. Uncut, one request a day from the year
    // 213 would come to more than 650,000 calls.
    restore({"没有找到符合条件的数据！"}, {{"kprq_qs", "0213-05-20"}, {"kprq_zz", "2000-01-01"}});
    restore({"没有找到符合条件的数据！"}, {{"kprq_qs", "2099-12-31"}, {"kprq_zz", "2913-05-20"}});
    EXPECT_EQ(switchboard::calls().filter(reads_a_day),
              QStringList({reads_a_day + "2000010120000101)", reads_a_day + "2099123120991231)"}));
}

// The figures follow from the fixture: five fees of 90.09 make 450.45, and three invoices out of
// 100 leave 97.
TEST_F(filled_disk, shows_itself_in_four_views)
{
    // clang-format off
    const struct { QString window; std::vector<std::pair<const char *, QString>> cells; } views[] = {
        {"w_skcx_yhjbxx", {{"skpbh", disk}, {"nsrsbh", gs_dkdw_dm}, {"nsrmc", gs_dkdw_mc}, {"zgswjg_dm", "11101080000"}, {"qysj", "2013-05-20"}}},
        {"w_skcx_jksj",   {{"dzfpkpjexe", "   100,000.00"}, {"tpljjexe", "10,000,000.00"}, {"sbsjzzrq", "2013-05-31"}, {"fplx", gs_fpmc}, {"kplx", "自开"}}},
        {"w_skcx_syzk",   {{"zzrq", "2013-05-21"}, {"zsfpje", "450.45"}, {"fsfpje", "  0.00"}, {"zsfpfs", "3"}, {"zffpfs", "0"}, {"curinvotype", gs_fpmc}}},
        {"w_skcx_fpdxx",  {{"lgrq", "2013-05-20"}, {"fpdm", main.text(1, "jddm")}, {"fpfs", "100"}, {"fpsys", "97"}}},
    };
    // clang-format on
    for (const auto &[window, cells] : views) {
        const rt::grid &view = open(window);
        EXPECT_EQ(view.row_count(), 1);
        for (const auto &[column, text] : cells) EXPECT_EQ(QString(view.text(1, column)), text) << column;
    }
    EXPECT_EQ(find<rt::grid>("dw_show").object("t_syfpzs").text(), "97");
}

TEST_F(filled_disk, has_no_view_once_it_is_pulled_out)
{
    office.unplug(disk);
    expect_message("无法连接税控盘！");
    // The helper open would go on to look for dw_show, but this window must have closed itself.
    rt::open_window("w_skcx_jksj");
    settle();
    EXPECT_FALSE(rt::find_window("w_skcx_jksj"));
}

// The limit is 1000 but the divisor 1024, so a value just past the limit shows as less than one:
// 1001 / 1024 is 0.98, and 1,025,024 bytes are 1001 KB, hence 0.98 MB.
TEST(free_space, is_told_in_the_unit_that_keeps_it_up_to_a_thousand)
{
    EXPECT_EQ(uo_skcx_skpxx::space_text(1000), "1,000 bytes (1,000 字节)");
    EXPECT_EQ(uo_skcx_skpxx::space_text(1001), "0.98 KB (1,001 字节)");
    EXPECT_EQ(uo_skcx_skpxx::space_text(1024000), "1,000.00 KB (1,024,000 字节)");
    EXPECT_EQ(uo_skcx_skpxx::space_text(1025024), "0.98 MB (1,025,024 字节)");
}

} // namespace
