/*
 * Drives the login window from typed or remembered credentials to the value it closes with: "0"
 * when nobody got in, "1" when a user of type 1 logged in, "2" when a clerk's program was started.
 * Most tests add accounts, work in the window through a callback and then compare that value with
 * the globals or the stored row. Some change the database while the window is open, to show that
 * it goes by the current rows. Where a program is started, a small script records the session it
 * received.
 */
#include "tests/hub/hub_users.h"

#include "ftcommon/suite/launch_argument.h"
#include "hubshell/w_welcome.h"
#include "outside/switchboard/switchboard.h"
#include "runtime/core/files.h"
#include "runtime/windows/keys.h"
#include "tests/other_programs.h"

#include <QFile>

using namespace rt::testing;

namespace {

class hub_login : public hub_users
{
protected:
    // Scripted answers live outside the fixture and would otherwise reach into the next test.
    ~hub_login() override { switchboard::reset(); }

    /// Opens the window for that work; what it closed with.
    static QString in_window(const std::function<void(w_welcome &)> &work)
    {
        // The work is registered first, because open_response returns only when the window has
        // closed.
        expect_window("w_welcome", [&](rt::window &opened) { work(dynamic_cast<w_welcome &>(opened)); });
        return rt::open_response("w_welcome").value_or("none");
    }

    // The first Enter moves on from the id and the second from the password. Pressing OK takes one
    // more Enter or a click, which is left to the caller.
    static void enter(w_welcome &window, const QString &id, const QString &password)
    {
        click(window.ddlb_userid);
        press("Ctrl+A");
        type(id);
        press(rt::key_enter);
        type(password);
        press(rt::key_enter);
    }

    // Adds a program to the list in memory alone, with no descriptor file behind it.
    static void install(const QString &type_code, const QString &name)
    {
        const long row = gds_fplx.insert_row();
        gds_fplx.set(row, "fplx", type_code);
        gds_fplx.set(row, "name", name);
    }

