/*
 * Drives grids as an operator would, by keys, clicks, composed text and the wheel, and checks what
 * the open field shows against what the row holds. Definitions for a form, a list and two pick
 * lists are registered by name, and windows that hold a form, a list and a button look them up by
 * these names. The fixture starts a session, opens one such window and offers helpers that fill
 * rows and read printed pages back as text. Tests about several sheets first close that window and
 * open a frame instead. Expected messages and errors are announced before the step that raises
 * them.
 */
#include "runtime/controls/controls.h"
#include "runtime/database/transaction.h"
#include "runtime/grid/printing.h"
#include "runtime/testing/testing.h"
#include "runtime/windows/keys.h"

#include <QAbstractScrollArea>
#include <QApplication>
#include <QContextMenuEvent>
#include <QDir>
#include <QHelpEvent>
#include <QMenu>
#include <QProcess>
#include <QRegularExpression>
#include <QScrollBar>
#include <QTemporaryDir>
#include <QTest>
#include <QToolTip>
#include <QWheelEvent>

#include <gtest/gtest.h>

#include <csignal>
#include <sys/resource.h>

using namespace rt::testing;
using rt::value;

namespace {

rt::definition d_names()
{
    rt::definition list;
    list.columns = {rt::text_column("bm", 20), rt::text_column("nsrmc", 200), rt::text_column("nsrsbh", 40)};
    // The shown line joins two columns of the same row, such as "110  北京货运". A null in either one
    // becomes an empty text, so the other is still shown.
    list.detail = {68, {rt::computed("line", {9, 6, 1400, 56}, [](const rt::cell_context &where) {
                       return value(where.rows.text(where.row, "nsrsbh").value_or({}) + "  "
                                    + where.rows.text(where.row, "nsrmc").value_or({}));
                   })}};
    return list;
}

rt::definition d_form()
{
    const auto caption = [](const QString &name, const QString &text, int x, int y) {
        return rt::text_object(name, text, {x, y, 329, 56}, {.align = rt::alignment::right});
    };
    // Gives a tab order and an edit style to each cell that can be entered. The field se is built
    // without this helper and has neither, which is why tests treat it as a total that takes no
    // entry.
    const auto entry = [](const QString &column, int x, int y, int width, int tab, rt::edit_style edit) {
        return rt::field(column, {x, y, width, 56},
                         {.tab = tab, .background = rt::colour::window_background, .border = rt::border::lowered, .edit = edit});
    };
    rt::definition form;
    // clang-format off
    form.columns = {rt::text_column("nsrmc", 200), rt::text_column("nsrsbh", 40), rt::decimal_column("je", 2), rt::decimal_column("se", 2),
                    rt::datetime_column("rq"),     rt::text_column("bz", 250),    rt::text_column("hs", 1),   rt::text_column("xz", 1)};
    form.background = rt::colour::button_face;
    // The order of these objects matters: bz is the one with index 13, and its height is raised
    // from 56 to 280 after the list. It then reaches from 316 to 596 and ends above xz at 620. An
    // object put in before it would shift the index.
    form.detail = {700, {
        caption("nsrmc_t", "收 货 人：", 37, 28),
        entry("nsrmc", 379, 28, 1189, 10, rt::list_edit("d_names", "nsrmc", "nsrmc", 80)),
        caption("nsrsbh_t", "识别号：", 37, 100),
        entry("nsrsbh", 379, 100, 1189, 20, rt::without_composing(rt::upper_case_edit(20))),
        caption("je_t", "金额：", 37, 172),
        entry("je", 379, 172, 500, 30, rt::mask_edit("###,##0.00")),
        caption("se_t", "税额：", 900, 172),
        rt::field("se", {1243, 172, 325, 56}, {.align = rt::alignment::right, .border = rt::border::lowered, .format = "###,##0.00"}),
        caption("rq_t", "日期：", 37, 244),
        entry("rq", 379, 244, 500, 40, rt::mask_edit("yyyy-mm-dd")),
        caption("hs_t", "含税：", 900, 244),
        entry("hs", 1243, 244, 325, 50, rt::code_edit({{"含税", "1"}, {"不含税", "0"}})),
        caption("bz_t", "备注：", 37, 316),
        entry("bz", 379, 316, 1189, 60, rt::lines_edit(200)),
        caption("xz_t", "选择：", 37, 620),
        rt::field("xz", {379, 620, 60, 56}, {.tab = 70, .edit = rt::check_edit()}),
    }};
    // clang-format on
    form.detail.objects[13].at.height = 280;
    return form;
}

rt::definition d_rates()
{
    rt::definition list;
    list.columns = {rt::decimal_column("slv", 2)};
    list.detail = {68, {rt::field("slv", {9, 8, 200, 52})}};
    return list;
}

/// Its tax rate is picked.
rt::definition d_vehicle()
{
    rt::edit_style rates = rt::list_edit("d_rates", "slv", "slv");
    // With typing off, keys do not write text into the cell but spell one of the entries in the
    // list. The test on spelled rates depends on this.
    rates.typing = false;
    rt::definition form;
    form.columns = {rt::decimal_column("slv"), rt::text_column("czch", 40)};
    form.detail = {200, {rt::field("slv", {9, 9, 300, 56}, {.tab = 10, .edit = rates}), rt::field("czch", {9, 90, 300, 56}, {.tab = 20})}};
    return form;
}

rt::definition d_list()
{
    // The headers get the column's name with "_t" added, such as je_t, and tests address them in
    // row 0. Just xz has a tab order, so it is the one cell per row that Tab stops at. Rows 3, 10,
    // 17 and so on have a background of their own.
    rt::definition list;
    list.columns = {rt::text_column("jddm", 20), rt::text_column("nsrmc", 200), rt::decimal_column("je", 2), rt::datetime_column("rq"),
                    rt::text_column("xz", 1)};
    // clang-format off
    rt::lay_out_list(list, {
        {"序号", "compute_xh", 183, {.align = rt::alignment::centre}, rt::row_number},
        {"选择", "xz", 123, {.tab = 10, .align = rt::alignment::centre, .edit = rt::check_edit()}},
        {"发票代码", "jddm", 402, {.align = rt::alignment::centre}},
        {"名称", "nsrmc", 1001, {.tag = "收货人的全名"}},
        {"金额", "je", 402, {.align = rt::alignment::right, .format = "###,##0.00"}},
        {"日期", "rq", 357, {.align = rt::alignment::centre, .format = "yyyy-mm-dd"}},
    });
    // clang-format on
    list.row_background = [](const rt::store &, long row) { return row % 7 == 3 ? 0xd2fdd6L : rt::colour::white; };
    return list;
}

// These strings are the link between the parts: the windows name d_form and d_list, and the edit
// styles name d_names and d_rates. A renamed registration has to be changed in all those places.
const rt::registered<rt::definition> names("d_names", d_names);
const rt::registered<rt::definition> form("d_form", d_form);
const rt::registered<rt::definition> list("d_list", d_list);
const rt::registered<rt::definition> rates("d_rates", d_rates);
const rt::registered<rt::definition> vehicle("d_vehicle", d_vehicle);

class w_grids : public rt::window
{
public:
    // The name is a parameter so that derived windows can carry the same controls under a name of
    // their own and be open beside this one.
    explicit w_grids(const QString &name = "w_grids") : window(name, "表格", {2600, 1900}, rt::window_kind::main) {}

    // Members are built in the order of their declaration, so the button exists before the grids,
    // while its tab order of 30 puts it behind them. The test on the first focus of a sheet needs
    // this contrast; moving the member down would make that test prove nothing.
    rt::command_button cb_done {this, "cb_done", {2200, 1780, 302, 100}, "确定[&O]", {.tab = 30}};
    rt::grid dw_main {this, "dw_main", {40, 40, 1720, 740}, "d_form", {.tab = 10}};
    rt::grid dw_list {this, "dw_list", {40, 820, 2500, 940}, "d_list", {.tab = 20, .horizontal_scroll = true, .vertical_scroll = true}};
};
const rt::registered<w_grids> registration("w_grids");

class w_other : public w_grids
{
public:
    w_other() : w_grids("w_other") {}
};
const rt::registered<w_other> other_registration("w_other");

class w_query : public w_grids
{
public:
    w_query() : w_grids("w_query")
    {
        // Takes the focus to the button while the window is still opening, so a sheet behind it
        // loses the keyboard to a control that a handler chose.
        open += [this] { cb_done.set_focus(); };
    }
};
const rt::registered<w_query> query_registration("w_query");

struct w_frame : rt::frame_window
{
    w_frame() : frame_window("w_frame", "主窗口", {4000, 3000}) {}
};
const rt::registered<w_frame> frame_registration("w_frame");

class grids : public testing::Test
{
protected:
    void SetUp() override
    {
        window = dynamic_cast<w_grids *>(rt::open_window("w_grids"));
        settle();
    }

