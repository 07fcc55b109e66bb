/*
 * Checks the operation log window: querying, backing up, deleting and restoring rows of tskrzgl.
 * Five rows are inserted before the window opens, each with a letter in czym, so that a result
 * such as "3:b,c,d" gives the displayed count and the rows in order. Triggers that abort a
 * statement stand in for a database that refuses it, and the table is then compared with what the
 * window shows.
 */
#include "tests/hub/hub_users.h"

#include "hubadmin/w_xtgl_rzgl.h"
#include "runtime/core/files.h"
#include "tests/held_locks.h"

using namespace rt::testing;

namespace {

class operation_log : public hub_users
{
protected:
    static w_xtgl_rzgl &opened_with_rows()
    {
        // The clock and the user are set before the window opens, because it takes its first
        // conditions from them: 1 to 20 May 2013 and the id MIN.
        set_clock(QDateTime({2013, 5, 20}, {10, 0}));
        gs_yhid = "MIN";
        change("INSERT INTO tskrzgl VALUES ('2013-05-20 23:59:59.999000', 'ADMIN', '1', 'KJ', '07', 'd', 'a<b & c', '0'), "
               "('2013-05-01 00:00:00.000000', 'ADMIN', '1', 'KJ', '01', 'b', '', '0'), "
               "('2013-05-02 08:00:00.000000', 'MING', '2', '09', '03', 'c', NULL, '0'), "
               "('2013-04-30 23:59:59.000000', 'ADMIN', '1', 'KJ', '01', 'a', '', '0'), "
               "('2013-05-03 08:00:00.000000', 'LIN', '2', '09', '03', 'e', '', '0')");
        return opened<w_xtgl_rzgl>("w_xtgl_rzgl");
    }

    QString query()
    {
        expect_question("是否查询？", rt::answer::yes);
        click(log.cb_query);
        return shown();
    }

    // The dialogs come in this order: the question, the choice of file, the outcome.
    void restore(const QString &told)
    {
        expect_question("是否恢复？", rt::answer::yes);
        expect_file(file);
        expect_message(told);
        click(log.cb_restore);
    }

    QString shown() const { return log.st_result.text() + ":" + listed(log.dw_show, "czym"); }
    static QString in_table() { return listed("SELECT czym FROM tskrzgl ORDER BY czym"); }

