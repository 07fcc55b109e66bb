#include "ftcatalog/w_cyxx_nsrsbh.h"
#include "ftcatalog/w_cyxx_nsrsbh_zjxg.h"
#include "globals.h"
#include "runtime/keys.h"
#include "runtime/testing.h"

#include <gtest/gtest.h>

using namespace rt::testing;

namespace {

const rt::registered<w_cyxx_nsrsbh> list_window("w_cyxx_nsrsbh");
const rt::registered<w_cyxx_nsrsbh_zjxg> form_window("w_cyxx_nsrsbh_zjxg");

/// Where the focus goes as the operator presses a key again and again.
std::string visited(rt::window &in, int key, int times)
{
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
        EXPECT_EQ(visited(window, rt::key_page_up, 2), "cb_modify cb_del");

        int presses = 0;
        window.cb_del.clicked += [&presses] { ++presses; };
        press(rt::key_enter);
        EXPECT_EQ(presses, 1);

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

} // namespace