    // Gives the rows 北京货运, 上海货运 and 上海仓储 with 110, 310 and 311. Tests count on these values: 上海
    // matches two names, 上海仓 one, and the digit 1 occurs in all three numbers.
    static void fill_names(rt::store &names)
    {
        for (const auto &[name, number] : {std::pair("北京货运", "110"), {"上海货运", "310"}, {"上海仓储", "311"}}) {
            const long row = names.insert_row();
            names.set(row, "nsrmc", name);
            names.set(row, "nsrsbh", number);
        }
    }

    void fill_list(long count)
    {
        // The rows are built in a store of their own and copied to the list in one step. The loop
        // counter serves as row number, so the store must start empty and each insert must add at
        // the end. Row 3 gets 310003, 3703.5, 4 May 2014 and a ticked box; row 30 is back at 1
        // May.
        rt::store rows("d_list");
        for (long row = 1; row <= count; ++row) {
            rows.insert_row();
            rows.set(row, "jddm", QString("31000%1").arg(row));
            rows.set(row, "nsrmc", "上海运输有限公司第" + QString::number(row) + "分公司");
            rows.set(row, "je", rt::decimal(row) * rt::decimal::parse("1234.5"));
            rows.set(row, "rq", QDate(2014, 5, 1).addDays(row % 30));
            rows.set(row, "xz", row % 3 ? "0" : "1");
        }
        rows.copy_rows(1, count, window->dw_list);
    }

    /// What a reader finds on the pages.
    static QString printed(const rt::store &rows, const QStringList &options)
    {
        const QTemporaryDir folder;
        // The job name becomes the name of the PDF in this folder. The variable holds for the
        // whole process, so it is removed right after printing; another test expects printing to
        // fail when it is not set.
        qputenv("PRINT_TO", folder.path().toUtf8());
        EXPECT_EQ(rt::print(rows, "发票"), 1);
        qunsetenv("PRINT_TO");
        QProcess reader;
        // The last argument sends the text to standard output. The folder is deleted when this
        // function returns, so the reader must have finished before that.
        reader.start("pdftotext", options + QStringList {folder.filePath("发票.pdf"), "-"});
        EXPECT_TRUE(reader.waitForFinished());
        return QString::fromUtf8(reader.readAllStandardOutput());
    }

    // Members are built before SetUp runs, so the session is there when the window is opened. The
    // pointer beside it does not own the window, and a test that closes the window must not use it
    // afterwards.
    session session_;
    w_grids *window = nullptr;
};

} // namespace

TEST_F(grids, take_over_what_was_typed_when_the_cell_is_left)
{
    rt::grid &form = window->dw_main;
    form.insert_row();
    QStringList changes;
    form.itemchanged += [&](long row, const QString &column, const QString &text) {
        changes << column + "=" + text;
        EXPECT_TRUE(form.text(row, column).is_null()) << "the row still holds the old value";
    };
    click(form, 1, "nsrsbh");
    // The edit style turns a12 into A12 while it is typed, but the row stays null until the cell
    // is left. Tab and a click on the button both count as leaving, and each raises one change.
    type("a12");
    EXPECT_EQ(form.edited_text(), QString("A12"));
    EXPECT_TRUE(form.text(1, "nsrsbh").is_null());
    press(rt::key_tab);
    EXPECT_EQ(form.text(1, "nsrsbh"), QString("A12"));
    EXPECT_EQ(form.current_column(), QString("je"));
    type("1234.5");
    click(window->cb_done);
    EXPECT_EQ(form.decimal(1, "je"), rt::decimal::parse("1234.5"));
    EXPECT_EQ(changes, QStringList({"nsrsbh=A12", "je=1234.5"}));

    click(form, 1, "je"); // untouched: nothing happens
    press(rt::key_tab);
    EXPECT_EQ(changes.size(), 2);
}

TEST_F(grids, refuse_what_does_not_fit_and_keep_the_text)
{
    rt::grid &form = window->dw_main;
    form.insert_row();
    form.set(1, "rq", QDate(2014, 5, 15));
    int errors = 0, clicks = 0;
    // Returning 1 makes the grid refuse the text without a message of its own. The messages
    // expected below therefore come from the attempt to move on to another cell.
    form.itemerror += [&] {
        ++errors;
        return 1;
    };
    window->cb_done.clicked += [&] { ++clicks; };

    click(form, 1, "rq");
    // Six digits fill the year and the month of the mask, which shows 2014-13. There is no month
    // 13, so the text can neither be stored nor left behind for another cell.
    type("201413");
    EXPECT_EQ(form.edited_text(), QString("2014-13"));
    const char *told = "“2014-13”不能作为此栏的内容！"; // who wants to go on to another cell, though the grid refuses without a word
    expect_message(told);
    press(rt::key_tab);
    EXPECT_EQ(form.current_column(), QString("rq"));
    expect_message(told);
    click(form, 1, "je");
    EXPECT_EQ(form.current_column(), QString("rq"));
    // Going to another control raises the error as well, but no message is expected and the click
    // still reaches the button. With Tab and the click on je that makes three errors and one
    // click, while the row keeps 15 May 2014.
    click(window->cb_done);
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(errors, 3);
    EXPECT_EQ(form.edited_text(), QString("2014-13"));
    EXPECT_EQ(form.datetime(1, "rq"), QDate(2014, 5, 15).startOfDay());
    expect_message(told);
    click(form, 1, "rq");
    press(rt::key_tab);
    // After the refusal the next digits replace the refused text as a whole. If they went on
    // behind 2014-13, the date below could not come out.
    type("20141231");
    EXPECT_EQ(form.edited_text(), QString("2014-12-31"));

    click(form, 1, "rq");
    press("Ctrl+A");
    press(rt::key_delete); // an emptied cell always fits
    press(rt::key_tab);
    EXPECT_TRUE(form.datetime(1, "rq").is_null());
}

TEST_F(grids, store_at_once_when_a_handler_accepts)
{
    rt::grid &form = window->dw_main;
    form.insert_row();
    int raised = 0;
    form.itemchanged += [&](long row, const QString &column, const QString &) {
        ++raised;
        // Stores the pending text from within the handler, so that the row can be read and
        // corrected here. It must not raise the change again, hence the count of 1. The typed -100
        // becomes 100 and se becomes 100 * 0.11 = 11; leaving the cell afterwards must not put
        // -100 back.
        EXPECT_TRUE(form.accept_text());
        if (column != "je") return;
        const rt::decimal amount = form.decimal(row, "je").value_or(0).absolute();
        form.set(row, "je", amount);
        form.set(row, "se", amount * rt::decimal::parse("0.11"));
    };
    click(form, 1, "je");
    type("-100");
    press(rt::key_tab);
    EXPECT_EQ(raised, 1);
    EXPECT_EQ(form.decimal(1, "je"), rt::decimal(100)) << "the correction stays";
    EXPECT_EQ(form.decimal(1, "se"), rt::decimal(11));
}

