/*
 * Drives the batch windows like an operator: records go in from a file or as copies of stored
 * invoices, rows are ticked and perhaps edited, and a run issues them on a test disk and saves
 * them to the database. The helpers queue the expected file choice, question, message or window
 * before the click that brings it up, since the click returns only when those dialogs are done.
 * Outcomes are read from the result window, then checked against the tables, the printed files and
 * the disk. Numbers follow successful issues, not rows, so each test counts how many invoices it
 * has issued so far.
 */
#include "ftbatch/batch_file.h"
#include "ftbatch/w_plkj_fpmx.h"
#include "ftbatch/w_plkj_fzkj.h"
#include "ftbatch/w_plkj_plkj.h"
#include "outside/device/disk_file.h"
#include "runtime/core/text.h"
#include "tests/freight/issuing_client.h"
#include "tests/held_locks.h"
#include "tests/killed_process.h"

#include <QDir>
#include <QRegularExpression>

using namespace rt::testing;
using enum rt::answer;
using rt::sqlca;

namespace {

using lines = std::vector<std::string>;

// Told for a row whose saving failed before the disk was used, and also for the rows behind the
// one at which a run ended.
const std::string not_saved = "开具失败 数据保存到数据库过程中失败！";

// One string for each row, its cells joined by a blank. An empty cell leaves no gap because
// simplified() folds blanks: a failed row without a number reads "开具失败 税率错误！". Rows count from 1
// in a store but from 0 in the result, so row 3 is element 2.
lines lines_of(const rt::store &rows, const QStringList &columns)
{
    lines all;
    for (long row = 1; row <= rows.row_count(); ++row) {
        QStringList cells;
        for (const QString &column : columns) cells << rows.text(row, column);
        all.push_back(cells.join(' ').simplified().toStdString());
    }
    return all;
}

/// A query of one column.
lines selected(const QString &sql)
{
    // The caller writes what follows SELECT. The loop stops at an error just as it does at the
    // last row, so the code is checked afterwards to tell a failed query from one without rows.
    lines all;
    rt::cursor rows = sqlca.open_cursor("SELECT " + sql);
    for (QString one; rows.fetch(one);) all.push_back(one.toStdString());
    EXPECT_NE(sqlca.code, -1) << qPrintable(sqlca.text);
    return all;
}

// A failed ASSERT leaves only this helper; the calling test records the failure and goes on.
void change(const QString &sql) { ASSERT_TRUE(sqlca.finish(sqlca.execute(sql))) << qPrintable(sqlca.text); }

// Read as UTF-8; the tests turn it into GBK themselves where they import it. An unreadable file
// gives an empty text.
QString sample_text() { return QString::fromUtf8(rt::read_file(SAMPLE_BATCH).value_or("")); }

/// The sample's first record, that many times.
QByteArray sound_records(int count)
{
    // Takes what follows the first <fpmx> up to the first end tag, which section() drops and which
    // is therefore added again. The result is bare records without an enclosing element, which the
    // import accepts as well.
    const QString end = "</fpmx_row>";
    return rt::to_gbk((sample_text().section("<fpmx>", 1).section(end, 0, 0) + end).repeated(count));
}

// Names the controls an operator could reach: enabled, visible and in the tab order. Sorting makes
// the expected strings independent of the order of creation.
std::string usable(const rt::window &window)
{
    QStringList names;
    for (const rt::control *one : window.controls())
        if (one->is_enabled() && one->is_visible() && one->tab_order() > 0) names << one->own_name();
    names.sort();
    return names.join(' ').toStdString();
}

// Sends printing into a folder of the test's own and closes the windows that a test leaves open.
// The derived destructor does this while the session and the database of the base class still
// exist.
class many_invoices : public issuing_client
{
protected:
    // The member `printed` is initialized before this body runs, so its path is known here.
    many_invoices() { qputenv("PRINT_TO", printed.path().toUtf8()); }
    ~many_invoices() override
    {
        for (rt::window *left : rt::open_windows()) left->close_window();
        qunsetenv("PRINT_TO");
    }

    template <class Window>
    static Window &open(const QString &name)
    {
        // For windows that are expected to stay open; a window of another class makes the cast
        // throw. The test of the deadline calls open_sheet itself, because no window is left there
        // to cast.
        rt::window *opened = rt::open_sheet(name);
        settle();
        return dynamic_cast<Window &>(*opened);
    }

    // Each import overwrites the same file. An empty `refusal` means that no message is expected,
    // so a sound file passes without a box.
    static void import(w_plkj_plkj &window, const QByteArray &content, const QString &refusal = {})
    {
        ASSERT_TRUE(rt::write_file("batch.xml", content));
        expect_file(rt::path("batch.xml"));
        if (!refusal.isEmpty()) expect_message(refusal, "错误信息");
        click(window.cb_import);
    }
    static w_plkj_plkj &open_with_all_ticked(const QByteArray &content)
    {
        w_plkj_plkj &window = open<w_plkj_plkj>("w_plkj_plkj");
        import(window, content);
        // An import leaves the rows unticked, and the button for issuing is disabled until
        // something is ticked.
        click(window.cb_select);
        return window;
    }

    static void expect_issue_question(const rt::store &list)
    {
        // The question names the number of ticked rows, so they are counted before the click. A
        // ticked row has "1" in xzbz.
        const auto ticked = std::ranges::count(lines_of(list, {"xzbz"}), "1");
        expect_question(QString("是否开具所选的 %1 张发票？").arg(ticked), yes);
    }

