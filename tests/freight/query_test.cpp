/*
 * Drives the invoice query and summary windows with clicks and keystrokes and holds what they
 * list, print and export against plain SQL on t09fpmx. The fixture fills the table anew for each
 * test; ask() types conditions and presses the query button, listed() then reads the window, and
 * selected() reads the database. Expected messages, files and windows are announced before the
 * click that brings them. Several tests alter or drop a table between two steps, so the order of
 * their statements matters.
 */
#include "tests/freight/exported_sheet.h"
#include "tests/freight/listed_invoices.h"

#include "ftparts/query_conditions.h"
#include "ftquery/w_fpcx_fpmx.h"

using namespace rt::testing;
using rt::sqlca;

namespace {

using entries = std::vector<std::pair<QString, QString>>;

/// 300 invoices from 1 April 2013 on, five a day; today is 20 May. Number 4 is voided, number 8 negative.
class queries : public listed_invoices
{
protected:
    queries() : listed_invoices(QDate(2013, 5, 20))
    {
        // Five a day puts numbers 1 to 150 in April and 151 to 155 on 1 May. Number 250 is the
        // last of 20 May, and 251 to 300 are dated after today, so a period that ends today must
        // leave out the last fifty.
        add_many_invoices(300, QDate(2013, 4, 1), 60, 12);
        // SQL doubles the single quote, so the stored kpr holds one single and one double quote,
        // and a typed condition has to match both. The two rows also share a zfr, yet w_fpcx_zfr
        // is expected to find 154 alone, because it lists rows with fpbz = '1'.
        change("UPDATE t09fpmx SET kpr = '李''四\"', zfr = '李四', shrsbh = 'ABC123' WHERE jdhm IN ('00000154', '00000160')");
        // One second before midnight: a period ending on 20 May finds this row only if its upper
        // bound is the start of 21 May. The NULL names must drop out when spfmc is a condition and
        // must not matter when it is left empty.
        change("UPDATE t09fpmx SET spfmc = NULL, spfsbh = NULL, kprq = '2013-05-20 23:59:59.000000' WHERE jdhm = '00000250'");
    }

    static QStringList selected(const QString &sql)
    {
        QStringList found;
        QString one;
        // The loop ends at the first fetch that yields no row; a statement that selects nothing
        // gives an empty list.
        for (rt::cursor rows = sqlca.open_cursor(sql); rows.fetch(one);) found << one;
        return found;
    }

    // The save button stands for the window's own view of whether it has a result.
    static bool offers_result() { return find("cb_save").is_enabled(); }
    static QStringList listed(const QString &column = "jdhm")
    {
        QStringList cells;
        for (long row = 1; row <= list().row_count(); ++row) cells << list().text(row, column);
        return cells;
    }

