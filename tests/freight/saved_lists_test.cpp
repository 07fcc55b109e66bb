/*
 * Checks that the lists of parties and fees held in memory stay in step with their tables. The
 * fixture stores three parties and loads them into the global gstr_datastore; a test then uses,
 * changes, marks or deletes entries through nvo_datastore, or lets a second program write, and
 * compares shown(), the list, with stored(), the table. A state number beside each list tells
 * whether it has to be read, and the order of loading, narrowing and following depends on it.
 */
#include "tests/freight/colleague.h"
#include "tests/freight/local_database.h"

#include "ftcommon/tables/nvo_datastore.h"
#include "ftcommon/tables/saved_list.h"

using rt::sqlca;

namespace {

class saved_lists : public local_database
{
protected:
    saved_lists()
    {
        EXPECT_TRUE(database.of_database_create(gstr_datastore));
        const struct
        {
            // The quote and the percent sign in the names would upset a search or a statement that
            // did not take them literally.
            const char *bm, *nsrmc, *nsrsbh;
        } parties[] = {{"01", "北京货运", "1101"}, {"02", "上海'快'运", "3101"}, {"03", "100%达", "4401"}};
        for (const auto &[bm, nsrmc, nsrsbh] : parties) EXPECT_TRUE(nvo_datastore::of_fpkj_insert_nsrsbh(shr(), party(bm, nsrmc, nsrsbh)));
        EXPECT_TRUE(load());
    }

    static rt::store &shr() { return gstr_datastore.ds_shr; }
    // -1 means not read yet or failed to read, 0 narrowed to a typed text, 1 showing the full
    // list.
    static long &state() { return gstr_datastore.l_shr_rowcount; }
    static bool load() { return nvo_datastore::of_data_initial_nsrsbh("K1", gs_xmlb_shr, shr(), state(), "nsrmc", "bm"); }
    static void narrow(const QString &text) { nvo_datastore::of_data_filter(shr(), state(), "nsrmc", text, "bm"); }

    static str_xmlb party(const QString &bm, const QString &nsrmc, const QString &nsrsbh)
    {
        return {.kpfsbh = "K1",
                .bm = bm,
                .nsrlx = gs_xmlb_shr,
                .nsrmc = nsrmc,
                .nsrsbh = nsrsbh,
                .syrq = QDateTime({2012, 5, 1}, {0, 0}),
                .sycs = 1,
                .xzbz = "0"};
    }

    static QString shown()
    {
        QStringList found;
        for (long row = 1; row <= shr().row_count(); ++row)
            found << QString(shr().text(row, "bm")) + ":" + QString(shr().text(row, "nsrmc")) + ":" + QString(shr().text(row, "sycs"));
        return found.join(" ");
    }

