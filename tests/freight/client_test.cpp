/*
 * Runs the whole client from its launch argument to its end and checks what an operator would see.
 * A test queues the windows, messages and questions it expects, in order, and then raises the
 * event or clicks the menu that brings them up; handlers given to expect_window act while that
 * window is still open. The fixture prepares the clock, backup folder and disk, so that a plain
 * start shows one message, the count of 100 invoices. Frame, connection and the gb_/gs_/gl_ values
 * are global, so their state after an action tells what the client did.
 */
#include "ftapp/ftapp.h"
#include "ftcommon/session/nvo_menu.h"
#include "ftcommon/settings/nvo_profile.h"
#include "ftcommon/suite/launch_argument.h"
#include "fthelp/w_about.h"
#include "fthelp/w_skp_welcome.h"
#include "ftshell/program_menu.h"
#include "ftshell/w_back.h"
#include "ftshell/w_splash.h"
#include "ftshell/w_systemerror.h"
#include "ftshell/w_welcome.h"
#include "outside/office/tax_office.h"
#include "outside/switchboard/switchboard.h"
#include "tests/freight/local_database.h"
#include "tests/freight/printed_page.h"
#include "tests/menu_windows.h"
#include "tests/other_programs.h"
#include "tests/outside/running_server.h"

#include <QCursor>
#include <QDeadlineTimer>
#include <QFile>
#include <QGuiApplication>
#include <QLockFile>
#include <QScopeGuard>
#include <QThread>
#include <QTimer>

using namespace rt::testing;

/// The freight client from its start to its end, with a disk of 100 blank invoices plugged in.
class freight_client : public local_database
{
protected:
    freight_client()
    {
        // Begins with the shared connection closed, so that a later is_connected() tells what the
        // client itself has done.
        rt::sqlca.disconnect();
        // The status bar test spells out this date, its weekday and the time, so changing the
        // clock here changes those texts too.
        set_clock(QDateTime(QDate(2013, 5, 20), QTime(10, 30)));
        rt::make_folder("backup");
        // Without an existing backup folder the start opens the settings window w_cssz first,
        // which the other tests do not expect.
        nvo_profile().of_vorn_write_backuppath(rt::path("backup"));
        disk = office.demo().tax_control;
    }

    /// Starts with the disk's PIN, which is then not asked for.
    void start(const QString &pin = "88888888")
    {
        // The main program hands its session over as one text, so the argument goes through
        // to_text() here as well. An empty pin makes the client open w_skp_welcome.
        app.open.raise(
            launch_argument {.yhid = "OP1", .yhmc = "王五", .yhkl = "Secret1", .fpsyzs = "100", .skpbh = disk, .skpkl = pin}.to_text());
        settle();
    }

    // Static, so that window handlers without a capture can call it too.
    static QString status(const char *column)
    {
        settle();
        return rt::instance<w_back>()->dw_status_bar.text(1, column);
    }

    // Looks only at the direct children. Items count from 1, and hidden ones are left out because
    // updating the menu may hide entries.
    static QStringList shown_items(const rt::menu_item &above)
    {
        QStringList texts;
        for (int i = 1; i <= above.count(); ++i)
            if (above.item(i)->is_visible()) texts << above.item(i)->text();
        return texts;
    }

    // Members are destroyed in reverse order, so the client outlives the office that holds its
    // disk.
    ftapp app;
    tax_office office;
    QString disk;
};

TEST_F(freight_client, starts_asks_for_the_pin_and_gives_its_hints)
{
    // The PIN is asked for in the middle of the start: the frame already has its title, but the
    // company's name is still empty because the disk has not been opened yet.
    expect_window("w_skp_welcome", [](rt::window &opened) {
        EXPECT_EQ(rt::frame()->title(), "Quellon－－Fraxlin");
        EXPECT_EQ(status("department"), "    单位：");
        auto &dialog = dynamic_cast<w_skp_welcome &>(opened);
        type("88888888");
        click(dialog.cb_ok);
    });
    expect_message("发票剩余张数为 100 张！");
    start("");
    // Moves the clock from 10:30:00 to 10:30:01, the time that the status bar must then show.
    pass(1);
    EXPECT_EQ(status("department"), "    单位：示范货物运输有限公司");
    EXPECT_EQ(status("user"), "    操作员：王五");
    EXPECT_EQ(status("sysdate"), "    日期：2013年05月20日 星期一 Monday");
    EXPECT_EQ(status("systime"), "    时间：10:30:01");
    EXPECT_EQ(status("other"), "    开票软件主界面");
}