TEST_F(grids, leave_the_typing_alone_when_each_keystroke_is_accepted)
{
    rt::grid &form = window->dw_main;
    form.insert_row();
    // Accepting at each key must not reformat the open field: after "12." the row holds 12, but
    // the point has to stay for the decimals to follow. Three Backspaces empty the field; the
    // handler then writes 0 to the row, yet the field stays empty, so that 7 gives "7" and is not
    // added to a zero.
    form.editchanged += [&](long row, const QString &column, const QString &text) {
        EXPECT_EQ(text, form.edited_text());
        form.accept_text();
        if (form.decimal(row, column).is_null()) form.set(row, column, 0);
    };
    click(form, 1, "je");
    type("12.");
    EXPECT_EQ(form.edited_text(), QString("12."));
    EXPECT_EQ(form.decimal(1, "je"), rt::decimal(12));
    press(rt::key_back);
    press(rt::key_back);
    press(rt::key_back);
    EXPECT_EQ(form.edited_text(), QString());
    EXPECT_EQ(form.decimal(1, "je"), rt::decimal(0));
    type("7");
    EXPECT_EQ(form.edited_text(), QString("7"));

    form.set(1, "je", 55); // at any other time the new value replaces the text
    EXPECT_EQ(form.edited_text(), QString("55.00"));
}

TEST_F(grids, are_corrected_like_any_text)
{
    rt::grid &form = window->dw_main;
    form.insert_row();
    form.set(1, "je", rt::decimal::parse("1234.50"));
    // Each case starts from 1234.50 with the caret counted from the end. One key left, Backspace
    // removes the 5 and 7 gives 1234.70. At the end, Backspace and 7 give 1234.57. Without
    // Backspace, 200 typed at the end begins a new number, while 75 typed two keys from the end
    // overwrites the decimals and gives 1234.75.
    const struct
    {
        int left; ///< keys from the end
        const char *typed, *amount;
        bool deletes = true;
    } cases[] = {{1, "7", "1234.7"}, {0, "7", "1234.57"}, {0, "200", "200", false}, {2, "75", "1234.75", false}};
    for (const auto &[left, typed, amount, deletes] : cases) {
        form.set(1, "je", rt::decimal::parse("1234.50"));
        click(form, 1, "je");
        click(form, 1, "je");
        press(rt::key_end);
        for (int i = 0; i < left; ++i) press(rt::key_left);
        if (deletes) press(rt::key_back);
        type(typed);
        press(rt::key_tab);
        EXPECT_EQ(form.text(1, "je"), amount);
    }
}

TEST_F(grids, take_every_sign_that_is_typed)
{
    rt::grid &form = window->dw_main;
    for (int rows = 0; rows < 2; ++rows) form.insert_row();
    // One field is a list edit and the other takes several lines. Neither may drop a sign, change
    // it or take it for a command, both while it is typed and when it is stored.
    const QString signs = "A1!2\"3#4$5%6&7(8)9*0+-./:;<=>?@[]^_`{|}~'";
    for (const char *column : {"nsrmc", "bz"}) {
        click(form, 1, column);
        type(signs);
        EXPECT_EQ(form.edited_text(), signs);
        press(rt::key_tab);
        EXPECT_EQ(form.text(1, column), signs);
    }
}

TEST_F(grids, go_on_where_the_operator_was_after_a_look_elsewhere)
{
    rt::grid &form = window->dw_main;
    form.insert_row();
    for (const auto &[column, first, rest, whole] : {std::tuple("nsrmc", "seal 4711, ", "box 3", "seal 4711, box 3"),
                                                     {"bz", "水泥 ", "20吨", "水泥 20吨"},
                                                     {"je", "12", ".5", "12.5"},
                                                     {"rq", "2014-0", "5-15", "2014-05-15"}}) {
        click(form, 1, column);
        type(first);
        // The window loses the keyboard and gets it back in the middle of the text. The caret has
        // to return behind what was typed: if the field selected its content as on a fresh entry,
        // the rest would replace the first part.
        look_away();
        type(rest);
        press(rt::key_tab);
        // Comparing the beginning leaves room for a stored text that is longer than what was
        // typed, as a date with a time would be.
        EXPECT_TRUE(form.text(1, column).value_or({}).startsWith(whole)) << column;
    }
}

TEST_F(grids, go_on_where_the_operator_was_after_a_look_at_another_sheet)
{
    window->close_window();
    rt::open_window("w_frame");
    auto &sheet = dynamic_cast<w_grids &>(*rt::open_sheet("w_grids"));
    auto &other = dynamic_cast<w_grids &>(*rt::open_sheet("w_other"));
    rt::grid &form = sheet.dw_main;
    form.insert_row();
    other.dw_main.insert_row();
    for (const auto &[column, first, rest, whole] : {std::tuple("nsrmc", "seal 4711, ", "box 3", "seal 4711, box 3"),
                                                     {"bz", "水泥 ", "20吨", "水泥 20吨"},
                                                     {"je", "12", "34", "1234"}}) {
        for (const bool by_click : {false, true}) {
            sheet.bring_to_front();
            // Each column is tried twice, once per way of changing sheets, so the value of the
            // first round has to go before the second begins.
            form.set(1, column, value());
            click(form, 1, column);
            type(first);
            if (by_click)
                QTest::mouseClick(other.host_widget()->parentWidget(), Qt::LeftButton, {}, {50, 8}); // its title
            else
                other.bring_to_front();
            settle();
            EXPECT_EQ(rt::frame()->sheets().front(), &other);
            // These digits belong to the sheet now in front. They must not turn up in the first
            // one, whose je has to go from 12 to 1234 across the change.
            type("99");
            sheet.bring_to_front();
            settle();
            EXPECT_EQ(sheet.focused(), &form);
            type(rest);
            EXPECT_EQ(form.edited_text(), whole);
            press(rt::key_tab);
            EXPECT_EQ(form.text(1, column), whole);
        }
    }

    // The two sheets are set apart so that the button of the one behind can be clicked while the
    // other is in front.
    other.host_widget()->parentWidget()->move(0, 0);
    sheet.host_widget()->parentWidget()->move(300, 150);
    click(form, 1, "je");
    type("5");
    other.bring_to_front();
    settle();
    // Coming back by a click on another control ends the entry: the 5 is stored and the button
    // keeps the focus. A later click into je is a fresh entry, so 7 replaces the 5 and does not
    // make 57.
    click(sheet.cb_done); // back to another control
    EXPECT_EQ(form.text(1, "je"), "5");
    EXPECT_EQ(sheet.focused(), &sheet.cb_done);
    click(form, 1, "je");
    type("7");
    EXPECT_EQ(form.edited_text(), "7") << "he comes anew";
}

TEST_F(grids, survive_a_handler_that_fails_when_the_operator_comes_back_to_another_control)
{
    window->close_window();
    rt::open_window("w_frame");
    auto &sheet = dynamic_cast<w_grids &>(*rt::open_sheet("w_grids"));
    auto &other = *rt::open_sheet("w_other");
    sheet.dw_main.insert_row();
    sheet.dw_main.itemchanged += []() -> long { throw std::runtime_error("refused"); };
    other.host_widget()->parentWidget()->move(0, 0);
    sheet.host_widget()->parentWidget()->move(300, 150);
    sheet.bring_to_front();
    click(sheet.dw_main, 1, "je");
    type("5");
    // The pending 5 is offered to the failing handler twice, first when the other sheet is brought
    // to the front and again when the button is clicked. Each failure has to be announced
    // beforehand, and neither may keep the button from getting the focus.
    expect_error("refused");
    QTest::mouseClick(other.host_widget()->parentWidget(), Qt::LeftButton, {}, {50, 8}); // its title
    expect_error("refused");
    click(sheet.cb_done);
    EXPECT_EQ(sheet.focused(), &sheet.cb_done);
}

TEST_F(grids, take_no_keyboard_from_the_sheet_in_front_when_code_changes_their_rows)
{
    window->close_window();
    rt::open_window("w_frame");
    auto &sheet = dynamic_cast<w_grids &>(*rt::open_sheet("w_grids"));
    sheet.dw_main.insert_row();
    click(sheet.dw_main, 1, "nsrmc");
    auto &front = dynamic_cast<w_grids &>(*rt::open_sheet("w_other"));
    front.dw_main.insert_row();
    click(front.dw_main, 1, "nsrmc");
    type("Nord");
    // Deleting and inserting make the sheet behind choose a new current cell. If that also took
    // the keyboard, the second half of the word would land there, and the front sheet would be
    // left with "Nord".
    sheet.dw_main.delete_row(1);
    sheet.dw_main.insert_row();
    settle();
    type("wind");
    EXPECT_EQ(front.dw_main.edited_text(), "Nordwind");
}

