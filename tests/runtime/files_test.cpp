#include "runtime/core/clock.h"
#include "runtime/core/files.h"
#include "runtime/core/processes.h"
#include "runtime/core/settings.h"
#include "runtime/core/turn.h"
#include "tests/failing_drive.h"
#include "tests/other_programs.h"

#include <gtest/gtest.h>

#include <QDeadlineTimer>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QProcess>
#include <QScopeGuard>
#include <QTemporaryDir>
#include <QThread>

#include <csignal>
#include <cstring>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

using namespace rt;

class files : public testing::Test
{
protected:
    files() { qputenv("VORN_HOME", QFile::encodeName(home.path())); }
    ~files() override { qunsetenv("VORN_HOME"); }

    QTemporaryDir home;
};

TEST_F(files, names_lead_under_the_installation_whatever_their_case)
{
    ASSERT_TRUE(make_folder(".\\Ini\\Sub"));
    ASSERT_TRUE(write_text("ini/sub/Config.INI", "x"));
    EXPECT_EQ(path(".\\INI\\SUB\\config.ini"), home.path() + "/Ini/Sub/Config.INI");
    EXPECT_EQ(path("ini/new/File.txt"), home.path() + "/Ini/new/File.txt");
    EXPECT_EQ(path("/tmp/a\\b"), "/tmp/a\\b");
    EXPECT_EQ(path("."), home.path());
    EXPECT_TRUE(file_exists("INI/sub/config.ini"));
    EXPECT_FALSE(file_exists("ini"));
    EXPECT_EQ(files_in("ini/SUB", "config*"), QStringList("Config.INI"));
}

TEST_F(files, writing_replaces_the_whole_file)
{
    ASSERT_TRUE(write_file("a.txt", "long content"));
    ASSERT_TRUE(write_text("a.txt", "发票"));
    EXPECT_EQ(read_file("a.txt"), QByteArray("\xB7\xA2\xC6\xB1"));
    EXPECT_EQ(file_size("a.txt"), 4);
    ASSERT_TRUE(write_file("b.txt", "old"));
    ASSERT_TRUE(copy_file("a.txt", "b.txt"));
    EXPECT_EQ(read_file("b.txt"), read_file("a.txt"));
    EXPECT_FALSE(write_file("missing/a.txt", "x"));
    EXPECT_FALSE(read_file("missing"));
    EXPECT_FALSE(copy_file("missing", "b.txt"));
    EXPECT_EQ(QDir(home.path()).entryList(QDir::Files).size(), 2);
    EXPECT_EQ(file_size("missing"), -1);
}

TEST_F(files, a_new_folder_belongs_to_the_group_that_shares_the_one_above)
{
    const auto rights = [](const QString &name) {
        struct stat its = {};
        EXPECT_EQ(::stat(qPrintable(path(name)), &its), 0);
        return its.st_mode & 07777;
    };
    const mode_t usual = ::umask(022);
    ASSERT_EQ(::chmod(qPrintable(home.path()), 0770), 0);
    EXPECT_TRUE(make_folder("own/deep"));
    EXPECT_EQ(rights("own"), 0755u);
    ASSERT_EQ(::chmod(qPrintable(home.path()), 02770), 0);
    EXPECT_TRUE(make_folder("shared/deep"));
    for (const char *name : {"shared", "shared/deep"}) EXPECT_EQ(rights(name), 02775u);
    ::umask(usual);
}

TEST_F(files, what_is_private_is_shared_with_the_group_that_works_in_the_folder_above)
{
    const struct
    {
        mode_t above, folder, file;
    } cases[] = {{0770, 0700, 0600}, {02750, 02700, 0600}, {02770, 02770, 0660}};
    for (const auto &[above, folder, file] : cases) {
        ASSERT_EQ(::chmod(qPrintable(home.path()), above), 0);
        const QString name = QString::number(above, 8);
        EXPECT_TRUE(make_private_folder(name) && write_private_file(name + ".db", "x"));
        struct stat of_folder = {}, of_file = {};
        EXPECT_EQ(::stat(qPrintable(path(name)), &of_folder) + ::stat(qPrintable(path(name + ".db")), &of_file), 0);
        EXPECT_EQ(of_folder.st_mode & 07777, folder) << above;
        EXPECT_EQ(of_file.st_mode & 07777, file) << above;
    }

    // An installation's folders come with the rights that an install gives them.
    for (const auto &[above, file] : {std::pair<mode_t, mode_t> {02770, 0640}, {02750, 0600}}) {
        const QString folder = "ini-" + QString::number(above, 8);
        ASSERT_TRUE(make_folder(folder) && ::chmod(qPrintable(home.path()), above) == 0 && ::chmod(qPrintable(path(folder)), 02755) == 0);
        struct stat its = {};
        EXPECT_TRUE(make_private_file(folder + "/key") && ::stat(qPrintable(path(folder + "/key")), &its) == 0);
        EXPECT_EQ(its.st_mode & 07777, file) << above;
    }
}

