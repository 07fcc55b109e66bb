/*
 * Works the form that adds or changes a user with simulated keys and clicks, then compares the row
 * in tskyhxx and the session globals with what was entered. Expected boxes and windows are queued
 * first and the action that raises them follows, so an expectation placed after its click would
 * come too late. The form's parameter chooses the task: "1" adds a user, "20" plus an id changes
 * another user's record, and "21" plus an id changes the operator's own.
 */
#include "tests/hub/hub_users.h"

#include "hubadmin/w_xtgl_yhxx_zjxg.h"
#include "runtime/core/files.h"
#include "runtime/windows/keys.h"

using namespace rt::testing;

namespace {

class user_form : public hub_users
{
protected:
    // The work is registered before the window opens, because it has to run while open_response is
    // still waiting for the form to close. The cast is to a reference, so a window of another
    // class throws instead of handing on a null pointer. A form that closes without a response
    // yields "none".
    static QString in_form(const QString &parameter, const std::function<void(w_xtgl_yhxx_zjxg &)> &work)
    {
        expect_window("w_xtgl_yhxx_zjxg", [&](rt::window &opened) { work(dynamic_cast<w_xtgl_yhxx_zjxg &>(opened)); });
        return rt::open_response("w_xtgl_yhxx_zjxg", parameter).value_or("none");
    }

    // Suits saves that get past the field checks: the question comes first, the result second. A
    // field that breaks a rule brings its message without the question.
    static void save(w_xtgl_yhxx_zjxg &form, const QString &told)
    {
        expect_question("是否保存数据？", rt::answer::yes);
        expect_message(told);
        click(form.cb_save);
    }

