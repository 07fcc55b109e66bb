/*
 * Runs the statistics windows over a known set of invoices and compares what they list with what
 * the database adds up itself. Both sides are brought into the same text of count and sums, so one
 * comparison covers the four figures. A test opens a window, fills in its form, presses Alt+T and
 * then reads the list, the printed page, the exported sheet or the picture of the graphs. Tests
 * that change the table do so before the run that is to see it.
 */
#include "ftstats/w_fptj_sdfx.h"
#include "ftstats/w_fptj_sdfx_dyyl.h"
#include "tests/freight/exported_sheet.h"
#include "tests/freight/listed_invoices.h"

#include <QImage>

using namespace rt::testing;
using rt::sqlca;

namespace {

/// 400 invoices between 6 parties over the year 2013, which ends today.
class statistics : public listed_invoices
{
protected:
    // The update gives the invoices with numbers below 00000100 one sender, whose number the test
    // with several taxpayers looks for among both receivers and senders.
    statistics() : listed_invoices(QDate(2013, 12, 31))
    {
        add_many_invoices(400, QDate(2013, 1, 1), 365, 6);
        change("UPDATE t09fpmx SET fhrmc = '示范商贸有限公司1', fhrsbh = '110108000000001' WHERE jdhm < '00000100'");
    }

    // Sets the first day alone, since the last day is already today, the 31st of December. Two of
    // the windows take it from the keyboard, the others through their form.
    static void open_for_year(const QString &window)
    {
        open(window);
        if (window == "w_fptj_kprq" || window == "w_fptj_sdfx")
            type("20130101");
        else
            form().set(1, "kprq_qs", QDate(2013, 1, 1));
    }

    /// "count net tax gross" in cents, as the database adds them up.
    static QString stored_sums(const QString &where)
    {
        // The table holds money as ten-thousandths: 12345600 means 1234.56, and divided by 100 it
        // gives 123456 cents.
        QString sums;
        sqlca.select("SELECT printf('%d %d %d %d', count(*), sum(hjje) / 100, sum(se) / 100, sum(jshj) / 100) FROM t09fpmx WHERE " + where)
            .into(sums);
        return sums;
    }
    // Without arguments it adds up the whole list as it is at the time of the call. Empty cells
    // count as zero, and money is multiplied by 100 to match the cents of stored_sums.
    static QString listed_sums(long from = 1, long to = list().row_count())
    {
        QStringList sums;
        for (const QString column : {"fpsl", "hjje", "se", "jshj"}) {
            rt::decimal sum;
            for (long row = from; row <= to; ++row) sum += list().decimal(row, column).value_or({});
            sums << (sum * (column == "fpsl" ? 1 : 100)).to_string();
        }
        return sums.join(' ');
    }

    /// Hues of the marks in the legends, which are the lowest rows with three small patches a graph.
    static QList<int> hues_in_legends(int graphs)
    {
        save_picture(top_window(), rt::path("graphs.png"));
        const QImage picture(rt::path("graphs.png"));
        QList<int> hues;
        // Goes upwards from the bottom and stops at the first row that has exactly three patches a
        // graph. If there is none, the hues of the top row remain, so the caller has to check the
        // size.
        for (int y = picture.height(); --y >= 0 && hues.size() != 3 * graphs;) {
            hues.clear();
            for (int x = 0, next = 0; x < picture.width(); x = next) {
                while (next < picture.width() && picture.pixel(next, y) == picture.pixel(x, y)) ++next;
                const QColor colour(picture.pixel(x, y));
                if (colour.saturation() > 60 && next - x > 5 && next - x < 10) hues << colour.hue();
            }
        }
        return hues;
    }
};

} // namespace

TEST_F(statistics, all_groupings_add_up_to_what_the_database_holds)
{
    // The places of the mask stand for the flags 0, 1 and 2, so 101 selects positive and negative
    // invoices without the voided ones.
    const std::pair<QString, QString> kinds[] = {{"111", "'0', '1', '2'"}, {"100", "'0'"}, {"010", "'1'"}, {"101", "'0', '2'"}};
    for (const QString window : {"w_fptj_kprq", "w_fptj_shrsbh", "w_fptj_fhrsbh", "w_fptj_cyrsbh", "w_fptj_fpdm"}) {
        open_for_year(window);
        for (const auto &[mask, flags] : kinds) {
            // The window by date has a box for each place of the mask, in the same order, while
            // the others take the mask as one value.
            if (window == "w_fptj_kprq")
                for (int i = 0; const char *box : {"cbx_zs", "cbx_zf", "cbx_fs"}) find<rt::check_box>(box).set_checked(mask[i++] == '1');
            else
                form().set(1, "fplx", mask);
            press("Alt+T");
            EXPECT_EQ(listed_sums(), stored_sums("fpbz IN (" + flags + ")")) << qPrintable(window + " " + mask);
        }
    }
}

