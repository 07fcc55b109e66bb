/*
 * Drives real windows with keys and clicks and checks what the shared controls make of them: focus
 * order, sorting, opening an invoice's details, and being set up a second time. The first two
 * tests hand their steps to expect_window before they open a catalog window, and those steps close
 * it again. The others share a fixture that opens a small window defined here. A second window
 * defined here stands in for the invoice details and leaves what it was opened with in a global
 * that the test reads.
 */
#include "ftcatalog/w_cyxx_nsrsbh.h"
#include "ftcatalog/w_cyxx_nsrsbh_zjxg.h"
#include "globals.h"
#include "runtime/testing/testing.h"
#include "runtime/windows/keys.h"

#include <gtest/gtest.h>

using namespace rt::testing;

namespace {

/// Where the focus goes as the operator presses a key again and again.
std::string visited(rt::window &in, int key, int times)
{
    // The focus is read after each press, so the control that had it at the start is not listed
    // unless the keys lead back to it.
    QStringList names;
    for (int i = 0; i < times; ++i) {
        press(key);
        names << in.focused()->own_name();
    }
    return names.join(' ').toStdString();
}

void add_party(rt::store &rows, const QString &code, const QString &name)
{
    const long row = rows.insert_row();
    rows.set(row, "bm", code);
    rows.set(row, "nsrmc", name);
    rows.set(row, "xzbz", "0");
    rows.set(row, "syrq", QDateTime(QDate(2012, 5, 7), QTime(8, 0)));
}

TEST(base_window, arrows_and_page_keys_go_round_the_buttons_and_enter_presses_one)
{
    const session running;
    expect_window("w_cyxx_nsrsbh", [](rt::window &opened) {
        auto &window = dynamic_cast<w_cyxx_nsrsbh &>(opened);
        EXPECT_EQ(visited(window, rt::key_down, 5), "cb_select cb_add cb_del cb_modify cb_exit");
        // Five steps down have ended on cb_exit, so two steps back lead over cb_modify to cb_del.
        // That is why Enter below must press cb_del.
        EXPECT_EQ(visited(window, rt::key_page_up, 2), "cb_modify cb_del");

        int presses = 0;
        window.cb_del.clicked += [&presses] { ++presses; };
        press(rt::key_enter);
        EXPECT_EQ(presses, 1);

        // Gives the codes "0001" to "0030". Each row starts with "0" in xzbz, which the click on
        // row 2 below has to turn into "1".
        for (int i = 1; i <= 30; ++i) add_party(window.dw_bm, QString("%1").arg(i, 4, 10, QChar('0')), "北方物流有限公司");
        const long codes = window.tv_bm.insert_last(0, "客户编码");
        window.tv_bm.insert_last(codes, "0001");
        window.tv_bm.expand(codes);
        click(window.dw_bm, 2, "xzbz");
        EXPECT_EQ(window.dw_bm.text(2, "xzbz"), "1");
        window.close_window();
    });
    rt::open_response("w_cyxx_nsrsbh");
    messages();
}

TEST(base_grid, enter_moves_on_only_when_the_operator_wants_it)
{
    const session running;
    expect_window("w_cyxx_nsrsbh_zjxg", [](rt::window &opened) {
        auto &window = dynamic_cast<w_cyxx_nsrsbh_zjxg &>(opened);
        add_party(window.dw_show, "0001", "北方物流");
        window.dw_show.set_focus_at(1, "bm");
        // The same key is tried under both values of this global: with "0" the focus stays in bm,
        // with "1" it goes on to nsrmc.
        gs_isenter = "0";
        press(rt::key_enter);
        EXPECT_EQ(window.dw_show.current_column(), "bm");
        gs_isenter = "1";
        press(rt::key_enter);
        EXPECT_EQ(window.dw_show.current_column(), "nsrmc");
        press(rt::key_page_down);
        EXPECT_EQ(window.dw_show.current_column(), "pyjm");
        press(rt::key_page_up);
        EXPECT_EQ(window.dw_show.current_column(), "nsrmc");
        window.close_window();
    });
    rt::open_response("w_cyxx_nsrsbh_zjxg");
    messages();
}

str_datawindow shown; ///< what the window of an invoice's details was opened with

struct w_details : w_ancestor
{
    w_details() : w_ancestor("w_details", "发票明细", {1202, 800}, rt::window_kind::response)
    {
        open += [this] {
            // The parameter is copied, so the test can still look at it after this window has
            // closed. Closing is posted instead of done within the open event.
            shown = *parameter<str_datawindow>();
            post([this] { close_window(); });
        };
    }
};
const rt::registered<w_details> details_window("w_details");

struct w_list : w_ancestor
{
    w_list() : w_ancestor("w_list", "发票") {}
    // clang-format off
    uo_datawindow    dw {this, "dw", {0, 0, 900, 600}};
    uo_commandbutton cb {this, "cb", {0, 650, 302, 100}, "查询[&Q]"};
    uo_editmask      em {this, "em", {400, 650, 402, 84}, "12", {.mask = "####"}};
    // clang-format on
};
const rt::registered<w_list> list_registration("w_list");

class placed : public testing::Test
{
protected:
    // Members are made in this order, so the session runs before the window opens. The
    // destructor's body closes the window while the session still exists.
    session running;
    w_list &window = dynamic_cast<w_list &>(*rt::open_window("w_list"));
    ~placed() override { window.close_window(); }
};

TEST_F(placed, a_header_sorts_its_column_each_time_the_other_way)
{
    uo_datawindow &grid = window.dw;
    grid.set_definition("d_cyxx_nsrsbh");
    window.set_size({2400, 800});
    grid.resize(2300, 600);
    // The rows go in as 2, 3, 1, an order that is sorted neither way, so each effect of a header
    // click can be told apart: 231 untouched, 123 after the first sort, 321 after the second.
    for (const char *code : {"2", "3", "1"}) add_party(grid, code, "北方物流");
    const auto codes = [&grid] { return (grid.text(1, "bm") + grid.text(2, "bm") + grid.text(3, "bm")).toStdString(); };
    click(grid, 0, "bm_t");
    EXPECT_EQ(codes(), "231") << "sorting is off until it is asked for";
    grid.of_tablesort(true);
    click(grid, 0, "bm_t");
    EXPECT_EQ(codes(), "123");
    // A click in a row selects that row alone, and does not disturb the turn of the sorting: the
    // next header click still reverses it.
    click(grid, 2, "bm");
    EXPECT_TRUE(grid.is_selected(2) && !grid.is_selected(1));
    click(grid, 0, "bm_t");
    EXPECT_EQ(codes(), "321");
}

struct invoice
{
    const char *flag;
    rt::value total;
    const char *kind;
};

TEST_F(placed, the_details_follow_the_invoice_flag_and_its_total)
{
    window.dw.set_definition(
        {.columns = {rt::text_column("jddm", 20), rt::text_column("jdhm", 20), rt::text_column("fpbz", 1), rt::decimal_column("hjje")}});
    // Flag "0" gives kind "1" and flag "2" gives "2". With flag "1" the total decides: below zero
    // gives "3", while zero or no total gives "4". An unknown flag such as "5" gives no kind, yet
    // the invoice's code is still handed over.
    for (const invoice &one : std::initializer_list<invoice> {
             {"0", 100, "1"}, {"2", -100, "2"}, {"1", -100, "3"}, {"1", 0, "4"}, {"1", {}, "4"}, {"5", 100, ""}}) {
        const long row = window.dw.insert_row();
        window.dw.set(row, "jddm", "1100111620");
        window.dw.set(row, "fpbz", one.flag);
        window.dw.set(row, "hjje", one.total);
        // Cleared each time, or the result of the row before could pass for this one's.
        shown = {};
        window.dw.of_show_cxfpmx("w_details", row, "1", true);
        EXPECT_EQ(shown.fpbz.toStdString(), one.kind) << one.flag;
        EXPECT_EQ(shown.fpdm, "1100111620");
        EXPECT_TRUE(shown.print);
    }
    shown = {};
    // Rows count from 1, so 0 stands for no row, and no invoice code may arrive.
    window.dw.of_show_cxfpmx("w_details", 0, "1", true);
    EXPECT_EQ(shown.fpdm, "");
}

TEST_F(placed, set_up_again_a_hidden_control_keeps_all_else)
{
    // Hidden, the button ignores the new caption; the next call shows it again, and only then does
    // the caption change.
    window.cb.of_initial({100, 100, 400, 100}, "保存[&S]", {.visible = false});
    EXPECT_FALSE(window.cb.is_visible());
    EXPECT_EQ(window.cb.text(), "查询[&Q]");

    window.cb.of_initial({100, 100, 0, 0}, "保存[&S]", {.tag = "保存！", .enabled = false});
    EXPECT_TRUE(window.cb.is_visible() && !window.cb.is_enabled());
    EXPECT_EQ(window.cb.text(), "保存[&S]");
    EXPECT_EQ(window.cb.where().y, 650) << "without a size it stays where it stands";

    // The mask "####" from the window's definition gives way to one for a date, which puts the
    // hyphens between the eight typed digits.
    window.em.of_initial({400, 650, 500, 84}, "", {.mask = "yyyy-mm-dd"});
    click(window.em);
    type("20120507");
    EXPECT_EQ(window.em.text(), "2012-05-07");
}

} // namespace
