/*
 * Tests the backup of registered tables to XML files and their restoration, partly through the
 * window and partly through table_file and back_up directly. The fixture registers the client's
 * tables and fills three of them with awkward values. A typical test backs everything up, changes
 * the database, the files or the folder, and then restores or backs up again. The window returned
 * by the backup is used again for the restore, which reads the folder that the backup wrote.
 */
#include "tests/hub/client_in_hub.h"
#include "tests/hub/hub_users.h"

#include "hubadmin/registered_tables.h"
#include "hubadmin/table_file.h"
#include "hubadmin/w_xtgl_bfhf.h"
#include "runtime/core/files.h"
#include "tests/failing_drive.h"

#include <QFileInfo>
#include <QProcess>

#include <sqlite3.h>

using namespace rt::testing;
using table_file::outcome;

namespace {

class backup : public hub_users
{
protected:
    backup()
    {
        // The fixed date gives the backup folder its name, 20130520, which the paths below rely
        // on.
        set_clock(QDateTime({2013, 5, 20}, {10, 0}));
        register_client();
        // The values are those that a text format loses easily: markup signs, characters beyond 16
        // bits, blanks at the ends, control characters, backslash sequences meant literally, line
        // breaks, the largest 64-bit integer, and NULL beside an empty string. The second row adds
        // texts that look like numbers, such as '007' and '1e3'.
        change("INSERT INTO t09fpmx (jddm, jdhm, kprq, kpsj, shrmc, fhrmc, spfmc, dz, bz, skr, hjje, se, jshj) VALUES "
               "('1100131730', '00000001', '2013-05-20 00:00:00.000000', '2013-05-20 10:11:12.345678', 'A&B <\"公司\">', '𠮷䶮', "
               "'  blanks  ', char(1, 9, 27, 0, 65535) || '\\u0041\\b\\', '第一行' || char(13, 10) || '第二行', '', -123456, 1, "
               "9223372036854775807), ('1100131730', '00000002', NULL, NULL, '\\b', '007', '1e3', '', NULL, NULL, 0, NULL, NULL)");
        // The bytes are stored as a blob, so the type of a cell has to survive as well as its
        // content.
        change("INSERT INTO t09fpmxqtxm1 (jddm, jdhm, xh, xmmc, sjje) VALUES ('1100131730', '00000001', 1, x'00ff10', 5000)");
        change("INSERT INTO tskymsz VALUES ('09', '1', 0.1)");
    }

    /// Every cell with its type, as the database holds it.
    static QString cells_of(const QString &table)
    {
        QStringList cells;
        // The type is needed beside the bytes: hex gives the same for 1 and '1', and an empty
        // result for both NULL and ''. Neither column value is NULL in this form, so joining them
        // does not lose the row.
        for (const QString &column : rt::sqlca.columns_of(table)) cells << "typeof(" + column + ") || hex(" + column + ")";
        return listed("SELECT " + cells.join(" || ' ' || ") + " FROM " + table + " ORDER BY 1");
    }

    // Covers the three tables that the constructor fills.
    static QString all_cells() { return cells_of("t09fpmx") + cells_of("t09fpmxqtxm1") + cells_of("tskymsz"); }

    static void select_all(rt::list_box &list)
    {
        for (int item = 1; item <= list.count(); ++item) pick(list, list.item(item));
    }

    static w_xtgl_bfhf &back_up_all(const QString &told)
    {
        auto &window = opened<w_xtgl_bfhf>("w_xtgl_bfhf");
        select_all(window.lb_backup);
        confirm(window.cb_backup, "是否备份？", told);
        return window;
    }

    void restore_all(w_xtgl_bfhf &window, const QString &told)
    {
        // The answer to the folder dialog has to be in place before the click that opens it.
        // Browsing also fills the list that the next step selects from.
        expect_file(folder);
        click(window.cb_restore_browse);
        select_all(window.lb_restore);
        confirm(window.cb_restore, "是否恢复？", told);
    }