// An empty argument and a wrong password are refused with different messages, and neither leaves a
// frame behind.
TEST_F(freight_client, does_not_start_for_strangers)
{
    bool can_start = false; // as the operator is told to
    // The timer fires once the event loop runs again, which is while the message is up. The name
    // "ftapp" must be free by then, or the main program could not start the client while the
    // operator still reads the message.
    QTimer::singleShot(0, [&can_start] { can_start = rt::single_instance("ftapp").is_first(); });
    expect_message("请先运行Quellon主程序！", "提示信息");
    app.open.raise("");
    EXPECT_TRUE(can_start);
    expect_message("参数错误！", "提示信息");
    app.open.raise(launch_argument {.yhid = "OP1", .yhmc = "王五", .yhkl = "guessed"}.to_text());
    EXPECT_EQ(rt::frame(), nullptr);
}

TEST_F(freight_client, tells_another_operator_who_is_at_work)
{
    expect_message("发票剩余张数为 100 张！");
    start();
    ftapp second;
    const auto start_second = [&](const QString &id, const QString &name) {
        second.open.raise(launch_argument {.yhid = id, .yhmc = name, .yhkl = "x"}.to_text());
    };
    // The same operator and an empty argument are both turned away without a message; an
    // unexpected one would fail the test. The password "x" is wrong, yet no argument error
    // appears, so the running client is noticed first.
    start_second("OP1", "王五");
    second.open.raise("");
    // Id and name must both match. The second pair differs only in its id and the third only in
    // its name, and each is told who is at work.
    for (const auto &[id, name] : {std::pair("OP2", "林晓芸"), {"OP2", "王五"}, {"OP1", "林晓芸"}}) {
        expect_message("王五正在使用本软件，请先退出！", "提示信息");
        start_second(id, name);
    }
}

TEST_F(freight_client, tells_its_operator_that_it_is_open_on_another_display)
{
    const QByteArray own = qgetenv("DISPLAY");
    // Restores the variable however the test ends, as later tests in this process need the real
    // display.
    const auto back = qScopeGuard([&] { qputenv("DISPLAY", own); });
    qputenv("DISPLAY", ":0");
    expect_message("发票剩余张数为 100 张！");
    start();
    ftapp second;
    // ":0.0" is display ":0" with its screen number, so it counts as the same place and stays
    // silent. ":10.0" and "localhost:0" count as other displays, and there even the same operator
    // gets the message.
    for (const auto &[display, is_other] : {std::pair(":0.0", false), {":10.0", true}, {"localhost:0", true}}) {
        qputenv("DISPLAY", display);
        if (is_other) expect_message("王五正在使用本软件，请先退出！", "提示信息");
        second.open.raise(launch_argument {.yhid = "OP1", .yhmc = "王五", .yhkl = "Secret1"}.to_text());
    }
}

TEST_F(freight_client, starts_when_the_other_operator_has_left_as_he_was_asked)
{
    // Plays the other operator's client by holding the name "ftapp". The optional lets the test
    // give it up before the scope ends.
    std::optional<rt::single_instance> other(std::in_place, "ftapp", launch_argument {.yhid = "OP2", .yhmc = "林晓芸"}.to_text());
    // Lets go while the message is being shown. The client has to try again after the message is
    // closed, and so goes on to the count of invoices.
    QTimer::singleShot(0, [&other] { other.reset(); });
    expect_message("林晓芸正在使用本软件，请先退出！");
    expect_message("发票剩余张数为 100 张！");
    start();
    EXPECT_TRUE(rt::frame());
}

TEST_F(freight_client, starts_without_a_disk_and_without_a_word)
{
    // Has to come before the start. A missing disk is then passed over in silence and only
    // reported when a menu item needs it.
    office.unplug(disk);
    start();
    EXPECT_TRUE(rt::frame());
    EXPECT_FALSE(gb_skcsp_link);
    expect_message("无法连接税控盘！");
    click_menu("m_常用信息管理");
}

TEST_F(freight_client, wants_a_backup_folder_first)
{
    // Replaces the fixture's path with a folder that was not made, which sends the start to the
    // settings window.
    nvo_profile().of_vorn_write_backuppath(rt::path("gone"));
    expect_window("w_cssz", [](rt::window &settings) {
        EXPECT_FALSE(gb_skcsp_link) << "the disk has to wait";
        // Stands for the operator's choice of a folder. With a usable path the start goes on to
        // link the disk.
        nvo_profile().of_vorn_write_backuppath(rt::path("backup"));
        settings.close_window();
    });
    expect_message("发票剩余张数为 100 张！");
    start();
    EXPECT_TRUE(gb_skcsp_link);
}