/// Who has put the links and pipes there, unless it is 0.
static uid_t owner_of_traps = 0;

static int seen(int result, struct stat *its)
{
    if (result == 0 && owner_of_traps != 0 && (S_ISLNK(its->st_mode) || S_ISFIFO(its->st_mode))) its->st_uid = owner_of_traps;
    return result;
}

// The program's own functions go before those of the C library.
extern "C" int lstat(const char *name, struct stat *its) { return seen(::fstatat(AT_FDCWD, name, its, AT_SYMLINK_NOFOLLOW), its); }
extern "C" int fstat(int file, struct stat *its) { return seen(::fstatat(file, "", its, AT_EMPTY_PATH), its); }

TEST_F(files, only_the_user_s_own_links_are_written_through)
{
    ASSERT_TRUE(make_folder("stick") && make_folder("shared") && write_file("stick/list", "old") && write_file("new", "new"));
    ASSERT_TRUE(QFile::link(path("stick/list"), path("shared") + "/first") && QFile::link("first", path("shared") + "/list"));
    const auto back = qScopeGuard([] { owner_of_traps = 0; });
    owner_of_traps = ::geteuid() + 1;
    EXPECT_FALSE(write_file("shared/list", "new"));
    EXPECT_FALSE(copy_file("new", "shared/list"));
    EXPECT_EQ(read_file("stick/list"), QByteArray("old"));
    EXPECT_EQ(files_in("stick", "*"), QStringList("list"));

    owner_of_traps = ::geteuid();
    EXPECT_TRUE(write_file("shared/list", "new"));
    EXPECT_EQ(read_file("stick/list"), QByteArray("new"));
    EXPECT_TRUE(QFileInfo(path("shared/list")).isSymLink());
}

TEST_F(files, a_turn_does_not_come_where_its_file_is_none)
{
    for (const char *name : {"list.lock", "list.lock.rmlock"}) {
        ASSERT_EQ(::mkfifo(qPrintable(home.filePath(name)), 0666), 0);
        EXPECT_FALSE(turn("list.lock").has_come()) << name;
        ASSERT_TRUE(remove_file(name));
        EXPECT_TRUE(turn("list.lock").has_come());
    }
    EXPECT_EQ(files_in(".", "*"), QStringList());
}

TEST_F(files, a_turn_comes_also_where_no_thread_can_be_made)
{
    pthread_attr_t usual, too_large;
    ASSERT_EQ(pthread_getattr_default_np(&usual), 0);
    const auto back = qScopeGuard([&] { pthread_setattr_default_np(&usual); });
    ASSERT_EQ(pthread_attr_init(&too_large), 0);
    ASSERT_EQ(pthread_attr_setstacksize(&too_large, size_t(1) << 47), 0); // as the address space
    ASSERT_EQ(pthread_setattr_default_np(&too_large), 0);
    EXPECT_THROW(std::thread([] {}).join(), std::system_error);
    EXPECT_TRUE(turn("list.lock").has_come());
}

TEST_F(files, the_group_that_works_in_a_folder_can_remove_a_lock_that_was_left_there)
{
    const mode_t usual = ::umask(077);
    for (const auto &[above, group] : {std::pair<mode_t, mode_t> {02775, S_IRGRP | S_IWGRP}, {02750, S_IRGRP}}) {
        ASSERT_EQ(::chmod(qPrintable(home.path()), above), 0);
        const turn own("list.lock");
        struct stat its = {};
        ASSERT_EQ(::stat(qPrintable(home.filePath("list.lock")), &its), 0);
        EXPECT_EQ(its.st_mode & (S_IRWXG | S_IRWXO), group) << above;
    }
    EXPECT_EQ(::umask(usual), 077u) << "other files are as private as before";
}

