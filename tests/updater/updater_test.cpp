/*
 * Drives the updater's windows and its exchange object against a running server, with packages
 * written into the session's folder. The fixture installs descriptors at ID 1, offer() adds a
 * package, and run() opens w_main and measures the upgrade by the test's clock. Tests of single
 * passes call the uo_internet of a bystander window instead, and the bystander's timer lets a test
 * act in the middle of a wait. Questions and messages have to be announced with the expect
 * functions before the step that raises them.
 */
#include "tests/outside/running_server.h"

#include "ftcommon/helpers/work_folder.h"
#include "globals.h"
#include "outside/transfer/archive.h"
#include "runtime/testing/testing.h"
#include "tests/other_programs.h"
#include "upmain/upapp.h"
#include "upmain/w_systemerror.h"
#include "upmain/w_update.h"

#include <QFileInfo>
#include <QProcess>

using namespace rt::testing;

namespace {

constexpr int program_mode = 0100755;
// uo_internet names the same "temp/updater", so tests can plant files here and see what is left
// over.
const QString work = own_work_folder("temp/updater");
const QString question = "“Quellon”升级完毕，是否现在运行程序？";

/// An open window that does something every second of the test's clock.
class bystander : public rt::window
{
public:
    bystander() : rt::window("bystander", "", {}, rt::window_kind::main)
    {
        // Ticks begin once the window is open. A test adds its own handler to timer and may call
        // start_timer() again for another interval.
        open += [this] {
            hide();
            start_timer(1);
        };
    }

    uo_internet internet {this, "internet"};
};
const rt::registered<bystander> registration("bystander");

/// The client and the hub at ID 1, and a server without packages yet.
class updater : public testing::Test
{
protected:
    updater()
    {
        for (const char *folder : {"office/packages", "vorn09", "image"}) rt::make_folder(folder);
        for (const char *code : {"09", "kj"}) rt::write_file(program_descriptor::file(code), descriptor(code, "1"));
        // A plain PBM picture of a single pixel, in spite of the file's ending. Without an icon
        // the updater shows a message that most tests don't expect.
        rt::write_file(gs_oldicon, "P1 1 1 0\n");
        install_program("derozaapp", "#!/bin/sh\n: > started");
    }

    static QByteArray descriptor(const QByteArray &code, const QByteArray &id)
    {
        return R"(<P><Data name="Fplx" value=")" + code + R"("/><Data name="ID" value=")" + id + R"("/></P>)";
    }

