/*
 * Drives the print margin, toolbar, parameter and notice windows as an operator would, then checks
 * the fields, the globals, ini/config.ini and the database. A test hands open() a script for one
 * window class; open() registers it, opens the window as a response, and the script works the
 * controls and closes the window. Messages, questions and file choices have to be announced before
 * the click that raises them. The fixture gives the tests known margins and an ini folder, and
 * helpers read back what was stored or make the database refuse writes.
 */
#include "tests/freight/local_database.h"

#include "ftcommon/settings/nvo_systemsetup.h"
#include "fthelp/w_about.h"
#include "fthelp/w_cssz.h"
#include "fthelp/w_help.h"
#include "fthelp/w_printsetup.h"
#include "fthelp/w_toolbars.h"
#include "runtime/grid/printing.h"
#include "runtime/windows/keys.h"

#include <QDir>

using rt::sqlca;
using namespace rt::testing;

namespace {

// Four items that all carry a picture, so the frame's toolbar has buttons to show; the toolbar
// test measures its width when it floats.
class m_plain : public rt::menu
{
public:
    m_plain()
        : menu("m_plain", {{.name = "m_file",
                            .text = "文件",
                            .items = {{.name = "m_print", .text = "打印设置", .picture = "print!"},
                                      {.name = "m_help", .text = "帮助", .picture = "help!"},
                                      {.name = "m_query", .text = "日期查询", .picture = "computetoday!"},
                                      {.name = "m_exit", .text = "退出", .picture = "exit!"}}}})
    {
    }
};
// The string has to match the one that w_plain gives to set_menu, as the menu is asked for by
// name.
const rt::registered<m_plain> menu_registration("m_plain");

class w_plain : public rt::frame_window
{
public:
    w_plain() : frame_window("w_plain", "主窗口", {3000, 2000}) { set_menu("m_plain"); }
};
const rt::registered<w_plain> frame_registration("w_plain");

class utility_windows : public local_database
{
protected:
    utility_windows()
    {
        // Paths are set per test, so nothing written by one test is found by the next. The four
        // margins differ from one another: a field that shows 40 can only have been filled from
        // the right margin. The ini folder must exist for settings to be written, and backup is
        // there to be chosen.
        gs_sysdir = session.folder();
        gs_prnset = {10, 20, 30, 40};
        rt::make_folder("ini");
        rt::make_folder("backup");
    }
    // The environment belongs to the whole process. A leftover PRINT_TO would give later tests a
    // printer, and the first margin test expects the print button to be disabled.
    ~utility_windows() override { qunsetenv("PRINT_TO"); }

    /// What the operator does in a window; it has to end by closing.
    template <class Window>
    void open(const QString &class_name, const std::function<void(Window &)> &work, const rt::parameter &with = {})
    {
        // Registered before the window opens, because the script has to run while open_response is
        // still busy with it. The cast to a reference throws if the class name and the template
        // argument do not belong together.
        expect_window(class_name, [work](rt::window &opened) { work(dynamic_cast<Window &>(opened)); });
        rt::open_response(class_name, with);
        messages();
    }