TEST_F(files, a_write_that_breaks_off_leaves_the_former_file)
{
    ASSERT_TRUE(write_setting("config.ini", "VORN", "Host", "old"));
    ASSERT_TRUE(write_file("new.txt", QByteArray(500, 'x')));

    // No file may grow beyond this, which a write meets just as it meets a full disk.
    signal(SIGXFSZ, SIG_IGN);
    rlimit before {};
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit small {100, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    EXPECT_FALSE(write_setting("config.ini", "VORN", "Host", QString(500, 'n')));
    EXPECT_FALSE(copy_file("new.txt", "config.ini"));
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_EQ(read_setting("config.ini", "VORN", "Host"), "old");
}

TEST_F(files, a_drive_that_fails_only_at_the_sync_leaves_the_former_file)
{
    ASSERT_TRUE(write_setting("config.ini", "VORN", "Host", "old"));
    ASSERT_TRUE(write_file("new.txt", "[VORN]\r\nHost=new\r\n"));
    {
        const failing_drive full(home.path());
        EXPECT_FALSE(write_setting("config.ini", "VORN", "Host", "new"));
        EXPECT_FALSE(copy_file("new.txt", "config.ini"));
        EXPECT_FALSE(put_in_place("new.txt", "config.ini"));
    }
    EXPECT_EQ(read_setting("config.ini", "VORN", "Host"), "old");
    EXPECT_EQ(files_in(".", "*"), QStringList({"config.ini", "new.txt"}));
    EXPECT_TRUE(put_in_place("new.txt", "config.ini"));
    EXPECT_EQ(read_setting("config.ini", "VORN", "Host"), "new");

    const failing_drive forgetful(home.path(), failing_drive::loss::names);
    EXPECT_FALSE(write_file("a.txt", "x"));
    EXPECT_FALSE(put_in_place("a.txt", "b.txt"));
}

TEST_F(files, a_setting_is_all_that_follows_the_equals_sign)
{
    const QByteArray before =
        "; note\r\n[Other]\r\nHost=no\r\n\r\n[vorn]\r\nhost = \"a=b\";c \r\nBackupPath=/d/\xB7\xA2\r\n\r\n[Last]\r\nx=1";
    ASSERT_TRUE(write_file("config.ini", before));
    EXPECT_EQ(read_setting("config.ini", "VORN", "Host"), "\"a=b\";c");
    EXPECT_EQ(read_setting("config.ini", "VORN", "backuppath"), "/d/发");
    EXPECT_EQ(read_setting("config.ini", "VORN", "x", "none"), "none");
    EXPECT_EQ(read_setting("missing.ini", "VORN", "x", "none"), "none");

    ASSERT_TRUE(write_setting("config.ini", "VORN", "Host", "直连"));
    ASSERT_TRUE(write_setting("config.ini", "VORN", "HttpPort", "80"));
    ASSERT_TRUE(write_setting("config.ini", "New", "y", "2"));
    QByteArray after = before;
    after.replace("host = \"a=b\";c \r\n", "Host=\xD6\xB1\xC1\xAC\r\n").replace("\xB7\xA2\r\n", "\xB7\xA2\r\nHttpPort=80\r\n");
    EXPECT_EQ(read_file("config.ini"), after + "\r\n[New]\r\ny=2\r\n");
    for (const char *value : {"a\nProxyHost=b", "/备份😀", "/备份　"}) // the last ends in a full-width blank
        EXPECT_FALSE(write_setting("config.ini", "VORN", "Host", value)) << value;
    EXPECT_EQ(read_setting("config.ini", "VORN", "Host"), "直连");
}

TEST_F(files, settings_begin_with_an_empty_file)
{
    ASSERT_TRUE(write_setting("new.ini", "VORN", "Host", ""));
    EXPECT_EQ(read_setting("new.ini", "VORN", "Host", "default"), "");
}

TEST_F(files, settings_written_at_the_same_time_keep_each_other)
{
    const auto write_and_read = [](const QString &key) {
        for (int number = 0; number < 50; ++number) {
            ASSERT_TRUE(write_setting("new.ini", "VORN", key, QString::number(number)));
            ASSERT_EQ(read_setting("new.ini", "VORN", key), QString::number(number));
        }
    };
    std::jthread other(write_and_read, "Host");
    write_and_read("HttpPort");
}

TEST_F(files, settings_are_known_to_be_out_of_reach)
{
    EXPECT_FALSE(can_write_settings("missing/config.ini"));
    const QByteArray odd = "[VORN]\nHost=\xFF\n\n x";
    ASSERT_TRUE(write_file("config.ini", odd));
    EXPECT_TRUE(can_write_settings("config.ini"));
    EXPECT_EQ(read_file("config.ini"), odd);
}

/// Whoever can read a folder can lock it.
TEST_F(files, settings_wait_for_no_other_user)
{
    const int folder = ::open(qPrintable(home.path()), O_RDONLY | O_DIRECTORY);
    ASSERT_EQ(::flock(folder, LOCK_EX), 0);
    EXPECT_TRUE(write_setting("config.ini", "VORN", "Host", "a"));
    ::close(folder);

    const QString turn = home.filePath(".settings.lock");
    EXPECT_EQ(QFileInfo(turn).permissions() & (QFile::ReadGroup | QFile::ReadOther), 0);
    ASSERT_TRUE(remove_file(turn) && make_folder(turn)); // which nobody can open to write, as another user's file
    EXPECT_TRUE(write_setting("config.ini", "VORN", "Host", "b"));

    ASSERT_TRUE(QDir().rmdir(turn) && ::mkfifo(qPrintable(turn), 0666) == 0);
    const int pipe = ::open(qPrintable(turn), O_RDWR);
    ASSERT_EQ(::flock(pipe, LOCK_EX), 0);
    owner_of_traps = ::geteuid() + 1;
    EXPECT_TRUE(write_setting("config.ini", "VORN", "Host", "c"));
    owner_of_traps = 0;
    ::close(pipe);
}

TEST_F(files, a_document_that_nothing_takes_is_told)
{
    const QByteArray usual = qgetenv("PATH");
    qputenv("PATH", QFile::encodeName(home.path()));
    EXPECT_FALSE(open_document("missing.html"));
    ASSERT_TRUE(write_file("help.html", "x"));
    EXPECT_FALSE(open_document("help.html"));
    qputenv("PATH", usual);

    const fake_browser browser;
    EXPECT_TRUE(open_document("HELP.html"));
    EXPECT_EQ(browser.opened(), path("help.html"));
    EXPECT_TRUE(open_document("http://www.quellon.example/a?b=$(c)"));
    EXPECT_EQ(browser.opened(), "http://www.quellon.example/a?b=$(c)");
}

TEST_F(files, an_issuing_program_runs_with_one_argument)
{
    EXPECT_EQ(program_file("derozaapp"), home.path() + "/derozaapp");
    EXPECT_EQ(program_file("vorn09app"), home.path() + "/vorn09/vorn09app");
    EXPECT_FALSE(start_program("vorn09app", "1"));

    ASSERT_TRUE(make_folder("vorn09"));
    ASSERT_TRUE(copy_file("/bin/cat", "vorn09/vorn09app"));
    QFile::setPermissions(path("vorn09/vorn09app"), QFile::ReadOwner | QFile::ExeOwner);
    EXPECT_EQ(is_program_running("vorn09app"), false);
    const QString work = home.filePath("work");
    ASSERT_EQ(::mkfifo(qPrintable(work), 0600), 0);
    ASSERT_TRUE(start_program("vorn09app", work));
    EXPECT_EQ(is_program_running("vorn09app"), true);
    ::close(::open(qPrintable(work), O_WRONLY)); // no more of it
    while (is_program_running("vorn09app") == true) system_clock().sleep_ms(10);
}

/// Runs under a name of its choice, and nobody can see what it is: its file can be run but not read.
class hidden_program
{
public:
    hidden_program(const QString &folder, QByteArray name, uid_t user)
    {
        const QString sleeper = folder + "/sleeper";
        QFile::remove(sleeper); // of the one before, which nobody may write
        EXPECT_TRUE(copy_file("/bin/sleep", sleeper));
        EXPECT_EQ(::chmod(qPrintable(folder), 0711), 0);
        EXPECT_EQ(::chmod(qPrintable(sleeper), 0111), 0);
        const int file = ::open(qPrintable(sleeper), O_PATH | O_CLOEXEC);
        char seconds[] = "600", *arguments[] = {name.data(), seconds, nullptr};
        process_ = ::fork();
        if (process_ == 0) {
            if (user == ::geteuid() || ::setuid(user) == 0) ::fexecve(file, arguments, environ);
            ::_exit(EXIT_FAILURE);
        }
        ::close(file);
        const QString command_line = QString("/proc/%1/cmdline").arg(process_); // up to its start still that of this test
        for (const QDeadlineTimer patience(30'000); !read_file(command_line)->startsWith(name) && !patience.hasExpired();)
            QThread::yieldCurrentThread();
    }
    ~hidden_program()
    {
        ::kill(process_, SIGKILL);
        ::waitpid(process_, nullptr, 0);
    }
    hidden_program(const hidden_program &) = delete;

private:
    pid_t process_;
};

/// As a client does that may set the computer's clock.
TEST_F(files, a_program_that_hides_its_file_is_taken_at_its_word_from_the_same_user_alone)
{
    constexpr uid_t nobody = 65534;
    const uid_t usual = ::geteuid(), user = usual == 0 ? nobody : usual; // root reads all
    const auto is_seen_by_user = [&] {
        EXPECT_TRUE(usual == user || ::seteuid(user) == 0);
        const auto is_seen = is_program_running("derozaapp");
        EXPECT_TRUE(usual == user || ::seteuid(usual) == 0);
        return is_seen;
    };
    const QString folder = home.path();
    for (const QByteArray &name : {QFile::encodeName(program_file("derozaapp")), QByteArray("./derozaapp")}) {
        const hidden_program own(folder, name, user);
        EXPECT_EQ(is_seen_by_user(), true) << name.data();
    }
    const hidden_program other(folder, "/elsewhere/derozaapp", user), of_root(folder, QFile::encodeName(program_file("derozaapp")), usual);
    EXPECT_EQ(is_seen_by_user(), usual == user);
}

/// The test starts itself as an issuing program, which then loses its file.
TEST(processes, a_program_keeps_its_place_when_its_file_is_replaced)
{
    const QString own_file = QFile::symLinkTarget("/proc/self/exe");
    if (own_file.endsWith("/vorn09/vorn09app")) {
        const QString place = installation_directory();
        EXPECT_EQ(place + "/vorn09/vorn09app", own_file);
        ASSERT_TRUE(write_file(own_file, "newer"));
        EXPECT_EQ(installation_directory(), place);
        return;
    }
    const QTemporaryDir home;
    const QString program = home.filePath("vorn09/vorn09app");
    ASSERT_TRUE(make_folder(home.filePath("vorn09")) && QFile::copy(own_file, program));
    qunsetenv("VORN_HOME");
    EXPECT_EQ(QProcess::execute(program, {"--gtest_filter=processes.a_program_keeps_its_place*", "--gtest_brief=1"}), 0);
    EXPECT_EQ(read_file(program), QByteArray("newer"));
}

/// The test starts itself as the hub of an installation in a folder that is named like it.
TEST(processes, an_installation_s_folder_may_have_any_name)
{
    const QFileInfo own_file(QFile::symLinkTarget("/proc/self/exe"));
    if (own_file.fileName() == "derozaapp") {
        EXPECT_EQ(installation_directory(), own_file.path());
        return;
    }
    const QTemporaryDir above;
    const QString program = above.filePath("deroza/derozaapp");
    ASSERT_TRUE(make_folder(above.filePath("deroza/ini")) && QFile::copy(own_file.filePath(), program));
    qunsetenv("VORN_HOME");
    EXPECT_EQ(QProcess::execute(program, {"--gtest_filter=processes.an_installation_s_folder*", "--gtest_brief=1"}), 0);
}

TEST(processes, the_launch_argument_leaves_no_trace)
{
    char name[] = "vorn09app", argument[] = "60      操作员  ";
    char *arguments[] = {name, argument, nullptr};
    EXPECT_EQ(take_launch_argument(2, arguments), "60      操作员  ");
    EXPECT_EQ(QByteArray(argument, sizeof argument), QByteArray(sizeof argument, '\0'));
    EXPECT_EQ(take_launch_argument(1, arguments), "");
}