TEST_F(freight_client, asks_before_it_closes_and_leaves_a_backup)
{
    expect_message("发票剩余张数为 100 张！");
    start();
    expect_question("是否退出本软件？", rt::answer::no);
    click_menu("m_退出");
    // An assertion, because the second half needs the frame that the answer "no" must have kept.
    ASSERT_TRUE(rt::frame());
    EXPECT_TRUE(rt::sqlca.is_connected());

    expect_question("是否退出本软件？", rt::answer::yes);
    click_menu("m_退出");
    EXPECT_EQ(rt::frame(), nullptr);
    EXPECT_FALSE(rt::sqlca.is_connected());
    EXPECT_TRUE(rt::file_exists("backup/backup.db"));
    // The backup must leave no second file beside the database, such as a working copy.
    EXPECT_EQ(rt::files_in("database", "*"), QStringList("vorn.db"));
}

TEST_F(freight_client, leaves_a_backup_when_its_user_logs_out_of_the_desktop)
{
    expect_message("发票剩余张数为 100 张！");
    start();
    // No question is expected here: at the end of a desktop session the backup is written without
    // asking.
    log_out();
    EXPECT_TRUE(rt::file_exists("backup/backup.db"));
    EXPECT_TRUE(rt::sqlca.is_connected()) << "another program may keep him from it";
}