    /// What the table holds, in the words of `shown`.
    static QString stored()
    {
        // Counts are stored in ten-thousandths, so 10000 is one use and the division gives what
        // the list shows. The inner query sorts by code, the order in which the list stands.
        QString all;
        sqlca.select("SELECT group_concat(bm || ':' || nsrmc || ':' || (sycs / 10000), ' ') FROM (SELECT * FROM t09qtnsrsbh ORDER BY bm)")
            .into(all);
        return all;
    }
};

TEST_F(saved_lists, narrow_with_the_typed_text_as_it_stands)
{
    const struct
    {
        const char *typed;
        int rows;
    } cases[] = {{"运", 2}, {"%", 1}, {"_", 0}, {"'", 1}, {"北京", 1}, {"", 3}};
    for (const auto &[typed, rows] : cases) {
        narrow(typed);
        EXPECT_EQ(shr().row_count(), rows) << typed;
        EXPECT_EQ(state(), *typed ? 0 : 1);
    }
    narrow("北京");
    // The list is served from memory once it has been read, so load() brings back three rows from
    // an emptied table and lifts the narrowing.
    sqlca.execute("DELETE FROM t09qtnsrsbh");
    EXPECT_TRUE(load());
    EXPECT_EQ(shr().row_count(), 3) << "read once a run";
}

TEST_F(saved_lists, a_failed_read_is_told_and_tried_again)
{
    sqlca.execute("ALTER TABLE t09qtnsrsbh RENAME TO away");
    EXPECT_TRUE(sqlca.commit());
    state() = -1;
    rt::testing::expect_message("读取数据失败！", "错误信息");
    EXPECT_FALSE(load());
    // Narrowing an unread list must leave the state at -1; with 0 the next load would take the
    // empty list for a finished read.
    narrow("北");
    EXPECT_EQ(state(), -1);
    EXPECT_EQ(shr().row_count(), 0);
    sqlca.execute("ALTER TABLE away RENAME TO t09qtnsrsbh");
    EXPECT_TRUE(load());
    EXPECT_EQ(shr().row_count(), 3);
}

TEST_F(saved_lists, a_use_counts_or_adds_an_entry)
{
    // The name is trimmed before the comparison, so this counts as a second use of 02 and the code
    // 99 is dropped.
    EXPECT_TRUE(nvo_datastore::of_fpkj_modify_nsrsbh(shr(), party("99", " 上海'快'运 ", "3101")));
    // A known name with another number is a new entry, which is sorted in between 02 and 03.
    EXPECT_TRUE(nvo_datastore::of_fpkj_modify_nsrsbh(shr(), party("021", "北京货运", "1102")));
    // A party whose number is blank is accepted but not kept.
    EXPECT_TRUE(nvo_datastore::of_fpkj_modify_nsrsbh(shr(), party("05", "无号", " ")));
    EXPECT_EQ(shown(), "01:北京货运:1 02:上海'快'运:2 021:北京货运:1 03:100%达:1");
    EXPECT_EQ(stored(), shown());
    EXPECT_EQ(shr().text(3, "pyjm"), "BJHY");

    EXPECT_FALSE(nvo_datastore::of_fpkj_modify_nsrsbh(shr(), party("01", "新", "9"))) << "another party has that code";
    EXPECT_EQ(stored(), shown());
}

TEST_F(saved_lists, a_use_keeps_what_a_colleague_has_corrected)
{
    rt::store &fees = gstr_datastore.ds_qtxm1;
    const str_xmlb fee {.kpfsbh = "K1", .xmlx = gs_xmlb_qtxm1, .xmmc = "运费"};
    EXPECT_TRUE(nvo_datastore::of_fpkj_modify_xmlb(fees, fee));
    // The list still holds the old values here. A use may write just the date and the count;
    // storing its whole row would undo these corrections.
    sqlca.execute("UPDATE t09qtnsrsbh SET nsrsbh = '1109', pyjm = 'BJ' WHERE bm = '01'");
    sqlca.execute("UPDATE t09qtxmlb SET pyjm = 'F'");
    EXPECT_TRUE(sqlca.commit());

    str_xmlb used = party("99", "北京货运", "1101");
    used.syrq = QDateTime({2012, 5, 9}, {0, 0});
    EXPECT_TRUE(nvo_datastore::of_fpkj_modify_nsrsbh(shr(), used));
    EXPECT_TRUE(nvo_datastore::of_fpkj_modify_xmlb(fees, fee));
    QString party_row, fee_row;
    sqlca.select("SELECT nsrsbh || ' ' || pyjm || ' ' || date(syrq) || ' ' || sycs FROM t09qtnsrsbh WHERE bm = '01'").into(party_row);
    sqlca.select("SELECT pyjm || ' ' || sycs FROM t09qtxmlb").into(fee_row);
    EXPECT_EQ(party_row, "1109 BJ 2012-05-09 20000");
    EXPECT_EQ(fee_row, "F 20000");
    EXPECT_EQ(shown(), stored());
    EXPECT_EQ(shr().text(1, "nsrsbh"), "1109") << "from now on it is offered here too";
    EXPECT_EQ(fees.text(1, "pyjm"), "F");
}

TEST_F(saved_lists, follow_what_another_program_has_written)
{
    // The parties are stored under K1, so the key of the running program has to be the same.
    gs_dkdw_dm = "K1";
    colleague other;
    saved_list::follow_other_programs();
    // This mark exists in memory alone, so it would be lost if the list were read again; that is
    // how the check below notices a needless read.
    shr().set(2, "xzbz", "1");
    EXPECT_TRUE(nvo_datastore::of_fpkj_modify_nsrsbh(shr(), party("01", "北京货运", "1101")));
    saved_list::follow_other_programs();
    EXPECT_EQ(shr().text(2, "xzbz"), "1") << "nothing is read again for what this program has written itself";

    // The list is narrowed first to show that reading again lifts the narrowing and sets the state
    // back to 1.
    narrow("运");
    other.writes("UPDATE t09qtnsrsbh SET nsrmc = '北京新货运', nsrsbh = '1109' WHERE bm = '01'");
    other.writes("DELETE FROM t09qtnsrsbh WHERE bm = '02'");
    other.writes("INSERT INTO t09qtnsrsbh (kpfsbh, bm, nsrlx, nsrmc, sycs) VALUES ('K1', '021', ?, '新', 10000)", gs_xmlb_shr);
    saved_list::follow_other_programs();
    EXPECT_EQ(shown(), "01:北京新货运:2 021:新:1 03:100%达:1");
    EXPECT_EQ(shr().text(1, "nsrsbh"), "1109");
    EXPECT_EQ(shr().text(3, "xzbz"), "0");
    // Rows read again must count as unchanged, or they would look like edits still to be stored.
    EXPECT_FALSE(shr().is_changed());
    EXPECT_EQ(state(), 1);
    EXPECT_EQ(gstr_datastore.l_fhr_rowcount, -1) << "a list that nobody has needed yet is not read";
    EXPECT_FALSE(sqlca.in_transaction());
}

TEST_F(saved_lists, stay_while_they_cannot_be_read_again)
{
    gs_dkdw_dm = "K1";
    colleague other;
    saved_list::follow_other_programs();
    const QString before = shown();
    other.writes("UPDATE t09qtnsrsbh SET nsrmc = '新' WHERE bm = '01'");
    other.writes("ALTER TABLE t09qtnsrsbh RENAME TO away");
    rt::testing::expect_message("读取数据失败！", "错误信息");
    // Three tries bring one message, and the old rows stay on show. The change remains pending, so
    // the first try after the table is back picks it up.
    for (int keystroke = 0; keystroke < 3; ++keystroke) saved_list::follow_other_programs(); // which is told once
    EXPECT_EQ(shown(), before);
    other.writes("ALTER TABLE away RENAME TO t09qtnsrsbh");
    saved_list::follow_other_programs();
    EXPECT_EQ(shown(), stored());
}

TEST_F(saved_lists, a_use_is_written_to_its_own_row)
{
    str_xmlb used = party("02", "上海'快'运", "3102");
    used.sycs = 5;
    EXPECT_TRUE(nvo_datastore::of_fpkj_update_nsrsbh(shr(), used, 2));
    EXPECT_EQ(shown(), "01:北京货运:1 02:上海'快'运:5 03:100%达:1");
    EXPECT_EQ(shr().text(2, "nsrsbh"), "3102");
    EXPECT_EQ(stored(), shown());
    // Code 04 is not in the table, so no row is updated, and the list must not take over the
    // values either.
    EXPECT_FALSE(nvo_datastore::of_fpkj_update_nsrsbh(shr(), party("04", "上海'快'运", "3102"), 2)) << "the table has no such row";
    EXPECT_EQ(stored(), shown());

    rt::store &fees = gstr_datastore.ds_qtxm1;
    str_xmlb fee {.kpfsbh = "K1", .xmlx = gs_xmlb_qtxm1, .xmmc = "运费", .sycs = 1};
    EXPECT_TRUE(nvo_datastore::of_fpkj_insert_xmlb(fees, fee));
    fee.sycs = 2;
    EXPECT_TRUE(nvo_datastore::of_fpkj_update_xmlb(fees, fee, 1));
    rt::decimal uses;
    sqlca.select("SELECT sycs FROM t09qtxmlb WHERE xmmc = '运费'").into(uses);
    EXPECT_EQ(fees.decimal(1, "sycs"), uses);
    EXPECT_EQ(uses, 2);
}

TEST_F(saved_lists, one_name_twice_on_an_invoice_is_one_entry)
{
    rt::store &tpr = gstr_datastore.ds_tpr;
    ASSERT_TRUE(nvo_datastore::of_data_initial_xmlb("K1", gs_xmlb_tpr, tpr, gstr_datastore.l_tpr_rowcount, "pyjm", "xmmc"));
    // Five names give three entries: WANG counts as a second use of Wang and keeps the first
    // spelling, and the wide blank is accepted without being stored.
    for (const char *name : {"Wang", "WANG", "李四", "安", "　"}) {
        str_xmlb entry {.kpfsbh = "K1", .xmlx = gs_xmlb_tpr, .xmmc = name};
        EXPECT_TRUE(nvo_datastore::of_fpkj_modify_xmlb(tpr, entry));
    }
    ASSERT_EQ(tpr.row_count(), 3);
    EXPECT_EQ(tpr.text(1, "xmmc"), "Wang");
    EXPECT_EQ(tpr.number(1, "sycs"), 2);
    EXPECT_EQ(tpr.text(2, "xmmc"), "安") << "names stand in Chinese order";
}

TEST_F(saved_lists, a_change_moves_the_row_and_keeps_its_use)
{
    str_xmlb changed = party("04", "北京新货运", "1101");
    // The zero must not reach the entry: its one use so far is kept under the new code.
    changed.sycs = 0;
    EXPECT_TRUE(nvo_datastore::of_cyxx_modify_nsrsbh(shr(), party("01", "北京货运", "1101"), changed));
    EXPECT_EQ(shown(), "02:上海'快'运:1 03:100%达:1 04:北京新货运:1");
    EXPECT_EQ(stored(), shown());
    EXPECT_FALSE(nvo_datastore::of_cyxx_modify_nsrsbh(shr(), party("04", "北京新货运", "1101"), party("02", "x", "1")));
    EXPECT_EQ(stored(), shown());
    // With an empty former party the change adds a new entry, which its code puts first.
    EXPECT_TRUE(nvo_datastore::of_cyxx_modify_nsrsbh(shr(), party("", "", ""), party("00", "首", "1")));
    EXPECT_TRUE(shown().startsWith("00:首:1 02"));
}

TEST_F(saved_lists, marked_rows_go_together_or_not_at_all)
{
    for (long row = 1; row <= 3; ++row) shr().set(row, "xzbz", "1");
    sqlca.execute("CREATE TRIGGER keep BEFORE DELETE ON t09qtnsrsbh WHEN old.bm = '02' BEGIN SELECT raise(ABORT, 'kept'); END");
    EXPECT_TRUE(sqlca.commit());
    EXPECT_FALSE(nvo_datastore::of_data_delete_nsrsbh(shr()));
    // find gives 0 when no row matches: after the refusal the three rows are still there and still
    // marked, so the operator can try again.
    EXPECT_EQ(shr().find(1, 3, [](const rt::row &row) { return row.text("xzbz") != "1"; }), 0);
    EXPECT_EQ(stored(), shown());

    sqlca.execute("DROP TRIGGER keep");
    // Row 01 is now gone from the table but still marked in the list. Deleting it must succeed all
    // the same, while the unmarked 02 stays.
    sqlca.execute("DELETE FROM t09qtnsrsbh WHERE bm = '01'");
    EXPECT_TRUE(sqlca.commit());
    shr().set(2, "xzbz", "0");
    EXPECT_TRUE(nvo_datastore::of_data_delete_nsrsbh(shr()));
    EXPECT_EQ(shown(), "02:上海'快'运:1");
    EXPECT_EQ(stored(), shown());
}

} // namespace