    /// Presses the button; each result's outcome, new number and reason. `loss` is told before them.
    template <class Window>
    static lines issue(Window &window, std::function<void(w_plkj_czjg &)> meanwhile = {}, const QString &loss = {})
    {
        // The two windows differ in the class of their result window and in the column that holds
        // the new number.
        const result_layout &layout = std::is_same_v<Window, w_plkj_plkj> ? results_of_import : results_of_copy;
        lines results;
        expect_issue_question(window.dw_show);
        if (!loss.isEmpty()) expect_message(loss, "出错信息");
        expect_window<w_plkj_czjg>(layout.window, [&](w_plkj_czjg &shown) {
            // Read before `meanwhile` runs, so that printing from the result window can't alter
            // what is returned. The click on cb_make comes back after cb_back has closed that
            // window, and by then `results` is filled.
            results = lines_of(shown.dw_show, {"czjg", layout.number, "sbyy"});
            if (meanwhile) meanwhile(shown);
            click(shown.cb_back);
        });
        click(window.cb_make);
        return results;
    }

    // Opens the editor by a double click on the row's number. The work given must leave the editor
    // itself, by cb_back.
    static void edit(rt::grid &list, long row, std::function<void(w_plkj_fpmx &)> work)
    {
        expect_window<w_plkj_fpmx>("w_plkj_fpmx", std::move(work));
        doubleclick(list, row, "compute_xh");
    }
    static void retype(rt::grid &form, long row, const QString &column, const QString &text)
    {
        // Selecting the old text first makes the typing replace it. The text goes through the
        // keyboard, so the cell's own checks and the change tracking see it.
        form.set_focus_at(row, column);
        press("Ctrl+A");
        type(text);
    }
    static void save_and_leave(w_plkj_fpmx &editor)
    {
        // Just one question is queued: after a save that passed, leaving asks nothing more.
        expect_question("是否保存数据？", yes);
        click(editor.cb_save);
        click(editor.cb_back);
    }

    /// The number of the disk's nth invoice.
    QString number(int nth) const { return QString("%1").arg(main.text(1, "jdhm").value_or("").toInt() + nth - 1, 8, 10, QChar('0')); }
    // Counts the successful issues of the whole test from 1. If the first number were 00001000,
    // issued(3) would be "开具成功 00001002".
    std::string issued(int nth) const { return "开具成功 " + number(nth).toStdString(); }
    // Printing asks for the paper form of each invoice by its number before it prints.
    void expect_form(int nth) const { expect_message("和发票号码为：" + number(nth) + " 的发票放入打印机中！"); }