TEST_F(freight_client, lets_the_next_one_start_while_it_writes_its_backup)
{
    expect_message("发票剩余张数为 100 张！");
    start();
    // Holding this lock keeps the client's backup waiting until the thread below lets go, which
    // makes the time of writing long enough to observe.
    QLockFile slow_folder(rt::path("backup/backup.lock"));
    ASSERT_TRUE(slow_folder.tryLock());
    bool can_start = false;
    const std::unique_ptr<QThread> next(QThread::create([&] {
        // Tries every 5 ms for up to 20 seconds. If the client kept its name until the backup was
        // done, each try would fail, the loop would run out and can_start would stay false.
        for (const QDeadlineTimer patience(20'000); !can_start && !patience.hasExpired(); QThread::msleep(5))
            can_start = rt::single_instance("ftapp").is_first();
        slow_folder.unlock();
    }));
    next->start();
    expect_question("是否退出本软件？", rt::answer::yes);
    click_menu("m_退出");
    // The thread writes can_start and uses locals by reference, so it must have ended before they
    // are read or destroyed.
    next->wait();
    EXPECT_TRUE(can_start);
    EXPECT_TRUE(rt::file_exists("backup/backup.db"));
}

TEST_F(freight_client, closes_also_when_the_backup_fails)
{
    expect_message("发票剩余张数为 100 张！");
    start();
    // Set only after the start, which would otherwise open the settings window. No folder can be
    // created under /proc, whatever rights the test runs with.
    nvo_profile().of_vorn_write_backuppath("/proc/nowhere");
    expect_question("是否退出本软件？", rt::answer::yes);
    expect_message("数据库备份失败！", "出错信息");
    click_menu("m_退出");
    EXPECT_EQ(rt::frame(), nullptr);
}

TEST_F(freight_client, offers_the_other_programs_that_the_disk_accepts)
{
    // Gives a program the parts that the menu looks for: a folder with an executable's name in it
    // and a settings file with type and title.
    const auto install = [](const QString &code, const QString &fplx, const QString &name) {
        rt::make_folder("vorn" + code);
        rt::write_file("vorn" + code + "/vorn" + code + "app", "");
        rt::write_text("ini/vorn" + code + ".xml",
                       R"(<Vorn><Data name="Fplx" value=")" + fplx + R"("/><Data name="AppName" value=")" + name + R"("/></Vorn>)");
    };
    // Only the first two qualify. "0B" matches 0b regardless of case, "c" does not match 0c, 0d
    // has no title, and 0e below has settings but no program.
    install("00", "00", "甲");
    install("0b", "0B", "乙");
    install("0c", "c", "他人的");
    install("0d", "0d", "");
    rt::write_text("ini/vorn0e.xml", R"(<Vorn><Data name="Fplx" value="0e"/><Data name="AppName" value="没有程序"/></Vorn>)");
    expect_message("发票剩余张数为 100 张！");
    start();
    const rt::menu_item &programs = *rt::frame()->menu()->find("m_发票模板切换");

    nvo_menu::of_update_menu("");
    EXPECT_FALSE(programs.is_visible());
    // The second round shows that an update replaces the entries instead of adding them again. The
    // disk lists its types as decimal numbers, so 11 stands for folder 0b.
    for (int round = 1; round <= 2; ++round) {
        nvo_menu::of_update_menu("0    11   12   13   14");
        EXPECT_TRUE(programs.is_visible());
        EXPECT_EQ(shown_items(programs), QStringList({"甲", "乙"}));
    }
    rt::menu &menu = *rt::frame()->menu();
    // A third-level item goes under the last second-level one and keeps its code as its tag. Once
    // the update below has emptied the list there is no parent, and the operator is told to create
    // one.
    nvo_menu::of_create_level_3(menu, "丙", "0c");
    EXPECT_EQ(shown_items(*programs.item(programs.count())), QStringList("丙"));
    EXPECT_EQ(programs.item(programs.count())->item(1)->tag(), "0c");
    nvo_menu::of_update_menu("");
    expect_message("请先点击-添加二级菜单-按钮创建一个二级菜单！", "提示信息");
    nvo_menu::of_create_level_3(menu, "丁", "0d");
}

TEST_F(freight_client, hands_the_pin_on_where_the_next_program_takes_it)
{
    rt::make_folder("vorn0b");
    // Without an argument the script copies its standard input, otherwise its first argument. It
    // renames the file only when it is complete, and the name ends in the number of arguments:
    // got0 or got1.
    rt::write_file("vorn0b/vorn0bapp", "#!/bin/sh\nif [ $# = 0 ]; then cat; else printf %s \"$1\"; fi >got && mv got got$#\n");
    QFile::setPermissions(rt::path("vorn0b/vorn0bapp"), QFile::ReadOwner | QFile::ExeOwner);
    expect_message("发票剩余张数为 100 张！");
    start();
    rt::frame()->sheets().front()->closequery += [] { return 1; }; // or the switch would end this process

    // The Argument setting picks the way: "stdin" must leave the command line empty, and an empty
    // value passes the session as the argument.
    for (const auto &[way, file] : {std::pair("stdin", "got0"), {"", "got1"}}) {
        rt::write_text("ini/vorn0b.xml", QString(R"(<Vorn><Data name="Fplx" value="0b"/><Data name="AppName" value="乙"/>)"
                                                 R"(<Data name="Argument" value="%1"/></Vorn>)")
                                             .arg(way));
        nvo_menu::of_update_menu("11");
        const rt::menu_item &programs = *rt::frame()->menu()->find("m_发票模板切换");
        programs.item(programs.count())->clicked.raise();
        EXPECT_TRUE(appears(file));
        // A missing or unreadable file becomes an empty session, so the comparison fails with the
        // file's name instead of crashing.
        const auto session = launch_argument::read(QString::fromUtf8(rt::read_file(file).value_or("")));
        EXPECT_EQ(session.value_or(launch_argument()).skpkl, "88888888") << file;
    }
}

TEST_F(freight_client, tells_of_errors_and_goes_on)
{
    expect_message("发票剩余张数为 100 张！");
    start();
    expect_error("没有这一列");
    expect_window("w_systemerror", [](rt::window &opened) {
        auto &window = dynamic_cast<w_systemerror &>(opened);
        EXPECT_EQ(window.dw_show.text(1, "errornum"), QString("7"));
        // The message is wrapped for display, so line breaks are removed before the comparison.
        EXPECT_EQ(window.dw_show.text(1, "detail").value_or({}).remove("\r\n"),
                  "在[m_main]菜单上<m_测试>部件的“clicked”事件脚本第12行中，导致系统错误操作！错误信息是：没有这一列");
        qputenv("PRINT_TO", rt::path(".").toUtf8());
        expect_question("是否打印？", rt::answer::yes);
        expect_message("数据打印成功！", "提示信息");
        click(window.cb_print);
        EXPECT_EQ(pages_printed().filter("没有这一列").size(), 1);
        qunsetenv("PRINT_TO");
        click(window.cb_continue);
    });
    rt::menu_item &failing = rt::frame()->menu()->find("m_帮助")->add({.name = "m_测试", .text = "测试"});
    failing.clicked += [] { throw rt::runtime_error(7, "没有这一列", 12); };
    click_menu("m_测试");
    EXPECT_TRUE(rt::frame());
}

TEST_F(freight_client, help_and_links_open_in_the_desktops_browser)
{
    expect_message("发票剩余张数为 100 张！");
    start();
    rt::write_file("help/vorn09.html", "x");
    const fake_browser browser;
    press("F1");
    EXPECT_EQ(browser.opened(), rt::path("help/vorn09.html"));
    expect_window<w_about>("w_about", [&browser](w_about &about) {
        click(about.st_hyperlink);
        // The label puts words before the address, and only the part from "http" on may reach the
        // browser.
        EXPECT_EQ(browser.opened(), gs_about_hyperlink.mid(gs_about_hyperlink.indexOf("http")));
        click(about.cb_ok);
    });
    click_menu("m_关于");
}

// --- Windows that the start does without

TEST_F(freight_client, a_splash_goes_by_itself_or_at_a_click)
{
    expect_window<w_splash>("w_splash", [](w_splash &) {
        EXPECT_EQ(QGuiApplication::overrideCursor()->shape(), Qt::WaitCursor);
        // Still open after 1.9 seconds; the remaining tenth completes the two seconds after which
        // it closes by itself.
        pass(1.9);
        EXPECT_TRUE(rt::find_window("w_splash"));
        pass(0.1);
    });
    rt::open_response("w_splash");
    expect_window<w_splash>("w_splash", [](w_splash &splash) { click(splash.p_splash); });
    rt::open_response("w_splash");
    // Null means that no override is left, so both ways of closing have taken back the waiting
    // cursor.
    EXPECT_FALSE(QGuiApplication::overrideCursor());
}

TEST_F(freight_client, has_a_login_window_of_its_own)
{
    // The client is not started here, so the test has to open the connection that the login reads
    // operators from.
    ASSERT_TRUE(rt::sqlca.connect({.file = "database/vorn.db"}));
    gs_yhid.clear();
    expect_window<w_welcome>("w_welcome", [](w_welcome &window) {
        EXPECT_EQ(window.st_name.text(), gs_fpmc);
        // Typed in small letters, the id turns into OP1 when Enter leaves the field.
        type("op1");
        press(rt::key_enter);
        EXPECT_EQ(window.ddlb_userid.text(), "OP1");
        type("Secret1");
        press(rt::key_enter);
        press(rt::key_enter);
    });
    EXPECT_EQ(rt::open_response("w_welcome"), "1");
    EXPECT_EQ(gs_yhid + gs_yhmc, "OP1王五");
}

// --- What an item of a menu does

struct w_test_sheet : w_ancestor
{
    w_test_sheet() : w_ancestor("w_test_sheet", "一张表") {}
};
// Rows of a menu name their windows as text; registering under the same name lets that text find
// the class.
const rt::registered<w_test_sheet> sheet_registration("w_test_sheet");

struct w_test_response : w_ancestor
{
    w_test_response() : w_ancestor("w_test_response", "", {1202, 800}, rt::window_kind::response) {}
};
const rt::registered<w_test_response> response_registration("w_test_response");

struct m_test : program_menu
{
    // clang-format off
    m_test() : program_menu("m_test", {
        {.name = "m_表",   .text = "表",   .opens = "w_test_sheet"},
        {.name = "m_甲",   .text = "甲",   .opens = "w_test_response", .with = "11"},
        {.name = "m_乙",   .text = "乙",   .opens = "w_test_response"},
    }) {}
    // clang-format on
};
const rt::registered<m_test> menu_registration("m_test");

TEST_F(freight_client, menu_items_open_the_windows_of_their_rows)
{
    expect_message("发票剩余张数为 100 张！");
    start();
    rt::frame()->set_menu("m_test");
    click_menu("m_表");
    // The second click must bring back the open sheet instead of adding another.
    click_menu("m_表");
    EXPECT_EQ(rt::frame()->sheets().size(), 2u) << "the sheet, once, and the background";
    pass(1);
    EXPECT_EQ(status("other"), "    一张表");

    expect_window("w_test_response", [](rt::window &opened) {
        EXPECT_EQ(*opened.parameter<QString>(), "11");
        opened.close_window();
    });
    click_menu("m_甲");
    expect_window("w_test_response", [](rt::window &opened) {
        // A row without .with passes no parameter at all, which reads as null and not as an empty
        // text.
        EXPECT_EQ(opened.parameter<QString>(), nullptr);
        opened.close_window();
    });
    click_menu("m_乙");
}

TEST_F(freight_client, every_window_of_the_menu_opens)
{
    expect_message("发票剩余张数为 100 张！");
    start();
    gl_fpsyzs = 0;
    // A local object, so that the server is there for the whole walk through the menu.
    const running_server server;
    open_each_window(rt::frame()->menu()->bar());
}