    /// Types over fields of their own ("em_1") and of the condition form, and presses the query button.
    static void ask(const entries &typed = {})
    {
        for (const auto &[field, text] : typed) {
            // The type of invoice is set as a value, not typed, so it skips the clearing below.
            if (field == "fplx") {
                form().set(1, field, text);
                continue;
            }
            // Names starting with em_ and sle_1 are controls of the window itself; other names are
            // columns in row 1 of the condition form.
            field.startsWith("em_") || field == "sle_1" ? click(find(field)) : click(form(), 1, field);
            // Fields may open with a default, such as today's period or a kpr. Clearing first
            // replaces it, and an empty text in the entries leaves the field empty, which lifts
            // that condition.
            press("Ctrl+A");
            press("Del");
            type(text);
        }
        click(find("cb_query"));
    }
};

TEST_F(queries, list_what_their_condition_selects)
{
    // Conditions that the windows fill in by themselves. The form also presets kpr, so its cases
    // start from own, and a case that empties kpr drops that part. Amounts are stored in
    // ten-thousandths: the typed 1002.5 becomes 10025000 and -1107 becomes -11070000. Surrounding
    // blanks and invisible characters in typed text are expected to be ignored, case too, and a %
    // to stand for any text in between.
    const QString may = "kprq >= '2013-05-01' AND kprq < '2013-05-21'", own = may + " AND kpr = '王五'";
    // clang-format off
    const struct { QString window; entries typed; QString where; } cases[] = {
        {"w_fpcx_kprq",   {},                                               may},
        {"w_fpcx_kprq",   {{"em_1", "20060101"}, {"em_2", "21000101"}},     "1"},
        {"w_fpcx_zfrq",   {{"em_1", "20130401"}, {"em_2", "20130501"}},     "fpbz = '1' AND zfrq < '2013-05-02'"},
        {"w_fpcx_fphm",   {{"em_1", "0131"}, {"em_2", "25"}},               "instr(jdhm, '25')"},
        {"w_fpcx_kpr",    {{"sle_1", " '四\"\u200B "}},                           "jdhm IN ('00000154', '00000160')"},
        {"w_fpcx_zfr",    {{"sle_1", "李"}},                                "jdhm = '00000154'"},
        {"w_fpcx_zfr",    {},                                               "fpbz = '1'"},
        {"w_fpcx_hjje",   {},                                               "1"},
        {"w_fpcx_hjje",   {{"em_1", "-1107"}, {"em_2", "1002.5"}},          "hjje BETWEEN -11070000 AND 10025000"},
        {"w_fpcx_fhxx",   {},                                               own},
        {"w_fpcx_fhxx",   {{"kpr", ""}, {"shrsbh", "bc1\uFEFF"}},                 "shrsbh = 'ABC123'"},
        {"w_fpcx_fhxx",   {{"fhrmc", "商贸%司7"}, {"fphm_qs", "00000200"}}, own + " AND fhrmc = '示范商贸有限公司7' AND jdhm >= '00000200'"},
        {"w_fpcx_fhxx",   {{"spfmc", "示范"}},                              own + " AND spfmc IS NOT NULL"},
        {"w_fpcx_fhxx",   {{"fplx", "011"}, {"kprq_qs", "20130401"}},       "fpbz <> '0' AND kprq < '2013-05-21' AND kpr = '王五'"},
        {"w_fpcx_nsrsbh", {{"nsrmc", "司7"}},                               own + " AND '示范商贸有限公司7' IN (shrmc, fhrmc)"},
    };
    // clang-format on
    for (const auto &[window, typed, where] : cases) {
        open(window);
        ask(typed);
        // Comparing the lists in sequence checks the sorting by date and number along with the
        // selection.
        EXPECT_EQ(listed(), selected("SELECT jdhm FROM t09fpmx WHERE " + where + " ORDER BY kprq, jdhm")) << qPrintable(where);
        EXPECT_TRUE(offers_result());
    }
}

// A refused condition costs the user nothing: the earlier list stays and the cursor goes to the
// field at fault. The dates 20051231 and 21000102 lie one day outside the limits that the test
// above accepts, and 20130521 is one day past the preset end.
TEST_F(queries, refuse_a_wrong_condition_and_keep_their_list)
{
    // clang-format off
    const struct { QString window, field, typed, message; } cases[] = {
        {"w_fpcx_kprq",   "em_1",    "201302",   "请正确填写起始日期！"},
        {"w_fpcx_kprq",   "em_1",    "20051231", "起始日期不能早于２００６年０１月０１日！"},
        {"w_fpcx_zfrq",   "em_2",    "21000102", "终止日期不能晚于２１００年０１月０１日！"},
        {"w_fpcx_zfrq",   "em_1",    "20130521", "起始日期不能晚于终止日期！"},
        {"w_fpcx_fhxx",   "kprq_qs", "",         "请正确填写起始日期！"},
        {"w_fpcx_fhxx",   "kprq_zz", "20130631", "请正确填写终止日期！"},
        {"w_fpcx_fhxx",   "kprq_qs", "20130521", "起始日期不能晚于终止日期！"},
        {"w_fpcx_fhxx",   "fphm_qs", "1234567",  "发票起始号码长度为８位数字！"},
        {"w_fpcx_nsrsbh", "fphm_zz", "1",        "发票终止号码长度为８位数字！"},
    };
    // clang-format on
    for (const auto &[window, field, typed, message] : cases) {
        open(window);
        // A query with the preset conditions gives the refused one a list to preserve.
        ask();
        const QStringList before = listed();
        expect_message(message, "错误信息");
        ask({{field, typed}});
        // Exactly one message may appear, so a check that went on to complain about a second field
        // would fail here.
        EXPECT_EQ(messages(), QStringList {message});
        EXPECT_EQ(listed(), before);
        EXPECT_TRUE(offers_result());
        // The condition form is one control with many columns, so focus on it is not enough; its
        // current column has to be the wrong one.
        EXPECT_TRUE(field.startsWith("em_") ? find(field).has_focus() : form().has_focus() && form().current_column() == field)
            << qPrintable(message);
    }
}

// An empty result and a failed query both leave nothing to save, but must bring different
// messages.
TEST_F(queries, tell_no_rows_from_a_database_that_refuses)
{
    for (const char *window : {"w_fpcx_kpr", "w_fpcx_fhxx", "w_fptj_shrsbh"}) {
        const QString field = QString(window) == "w_fpcx_kpr" ? "sle_1" : "kpr";
        open(window);
        EXPECT_FALSE(offers_result());
        expect_message(nothing_found);
        // The quote belongs to the searched text. If it ended the SQL string, OR 1=1 would select
        // rows and the expected message would not come.
        ask({{field, "' OR 1=1 --"}});
        EXPECT_FALSE(offers_result());

        // Rows are listed first, so that the failure below has something to clear.
        ask({{field, "王"}});
        change("ALTER TABLE t09fpmx RENAME TO gone");
        expect_message("查询数据失败！");
        // Without entries the typed 王 stays in its field: the same query that just found rows now
        // meets a missing table.
        ask();
        EXPECT_EQ(list().row_count(), 0);
        EXPECT_FALSE(offers_result());
        // The next window of the loop needs the table under its own name again.
        change("ALTER TABLE gone RENAME TO t09fpmx");
    }
}

TEST_F(queries, colour_sort_and_highlight_their_rows)
{
    open("w_fpcx_fphm");
    ask();
    const auto colour = [](long row) { return list().layout().row_background(list(), row); };
    EXPECT_EQ(colour(1), rt::colour::white);
    // Colours are one number, red + green * 256 + blue * 65536, here 234, 194 and 237 for the
    // voided invoice. Without conditions the list starts at the first invoice, so row 4 is number
    // 4 and row 8 the negative one.
    EXPECT_EQ(colour(4), 234 + 194 * 256 + 237 * 65536);
    EXPECT_EQ(colour(8), 214 + 253 * 256 + 210 * 65536);

    // Row 0 addresses the headings. The second click on the jdhm heading turns the order round,
    // which brings number 300 to the top; the click on the other heading before must not disturb
    // that.
    click(list(), 0, "compute_xh_t");
    click(list(), 0, "jdhm_t");
    click(list(), 0, "jdhm_t");
    EXPECT_EQ(listed().first(), "00000300");
    click(list(), 2, "jdhm");
    EXPECT_TRUE(list().is_selected(2));
}

// The printed conditions are those of the query that filled the list, in the form the query used:
// the typed " 1101 " appears as #1101#, and conditions left empty as ##.
TEST_F(queries, print_their_conditions_on_every_page)
{
    open("w_fpcx_fhxx");
    ask({{"cyrsbh", " 1101 "}, {"fplx", "101"}});
    EXPECT_EQ(form().text(1, "fphm_zz"), "99999999");
    // Changed after the query and not asked for, so this text must not reach the paper.
    form().set(1, "cyrsbh", "changed since");

    const QStringList pages = print();
    // With a single page the loop could not show that the heading is repeated.
    ASSERT_GT(pages.size(), 1);
    for (const QString &page : pages)
        for (const char *line : {"发票复合查询", "开票起始日期：#2013-05-01#", "发票代码：##", "发票起始号码：#00000001#",
                                 "承运人识别号：#1101#", "发票类型：#正数发票＋负数发票#", "序号开票日期发票代码"})
            EXPECT_TRUE(page.contains(plain(line))) << line << " in " << qPrintable(page);
    // Printed text is compared run together: row 1, 2013-05-01, code 1100131730, number 00000151,
    // 110108000000006, the name ending in 6, 1,150.00 and the type. Number 151 comes first because
    // 150 invoices fall in April.
    EXPECT_TRUE(pages[0].contains("12013-05-01110013173000000151110108000000006示范商贸有限公司61,150.00正数")) << qPrintable(pages[0]);
    // Printing a second time gives the same pages, and the list still holds its full name
    // afterwards, so printing leaves no trace in the data shown.
    EXPECT_EQ(print(), pages);
    EXPECT_EQ(list().text(1, "spfmc"), "示范商贸有限公司6");
}

TEST_F(queries, fit_carrier_and_recipient_on_crosswise_paper)
{
    open("w_fpcx_fhxx");
    ask({{"fphm_qs", "00000151"}, {"fphm_zz", "00000151"}});
    rt::store wide("d_xxjh_hfmxsj_dyyl1");
    // The wide layout has no query of its own here; it takes the one row that the query found.
    list().copy_rows(1, 1, wide);
    ASSERT_EQ(rt::print(wide), 1);

    QString line = "合计金额12013-05-01";
    // The columns are joined in the order in which they are printed.
    for (const char *column : {"jddm", "jdhm", "cyrmc", "cyrsbh", "spfmc", "spfsbh"}) line += list().text(1, column);
    const QStringList pages = pages_printed();
    ASSERT_EQ(pages.size(), 1);
    // The amount is the last column, so ending with it shows that the whole width fitted on the
    // page.
    EXPECT_TRUE(pages[0].startsWith("恢复明细数据") && pages[0].endsWith(plain(line + "1,150.00"))) << qPrintable(pages[0]);
}

TEST_F(queries, export_their_list_under_the_conditions_that_found_it)
{
    // clang-format off
    const struct { QString window; int conditions; QStringList top; } cases[] = {
        {"w_fpcx_kprq",   2,  {"发票开具日期查询",     "开票起始日期：|#2013-05-01#"}},
        {"w_fpcx_zfr",    1,  {"发票作废人查询",       "作废人：|##"}},
        {"w_fpcx_hjje",   2,  {"发票合计金额查询",     "最小合计金额：|#-9999999999.99#"}},
        {"w_fpcx_fhxx",   16, {"发票复合查询",         "开票起始日期：|#2013-05-01#"}},
        {"w_fpcx_nsrsbh", 14, {"发票纳税人识别号查询", "开票起始日期：|#2013-05-01#"}},
    };
    // clang-format on
    for (const auto &[window, conditions, top] : cases) {
        open(window);
        ask();
        expect_export(window + ".xlsx");
        click(find("cb_save"));
        const exported_sheet sheet(window + ".xlsx");
        EXPECT_EQ(sheet.lines().mid(0, 2), top);
        // The column headings follow the title and the conditions, so their position moves with
        // the number of conditions: line(4) for two, line(18) for sixteen.
        EXPECT_TRUE(sheet.line(conditions + 2).startsWith("发票代码|发票号码|机器编号|开票日期")) << qPrintable(window);
        // The numbers must agree with the window in order as well as in content.
        EXPECT_EQ(sheet.texts_under("发票号码"), listed());
    }
}

TEST_F(queries, show_an_invoice_as_it_is_stored_now)
{
    open("w_fpcx_fphm");
    ask();
    // The list was read before this change and still shows both invoices as they were, so the
    // details can only be right if they are read anew. Number 2 also loses its amount, which
    // selects a different form from number 3, voided with its amount kept.
    change("UPDATE t09fpmx SET fpbz = '1', hjje = iif(jdhm = '00000002', 0, hjje) WHERE jdhm IN ('00000002', '00000003')");
    // clang-format off
    const struct { long row; QString form, mark; } cases[] = {
        {1, "d_fpcx_fpmx_zskj", "正数"}, {8, "d_fpcx_fpmx_fskj", "负数"}, {3, "d_fpcx_fpmx_zfsj", "作废"}, {2, "d_fpcx_fpmx_zfzz", "作废"},
    };
    // clang-format on
    for (const auto &one : cases) {
        expect_window<w_fpcx_fpmx>("w_fpcx_fpmx", [&](w_fpcx_fpmx &details) {
            EXPECT_EQ(details.dw_main.definition_name(), one.form);
            EXPECT_EQ(details.focused(), &details.cb_back);
            EXPECT_EQ(details.dw_qtxm1.row_count(), 2);
            // The two fee lines are loaded for number 2 as well, but its form does not show them.
            EXPECT_EQ(details.dw_qtxm1.is_visible(), one.row != 2);
            const QString page = print().join("");
            for (const QString &text : {one.mark, QString("0000000%1").arg(one.row), QString("装卸费")})
                EXPECT_TRUE(page.contains(text)) << qPrintable(text + " in " + page);
            // Ends the visit, so that the next case opens the window afresh.
            click(details.cb_back);
        });
        doubleclick(list(), one.row, "jdhm");
    }
}

TEST_F(queries, show_all_lines_of_an_invoice)
{
    QStringList goods;
    for (int line = 1; line <= 12; ++line) goods << QString("第%1行").arg(line);
    // Twelve lines in qtxm1 and seven in bz are more than the forms may show at once; the edited
    // text must still hold them to the end.
    change("UPDATE t09fpmx SET qtxm1 = '" + goods.join("\r\n") + "', bz = '" + goods.mid(0, 7).join("\r\n") + "'");
    open("w_fpcx_fphm");
    ask();
    // A positive, a voided and a negative invoice, since they open with different forms.
    for (long row : {1, 4, 8}) {
        expect_window<w_fpcx_fpmx>("w_fpcx_fpmx", [&](w_fpcx_fpmx &details) {
            for (const char *lines : {"qtxm1", "bz"}) {
                click(details.dw_main, 1, lines);
                EXPECT_EQ(details.dw_main.edited_text(), details.dw_main.text(1, lines)) << "in a field that scrolls";
            }
            click(details.cb_back);
        });
        doubleclick(list(), row, "jdhm");
    }
}

TEST_F(queries, print_no_invoice_that_cannot_be_read)
{
    const auto cannot_print = [](w_fpcx_fpmx &details) {
        EXPECT_FALSE(details.cb_print.is_enabled());
        click(details.cb_back);
    };
    expect_window<w_fpcx_fpmx>("w_fpcx_fpmx", cannot_print);
    // There is no invoice 9999. The window opens without a message, but has nothing to print.
    rt::open_response("w_fpcx_fpmx", str_datawindow {"1100131730", "00009999", "1", "1", true});

    // Invoice 1 itself can still be read; losing its fee lines alone must bring the message and
    // keep printing off.
    change("DROP TABLE t09fpmxqtxm1");
    expect_message("读取数据失败！", "错误信息");
    expect_window<w_fpcx_fpmx>("w_fpcx_fpmx", cannot_print);
    rt::open_response("w_fpcx_fpmx", str_datawindow {"1100131730", "00000001", "1", "1", true});
}

TEST_F(queries, count_and_sum_by_party_and_by_code)
{
    // Without jshj the invoice is missing from count(jshj) while its se still enters the sum. The
    // se is 1,234,567,890.12 in ten-thousandths, too large for 32 bits, and the NULL cyrsbh forms
    // a group of its own.
    change("UPDATE t09fpmx SET cyrsbh = NULL, jshj = NULL, se = 12345678901200 WHERE jdhm = '00000200'");
    const QString chosen = " FROM t09fpmx WHERE kprq >= '2013-05-01' AND kprq < '2013-05-21' AND fpbz <> '1'";
    // Calculated from the whole selection and not by adding up the groups, so it checks the
    // printed total independently.
    const QString total = rt::format(rt::decimal::from_ten_thousandths(selected("SELECT sum(se)" + chosen)[0].toLongLong()), "###,##0.00");
    for (const auto &[window, keys] : entries {{"w_fptj_shrsbh", "shrsbh, shrmc"},
                                               {"w_fptj_fhrsbh", "fhrsbh, fhrmc"},
                                               {"w_fptj_cyrsbh", "cyrsbh, cyrmc"},
                                               {"w_fptj_fpdm", "jddm"}}) {
        open(window);
        // An empty kpr takes in the invoices of everyone, and type 101 stands for positive and
        // negative without voided ones, which is the fpbz <> '1' above.
        ask({{"kpr", ""}, {"fplx", "101"}});
        QStringList groups, sums;
        for (long row = 1; row <= list().row_count(); ++row) {
            sums << rt::format(list().decimal(row, "se"), "###,##0.00");
            groups << QString("%1 %2 %3")
                          .arg(QString(list().text(row, 1)))
                          .arg(list().number(row, "fpsl").value_or(-1))
                          .arg(list().decimal(row, "se").value_or({}).ten_thousandths());
        }
        // The last of the keys is what the first column shows: "shrsbh, shrmc" gives shrmc, and
        // "jddm" gives itself.
        const QString name = keys.section(' ', -1), grouped = chosen + " GROUP BY " + keys + " ORDER BY " + keys;
        EXPECT_EQ(groups, selected("SELECT " + name + " || ' ' || count(jshj) || ' ' || sum(se)" + grouped));
        const QString paper = print().join("");
        EXPECT_TRUE(paper.section(plain("合计："), 1).contains(total));
        for (const QString &sum : sums) EXPECT_TRUE(paper.contains(sum)) << qPrintable(sum + " in " + paper);
        // A group is not an invoice, so a double click must neither open details nor select the
        // row.
        doubleclick(list(), 1, "fpsl");
        EXPECT_FALSE(list().is_selected(1));
    }
}

TEST_F(queries, go_in_by_the_date_index)
{
    for (const condition_form *one : {&condition_form::composite(), &condition_form::taxpayer(), &condition_form::numbers()}) {
        QString id, parent, unused, step;
        // One placeholder value per argument lets the statement be prepared; EXPLAIN QUERY PLAN
        // describes the search without running it.
        const std::vector<rt::value> values(one->arguments().size(), "%");
        sqlca.open("EXPLAIN QUERY PLAN SELECT * FROM t09fpmx WHERE " + one->where(), values).fetch(id, parent, unused, step);
        // The fourth column of SQLite's plan describes the step. It names kprq> when the date
        // bound is used to enter an index; a scan of the table would not mention it.
        EXPECT_TRUE(step.contains("kprq>")) << qPrintable(step + sqlca.text);
    }
}

} // namespace
