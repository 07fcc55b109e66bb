/*
 * Checks how settings are stored and read back, and how the database is backed up. The first cases
 * write lines of config.ini, print margins and toolbar options, then read them again, with unknown
 * or unusable values falling back to defaults. The backup cases copy the database into safe/here
 * while something interferes: open transactions, other processes, shared folders, full or failing
 * drives. They share one rule: a backup that fails is told, and where a former copy is compared
 * afterwards, it is unchanged.
 */
#include "tests/freight/local_database.h"

#include "ftcommon/print/nvo_printsetup.h"
#include "ftcommon/settings/nvo_profile.h"
#include "ftcommon/settings/nvo_systemsetup.h"
#include "runtime/controls/controls.h"
#include "runtime/windows/menu.h"
#include "tests/failing_drive.h"

#include <QDir>

#include <sqlite3.h>

#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

using rt::sqlca;
using rt::testing::expect_message;

namespace {

// Gives the functions that fill or read controls something to work on, without the real settings
// window.
class w_settings : public rt::window
{
public:
    w_settings() : window("w_settings", "", {1000, 1000}, rt::window_kind::main) {}

    rt::drop_down_list ddlb_type {this, "ddlb_type", {0, 0, 500, 400}, ""};
    rt::check_box cbx_move {this, "cbx_move", {0, 100, 500, 80}, ""};
    rt::check_box cbx_text {this, "cbx_text", {0, 200, 500, 80}, ""};
    rt::check_box cbx_tips {this, "cbx_tips", {0, 300, 500, 80}, ""};
};

TEST_F(local_database, settings_keep_each_others_lines)
{
    rt::make_folder("ini");
    rt::write_text("ini/config.ini", "[VORN]\r\nPassword=外来\r\nHost=a\r\n[other]\r\nHost=b\r\n");
    const nvo_profile profile;
    EXPECT_TRUE(profile.of_vorn_write_host("税务.example"));
    EXPECT_TRUE(profile.of_vorn_write_userpasswd(" 密 码 "));
    EXPECT_EQ(profile.of_vorn_read_host(), "税务.example");
    EXPECT_EQ(profile.of_vorn_read_userpasswd(), " 密 码 ");
    EXPECT_EQ(profile.of_vorn_read_proxyhost(), "");
    // Latin-1 maps each byte to one character, so the untouched section can be compared whatever
    // encoding the other lines have.
    const QString file = QString::fromLatin1(*rt::read_file("ini/config.ini"));
    EXPECT_TRUE(file.contains("[other]\r\nHost=b\r\n"));
    EXPECT_EQ(rt::read_setting("ini/config.ini", "VORN", "Password"), "外来");
    // The password comes back unchanged through the profile, yet its characters must not be
    // legible in the file.
    EXPECT_FALSE(rt::read_setting("ini/config.ini", "VORN", "UserPasswd").contains("密"));
}

TEST(proxy_types, are_found_in_any_letter_case)
{
    // Blanks around the name are ignored as well as case. An unknown or empty name gives -1 for
    // both numbers and uses no proxy.
    const struct
    {
        const char *name;
        int code, state;
        bool uses;
    } cases[] = {{"HTTP", 0, 0, true}, {" sock5 ", 2, 1, true}, {"直连", 3, 0, false}, {"FTP", -1, -1, false}, {"", -1, -1, false}};
    for (const auto &[name, code, state, uses] : cases) {
        EXPECT_EQ(nvo_profile::of_proxy_get_value(name), code) << name;
        EXPECT_EQ(nvo_profile::of_proxy_get_state(name), state) << name;
        EXPECT_EQ(nvo_profile::of_proxy_get_use(name), uses) << name;
    }
}

TEST_F(local_database, an_unknown_proxy_type_selects_none)
{
    w_settings window;
    for (const auto &[type, selected] : {std::pair("sock5", "SOCK5"), std::pair("FTP", "直连")}) {
        nvo_profile::of_proxy_set_value(window.ddlb_type, type);
        // The list is filled anew by each call: after the second one there are still four entries,
        // not eight.
        EXPECT_EQ(window.ddlb_type.count(), 4);
        EXPECT_EQ(window.ddlb_type.text(), selected);
    }
}

TEST_F(local_database, margins_are_read_stored_and_restored)
{
    str_print margins;
    nvo_printsetup::of_setup_initial(margins);
    EXPECT_EQ(margins.top + margins.bottom + margins.left + margins.right, 40);
    // Zero is a valid margin and is kept, whereas the negative one comes back as the default of
    // 10.
    margins = {.top = 0, .bottom = -5, .left = 25, .right = 30};
    nvo_printsetup::of_setup_modify(margins);
    str_print read;
    nvo_printsetup::of_setup_initial(read);
    EXPECT_EQ(read.top, 0);
    EXPECT_EQ(read.bottom, 10);
    EXPECT_EQ(read.left, 25);

    sqlca.execute("DROP TABLE tskymsz");
    EXPECT_TRUE(sqlca.commit());
    // Without the table the defaults cannot be stored, so the caller's margins stay as they are.
    // Reading then finds nothing and gives the default.
    nvo_printsetup::of_setup_restore(read);
    EXPECT_EQ(read.left, 25) << "could not be stored";
    nvo_printsetup::of_setup_initial(read);
    EXPECT_EQ(read.left, 10);
}

TEST_F(local_database, toolbar_options_apply_and_last)
{
    nvo_systemsetup::of_setup_initial();
    w_settings window;
    nvo_systemsetup::of_toolbar_initial(window.cbx_move, window.cbx_text, window.cbx_tips);
    EXPECT_TRUE(window.cbx_move.checked() && window.cbx_text.checked() && window.cbx_tips.checked());
    window.cbx_tips.set_checked(false);
    nvo_systemsetup::of_toolbar_modify(window.cbx_move, window.cbx_text, window.cbx_tips);
    EXPECT_FALSE(rt::toolbars().tips);
    EXPECT_EQ(gs_tooltip, "1") << "the controls' own tips follow at the next start";
    // Clearing the toolbars stands for a restart: what is found after the next call must come from
    // the stored settings.
    rt::set_toolbars({});
    nvo_systemsetup::of_setup_initial();
    EXPECT_TRUE(rt::toolbars().movable && rt::toolbars().texts && !rt::toolbars().tips);
    // Reads the new value and puts the old one back in one step, since this global outlives the
    // test.
    EXPECT_EQ(std::exchange(gs_tooltip, "1"), "0");
    EXPECT_EQ(nvo_systemsetup::of_toolbar_read("KJ", "3", "1"), "1");
    rt::set_toolbars({});
}

class backup : public local_database
{
protected:
    backup()
    {
        rt::make_folder("ini");
        // Neither of the two folders exists yet, so the backup itself has to make them.
        profile.of_vorn_write_backuppath(session.folder() + "/safe/here");
    }

