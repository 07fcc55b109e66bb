/*
 * Saves a list of invoices as an Excel file and reads the file back to compare its lines, merged
 * cells, kinds and looks. Most tests share a fixture with three odd invoices. They announce the
 * file name, questions and messages first and then call of_saveexcel, of_saveas_excel or
 * of_saveto_excel. Failing saves go through one helper, which also checks that the old file is
 * untouched. The last tests take the packed conditions and the workbook by themselves, without a
 * list.
 */
#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/helpers/work_folder.h"
#include "ftcommon/spreadsheet/packed_conditions.h"
#include "ftcontrols/uo_controls.h"
#include "outside/switchboard/switchboard.h"
#include "outside/workbook/workbook.h"
#include "tests/freight/exported_sheet.h"

#include <QDir>

#include <sys/resource.h>

#include <csignal>

using namespace rt::testing;

namespace {

// The order of the columns differs from that of the layout, and the sheet follows the columns: the
// date is laid out before the number, yet 发票号码 comes first in the file. The row number does not
// reach the sheet, nor does the hidden skm. The hidden flag is still needed for the column 发票标志.
rt::definition invoices()
{
    rt::definition list {.columns = {rt::text_column("jdhm", 20), rt::text_column("skm", 250), rt::datetime_column("kprq"),
                                     rt::text_column("fpbz", 1), rt::text_column("shrmc", 200), rt::text_column("shrsbh", 40),
                                     rt::decimal_column("jshj")}};
    // clang-format off
    rt::lay_out_list(list, {{"序号",         "xh",     183, {}, rt::row_number},
                            {"开票日期",     "kprq",   350, {.format = "yyyy年mm月dd日"}},
                            {"发票号码",     "jdhm",   306},
                            {"密码区",       "skm",    306, {.visible = false}},
                            {"标志",         "fpbz",   306, {.visible = false, .edit = rt::code_edit({{"有效", "0"}})}},
                            {"收货人名称",   "shrmc",  1001},
                            {"收货人识别号", "shrsbh", 603},
                            {"价税合计",     "jshj",   562, {.format = "###,##0.00"}}});
    // clang-format on
    return list;
}

// The sums are fixed or taken from one row instead of being added up. A 1234.5 in the last line
// therefore proves that the value came from this object, since adding the three rows would give a
// far larger number.
rt::definition with_sums(rt::definition list)
{
    list.summary.objects = {rt::computed("jdhm_sum", {}, [](const rt::cell_context &) { return "0003"; }),
                            rt::computed("jshj_sum", {}, [](const rt::cell_context &at) { return at.rows.decimal(at.row, "jshj"); })};
    return list;
}

class spreadsheet : public testing::Test
{
protected:
    spreadsheet() { show(invoices()); }

    // Setting the definition also drops the earlier rows, so a test may call this again and still
    // has three. The rows cover the flags 0, 1 and 2, a date with and without time, empty cells, a
    // text that looks like a formula and very long numbers.
    void show(const rt::definition &layout)
    {
        list.set_definition(layout);
        add({"00520299", "<+>", "2013-05-01", "0", "北方物流", "110101123456789", "1234.5"});
        add({"10520300", "<->", "2013-05-02 08:30:00", "1", "=1+1", "11010119800101001201", "-0.07"});
        add({"10520301", {}, {}, "2", {}, "123", "9999999999999.99"});
    }

    // Fills the columns from the first one on. A shorter list leaves the rest empty, so add({"1"})
    // sets just the invoice number.
    void add(const std::vector<rt::value> &cells)
    {
        const long row = list.insert_row();
        for (int column = 0; const rt::value &cell : cells) list.set(row, ++column, cell);
    }

    exported_sheet exported(const QString &title = {}, const shown_conditions &conditions = {})
    {
        // Without this a second export in the same test would meet its own file, and a failed one
        // could pass by means of the old result.
        rt::remove_file("report/发票.xlsx");
        expect_export("report/发票.xlsx");
        uo_commandbutton::of_saveexcel(list, title, conditions);
        return exported_sheet("report/发票.xlsx");
    }