TEST_F(grids, have_the_keyboard_again_that_a_button_had_before_them)
{
    window->close_window();
    rt::open_window("w_frame");
    auto &sheet = dynamic_cast<w_grids &>(*rt::open_sheet("w_grids"));
    sheet.dw_main.insert_row();
    click(sheet.cb_done);
    rt::window *other = rt::open_sheet("w_other");
    settle();
    other->close_window();
    settle();
    EXPECT_EQ(sheet.focused(), &sheet.cb_done);
    click(sheet.dw_main, 1, "nsrmc");
    type("Nord");
    // This window moves the focus to its button while opening, unlike the one used above. The grid
    // behind must still remember its open cell and the caret, so that "wind" follows "Nord" once
    // the sheet is closed.
    other = rt::open_sheet("w_query");
    settle();
    other->close_window();
    settle();
    type("wind");
    EXPECT_EQ(sheet.dw_main.edited_text(), "Nordwind");
}

TEST_F(grids, take_a_whole_date_after_keys_that_lead_nowhere)
{
    rt::grid &form = window->dw_main;
    form.insert_row();
    for (const int key : {int(rt::key_down), int(rt::key_up), int(rt::key_enter), int(rt::key_escape), rt::key_f1 + 4}) {
        click(form, 1, "rq");
        press("Ctrl+A");
        // Five digits fill the year and half of the month, which is no date, and none of the keys
        // finds another cell in a form of one row. The next eight digits must form a date of their
        // own; going on at the month's second digit would spoil it.
        type("20261");
        press(key);
        type("20261224");
        EXPECT_EQ(form.edited_text(), "2026-12-24") << key;
    }
    type("1");
    form.set_focus_at(1, "rq"); // a rule refuses it
    type("20261225");
    EXPECT_EQ(form.edited_text(), "2026-12-25");

    click(form, 1, "je");
    type("12");
    // The same holds for a number: after the arrow, 34.5 replaces the 12 and does not give 1234.5.
    press(rt::key_down);
    type("34.5");
    EXPECT_EQ(form.edited_text(), "34.5");
}

TEST_F(grids, take_over_what_is_still_being_composed)
{
    rt::grid &form = window->dw_main;
    form.insert_row();
    for (const char *column : {"nsrmc", "bz"}) {
        // An input method may or may not hand over its unfinished text when it is reset, and the
        // cell may be left by key or by click. In all four combinations the text must be stored
        // exactly once, neither lost nor doubled.
        for (const auto &[by_key, gives_on_reset] : {std::pair(true, false), {false, false}, {true, true}, {false, true}}) {
            form.set(1, column, "");
            click(form, 1, column);
            compose("水泥", gives_on_reset);
            if (by_key)
                press(rt::key_tab);
            else
                click(form, 1, "nsrsbh");
            EXPECT_EQ(form.text(1, column), "水泥") << column << by_key;
        }
    }
}

TEST_F(grids, compose_no_text_in_a_number_but_at_once_again_beside_it)
{
    window->dw_main.insert_row();
    // The form builds nsrsbh with an edit style that forbids composing. Coming back to nsrmc in
    // the last round shows that the ban ends with the cell.
    for (const auto &[column, composes] : {std::pair("nsrmc", true), {"nsrsbh", false}, {"nsrmc", true}}) {
        click(window->dw_main, 1, column);
        EXPECT_EQ(compose("水泥"), composes) << column;
    }
}

TEST_F(grids, tell_a_comma_that_groups_no_digits)
{
    rt::grid &form = window->dw_main;
    form.insert_row();
    // A comma is accepted where three digits follow it, so 12,345 is 12345. In 100,50 and 1,2345
    // it groups nothing, and 1.2.3 has a point too many; these are refused and leave the cell
    // null, which the table writes as an empty amount.
    for (const auto &[typed, amount] :
         {std::pair("1,234.50", "1234.5"), {"12,345", "12345"}, {"100,50", ""}, {"1,2345", ""}, {"1.2.3", ""}}) {
        form.set_null(1, "je");
        click(form, 1, "je");
        type(typed);
        if (!*amount) expect_message("“" + QString(typed) + "”不能作为此栏的内容！");
        press(rt::key_tab);
        messages();
        EXPECT_EQ(form.text(1, "je").value_or({}), amount) << typed;
        if (!*amount) {
            type("12.5");
            EXPECT_EQ(form.edited_text(), "12.5") << "in place of " << typed;
        }
        // After an accepted number the focus is on rq, after a refused one still on je. Whichever
        // it is gets emptied, so that no pending text stands in the way of the next round.
        press("Ctrl+A");
        press(rt::key_delete);
    }
}

TEST_F(grids, take_a_number_without_digits_for_an_emptied_one)
{
    rt::grid &form = window->dw_main;
    form.insert_row();
    for (const char *typed : {"-", ".", "-."}) {
        // The cell starts with 100, so a null afterwards proves that the bare sign or point has
        // emptied it. The focus must go on to rq without an error, and on the way back the field
        // shows nothing.
        form.set(1, "je", 100);
        click(form, 1, "je");
        press("Ctrl+A");
        type(typed);
        press(rt::key_tab);
        EXPECT_TRUE(form.decimal(1, "je").is_null()) << typed;
        EXPECT_EQ(form.current_column(), "rq");
        press("Shift+Tab");
        EXPECT_EQ(form.edited_text(), "");
    }
}

TEST_F(grids, change_at_once_by_boxes_and_fixed_texts)
{
    rt::grid &form = window->dw_main;
    form.insert_row();
    form.set(1, "hs", "1");
    QStringList changes;
    form.editchanged += [&] { ADD_FAILURE() << "nothing was typed"; };
    form.itemchanged += [&](long, const QString &column, const QString &text) { changes << column + "=" + text; };
    // The click ticks the box, the first Space clears it and the queued Space ticks it again.
    // Ctrl+Space and the two repeats of a held key do nothing, which leaves three changes for xz.
    click(form, 1, "xz");
    press(' ');
    press("Ctrl+Space"); // switches an input method
    queue("Space");
    queue_repeats("Space", 2);
    settle();
    click(form, 1, "hs");
    // The entries are 1 and then 0. Down moves from 1 to 0 and Up moves back, and each is stored
    // at once without waiting for the cell to be left. Enter adds no change.
    press(rt::key_down);
    press(rt::key_enter);
    press(rt::key_up);
    EXPECT_EQ(changes, QStringList({"xz=1", "xz=0", "xz=1", "hs=0", "hs=1"}));
    EXPECT_EQ(form.text(1, "hs"), QString("1"));

    click(form, 1, "bz");
    form.set(1, "bz", "备注"); // code writes into the open field
    EXPECT_EQ(form.edited_text(), QString("备注"));
}

TEST_F(grids, step_through_their_cells_and_out)
{
    fill_list(2);
    window->dw_main.insert_row();
    window->dw_main.set_focus_at(1, "bz");
    press(rt::key_tab);
    EXPECT_EQ(window->dw_main.current_column(), QString("xz"));
    press(rt::key_tab);
    EXPECT_EQ(window->focused(), &window->dw_list);
    EXPECT_EQ(window->dw_main.current_column(), QString("xz")) << "it keeps its cell";
    EXPECT_EQ(window->dw_list.current_row(), 1);
    // The list has one cell per row that takes a Tab, so this goes down to row 2. From there the
    // first Shift+Tab returns to row 1 and the second leaves for the form.
    press(rt::key_tab);
    EXPECT_EQ(window->dw_list.current_row(), 2);
    press(rt::key_tab, rt::with_shift);
    press(rt::key_tab, rt::with_shift);
    EXPECT_EQ(window->focused(), &window->dw_main);

    window->dw_main.keydown += [&](int key, int) {
        if (key != rt::key_page_up) return;
        const QString before = window->dw_main.current_column();
        window->dw_main.previous_cell();
        EXPECT_NE(window->dw_main.current_column(), before) << "the cell has moved before the next line";
    };
    press(rt::key_page_up);
    EXPECT_EQ(window->dw_main.current_column(), QString("bz"));
    type("北京");
    // In a field of several lines Enter and Ctrl+Return both begin a new line and do not leave the
    // cell. The row stores each break as a carriage return with a line feed.
    press(rt::key_enter);
    type("天津");
    press("Ctrl+Return");
    type("上海");
    EXPECT_TRUE(window->dw_main.accept_text());
    EXPECT_EQ(window->dw_main.text(1, "bz"), QString("北京\r\n天津\r\n上海"));

    window->dw_main.reset();
    window->dw_main.insert_row();
    EXPECT_EQ(window->dw_main.current_column(), QString("nsrmc")) << "new rows are entered from the start";
}