    // The base class is constructed first, so its session is ready here. This member must stay
    // above the next one, which is built from it.
    const QString folder = session.folder() + "/20130520";
    const QString invoices = folder + "/vorn09_货运－－发票明细信息(2.00).xml";
};

TEST_F(backup, all_tables_come_back_cell_for_cell_in_a_new_database)
{
    const QString before = all_cells();
    auto &window = back_up_all("备份完毕！");
    EXPECT_EQ(window.lb_backup.count(), 8);
    // A finished backup clears the selection and disables the button, so a further backup from
    // this window needs a new selection.
    EXPECT_FALSE(window.cb_backup.is_enabled() || window.lb_backup.selected());
    // Neither the group nor other users may read the file.
    EXPECT_EQ(QFileInfo(invoices).permissions() & (QFile::ReadGroup | QFile::ReadOther), 0);
    const QStringList files = rt::files_in(folder, "*");
    EXPECT_EQ(files.size(), 3) << "an empty table has no file";
    // This needs the xmllint program. If it cannot be started, execute returns a negative number
    // and the check fails.
    for (const QString &file : files) EXPECT_EQ(QProcess::execute("xmllint", {"--noout", folder + "/" + file}), 0);

    // The database is closed before its file is removed. Registering the client again then creates
    // its tables without the test rows, which the restore has to bring back.
    database.of_database_close(false);
    ASSERT_TRUE(rt::remove_file("database/vorn.db") && database.of_database_open());
    register_client();
    restore_all(window, "恢复完毕！");
    EXPECT_EQ(all_cells(), before);
    // The second run meets rows that all exist already. It must report success and neither double
    // nor alter them.
    restore_all(window, "恢复完毕！");
    EXPECT_EQ(all_cells(), before);
}

/// An SQL function that writes as another program.
void issue_elsewhere(sqlite3_context *, int, sqlite3_value **)
{
    // A separate connection commits its row while the hub's own statement is still running, as a
    // second program would.
    rt::transaction other;
    EXPECT_TRUE(other.connect({.file = "database/vorn.db"})
                && other.execute("INSERT INTO t09fpmxqtxm1 (jddm, jdhm, xh, xmmc) VALUES ('1100131730', '00000009', 1, 'later')")
                && other.commit())
        << other.text.toStdString();
}

// SQLite calls this for each connection it opens once it is registered as an automatic extension.
// The returned code lets a failed registration fail the opening.
int add_functions(sqlite3 *database, char **, const void *)
{
    return sqlite3_create_function(database, "issue_elsewhere", 0, SQLITE_UTF8, nullptr, issue_elsewhere, nullptr, nullptr);
}

TEST_F(backup, all_tables_are_as_of_one_moment)
{
    const auto functions = reinterpret_cast<void (*)()>(add_functions);
    // Automatic extensions take effect only on connections opened later, so the database has to be
    // closed and opened again.
    database.of_database_close(false);
    sqlite3_auto_extension(functions);
    ASSERT_TRUE(database.of_database_open());
    // Reading this view calls the function, which lets an ordinary table backup trigger the
    // foreign insert at a chosen moment.
    change("CREATE VIEW others AS SELECT issue_elsewhere() AS done");
    const auto table = [](const QString &name) { return registered_table {.fplx = "09", .sjbm = name, .sjbxx = name, .bbxx = "2.00"}; };
    const registered_table items = table("t09fpmxqtxm1");
    rt::make_folder(folder);
    // The order matters: the view is read between the two tables, so the new row is committed
    // before the items are read.
    EXPECT_EQ(back_up({table("t09fpmx"), table("others"), items}, folder), 3);
    EXPECT_EQ(listed("SELECT count(*) FROM t09fpmxqtxm1"), "2");
    // The table now holds two rows but the file only one, since the whole backup reads the state
    // at its start.
    EXPECT_EQ(rt::read_file(items.file_in(folder)).value_or("").count("<row"), 1);
    // The registration holds for the whole process, and later tests would otherwise get the
    // function too.
    sqlite3_cancel_auto_extension(functions);
}

TEST_F(backup, a_restore_keeps_the_rows_that_exist)
{
    auto &window = back_up_all("备份完毕！");
    change("DELETE FROM t09fpmx WHERE jdhm = '00000001'");
    change("UPDATE t09fpmx SET fpbz = '1'");
    change("INSERT INTO t09fpmx (jddm, jdhm, fpbz) VALUES ('1100131730', '00000003', '0')");
    restore_all(window, "恢复完毕！");
    // Number 1 was deleted and comes back with its NULL, shown as '-'. Number 2 keeps the '1' set
    // after the backup, and number 3, which is in no file, stays.
    EXPECT_EQ(listed("SELECT jdhm || ifnull(fpbz, '-') FROM t09fpmx ORDER BY jdhm"), "00000001-,000000021,000000030");
}

TEST_F(backup, a_file_cut_off_anywhere_fails_and_adds_no_row)
{
    auto &window = back_up_all("备份完毕！");
    // With the table empty, a row added from a cut file would show in the final count.
    change("DELETE FROM t09fpmx");
    const QByteArray whole = rt::read_file(invoices).value();
    // Lengths from 0 upwards are tried in steps of 7, ending before the last byte. The outcome may
    // be any but restored, as it depends on where the cut falls.
    for (qsizetype length = 0; length < whole.size() - 1; length += 7) {
        rt::write_file(invoices, whole.left(length));
        ASSERT_NE(table_file::restore("t09fpmx", invoices), outcome::restored) << length;
    }
    // Here all rows are complete and only the closing tag is missing. The file must still fail,
    // and the rows already read must not stay.
    rt::write_file(invoices, whole.left(whole.indexOf("</table>")));
    restore_all(window, "共有 3 文件需要恢复，其中 2 文件恢复成功，1 文件恢复失败！");
    EXPECT_EQ(listed("SELECT count(*) FROM t09fpmx"), "0");
}

TEST_F(backup, only_a_file_of_this_table_is_restored_wholly_or_not_at_all)
{
    // The table name and the set of columns have to agree with the database, while the order of
    // columns is free. In the damaged and refused cases the first row is good and the second is
    // not, which shows that the first is taken back. The restored case stands last because its row
    // stays and would show in later checks.
    const std::pair<QString, outcome> cases[] {
        {R"(<table name="tskymsz" columns="fplx xmlx xmxx"><row fplx="77" xmlx="1"/></table>)", outcome::other_table},
        {R"(<table name="tskcssz" columns="fplx xmlx"><row fplx="77" xmlx="1"/></table>)", outcome::other_table},
        {R"(<table name="tskcssz" columns="fplx xmlx xmxx"><row fplx="77" xmlx="1"/><row fplx="77" what="2"/></table>)", outcome::damaged},
        {R"(<table name="tskcssz" columns="fplx xmlx xmxx"><row fplx="77" xmlx="1"/><row fplx="77"/></table>)", outcome::refused},
        {R"(<table name="tskcssz" columns="fplx xmlx xmxx"></table>)", outcome::no_rows},
        {R"(<table name="tskcssz" columns="xmxx xmlx fplx"><row xmxx="x" xmlx="1" fplx="77"/></table>)", outcome::restored},
    };
    for (const auto &[text, expected] : cases) {
        rt::write_file("one.xml", text.toUtf8());
        EXPECT_EQ(table_file::restore("tskcssz", "one.xml"), expected) << text.toStdString();
        EXPECT_EQ(listed("SELECT xmxx || '' FROM tskcssz WHERE fplx = '77'"), expected == outcome::restored ? "x" : "");
    }
}

TEST_F(backup, a_value_that_its_column_cannot_hold_fails_the_file)
{
    // Writes a file with the right table name and columns and a single row, so that the outcome
    // depends on the cells alone.
    const auto restored = [](const QString &table, const QString &cells) {
        const QString columns = rt::sqlca.columns_of(table).join(' ').toLower();
        const QString row = "<table name=\"" + table + "\" columns=\"" + columns + "\"><row " + cells + "/></table>";
        rt::write_file("one.xml", row.toUtf8());
        return table_file::restore(table, "one.xml");
    };
    const QString item = R"(jddm="1" jdhm="2" xh="3" sjje="%1")", invoice = R"(jddm="1" jdhm="2" kpsj="%1")";
    // Amounts are stored as whole ten-thousandths. The last one becomes 9223372036854775808, one
    // more than a signed 64-bit integer holds.
    for (const char *amount : {"r674", "", "1e5", "\\bAP8Q", "922337203685477.5808"})
        EXPECT_EQ(restored("t09fpmxqtxm1", item.arg(amount)), outcome::damaged) << amount;
    EXPECT_EQ(restored("t09fpmxqtxm1", R"(jddm="1" jdhm="2" xh="x")"), outcome::damaged);
    // The text has the right form, but February has no 30th day.
    EXPECT_EQ(restored("t09fpmx", invoice.arg("2013-02-30 10:00:00.000000")), outcome::damaged);
    EXPECT_EQ(listed("SELECT count(*) FROM t09fpmxqtxm1 WHERE jddm = '1'"), "0");

    EXPECT_EQ(restored("t09fpmxqtxm1", item.arg("-674.5")), outcome::restored);
    EXPECT_EQ(restored("t09fpmx", invoice.arg("2013-02-28 10:00:00.000001")), outcome::restored);
    // -674.5 times 10,000 is -6745000, stored as an integer.
    EXPECT_EQ(listed("SELECT typeof(+sjje) || +sjje FROM t09fpmxqtxm1 WHERE jddm = '1'"), "integer-6745000");
}

TEST_F(backup, a_drive_that_fails_only_at_the_sync_keeps_the_former_files)
{
    back_up_all("备份完毕！");
    const auto former = rt::read_file(invoices);
    // The change makes new content differ from the old, so equal files afterwards prove that
    // nothing was overwritten.
    change("UPDATE t09fpmx SET fpbz = '1'");
    const failing_drive full(folder);
    // The five empty tables need no file and count as done, while the three with rows fail.
    back_up_all("共有 8 文件需要备份，其中 5 文件备份成功，3 文件备份失败！");
    EXPECT_EQ(rt::read_file(invoices), former);
    // Three files again means that no partly written one was left behind.
    EXPECT_EQ(rt::files_in(folder, "*").size(), 3);
}

TEST_F(backup, a_link_under_a_tables_name_is_replaced_and_leads_nowhere)
{
    rt::write_file("letter.txt", "mine");
    // The link takes the place of the invoice file before the backup runs. Writing through it
    // would overwrite the letter, so the backup has to put a file of its own under that name.
    ASSERT_TRUE(rt::make_folder(folder) && QFile::link(rt::path("letter.txt"), invoices));
    back_up_all("备份完毕！");
    EXPECT_EQ(rt::read_file("letter.txt"), QByteArray("mine"));
    EXPECT_FALSE(QFileInfo(invoices).isSymLink());
    EXPECT_TRUE(rt::read_file(invoices)->contains("00000001"));
}

TEST_F(backup, what_is_registered_cannot_reach_other_statements_or_files)
{
    // Four entries must fail: a name with SQL after it, a table that does not exist, a description
    // that leads out of the folder, and one that would take the file name of the invoices. The
    // entry 'old' has 1 where the others have 2 and is not offered, so 8 and 4 make 12.
    change("INSERT INTO tsksjbxx VALUES ('09', 'tskyhxx --', 'a', 2, '1'), ('09', 'gone', 'b', 2, '1'), "
           "('09', 'tskfplx', '/../../c', 2, '1'), ('09', 'tsksjbxx', '货运－－发票明细信息', 2, '1'), ('09', 'old', 'd', 1, '1')");
    back_up_all("共有 12 文件需要备份，其中 8 文件备份成功，4 文件备份失败！");
    EXPECT_EQ(rt::files_in(folder, "*").size(), 3);
    // The file still holds invoices, so the entry with the same description has not replaced it.
    EXPECT_TRUE(rt::read_file(invoices)->contains("00000001"));
}

TEST_F(backup, tells_of_folders_that_are_not_there)
{
    auto &window = back_up_all("备份完毕！");
    rt::make_folder("taken");
    // A plain file with the name of the day's folder keeps that folder from being created.
    rt::write_file("taken/20130520", "");
    // The backup above cleared the selection, so it has to be made again.
    select_all(window.lb_backup);
    for (const auto &[entered, told] : {std::pair("  ", "请选择备份路径！"), std::pair("lost", "路径 lost 不存在，请选择正确的备份路径！"),
                                        std::pair("taken", "20130520 失败，请手工创建备份路径！")}) {
        window.sle_backup.set_text(entered);
        confirm(window.cb_backup, "是否备份？", told);
    }

    expect_file(folder);
    click(window.cb_restore_browse);
    select_all(window.lb_restore);
    // The folder is renamed after its files were listed and selected, so it disappears between
    // choosing and restoring.
    ASSERT_TRUE(QFile::rename(folder, folder + "x"));
    confirm(window.cb_restore, "是否恢复？", "不存在，请选择正确的恢复路径！");
    EXPECT_FALSE(window.cb_restore.is_enabled());
}

TEST_F(backup, tells_of_registers_that_cannot_be_read)
{
    change("DROP TABLE tsksjbxx");
    // The message appears while the window opens, so it has to be expected beforehand. The window
    // still opens, with an empty list.
    expect_message("读取数据失败！", "错误信息");
    EXPECT_EQ(opened<w_xtgl_bfhf>("w_xtgl_bfhf").lb_backup.count(), 0);
}

} // namespace