    /// Over an old file, which must outlast it.
    void expect_failing_export(const std::function<bool()> &save)
    {
        rt::write_file("report/旧.xlsx", "old");
        expect_file("report/旧.xlsx");
        expect_question(rt::path("report/旧.xlsx") + " 已经存在，是否覆盖？", rt::answer::yes);
        expect_message("保存数据失败", "出错信息");
        EXPECT_FALSE(save());
        EXPECT_EQ(rt::read_file("report/旧.xlsx"), QByteArray("old"));
        EXPECT_EQ(rt::files_in("report", "*"), QStringList {"旧.xlsx"});
    }

    // Holds for failed saves too: their work files must be gone from temp. A test that puts
    // something there itself has to remove it before it ends.
    void TearDown() override
    {
        messages();
        EXPECT_TRUE(QDir(rt::path("temp")).isEmpty());
    }

    // Declared before the list, so the session exists when the list is made and is destroyed after
    // it.
    const session running;
    rt::store list;
};

TEST_F(spreadsheet, title_conditions_headings_rows_and_sums_stand_in_order)
{
    show(with_sums(invoices()));
    // The blanks around the title are to go, the condition without a value keeps its line, and the
    // last one tries a character outside the basic plane and a leading equals sign.
    const exported_sheet sheet =
        exported(" 发票查询 ", {{"", "发票代码：", ""}, {"", "起始号码：", "00520299"}, {"", "𠮷名称：", "=A1 𠮷"}});

    // The title, three conditions, the headings, three invoices and the sums make nine lines, so
    // the invoices stand in rows 6 to 8. As the flag is hidden in the list, it is added as a last
    // column with its meaning written out.
    EXPECT_EQ(sheet.lines(), (QStringList {"发票查询", "发票代码：", "起始号码：|00520299", "𠮷名称：|=A1 𠮷",
                                           "发票号码|开票日期|收货人名称|收货人识别号|价税合计|发票标志",
                                           "00520299|2013-05-01|北方物流|110101123456789|1234.5|正数发票",
                                           "10520300|2013-05-02 08:30:00|=1+1|11010119800101001201|-0.07|作废发票",
                                           "10520301|||123|9999999999999.99|负数发票", "0003||||1234.5"}));
    // The title spans six columns. The values of the conditions span from B on, since A holds
    // their names.
    EXPECT_EQ(sheet.merged, (QStringList {"A1:F1", "B2:F2", "B3:F3", "B4:F4"}));
    EXPECT_NEAR(sheet.widths[2], 10 + 5.0 / 7, 0.01);

    // Row 7 is the second invoice, whose =1+1 must stay text and not become a formula. The empty
    // name in row 8 has no kind but keeps its border. The 0003 in row 9 needs the text format to
    // keep its zeros.
    const struct
    {
        int row, column;
        const char *kind, *look;
    } cells[] = {
        // clang-format off
        {1, 1, "text",   "24 bold center border"},
        {4, 1, "text",   "10 italic right border"},
        {4, 2, "text",   "10 italic border"},
        {5, 6, "text",   "11 bold center border"},
        {7, 1, "text",   "11 center border"},
        {7, 2, "date",   "11 center border yyyy-m-d"},
        {7, 3, "text",   "11 center border"},
        {7, 4, "text",   "11 center border"},
        {7, 5, "number", "11 center border 0.00_   "},
        {8, 3, "",       "11 center border"},
        {8, 5, "number", "11 center border 0.00_   "},
        {9, 1, "text",   "11 bold center border @"},
        {9, 5, "number", "11 bold center border"},
        // clang-format on
    };
    for (const auto &[row, column, kind, look] : cells) {
        EXPECT_EQ(sheet.at(row, column).kind, kind) << row << ", " << column;
        EXPECT_EQ(sheet.at(row, column).look, look) << row << ", " << column;
    }
}

TEST_F(spreadsheet, the_rows_go_as_the_operator_has_sorted_and_narrowed_them_and_a_shown_flag_keeps_its_place)
{
    rt::definition layout = invoices();
    layout.find("fpbz")->look.visible = true;
    show(layout);
    // Sorted downwards the flags are 7, 1 and 0, and the filter drops the 1. The unknown 7 is
    // written as it is, while 0 becomes 正数发票.
    list.set(3, "fpbz", "7");
    list.sort("jdhm", rt::direction::descending);
    list.filter([](const rt::row &row) { return row.text("fpbz") != "1"; });

    const exported_sheet sheet = exported("   ");
    EXPECT_EQ(sheet.line(1), "发票号码|开票日期|标志|收货人名称|收货人识别号|价税合计");
    EXPECT_EQ(sheet.texts_under("标志"), (QStringList {"7", "正数发票"}));
    EXPECT_TRUE(sheet.merged.isEmpty());
}

TEST_F(spreadsheet, odd_texts_arrive_whole_in_a_sound_file)
{
    const QStringList names {"a\tb\nc\\n\\", " <r>&\"'</r> ", "<r><t>x</t></r>", "𠮷䶮·€", "2013-05-01", "1e5"};
    list.reset();
    // XML admits none of these three characters. The first arrives as the escape _x0001_, the
    // second as the replacement character and the zero as a blank.
    for (const QString &name : names + QStringList {"a\x01z", "a\uFFFFz", QString("a") + QChar(0) + "z"}) add({{}, {}, {}, {}, name});
    add({{}, {}, "1899-12-31"});

    const exported_sheet sheet = exported();
    EXPECT_EQ(sheet.texts_under("收货人名称"), names + (QStringList {"a_x0001_z", "a\uFFFDz", "a z", ""}));
    // Excel's calendar begins with 1900. The earlier date comes with its time written out, unlike
    // 2013-05-01 in the first test.
    EXPECT_EQ(sheet.texts_under("开票日期").last(), "1899-12-31 00:00:00");
}

TEST_F(spreadsheet, the_title_reaches_to_the_last_column_however_many_there_are)
{
    // Column 26 is Z, 27 is AA and 40 is AN, since 40 - 26 = 14 and N is the 14th letter. A range
    // of one cell is not merged: with one column there is none, and with two the condition has
    // just B2.
    for (const auto &[count, merged] :
         {std::pair(1, ""), {2, "A1:B1"}, {26, "A1:Z1 B2:Z2"}, {27, "A1:AA1 B2:AA2"}, {40, "A1:AN1 B2:AN2"}}) {
        rt::definition wide;
        for (int i = 0; i < count; ++i) {
            wide.columns.push_back(rt::integer_column(QString("c%1").arg(i)));
            wide.detail.objects.push_back(rt::field(wide.columns.back().name, {0, 0, 350, 56}));
        }
        list.set_definition(wide);
        add({7});
        const exported_sheet sheet = exported("标题", {{"", "条件：", "12"}});
        EXPECT_EQ(sheet.merged.join(' '), merged);
        // The value stands in the second cell even when the list has one column.
        EXPECT_EQ(sheet.line(2), "条件：|12");
        EXPECT_EQ(sheet.line(4), "7");
    }
}

// Here the texts are those on the screen: the date in its display format, 有效 for the flag 0, and a
// plain 1 where the code table has no entry. The amounts remain numbers nevertheless.
TEST_F(spreadsheet, cell_by_cell_the_sheet_gets_what_the_list_shows)
{
    rt::definition layout = with_sums(invoices());
    layout.find("fpbz")->look.visible = true;
    show(layout);
    list.delete_row(3);
    expect_file("report/逐格.xlsx");
    expect_question("是否现在查看保存结果？", rt::answer::no);
    EXPECT_TRUE(nvo_common::of_saveas_excel(list, "发票查询"));

    const exported_sheet sheet("report/逐格.xlsx");
    EXPECT_EQ(sheet.lines(), (QStringList {"发票查询", "发票号码|开票日期|标志|收货人名称|收货人识别号|价税合计",
                                           "00520299|2013年05月01日|有效|北方物流|110101123456789|1234.5",
                                           "10520300|2013年05月02日|1|=1+1|11010119800101001201|-0.07", "0003|||||1234.5"}));
    EXPECT_EQ(sheet.merged, QStringList {"A1:F1"});
    EXPECT_EQ(sheet.at(4, 1).look, "11 center border @");
    EXPECT_EQ(sheet.at(4, 1).kind, "text");
    EXPECT_EQ(sheet.at(4, 6).kind, "number");
}

TEST_F(spreadsheet, nothing_is_written_without_consent_or_without_rows)
{
    expect_question("是否保存为Excel文件？", rt::answer::no);
    uo_commandbutton::of_saveexcel(list, "发票查询", {});

    // An empty name stands for a file dialog that was cancelled.
    expect_file("");
    EXPECT_FALSE(nvo_common::of_saveto_excel(list, {}, {}));

    rt::write_file("report/旧.xlsx", "old");
    expect_file("report/旧.xlsx");
    expect_question("已经存在，是否覆盖？", rt::answer::no);
    EXPECT_FALSE(nvo_common::of_saveto_excel(list, {}, {}));
    EXPECT_EQ(rt::read_file("report/旧.xlsx"), QByteArray("old"));

    // No file name is announced here, because the missing rows are reported before one is asked
    // for.
    list.reset();
    expect_message("没有找到符合条件的数据！", "提示信息");
    EXPECT_FALSE(nvo_common::of_saveto_excel(list, {}, {}));
}

TEST_F(spreadsheet, a_save_that_fails_is_told_and_leaves_the_old_file)
{
    const auto save = [this] { return nvo_common::of_saveto_excel(list, {}, {}); };
    expect_file("lost/发票.xlsx");
    expect_message("保存数据失败", "出错信息");
    EXPECT_FALSE(save());

    // A plain file takes the place of the work folder, so the folder cannot be made. It is removed
    // afterwards for the sake of the next cases and of TearDown.
    rt::write_file(own_work_folder("temp/vorn09"), "no folder");
    expect_failing_export(save);
    rt::remove_file(own_work_folder("temp/vorn09"));

    // Lets the two steps of the workbook fail in turn, opening the rows handed over and saving the
    // result.
    for (const char *entry : {"open", "saveas"}) {
        switchboard::answer(entry, {.result = false});
        expect_failing_export(save);
    }

    // Excel allows 32767 characters in a cell.
    add({{}, {}, {}, {}, QString(40000, 'x')}); // more than a cell holds
    expect_failing_export(save);
}

TEST_F(spreadsheet, a_disk_that_fills_up_under_the_unpacked_sheet_is_noticed)
{
    for (int i = 0; i < 500; ++i) add({"1"});
    expect_failing_export([this] {
        rlimit before;
        getrlimit(RLIMIT_FSIZE, &before);
        // The hard limit stays as it was, since an ordinary process could not raise it again.
        const rlimit little {40000, before.rlim_max}; // enough for the rows handed over and for the packed file
        // By default this signal ends the process. Ignored, it turns the overlong write into an
        // ordinary error that the save can notice.
        std::signal(SIGXFSZ, SIG_IGN);
        setrlimit(RLIMIT_FSIZE, &little);
        const bool saved = nvo_common::of_saveto_excel(list, {}, {});
        // The limit holds for every file of the process, so it is lifted before the helper goes
        // on.
        setrlimit(RLIMIT_FSIZE, &before);
        return saved;
    });
}

TEST_F(spreadsheet, the_result_replaces_the_old_file_and_is_shown_on_request)
{
    const auto save_and_view = [this](bool is_shown) {
        expect_file("report/旧.xlsx");
        expect_question("已经存在，是否覆盖？", rt::answer::yes);
        expect_question("是否现在查看保存结果？", rt::answer::yes);
        if (!is_shown) expect_message("连接到EXCEL失败", "出错信息");
        const QByteArray programs = qgetenv("PATH");
        // With the session's folder as the whole path, the viewer is found just when the test has
        // put an xdg-open there. The save succeeds either way, as the file is already in place.
        qputenv("PATH", QFile::encodeName(running.folder()));
        EXPECT_TRUE(nvo_common::of_saveto_excel(list, {}, {}));
        qputenv("PATH", programs);
    };
    rt::write_file("report/旧.xlsx", "old");
    save_and_view(false);
    // The headings and three invoices, with neither title nor sums.
    EXPECT_EQ(exported_sheet("report/旧.xlsx").row_count(), 4);

    rt::write_file("xdg-open", "#!/bin/sh\nexit 0\n");
    QFile::setPermissions(rt::path("xdg-open"), QFile::ReadOwner | QFile::ExeOwner);
    save_and_view(true);
}

TEST(packed_conditions, the_last_comes_first_and_lengths_count_bytes)
{
    // A length takes four places, filled up with blanks, and is followed by its text. The name D
    // thus becomes "1   D" and its empty value "0   ". 发票 counts as 4 because each character takes
    // two bytes.
    EXPECT_EQ(pack_conditions({{"", "发票", "12"}, {"", "D", ""}}), "1   D0   4   发票2   12");
    // Four places end at 9999 bytes, so 6000 characters of two bytes are cut to 4999, which is
    // 9998 bytes.
    EXPECT_EQ(unpack_conditions(pack_conditions({{"", "长", QString(6000, u'长')}})).at(0).text, QString(4999, u'长'));
    EXPECT_TRUE(unpack_conditions("1  A").empty());
}

TEST(workbook, a_typed_text_becomes_what_its_format_admits)
{
    using enum workbook::format;
    // A general cell takes up to 11 digits as a number and leaves 12 as text, as it does with
    // leading zeros or a trailing point, which a number would lose. The amount format accepts the
    // 12 digits. A day that does not exist stays text.
    const struct
    {
        workbook::format format;
        const char *typed, *read, *kind;
    } cases[] = {
        // clang-format off
        {general, "12.50",               "12.5",         "number"},
        {general, "12345678901",         "12345678901",  "number"},
        {general, "123456789012",        "123456789012", "text"},
        {general, "012",                 "012",          "text"},
        {general, "1.",                  "1.",           "text"},
        {general, "2013-05-01",          "2013-05-01",   "text"},
        {amount,  "123456789000.00",     "123456789000", "number"},
        {text,    "12.50",               "12.50",        "text"},
        {date,    "2013-05-01 00:00:00", "2013-05-01",   "date"},
        {date,    "2013-02-30",          "2013-02-30",   "text"},
        // clang-format on
    };
    const session running;
    workbook book;
    for (int row = 0; const auto &one : cases) {
        // The look has to come first, because set_value reads the text according to the format of
        // the cell.
        book.set_look(++row, 1, {.numberformat = one.format});
        book.set_value(row, 1, one.typed);
        EXPECT_EQ(book.value(row, 1), one.read);
    }
    ASSERT_TRUE(book.saveas("typed.xlsx"));
    const exported_sheet sheet("typed.xlsx");
    for (int row = 0; const auto &one : cases) EXPECT_EQ(sheet.at(++row, 1).kind, one.kind) << one.typed;
}

TEST(workbook, a_missing_or_faulty_file_is_not_opened)
{
    const session running;
    EXPECT_FALSE(workbook().open("rows"));
    // In turn: an empty file, a last line without its end, an unknown mark at the start of the
    // line, a number with a letter in it, a thirteenth month and a backslash with nothing to
    // escape.
    for (const char *faulty : {"", "ta\nt cut", "xa\n", "n1x\n", "d2013-13-01 00:00:00\n", "ta\\\n"}) {
        rt::write_file("rows", faulty);
        EXPECT_FALSE(workbook().open("rows")) << faulty;
    }
}

} // namespace
