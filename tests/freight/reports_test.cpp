/*
 * Checks the invoice list, the export and the stock report against one small history of issued and
 * voided invoices. Two tests take the calculation with number ranges and the choice of months by
 * themselves; the others start from three_months, which builds its history in its constructor by
 * issuing on a simulated disk while the clock moves from May to July. The list and the stock
 * report read the disk, the export reads the database, and their results must agree. Prepared
 * device answers and dropped tables then show what remains when reading fails.
 */
#include "tests/freight/issuing_client.h"
#include "tests/freight/printed_page.h"

#include "ftadmin/w_xtgl_fpbf.h"
#include "ftcommon/issuing/invoice_voiding.h"
#include "ftcommon/issuing/original_invoice.h"
#include "ftparts/invoice_restore.h"
#include "ftreports/stock_table.h"
#include "ftreports/w_qdgl_fplycybb.h"
#include "ftreports/w_qdgl_fpqd.h"
#include "outside/device/disk_file.h"
#include "runtime/windows/keys.h"

using namespace rt::testing;

namespace {

// --- Ranges of numbers

/// "A1-10 B5-5"
range_list ranges(const QString &written)
{
    range_list all;
    // "B5-7" becomes code B, first 5 and last 7, so a code in these tests is one letter. Empty
    // text gives an empty list.
    for (const QString &one : written.split(' ', Qt::SkipEmptyParts))
        all.push_back({one.left(1), one.mid(1).section('-', 0, 0).toLongLong(), one.section('-', 1).toLongLong()});
    return all;
}

// A number held twice and taken once is still held: A1-10 with A5-15 less A5-10 leaves A1-15.
// Taking what is not held changes nothing. The result comes sorted, with touching ranges joined,
// so A21-30 A1-10 A11-20 becomes A1-30. The last case passes 4294967296, beyond 32 bits.
TEST(number_ranges, are_taken_away_occurrence_by_occurrence)
{
    // clang-format off
    const char *cases[][3] = {
        {"",                    "A1-10",         ""},
        {"A21-30 A1-10 A11-20", "",              "A1-30"},
        {"B11-20 A1-10 A12-20", "C1-20",         "A1-10 A12-20 B11-20"},
        {"A1-10",               "A11-20",        "A1-10"},
        {"A1-10",               "A5-5",          "A1-4 A6-10"},
        {"A1-10",               "A5-20",         "A1-4"},
        {"A5-10",               "A1-7",          "A8-10"},
        {"A1-100",              "A11-20 A51-60", "A1-10 A21-50 A61-100"},
        {"A1-5 A8-9 A12-20",    "A3-15",         "A1-2 A16-20"},
        {"A1-10 A1-10",         "A1-10",         "A1-10"},
        {"A1-10",               "A1-10 A1-10",   ""},
        {"A1-10 A5-15",         "A5-10",         "A1-15"},
        {"A1-999999999999",     "A2-4294967296", "A1-1 A4294967297-999999999999"},
    };
    // clang-format on
    for (const auto &[held, taken, left] : cases)
        EXPECT_EQ(wf_tj_minus(ranges(held), ranges(taken)), ranges(left)) << held << " - " << taken;
}

// The months are the current one, cut off at today, and the two before it in full: 15 January 2012
// reaches back to November 2011, and 1 March 2012 includes 29 February.
TEST(stock_months, reach_back_over_the_new_year_and_a_leap_day)
{
    const auto days = [](const QDate &today) {
        QStringList all;
        for (const stock_month &month : wf_calculate_month(today))
            all << month.first_day.toString("yyMMdd-") + month.last_day.toString("MMdd");
        return all.join(' ');
    };
    EXPECT_EQ(days({2012, 1, 15}), "111101-1130 111201-1231 120101-0115");
    EXPECT_EQ(days({2012, 3, 1}), "120101-0131 120201-0229 120301-0301");
}

// --- The windows

/// May: invoices 1 and 2 of the first code's four. June: ten of a second code are bought, 3 is issued, 4 issued and voided,
/// 501 issued. July: 502 and 503 are voided blank, 504 is issued.
class three_months : public issuing_client
{
protected:
    three_months()
    {
        // Tells the print routines where to put their pages, so it has to be set before a test
        // prints.
        qputenv("PRINT_TO", (session.folder() + "/print").toUtf8());
        // Moves the end of the disk's period to 31 July, past the last invoice below.
        office.set(disk, {{"deadline", "20130815"}, {"period_to", "20130731"}});
        // Leaves four numbers of the first code, so that number 4 uses it up and the next invoice
        // has to go on to the second code.
        EXPECT_TRUE(device::disk_file(disk).tables().execute("UPDATE section SET first = 1, count = 4, bought = '20130520'"));
        issue({5, 20});
        // Angle brackets and an ampersand in a fee name have to be escaped in the XML files.
        issue({5, 31}, {"运费", "<装卸&搬运>"});
        // Added after the May invoices, with June as the date of purchase, so that it counts as
        // bought in the second month.
        EXPECT_TRUE(device::disk_file(disk).tables().execute(
            "INSERT INTO section (code, first, count, bought, buyer) VALUES ('9900123456', 501, 10, '20130601', '张三')"));
        issue({6, 1});
        issue({6, 12}, {"运费", "保险费", "镕堃费"});
        // Voids the invoice still in the entry form, so it must directly follow its issue.
        void_entered();
        issue({6, 30});
        set_clock(QDateTime(QDate(2013, 7, 2), QTime(9, 0)));
        for (int blank = 0; blank < 2; ++blank) {
            // Takes the next free number, which is then voided without having been an invoice:
            // first 502, then 503.
            enter_next();
            start_void_record(main, main.text(1, "jddm"), main.text(1, "jdhm"), rt::now());
            EXPECT_EQ(told(check_void_record(main)), "");
            EXPECT_EQ(void_blank(main).reason, "");
        }
        // The clock stays at 3 July, the date that the printed reports carry.
        issue({7, 3});
    }