    // Initialised after the base class has opened the database, which the inserted rows need.
    w_xtgl_rzgl &log = opened_with_rows();
    const QString file = session.folder() + "/log.XML";
};

TEST_F(operation_log, lists_whole_days_by_user_and_kind)
{
    // The id matches as a part: MIN is found in ADMIN and MING but not in LIN, which leaves out e.
    // Row a is one second too early, and d in the last second of the final day still counts.
    EXPECT_EQ(query(), "3:b,c,d");
    // Spaces and a zero-width space count as blank, which lifts the condition on the user and lets
    // e in.
    log.dw_query.set(1, "yhid", " \u200B ");
    EXPECT_EQ(query(), "4:b,c,e,d");
    log.dw_query.set(1, "yhlx", "1");
    EXPECT_EQ(query(), "2:b,d");
    log.dw_query.set(1, "czlx", "03");
    EXPECT_EQ(query(), "0:");
    EXPECT_FALSE(log.cb_select.is_enabled());

    change("DROP TABLE tskrzgl");
    confirm(log.cb_query, "是否查询？", "查询数据失败！");
    EXPECT_EQ(shown(), "0:");
}

TEST_F(operation_log, refuses_conditions_that_make_no_sense)
{
    // Each date lies one day beyond its limit. The last id has eleven characters, but ten of them
    // count double, which makes 21 against a limit of 20.
    const std::tuple<const char *, rt::value, const char *> cases[] {
        {"qsrq", {}, "请正确填写起始日期！"},
        {"qsrq", QDate(2007, 12, 31), "起始日期不能早于２００８年０１月０１日！"},
        {"zzrq", QDate(2100, 1, 2), "终止日期不能晚于２１００年０１月０１日！"},
        {"qsrq", QDate(2013, 5, 21), "起始日期不能晚于终止日期！"},
        {"yhid", "一二三四五六七八九十1", "用户ＩＤ内容最长不超过２０个字符！"},
    };
    for (const auto &[column, wrong, told] : cases) {
        const rt::value right = log.dw_query.cell(1, column);
        log.dw_query.set(1, column, wrong);
        expect_message(told, "错误信息");
        click(log.cb_query);
        EXPECT_EQ(log.dw_query.current_column(), column);
        // Put back so that the next case has one fault only.
        log.dw_query.set(1, column, right);
    }

    for (const auto &[column, told] : {std::pair("qsrq", "请正确填写起始日期！"), {"zzrq", "请正确填写终止日期！"}}) {
        for (const char *typed : {"20130431", "2013-05"}) { // no such day; not whole
            click(log.dw_query, 1, column);
            press("Ctrl+A");
            type(typed);
            expect_message(told, "错误信息");
            click(log.cb_query);
            EXPECT_EQ(log.dw_query.current_column(), column);
        }
        // The refused query left the cursor in this column, so the keys replace its text.
        press("Ctrl+A");
        type("20130520");
    }
    EXPECT_EQ(query(), "1:d");
}

TEST_F(operation_log, ticked_rows_are_saved_deleted_and_restored)
{
    query();
    for (const long row : {2, 3}) click(log.dw_show, row, "xzbz");
    // A file that already exists brings up the question about overwriting.
    rt::write_file(file, "older");
    expect_question("是否备份？", rt::answer::yes);
    expect_file(file);
    confirm(log.cb_backup, file + " 已经存在，是否覆盖？", "备份成功！");
    confirm(log.cb_del, "是否删除所选记录？", "数据保存成功！");
    EXPECT_EQ(shown(), "1:b");
    EXPECT_EQ(in_table(), "a,b,e");

    // The second time the rows are already there; that is a success too and adds no duplicates.
    for (int time = 0; time < 2; ++time) restore("数据恢复成功！");
    EXPECT_EQ(shown(), "2:c,d");
    // quote() tells a null from an empty text. The null of c, the markup characters of d and the
    // unticked state all survive the trip through the file.
    EXPECT_EQ(listed("SELECT rzsj || quote(czjg) || xzbz FROM tskrzgl WHERE czym IN ('c', 'd') ORDER BY czym"),
              "2013-05-02 08:00:00.000000NULL0,2013-05-20 23:59:59.999000'a<b & c'0");

    click(log.cb_select);
    confirm(log.cb_del, "是否删除所选记录？", "数据保存成功！");
    EXPECT_EQ(in_table(), "a,b,e");

    // Only d is refused, yet c must not stay behind either: a restore is done whole or not at all.
    change("CREATE TRIGGER full BEFORE INSERT ON tskrzgl WHEN new.czym = 'd' BEGIN SELECT raise(ABORT, 'full'); END");
    restore("数据恢复失败！");
    EXPECT_EQ(in_table(), "a,b,e");
    rt::write_file(file, "");
    restore("系统日志.XML 导入失败，空文件 ！");
    EXPECT_EQ(shown(), "0:");
}

TEST_F(operation_log, is_not_restored_from_the_open_database)
{
    // On POSIX systems, closing any descriptor of a file drops the locks the process holds on it.
    // Merely reading the open database through this link could therefore unlock it.
    ASSERT_TRUE(QFile::link("database/vorn.db", file));
    restore("系统日志.XML 导入失败，指定的文件不是本系统支持的文件 ！");
    EXPECT_TRUE(is_locked_for_others("database/vorn.db"));
}

TEST_F(operation_log, rows_of_a_failed_deletion_are_listed_again_and_stay)
{
    query();
    // Row b alone is refused, but c and d come back with it. Afterwards c can be deleted by
    // itself.
    change("CREATE TRIGGER kept BEFORE DELETE ON tskrzgl WHEN old.czym = 'b' BEGIN SELECT raise(ABORT, 'kept'); END");
    click(log.cb_select);
    confirm(log.cb_del, "是否删除所选记录？", "保存数据失败！");
    EXPECT_EQ(shown(), "3:b,c,d");
    click(log.dw_show, 2, "xzbz");
    confirm(log.cb_del, "是否删除所选记录？", "数据保存成功！");
    EXPECT_EQ(in_table(), "a,b,d,e");
}

} // namespace