    static long operators(const QString &file)
    {
        rt::transaction copy;
        // Stays -1 if the copy cannot be opened or read, which tells a broken copy from one
        // without operators.
        long rows = -1;
        if (copy.connect({.file = file, .journal = rt::connection::journal_mode::rollback}))
            copy.select("SELECT count(*) FROM tskyhxx").into(rows);
        return rows;
    }

    const nvo_profile profile;
};

TEST_F(backup, holds_what_is_committed_while_another_program_writes)
{
    // This row is not committed yet, so the first copy has one operator; after the commit the
    // second copy has two and replaces the first.
    ASSERT_TRUE(sqlca.execute("INSERT INTO tskyhxx (yhid) VALUES ('OP2')"));
    EXPECT_TRUE(profile.of_backup_database());
    EXPECT_EQ(operators("safe/here/backup.db"), 1);
    EXPECT_TRUE(sqlca.commit());
    EXPECT_TRUE(profile.of_backup_database());
    EXPECT_EQ(operators("safe/here/backup.db"), 2);
    EXPECT_EQ(rt::files_in("safe/here", "*"), QStringList("backup.db"));
}

TEST_F(backup, programs_that_close_together_take_turns)
{
    constexpr int programs = 3, rounds = 6;
    // An open SQLite connection must not be carried across a fork.
    sqlca.disconnect();
    std::vector<pid_t> started;
    while (started.size() < programs) {
        started.push_back(fork());
        if (started.back() != 0) continue;
        int failures = 0;
        // The three processes make 18 copies to the same place. A failed copy and an empty or
        // absent file each count as a failure, at most six a process, which fits into an exit
        // status.
        for (int round = 0; round < rounds; ++round)
            failures += !nvo_profile::of_compactandrepairaccessdb("database/vorn.db", "safe", "backup.db", false, false)
                     || rt::file_size("safe/backup.db") <= 0;
        // Leaves without running the destructors and the test report that the child has inherited
        // from its parent.
        _exit(failures);
    }
    for (const pid_t program : started) {
        int status = -1;
        waitpid(program, &status, 0);
        EXPECT_EQ(status, 0);
    }
    EXPECT_EQ(operators("safe/backup.db"), 1);
    EXPECT_EQ(rt::files_in("safe", "*"), QStringList("backup.db"));
}

/// Whoever may write into the folder exchanges the new files there whenever a database is opened.
class exchanger
{
public:
    explicit exchanger(const QString &folder)
    {
        folder_ = folder;
        // SQLite calls the registered function for each connection the process opens, so the
        // exchange happens at the moment a backup opens its new file.
        sqlite3_auto_extension(reinterpret_cast<void (*)()>(exchange));
    }
    ~exchanger() { sqlite3_cancel_auto_extension(reinterpret_cast<void (*)()>(exchange)); }
    // The destructor of a copy would end the registration while the first object still relies on
    // it.
    exchanger(const exchanger &) = delete;

