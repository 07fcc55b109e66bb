#include "tests/freight/local_database.h"

#include "ftcommon/suite/launch_argument.h"
#include "ftcommon/tables/client_tables.h"
#include "runtime/core/text.h"

using rt::sqlca;
using rt::testing::expect_message;

namespace {

const launch_argument operator_session {
    .yhid = "OP1", .yhmc = "王 五 ", .yhkl = "Secret1", .yhlx = "1", .isenter = "1", .fpsyzs = "5", .bssyts = "x", .skpbh = "499000000001"};

long count(const QString &what)
{
    long rows = -1;
    sqlca.select("SELECT count(*) FROM " + what).into(rows);
    return rows;
}

TEST(launch_argument, comes_back_field_for_field)
{
    const QString text = operator_session.to_text();
    EXPECT_TRUE(text.startsWith(QString("%1").arg(rt::gbk_length(text), -8) + "VORN3   OP16   王 五 7   Secret1"));
    const auto read = launch_argument::read(text);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->yhmc, "王 五 ");
    EXPECT_EQ(read->skpbh, "499000000001");
    EXPECT_EQ(read->skpkl, "");
    EXPECT_EQ(read->to_text(), text);
}

TEST(launch_argument, damaged_ones_are_refused)
{
    const QString whole = operator_session.to_text();
    for (const QString &text : {QString(), QString("11      VOR"), whole.chopped(1), whole + " ", QString(whole).replace("VORN", "VORM")})
        EXPECT_FALSE(launch_argument::read(text)) << text.toStdString();

    const auto cut = launch_argument::read("24      VORN1   a9   bcd");
    ASSERT_TRUE(cut);
    EXPECT_EQ(cut->yhid + "|" + cut->yhmc + "|" + cut->yhkl + "|" + cut->skpkl, "a|bcd||");
}

TEST_F(local_database, opens_for_the_operator_who_was_handed_over)
{
    EXPECT_TRUE(database.of_database_open(false, operator_session.to_text()));
    EXPECT_EQ(gs_yhmc, "王五") << "the name that the table holds, whatever was handed over";
    EXPECT_EQ(gs_yhlx, "2");
    EXPECT_EQ(gl_fpsyzs, 5);
    EXPECT_EQ(gl_bssyts, 0);
    EXPECT_EQ(gs_sysdir, session.folder());
    EXPECT_TRUE(sqlca.is_connected());
}

TEST_F(local_database, another_password_opens_nothing)
{
    for (const char *password : {"secret1", "", "Secret2"}) {
        launch_argument wrong = operator_session;
        wrong.yhkl = password;
        expect_message("参数错误！", "提示信息");
        EXPECT_FALSE(database.of_database_open(false, wrong.to_text()));
        EXPECT_FALSE(sqlca.is_connected());
    }
    expect_message("请先运行Quellon主程序！", "提示信息");
    EXPECT_FALSE(database.of_database_open(false, ""));
}

TEST_F(local_database, the_cipher_refuses_what_it_would_confuse)
{
    QString password = "a䶮";
    EXPECT_FALSE(nvo_cipher().of_cipher_enc(password));
    EXPECT_EQ(password, "a䶮");
}

TEST_F(local_database, a_missing_database_is_told_and_not_made)
{
    sqlca.disconnect();
    rt::remove_file("database/vorn.db");
    expect_message("不能连接数据库：", "出错信息");
    EXPECT_FALSE(database.of_database_open(true, ""));
    EXPECT_FALSE(rt::file_exists("database/vorn.db"));
}

TEST_F(local_database, tables_appear_registered_and_no_row_is_lost_later)
{
    ASSERT_TRUE(database.of_database_create(gstr_datastore));
    EXPECT_EQ(count("tsksjbxx WHERE fplx = '09' AND bbxx = 2 AND sybz = '1'"), 5);
    EXPECT_EQ(count("tskfplx WHERE fplx = '09' AND bbxx = 2 AND swyy = '1' AND sybz = '1'"), 1);
    EXPECT_EQ(sqlca.columns_of("t09fpmx").size(), 48);
    EXPECT_EQ(gstr_datastore.l_shr_rowcount, -1);

    // The table was made before a column and an index; the hub's administrator has set the tax application.
    ASSERT_TRUE(sqlca.execute("ALTER TABLE t09fpmx DROP COLUMN xzbz"));
    ASSERT_TRUE(sqlca.execute("INSERT INTO t09fpmx (jddm, jdhm, hjje) VALUES ('110', '1', ?)", rt::decimal::parse("-0.01")));
    ASSERT_TRUE(sqlca.execute("DROP INDEX t09fpmx_voided"));
    ASSERT_TRUE(sqlca.execute("UPDATE tskfplx SET swyy = '2' WHERE fplx = '09'") && sqlca.commit());
    ASSERT_TRUE(database.of_database_create(gstr_datastore));
    EXPECT_EQ(std::exchange(gi_taxapp, 1), 2);
    EXPECT_EQ(count("tskfplx WHERE fplx = '09' AND bbxx = 2 AND swyy = '2'"), 1);
    EXPECT_EQ(count("t09fpmx WHERE jdhm = '1' AND xzbz IS NULL AND hjje = -100"), 1);
    EXPECT_EQ(count("sqlite_schema WHERE name = 't09fpmx_voided'"), 1);

    EXPECT_FALSE(sqlca.execute("INSERT INTO t09fpmx (jddm, jdhm) VALUES ('110', '1')"));
    EXPECT_TRUE(sqlca.key_exists);
}

TEST_F(local_database, closing_frees_the_lists_and_the_connection)
{
    ASSERT_TRUE(database.of_database_create(gstr_datastore));
    rt::store view("d_datastore_xmlb");
    ASSERT_TRUE(gstr_datastore.ds_tpr.share(view));
    gstr_datastore.ds_tpr.insert_row();
    sqlca.execute("DELETE FROM tskyhxx");
    database.of_database_close(gstr_datastore, false);
    EXPECT_EQ(view.row_count(), 0);
    EXPECT_FALSE(sqlca.is_connected());
    ASSERT_TRUE(database.of_database_open(true, ""));
    EXPECT_EQ(count("tskyhxx"), 1) << "what was not committed is gone";
    database.of_database_close(gstr_datastore, false);
}

TEST_F(local_database, a_step_that_fails_leaves_no_trace)
{
    ASSERT_TRUE(sqlca.execute("CREATE VIEW t09qtxmlb AS SELECT 1 AS xmmc") && sqlca.commit());
    expect_message("操作数据库失败！", "错误信息");
    EXPECT_FALSE(database.of_database_create(gstr_datastore));
    EXPECT_FALSE(sqlca.has_table("t09fpmx"));
    EXPECT_EQ(count("tsksjbxx WHERE fplx = '09'"), 0);
}

} // namespace
