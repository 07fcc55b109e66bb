/*
 * Checks the list of users: filtering, ticking, opening the form for a change, and deleting. The
 * fixture stores five users and logs ADMIN in before it opens the list, so rows 1 to 5 are ADMIN,
 * BOSS, KP1, KP2 and KP3 at the start of each test. Tests tick rows by number and compare both the
 * rows shown and the table, since the two can differ while others write to it.
 */
#include "tests/hub/hub_users.h"

#include "hubadmin/w_xtgl_yhxx.h"
#include "hubadmin/w_xtgl_yhxx_zjxg.h"
#include "runtime/windows/keys.h"

using namespace rt::testing;

namespace {

class user_list : public hub_users
{
protected:
    static w_xtgl_yhxx &opened_by_administrator()
    {
        add_user("ADMIN", "secret", "1");
        add_user("BOSS", "x", "1");
        for (const char *clerk : {"KP1", "KP2", "KP3"}) add_user(clerk, "x");
        gs_yhid = "ADMIN";
        gs_yhkl = "secret";
        return opened<w_xtgl_yhxx>("w_xtgl_yhxx");
    }

    // A click on xzbz toggles it, so ticking a row twice takes the tick away: after {3, 4} and
    // then {4}, KP1 alone is left.
    void tick(std::initializer_list<long> rows)
    {
        for (const long row : rows) click(list.dw_show, row, "xzbz");
    }

    static void expect_form(const QString &parameter)
    {
        expect_window("w_xtgl_yhxx_zjxg", [parameter](rt::window &form) {
            EXPECT_EQ(*form.parameter<QString>(), parameter);
            form.close_window();
        });
    }

    QString shown() const { return listed(list.dw_show, "yhid"); }
    static QString in_table() { return listed("SELECT yhid FROM tskyhxx ORDER BY yhid"); }

    // The initializer runs after the base class is constructed and before the test body, so the
    // list already shows the users when a test begins.
    w_xtgl_yhxx &list = opened_by_administrator();
};

TEST_F(user_list, filters_by_type_and_keeps_the_filter_after_a_user_was_added)
{
    EXPECT_EQ(shown(), "ADMIN,BOSS,KP1,KP2,KP3");
    EXPECT_TRUE(list.cb_exit.has_focus());
    click(list.rb_admin);
    EXPECT_EQ(shown(), "ADMIN,BOSS");
    click(list.rb_normal);
    click(list.cb_select);
    EXPECT_TRUE(list.cb_del.is_enabled());

    expect_window<w_xtgl_yhxx_zjxg>("w_xtgl_yhxx_zjxg", [](w_xtgl_yhxx_zjxg &form) {
        for (const char *field : {"kp4", "赵六", "x"}) {
            type(field);
            press(rt::key_tab);
        }
        confirm(form.cb_save, "是否保存数据？", "数据保存成功！");
        form.close_window();
    });
    // Adding reads the list again under the current filter. The ticks set by cb_select are gone,
    // so its label and the two buttons return to their first state.
    click(list.cb_add);
    EXPECT_EQ(shown(), "KP1,KP2,KP3,KP4");
    EXPECT_EQ(list.cb_select.text(), "全选[&A]");
    EXPECT_FALSE(list.cb_del.is_enabled() || list.cb_modify.is_enabled());
}

TEST_F(user_list, changes_one_user_and_the_own_record_only_with_the_password)
{
    tick({3, 4});
    expect_message("请选择一条记录进行修改！");
    click(list.cb_modify);
    tick({4});
    expect_form("20KP1");
    click(list.cb_modify);

    tick({1});
    const auto answer = [](const QStringList &entries) {
        expect_window("w_xtgl_yhxx_sfyz", [entries](rt::window &) {
            for (const QString &entry : entries) {
                type(entry);
                press("Alt+O");
            }
        });
    };
    // Case and a trailing blank count in the password. After three wrong entries no form is
    // expected.
    answer({"Secret", "secret ", ""});
    click(list.cb_modify);
    answer({"x", "secret"});
    expect_form("21ADMIN");
    click(list.cb_modify);

    tick({1});
    // ADMIN's password becomes that of BOSS, "x", while the session still holds "secret". The
    // check must follow the table, so the old one is refused and the new one opens the form.
    change("UPDATE tskyhxx SET yhkl = (SELECT yhkl FROM tskyhxx WHERE yhid = 'BOSS') WHERE yhid = 'ADMIN'");
    answer({"secret", "x"});
    expect_form("21ADMIN");
    click(list.cb_modify);
}

TEST_F(user_list, deletes_the_ticked_users_but_never_the_operator)
{
    tick({1, 3, 5});
    expect_message("用户ＩＤ：ADMIN 是当前登陆用户，不能被删除！", "错误信息");
    click(list.cb_del);
    // This unticks ADMIN; KP1 and KP3 stay ticked through the refusal and the answer no, and are
    // deleted below.
    tick({1});
    expect_question("是否删除所选记录？", rt::answer::no);
    click(list.cb_del);
    EXPECT_EQ(in_table(), "ADMIN,BOSS,KP1,KP2,KP3");

    confirm(list.cb_del, "是否删除所选记录？", "数据删除成功！");
    EXPECT_EQ(shown(), "ADMIN,BOSS,KP2");
    EXPECT_EQ(in_table(), "ADMIN,BOSS,KP2");
    EXPECT_FALSE(list.cb_del.is_enabled());
}

TEST_F(user_list, two_administrators_cannot_delete_each_other)
{
    tick({2, 3});
    // The operator's own row disappears first. The deletion must then fail as a whole: BOSS and
    // KP1 stay, and the list is read again without ADMIN.
    change("DELETE FROM tskyhxx WHERE yhid = 'ADMIN'");
    confirm(list.cb_del, "是否删除所选记录？", "数据删除失败！");
    EXPECT_EQ(in_table(), "BOSS,KP1,KP2,KP3");
    EXPECT_EQ(shown(), "BOSS,KP1,KP2,KP3");
}

TEST_F(user_list, tells_of_a_failed_read)
{
    change("DROP TABLE tskyhxx");
    expect_message("查询数据失败！", "提示信息");
    click(list.rb_all);
    EXPECT_EQ(shown(), "");
    EXPECT_FALSE(list.cb_select.is_enabled());
}

} // namespace