TEST_F(grids, scroll_sideways_by_key_when_they_have_a_bar)
{
    fill_list(2);
    rt::grid &list = window->dw_list;
    // The columns are 2468 units wide together, so at a width of 1000 there is something to scroll
    // to. Without the horizontal bar the arrow key must still leave the columns where they are.
    list.resize(1000, 940); // its columns are wider
    for (const bool has_bar : {false, true}) {
        list.set_scroll_bars(has_bar, false);
        list.set_focus();
        const int before = list.cell_place(1, "jddm").x;
        press(rt::key_right);
        EXPECT_EQ(list.cell_place(1, "jddm").x < before, has_bar);
    }
}

TEST_F(grids, have_the_first_focus_of_a_sheet_and_get_it_back)
{
    window->close_window();
    rt::open_window("w_frame");
    auto &behind = dynamic_cast<w_grids &>(*rt::open_sheet("w_grids"));
    behind.dw_main.insert_row();
    settle();
    EXPECT_EQ(behind.focused(), &behind.dw_main); // not the button, which was made first
    // Moves on from the first cell. Otherwise the last check could not tell a restored cell from
    // one that is simply entered from the start.
    press(rt::key_tab);
    const QString column = behind.dw_main.current_column();

    rt::window *before = rt::open_sheet("w_other");
    settle();
    before->close_window();
    settle();
    EXPECT_EQ(behind.focused(), &behind.dw_main);
    EXPECT_EQ(behind.dw_main.current_column(), column);
}

TEST_F(grids, keep_the_keyboard_when_the_operator_clicks_beside_them)
{
    window->close_window();
    rt::open_window("w_frame");
    auto &sheet = dynamic_cast<w_grids &>(*rt::open_sheet("w_grids"));
    sheet.dw_main.insert_row();
    click(sheet.dw_main, 1, "nsrsbh");
    type("310");
    // Both clicks hit places without a control, the bare corner of the sheet and its title. The
    // field stays open with its caret, so 4 makes 3104 out of 310.
    QTest::mouseClick(sheet.host_widget(), Qt::LeftButton, {}, {2, 2});
    QTest::mouseClick(sheet.host_widget()->parentWidget(), Qt::LeftButton, {}, {50, 8}); // its title
    type("4");
    EXPECT_EQ(sheet.dw_main.edited_text(), "3104");
    click(sheet.dw_main, 1, "je_t");
    click(sheet.dw_main, 1, "se");
    type("5");
    EXPECT_EQ(sheet.dw_main.edited_text(), "31045") << "a form's labels and totals are beside its cells";
    sheet.cb_done.set_focus();
    // A label does not hand the focus to the form when another control has it, whereas a click on
    // a header of the list does move the focus there.
    click(sheet.dw_main, 1, "je_t");
    EXPECT_EQ(sheet.focused(), &sheet.cb_done);
    click(sheet.dw_list, 0, "je_t");
    EXPECT_EQ(sheet.focused(), &sheet.dw_list) << "a list is for the keys";
    click(sheet.dw_main, 1, "nsrsbh");
    // Takes the last digit off 31045 again. The remaining 3104 is still pending when the other
    // sheet opens, and it has to be there when this one returns.
    press(rt::key_end);
    press(rt::key_back);

    rt::open_sheet("w_other");
    settle();
    QTest::mouseClick(sheet.host_widget(), Qt::LeftButton, {}, {2, 2});
    settle();
    EXPECT_EQ(rt::frame()->sheets().front(), &sheet) << "it comes back to the front";
    EXPECT_EQ(sheet.focused(), &sheet.dw_main);
    EXPECT_EQ(sheet.dw_main.edited_text(), "3104");
}

TEST_F(grids, scroll_by_bar_and_wheel_while_disabled)
{
    fill_list(100);
    rt::grid &list = window->dw_list;
    list.disable();
    settle();
    const auto *area = qobject_cast<QAbstractScrollArea *>(list.widget());
    QScrollBar *bar = area->verticalScrollBar();

    QTest::mouseClick(bar, Qt::LeftButton);
    const int by_bar = bar->value();
    EXPECT_GT(by_bar, 0);

    // One notch of the wheel counts as 120, and a negative value turns it towards the user, which
    // scrolls down. The event goes straight to the viewport, although the list is disabled.
    QWheelEvent turn({9, 9}, {}, {}, {0, -120}, Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase, false);
    QCoreApplication::sendEvent(area->viewport(), &turn);
    EXPECT_GT(bar->value(), by_bar);
}

TEST_F(grids, scroll_by_wheel_over_the_field_that_is_open)
{
    rt::grid &form = window->dw_main;
    // A row of the form is 700 units high and the grid 740, so eight rows leave plenty to scroll.
    form.set_scroll_bars(false, true);
    while (form.row_count() < 8) form.insert_row();
    for (const char *column : {"je", "bz"}) {
        form.set_focus_at(1, column);
        settle();
        const QScrollBar *bar = qobject_cast<QAbstractScrollArea *>(form.widget())->verticalScrollBar();
        const int before = bar->value();
        QWheelEvent turn({9, 9}, {}, {}, {0, -120}, Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase, false);
        // The event goes to the open edit field and not to the grid. The field has to pass it on,
        // even where it holds several lines and could scroll by itself.
        QCoreApplication::sendEvent(QApplication::focusWidget(), &turn);
        EXPECT_GT(bar->value(), before) << column;
    }
}

// Expects the grid's widget to be a scroll area; the result of the cast is used without a check.
QWidget *rows_of(const rt::grid &of) { return qobject_cast<QAbstractScrollArea *>(of.widget())->viewport(); }

/// In the pixels of the area that the rows stand in.
QPoint middle_of(const rt::grid &of, const QString &column)
{
    // Places are given in units from the corner of the window, so the middle is first turned into
    // pixels and then mapped from the window to the viewport. It is worked out for row 1.
    const rt::place cell = of.cell_place(1, column);
    const QPoint there(rt::units::x_to_pixels(cell.x + cell.width / 2), rt::units::y_to_pixels(cell.y + cell.height / 2));
    return rows_of(of)->mapFrom(of.host_window().host_widget(), there);
}

TEST_F(grids, show_the_cell_that_keys_change)
{
    rt::grid &form = window->dw_main;
    form.set_scroll_bars(false, true);
    while (form.row_count() < 8) form.insert_row();
    auto *area = qobject_cast<QAbstractScrollArea *>(form.widget());
    const auto is_seen = [&] {
        const QPoint at = middle_of(form, form.current_column());
        return area->viewport()->rect().contains(at);
    };
    // The last two cases press keys that change nothing, Shift alone and copying, and for these
    // the view must stay where the operator scrolled it. The others change row 1 and have to bring
    // it back.
    const struct
    {
        const char *column;
        std::function<void()> work;
        bool changes = true;
    } cases[] = {
        {"je", [] { type("5"); }},
        {"bz", [] { type("5"); }},
        {"bz", [] { paste("5"); }},
        {"nsrmc", [] { press(rt::key_back); }},
        {"nsrmc", [] { compose("zhong"); }},
        {"hs", [] { press(rt::key_down); }},
        {"xz", [] { type(" "); }},
        {"je", [] { QTest::keyClick(QApplication::focusWidget(), Qt::Key_Shift); }, false},
        {"je", [] { press("Ctrl+C"); }, false},
    };
    for (const auto &[column, work, changes] : cases) {
        form.set(1, "nsrmc", "上海");
        form.set_focus_at(1, column);
        // A row is 175 pixels high, so at 600 the first row, where the current cell is, lies far
        // above the visible part. The name was written before so that Backspace has something to
        // delete.
        area->verticalScrollBar()->setValue(600);
        work();
        EXPECT_EQ(is_seen(), changes) << column;
    }
}

