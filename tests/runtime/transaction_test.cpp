/*
 * Checks the database connection against a real SQLite file in a temporary folder. The fixture
 * creates the file with one table and commits, so a test starts from an empty table that other
 * connections can see. Writes go through execute, which opens a transaction and needs a commit to
 * last; reads go through select and into, which leave no transaction behind. After a call, the
 * tests judge the connection by its public state, such as code, rows, busy or advice. Some tests
 * add a second connection or fork processes to see the file as another writer does.
 */
#include "runtime/core/files.h"
#include "runtime/core/text.h"
#include "runtime/database/transaction.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QFileInfo>
#include <QTemporaryDir>

#include <sys/wait.h>
#include <unistd.h>

using rt::decimal;
using rt::nullable;

namespace {

// NOCASE on the key makes 'ab' and 'AB' the same invoice. The declared types matter when values
// are read back; an expression such as sum(amount) has none.
const QString invoices = "CREATE TABLE invoices (number varchar(20) COLLATE NOCASE NOT NULL, amount currency, "
                         "issued timestamp, version double, PRIMARY KEY (number))";

class local_database : public testing::Test
{
protected:
    // Uses EXPECT because the ASSERT macros return from the function, which a constructor does not
    // allow.
    local_database()
    {
        EXPECT_TRUE(database.connect({.file = file, .create = true})) << database.text.toStdString();
        EXPECT_TRUE(database.execute(invoices) && database.commit()) << database.text.toStdString();
    }

    // Takes the connection as a parameter, so that a test can compare what two of them see. The -1
    // tells a count that was not filled in from the 0 of an empty table.
    long count(rt::transaction &in)
    {
        long rows = -1;
        in.select("SELECT count(*) FROM invoices").into(rows);
        return rows;
    }