TEST_F(statistics, by_date_refuses_wrong_entries_and_prints_the_last_run)
{
    open_for_year("w_fptj_kprq");
    // The boxes start out checked, so this click leaves negative and voided invoices.
    click(find("cbx_zs"));
    press("Alt+T");
    const QString before = listed_sums();
    // Now no kind is left. The run is refused and the list keeps its former rows.
    for (const char *box : {"cbx_fs", "cbx_zf"}) click(find(box));
    expect_message("请选择发票类型！", "错误信息");
    press("Alt+T");
    EXPECT_EQ(listed_sums(), before);

    // The page names the conditions of the last successful run, although the boxes are empty by
    // now. Its total of 12 is made up of 4 negative and 8 voided invoices.
    const QString page = print().join("");
    for (const char *text : {"发票开具日期统计", "#2013-01-01#", "#2013-12-31#", "#负数发票＋作废发票#", "2013-01-03", "合计：12"})
        EXPECT_TRUE(page.contains(plain(text))) << text << " in " << qPrintable(page);
    expect_export("days.xlsx");
    click(find("cb_save"));
    EXPECT_EQ(
        exported_sheet("days.xlsx").lines().mid(0, 4),
        QStringList({"发票开具日期统计", "开票起始日期：|#2013-01-01#", "开票终止日期：|#2013-12-31#", "发票类型：|#负数发票＋作废发票#"}));
}

TEST_F(statistics, no_invoice_and_no_database_are_told_apart_and_not_printed)
{
    // The order matters, as nothing could be deleted from a table that is already dropped.
    for (const auto &[damage, told] :
         {std::pair<QString, QString>("DELETE FROM t09fpmx", nothing_found), {"DROP TABLE t09fpmx", "查询数据失败！"}}) {
        change(damage);
        open_for_year("w_fptj_kprq");
        expect_message(told, "提示信息");
        press("Alt+T");
        EXPECT_FALSE(find("cb_print").is_enabled() || find("cb_save").is_enabled());

        open_for_year("w_fptj_nsrsbh");
        expect_message(told, "提示信息");
        press("Alt+T");
        EXPECT_FALSE(find("cb_print").is_enabled() || find("cb_save").is_enabled());

        open_for_year("w_fptj_sdfx");
        // This window says nothing about an empty result and reports just the failed query. Its
        // enlarged graph still opens, but without printing.
        if (told != nothing_found) expect_message(told, "提示信息");
        press("Alt+T");
        expect_window("w_fptj_sdfx_dyyl", [](rt::window &) {
            EXPECT_FALSE(find("cb_print").is_enabled());
            press("Return");
        });
        doubleclick(find("gr_day_money"));
    }
}

TEST_F(statistics, a_name_of_several_taxpayers_is_chosen_from_and_a_cancelled_run_changes_nothing)
{
    open_for_year("w_fptj_nsrsbh");
    form().set(1, "nsrmc", "商贸");
    expect_window("w_fptj_nsrsbh_nsrdm", [](rt::window &) {
        EXPECT_EQ(list().row_count(), 6);
        // The first Alt+O comes before a taxpayer is chosen and must leave the window open. The
        // clicks must then leave a single choice, or the message would come again.
        expect_message("请选定唯一的纳税人识别号！");
        press("Alt+O");
        click(list(), 4, "nsrmc");
        click(list(), 2, "xzbz");
        press("Alt+O");
    });
    press("Alt+T");
    const QString receives = "shrsbh = '110108000000001'", sends = "fhrsbh = '110108000000001'";
    EXPECT_EQ(listed_sums(1, 1), stored_sums(receives));
    EXPECT_EQ(listed_sums(2, 2), stored_sums(sends));
    // The third row counts an invoice once even if the taxpayer is both its sender and its
    // receiver, so it need not be the sum of the first two.
    EXPECT_EQ(listed_sums(3, 3), stored_sums(receives + " OR " + sends));

    // The new first day must not show on the page below, because the cancelled run leaves the
    // earlier conditions and rows in force.
    form().set(1, "kprq_qs", QDate(2013, 7, 1));
    expect_window("w_fptj_nsrsbh_nsrdm", [](rt::window &) { press("Alt+C"); });
    press("Alt+T");
    const QString page = print().join("");
    for (const char *text :
         {"发票纳税人识别号查询", "#2013-01-01#", "#示范商贸有限公司1#", "#110108000000001#", "收＋发", "纳税人内容说明"})
        EXPECT_TRUE(page.contains(plain(text))) << text << " in " << qPrintable(page);
}