TEST_F(grids, bring_the_list_back_with_the_cell_that_is_typed_in)
{
    rt::store names("d_names");
    fill_names(names);
    rt::grid &form = window->dw_main;
    form.set_scroll_bars(false, true);
    while (form.row_count() < 8) form.insert_row();
    names.share(*form.list("nsrmc"));
    form.editchanged += [&] { form.show_matches(); };
    QScrollBar *bar = qobject_cast<QAbstractScrollArea *>(form.widget())->verticalScrollBar();
    form.set_focus_at(2, "nsrmc");
    bar->setValue(bar->value() + 5);
    // Measures the pixels from the lower edge of the cell to the top of the list, which is found
    // as a visible top-level window of the tooltip kind. Without such a window the result is -1.
    const auto gap = [&] {
        const rt::place cell = form.cell_place(2, "nsrmc");
        const int bottom = form.host_window().host_widget()->mapToGlobal(QPoint(0, rt::units::y_to_pixels(cell.y + cell.height))).y();
        for (const QWidget *one : QApplication::topLevelWidgets())
            if (one->isVisible() && one->windowType() == Qt::ToolTip) return one->y() - bottom;
        return -1;
    };
    type("1");
    const int before = gap();
    // Moves the cell away from the list that is already shown. The next key scrolls it back, and
    // the list must stand as far below it as before.
    bar->setValue(0);
    type("1");
    EXPECT_EQ(gap(), before);
}

TEST_F(grids, keep_the_rows_beneath_a_click_that_ends_composing)
{
    rt::grid &form = window->dw_main;
    form.set_scroll_bars(false, true);
    while (form.row_count() < 8) form.insert_row();
    QScrollBar *bar = qobject_cast<QAbstractScrollArea *>(form.widget())->verticalScrollBar();
    form.set_focus_at(1, "bz");
    ASSERT_TRUE(compose("中"));
    // A row of 700 units takes 175 pixels, so 350 puts the third row at the top. The click ends
    // the composing in row 1, and storing that text must not scroll row 1 back into view, or the
    // click would reach another row than the one it was aimed at.
    const int third_row = 2 * 175;
    bar->setValue(third_row);
    const rt::place cell = form.cell_place(3, "nsrsbh");
    click(form.host_window().host_widget()->mapToGlobal(QPoint(rt::units::x_to_pixels(cell.x) + 9, rt::units::y_to_pixels(cell.y) + 5)));
    EXPECT_EQ(form.text(1, "bz"), "中");
    EXPECT_EQ(form.current_row(), 3);
    EXPECT_EQ(bar->value(), third_row);
}

TEST_F(grids, show_the_rows_of_a_new_query_from_the_first)
{
    rt::definition numbers = d_list();
    // The query counts from 1 to 500 by itself and needs no table, so a newly created database is
    // enough.
    numbers.select = "WITH RECURSIVE n(jddm) AS (SELECT 1 UNION ALL SELECT jddm + 1 FROM n WHERE jddm < 500) SELECT jddm FROM n";
    rt::grid &list = window->dw_list;
    list.set_definition(numbers);
    ASSERT_TRUE(rt::sqlca.connect({.file = session_.folder() + "/test.db", .create = true}));
    EXPECT_EQ(list.retrieve(), 500);
    const QScrollBar *bar = qobject_cast<QAbstractScrollArea *>(list.widget())->verticalScrollBar();
    list.scroll_to_row(400);
    EXPECT_GT(bar->value(), 0);
    EXPECT_EQ(list.retrieve(), 500);
    EXPECT_EQ(bar->value(), 0);
}

TEST_F(grids, show_the_tag_of_the_column_under_the_pointer)
{
    rt::grid &list = window->dw_list;
    fill_list(3);
    const QPoint at = middle_of(list, "nsrmc");
    QHelpEvent rest(QEvent::ToolTip, at, rows_of(list)->mapToGlobal(at));
    QCoreApplication::sendEvent(rows_of(list), &rest);
    EXPECT_EQ(QToolTip::text(), "收货人的全名");
}

TEST_F(grids, open_the_menu_of_the_cell_that_is_pressed)
{
    rt::grid &form = window->dw_main;
    form.insert_row();
    click(form, 1, "nsrmc");
    auto *rows = rows_of(form);
    // The current cell is nsrmc at first, so each round has to move before its menu opens. The
    // menu is asserted before it is closed, since there may be no popup at all.
    for (const char *column : {"bz", "nsrmc"}) { // of several lines and of one
        const QPoint at = middle_of(form, column);
        QContextMenuEvent pressed(QContextMenuEvent::Mouse, at, rows->mapToGlobal(at));
        QCoreApplication::sendEvent(rows, &pressed);
        EXPECT_EQ(form.current_column(), column);
        ASSERT_TRUE(qobject_cast<QMenu *>(QApplication::activePopupWidget()));
        QApplication::activePopupWidget()->close();
    }
}

TEST_F(grids, take_a_press_on_a_border_for_one_in_the_nearest_cell)
{
    rt::grid &form = window->dw_main;
    form.insert_row();
    form.set(1, "xz", "0");
    const auto press_at = [&](const QString &column, int right, int down) {
        // Leaves the form on rq and the focus on the button. The result can therefore only come
        // from the click: a column's name if it entered a cell, an empty text if the form did not
        // get the focus.
        window->cb_done.set_focus();
        form.set_focus_at(1, "rq");
        window->cb_done.set_focus();
        const rt::place cell = form.cell_place(1, column);
        const QPoint corner(rt::units::x_to_pixels(cell.x), rt::units::y_to_pixels(cell.y));
        click(form.host_window().host_widget()->mapToGlobal(corner + QPoint(right, down)));
        return form.has_focus() ? form.current_column() : QString();
    };
    // The cell's 56 units are 14 pixels and the gap of 16 units below it is 4. A press 15 pixels
    // down falls into the upper half of the gap and goes to nsrmc; at 16 it is in the lower half
    // and goes to nsrsbh. To the left, three pixels still count and the fourth does not.
    EXPECT_EQ(press_at("nsrmc", 50, 15), "nsrmc");
    EXPECT_EQ(press_at("nsrmc", 50, 16), "nsrsbh") << "the lines of a party stand four pixels apart";
    EXPECT_EQ(press_at("nsrmc", -3, 5), "nsrmc");
    EXPECT_EQ(press_at("nsrmc", -4, 5), "");
    EXPECT_EQ(press_at("se", 20, 15), "") << "a total takes no entry, and its border belongs to it";
    EXPECT_EQ(press_at("se", 20, 16), "hs");
    press(rt::key_escape);
    EXPECT_EQ(press_at("xz", -3, 5), "xz");
    EXPECT_EQ(form.text(1, "xz"), "1");

    rt::grid &list = window->dw_list;
    QString hit;
    list.clicked += [&](int, int, long, const QString &object) { hit = object; };
    const rt::place header = list.cell_place(0, "je_t");
    const QPoint right_line(rt::units::x_to_pixels(header.x + header.width), rt::units::y_to_pixels(header.y) + 5);
    click(list.host_window().host_widget()->mapToGlobal(right_line));
    EXPECT_EQ(hit, "je_t") << "a header's border is its own";
}

TEST_F(grids, keep_the_current_row_when_a_click_is_answered_with_1)
{
    fill_list(5);
    bool keeps = false;
    QStringList pressed;
    // The first click returns 0 and makes row 3 current. The second returns 1, so row 4 is
    // reported to the handler but does not become current.
    window->dw_list.clicked += [&](int, int, long row, const QString &object) {
        pressed << QString::number(row) + object;
        return int(keeps);
    };
    click(window->dw_list, 3, "nsrmc");
    keeps = true;
    click(window->dw_list, 4, "nsrmc");
    EXPECT_EQ(window->dw_list.current_row(), 3);
    EXPECT_EQ(pressed, QStringList({"3nsrmc", "4nsrmc"}));
}

