/*
 * Prints lists, forms and test pages and then looks at what has reached the spooler: the number of
 * jobs, their options and the place of the words on the paper. The settings come in through the
 * program's own windows and dialogs, whose answers are announced before the call that opens them.
 * One spooler serves the whole suite, so a test has to collect its jobs and undo what it changes
 * there, or the next test would meet the remains.
 */
#include "tests/freight/local_database.h"
#include "tests/freight/printed_page.h"
#include "tests/freight/running_spooler.h"

#include "ftcommon/print/nvo_printer.h"
#include "fthelp/w_printsetup.h"

using namespace rt::testing;

namespace {

// The constructor makes the laser the default printer again before each test, so a test may switch
// to another printer without switching back.
class spooler : public local_database
{
protected:
    static void SetUpTestSuite() { running = std::make_unique<running_spooler>(); }
    static void TearDownTestSuite() { running.reset(); }
    spooler() { use(running_spooler::laser); }

    static void use(const QString &printer) { EXPECT_TRUE(rt::set_default_printer(printer)) << qPrintable(printer); }

    /// Prints and gives what the spooler has got.
    static running_spooler::job print(const rt::store &rows)
    {
        EXPECT_EQ(rt::print(rows), 1);
        const std::vector<running_spooler::job> jobs = running->new_jobs();
        EXPECT_EQ(jobs.size(), 1);
        // A failed expectation does not end the function, and back() on an empty vector would be
        // undefined. An empty job lets the caller go on and fail in its own checks.
        return jobs.empty() ? running_spooler::job() : jobs.back();
    }

    // Gives each row two texts that can be found again on paper: number1, number2 and so on, and
    // 115284.5, which is printed as 115,284.50.
    struct list : rt::store
    {
        explicit list(int rows) : store("d_fpcx_fhxx_dyyl")
        {
            // Rows count from 1. The second set relies on insert_row having appended the row, so
            // that its number equals the counter.
            for (int row = 1; row <= rows; ++row) {
                set(insert_row(), "jdhm", QString("number%1").arg(row));
                set(row, "hjje", 115284.5);
            }
        }
    };