    // The old text is selected and deleted first, so that an empty text really empties the field
    // instead of leaving the former value.
    static void retype(w_xtgl_yhxx_zjxg &form, const QString &column, const QString &text)
    {
        click(form.dw_show, 1, column);
        press("Ctrl+A");
        press(rt::key_delete);
        type(text);
    }
};

TEST_F(user_form, the_first_user_is_an_administrator_entered_by_keyboard_alone)
{
    EXPECT_EQ(in_form("1",
                      [](w_xtgl_yhxx_zjxg &form) {
                          EXPECT_FALSE(form.cb_save.is_enabled());
                          type("chef");
                          press(rt::key_enter);
                          type("王五");
                          press(rt::key_enter);
                          type("Geheim 1");
                          press(rt::key_enter);
                          EXPECT_EQ(form.dw_show.current_column(), "isenter") << "the type is fixed";
                          // Three presses leave the remaining fields. The boxes are queued after
                          // them because it is the fourth press that saves.
                          for (int i = 0; i < 3; ++i) press(rt::key_enter);
                          expect_question("是否保存数据？", rt::answer::yes);
                          expect_message("数据保存成功！");
                          press(rt::key_enter);
                          EXPECT_FALSE(form.cb_save.is_enabled());
                          press("Alt+B");
                      }),
              "1");
    // The id was typed as "chef" but is found as "CHEF", while the password keeps its case and its
    // blank.
    EXPECT_EQ(stored("CHEF", "yhmc, yhkl, yhlx, isenter, fpsyzs, bssyts, isidkl, xzbz"), "王五,Geheim 1,1,1,5,5,10,0");
}

TEST_F(user_form, a_taken_id_is_refused_and_a_corrected_one_added)
{
    add_user("KP01", "x");
    in_form("1", [](w_xtgl_yhxx_zjxg &form) {
        retype(form, "yhid", "kp01");
        // The blank in front and the zero-width space behind must both vanish: the name is stored
        // as plain "李四".
        retype(form, "yhmc", " 李四\u200B");
        retype(form, "yhkl", "secret");
        save(form, "数据保存失败！");
        // A refused save keeps what was typed, so that correcting the id is enough for the next
        // attempt.
        EXPECT_EQ(form.dw_show.text(1, "yhkl"), "secret");
        retype(form, "yhid", "kp02");
        save(form, "数据保存成功！");
        retype(form, "yhid", "kp03\u00A0");
        save(form, "数据保存成功！");
        click(form.cb_back);
    });
    EXPECT_EQ(stored("KP01", "yhmc"), "王 五");
    EXPECT_EQ(stored("KP02", "yhmc"), "no such user") << "the stored row got the new id";
    EXPECT_EQ(stored("KP03", "yhmc, yhkl, yhlx"), "李四,secret,2");
}

TEST_F(user_form, tells_what_to_do_once_the_database_was_removed)
{
    in_form("1", [](w_xtgl_yhxx_zjxg &form) {
        retype(form, "yhid", "kp01");
        retype(form, "yhmc", "李四");
        retype(form, "yhkl", "secret");
        // On Linux a removed file stays usable to a process that has it open, so a save could seem
        // to succeed and yet be lost. The form has to notice this and say so.
        ASSERT_TRUE(rt::remove_file("database/vorn.db"));
        save(form, "数据保存失败！数据库文件已被移走或替换，请退出程序后重新登录！");
        expect_question("数据已被修改，是否保存？", rt::answer::no);
        click(form.cb_back);
    });
}

TEST_F(user_form, the_own_record_changes_the_session_and_others_do_not)
{
    add_user("CHEF", "old", "1");
    add_user("KP01", "old");
    gs_yhid = "CHEF";
    gs_yhmc = gs_yhkl = "old";
    EXPECT_EQ(in_form("20KP01",
                      [](w_xtgl_yhxx_zjxg &form) {
                          EXPECT_EQ(form.dw_show.current_column(), "yhmc");
                          retype(form, "yhkl", "new");
                          save(form, "数据保存成功！");
                          click(form.cb_back);
                      }),
              "1");
    EXPECT_EQ(stored("KP01", "yhkl, isidkl"), "new,10");
    EXPECT_EQ(gs_yhkl, "old");

    in_form("21CHEF", [](w_xtgl_yhxx_zjxg &form) {
        retype(form, "yhmc", "赵六");
        retype(form, "yhkl", "new");
        retype(form, "fpsyzs", "12");
        // Leaving with unsaved changes asks its own question; yes saves at once, without the usual
        // question of the save button.
        expect_question("数据已被修改，是否保存？", rt::answer::yes);
        expect_message("数据保存成功！");
        click(form.cb_back);
    });
    // The joined text reads as id CHEF, name 赵六, password new, type 1 and fpsyzs 12.
    EXPECT_EQ(gs_yhid + gs_yhmc + gs_yhkl + gs_yhlx + QString::number(gl_fpsyzs), "CHEF赵六new112");
}

TEST_F(user_form, what_others_changed_meanwhile_stays)
{
    add_user("KP01", "old", "2", "10");
    in_form("20KP01", [](w_xtgl_yhxx_zjxg &form) {
        // KP02 is there to lend its password: yhkl holds cipher text, so the UPDATE copies a value
        // that can be deciphered instead of writing a plain one.
        add_user("KP02", "chosen meanwhile");
        EXPECT_TRUE(
            rt::sqlca.execute("UPDATE tskyhxx SET isidkl = '11', yhkl = (SELECT yhkl FROM tskyhxx WHERE yhid = 'KP02') WHERE yhid = 'KP01'")
            && rt::sqlca.commit());
        retype(form, "yhmc", "赵六");
        save(form, "数据保存成功！");
        EXPECT_EQ(stored("KP01", "yhmc, yhkl, isidkl"), "赵六,chosen meanwhile,11");
        // The form had read "old" when it opened, so comparing values would find no change here.
        // Typing alone must count: the password is written and isidkl goes from 11 to 10.
        retype(form, "yhkl", "old");
        save(form, "数据保存成功！");
        click(form.cb_back);
    });
    EXPECT_EQ(stored("KP01", "yhkl, isidkl"), "old,10") << "but for a password that is typed, though it stood there";
}

TEST_F(user_form, a_new_password_is_not_filled_in_at_the_login)
{
    // Each entry holds the id, the isidkl set while the form is open, and the isidkl expected
    // after the save. 11 becomes 10 and 00 stays 00, so the second digit is cleared and the first
    // is kept from the table, not from the form.
    for (const auto &[id, flags, left] : {std::array {"KP01", "11", "10"}, {"KP02", "00", "00"}}) {
        add_user(id, "old", "2", "00");
        in_form("20" + QString(id), [&](w_xtgl_yhxx_zjxg &form) {
            change("UPDATE tskyhxx SET isidkl = '" + QString(flags) + "'"); // he logs in meanwhile
            retype(form, "yhkl", "new");
            save(form, "数据保存成功！");
            click(form.cb_back);
        });
        EXPECT_EQ(stored(id, "yhkl, isidkl"), "new," + QString(left));
    }
}

TEST_F(user_form, an_account_without_a_password_gets_none_by_itself)
{
    add_user("KP01", {});
    in_form("20KP01", [](w_xtgl_yhxx_zjxg &form) {
        // The cursor starts in yhmc, so two presses pass through the password field without
        // typing. That must not turn the null into an enciphered empty text.
        press(rt::key_enter);
        press(rt::key_enter);
        retype(form, "yhmc", "赵六");
        save(form, "数据保存成功！");
        click(form.cb_back);
    });
    EXPECT_EQ(stored("KP01", "yhmc, yhkl"), "赵六,null");
}

TEST_F(user_form, an_unreadable_password_locks_the_form)
{
    add_user("KP01", "x");
    EXPECT_TRUE(rt::sqlca.execute("UPDATE tskyhxx SET yhkl = 'no cipher text'") && rt::sqlca.commit());
    // The message comes while the form is still opening, so it is queued before in_form and not
    // inside the work.
    expect_message("读取数据失败！", "错误信息");
    in_form("20KP01", [](w_xtgl_yhxx_zjxg &form) {
        EXPECT_FALSE(form.cb_save.is_enabled() || form.dw_show.is_enabled());
        click(form.cb_back);
    });
}

TEST_F(user_form, each_rule_names_its_field)
{
    // An empty message marks a text that is accepted. Lengths count two for a Chinese character
    // and one for a digit or Latin letter: nine characters and "12a" make 21 and are refused, nine
    // and "1a" make 20 and pass. The last row of each column is valid, so that its value does not
    // disturb the rows of the next column.
    struct rule
    {
        const char *column, *text, *message;
    };
    // clang-format off
    const rule rules[] = {
        {"yhid",   "  ",                     "用户ＩＤ内容不能为空！"},
        {"yhid",   "　　",                   "用户ＩＤ内容不能为空！"},
        {"yhid",   "一二三四五六七八九12a", "用户ＩＤ内容最长不超过２０个字符与数字或１０个汉字！"},
        {"yhid",   "䶮",                     "用户ＩＤ含有无法识别的字符：䶮！"},
        {"yhid",   "一二三四五六七八九1a",  ""},
        {"yhmc",   "",                       "用户名称内容不能为空！"},
        {"yhmc",   "一二三四五六七八九十一", "用户名称内容最长不超过２０个字符与数字或１０个汉字！"},
        {"yhmc",   "　　",                   "用户名称内容不能为空！"},
        {"yhmc",   "刘䶮",                   "用户名称含有无法识别的字符：䶮！"},
        {"yhmc",   "一二三四五六七八九十",   ""},
        {"yhkl",   "a䶮",                    "用户口令含有无法识别的字符！"},
        {"yhkl",   "a龙",                    ""},
        {"fpsyzs", "0",                      "发票剩余张数为１－９９９９的数！"},
        {"fpsyzs", "9999",                   ""},
        {"bssyts", "",                       "报税剩余天数为１－９９９９的数！"},
        {"bssyts", "1",                      ""},
    };
    // clang-format on
    add_user("CHEF", "x", "1");
    in_form("1", [&](w_xtgl_yhxx_zjxg &form) {
        retype(form, "yhid", "kp01");
        retype(form, "yhmc", "李四");
        for (const rule &one : rules) {
            retype(form, one.column, one.text);
            const bool is_valid = *one.message == 0;
            // A valid text is recognised by the question being reached; answering no keeps the
            // form open and the table unchanged for the next row.
            if (is_valid)
                expect_question("是否保存数据？", rt::answer::no);
            else
                expect_message(one.message, "错误信息");
            click(form.cb_save);
            EXPECT_TRUE(is_valid || form.dw_show.current_column() == one.column) << one.message;
        }
        expect_question("数据已被修改，是否保存？", rt::answer::no);
        click(form.cb_back);
    });
    EXPECT_EQ(stored("KP01", "yhid"), "no such user");
}

} // namespace