TEST_F(grids, pick_from_a_list_that_follows_the_typing)
{
    rt::store names("d_names");
    fill_names(names);
    rt::grid &form = window->dw_main;
    form.insert_row();
    ASSERT_EQ(form.list("nsrsbh"), nullptr);
    ASSERT_TRUE(names.share(*form.list("nsrmc")));
    QStringList happened;
    form.dropdown += [&](const QString &column) { happened << "dropdown " + column + " " + QString(form.text(1, column)); };
    form.itemchanged += [&](long, const QString &, const QString &text) { happened << text; };
    form.editchanged += [&](long, const QString &, const QString &text) {
        // The filter is set on the store that the list shares, so the list narrows with it. The
        // text is captured by value, which keeps the filter independent of the handler's argument.
        names.filter([text](const rt::row &one) { return QString(one.text("nsrmc")).contains(text); });
    };

    click(form, 1, "nsrmc");
    type("上");
    // The list opens while 上 is still pending. The handler reads null from the row, so its entry
    // ends in an empty text.
    press("Alt+Down");
    type("海仓");
    EXPECT_EQ(form.edited_text(), QString("上海仓")) << "the open list leaves the field its text";
    EXPECT_EQ(form.list("nsrmc")->row_count(), 1);
    press(rt::key_enter);
    EXPECT_EQ(happened, QStringList({"dropdown nsrmc "})) << "the pending text was not accepted, nothing was picked";
    pick(form, 1);
    EXPECT_EQ(form.text(1, "nsrmc"), QString("上海仓储"));
    EXPECT_EQ(form.edited_text(), QString("上海仓储"));
    EXPECT_EQ(happened, QStringList({"dropdown nsrmc ", "上海仓储"}));
    press("Ctrl+A");
    type("自由填写");
    press(rt::key_tab);
    EXPECT_EQ(form.text(1, "nsrmc"), QString("自由填写")) << "the column takes what no row holds";
}

TEST_F(grids, show_matches_while_typing_for_keys_to_choose)
{
    rt::store names("d_names");
    fill_names(names);
    rt::grid &form = window->dw_main;
    form.insert_row();
    names.share(*form.list("nsrmc"));
    QList<int> keys;
    form.keydown += [&](int key, int) { keys << key; };
    form.editchanged += [&](long, const QString &, const QString &text) {
        names.filter([text](const rt::row &one) { return QString(one.text("nsrmc")).contains(text); });
        form.show_matches();
    };
    click(form, 1, "nsrmc");
    type("上");
    // Read while the filter for 上 holds, so this is the first match and not the first of all
    // names. Down chooses it later, after the same sign has been typed again.
    const QString first = names.text(1, "nsrmc");
    press(rt::key_tab);
    EXPECT_EQ(form.text(1, "nsrmc"), QString("上")) << "nothing was chosen";
    press("Shift+Tab");
    type("上");
    press(rt::key_down);
    press(rt::key_tab);
    EXPECT_EQ(form.text(1, "nsrmc"), first);
    EXPECT_EQ(form.current_column(), "nsrsbh");
    keys.clear();
    press("Ctrl+1");
    EXPECT_EQ(keys.count('1'), 1) << "once, though the field does nothing with it";
}

TEST_F(grids, pick_the_entry_that_keys_spell)
{
    rt::store rates("d_rates");
    // The order counts, since arrows walk through the rows: the one after 6 is 3, and 11 comes
    // first.
    for (const char *entry : {"11", "6", "3", "1.5"}) rates.set(rates.insert_row(), "slv", rt::decimal::parse(entry));
    rt::grid &form = window->dw_main;
    form.set_definition("d_vehicle");
    form.insert_row();
    ASSERT_TRUE(rates.share(*form.list("slv")));
    QStringList taken;
    form.itemchanged += [&](long, const QString &, const QString &text) { taken << text; };

    const auto rate_after = [&](const QString &keys) {
        form.set(1, "slv", 7); // which is no entry
        form.set_focus_at(1, "slv");
        // Every run begins at 7, which is not in the list, so a result of 7 means that nothing is
        // picked in the end. The wait before the keys ends any spelling left over from an earlier
        // run.
        pass(2);
        for (const QString &one : keys.split(' ')) one == "pause" ? pass(1) : press(one);
        return QString(form.text(1, "slv"));
    };
    // Keys add up to one text, and its entry is picked as soon as they match. "1" matches nothing,
    // "1 1" gives 11. "6 3" spells 63, so the 7 from before comes back, and Backspace returns to
    // 6. A pause starts afresh: "6 pause 9" keeps the 6. The first arrow after spelling confirms
    // the entry, the second moves on, so "6 Down Down" gives 3. After "6 7" the value is 7 again,
    // and Down starts at the first row, 11.
    const std::pair<const char *, QString> cases[] = {
        {"6", "6"},           {"1", "7"},
        {"1 1", "11"},        {"1 . 5", "1.5"},
        {"6 . 0 0", "6"},     {"6 %", "6"},
        {"6 3 7 4 8", "7"},   {"Shift+A 6", "7"},
        {"A Shift 6", "7"},   {"6 7 Backspace", "6"},
        {"6 Backspace", "7"}, {"6 pause 3", "3"},
        {"6 pause 9", "6"},   {"6 Delete 3", "3"},
        {"6 Down 6", "6"},    {"6 Tab Shift+Tab 3", "3"},
        {"Alt+Down 6", "6"},  {"Alt+Down Down 1 Return", "11"},
        {"Ctrl+6", "7"},      {"6 Down", "6"},
        {"6 Up", "6"},        {"6 Down Down", "3"},
        {"6 7 Down", "11"},   {"6 pause Down", "6"},
        {"6 Home Down", "3"}, {"6 Alt+Down Down Return", "3"},
    };
    for (const auto &[keys, rate] : cases) EXPECT_EQ(rate_after(keys), rate) << keys;

    taken.clear();
    // The 6 is picked at once, 67 brings the 7 back and 674 changes nothing more, hence two
    // changes. The 3 from the number pad then continues the same text to 6743, so it does not pick
    // the entry 3.
    rate_after("6 7 4");
    EXPECT_EQ(taken, QStringList({"6", "7"})) << "as it is picked";
    press(rt::key_numpad0 + 3);
    EXPECT_EQ(form.text(1, "slv"), "7");
    rate_after("pause");
    queue("6");
    // Repeats of a held key must not be added to the text: 666 is no entry and would bring the 7
    // back.
    queue_repeats("6", 2);
    settle();
    EXPECT_EQ(form.text(1, "slv"), "6") << "however long it is held";
    rate_after("6");
    // The spelling remembers 7 as the value to go back to. Once code has written 11, the failed 69
    // must not restore that older value.
    form.set(1, "slv", 11);
    press("9");
    EXPECT_EQ(form.text(1, "slv"), "11") << "what code has written meanwhile stays";
    rate_after("6");
    // Looking away does not count as leaving the cell, so the arrow still confirms the 6. Moving
    // the focus to the list and back does, and there the arrow goes on to 3.
    look_away();
    press(rt::key_down);
    EXPECT_EQ(form.text(1, "slv"), "6") << "the first arrow takes what was spelled";
    rate_after("6");
    window->dw_list.set_focus();
    form.set_focus();
    press(rt::key_down);
    EXPECT_EQ(form.text(1, "slv"), "3") << "unless he has left the cell";

    form.set_scroll_bars(false, true);
    while (form.row_count() < 20) form.insert_row();
    rate_after("pause");
    qobject_cast<QAbstractScrollArea *>(form.widget())->verticalScrollBar()->setValue(600);
    // The three digits have to stay one text although the view scrolls at the first. If the
    // scrolling began a new one, 3 would be picked and the 7 after it would leave it there.
    for (const char digit : {'6', '3', '7'}) press(digit);
    EXPECT_EQ(form.text(1, "slv"), "7") << "also where the first key brings the cell back into view";

    form.itemchanged += [](long, const QString &, const QString &text) {
        if (text == "6") rt::message_box("提示信息", "税率已改");
    };
    expect_message("税率已改");
    // The box appears at the 6 and ends the spelling. The 3 then stands alone and is picked; as 63
    // it would have brought the 7 back.
    EXPECT_EQ(rate_after("6 3"), "3") << "nobody goes on behind a box";

    rate_after("pause");
    // The handler lasts longer than the pause of one second that splits a spelling above. The two
    // queued keys must still make 11, so the time spent in a handler cannot count as a pause.
    form.keydown += [] { rt::current_clock().sleep_ms(1500); };
    queue("1 1");
    settle();
    EXPECT_EQ(form.text(1, "slv"), "11") << "however long the program is busy between two keys";
}

