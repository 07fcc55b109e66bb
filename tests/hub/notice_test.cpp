/*
 * Covers the list of notices and the window with the text of one notice. Rows go straight into
 * tsktzlb as unread, and clicking a title opens the text. It is first fetched from a server run by
 * the test and later shown without one.
 */
#include "tests/hub/hub_users.h"
#include "tests/outside/running_server.h"

#include "hubadmin/w_xtgl_tzcx.h"
#include "hubadmin/w_xtgl_tzmx.h"
#include "outside/office/tax_office.h"

using namespace rt::testing;

namespace {

class notices : public hub_users
{
protected:
    static void list_notice(const QString &id, const QString &published)
    {
        change("INSERT INTO tsktzlb (fplx, id, bt, fbrq, sfyd) VALUES ('09', '" + id + "', '通知', '" + published + ".000000', '0')");
    }

    w_xtgl_tzcx &window = opened<w_xtgl_tzcx>("w_xtgl_tzcx");
};

TEST_F(notices, are_listed_by_whole_days_newest_first)
{
    expect_message("没有找到符合条件的数据！");
    click(window.cb_query);
    // The window starts with the period from 1 to 15 May 2014. The first and last row each miss it
    // by one second.
    list_notice("before", "2014-04-30 23:59:59");
    list_notice("first", "2014-05-01 00:00:00");
    list_notice("last", "2014-05-15 23:59:59");
    list_notice("after", "2014-05-16 00:00:00");
    click(window.cb_query);
    EXPECT_EQ(listed(window.dw_show, "id"), "last,first");

    change("DROP TABLE tsktzlb");
    // The first two dates are refused before any query runs; the third is valid and so reaches the
    // dropped table.
    for (const auto &[last, told] : {std::pair("", "请正确填写终止日期！"), std::pair("2014-04-30", "起始日期不能晚于终止日期！"),
                                     std::pair("2014-05-01", "查询数据失败！")}) {
        window.em_zzrq.set_text(last);
        expect_message(told);
        click(window.cb_query);
    }
}

TEST_F(notices, a_click_fetches_the_text_once_and_marks_the_notice_read)
{
    list_notice(tax_office().notice({.title = "停机", .body = "今晚维护。"}), "2014-05-02 08:00:00");
    click(window.cb_query);
    // No server has been set up yet, so nothing is fetched and the notice stays unread.
    expect_message("网站地址不能为空！");
    click(window.dw_show, 1, "bt");
    EXPECT_EQ(listed("SELECT sfyd FROM tsktzlb"), "0");

    running_server server;
    for (int time = 0; time < 2; ++time) {
        expect_window<w_xtgl_tzmx>("w_xtgl_tzmx", [](w_xtgl_tzmx &detail) {
            EXPECT_EQ(listed(detail.dw_show, "bt") + listed(detail.dw_show, "xzbz"), "停机今晚维护。");
            click(detail.cb_back);
        });
        click(window.dw_show, 1, "bt");
        // The second round has no server, so the text must come from what the first one stored.
        server.stop();
    }
    EXPECT_EQ(listed("SELECT sfyd FROM tsktzlb"), "1");
}

} // namespace