TEST_F(statistics, one_taxpayer_alone_is_taken_without_a_question)
{
    // The name with a quotation mark would break a query that was put together without doubling
    // it. The number is stored as X1 and looked for as x1.
    change("UPDATE t09fpmx SET shrmc = '独''家', shrsbh = 'X1', fhrmc = '', kprq = '2013-12-31 00:00:00.000000' WHERE jdhm = '00000001'");
    open_for_year("w_fptj_nsrsbh");
    form().set(1, "nsrsbh", "x1");
    press("Alt+T");
    EXPECT_EQ(list().text(1, "nsrmc"), "独'家");
    // This taxpayer sends nothing, and its row shows zeros instead of being left out.
    EXPECT_EQ(listed_sums(2, 2), "0 0 0 0");
    EXPECT_EQ(listed_sums(3, 3), stored_sums("jdhm = '00000001'"));
}

TEST_F(statistics, time_points_fall_into_their_month_weekday_and_hour)
{
    change("DELETE FROM t09fpmx");
    // The first three invoices count. The fourth has a flag outside the three kinds and the fifth
    // lies after the year asked for. The third has neither time nor amount and must still be
    // counted, at hour 0 and with 0.
    change("INSERT INTO t09fpmx (jddm, jdhm, kprq, kpsj, hjje, fpbz) VALUES "
           "('1', '1', '2013-01-06 00:00:00.000000', '2013-01-06 00:15:00.000000', 12345600, '0'), "
           "('1', '2', '2013-12-28 00:00:00.000000', '2013-12-28 23:59:59.000000', -1500000, '2'), "
           "('1', '3', '2013-03-05 00:00:00.000000', NULL, NULL, '1'), "
           "('1', '4', '2013-03-05 00:00:00.000000', '2013-03-05 10:00:00.000000', 10000, '7'), "
           "('1', '5', '2014-01-01 00:00:00.000000', '2014-01-01 10:00:00.000000', 10000, '0')");
    using points = time_points;
    const points year = points::of({{2013, 1, 1}, {2013, 12, 31}}).value();
    // Months and weekdays count from 0, the week from Sunday: the 28th of December 2013 is a
    // Saturday and gives 11 and 6.
    const struct
    {
        points::kind kind;
        int month, weekday, hour;
        const char *amount;
    } cases[] = {{points::positive, 0, 0, 0, "1234.56"}, {points::negative, 11, 6, 23, "-150"}, {points::voided, 2, 2, 0, "0"}};
    for (const auto &one : cases) {
        for (const auto &[by, bucket] : {std::pair(points::month, one.month), {points::weekday, one.weekday}, {points::hour, one.hour}}) {
            EXPECT_EQ(year.at(points::count, one.kind, by, bucket), 1);
            EXPECT_EQ(year.at(points::amount, one.kind, by, bucket).to_string(), one.amount);
        }
    }
    EXPECT_EQ((time_graph {points::count, points::hour}.summary(year)), "  正数发票：1    负数发票：1    作废发票：1    总计：3");
    // 1234.56 - 150.00 + 0.00 = 1084.56.
    EXPECT_EQ((time_graph {points::amount, points::month}.summary(year)),
              "  正数发票：1,234.56  负数发票：-150.00  作废发票：0.00  总计：1,084.56");
}

TEST_F(statistics, graphs_show_negative_invoices_in_green_and_voided_ones_in_purple_as_lists_do)
{
    open_for_year("w_fptj_sdfx");
    press("Alt+T");
    const QList<int> hues = hues_in_legends(3);
    // Three graphs with three marks. The check must end the test on failure, as the next lines
    // read fixed places.
    ASSERT_EQ(hues.size(), 9);
    // Hues are degrees on the colour circle, where pure green is 120. The marks run from positive
    // over negative to voided.
    EXPECT_TRUE(hues[1] > 90 && hues[1] < 160) << hues[1];
    EXPECT_TRUE(hues[2] > 250 && hues[2] < 320) << hues[2];
}

TEST_F(statistics, a_graph_is_enlarged_in_the_chosen_style_and_printed)
{
    open_for_year("w_fptj_sdfx");
    press("Alt+T");
    auto &window = *rt::instance<w_fptj_sdfx>();
    EXPECT_FALSE(window.ddlb_way.is_visible());
    // The choice of style is hidden from the operator and has to be shown before the test can pick
    // from it.
    window.ddlb_way.show();
    pick(window.ddlb_way, "ColStackGraph!");
    EXPECT_EQ(window.gr_hour_money.kind(), rt::graph_kind::column);

    expect_window<w_fptj_sdfx_dyyl>("w_fptj_sdfx_dyyl", [](w_fptj_sdfx_dyyl &preview) {
        // The enlarged graph takes over the style chosen in the window behind it.
        EXPECT_EQ(preview.gr_show.kind(), rt::graph_kind::column);
        // 388 + 4 + 8 = 400, the number of invoices the fixture has added.
        EXPECT_EQ(preview.st_msg.text(), "  正数发票：388    负数发票：4    作废发票：8    总计：400");
        const QString page = print().join("");
        for (const char *text : {"按天统计发票数量", "星期天", "星期六", "作废发票"}) EXPECT_TRUE(page.contains(plain(text))) << text;
        press("Alt+B");
    });
    doubleclick(window.gr_day_number);
}
