/*
 * Checks what opening the hub's database does to an installation: it creates or upgrades the
 * tables, narrows the rights on files and folders, and loads the descriptors of installed
 * programs. Backups and print margins are tested on top of that. This fixture leaves the opening
 * to the tests, unlike the one the window tests share, so that each can first prepare files,
 * rights or an older database.
 */
#include "hubcommon/nvo_database.h"
#include "hubcommon/nvo_printsetup.h"
#include "hubcommon/suite_tables.h"

#include "ftcommon/settings/nvo_profile.h"
#include "ftcommon/suite/nvo_processes.h"
#include "globals.h"
#include "runtime/core/files.h"
#include "runtime/database/transaction.h"
#include "runtime/testing/testing.h"

#include <gtest/gtest.h>

#include <QFileInfo>

#include <sys/stat.h>

using rt::sqlca;

namespace {

class hub_database : public testing::Test
{
protected:
    // Runs before the members are destroyed, so the session still exists. Tests that have already
    // closed the database, or not opened it, come through here too.
    ~hub_database() override { database.of_database_close(false); }

    static long count(const QString &what)
    {
        // A failed query leaves -1, which cannot be mistaken for an empty table.
        long rows = -1;
        sqlca.select("SELECT count(*) FROM " + what).into(rows);
        return rows;
    }