    static inline int exchanged = 0;

private:
    static int exchange(sqlite3 *, char **, const void *)
    {
        // The pattern needs a dot after .db, so it fits a name such as backup.db.1 but not
        // backup.db. An exchange counts if the file was removed and an empty one put in its place.
        for (const QString &name : QDir(folder_).entryList({"*.db.*"}, QDir::Files))
            exchanged += QFile::remove(folder_ + "/" + name) && QFile(folder_ + "/" + name).open(QIODevice::NewOnly);
        return SQLITE_OK;
    }

    // Static because SQLite hands the callback no pointer of the caller's.
    static inline QString folder_;
};

TEST_F(backup, nobody_else_gets_it_where_others_may_write)
{
    // A parent folder open to others matters as well: whoever may write there can rename safe/here
    // and put another folder in its place.
    for (const char *open_to_all : {"safe/here", "safe"}) {
        rt::make_folder("safe/here");
        ASSERT_EQ(::chmod(qPrintable(rt::path(open_to_all)), 0777), 0);
        const exchanger other(rt::path("safe/here"));
        // The first round creates the copy and the second has to replace it.
        for (int time = 0; time < 2; ++time) EXPECT_TRUE(profile.of_backup_database());
        EXPECT_EQ(exchanger::exchanged, 0);
        EXPECT_EQ(QFileInfo(rt::path("safe/here/backup.db")).permissions() & (QFile::ReadGroup | QFile::ReadOther), 0);
        EXPECT_EQ(operators("safe/here/backup.db"), 1);
        EXPECT_EQ(rt::files_in("safe/here", "*"), QStringList("backup.db"));
        EXPECT_EQ(rt::files_in("database", "backup*"), QStringList());
        ASSERT_EQ(::chmod(qPrintable(rt::path(open_to_all)), 0755), 0);
    }
}

TEST_F(backup, the_group_that_shares_the_database_gets_it_too)
{
    rt::make_folder("safe/here");
    for (const mode_t of_folder : {0700, 0770}) { // where others may write, the copy comes in another way
        ASSERT_EQ(::chmod(qPrintable(rt::path("safe/here")), of_folder), 0);
        // The copy takes over the rights of the database, not those of the copy it replaces: going
        // from 0660 to 0600 must narrow them.
        for (const mode_t rights : {0640, 0660, 0600}) {
            ASSERT_EQ(::chmod(qPrintable(rt::path("database/vorn.db")), rights), 0);
            EXPECT_TRUE(profile.of_backup_database());
            struct stat its = {};
            ASSERT_EQ(::stat(qPrintable(rt::path("safe/here/backup.db")), &its), 0);
            EXPECT_EQ(its.st_mode & 0777, rights);
        }
    }
}

TEST_F(backup, a_pipe_in_the_lock_s_place_does_not_keep_the_program_open)
{
    rt::make_folder("safe/here");
    // Opening one end of a pipe can block until somebody opens the other. The backup must fail
    // with a message instead of waiting.
    ASSERT_EQ(::mkfifo(qPrintable(rt::path("safe/here/backup.lock")), 0666), 0);
    expect_message("数据库备份失败！", "出错信息");
    EXPECT_FALSE(profile.of_backup_database());
}

TEST_F(backup, an_emptied_database_replaces_none)
{
    ASSERT_TRUE(profile.of_backup_database());
    sqlca.disconnect();
    // SQLite takes a file of zero length for a valid empty database, so a plain copy would succeed
    // and wipe out the good backup.
    rt::write_file("database/vorn.db", "");
    expect_message("数据库备份失败！", "出错信息");
    EXPECT_FALSE(profile.of_backup_database());
    EXPECT_EQ(operators("safe/here/backup.db"), 1);
}

TEST_F(backup, a_full_disk_leaves_the_former_one_as_it_was)
{
    ASSERT_TRUE(profile.of_backup_database());
    const auto former = rt::read_file("safe/here/backup.db");
    // hex doubles the 300,000 bytes to 600,000 characters, well above the limit set below. The row
    // must be written before that limit holds.
    sqlca.execute("INSERT INTO tskyhxx (yhid, yhmc) VALUES ('OP2', hex(zeroblob(300000)))");
    EXPECT_TRUE(sqlca.commit());

    // No file may grow beyond this, which a write meets just as it meets a full disk.
    signal(SIGXFSZ, SIG_IGN);
    rlimit before {};
    getrlimit(RLIMIT_FSIZE, &before);
    // Lowering just the soft limit lets the process raise it again afterwards. With the signal
    // ignored, a write past the limit returns an error instead of ending the process.
    const rlimit small {200000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    expect_message("数据库备份失败！", "出错信息");
    EXPECT_FALSE(profile.of_backup_database());
    setrlimit(RLIMIT_FSIZE, &before);

    EXPECT_EQ(rt::read_file("safe/here/backup.db"), former);
    EXPECT_EQ(rt::files_in("safe/here", "*"), QStringList("backup.db"));
}

TEST_F(backup, a_drive_that_fails_only_at_the_sync_keeps_the_former_one)
{
    ASSERT_TRUE(profile.of_backup_database());
    const auto former = rt::read_file("safe/here/backup.db");
    sqlca.execute("INSERT INTO tskyhxx (yhid) VALUES ('OP2')");
    EXPECT_TRUE(sqlca.commit());
    // The writes succeed and the sync reports the loss, so the new copy has to be synced before it
    // replaces the former one.
    const failing_drive full(session.folder() + "/safe");
    expect_message("数据库备份失败！", "出错信息");
    EXPECT_FALSE(profile.of_backup_database());
    EXPECT_EQ(rt::read_file("safe/here/backup.db"), former);
    EXPECT_EQ(rt::files_in("safe/here", "*"), QStringList("backup.db"));
}

TEST_F(backup, a_folder_that_does_not_keep_its_names_is_told)
{
    ASSERT_TRUE(profile.of_backup_database());
    // Here the contents arrive but the folder's entries do not last, so a backup that is renamed
    // into place still has to be told as failed.
    const failing_drive forgetful(session.folder() + "/safe/here", failing_drive::loss::names);
    expect_message("数据库备份失败！", "出错信息");
    EXPECT_FALSE(profile.of_backup_database());
}

TEST_F(backup, a_folder_that_cannot_be_made_or_named_is_told)
{
    rt::write_text("file", "");
    // The first folder would lie below a regular file and cannot be made; the second has no name.
    for (const QString &folder : {session.folder() + "/file/below", QString()}) {
        profile.of_vorn_write_backuppath(folder);
        expect_message("数据库备份失败！", "出错信息");
        EXPECT_FALSE(profile.of_backup_database());
    }
    expect_message("源数据库文件不存在！");
    EXPECT_FALSE(nvo_profile::of_compactandrepairaccessdb("none.db", session.folder(), "x.db", false, true));
    sqlca.disconnect();
    // Works without an open connection of the program, as the call is given the path of the
    // database.
    EXPECT_TRUE(nvo_profile::of_compactandrepairaccessdb("database/vorn.db", session.folder(), "x.db", true, true));
}

} // namespace