    static void enter(rt::edit &field, const QString &text)
    {
        // The old text is deleted in a step of its own, so that an empty text really empties the
        // field; typing nothing over a selection would leave the old value.
        field.set_focus();
        field.select_text();
        press(rt::key_delete);
        type(text);
    }
    // Reads the file itself and not the window or a global, so it proves that a value was written.
    static QString stored(const QString &key) { return rt::read_setting("ini/config.ini", "VORN", key); }
    static int stored_margin(const QString &side)
    {
        rt::nullable<qint64> margin;
        sqlca.select("SELECT xmxx FROM tskymsz WHERE fplx = ? AND xmlx = ?", gs_fplx, side).into(margin);
        // A missing row or a null gives -1, which cannot be confused with a stored margin of 0.
        return int(margin.value_or(-1));
    }
    /// From now on the settings tables take nothing.
    static void refuse_writing(const QString &table)
    {
        // Both events are blocked because saving may add a row or change an existing one. Reading
        // still works. The trigger names do not contain the table, so a second call on the same
        // database would fail on the duplicate name.
        for (const char *what : {"INSERT", "UPDATE"})
            EXPECT_TRUE(
                sqlca.execute(QString("CREATE TRIGGER no_%1 BEFORE %1 ON %2 BEGIN SELECT RAISE(ABORT, 'full'); END").arg(what, table)));
        // SQLite creates triggers inside the transaction, so without this commit a rollback after
        // the refused save would remove them again.
        EXPECT_TRUE(sqlca.commit());
    }
};

// --- Print margins

TEST_F(utility_windows, entered_margins_are_stored_and_in_force_at_once)
{
    // Covers the edges of what can be typed: 0 is a valid margin, a fifth digit is dropped so that
    // 12345 becomes 1234, and an emptied field falls back to 10 when applied. The 77 is typed
    // after applying and then cancelled, so the right margin stays at 40.
    open<w_printsetup>("w_printsetup", [](w_printsetup &window) {
        EXPECT_FALSE(window.cb_print.is_enabled()); // there is no printer
        EXPECT_TRUE(window.em_top.has_focus());
        EXPECT_EQ(window.em_right.text(), "40");
        enter(window.em_top, "0");
        enter(window.em_left, "12345");
        enter(window.em_bottom, "");
        click(window.cb_app);
        EXPECT_EQ(window.em_bottom.text(), "10");
        EXPECT_EQ(gs_prnset.top, 0);
        EXPECT_EQ(gs_prnset.left, 1234);
        enter(window.em_right, "77");
        click(window.cb_cancel);
    });
    // The sides are stored under numbers: "1" is top, "3" is left and "4" is right.
    EXPECT_EQ(stored_margin("1"), 0);
    EXPECT_EQ(stored_margin("3"), 1234);
    EXPECT_EQ(gs_prnset.right, 40);
}

TEST_F(utility_windows, margins_that_cannot_be_stored_are_told)
{
    refuse_writing("tskymsz");
    // The two refusals end differently. After the failed apply the right field shows 10 and no
    // longer the 40 it opened with. The global is then set to 40, so that after the failed reset
    // the field's 40 can be told from the standard 10.
    open<w_printsetup>("w_printsetup", [](w_printsetup &window) {
        expect_message("数据保存失败！", "出错信息");
        click(window.cb_app);
        EXPECT_EQ(window.em_right.text(), "10");
        gs_prnset.right = 40;
        expect_question("是否恢复缺省设置？", rt::answer::yes);
        expect_message("数据保存失败！", "出错信息");
        click(window.cb_default);
        EXPECT_EQ(window.em_right.text(), "40");
        click(window.cb_cancel);
    });
}

TEST_F(utility_windows, standard_margins_come_back_after_a_question)
{
    open<w_printsetup>("w_printsetup", [](w_printsetup &window) {
        enter(window.em_top, "5");
        expect_question("是否恢复缺省设置？", rt::answer::no);
        click(window.cb_default);
        EXPECT_EQ(window.em_top.text(), "5");
        expect_question("是否恢复缺省设置？", rt::answer::yes);
        click(window.cb_default);
        EXPECT_EQ(window.em_top.text(), "10");
        click(window.cb_ok);
    });
    // The right margin started at 40 and was not typed over, so 10 shows that the reset covers
    // fields the operator left alone.
    EXPECT_EQ(gs_prnset.right, 10);
    EXPECT_EQ(stored_margin("4"), 10);
}

TEST_F(utility_windows, a_test_page_is_printed_with_the_margins_in_force)
{
    // Set before the window opens, since the print button is disabled without a printer. Pages
    // then arrive in this folder as PDF files.
    qputenv("PRINT_TO", session.folder().toUtf8());
    open<w_printsetup>("w_printsetup", [](w_printsetup &window) {
        // Typed but not applied, so the page must still be laid out with the top margin of 10.
        enter(window.em_top, "500");
        expect_question("是否打印测试？", rt::answer::yes);
        expect_message("发票测试打印成功！", "提示信息");
        click(window.cb_print);
        EXPECT_EQ(window.dw_print.layout().page.top, 10);
        EXPECT_EQ(window.dw_print.object("t_show").text(), "测试");
        click(window.cb_cancel);
    });
    EXPECT_EQ(rt::files_in(".", "*.pdf").size(), 1);
}

// --- Toolbars

TEST_F(utility_windows, the_toolbar_is_hidden_shown_and_placed)
{
    // The frame comes first because the window lists its toolbar; without a frame the list is
    // empty, as the next test shows.
    rt::open_window("w_plain");
    rt::toolbar &bar = rt::frame()->toolbar();
    open<w_toolbars>("w_toolbars", [&bar](w_toolbars &window) {
        EXPECT_TRUE(window.cb_exit.has_focus());
        EXPECT_EQ(window.lb_toolbar.item(1), bar.title());
        EXPECT_TRUE(window.rb_top.checked());
        click(window.cb_visible);
        EXPECT_FALSE(bar.is_visible());
        EXPECT_EQ(window.cb_visible.text(), "显示[&S]");
        // Choosing a side for a hidden bar must not bring it back. The side is kept, and the bar
        // appears on the left once it is shown again.
        click(window.rb_left);
        EXPECT_FALSE(bar.is_visible());
        // The button's caption has just changed to the one with the access key S, so this also
        // checks that the new key works.
        press("Alt+S");
        EXPECT_TRUE(bar.is_visible());
        EXPECT_EQ(bar.side(), rt::toolbar_side::left);
        click(window.rb_float);
        EXPECT_EQ(bar.side(), rt::toolbar_side::floating);
#if QT_VERSION < QT_VERSION_CHECK(6, 8, 0) // later on only a real display gives a shown window its new size
        EXPECT_GT(bar.where().width, 800); // all its buttons are there
#endif
        click(window.cb_exit);
    });
}

TEST_F(utility_windows, toolbar_options_are_stored_and_act_at_once)
{
    open<w_toolbars>("w_toolbars", [](w_toolbars &window) {
        // No frame is open here, so the controls for a single bar are disabled while the general
        // options still work.
        EXPECT_EQ(window.lb_toolbar.count(), 0);
        EXPECT_FALSE(window.cb_visible.is_enabled());
        EXPECT_FALSE(window.rb_left.is_enabled());
        click(window.cbx_showtext);
        EXPECT_FALSE(rt::toolbars().texts);
        // The text option was stored before this point. The next click cannot be stored, and the
        // tips have to stay on instead of differing from the database.
        refuse_writing("tskcssz");
        expect_message("数据保存失败！", "出错信息");
        click(window.cbx_powertips);
        EXPECT_TRUE(rt::toolbars().tips);
        click(window.cb_exit);
    });
    EXPECT_EQ(nvo_systemsetup::of_toolbar_read(gs_fplx, "2", "1"), "0");
    // These options outlive the window and the test, so they are put back to their defaults.
    rt::set_toolbars({});
}

// --- Parameters

TEST_F(utility_windows, settings_stay_open_until_there_is_a_backup_folder)
{
    open<w_cssz>("w_cssz", [this](w_cssz &window) {
        expect_message("请选择备份路径！", "提示信息");
        click(window.cb_exit);
        expect_message("请选择备份路径！");
        click(window.cb_backup_save);

        // An empty name stands for a cancelled choice, which must leave the field as it was.
        expect_file("");
        click(window.cb_backup_browse);
        EXPECT_EQ(window.sle_backup.text(), "");
        expect_file(session.folder() + "/backup");
        click(window.cb_backup_browse);
        expect_message("请选择备份路径！"); // chosen, not stored
        click(window.cb_exit);
        EXPECT_EQ(window.sle_backup.text(), session.folder() + "/backup");

        expect_message("数据保存成功！");
        click(window.cb_backup_save);
        click(window.cb_exit);
    });
    EXPECT_EQ(stored("BackupPath"), session.folder() + "/backup");
}

TEST_F(utility_windows, a_backup_folder_that_the_settings_cannot_name_is_told)
{
    // The folder exists, so the refusal comes from its name and not from a missing path. The
    // window then still insists on a folder, and another one can be stored.
    const QString folder = session.folder() + "/备份😀";
    ASSERT_TRUE(rt::make_folder(folder));
    open<w_cssz>("w_cssz", [&](w_cssz &window) {
        expect_file(folder);
        click(window.cb_backup_browse);
        expect_message("数据保存失败！", "出错信息");
        click(window.cb_backup_save);
        expect_message("请选择备份路径！"); // another will do
        click(window.cb_exit);

        expect_file(session.folder() + "/backup");
        click(window.cb_backup_browse);
        expect_message("数据保存成功！");
        click(window.cb_backup_save);
        click(window.cb_exit);
    });
}

TEST_F(utility_windows, settings_that_cannot_be_written_can_be_left)
{
    // Without the ini folder no choice could ever be stored. After the failed save the window
    // therefore closes without asking again, unlike in the test before, where another folder
    // helps.
    ASSERT_TRUE(QDir(rt::path("ini")).removeRecursively());
    open<w_cssz>("w_cssz", [this](w_cssz &window) {
        expect_file(session.folder() + "/backup");
        click(window.cb_backup_browse);
        expect_message("数据保存失败！", "出错信息");
        click(window.cb_backup_save);
        click(window.cb_exit);
    });
    EXPECT_FALSE(rt::find_window("w_cssz"));
}

TEST_F(utility_windows, the_parameter_leads_to_a_field)
{
    // A backup path is needed for the window to close without a message. The proxy type is in
    // lower case, yet the password field can still take the focus.
    rt::write_text("ini/config.ini", "[VORN]\r\nBackupPath=backup\r\nProxyType=sock5\r\n");
    // The first two digits choose the page and the last two the field: 0204 gives page 2 and the
    // proxy type. 02 alone goes to the ordinary port, 0209 has no field and stays on the tab, and
    // 0301 falls back to page 1.
    const struct
    {
        const char *parameter, *focused;
        int page;
    } cases[] = {{"", "tab_cssz", 1},
                 {"0201", "sle_internet_host", 2},
                 {"0204", "ddlb_proxy_type", 2},
                 {"0208", "sle_user_passwd", 2},
                 {"02", "em_internet_httpport", 2},
                 {"0209", "tab_cssz", 2},
                 {"0301", "tab_cssz", 1}};
    for (const auto &[parameter, focused, page] : cases)
        open<w_cssz>(
            "w_cssz",
            [&, focused = focused, page = page](w_cssz &window) {
                // Lets the work still pending after opening finish, as the focus is read next.
                settle();
                EXPECT_EQ(window.tab_cssz.selected(), page);
                EXPECT_EQ(window.focused() ? window.focused()->own_name() : "", focused);
                window.close_window();
            },
            parameter);
}

TEST_F(utility_windows, exchange_settings_are_asked_for_in_order_and_stored)
{
    rt::write_text("ini/config.ini", "[VORN]\r\nBackupPath=backup\r\nUserName=old\r\n");
    open<w_cssz>("w_cssz", [](w_cssz &window) {
        pick(window.tab_cssz, "INTERNET设置");
        // No proxy type is stored, so the proxy fields are locked until SOCK5 is picked. The
        // stored user name "old" does not count either, as the name is asked for below.
        EXPECT_FALSE(window.sle_proxy_host.is_enabled());
        pick(window.ddlb_proxy_type, "SOCK5");
        // The order of the rows is the order in which the window checks its fields. A refused save
        // puts the focus on the missing field, so the answer can be typed without a click, and the
        // next save gets one row further.
        const struct
        {
            rt::control &field;
            const char *request, *answer;
        } cases[] = {
            {window.sle_internet_host, "请录入网站地址！", " exchange.example\u200B "},
            {window.em_internet_httpport, "请录入普通端口号！", "8080"},
            {window.em_internet_sslport, "请录入加密端口号！", "8443"},
            {window.sle_proxy_host, "请录入代理服务器地址！", "proxy"},
            {window.em_proxy_port, "请录入服务器端口号！", "1080"},
            {window.sle_user_name, "请录入用户名称！", "me\uFEFF"},
            {window.sle_user_passwd, "请录入加用户密码！", " s "},
        };
        for (const auto &[field, request, answer] : cases) {
            expect_message(request, "提示信息");
            click(window.cb_internet_save);
            EXPECT_TRUE(field.has_focus()) << request;
            type(answer);
        }
        expect_message("数据保存成功！");
        click(window.cb_internet_save);
        // Spaces and invisible characters around the host and the name are removed, but the
        // password keeps its spaces, as they may belong to it.
        EXPECT_EQ(stored("Host"), "exchange.example");
        EXPECT_EQ(stored("UserName"), "me");
        EXPECT_EQ(nvo_profile().of_vorn_read_userpasswd(), " s ");

        // Switching to HTTP locks the user name but keeps its text until the save, which empties
        // it in the window and in the file. The proxy host is still needed and stays.
        pick(window.ddlb_proxy_type, "HTTP");
        EXPECT_FALSE(window.sle_user_name.is_enabled());
        EXPECT_EQ(window.sle_user_name.text(), "me");
        expect_message("数据保存成功！");
        click(window.cb_internet_save);
        EXPECT_EQ(window.sle_user_name.text(), "");
        EXPECT_EQ(stored("UserName"), "");
        EXPECT_EQ(stored("ProxyHost"), "proxy");

        // Unsaved text survives a change of page, and leaving the window drops it without a
        // question.
        enter(window.sle_internet_host, "elsewhere");
        pick(window.tab_cssz, "数据备份路径设置");
        pick(window.tab_cssz, "INTERNET设置");
        EXPECT_EQ(window.sle_internet_host.text(), "elsewhere");
        click(window.cb_exit);
        EXPECT_EQ(stored("Host"), "exchange.example");
    });
}

TEST_F(utility_windows, exchange_settings_are_stored_together_or_not_at_all)
{
    rt::write_text("ini/config.ini", "[VORN]\r\nBackupPath=backup\r\nHost=old\r\nHttpPort=1\r\nSSLPort=2\r\n"
                                     "ProxyType=SOCK5\r\nProxyHost=old\r\nProxyPort=3\r\n");
    open<w_cssz>("w_cssz", [](w_cssz &window) {
        pick(window.tab_cssz, "INTERNET设置");
        enter(window.sle_internet_host, "new");
        // The character 䶮 cannot be stored. It stands in the name and in the password to show that
        // the name is checked first, and that a refusal of either leaves the valid new host
        // unwritten.
        enter(window.sle_user_name, "刘䶮");
        enter(window.sle_user_passwd, "䶮");
        expect_message("用户名称含有无法识别的字符！", "提示信息");
        click(window.cb_internet_save);
        EXPECT_TRUE(window.sle_user_name.has_focus());
        enter(window.sle_user_name, "刘");
        expect_message("用户密码含有无法识别的字符！", "提示信息");
        click(window.cb_internet_save);
        EXPECT_EQ(stored("Host"), "old");
        click(window.cb_exit);
    });
}

// --- Notices

TEST_F(utility_windows, about_help_and_please_wait_say_what_they_should)
{
    open<w_about>("w_about", [](w_about &window) {
        EXPECT_EQ(window.st_title.text(), "货物运输业增值税专用发票");
        EXPECT_EQ(window.st_edition.text(), "V1.1.0  2012.05");
        EXPECT_TRUE(window.st_phone.text().startsWith("技术支持电话："));
        EXPECT_TRUE(window.st_hyperlink.text().startsWith("相关网站：http://"));
        press(rt::key_enter);
    });
    open<w_help>("w_help", [](w_help &window) { click(window.cb_ok); });

    // Both popups share one window. Ending the second must not take it away from the first, which
    // is still waiting.
    rt::popup waiting("w_public_show");
    EXPECT_TRUE(rt::find_window("w_public_show")->is_visible());
    rt::popup("w_public_show").end();
    EXPECT_TRUE(rt::find_window("w_public_show"));
    waiting.end();
    EXPECT_FALSE(rt::find_window("w_public_show"));
}

} // namespace