    const QDir printed {session.folder() + "/print"};
};

// --- From a file

TEST_F(many_invoices, the_sample_is_issued_printed_and_mended)
{
    w_plkj_plkj &window = open<w_plkj_plkj>("w_plkj_plkj");
    EXPECT_EQ(usable(window), "cb_exit cb_import dw_show");
    import(window, rt::to_gbk(sample_text()));
    EXPECT_EQ(usable(window), "cb_exit cb_import cb_select dw_show");
    click(window.cb_select);

    // Rows 4 and 6 of the sample are at fault, by their tax rate and their taxpayer number. They
    // use up no number, so row 5 gets the fourth.
    const lines first = issue(window, [this](w_plkj_czjg &results) {
        // The third row at 11 percent: 8850 × 0.11 = 973.5, and 8850 + 973.5 = 9823.5.
        EXPECT_EQ(lines_of(results.dw_show, {"xh", "shrmc", "hjje", "se", "jshj"})[2], "3 武汉棠漪食品有限公司 8850 973.5 9823.5");
        const auto x_of = [&results](const QString &column) { return results.dw_show.object(column).where().x; };
        EXPECT_LT(x_of("czjg"), x_of("shrmc"));
        EXPECT_LT(x_of("sbyy"), x_of("shrsbh")) << "what became of it shows without scrolling";
        expect_question("是否打印发票？", yes);
        for (int nth : {1, 2, 3, 4}) expect_form(nth);
        expect_message("发票打印完毕！");
        click(results.cb_print);
    });
    EXPECT_EQ(first, lines({issued(1), issued(2), issued(3), "开具失败 税率错误！", issued(4),
                            "开具失败 收货人纳税人识别号只能是１５－２０位数字或字母！"}));
    EXPECT_EQ(printed.entryList(QDir::Files).size(), 4);
    // The ticks outlast a run, so a second run without unticking would issue the first rows again.
    EXPECT_EQ(lines_of(window.dw_show, {"xzbz"}), lines(6, "1"));

    // With every row ticked this button unticks them all; row 4 alone is then ticked for the next
    // run.
    click(window.cb_select);
    click(window.dw_show, 4, "xzbz");
    edit(window.dw_show, 4, [](w_plkj_fpmx &editor) {
        // An imported record has no number yet, so the editor hides that field. The copies further
        // down show it.
        EXPECT_FALSE(editor.dw_main.object("jdhm").visible());
        editor.dw_main.set_focus_at(1, "slv");
        pick(editor.dw_main, 1);
        save_and_leave(editor);
    });
    edit(window.dw_show, 6, [](w_plkj_fpmx &editor) {
        retype(editor.dw_main, 1, "shrsbh", "370102993003037");
        // Saying yes here saves as cb_save would, so row 6 is mended without pressing that button.
        expect_question("数据已经改动，是否保存？", yes);
        click(editor.cb_back);
    });
    // The total of 9240 includes the tax: 9240 / 1.11 = 8324.32, which leaves 915.68.
    EXPECT_EQ(lines_of(window.dw_show, {"xzbz", "slv", "se"})[3], "1 11 915.68");
    click(window.dw_show, 6, "xzbz");
    EXPECT_EQ(issue(window), lines({issued(5), issued(6)}));

    // Amounts are stored times 10000, so jshj / 100 gives hundredths: 567000 stands for 5670.00.
    // The order is that of issue, with the mended rows 4 and 6 at the end.
    EXPECT_EQ(selected("shrmc || ' ' || shrsbh || ' ' || (jshj / 100) FROM t09fpmx WHERE skm <> '' AND kpr = '王五' ORDER BY jdhm"),
              lines({"天津汀岚家具有限公司 120104993003029 567000", "南京崧澜 R&D 机电有限公司 320102993003045 378000",
                     "武汉棠漪食品有限公司 420102993003061 982350", "石家庄昀芮服装有限公司 130102993003109 264000",
                     "成都筠泽电力设备有限公司 510104993003088 924000", "济南钧岫轴承有限公司 370102993003037 396000"}));
    EXPECT_EQ(selected("xh || xmmc || sfhs FROM t09fpmxqtxm1 WHERE jdhm = '" + number(3) + "' ORDER BY xh"),
              lines({"1运费0", "2装卸费0", "3仓储费0"}));
}

// A batch must read the same whatever its encoding and indentation, and a file that is refused
// must leave the list as it was, though without its ticks.
TEST_F(many_invoices, another_programs_file_gives_the_same_and_a_broken_one_changes_nothing)
{
    w_plkj_plkj &window = open_with_all_ticked(rt::to_gbk(sample_text()));
    QStringList columns;
    for (const rt::column &one : window.dw_show.layout().columns) columns << one.name;
    const lines from_gbk = lines_of(window.dw_show, columns);

    // Declares UTF-8 and puts each text on a line of its own: <slv>11</slv> becomes the tag, a
    // line break, two tabs, 11 and another break. The import has to trim that away to give the
    // same cells.
    const QByteArray indented =
        sample_text().replace("GBK", "UTF-8").replace(QRegularExpression(">([^<\n]+)</"), ">\r\n\t\t\\1\r\n\t</").toUtf8();
    import(window, indented);
    EXPECT_FALSE(window.cb_make.is_enabled());
    click(window.cb_select);
    EXPECT_EQ(lines_of(window.dw_show, columns), from_gbk);

    import(window, indented.left(indented.size() / 2), "文件格式错误！");
    EXPECT_FALSE(window.cb_make.is_enabled()) << "nothing of the batch before goes out in place of the file";
    click(window.cb_select);
    EXPECT_EQ(lines_of(window.dw_show, columns), from_gbk);
    // An empty name stands for a cancelled file dialog. The ticks survive it, so the run that
    // follows needs no new selection; its fifth row gets the fourth number because row 4 fails.
    expect_file("");
    click(window.cb_import);
    EXPECT_EQ(issue(window).at(4), issued(4));

    import(window, "<other/>");
    // Well-formed XML without a record is no error; it just empties the list.
    EXPECT_EQ(window.dw_show.row_count(), 0);
    EXPECT_EQ(usable(window), "cb_exit cb_import dw_show");

    // The program's own database is chosen as the batch. On POSIX systems, closing any descriptor
    // of a file drops the locks that the process holds on it, so the test makes sure that refusing
    // this file cost the database none of its locks.
    expect_file("database/vorn.db");
    expect_message("文件格式错误！", "错误信息");
    click(window.cb_import);
    EXPECT_TRUE(is_locked_for_others("database/vorn.db"));
}

TEST_F(many_invoices, each_row_gets_its_own_reason_and_the_run_goes_on)
{
    // Works on the decoded text and encodes it again, because the patterns are UTF-16 and the
    // records GBK.
    const auto changed = [](const QString &from, const QString &to) {
        return rt::to_gbk(rt::from_gbk(sound_records(1)).replace(from, to));
    };
    // Leaves two invoices on the disk, so the last rows find none.
    device::disk_file(disk).tables().execute("UPDATE section SET count = 2");
    office.set(disk, {{"rates", "11,0"}});
    // Rows 1 to 6 each break one rule: no fees, mixed tax marks, too high an amount, an empty and
    // a negative fee, a rate with a percent sign. For row 3, (222000 + 270) / 1.11 = 200243.24,
    // above the limit of 100000. Rows 7 to 12 are sound.
    w_plkj_plkj &window = open_with_all_ticked("<fpmx_row></fpmx_row>" + changed("270.00</sjje><sfhs>1", "270.00</sjje><sfhs>0")
                                               + changed("5400.00", "222000") + changed("270.00", "") + changed("270.00", "-270.00")
                                               + changed("<slv>11", "<slv>11%") + sound_records(6));
    // clang-format off
    const lines refused {"开具失败 项目清单列表最少为 1 条！", "开具失败 是否含税错误！",
                         "开具失败 当前开具的发票金额 200,243.24 大于单张发票开票金额限额 100,000.00 ！", "开具失败 费用项目金额错误！",
                         "开具失败 费用项目金额错误！", "开具失败 税率错误！"};
    // clang-format on
    switchboard::answer("MakeoutInvo", {.result = -3});
    // The prepared answer -3 is used up by row 7, the first to get as far as MakeoutInvo. It costs
    // no number, so rows 8 and 9 get the first two and rows 10 to 12 find the disk empty.
    const lines results = issue(window);
    ASSERT_EQ(results.size(), 12u);
    EXPECT_EQ(lines(results.begin(), results.begin() + 6), refused);
    EXPECT_EQ(lines(results.begin() + 6, results.begin() + 9), lines({"开具失败 开具发票时，参数错误！", issued(1), issued(2)}));
    EXPECT_EQ(lines(results.begin() + 9, results.end()), lines(3, "开具失败 没有可以使用的发票，请购买发票！"));
    // Two issued invoices with two fees each; the failed rows leave none behind.
    EXPECT_EQ(selected("count(*) FROM t09fpmxqtxm1"), lines {"4"});

    edit(window.dw_show, 5, [](w_plkj_fpmx &editor) {
        // The negative fee was imported as it stood, and the total follows it: 5400 - 270 = 5130.
        // It is refused by a save or a run, not by the import.
        EXPECT_EQ(lines_of(editor.dw_qtxm1, {"sjje"}), lines({"5400", "-270"}));
        EXPECT_EQ(editor.dw_main.text(1, "jshj"), "5130");
        retype(editor.dw_main, 1, "ccdw", "5吨");
        expect_message("费用项目金额错误！");
        click(editor.cb_save);
        expect_question("数据已经改动，是否保存？", no);
        click(editor.cb_back);
    });
    edit(window.dw_show, 6, [](w_plkj_fpmx &editor) {
        editor.dw_main.set_focus_at(1, "slv");
        pick(editor.dw_main, 1);
        save_and_leave(editor);
    });
    EXPECT_EQ(lines_of(window.dw_show, {"slv", "jshj"})[5], "11 5670");
}

TEST_F(many_invoices, a_run_goes_by_the_rates_that_the_disk_has_by_now)
{
    // Both rows were imported while the disk still had its former rates; the second differs only
    // in its rate of 9.
    w_plkj_plkj &window = open_with_all_ticked(sound_records(1) + sound_records(1).replace("<slv>11", "<slv>9"));
    office.set(disk, {{"rates", "9,6"}});
    EXPECT_EQ(issue(window), lines({"开具失败 税率错误！", issued(1)}));
    // The tax is rounded for each fee: 5400 at 9 percent included holds 445.87 and 270 holds
    // 22.29, together 468.16. Taken from the total of 5670 it would be 468.17.
    EXPECT_EQ(selected("slv || ' ' || se FROM t09fpmx"), lines {"90000 4681600"});

    edit(window.dw_show, 1, [this](w_plkj_fpmx &editor) {
        // The rates change while the editor is open. The refused save brings the new list, so the
        // first choice is then 3 and the second save passes.
        office.set(disk, {{"rates", "3"}});
        retype(editor.dw_main, 1, "ccdw", "5吨");
        expect_message("税率错误！");
        click(editor.cb_save);
        pick(editor.dw_main, 1);
        save_and_leave(editor);
    });
    // Row 1 now has the rate of 3 that the disk knows; row 2 still has 9, which has gone.
    EXPECT_EQ(issue(window), lines({issued(2), "开具失败 税率错误！"}));
}

TEST_F(many_invoices, a_disk_that_is_gone_brings_no_box_for_each_row)
{
    w_plkj_plkj &window = open_with_all_ticked(sound_records(3));
    // Only the first question for the status fails. That costs one row, and the run goes on with
    // the others.
    switchboard::answer("GetInvoStatus", {.result = -3});
    const lines unanswered = issue(window);
    EXPECT_TRUE(unanswered.at(0).ends_with("参数错误！")) << unanswered[0];
    EXPECT_EQ(unanswered[2], issued(2));

    // Gives the run's results; the result window tells once that it cannot print.
    const auto issue_without_disk = [&window](const QStringList &boxes) {
        lines results;
        expect_issue_question(window.dw_show);
        // Every box that may come up is listed in its order, so a box for each row would show as
        // an unexpected one.
        for (const QString &box : boxes) expect_message(box);
        expect_window<w_plkj_czjg>("w_plkj_plkj_czjg", [&](w_plkj_czjg &shown) {
            results = lines_of(shown.dw_show, {"czjg", "sbyy"});
            EXPECT_FALSE(shown.cb_print.is_enabled());
            click(shown.cb_back);
        });
        click(window.cb_make);
        return results;
    };
    office.unplug("770000000001");
    EXPECT_FALSE(nvo_skpcmd().of_public_getcurstatus(transfer_disk, true, false));
    switchboard::answer("QueryInvoSection", {.result = -3});
    // Two numbers were used before. The prepared failure hits one of the first two rows, so the
    // third row gets the fourth number.
    EXPECT_EQ(issue(window)[2], issued(4)) << "only the transfer disk is gone";

    // With the disk itself gone, a single box is told and all three rows carry the same reason.
    office.unplug(disk);
    const lines pulled = issue_without_disk({"无法连接税控盘！"});
    EXPECT_EQ(pulled, lines(3, pulled.at(0)));
    EXPECT_TRUE(pulled[0].starts_with("开具失败 ") && pulled[0].ends_with("通讯错误！")) << pulled[0];

    // A foreign disk in its place is noticed as exchanged, but the rows end up with the same
    // outcome as without a disk.
    office.plug(office.create({.taxpayer = "110108999999999", .name = "别家"}).tax_control);
    EXPECT_EQ(issue_without_disk({"被更换过", "被更换过", "无法连接税控盘！"}), pulled);
}

TEST_F(many_invoices, a_run_that_ends_early_shows_its_first_failures)
{
    // True only if the whole height of the cell lies within the list; a row cut off at the edge
    // does not count.
    const auto in_sight = [](const rt::grid &list, long row) {
        const rt::place view = list.where(), cell = list.cell_place(row, "czjg");
        return cell.y >= view.y && cell.y + cell.height <= view.y + view.height;
    };
    w_plkj_plkj &window = open_with_all_ticked(sound_records(40));
    // Twenty of the forty rows can be issued, so row 21 is the first failure. The list has to
    // scroll there while row 20, the last success, stays in view.
    device::disk_file(disk).tables().execute("UPDATE section SET count = 20");
    const lines results = issue(window, [&](w_plkj_czjg &shown) {
        EXPECT_FALSE(in_sight(shown.dw_show, 1));
        for (const long row : {20, 21, 25}) EXPECT_TRUE(in_sight(shown.dw_show, row)) << row;
    });
    EXPECT_EQ(results[19], issued(20));

    click(window.cb_select);
    // The click before unticked every row. With the disk used up, the first row of this run
    // already fails, so the list must stay at its top.
    for (long row = 1; row <= 3; ++row) click(window.dw_show, row, "xzbz");
    issue(window, [&](w_plkj_czjg &shown) { EXPECT_TRUE(in_sight(shown.dw_show, 1)); });
}

TEST_F(many_invoices, the_run_ends_at_an_invoice_that_the_database_lost)
{
    // Refuses the second invoice when its skm is written, and RAISE(ROLLBACK) ends the whole
    // transaction. At that point the disk has already issued the number, which is what the message
    // in `loss` says.
    change("CREATE TRIGGER full BEFORE UPDATE OF skm ON t09fpmx WHEN new.jdhm = '" + number(2)
           + "' BEGIN SELECT RAISE(ROLLBACK, 'disk full'); END");
    const QString loss = "税控盘已开具此张发票，但数据保存到数据库过程中失败！请用“恢复明细数据”恢复！";
    const auto print = [this](w_plkj_czjg &shown) {
        // Rows that were never tried still appear in the results with their customer.
        EXPECT_EQ(shown.dw_show.text(4, "shrmc"), "天津汀岚家具有限公司");
        // This failure is for the printing: the first invoice gets no answer and is not printed.
        // The second one, which the database lost, can still be printed from the window.
        switchboard::answer("GetInvoStatus", {.result = -3});
        expect_question("是否打印发票？", yes);
        expect_form(2);
        expect_message("1 张发票打印成功，1 张发票打印失败！");
        click(shown.cb_print);
    };
    const lines results = issue(open_with_all_ticked(sound_records(4)), print, loss);
    EXPECT_EQ(results, lines({issued(1), issued(2) + " " + loss.toStdString(), not_saved, not_saved}));
}

TEST_F(many_invoices, the_run_ends_at_a_database_that_stays_locked)
{
    w_plkj_plkj &window = open_with_all_ticked(sound_records(3));
    // Connects again with a wait of 50 milliseconds, so that the lock held by `other` is reported
    // soon.
    ASSERT_TRUE(sqlca.connect({.file = "database/vorn.db", .busy_ms = 50}));
    rt::transaction other;
    ASSERT_TRUE(other.connect({.file = "database/vorn.db"}) && other.begin());
    switchboard::record(true);
    EXPECT_EQ(issue(window), lines(3, not_saved));
    // The first row asked for the status and failed to save; the run ended there and gave the
    // other rows the same reason. As the disk was left alone, the run after the rollback starts at
    // the first number.
    EXPECT_EQ(switchboard::calls().filter("GetInvoStatus").size(), 1) << "the others were not tried";
    EXPECT_TRUE(other.rollback());
    EXPECT_EQ(issue(window), lines({issued(1), issued(2), issued(3)}));
}

TEST_F(many_invoices, a_killed_run_leaves_only_whole_invoices_that_the_disk_has)
{
    const auto connect = [this] { return sqlca.connect({.file = "database/vorn.db"}) && database.of_database_create(gstr_datastore); };
    const auto on_disk = [this] {
        int count = 0;
        device::disk_file(disk).tables().select("SELECT count(*) FROM invoice").fetch(count);
        return count;
    };
    invoice_batch batch;
    ASSERT_TRUE(read_batch_file(sound_records(1), batch));
    // Closed because the work that gets killed opens a connection of its own; the test connects
    // again when the kills are over.
    database.of_database_close(gstr_datastore, false);

    const auto issue_on_and_on = [&] {
        connect();
        log_in();
        // Issues until one fails. The kill is expected to come first, and reaching the `return`
        // means that it did not.
        for (batch_run run(batch, rules_of_import()); run.issue({"1", "1"}).issued;) {
        }
        return false;
    };
    // The kills strike after 150, 157, 164, 171 and 178 writes, so that they hit different steps
    // of an issue.
    constexpr int kills = 5, writes_of_two_invoices = 150;
    for (int i = 0; i < kills; ++i) EXPECT_TRUE(is_killed_after_writes(writes_of_two_invoices + 7 * i, issue_on_and_on));

    ASSERT_TRUE(connect());
    const lines stored = selected("jdhm FROM t09fpmx ORDER BY jdhm");
    ASSERT_GE(stored.size(), kills);
    // The disk may be ahead of the database, but not the other way round. Comparing as text works
    // because all numbers have eight digits with leading zeros.
    EXPECT_LE(stored.back(), number(on_disk()).toStdString());
    // No invoice may lack its skm, and each must have both fees of the sample's record; anything
    // else would be a half-written one.
    EXPECT_EQ(selected("jdhm FROM t09fpmx WHERE skm <> '' ORDER BY jdhm"), stored);
    EXPECT_EQ(selected("jdhm FROM t09fpmxqtxm1 GROUP BY jdhm HAVING count(*) = 2 ORDER BY jdhm"), stored);
}

TEST_F(many_invoices, without_tax_rates_only_the_way_out_is_left_and_after_the_deadline_nothing_opens)
{
    for (const char *name : {"w_plkj_plkj", "w_plkj_fzkj"}) {
        QString monitoring;
        // Keeps a genuine reply for the window's first reading, so that the prepared failure hits
        // the second one.
        ASSERT_TRUE(nvo_skpcmd().of_public_readmanagedata(tax_control_disk, true, "01", monitoring, true, info));
        switchboard::answer("ReadManageData", {.reply = monitoring.toLatin1()});
        switchboard::answer("ReadManageData", {.result = -3});
        expect_message("参数错误！");
        rt::window &window = open<rt::window>(name);
        EXPECT_EQ(usable(window), "cb_exit");
        window.close_window();
    }
    // The fixture's clock stands at 2013-05-20, so the last day itself already counts as past.
    office.set(disk, {{"deadline", "20130520"}});
    for (const char *name : {"w_plkj_plkj", "w_plkj_fzkj"}) {
        expect_message("当前日期已经超过开票终止日期");
        rt::open_sheet(name);
        // The window closes by itself while it opens, so pending events are handled before it is
        // looked for.
        settle();
        EXPECT_FALSE(rt::find_window(name));
    }
}

// --- The editor

TEST_F(many_invoices, the_editor_changes_the_batch_only_by_a_save_that_passes)
{
    w_plkj_plkj &window = open_with_all_ticked(sound_records(2));
    const auto totals = [&window] { return lines_of(window.dw_show, {"jshj"}); };
    edit(window.dw_show, 1, [](w_plkj_fpmx &editor) {
        EXPECT_TRUE(editor.cb_back.has_focus());
        editor.dw_main.set_focus_at(1, "shrmc");
        // Enough tabs to pass through the fields and come round again; focus alone must not count
        // as an edit.
        for (int cell = 0; cell < 20; ++cell) press(rt::key_tab);
        EXPECT_FALSE(editor.cb_save.is_enabled()) << "looking changes nothing";

        // Saying yes on leaving starts a save, which the limit refuses: 222270 / 1.11 = 200243.24.
        // The editor then stays open with the focus on the fees.
        retype(editor.dw_qtxm1, 1, "sjje", "222000");
        expect_question("数据已经改动，是否保存？", yes);
        expect_message("当前开具的发票合计金额 200,243.24 大于单张发票开票金额限额", "提示信息");
        click(editor.cb_back);
        EXPECT_TRUE(editor.dw_qtxm1.has_focus());

        retype(editor.dw_qtxm1, 1, "sjje", "12,34");
        // Empties the list of messages told so far, so that the count of 2 below covers one round:
        // the question and the refusal.
        messages();
        // The button, its shortcut and the close key must all meet the unusable amount in the same
        // way. It stays in the cell as typed, for the operator to correct.
        for (const std::function<void()> &leave : std::initializer_list<std::function<void()>> {
                 [&] { queue_click(editor.cb_back); }, [] { press("Alt+B"); }, [] { press_close_key(); }}) {
            expect_question("数据已经改动，是否保存？", yes);
            expect_message("“12,34”不能作为金额！");
            leave();
            settle();
            EXPECT_EQ(messages().size(), 2);
            EXPECT_TRUE(editor.dw_qtxm1.has_focus());
            EXPECT_EQ(editor.dw_qtxm1.edited_text(), "12,34");
        }

        retype(editor.dw_qtxm1, 1, "sjje", "1");
        // Refusing a save keeps the edit open, while refusing on the way out drops it. The totals
        // below therefore still show 5670 twice.
        expect_question("是否保存数据？", no);
        click(editor.cb_save);
        EXPECT_TRUE(editor.dw_qtxm1.has_focus()) << "to go on with the amount";
        expect_question("数据已经改动，是否保存？", no);
        click(editor.cb_back);
    });
    EXPECT_EQ(totals(), lines(2, "5670"));

    // The first fee of 5400 goes and 270 is left; a new fee of 30 makes 300.
    edit(window.dw_show, 1, [](w_plkj_fpmx &editor) {
        expect_question("是否删除所选记录？", yes);
        click(editor.cb_del);
        expect_question("是否保存数据？", yes);
        click(editor.cb_save);
        EXPECT_FALSE(editor.cb_save.is_enabled());
        click(editor.cb_add);
        EXPECT_TRUE(editor.cb_save.is_enabled());
        // Typed without setting the focus: cb_add has put it on the new fee's name.
        type("过路费");
        retype(editor.dw_qtxm1, 2, "sjje", "30");
        save_and_leave(editor);
    });
    EXPECT_EQ(totals(), lines({"300", "5670"}));
    // Saving in the editor changes the batch in memory; rows reach the table by a run.
    EXPECT_EQ(selected("count(*) FROM t09fpmx"), lines {"0"});
    EXPECT_EQ(issue(window), lines({issued(1), issued(2)}));
    // The fees are numbered anew from 1, although the one that had number 1 was deleted.
    EXPECT_EQ(selected("xh || xmmc FROM t09fpmxqtxm1 ORDER BY jdhm, xh"), lines({"1装卸费", "2过路费", "1运费", "2装卸费"}));
}

TEST_F(many_invoices, the_editor_leaves_it_to_the_operator_which_fees_include_tax)
{
    // The second fee is marked as without tax while the first one includes it. The second
    // replacement works on a copy, as QByteArray::replace changes its own object, and shortens the
    // taxpayer number to 14 characters.
    const QByteArray mixed = sound_records(1).replace("270.00</sjje><sfhs>1", "270.00</sjje><sfhs>0");
    w_plkj_plkj &window = open_with_all_ticked(QByteArray(mixed).replace("120104993003029", "12010499300302"));
    edit(window.dw_show, 1, [](w_plkj_fpmx &editor) {
        const rt::decimal gross = editor.dw_main.decimal(1, "jshj").value_or({});
        retype(editor.dw_main, 1, "shrsbh", "120104993003029");
        // The same amount is typed again. The marks of the fees contradict each other, so the save
        // is refused, and the total must not be recalculated on a guess.
        retype(editor.dw_qtxm1, 1, "sjje", "5400");
        expect_message("是否含税错误！");
        click(editor.cb_save);
        EXPECT_EQ(editor.dw_main.decimal(1, "jshj"), gross);

        editor.dw_qtxm1.set_focus_at(2, "sfhs");
        pick(editor.dw_qtxm1, 1);
        EXPECT_EQ(lines_of(editor.dw_qtxm1, {"sfhs"}), lines(2, "1"));
        save_and_leave(editor);
    });
    EXPECT_EQ(issue(window), lines {issued(1)});
    EXPECT_EQ(selected("jshj / 10000 FROM t09fpmx"), lines {"5670"});
}

TEST_F(many_invoices, the_editor_cuts_no_text_that_came_too_long)
{
    // The 15 valid characters and 10 more. Neither passing through the field nor a refused save
    // may shorten the text; ten presses of backspace bring back the valid number.
    const QString too_long = "1201049930030291234567890";
    w_plkj_plkj &window = open_with_all_ticked(sound_records(1).replace("120104993003029", too_long.toLatin1()));
    edit(window.dw_show, 1, [&](w_plkj_fpmx &editor) {
        editor.dw_main.set_focus_at(1, "shrsbh");
        press(rt::key_tab);
        retype(editor.dw_main, 1, "ccdw", "5吨");
        expect_message("收货人纳税人识别号只能是");
        click(editor.cb_save);
        EXPECT_EQ(editor.dw_main.edited_text(), too_long);
        press(rt::key_end);
        for (int surplus = 0; surplus < 10; ++surplus) press(rt::key_back);
        save_and_leave(editor);
    });
    EXPECT_EQ(window.dw_show.text(1, "shrsbh"), "120104993003029");
}

TEST_F(many_invoices, the_editor_locks_without_rates_or_after_the_deadline_and_closes_without_the_disk)
{
    w_plkj_plkj &window = open_with_all_ticked(sound_records(1));
    // Locked means that only the way out can be used, and that leaving asks nothing even if
    // something was typed.
    const auto leave_locked = [](w_plkj_fpmx &editor) {
        EXPECT_EQ(usable(editor), "cb_back");
        click(editor.cb_back);
    };
    switchboard::answer("ReadManageData", {.result = -3});
    expect_message("参数错误！");
    edit(window.dw_show, 1, leave_locked);

    // The deadline is looked at when saving, so the editor opens as usual and locks after the
    // refusal.
    office.set(disk, {{"deadline", "20130520"}});
    edit(window.dw_show, 1, [&](w_plkj_fpmx &editor) {
        retype(editor.dw_main, 1, "ccdw", "5吨");
        expect_message("当前日期已经超过开票终止日期");
        click(editor.cb_save);
        leave_locked(editor);
    });

    // The editor gives up while it opens, so the double click is made directly instead of through
    // edit(), which expects a window to work in.
    office.unplug(disk);
    expect_message("无法连接税控盘！");
    doubleclick(window.dw_show, 1, "compute_xh");
    EXPECT_FALSE(rt::find_window("w_plkj_fpmx"));
    EXPECT_EQ(window.dw_show.text(1, "ccdw"), "20吨");
}

// --- As copies

/// Another operator looks at three invoices of last month, of which the last is voided.
class copied_invoices : public many_invoices
{
protected:
    // Issues three invoices on 20 May 2013, marks the third with fpbz 1 and moves the clock to 3
    // June. The query's start is set to 1 May to take them in; it lists two, as the marked one is
    // left out.
    w_plkj_fzkj &open_with_last_month()
    {
        w_plkj_plkj &imported = open_with_all_ticked(sound_records(3));
        issue(imported);
        imported.close_window();
        change("UPDATE t09fpmx SET fpbz = '1' WHERE jdhm = '" + number(3) + "'");
        set_clock(QDateTime(QDate(2013, 6, 3), QTime(9, 0)));
        gs_yhmc = "赵六";

        w_plkj_fzkj &window = open<w_plkj_fzkj>("w_plkj_fzkj");
        window.dw_query.set(1, "kprq_qs", QDate(2013, 5, 1));
        click(window.cb_query);
        click(window.cb_select);
        return window;
    }
    // The first fee becomes 840, so with the second of 270 the total is 1110.
    static void change_amount(w_plkj_fzkj &window, long row)
    {
        edit(window.dw_show, row, [](w_plkj_fpmx &editor) {
            retype(editor.dw_qtxm1, 1, "sjje", "840");
            save_and_leave(editor);
        });
    }
    static lines stored() { return selected("date(kprq) || ' ' || kpr || ' ' || skr || ' ' || (jshj / 10000) FROM t09fpmx ORDER BY jdhm"); }
};

TEST_F(copied_invoices, get_new_numbers_todays_date_and_the_operators_name)
{
    w_plkj_fzkj &window = open_with_last_month();
    EXPECT_EQ(window.st_result.text(), "2");
    change_amount(window, 2);
    edit(window.dw_show, 2, [](w_plkj_fpmx &editor) {
        EXPECT_TRUE(editor.dw_main.object("jdhm").visible());
        // Opened again, the editor shows the changed total: the edits of a copy are kept in the
        // window until it queries anew.
        EXPECT_EQ(editor.dw_main.decimal(1, "jshj"), 1110);
        click(editor.cb_back);
    });

    const lines results = issue(window, [this](w_plkj_czjg &shown) {
        EXPECT_EQ(shown.dw_show.text(2, "fphm_old"), number(2));
        expect_question("是否打印发票？", yes);
        for (int nth : {4, 5}) expect_form(nth);
        expect_message("发票打印完毕！");
        click(shown.cb_print);
    });
    EXPECT_EQ(results, lines({issued(4), issued(5)}));
    const std::string original = "2013-05-20 王五 林晓芸 5670";
    // The three originals keep their date, operator and amount. The copies take the new day and
    // the present operator in kpr, while skr is carried over.
    EXPECT_EQ(stored(), lines({original, original, original, "2013-06-03 赵六 林晓芸 5670", "2013-06-03 赵六 林晓芸 1110"}));
    EXPECT_EQ(selected("sjje / 10000 FROM t09fpmxqtxm1 WHERE xh = 1 ORDER BY jdhm"), lines({"5400", "5400", "5400", "5400", "840"}));
    EXPECT_EQ(selected("count(DISTINCT skm) FROM t09fpmx"), lines {"5"});
}

TEST_F(copied_invoices, mended_for_another_customer_keep_no_number_of_the_first)
{
    w_plkj_fzkj &window = open_with_last_month();
    edit(window.dw_show, 1, [](w_plkj_fpmx &editor) {
        const rt::store &main = editor.dw_main;
        for (const QString party : {"shr", "fhr"}) {
            // Typing a name that the invoice already has for another party fills in that party's
            // number once the field is left.
            retype(editor.dw_main, 1, "spfmc", main.text(1, party + "mc"));
            press(rt::key_tab);
            EXPECT_EQ(QString(main.text(1, "spfsbh")), QString(main.text(1, party + "sbh")));
        }
        // A name that is not known empties the number, so the first customer's number can't go out
        // under the new name; the save is refused until one is entered.
        retype(editor.dw_main, 1, "shrmc", "新客户");
        expect_message("收货人纳税人识别号只能是");
        click(editor.cb_save);
        EXPECT_EQ(main.text(1, "shrsbh"), "");
        expect_question("数据已经改动，是否保存？", no);
        click(editor.cb_back);
    });
}

TEST_F(copied_invoices, a_query_drops_the_edits_and_an_unread_invoice_is_told_from_a_missing_one)
{
    w_plkj_fzkj &window = open_with_last_month();
    change_amount(window, 2);
    // The second query discards the change to 1110, so the copy goes out with 5670.
    click(window.cb_query);
    click(window.cb_select);
    // Deleted after it was listed, so the run finds nothing to copy and tells this row's reason,
    // then goes on. Without the table of fees the reading itself fails, which is told in other
    // words and also stops the editor from opening.
    change("DELETE FROM t09fpmx WHERE jdhm = '" + number(1) + "'");
    EXPECT_EQ(issue(window), lines({"开具失败 数据内容有问题！", issued(4)}));
    EXPECT_EQ(stored().back(), "2013-06-03 赵六 林晓芸 5670");

    change("DROP TABLE t09fpmxqtxm1");
    EXPECT_EQ(issue(window), lines(2, "开具失败 读取数据失败！"));
    expect_message("读取数据失败！", "错误信息");
    doubleclick(window.dw_show, 2, "compute_xh");
    EXPECT_FALSE(rt::find_window("w_plkj_fpmx"));
}

} // namespace