    void issue(std::pair<int, int> month_and_day, const QStringList &fees = {"运费"})
    {
        // The clock comes first, because the entry takes its date from it.
        set_clock(QDateTime(QDate(2013, month_and_day.first, month_and_day.second), QTime(11, 0)));
        enter_next(fees);
        EXPECT_EQ(told(rules.check(invoice)), "");
        // The outcome is kept so that a failure can show the disk's own text.
        const issue_outcome outcome = invoice_issue().issue(invoice);
        EXPECT_EQ(outcome.result, issue_outcome::issued) << qPrintable(outcome.disk_text);
    }

    void void_entered() { EXPECT_EQ(void_issued(main.text(1, "jddm"), main.text(1, "jdhm")).reason, ""); }

    template <class Window>
    static Window &opened(const QString &class_name)
    {
        rt::open_window(class_name);
        settle();
        return *rt::instance<Window>();
    }

    static void query(w_qdgl_fpqd &list, const QString &month)
    {
        list.em_date.set_focus();
        // With the old month selected, typing replaces it.
        list.em_date.select_text();
        type(month);
        press("Alt+Q");
    }

    static QString column_of(const rt::store &rows, const char *column)
    {
        QStringList cells;
        for (long row = 1; row <= rows.row_count(); ++row) cells << rows.text(row, column);
        return cells.join(' ');
    }

    /// The rows of the stock report, without the sequence number and the block that stays empty.
    static QString report_of(w_qdgl_fplycybb &window, uo_radiobutton &month)
    {
        click(month);
        // Choosing a month does not calculate yet; this button does.
        click(window.cb_tj);
        QStringList rows;
        for (long row = 1; row <= window.dw_show.row_count(); ++row) {
            QStringList cells;
            // Opening stock, bought, issued, voided and closing stock, as the expected rows show.
            // A cell joins the count to the first number with its leading zeros turned into @, so
            // 4 from 00000001 reads 4@1; an empty block gives an empty cell and the total row has
            // no @.
            for (const QString block : {"qckc", "bqlg", "bqkj", "bqzfys", "qmkc"})
                cells << QString(window.dw_show.text(row, block + "_fs"))
                             + QString(window.dw_show.text(row, block + "_qshm")).replace(QRegularExpression("^0+"), "@").remove("－－");
            rows << cells.join('|');
        }
        return rows.join("  ");
    }