    /// A program that writes down what it was started with.
    static void write_program(const QString &file)
    {
        // Without an argument the script first copies its standard input to a file. The argument
        // is written under another name and then renamed, so once "argument" appears, both files
        // are complete.
        rt::write_file(file, "#!/bin/sh\nif [ $# = 0 ]; then cat >input; fi\nprintf %s \"$1\" >argument.new && mv argument.new argument\n");
        QFile(rt::path(file)).setPermissions(QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    }

    // An empty result means that the program ran without an argument, which differs from not
    // having run.
    static QString command_line()
    {
        return appears("argument") ? QString::fromUtf8(rt::read_file("argument").value_or("")) : "it has not run";
    }
};

TEST_F(hub_login, the_only_remembered_operator_presses_enter_alone)
{
    add_user("CHEF", "Geheim 1", "1", "11");
    // The first flag remembers the id and the second the password. With "01" the id is not
    // offered, which leaves CHEF as the only choice.
    add_user("KP01", "x", "2", "01");
    EXPECT_EQ(in_window([](w_welcome &window) {
                  EXPECT_EQ(window.ddlb_userid.text(), "CHEF");
                  EXPECT_EQ(window.ddlb_userid.count(), 1);
                  EXPECT_TRUE(window.cbx_yhkl.checked());
                  // From the id to the password, from there to OK, and then OK itself.
                  for (int i = 0; i < 3; ++i) press(rt::key_enter);
              }),
              "1");
    // The end of the text is the password "Geheim 1", then type 1, isenter 1, and the counts 7 and
    // 3 that add_user stores.
    EXPECT_EQ(gs_yhid + gs_yhmc + gs_yhkl + gs_yhlx + gs_isenter + QString::number(gl_fpsyzs) + QString::number(gl_bssyts),
              "CHEF王 五Geheim 11173");
}

TEST_F(hub_login, ids_match_in_any_case_and_passwords_exactly)
{
    add_user("KP01", "Kasse 9", "1");
    add_user("KP02", "Kasse 9", "1");
    // Wrong in case, with a trailing space, and empty: none of them may pass for "Kasse 9".
    for (const char *password : {"kasse 9", "Kasse 9 ", ""}) {
        expect_window("w_welcome", [&](rt::window &opened) {
            auto &window = dynamic_cast<w_welcome &>(opened);
            EXPECT_FALSE(window.cb_ok.is_enabled()) << "two are remembered, none is chosen";
            expect_message("用户名和用户口令不正确，请重新输入！", "提示信息");
            enter(window, " kp01 ", password);
            press(rt::key_enter);
            EXPECT_TRUE(window.ddlb_userid.has_focus());
            click(window.cb_cancel);
        });
        EXPECT_EQ(rt::open_response("w_welcome"), "0");
    }
    EXPECT_EQ(in_window([](w_welcome &window) {
                  // The id is compared as plain text, so a piece of SQL matches no user and OK
                  // stays disabled.
                  enter(window, "' OR 1=1 --", "x");
                  EXPECT_FALSE(window.cb_ok.is_enabled());
                  enter(window, " kp01\u200B ", "Kasse 9");
                  press(rt::key_enter);
              }),
              "1");
    // The id is taken as it is stored, not as it was typed.
    EXPECT_EQ(gs_yhid, "KP01");
}

TEST_F(hub_login, the_fourth_failure_ends_it)
{
    add_user("KP01", "right", "1");
    EXPECT_EQ(in_window([](w_welcome &window) {
                  for (int i = 0; i < 3; ++i) expect_message("用户名和用户口令不正确");
                  // The refused change comes after three failures. If it counted, it would be the
                  // fourth and close the window before the last click.
                  expect_message("无权修改口令");
                  window.sle_password.set_text("wrong");
                  for (int i = 0; i < 3; ++i) click(window.cb_ok);
                  click(window.cb_modify); // does not count
                  // The fourth failure closes the window without a message.
                  click(window.cb_ok);
              }),
              "0");
}

TEST_F(hub_login, an_account_without_a_password_stays_shut)
{
    add_user("KP01", {}, "1");
    add_user("KP02", "", "1");
    add_user("KP03", "x", "1");
    // Written directly, so the password column holds text that was not enciphered, unlike that of
    // KP02.
    EXPECT_TRUE(rt::sqlca.execute("INSERT INTO tskyhxx (yhid, yhkl, isidkl) VALUES ('KP04', '', '10')") && rt::sqlca.commit());
    EXPECT_EQ(in_window([](w_welcome &window) {
                  for (const char *id : {"KP01", "KP04"}) {
                      expect_message("用户名和用户口令不正确");
                      // Picking an id leaves the password empty, so OK is pressed with no password
                      // at all.
                      pick(window.ddlb_userid, id);
                      click(window.cb_ok);
                  }
                  pick(window.ddlb_userid, "KP02");
                  click(window.cb_ok);
              }),
              "1")
        << "an empty password that somebody chose is one";
    EXPECT_EQ(stored("KP01", "yhkl"), "null");
    EXPECT_EQ(stored("KP02", "isidkl"), "10");
}

TEST_F(hub_login, what_is_remembered_follows_the_boxes)
{
    // The two boxes as they should stand at login, and the flags expected in isidkl afterwards.
    struct choice
    {
        bool id, password;
        const char *flags;
    };
    add_user("KP01", "x", "1");
    for (const choice &one : std::initializer_list<choice> {{true, true, "11"}, {true, false, "10"}, {false, true, "00"}}) {
        // Each round starts from an id box that is ticked and a password box that is not, whatever
        // the last round stored.
        EXPECT_TRUE(rt::sqlca.execute("UPDATE tskyhxx SET isidkl = '10'") && rt::sqlca.commit());
        EXPECT_EQ(in_window([&](w_welcome &window) {
                      // This has to come before the id box is cleared, since clearing it disables
                      // the password box. The third case therefore ends as "00": no password is
                      // remembered without its id.
                      if (one.password) click(window.cbx_yhkl);
                      if (!one.id) click(window.cbx_yhid);
                      EXPECT_EQ(window.cbx_yhkl.is_enabled(), one.id);
                      window.sle_password.set_text("x");
                      click(window.cb_ok);
                  }),
                  "1");
        EXPECT_EQ(stored("KP01", "isidkl"), one.flags);
    }
}

TEST_F(hub_login, a_new_password_is_typed_twice_and_logs_in)
{
    add_user("KP01", "old", "1");
    EXPECT_EQ(in_window([](w_welcome &window) {
                  window.sle_password.set_text("old");
                  click(window.cb_modify);
                  EXPECT_TRUE(window.sle_newpwd1.has_focus());
                  // Only the first of the two fields is filled at this point, so they differ.
                  expect_message("两次新口令输入不一致！");
                  type("new");
                  click(window.cb_ok);
                  click(window.sle_newpwd2);
                  type("new");
                  click(window.cb_ok);
              }),
              "1");
    EXPECT_EQ(stored("KP01", "yhkl"), "new");
    // The session goes on with the new password, which the started programs would receive.
    EXPECT_EQ(gs_yhkl, "new");
}

TEST_F(hub_login, a_change_without_a_new_password_keeps_the_old_one)
{
    add_user("KP01", "old", "1");
    EXPECT_EQ(in_window([](w_welcome &window) {
                  window.sle_password.set_text("old");
                  click(window.cb_modify);
                  // Both new fields are empty, which counts as no change rather than as an empty
                  // password.
                  click(window.cb_ok);
              }),
              "1");
    // The stored password and the one in the session, one after the other.
    EXPECT_EQ(stored("KP01", "yhkl") + gs_yhkl, "oldold");
}

TEST_F(hub_login, a_refused_password_change_leaves_the_old_one_valid)
{
    add_user("KP01", "old", "1");
    // Limited to yhkl, so updates of other columns still pass.
    EXPECT_TRUE(rt::sqlca.execute("CREATE TRIGGER t BEFORE UPDATE OF yhkl ON tskyhxx BEGIN SELECT RAISE(ABORT, 'no'); END")
                && rt::sqlca.commit());
    EXPECT_EQ(in_window([](w_welcome &window) {
                  window.sle_password.set_text("old");
                  click(window.cb_modify);
                  expect_message("数据保存失败！", "出错信息");
                  type("new");
                  window.sle_newpwd2.set_text("new");
                  click(window.cb_ok);
                  EXPECT_TRUE(rt::sqlca.execute("DROP TRIGGER t") && rt::sqlca.commit());
                  // The first cancel leads back from the change to the login, where the old
                  // password still has to work.
                  click(window.cb_cancel);
                  EXPECT_TRUE(window.ddlb_userid.is_visible());
                  click(window.cb_ok);
              }),
              "1");
    EXPECT_EQ(stored("KP01", "yhkl"), "old");
}

TEST_F(hub_login, what_others_change_while_it_is_open_counts)
{
    add_user("KP01", "old", "1", "11");
    add_user("KP02", "x", "1", "00");
    EXPECT_EQ(in_window([](w_welcome &window) {
                  // Copies the enciphered password of KP02, so that the remembered "old" no longer
                  // fits although the window was opened with it.
                  change("UPDATE tskyhxx SET yhkl = (SELECT yhkl FROM tskyhxx WHERE yhid = 'KP02') WHERE yhid = 'KP01'");
                  expect_message("用户名和用户口令不正确");
                  click(window.cb_ok);
                  expect_message("无权修改口令");
                  click(window.cb_modify);

                  enter(window, "KP02", "x");
                  // The account vanishes after its id was accepted, so it is OK that has to
                  // notice.
                  change("DELETE FROM tskyhxx WHERE yhid = 'KP02'");
                  expect_message("用户名和用户口令不正确");
                  click(window.cb_ok);

                  // The same id is entered before and after the account exists. OK becomes
                  // available the second time, so the accounts are looked up again on entry and
                  // not just on opening.
                  for (const bool is_added : {false, true}) {
                      if (is_added) add_user("KP03", "new", "1");
                      enter(window, "KP03", "new");
                      EXPECT_EQ(window.cb_ok.is_enabled(), is_added);
                  }
                  click(window.cb_ok);
              }),
              "1");
    EXPECT_EQ(gs_yhid, "KP03");
}

TEST_F(hub_login, a_password_that_was_revoked_meanwhile_cannot_be_changed)
{
    add_user("KP01", "old", "1");
    EXPECT_EQ(in_window([](w_welcome &window) {
                  window.sle_password.set_text("old");
                  click(window.cb_modify);
                  // The old password was right when the change began. It is checked again on
                  // saving, so the new one is refused.
                  change("UPDATE tskyhxx SET yhkl = 'revoked'");
                  window.sle_newpwd1.set_text("new");
                  window.sle_newpwd2.set_text("new");
                  expect_message("您的用户名或口令不正确,无权修改口令！", "错误信息");
                  click(window.cb_ok);
                  // Once to leave the change and once to close the window.
                  for (int i = 0; i < 2; ++i) click(window.cb_cancel);
              }),
              "0");
    // Read without deciphering, because the text was stored plain.
    EXPECT_EQ(listed("SELECT yhkl FROM tskyhxx"), "revoked");
}

TEST_F(hub_login, what_cannot_be_read_is_told_and_is_no_attempt)
{
    add_user("KP01", "x", "1");
    EXPECT_EQ(in_window([](w_welcome &window) {
                  // Five failed readings are one more than the four attempts allowed, and the
                  // login afterwards still succeeds.
                  switchboard::answer("DesEn", {.result = 1}, 5);
                  for (int i = 0; i < 5; ++i) {
                      expect_message("读取数据失败！", "错误信息");
                      click(window.cb_ok);
                  }
                  window.sle_password.set_text("x");
                  click(window.cb_ok);
              }),
              "1");

    EXPECT_TRUE(rt::sqlca.execute("DROP TABLE tskyhxx") && rt::sqlca.commit());
    // Expected before the window opens, since the table is already read during opening.
    expect_message("读取数据失败！", "错误信息");
    EXPECT_EQ(in_window([](w_welcome &window) { click(window.cb_cancel); }), "0");
}

TEST_F(hub_login, a_clerk_starts_the_chosen_program_with_his_session)
{
    add_user("KP01", "Kasse 9");
    install("0A", "机动车发票");
    install("09", "货运发票");
    write_program("vorn09/vorn09app");
    EXPECT_EQ(in_window([](w_welcome &window) {
                  window.sle_password.set_text("Kasse 9");
                  // With two programs installed none is chosen beforehand, so the clerk has to
                  // pick one.
                  expect_message("请选择开票软件！", "错误信息");
                  click(window.cb_ok);
                  EXPECT_TRUE(window.ddlb_name.has_focus());
                  // Nothing was written for 0A, so its program is missing and the window stays
                  // open for another choice.
                  expect_message("“机动车发票”开票软件不存在！", "错误信息");
                  pick(window.ddlb_name, "机动车发票");
                  click(window.cb_ok);
                  pick(window.ddlb_name, "货运发票");
                  click(window.cb_ok);
              }),
              "2");

    const auto session = launch_argument::read(command_line());
    ASSERT_TRUE(session);
    EXPECT_EQ(QStringList({session->yhid, session->yhmc, session->yhkl, session->yhlx, session->isenter, session->fpsyzs, session->bssyts,
                           session->skpbh, session->skpkl})
                  .join('|'),
              "KP01|王 五|Kasse 9|2|1|7|3||");
}

TEST_F(hub_login, a_program_that_says_so_gets_the_session_on_its_standard_input)
{
    add_user("KP01", "Kasse 9");
    // The blank before the code is ignored: the program is still found as vorn09/vorn09app. Being
    // the only one, it needs no picking.
    install(" 09", "货运发票");
    write_program("vorn09/vorn09app");
    rt::write_text("ini/vorn09.xml", R"(<Program><Data name="Argument" value="stdin"/></Program>)");
    EXPECT_EQ(in_window([](w_welcome &window) {
                  window.sle_password.set_text("Kasse 9");
                  click(window.cb_ok);
              }),
              "2");
    // This has to come first, since it waits for the program to finish writing. It also shows that
    // the session is not on the command line.
    EXPECT_EQ(command_line(), "");
    const auto session = launch_argument::read(QString::fromUtf8(rt::read_file("input").value_or("")));
    ASSERT_TRUE(session);
    EXPECT_EQ(session->yhmc + "|" + session->yhkl, "王 五|Kasse 9");
}

TEST_F(hub_login, names_are_trimmed_and_a_blank_one_is_no_choice)
{
    add_user("KP01", "x");
    for (const auto &[code, name, told] :
         {std::array {"", "", "请选择开票软件！"}, {"0A", "  ", "请选择开票软件！"}, {"0A", " 甲 ", "“甲”开票软件不存在！"}}) {
        // Each case needs its program to be the only one in the list.
        gds_fplx.reset();
        install(code, name);
        const QString message = told;
        in_window([&](w_welcome &window) {
            window.sle_password.set_text("x");
            expect_message(message, "错误信息");
            click(window.cb_ok);
            click(window.cb_cancel);
        });
    }
}

TEST_F(hub_login, a_rare_character_stands_for_no_other_and_the_close_key_does_nothing)
{
    // Were the rare character replaced by a question mark in conversion, the typed text would
    // become this very password.
    add_user("KP01", "a?", "1");
    EXPECT_EQ(in_window([](w_welcome &window) {
                  window.sle_password.set_text("a䶮");
                  expect_message("用户口令含有无法识别的字符！", "错误信息");
                  click(window.cb_ok);
                  press_close_key();
                  // Still possible, because the close key left the window open.
                  click(window.cb_cancel);
              }),
              "0");
}

TEST_F(hub_login, only_a_type_code_leads_to_a_program)
{
    add_user("KP01", "x");
    install("/../../x", "别的");
    // The place to which the code would lead if it were put unchecked into the path of the
    // program. Since a program does exist there, the message shows that the code was turned down.
    write_program("vorn/../../xapp");
    EXPECT_EQ(in_window([](w_welcome &window) {
                  window.sle_password.set_text("x");
                  expect_message("“别的”开票软件不存在！");
                  click(window.cb_ok);
                  click(window.cb_cancel);
              }),
              "0");
}

// A user of type 2 with a correct password is still refused when gds_fplx is empty, and the window
// stays open until it is cancelled.
TEST_F(hub_login, without_a_program_a_clerk_has_nothing_to_do)
{
    add_user("KP01", "x");
    EXPECT_EQ(in_window([](w_welcome &window) {
                  window.sle_password.set_text("x");
                  expect_message("权限不够，不能进入“Quellon”开票软件！", "错误信息");
                  click(window.cb_ok);
                  click(window.cb_cancel);
              }),
              "0");
}

} // namespace