/// The display sends a click to what stood there when it was made.
TEST_F(grids, enter_the_field_that_a_click_hits_whatever_becomes_of_the_list_above_it)
{
    rt::store names("d_names");
    fill_names(names);
    rt::grid &form = window->dw_main;
    names.share(*form.list("nsrmc"));
    form.editchanged += [&](long, const QString &column, const QString &text) {
        if (column != "nsrmc") return;
        names.filter([text](const rt::row &one) { return QString(one.text("nsrsbh")).contains(text); });
        form.show_matches();
    };
    // Types into nsrmc, waits, and then queues the keys and a click on nsrsbh, the field below,
    // before any of them is handled. The result joins what nsrmc holds with what the open field
    // shows after a final 7, and so tells where the click went.
    const auto enter = [&](const QString &text, double seconds, const QString &keys) {
        form.reset();
        form.insert_row();
        click(form, 1, "nsrmc");
        type(text);
        pass(seconds);
        if (!keys.isEmpty()) queue(keys);
        queue_click(form, 1, "nsrsbh");
        settle();
        type("7");
        return QString(form.text(1, "nsrmc") + "|" + form.edited_text());
    };
    // The digit 1 matches all three numbers and opens the list, while 1x matches none and closes
    // it before the click is handled. The click then reaches the field beneath. After a tenth of a
    // second it does so as well, but after a full second it picks the entry it hits.
    EXPECT_EQ(enter("1", 1, "x"), "1x|7") << "the last key has closed the list";
    EXPECT_EQ(enter("1", 1, "Escape"), "1|7");
    EXPECT_EQ(enter("1", 1, "Down Return"), "北京货运|7");
    EXPECT_EQ(enter("1", 0.1, ""), "1|7") << "nobody has seen the list yet";
    EXPECT_EQ(enter("1", 1, ""), "北京货运|7") << "an entry was picked";

    form.keydown += [](int key, int) {
        if (key == rt::key_f1) rt::message_box("提示", "帮助");
    };
    expect_message("帮助");
    // The box takes the click, so the focus stays in nsrmc and the 7 follows the 1 there.
    EXPECT_EQ(enter("1", 1, "F1"), "1|17") << "nothing is reached beneath a box";
}

TEST_F(grids, show_one_store_in_two_windows)
{
    rt::store names("d_names");
    fill_names(names);
    auto *other = dynamic_cast<w_other *>(rt::open_window("w_other"));
    for (w_grids *one : {window, static_cast<w_grids *>(other)}) {
        one->dw_main.insert_row();
        one->dw_list.set_definition("d_names");
        ASSERT_TRUE(names.share(*one->dw_main.list("nsrmc")) && names.share(one->dw_list));
    }
    // Leaves two of the three rows. The insert through the other window makes them three, with the
    // new one last and visible although it does not match, and the delete makes them two again.
    // Each step is done on one sharer and checked on another.
    names.filter([](const rt::row &one) { return QString(one.text("nsrmc")).contains("上海"); });
    other->dw_list.insert_row();
    other->dw_list.set(3, "nsrmc", "新加的");
    EXPECT_EQ(window->dw_main.list("nsrmc")->text(3, "nsrmc"), QString("新加的"));
    names.delete_row(1);
    EXPECT_EQ(other->dw_main.list("nsrmc")->row_count(), 2);

    // Closing one of the windows must leave the rows to those that still share them; the new name
    // is then picked from row 2.
    other->close_window();
    settle();
    EXPECT_EQ(window->dw_list.row_count(), 2);
    window->dw_main.set_focus_at(1, "nsrmc");
    pick(window->dw_main, 2);
    EXPECT_EQ(window->dw_main.text(1, "nsrmc"), QString("新加的"));
}

TEST_F(grids, print_their_header_on_every_page)
{
    fill_list(200);
    window->dw_list.set_page({.paper = 9});
    // The reader ends each page with a form feed, so splitting there gives the pages, and the
    // empty part after the last one is dropped.
    const QStringList pages = printed(window->dw_list, {"-layout"}).split('\f', Qt::SkipEmptyParts);
    EXPECT_EQ(pages.size(), 4);
    for (const QString &page : pages) EXPECT_TRUE(page.contains("发票代码")) << page.toStdString();
    EXPECT_EQ(rt::print(window->dw_list), -1) << "no printer";
}

TEST_F(grids, give_a_long_text_the_height_that_it_needs)
{
    rt::definition names;
    names.columns = {rt::text_column("nsrmc", 200)};
    rt::lay_out_list(names, {{"", "nsrmc", 727, {.auto_height = true}}});
    rt::store rows(names);
    constexpr int shortest = 12, longest = 60;
    for (int length = shortest; length <= longest; ++length) {
        // The last sign of each text occurs nowhere else in it. If a row were too low, its last
        // line would be cut off and the count would fall short of the 49 lengths from 12 to 60.
        rows.set(rows.insert_row(), "nsrmc", QString(length, u'东') + "末");
        rows.set(rows.insert_row(), "nsrmc", QString(length, 'M') + "z");
    }
    const QString pages = printed(rows, {"-raw"});
    for (const QString last : {"末", "z"}) EXPECT_EQ(pages.count(last), longest - shortest + 1) << qPrintable(last);
    // The first row has twelve signs and the final one, 13 in all, and it has to stay on one line.
    EXPECT_EQ(pages.section('\n', 0, 0).size(), 13) << "a single line may stick out a little";
}

TEST_F(grids, tell_when_their_pages_could_not_be_written)
{
    fill_list(3);
    const QTemporaryDir folder;
    qputenv("PRINT_TO", folder.path().toUtf8());
    // By default this signal ends the process; once it is ignored, the write fails with an error
    // that the printing can report.
    signal(SIGXFSZ, SIG_IGN); // no file may grow beyond this, which a write meets just as it meets a full disk
    rlimit before {};
    getrlimit(RLIMIT_FSIZE, &before);
    // Lowers just the soft limit. The hard limit stays as it was, because a process without
    // privileges could not raise it again, and the old value has to come back before other tests
    // write files.
    const rlimit small {100, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    EXPECT_EQ(rt::print(window->dw_list), -1);
    setrlimit(RLIMIT_FSIZE, &before);
    qunsetenv("PRINT_TO");
    // What was written before the failure must be removed too, so that no broken PDF is left
    // behind.
    EXPECT_TRUE(QDir(folder.path()).isEmpty());
}

TEST_F(grids, print_each_value_at_its_place_on_the_paper)
{
    rt::definition stock;
    stock.columns = {rt::text_column("jddm", 20)};
    stock.detail = {2284, {rt::field("jddm", {3200, 1600, 677, 68}, {.face = "Courier New", .size = 12})}};
    rt::store invoice(stock);
    invoice.insert_row();
    invoice.set(1, "jddm", "3100143730");
    invoice.set_page({.paper = 256, .width_mm = 300, .height_mm = 177, .left = 100, .top = 50});

    const QString page = printed(invoice, {"-bbox"});
    // Takes the first number given under a name. The page holds a single word, so the first box is
    // the value looked for. A name that is not found gives 0 and fails the comparison.
    const auto number = [&](const QString &name) { return QRegularExpression(name + "=\"([0-9.]+)\"").match(page).captured(1).toDouble(); };
    constexpr double points_per_pixel = 0.75, points_per_mm = 72 / 25.4;
    EXPECT_NEAR(number("width"), 300 * points_per_mm, 1);
    EXPECT_NEAR(number("height"), 177 * points_per_mm, 1);
    // 3200 units across are 700 pixels, or 525 points, and the left margin of 100 counts as 10 mm,
    // or 28.3 points, so the text has to begin near 553.3.
    EXPECT_NEAR(number("xMin"), 700 * points_per_pixel + 10 * points_per_mm, 0.3);
    const double middle = (number("yMin") + number("yMax")) / 2;
    // 1600 units down are 400 pixels, and half of the field's 68 units adds about 8. With the top
    // margin of 5 mm the middle lies near 320.2 points; the wider tolerance allows for the height
    // that the font gives its box.
    EXPECT_NEAR(middle, 408 * points_per_pixel + 5 * points_per_mm, 1.5);
}