    static QString printed_text(const rt::store &dw_print) { return text_in({0, 0, 1000, 1000}, print_page(dw_print)); }
    QString file(const QString &name) const { return session.folder() + "/" + name; }

    // Initialised before the constructor body runs, while the form still holds the first code;
    // later entries move on to the second.
    const QString first_code = main.text(1, "jddm");
};

TEST_F(three_months, the_list_from_the_disk_and_the_export_from_the_database_give_the_same_file)
{
    auto &list = opened<w_qdgl_fpqd>("w_qdgl_fpqd");
    EXPECT_EQ(list.em_date.text(), "2013-07");
    query(list, "201306");
    // Two codes and a voided invoice in one month; the voided one stays in the list with fpbz 1.
    EXPECT_EQ(column_of(list.dw_show, "jdhm"), "00000003 00000004 00000501");
    EXPECT_EQ(column_of(list.dw_show, "fpbz"), "0 1 0");
    expect_file(file("list.XML"));
    expect_message("清单生成完毕！");
    click(list.cb_save);
    // The folder does not exist, so the file cannot be opened. The window must say so and stay
    // usable.
    expect_file(file("no/such/folder.XML"));
    expect_message("打开文件失败！");
    click(list.cb_save);
    click(list.cb_exit);

    auto &exported = opened<w_xtgl_fpbf>("w_xtgl_fpbf");
    EXPECT_FALSE(exported.cb_backup.is_enabled());
    exported.dw_query.set(1, "kprq_qs", QDate(2013, 6, 1));
    exported.dw_query.set(1, "kprq_zz", QDate(2013, 6, 30));
    click(exported.cb_query);
    // A selected row must not narrow the export, which is compared with the whole list below.
    click(exported.dw_show, 2, "jdhm");
    rt::write_file("export.XML", "older");
    // No keeps the older content. The second yes writes over the export's own file, which must
    // come out the same and not doubled.
    for (const rt::answer replace : {rt::answer::no, rt::answer::yes, rt::answer::yes}) {
        expect_file(file("export.XML"));
        expect_question("export.XML 已经存在，是否覆盖？", replace);
        if (replace == rt::answer::yes) expect_message("发票明细导出完毕！");
        click(exported.cb_backup);
        EXPECT_EQ(rt::read_file("export.XML"), replace == rt::answer::yes ? rt::read_file("list.XML") : "older");
    }
    // June holds one fee on number 3, three on number 4 and one on number 501.
    EXPECT_EQ(rt::read_file("export.XML")->count("<child_qtxm>"), 5);

    // The name leads to the database in use. The export has to fail, and the database must still
    // be open afterwards.
    ASSERT_TRUE(QFile::link("database/vorn.db", file("linked.XML")));
    expect_file(file("linked.XML"));
    expect_message("写文件失败！");
    click(exported.cb_backup);
    EXPECT_TRUE(rt::is_open_here("database/vorn.db"));

    // The invoices can still be listed, but their fees are gone: the export must stop before it
    // leaves a file behind.
    EXPECT_TRUE(rt::sqlca.finish(rt::sqlca.execute("DROP TABLE t09fpmxqtxm1")));
    expect_file(file("without_items.XML"));
    expect_message("查询数据失败！");
    click(exported.cb_backup);
    EXPECT_FALSE(rt::file_exists("without_items.XML"));

    EXPECT_TRUE(rt::sqlca.finish(rt::sqlca.execute("DROP TABLE t09fpmx")));
    expect_message("查询数据失败！");
    click(exported.cb_query);
    // A failed query also withdraws the export of the earlier result.
    EXPECT_FALSE(exported.cb_backup.is_enabled());
}

TEST_F(three_months, both_files_and_the_restore_agree_on_negative_and_voided_invoices)
{
    // Enters and issues the negative counterpart of an invoice of the first code; it takes the
    // next number of the second code.
    const auto reverse = [this](const QString &number) {
        ASSERT_TRUE(start_reversal(invoice, first_code, number, false, info)) << qPrintable(info);
        EXPECT_EQ(told(invoice_rules {.sign = -1, .ib_check_data = false}.check(invoice)), "");
        EXPECT_EQ(invoice_issue().issue(invoice).result, issue_outcome::issued);
    };
    reverse("00000001");
    reverse("00000002");
    // Voids the reversal of number 2, which is still in the form.
    void_entered();

    auto &list = opened<w_qdgl_fpqd>("w_qdgl_fpqd");
    click(list.cb_query);
    // Numbers 502 to 506: two voided blank, one positive, one negative and one negative that was
    // voided. Blank ones amount to 0, and the last to -180.18 because number 2 carries two fees of
    // 90.09.
    EXPECT_EQ(column_of(list.dw_show, "fpbz"), "1 1 0 2 1");
    EXPECT_EQ(column_of(list.dw_show, "hjje"), "0 0 90.09 -90.09 -180.18");
    expect_file(file("list.XML"));
    expect_message("清单生成完毕！");
    click(list.cb_save);
    click(list.cb_exit);

    auto &exported = opened<w_xtgl_fpbf>("w_xtgl_fpbf");
    const auto export_as = [&](const QString &name) {
        click(exported.cb_query);
        expect_file(file(name));
        expect_message("发票明细导出完毕！");
        click(exported.cb_backup);
        return rt::read_file(name);
    };
    EXPECT_EQ(export_as("issued.XML"), rt::read_file("list.XML"));

    // With the database emptied, the second export can only come from what the restore reads back
    // from the disk.
    EXPECT_TRUE(rt::sqlca.finish(rt::sqlca.execute("DELETE FROM t09fpmx") && rt::sqlca.execute("DELETE FROM t09fpmxqtxm1")));
    rt::store restored("d_xxjh_hfmxsj");
    EXPECT_FALSE(restore_invoices({&condition_form::composite(), query_period::this_month()}, restored).failed);
    EXPECT_EQ(export_as("restored.XML"), rt::read_file("list.XML"));
}

TEST_F(three_months, the_list_keeps_its_month_through_a_refused_one_and_tells_what_it_could_not_read)
{
    auto &list = opened<w_qdgl_fpqd>("w_qdgl_fpqd");
    // This May list has to survive the four refusals that follow: a year too early, one too late,
    // month 00 and no month.
    query(list, "201305");
    for (const auto &[month, refusal] : {std::pair("201012", "年份不能早于２０１１年！"),
                                         {"210101", "年份不能晚于２１００年！"},
                                         {"201300", "月份应该在"},
                                         {"2011", "月份应该在"}}) {
        expect_message(refusal);
        query(list, month);
        EXPECT_TRUE(list.em_date.has_focus());
    }
    // The page must show May although the field now holds a refused month, and a second printing
    // must succeed like the first.
    for (int twice = 0; twice < 2; ++twice) {
        expect_question("是否打印清单？", rt::answer::yes);
        expect_message("清单打印成功！");
        click(list.cb_print);
    }
    const QString page = printed_text(list.dw_print);
    for (const char *part : {"所属期:2013-05制表日期:2013-07-03", "00000002110108000000001受票方180.18正数"})
        EXPECT_TRUE(page.contains(part)) << qPrintable(page);

    // The first two days of June fail to be read. Number 3, issued on the 1st, is missing; the
    // days after are still read, and the message names the gap.
    switchboard::answer("ReadInvoDetailLength", {-1, {}, "090001"}, 2);
    expect_message("数据未完全读取！\r\n2013-06-01、2013-06-02");
    query(list, "201306");
    EXPECT_EQ(column_of(list.dw_show, "jdhm"), "00000004 00000501");

    expect_message("没有找到符合条件的数据！");
    query(list, "201308");
    EXPECT_FALSE(list.cb_save.is_enabled() || list.cb_print.is_enabled());

    w_qdgl_fpqd::wf_write_fpmx(list.dw_print);
    w_qdgl_fpqd::wf_write_fpmx(list.dw_show);
    // The print store still has the two May rows, since later queries fill dw_show alone.
    EXPECT_EQ(column_of(list.dw_print, "jqbh") + column_of(list.dw_show, "jqbh"), "2013-05-20 2013-05-31--");

    // Without the disk the old rows must go as well, so that nothing on screen passes for the
    // answer.
    office.unplug(disk);
    expect_message("无法连接税控盘！");
    expect_message("查询数据失败！");
    query(list, "201305");
    EXPECT_EQ(list.dw_show.row_count(), 0);
}

TEST_F(three_months, each_closing_stock_is_the_next_opening_stock)
{
    auto &report = opened<w_qdgl_fplycybb>("w_qdgl_fplycybb");
    EXPECT_EQ(report.rb_date1.text() + report.rb_date3.text(), "2013年05月2013年07月");
    EXPECT_TRUE(report.cb_exit.has_focus());
    // May: 4 bought from number 1, 2 issued, 2 left from number 3. The last row adds up the codes.
    EXPECT_EQ(report_of(report, report.rb_date1), "|4@1|2@1||2@3  0|4|2|0|2");
    // July is asked for before June, so a month cannot lean on the one calculated before it. Of 9
    // from 502, 3 are used, 2 of them voided, and 6 remain from 505.
    EXPECT_EQ(report_of(report, report.rb_date3), "9@502||3@502|2@502|6@505  9|0|3|2|6");
    // 2 + 10 - 3 = 9. The voided number 4 is also counted among the three issued, so it is not
    // subtracted again.
    EXPECT_EQ(report_of(report, report.rb_date2), "2@3|10@501|2@3|1@4|9@502  ||1@501||  2|10|3|1|9");

    // May is chosen but not calculated, so the printed page must still be June, the report on
    // screen.
    click(report.rb_date1);
    expect_question("是否打印报表？", rt::answer::yes);
    expect_message("报表打印成功！");
    click(report.cb_print);
    const QString page = printed_text(report.dw_print);
    for (const char *part : {"2013年06月制表日期:2013年07月03日", "合计2--10--3--0--1--9--"})
        EXPECT_TRUE(page.contains(part)) << qPrintable(page);

    // The first day gives no length at all, the second a length whose detail cannot be used; both
    // are reported as unread. The figures stay right because May's invoices lie on the 20th and
    // 31st.
    switchboard::answer("ReadInvoDetailLength", {-1, {}, "090001"});
    switchboard::answer("ReadInvoDetailLength", {0, "00000000FFFF"});
    switchboard::answer("ReadInvoDetail", {0, "00000001FFFF00" + QByteArray(300, '1')});
    expect_message("数据未完全读取！\r\n2013-05-01、2013-05-02");
    EXPECT_EQ(report_of(report, report.rb_date1), "|4@1|2@1||2@3  0|4|2|0|2");

    // Without the sections there is no stock to start from, so the report is emptied and cannot be
    // printed.
    switchboard::answer("QueryInvoSection", {-1, {}, "09D106"});
    expect_message("没有找到指定的数据！");
    EXPECT_EQ(report_of(report, report.rb_date1), "");
    EXPECT_FALSE(report.cb_print.is_enabled());
}

// Both windows need the disk's clock to know the month. A time before 2012 and a date with month
// 13 bring different messages, and neither window may stay open.
TEST_F(issuing_client, the_reports_close_without_a_usable_disk_clock)
{
    switchboard::answer("GetClock", {0, "20111231235959"});
    expect_message("未到启用时间！");
    rt::open_window("w_qdgl_fpqd");
    settle();
    // Prepared anew, since the second window asks for the time again.
    switchboard::answer("GetClock", {0, "20131341000000"});
    expect_message("税控盘时钟异常");
    rt::open_window("w_qdgl_fplycybb");
    settle();
    EXPECT_TRUE(rt::open_windows().empty());
}

} // namespace