    rt::testing::session session;
    nvo_database database;
};

TEST_F(hub_database, an_empty_installation_becomes_a_working_one)
{
    ASSERT_TRUE(database.of_database_open());
    for (const table_definition &table : suite_tables()) EXPECT_TRUE(sqlca.has_table(table.name)) << table.name.toStdString();
    EXPECT_EQ(count("tskfplx WHERE fplx = 'KJ' AND bbxx = 2 AND swyy = '0' AND sybz = '1'"), 1);
    EXPECT_EQ(count("tsksjbxx WHERE fplx = 'kj' AND sybz = '1'"), 3);
    EXPECT_EQ(QFileInfo(rt::path("database/vorn.db")).permissions() & (QFile::ReadGroup | QFile::ReadOther), QFile::Permissions());

    // Creating the tables again must add nothing to one that is already filled.
    const long before = count("tsksjbxx");
    EXPECT_TRUE(database.of_database_create());
    EXPECT_EQ(count("tsksjbxx"), before);
}

TEST_F(hub_database, what_a_drive_without_rights_has_opened_is_closed_to_others)
{
    rt::write_text("ini/outside.ini", "[Cipher]\r\n");
    QStringList moved {rt::path("ini/outside.ini")};
    for (const char *folder : {"database", "disks", "office", "backup", "print", "report"}) {
        rt::make_folder(folder);
        moved << rt::path(folder);
    }
    // Set by chmod because the rights given when a file is made are cut down by the umask.
    for (const QString &name : moved) ASSERT_EQ(::chmod(qPrintable(name), 0777), 0);
    ASSERT_TRUE(database.of_database_open());
    for (const QString &name : moved) {
        struct stat its
        {
        };
        ASSERT_EQ(::stat(qPrintable(name), &its), 0);
        // Others lose all their rights while the owner and the group keep theirs: 0777 becomes
        // 0770.
        EXPECT_EQ(its.st_mode & 0777, 0770u) << name.toStdString();
    }
}

TEST_F(hub_database, a_folder_that_a_link_in_its_place_leads_to_stays_open_to_those_who_fetch_prints_there)
{
    rt::make_folder("public");
    ASSERT_EQ(::chmod(qPrintable(rt::path("public")), 0755), 0);
    // chmod follows links, so closing "print" to others would in fact close the folder it leads
    // to.
    ASSERT_TRUE(QFile::link(rt::path("public"), session.folder() + "/print"));
    ASSERT_TRUE(database.of_database_open());
    EXPECT_TRUE(QFileInfo(rt::path("public")).permissions() & QFile::ReadOther);
}

TEST_F(hub_database, the_group_that_works_in_its_folder_gets_a_new_one_too)
{
    // The folder is writable for its group and hands that group on to new files.
    ASSERT_EQ(::chmod(qPrintable(rt::path("database")), 02770), 0);
    ASSERT_TRUE(database.of_database_open());
    // Looked at while the database is open, because SQLite normally removes the -wal file when the
    // last connection closes.
    for (const char *file : {"database/vorn.db", "database/vorn.db-wal"})
        EXPECT_TRUE(QFileInfo(rt::path(file)).permissions() & QFile::WriteGroup) << file;
}

TEST_F(hub_database, a_backup_replaces_only_those_of_its_own_database)
{
    // Opening makes a new database if there is none. It is closed again before the backup is
    // taken.
    const auto work_and_back_up = [this](const QString &folder) {
        EXPECT_TRUE(database.of_database_open());
        database.of_database_close(false);
        nvo_profile().of_vorn_write_backuppath(folder);
        EXPECT_TRUE(nvo_profile().of_backup_database());
    };
    const QStringList one("backup.db"), two {"backup-20140515-100000.db", "backup.db"};
    work_and_back_up("drive");
    // The second backup comes from the same database, so it replaces the first and one file
    // remains.
    work_and_back_up("drive");
    EXPECT_EQ(rt::files_in("drive", "*"), one);

    // The drive is not plugged in when the next database is made.
    const auto lost = rt::read_file("drive/backup.db");
    rt::remove_file("database/vorn.db");
    // The new database has its first backup in another folder, so on the drive it later meets a
    // backup that is not its own.
    work_and_back_up("elsewhere");
    // The backup of the lost database is set aside under a name with date and time. The next run
    // then replaces only the new database's own file.
    work_and_back_up("drive");
    work_and_back_up("drive");
    EXPECT_EQ(rt::files_in("drive", "*"), two);
    EXPECT_EQ(rt::read_file("drive/backup-20140515-100000.db"), lost);

    // The lost one comes back, and goes on replacing its own backups.
    rt::copy_file("drive/backup-20140515-100000.db", "database/vorn.db");
    rt::copy_file("drive/backup-20140515-100000.db", "drive/backup.db");
    work_and_back_up("drive");
    EXPECT_EQ(rt::files_in("drive", "*"), two);

    // A file that cannot be read cannot be recognised as its own backup, so it is kept as well.
    // The dated name is taken, which is why -2 is added.
    rt::write_file("drive/backup.db", "unreadable");
    work_and_back_up("drive");
    EXPECT_EQ(rt::read_file("drive/backup-20140515-100000-2.db"), QByteArray("unreadable"));
}

TEST_F(hub_database, an_older_one_is_altered_in_place)
{
    rt::make_folder("database");
    ASSERT_TRUE(sqlca.connect({.file = "database/vorn.db", .create = true}));
    // Table names in capitals and missing columns, such as sybz in TSKSJBXX and sfyd in TSKTZLB.
    const char *older[] = {
        "CREATE TABLE TSKSJBXX (FPLX varchar(4) NOT NULL, SJBM varchar(200), SJBXX varchar(200), BBXX double, PRIMARY KEY (FPLX, SJBM))",
        "CREATE TABLE TSKFPLX (FPLX varchar(4) PRIMARY KEY, FPMC varchar(200), SWYY char(1), BBXX double, SYBZ char(1))",
        "CREATE TABLE TSKTZLB (FPLX varchar(4) NOT NULL, ID varchar(20) NOT NULL, BT varchar(255), PRIMARY KEY (ID, FPLX))",
        "INSERT INTO TSKFPLX VALUES ('KJ', 'x', '0', 1, '1')",
        "INSERT INTO TSKTZLB VALUES ('09', '7', '通知')",
    };
    for (const char *statement : older) ASSERT_TRUE(sqlca.execute(statement)) << sqlca.text.toStdString();
    ASSERT_TRUE(sqlca.commit());

    ASSERT_TRUE(database.of_database_open());
    // The old row is kept, and the column added to it is null.
    EXPECT_EQ(count("tsktzlb WHERE id = '7' AND bt = '通知' AND sfyd IS NULL"), 1);
    EXPECT_EQ(count("tsksjbxx WHERE sybz = '1'"), 3);
    EXPECT_EQ(count("tskfplx WHERE bbxx = 2"), 1);
    // SQLite starts a new file with user_version 0, so another value shows that the upgrade left
    // its mark.
    EXPECT_EQ(count("pragma_user_version WHERE user_version <> 0"), 1);
}

TEST_F(hub_database, installed_programs_come_from_their_descriptors)
{
    rt::make_folder("ini");
    rt::write_text("ini/vorn09.xml", "<a><Data name=\"Fplx\" value=\"09\"/><Data name=\"AppName\" value=\"货运发票\"/></a>");
    // Element and attribute names count in any case, the first Fplx wins and is stored in
    // capitals, and the nested Table is not taken.
    rt::write_text("ini/vorn0a.xml",
                   "<A><DATA NAME=\"Fplx\" VALUE=\"0a\"/><DATA name=\"fplx\" value=\"x\"/><b><Data name=\"Table\" value=\"1\"/></b></A>");
    rt::write_text("ini/vornff.xml", "");
    rt::write_text("ini/vornkj.xml", "<a><Data name=\"Fplx\" value=\"KJ\"/></a>");
    ASSERT_TRUE(database.of_database_open());
    QStringList found;
    for (long row = 1; row <= gds_fplx.row_count(); ++row)
        found << QString(gds_fplx.text(row, "fplx")) + QString(gds_fplx.text(row, "name")) + QString(gds_fplx.text(row, "table"));
    // The last comma stands before a third, empty entry, which comes from the empty vornff.xml.
    // The descriptor for KJ, the hub's own code, is left out.
    EXPECT_EQ(found.join(","), "09货运发票,0A,");
    EXPECT_EQ(gds_fplx.text(2, "path"), ".\\ini\\vorn0a.xml");
    database.of_database_close(false);
    // Closing also empties the list in memory, so no programs are carried over to the next
    // opening.
    EXPECT_EQ(gds_fplx.row_count(), 0);
    EXPECT_FALSE(sqlca.is_connected());
}

TEST_F(hub_database, margins_are_stored_for_the_hub_itself)
{
    ASSERT_TRUE(database.of_database_open());
    str_print margins {.top = -5, .bottom = 20, .left = 20, .right = 20};
    nvo_printsetup::of_setup_modify(margins);
    // The negative margin is raised to 0 in the caller's structure too. The other three are stored
    // as 20, hence the count of 3.
    EXPECT_EQ(margins.top, 0);
    EXPECT_EQ(count("tskymsz WHERE fplx = 'KJ' AND xmxx = 20"), 3);
    nvo_printsetup::of_setup_initial(margins);
    // Going back to the initial values sets all four margins to 10.
    EXPECT_EQ(count("tskymsz WHERE fplx = 'KJ' AND xmxx = 10"), 4);
    EXPECT_EQ(nvo_printsetup::of_setup_print("09", "1", {}, 10), rt::decimal(0));
}

TEST_F(hub_database, no_issuing_program_runs_here) { EXPECT_TRUE(nvo_processes::of_checkprocesses(true)); }

} // namespace