    // The order matters: file is built from folder, and database is destroyed before folder
    // removes the directory.
    QTemporaryDir folder;
    const QString file = folder.filePath("test.db");
    rt::transaction database;
};

TEST_F(local_database, values_come_back_as_their_columns_are_declared)
{
    const QDateTime moment({2012, 5, 1}, {13, 45, 0, 120});
    ASSERT_TRUE(database.execute("INSERT INTO invoices VALUES (?, ?, ?, ?)", "甲1", decimal::parse("-12.34"), moment, 2.0));
    ASSERT_TRUE(database.execute("INSERT INTO invoices VALUES (?, ?, ?, ?)", "甲2", decimal::parse("0.01"), rt::value(), rt::value()));

    QString number;
    decimal amount;
    QDateTime issued;
    double version = 0;
    ASSERT_TRUE(database.select("SELECT * FROM invoices WHERE number = ?", "甲1").into(number, amount, issued, version));
    EXPECT_EQ(number, "甲1");
    EXPECT_EQ(amount, decimal::parse("-12.34"));
    EXPECT_EQ(issued, moment);
    EXPECT_EQ(version, 2.0);

    QString stored;
    // Joining text makes this an expression without a declared type, so it shows the text as
    // stored: 120 milliseconds become .120000.
    database.select("SELECT issued || '' FROM invoices WHERE number = '甲1'").into(stored);
    EXPECT_EQ(stored, "2012-05-01 13:45:00.120000");

    // Filled beforehand, so that is_null proves that the NULL was written into it.
    nullable<QDateTime> none = moment;
    database.select("SELECT issued FROM invoices WHERE number = '甲2'").into(none);
    EXPECT_TRUE(none.is_null());

    decimal sum;
    // A sum has no declared column type, so rt::money marks the target as an amount: -12.34 + 0.01
    // = -12.33.
    database.select("SELECT sum(amount) FROM invoices").into(rt::money(sum));
    EXPECT_EQ(sum, decimal::parse("-12.33"));
}

TEST_F(local_database, codes_tell_done_from_no_row_from_refused)
{
    EXPECT_TRUE(database.execute("INSERT INTO invoices (number) VALUES ('ab')"));
    EXPECT_EQ(database.rows, 1);
    // Under NOCASE this equals the stored 'ab' and breaks the primary key.
    EXPECT_FALSE(database.execute("INSERT INTO invoices (number) VALUES (?)", "AB"));
    EXPECT_EQ(database.code, -1);
    EXPECT_TRUE(database.key_exists);
    EXPECT_FALSE(database.text.isEmpty());

    // A DELETE that matches nothing still succeeds, with code 0 and rows 0. A select without a row
    // gives 100 instead and leaves its target untouched.
    EXPECT_TRUE(database.execute("DELETE FROM invoices WHERE number = 'none'"));
    EXPECT_EQ(database.code, 0);
    EXPECT_EQ(database.rows, 0);

    QString number = "kept";
    EXPECT_FALSE(database.select("SELECT number FROM invoices WHERE number = 'none'").into(number));
    EXPECT_EQ(database.code, 100);
    EXPECT_EQ(number, "kept");
    EXPECT_FALSE(database.select("SELECT nothing FROM invoices").into(number));
    EXPECT_EQ(database.code, -1);
}

TEST_F(local_database, same_text_compares_as_the_keys_of_a_table_do)
{
    // The pairs state no expected answer. What counts is that rt::same_text and the database agree
    // on blanks, full-width letters and letters outside ASCII.
    const std::pair<QString, QString> cases[] = {{"abc", "ABC  "}, {"Ａ公司", "ａ公司"}, {"甲a", "甲A"},
                                                 {" a", "a"},      {"", "   "},          {"Ä", "ä"}};
    for (const auto &[a, b] : cases) {
        int same = -1;
        database.select("SELECT ? COLLATE NOCASE = ?", rt::as_key(a), rt::as_key(b)).into(same);
        EXPECT_EQ(same, rt::same_text(a, b)) << a.toStdString();
    }
}

TEST_F(local_database, kind_mask_lets_flags_through)
{
    // clang-format off
    const struct { const char *mask, *flag; int passes; } cases[] = {
        {"100", "0", 1}, {"100", "1", 0}, {"001", "2", 1}, {"111", "3", 0}, {"111", "", 0}, {"", "0", 0}, {"11", "2", 0},
    };
    // clang-format on
    for (const auto &c : cases) {
        // The flag works as a position in the mask, counted from 0: "001" with "2" finds a 1 and
        // passes, "100" with "1" finds a 0. A position past the end, an empty flag or an empty
        // mask gives 0.
        int passes = -1;
        database.select("SELECT kind_mask(?, ?)", c.mask, c.flag).into(passes);
        EXPECT_EQ(passes, c.passes) << c.mask << " / " << c.flag;
    }
}

TEST_F(local_database, a_write_opens_a_transaction_and_a_read_holds_nothing)
{
    rt::transaction other;
    ASSERT_TRUE(other.connect({.file = file, .busy_ms = 50}));

    QString number;
    database.select("SELECT number FROM invoices").into(number);
    EXPECT_FALSE(database.in_transaction());
    ASSERT_TRUE(database.execute("INSERT INTO invoices (number) VALUES ('1')"));
    EXPECT_EQ(count(other), 0);
    // SQLite lets one connection write at a time, and the first one has not committed yet.
    EXPECT_FALSE(other.execute("INSERT INTO invoices (number) VALUES ('2')"));
    EXPECT_TRUE(other.busy);

    ASSERT_TRUE(database.commit());
    EXPECT_EQ(count(other), 1);
    EXPECT_TRUE(other.execute("INSERT INTO invoices (number) VALUES ('2')"));
    // Its insertion of '2' was not committed, so disconnecting drops it and the count stays 1.
    other.disconnect();
    EXPECT_EQ(count(database), 1);
}

TEST_F(local_database, who_was_writing_learns_that_an_error_rolled_it_back)
{
    database.execute("INSERT INTO invoices (number) VALUES ('1')");
    database.roll_back_for_error();
    // The refusals keep the interrupted writer from going on as if row '1' were still there. Once
    // commit has failed too, the connection takes new work, and '3' goes in.
    EXPECT_FALSE(database.execute("INSERT INTO invoices (number) VALUES ('2')"));
    EXPECT_FALSE(database.commit());
    EXPECT_EQ(database.code, -1);

    EXPECT_TRUE(database.execute("INSERT INTO invoices (number) VALUES ('3')") && database.commit());

    // Two handlers run while '4' is written and one when it is rolled back, so the writer has
    // already ended and nobody is left to tell. Rows '3' and '5' remain, hence the count of 2.
    const auto handlers = std::exchange(rt::transaction::running_handlers, [] { return 2; });
    database.execute("INSERT INTO invoices (number) VALUES ('4')");
    rt::transaction::running_handlers = [] { return 1; };
    database.roll_back_for_error();
    EXPECT_TRUE(database.execute("INSERT INTO invoices (number) VALUES ('5')")) << "the handler that wrote has failed itself";
    EXPECT_TRUE(database.commit());
    rt::transaction::running_handlers = handlers;
    EXPECT_EQ(count(database), 2);
}

TEST_F(local_database, a_copy_holds_all_committed_rows_while_others_write)
{
    ASSERT_TRUE(database.execute("INSERT INTO invoices (number) VALUES ('1')") && database.commit());
    // Left uncommitted while the copy is made, so the copy holds row '1' alone.
    ASSERT_TRUE(database.execute("INSERT INTO invoices (number) VALUES ('2')"));
    const QString copy = folder.filePath("copy.db");
    ASSERT_TRUE(database.copy_to(copy)) << database.text.toStdString();
    EXPECT_TRUE(database.commit());
    EXPECT_EQ(QFile::permissions(copy) & (QFile::ReadGroup | QFile::ReadOther), QFile::Permissions());

    rt::transaction copied;
    ASSERT_TRUE(copied.connect({.file = copy}));
    EXPECT_EQ(count(copied), 1);
    EXPECT_FALSE(database.copy_to(copy)) << "an existing file is never overwritten";
    EXPECT_TRUE(QFile::exists(copy));
    EXPECT_FALSE(database.copy_to(folder.filePath("missing/copy.db")));
}

TEST_F(local_database, its_files_are_known_to_be_open_under_any_name)
{
    const QString link = folder.filePath("report.xml"), other = folder.filePath("other.xml");
    // The link's target is relative and resolves beside the link. The file is thus recognised by
    // what a name leads to, not by its spelling.
    ASSERT_TRUE(QFile::link("test.db", link) && rt::write_file(other, "<a/>"));
    for (const QString &name :
         {file, file + "-wal", file + "-shm", link, folder.path() + "/../" + QFileInfo(folder.path()).fileName() + "/test.db"})
        EXPECT_TRUE(rt::is_open_here(name)) << name.toStdString();
    for (const QString &name : {other, folder.path(), folder.filePath("missing")})
        EXPECT_FALSE(rt::is_open_here(name)) << name.toStdString();
    database.disconnect();
    EXPECT_FALSE(rt::is_open_here(file));
}

TEST_F(local_database, a_missing_file_is_made_only_when_asked)
{
    const QString missing = folder.filePath("missing.db");
    rt::transaction other;
    EXPECT_FALSE(other.connect({.file = missing}));
    EXPECT_EQ(other.code, -1);
    EXPECT_FALSE(QFile::exists(missing));
    EXPECT_FALSE(other.execute("SELECT 1"));
}

TEST_F(local_database, nothing_is_written_to_a_file_that_was_removed_or_replaced)
{
    const QString insertion = "INSERT INTO invoices (number) VALUES ('1')", backup = folder.filePath("backup.db");
    // The order matters: execute must have been tried before advice and in_transaction can tell
    // how it was refused.
    const auto refuses = [&] { return !database.execute(insertion) && !database.advice.isEmpty() && !database.in_transaction(); };
    ASSERT_TRUE(database.copy_to(backup) && QFile::rename(file, file + ".old"));
    EXPECT_TRUE(refuses());
    // The backup has the same rows but is another file, and that is enough to refuse.
    ASSERT_TRUE(QFile::rename(backup, file));
    EXPECT_TRUE(refuses());
    EXPECT_FALSE(database.finish(database.begin()));
    EXPECT_NE(database.advice, "");

    ASSERT_TRUE(QFile::remove(file) && QFile::rename(file + ".old", file));
    EXPECT_TRUE(database.execute(insertion) && database.commit()) << "it is back";
    ASSERT_TRUE(QFile::rename(file, file + ".old") && QFile::link(file + ".old", file));
    EXPECT_TRUE(database.execute("DELETE FROM invoices") && database.commit()) << "a link leads to it";
}

TEST_F(local_database, two_processes_write_at_once_and_lose_nothing)
{
    constexpr int processes = 2, writes = 100;
    // An SQLite connection must not be carried across fork, so each child opens its own.
    database.disconnect();
    for (int process = 0; process < processes; ++process) {
        if (fork() != 0) continue;
        rt::transaction own;
        bool done = own.connect({.file = file, .synchronous = rt::connection::sync_mode::normal});
        for (int i = 0; done && i < writes; ++i)
            done = own.execute("INSERT INTO invoices (number) VALUES (?)", QString("%1-%2").arg(process).arg(i)) && own.commit();
        own.disconnect();
        // Leaves without running destructors; otherwise the child would remove the shared folder
        // and go on with the remaining tests.
        _exit(done ? 0 : 1);
    }
    for (int process = 0; process < processes; ++process) {
        int status = -1;
        wait(&status);
        EXPECT_EQ(status, 0);
    }
    ASSERT_TRUE(database.connect({.file = file}));
    EXPECT_EQ(count(database), processes * writes);
}

} // namespace