    static void install_program(const QString &file, const QByteArray &content)
    {
        rt::write_file(file, content);
        QFile::setPermissions(rt::path(file), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    }

    static void offer(const QByteArray &code, const QByteArray &from, const QByteArray &to, std::vector<archive::entry> files)
    {
        // Each package brings the descriptor with its new ID, so unpacking it is what moves
        // installed_id() on. offer("09", "1", "2", ...) writes 09_1_2.zip, whose descriptor has ID
        // 2.
        files.insert(files.begin(), {"ini/vorn" + code + ".xml", descriptor(code, to)});
        rt::write_file("office/packages/" + code + "_" + from + "_" + to + ".zip", archive::packed(files));
    }

    static QString installed_id(const QString &code = "09") { return program_descriptor::of_type(code).id; }
    static bystander &new_bystander() { return dynamic_cast<bystander &>(*rt::open_window("bystander")); }

    static void start_client(QProcess &client)
    {
        // A copy of cat plays the client: it waits for input and so runs under the client's path
        // until its input is closed.
        install_program("vorn09/vorn09app", rt::read_file("/bin/cat").value());
        client.start(rt::path("vorn09/vorn09app"), {});
        ASSERT_TRUE(client.waitForStarted());
    }

    static void end_client(QProcess &client)
    {
        client.closeWriteChannel();
        client.waitForFinished();
    }

    /// Starts the updater and returns when its upgrade has ended; the seconds that took.
    static qint64 run()
    {
        const qint64 start = rt::current_clock().monotonic_ms();
        rt::open_window("w_main");
        settle();
        // Fractions of a second are cut off, so 30.9 seconds still count as 30.
        return (rt::current_clock().monotonic_ms() - start) / 1000;
    }

    rt::testing::session session;
    running_server server;
};

TEST_F(updater, installs_chained_packages_in_one_run_and_starts_the_hub)
{
    offer("09", "1", "2", {{"vorn09/vorn09app", "second", program_mode}, {"vorn09/note", "new"}});
    offer("09", "2", "3", {{"vorn09/vorn09app", "third", program_mode}, {"vornupdate", "itself", program_mode}});
    expect_question(question, rt::answer::yes);
    // A run without any pass takes 10 seconds. The pause before the one pass and the pause after
    // it add 10 each.
    EXPECT_EQ(run(), 30);

    // "31" reads as ID 3 for 09 and the unchanged ID 1 for kj.
    EXPECT_EQ(installed_id() + installed_id("kj"), "31");
    // The note comes from the first package and outlives the second, which has no such file.
    EXPECT_EQ(rt::read_file("vorn09/vorn09app").value() + rt::read_file("vorn09/note").value(), "thirdnew");
    EXPECT_TRUE(QFileInfo(rt::path("vornupdate")).isExecutable());
    EXPECT_EQ(rt::files_in(work, "*"), QStringList());
    EXPECT_EQ(rt::open_windows().size(), 1) << "the frame stays";
    EXPECT_TRUE(appears("started"));

    click_menu("m_退出x");
    // Fetching a package would now fail and cost at least one more pause, so 30 seconds show that
    // none was asked for.
    server.fault("package=status");
    expect_question(question, rt::answer::no);
    EXPECT_EQ(run(), 30) << "the next run fetches no package";
}

TEST_F(updater, asks_again_and_again_until_the_client_has_closed)
{
    offer("09", "1", "2", {});
    QProcess client;
    start_client(client);
    int notices = 0;
    new_bystander().timer += [&, was_shown = false]() mutable {
        const bool is_shown = rt::find_window("w_popup");
        // Counts a notice when it appears and not on each tick that it stays: hidden to shown adds
        // one, shown to shown adds none.
        if (!std::exchange(was_shown, is_shown) && is_shown) ++notices;
        // Once the client has ended, the package may be installed at any tick, so the old ID can
        // no longer be expected.
        if (client.state() == QProcess::NotRunning) return;
        EXPECT_EQ(installed_id(), "1");
        if (notices == 3) end_client(client);
    };
    expect_question(question, rt::answer::no);
    run();
    EXPECT_EQ(notices, 3);
    EXPECT_EQ(installed_id(), "2");
}

TEST_F(updater, closing_the_frame_at_any_moment_of_the_wait_ends_it_and_installs_nothing)
{
    offer("09", "1", "2", {});
    QProcess client;
    start_client(client);
    // Before the first pass; while the notice slides in, stands and slides out; between two notices.
    for (const int second : {5, 11, 15, 19, 25}) {
        // Every round needs a new bystander, since the handler closes the old one. It closes
        // itself before the frame because the round must end with no window open.
        bystander &closer = new_bystander();
        closer.start_timer(second);
        closer.timer += [&closer] {
            closer.close_window();
            EXPECT_TRUE(rt::frame()->close_window());
        };
        // The three seconds of leeway are far less than a full pause of ten, so a wait that ran on
        // to its end would be noticed.
        EXPECT_LE(run(), second + 3);
        EXPECT_TRUE(rt::open_windows().empty()) << second;
    }
    EXPECT_EQ(installed_id(), "1");
    // The client runs until after the last check, so no round could end because the program had
    // closed.
    end_client(client);
}

TEST_F(updater, a_package_with_a_wrong_digest_is_fetched_again_and_never_unpacked)
{
    offer("09", "1", "2", {{"vorn09/note", "new"}});
    // The fault is used up by two requests, so two passes fail and the third gets the real
    // package. All three use the same uo_internet, which keeps its stage and goes on with the
    // fetching.
    server.fault("package=nozip:2");
    uo_internet &internet = new_bystander().internet;
    for (int pass = 0; pass < 2; ++pass) {
        expect_message("下载的设计升级包内容有问题！");
        EXPECT_FALSE(internet.of_upgrade_program(true));
        EXPECT_EQ(installed_id(), "1");
    }
    EXPECT_TRUE(internet.of_upgrade_program(true));
    EXPECT_EQ(installed_id(), "2");
}

TEST_F(updater, a_package_that_was_exchanged_during_the_wait_is_fetched_again)
{
    offer("09", "1", "2", {});
    QProcess client;
    start_client(client);
    bystander &meddler = new_bystander();
    // The first tick falls into the wait for the client, when the package has already been fetched
    // and checked. The check after the wait finds the other content, that pass fails, and the next
    // one fetches the package anew.
    meddler.timer += [&] {
        meddler.stop_timer();
        rt::write_file(work + "/09_2.Zip", archive::packed({{"planted", "x"}}));
        end_client(client);
    };
    EXPECT_FALSE(meddler.internet.of_upgrade_program(false));
    EXPECT_TRUE(meddler.internet.of_upgrade_program(false));
    EXPECT_EQ(installed_id(), "2");
    EXPECT_FALSE(rt::file_exists("planted"));
}

TEST_F(updater, an_untrusted_server_changes_nothing_in_ten_silent_passes)
{
    offer("09", "1", "2", {});
    server.set_transfer("CaFile", "");
    // Ten failed passes with a pause before each take 100 seconds, the last pause 10, and the run
    // itself 10 as in a run without a pass.
    EXPECT_EQ(run(), 120);
    EXPECT_EQ(installed_id(), "1");
}

TEST_F(updater, a_package_that_reaches_outside_changes_nothing)
{
    // The path leads to a file beside the session's folder and bears that folder's name, so
    // sessions don't get in each other's way.
    const QString outside = "../" + QFileInfo(session.folder()).fileName() + ".planted";
    offer("09", "1", "2", {{"vorn09/note", "new"}, {outside, "x"}});
    expect_message("文件解压失败！");
    EXPECT_FALSE(new_bystander().internet.of_upgrade_program(true));
    EXPECT_EQ(installed_id(), "1");
    // The note, which would be allowed by itself, must be missing too: a package is refused as a
    // whole.
    EXPECT_FALSE(rt::file_exists("vorn09/note") || rt::file_exists(outside));
}

TEST_F(updater, a_package_with_another_installation_s_data_changes_nothing)
{
    // The capital letter and the backslash are there on purpose, as the name still means
    // database/vorn.db.
    offer("09", "1", "2", {{"vorn09/note", "new"}, {"Database\\vorn.db", "another one's"}});
    expect_message("下载的设计升级包内容有问题！");
    EXPECT_FALSE(new_bystander().internet.of_upgrade_program(true));
    EXPECT_EQ(installed_id(), "1");
    EXPECT_FALSE(rt::file_exists("vorn09/note") || rt::file_exists("database/vorn.db"));
}

TEST_F(updater, an_index_left_by_an_earlier_run_is_not_taken_for_the_new_one)
{
    rt::make_folder(work);
    // This index is well formed and offers nothing. If it were read, the first pass would succeed
    // with nothing to do instead of failing.
    rt::write_file(work + "/Upgrade.Xml", "<Upgrade/>");
    server.fault("index=nofile:1");
    uo_internet &internet = new_bystander().internet;
    EXPECT_FALSE(internet.of_upgrade_program(false));
    EXPECT_TRUE(internet.of_upgrade_program(false));
}

TEST_F(updater, needs_host_and_both_ports)
{
    server.set("SSLPort", "");
    expect_message("外网受理服务器应用端口号内容错误！");
    // uo_internet reads its settings only in its constructor, so the window is opened after the
    // change. The host is still set here because it is checked before the ports.
    EXPECT_FALSE(new_bystander().internet.of_upgrade_program(true));

    server.set("Host", "");
    rt::remove_file(gs_oldicon);
    expect_message("图标装载失败！", "错误信息");
    // Without a host, of_internet_upgrade_program() returns before its first pause.
    EXPECT_EQ(run(), 10) << "no pass";
}

TEST_F(updater, its_menu_shows_the_notice_a_calculator_and_what_it_is)
{
    expect_question(question, rt::answer::no);
    run();
    click_menu("m_恢复r");
    EXPECT_TRUE(rt::find_window("w_popup"));
    pass(20);
    EXPECT_FALSE(rt::find_window("w_popup"));

    expect_message("系统升级", "关于");
    click_menu("m_关于a");

    install_program("galculator", "#!/bin/sh\n: > \"${0%/*}/calculated\"");
    const QByteArray path = qgetenv("PATH");
    // Only the session's folder is searched, so a calculator installed on the machine can't be
    // started instead. The script gets by with what the shell has built in.
    qputenv("PATH", session.folder().toLocal8Bit());
    click_menu("m_计算器c");
    qputenv("PATH", path);
    EXPECT_TRUE(appears("calculated"));
}

TEST_F(updater, a_second_one_brings_the_first_to_the_front)
{
    upapp first, second;
    expect_question(question, rt::answer::no);
    first.open.raise("");
    settle();
    ASSERT_EQ(rt::open_windows().size(), 1);
    const int before = rt::frame()->size().width;
    second.open.raise("");
    settle();
    EXPECT_EQ(rt::open_windows().size(), 1);
    // The wider frame is the sign that the second start reached the first one's window.
    EXPECT_GT(rt::frame()->size().width, before);

    const QByteArray own = qgetenv("DISPLAY");
    qputenv("DISPLAY", "elsewhere:10");
    expect_message("升级程序已经在另一个桌面上运行！", "提示信息");
    upapp().open.raise("");
    // The environment belongs to the whole process, so later tests would otherwise run with the
    // wrong display.
    qputenv("DISPLAY", own);
}

TEST_F(updater, errors_have_their_window)
{
    upapp program;
    rt::error = {7, "坏了", "m_popup", "m_item", "clicked", 0};
    // The handler is set before the error is raised, and it has to close the window itself, here
    // with the button.
    expect_window<w_systemerror>("w_systemerror", [](w_systemerror &window) {
        EXPECT_TRUE(window.dw_show.text(1, "detail").value_or("").startsWith("在[m_popup]菜单上<m_item>"));
        EXPECT_TRUE(window.cb_continue.has_focus());
        click(window.cb_continue);
    });
    program.systemerror.raise();
}

TEST(updater_error_window, ends_the_program_on_request)
{
    const rt::testing::session session;
    expect_window<w_systemerror>("w_systemerror", [](w_systemerror &window) {
        // gtest runs the click in a child process, which is the one that exits. The window stays
        // open in this process and has to be closed by hand.
        EXPECT_EXIT(click(window.cb_exit), testing::ExitedWithCode(0), "");
        window.close_window();
    });
    rt::open_response("w_systemerror");
}

} // namespace