    static inline std::unique_ptr<running_spooler> running;
};

TEST_F(spooler, tells_whether_it_has_taken_the_page)
{
    const struct
    {
        const char *printer, *said;
        std::size_t jobs;
    } cases[] = {{running_spooler::laser, "发票测试打印成功！", 1},
                 {running_spooler::closed, "发票测试打印失败！", 0},
                 {running_spooler::others, "发票测试打印失败！", 0}};
    for (const auto &[printer, said, jobs] : cases) {
        if (!rt::printer_names().contains(printer)) continue; // an ordinary user does not even see the queue of others
        use(printer);
        // The handler must be in place before open_response, because it works the window while
        // that call is running. The capture copies the pointer out of the structured binding.
        expect_window<w_printsetup>("w_printsetup", [said = said](w_printsetup &window) {
            expect_question("是否打印测试？", rt::answer::yes);
            expect_message(said);
            click(window.cb_print);
            click(window.cb_cancel);
        });
        rt::open_response("w_printsetup");
        // Fetching the jobs also uses them up, so the next case starts counting at zero.
        EXPECT_EQ(running->new_jobs().size(), jobs) << printer;
    }
}

TEST_F(spooler, gets_nothing_in_place_of_a_printer_that_is_gone_until_another_is_chosen)
{
    use(running_spooler::spare);
    running->remove(running_spooler::spare);
    // No other printer moves up by itself: the default stays empty and printing gives -1 until the
    // dialog names one.
    EXPECT_EQ(rt::default_printer(), "");
    EXPECT_EQ(rt::print(list(1)), -1);
    expect_window<w_printsetup>("w_printsetup", [](w_printsetup &window) {
        expect_question("是否打印测试？", rt::answer::yes);
        expect_message("所选的打印机已经不存在");
        click(window.cb_print);
        EXPECT_TRUE(running->new_jobs().empty());

        // The window stays open meanwhile, so the same button that has just failed must work with
        // the new choice.
        expect_dialog("打印机设置", {{"打印机：", running_spooler::laser}});
        click(window.cb_setup);
        expect_question("是否打印测试？", rt::answer::yes);
        expect_message("发票测试打印成功！");
        click(window.cb_print);
        click(window.cb_cancel);
    });
    rt::open_response("w_printsetup");
    EXPECT_EQ(running->new_jobs().size(), 1);
}

TEST_F(spooler, gets_nothing_when_the_page_cannot_be_written)
{
    const QByteArray before = qgetenv("TMPDIR");
    qputenv("TMPDIR", "/proc"); // takes no file
    EXPECT_EQ(rt::print(list(1)), -1);
    // The environment belongs to the whole process, so the folder is put back before later tests
    // print.
    qputenv("TMPDIR", before);
    EXPECT_TRUE(running->new_jobs().empty());
}

TEST_F(spooler, gets_lists_that_keep_off_the_edges_that_the_printer_leaves_blank)
{
    list rows(100);
    rt::page_setting page = rows.layout().page;
    page.left = page.top = page.right = page.bottom = 10;
    // The rectangles are left, top, width and height in points. Upright A4 leaves 18 blank at the
    // sides and 36 at top and bottom, so words may lie from 18 to 577 across and from 36 to 806
    // down. In landscape the blank edges turn with the sheet.
    const struct
    {
        int paper;
        bool landscape;
        QRectF printable;
    } cases[] = {{9, false, {18, 36, 595 - 36, 842 - 72}},
                 {9, true, {36, 18, 842 - 72, 595 - 36}},
                 {11, false, {18, 36, 420 - 36, 595 - 72}}}; // too narrow for the list in its own size
    for (const auto &[paper, landscape, printable] : cases) {
        page.paper = paper;
        page.landscape = landscape;
        rows.set_page(page);
        int printed = 0;
        for (const printed_word &word : words_of(print(rows).document)) {
            EXPECT_TRUE(printable.contains(word.at)) << qPrintable(word.text) << paper << landscape;
            printed += word.text.contains("number") || word.text == "115,284.50";
        }
        // 100 rows with two known words make 200. An amount that was cut off would not match and
        // would be missing here.
        EXPECT_EQ(printed, 200) << paper << landscape;
    }
}

TEST_F(spooler, gets_forms_that_count_from_the_edge_of_their_own_paper)
{
    rt::definition form;
    form.columns = {rt::text_column("jdhm", 20)};
    form.detail = {200, {rt::field("jdhm", {0, 0, 677, 68})}};
    rt::store invoice(form);
    invoice.set(invoice.insert_row(), "jdhm", "00000001");
    // The paper number 256 means a size of one's own, which the spooler must get as 241x140mm.
    invoice.set_page({.paper = 256, .width_mm = 241, .height_mm = 140, .left = 10, .top = 10});
    const running_spooler::job job = print(invoice);
    EXPECT_EQ(job.options["media"], "Custom.241x140mm");
    const printed_page words = words_of(job.document);
    ASSERT_EQ(words.size(), 1);
    // A list would begin at 18 and 36 points at the earliest. The form's field at 0, 0 stays
    // closer to the edge than that, so the printer's blank edges do not push it inwards.
    EXPECT_LT(words[0].at.top(), 10);
    EXPECT_LT(words[0].at.left(), 10);
}

TEST_F(spooler, gets_what_was_chosen_in_the_dialog_from_then_on)
{
    use(running_spooler::closed);
    expect_dialog("打印机设置",
                  {{"打印机：", "laser"}, {"纸张：", "A5"}, {"方向：", "横向"}, {"纸盒：", "Lower tray"}, {"分辨率：", "600 dpi"}});
    EXPECT_TRUE(rt::printer_setup());
    // The message describes the settings before the choice, hence still the closed printer.
    EXPECT_TRUE(messages().first().startsWith("打印机：closed"));

    // The second round shows that neither printing nor changing the printer uses up the choice.
    for (int again = 0; again < 2; ++again) {
        use(running_spooler::closed); // each printer has settings of its own
        use(running_spooler::laser);
        const running_spooler::job job = print(list(1));
        EXPECT_EQ(job.options["media"], "A5");
        EXPECT_EQ(job.options["InputSlot"], "Lower");
        EXPECT_FALSE(job.options.contains("Resolution")) << "that is the printer's standard";
    }
    expect_question("打印机设置", rt::answer::no);
    EXPECT_FALSE(rt::printer_setup());
    // Answering no keeps the choice. Width and height remain those of the upright sheet although
    // the direction is landscape.
    EXPECT_EQ(messages().join(""), "打印机：laser 纸张：A5 宽度：148.0 毫米 高度：210.0 毫米 方向：横向 纸盒：Lower tray 分辨率：600 dpi");
}

TEST_F(spooler, keeps_what_the_service_lets_choose_for_all_programs_of_the_user)
{
    // Sevens make it visible that a cancelled dialog leaves the arguments alone.
    long left = 7, right = 7, top = 7, bottom = 7;
    expect_question("页面设置", rt::answer::no);
    EXPECT_EQ(nvo_printer::of_pagesetup(left, right, top, bottom), -1);
    EXPECT_EQ(left, 7);
    expect_dialog("页面设置", {{"纸张：", "A5"}, {"分辨率：", "300 dpi"}, {"左边界：", "12.5"}});
    EXPECT_EQ(nvo_printer::of_pagesetup(left, right, top, bottom), 1);
    // The margin comes back a hundredfold: 12.5 becomes 1250.
    EXPECT_EQ(left, 1250);
    const QByteArray stored = running->users_options();
    EXPECT_TRUE(stored.contains("Default laser") && stored.contains("PageSize=A5") && stored.contains("Resolution=300dpi"))
        << stored.data();

    const running_spooler::job job = print(list(1));
    EXPECT_EQ(job.options["media"] + job.options["Resolution"], "A5300dpi");

    expect_dialog("打印机设置", {{"分辨率：", "600 dpi"}});
    EXPECT_EQ(nvo_printer::of_printsetup(), 1);
    EXPECT_TRUE(running->users_options().contains("Resolution=600dpi"));
    EXPECT_EQ(nvo_printer::of_setpapersize("laser", nvo_printer::dmpaper_a3, 0, 0), -1);
    EXPECT_EQ(nvo_printer::of_setpapersize("laser", nvo_printer::dmpaper_a4, 0, 0), 1);
    EXPECT_EQ(nvo_printer::of_getdrivername("laser") + nvo_printer::of_getportname("laser"), "Laserfile:/dev/null");
    EXPECT_EQ(nvo_printer::of_getstatus("laser"), nvo_printer::printer_status_paused);

    // When the options cannot be stored, both calls give -1, and the margin stays 1250 instead of
    // becoming 2000.
    running->let_store_options(false);
    expect_dialog("打印机设置", {{"分辨率：", "300 dpi"}});
    EXPECT_EQ(nvo_printer::of_printsetup(), -1);
    expect_dialog("页面设置", {{"左边界：", "20"}});
    EXPECT_EQ(nvo_printer::of_pagesetup(left, right, top, bottom), -1);
    EXPECT_EQ(left, 1250);
    // The spooler outlives this test, so storing is allowed again.
    running->let_store_options(true);
}

} // namespace
