/*
 * Tests the store, which holds rows described by a definition, first in memory and then against an
 * SQLite table. The definition d_parties is registered at start-up and the stores find it by name.
 * Tests on stored_parties get a fresh database with rows a, b and c; they change rows through a
 * store, write them with update() or save_all(), and read the table back past the store to see
 * what arrived.
 */
#include "runtime/core/mistakes.h"
#include "runtime/database/transaction.h"
#include "runtime/rows/store.h"
#include "runtime/windows/registry.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QTemporaryDir>

using namespace rt;

// Weak, so that the program links without a sanitizer too; the address is then null and has to be
// tested before a call.
extern "C" [[gnu::weak]] std::size_t __sanitizer_get_current_allocated_bytes();

namespace {

// The key column identifies a row when it is written back, and :as_kind takes the argument of
// retrieve(). A new row starts with 1 in uses.
definition d_parties()
{
    return {
        .columns = {text_column("code", 20), text_column("name", 200), decimal_column("uses", 2, decimal(1)), datetime_column("last")},
        .select = "SELECT code, name, uses, last FROM parties WHERE kind = :as_kind",
        .arguments = {{"as_kind"}},
        .table = "parties",
        .keys = {"code"},
    };
}
const registered<definition> registration("d_parties", d_parties);

// With before = 0 the row goes to the end; otherwise it goes in front of that row. Returns the
// number the new row got, and leaves name null unless one is given.
long add(store &to, const QString &code, const value &name = {}, long before = 0)
{
    const long row = to.insert_row(before);
    to.set(row, "code", code);
    to.set(row, "name", name);
    return row;
}

// Goes by row_count(), so rows that a filter hides are left out.
QString codes(const store &of)
{
    QStringList found;
    for (long row = 1; row <= of.row_count(); ++row) found << of.text(row, "code");
    return found.join(",");
}

class watched_store : public store
{
public:
    using store::store;
    int rows_changed = 0;

protected:
    // Adds 1 for a change of rows and 0 for other kinds of change.
    void changed(change what, long) override { rows_changed += what == change::rows; }
};

TEST(store, cells_keep_their_type_and_null)
{
    store rows("d_parties");
    EXPECT_EQ(rows.insert_row(), 1);
    EXPECT_EQ(rows.decimal(1, "uses"), decimal(1));
    EXPECT_TRUE(rows.text(1, "name").is_null());
    EXPECT_TRUE(rows.set(1, "uses", decimal::parse("2.345")));
    // Columns can be given by number, from 1, so 3 is uses. Values are rounded to the column's two
    // places with halves going away from zero: 2.345 becomes 2.35, and -0.005 becomes -0.01.
    EXPECT_EQ(rows.decimal(1, 3), decimal::parse("2.35"));
    EXPECT_TRUE(rows.set(1, "uses", "-0.005"));
    EXPECT_EQ(rows.text(1, "uses"), "-0.01");
    // Text that is no number and numbers with too many digits are refused, whereas empty text is
    // accepted below and makes the cell null.
    for (const QString &none : {QString("many"), QString(16, '9'), QString(40, '9')}) EXPECT_FALSE(rows.set(1, "uses", none));
    EXPECT_TRUE(rows.set(1, "uses", ""));
    EXPECT_TRUE(rows.cell(1, "uses").is_null());
    const QDateTime moment({2012, 12, 31}, {23, 59, 59, 999});
    EXPECT_TRUE(rows.set(1, "last", moment));
    EXPECT_EQ(rows.datetime(1, "last"), moment);
    // Reading beyond the last row gives null and is no mistake. An unknown column is one, yet the
    // read and the write that follow are told as a single mistake.
    EXPECT_TRUE(rows.cell(2, "code").is_null());
    EXPECT_TRUE(rows.cell(1, "none").is_null());
    EXPECT_FALSE(rows.set(1, "none", "x"));
    EXPECT_EQ(rt::take_mistakes(), QStringList("there is no column none"));
}

TEST(store, copies_go_by_position_and_keep_their_order)
{
    store from("d_parties"), to("d_parties");
    for (const char *code : {"a", "b", "c"}) add(from, code);
    add(to, "z");
    // A range that starts behind the last of the three rows copies nothing. One that merely ends
    // too far is cut: 2 to 9 takes b and c.
    EXPECT_FALSE(from.copy_rows(4, 9, to));
    EXPECT_TRUE(from.copy_rows(2, 9, to, 1));
    EXPECT_TRUE(from.copy_rows(1, 1, to));
    EXPECT_EQ(codes(to), "b,c,z,a");
    // z was row 1; two rows inserted before it make it row 3, and the current row moves along with
    // it.
    EXPECT_EQ(to.current_row(), 3) << "the current row stays the one that it was";
}

TEST(store, filter_and_sort_act_when_called)
{
    store rows("d_parties");
    for (const char *code : {"b1", "a2", "b0", "a1"}) add(rows, code, QString(code).right(1));
    // The names are now 1, null, 0, 1. Null sorts first, and b1 stays before a1 because equal
    // names keep their former order.
    rows.set_null(2, "name");
    rows.sort("name");
    EXPECT_EQ(codes(rows), "a2,b0,b1,a1");
    rows.sort("code", direction::descending);
    rows.filter([](const row &one) { return QString(one.text("code")).startsWith("a"); });
    EXPECT_EQ(codes(rows), "a2,a1");
    // The filter is not applied to rows added later: c stays visible although it does not begin
    // with a. The visible rows are now a2, a1, c.
    add(rows, "c");
    // b1 is hidden by the filter, so find() does not see it. A range whose start lies behind its
    // end finds nothing either.
    EXPECT_EQ(rows.find(1, 9, [](const row &one) { return one.text("code") == "b1"; }), 0);
    EXPECT_EQ(rows.find(3, 2, [](const row &) { return true; }), 0);
    EXPECT_EQ(rows.find(2, 3, [](const row &) { return true; }), 2);
    rows.delete_row(1);
    // An empty filter brings the hidden rows back, in the places that the descending sort gave
    // them; a2 stays deleted.
    rows.filter({});
    EXPECT_EQ(codes(rows), "b1,b0,a1,c");
}

TEST(store, chinese_order_and_codes_differ)
{
    store rows("d_parties");
    for (const char *code : {"重庆", "北京", "a", "上海"}) add(rows, code);
    rows.sort("code", direction::ascending, text_order::chinese);
    // Neighbours have to differ strictly, which shows that sort() and compare() agree on the
    // order.
    for (long row = 1; row < rows.row_count(); ++row)
        EXPECT_LT(store::compare(rows.cell(row, 1), rows.cell(row + 1, 1), text_order::chinese), 0);
    EXPECT_LT(codes(rows).indexOf("北京"), codes(rows).indexOf("上海"));
    // Without text_order::chinese the characters go by their codes, which puts 上海 before 北京.
    rows.sort("code");
    EXPECT_EQ(codes(rows), "a,上海,北京,重庆");
    // Null comes before empty text, and numbers of different kinds are compared by value.
    EXPECT_LT(store::compare({}, ""), 0);
    EXPECT_EQ(store::compare(2, decimal::parse("2.0")), 0);
}

TEST(store, views_show_the_same_rows_with_a_current_row_of_their_own)
{
    // Declared outside the inner block so that it outlives the store whose rows it shows.
    watched_store view("d_parties");
    {
        store list("d_parties");
        add(list, "b");
        ASSERT_TRUE(list.share(view));
        EXPECT_EQ(view.current_row(), 1);
        add(list, "a");
        list.scroll_to_row(2);
        list.select_row(2);
        // Sorting through the view reorders the shared rows, while each store keeps to its own
        // row: a, current and selected in the list, moves from 2 to 1, and b, current in the view,
        // moves from 1 to 2.
        view.sort("code");
        EXPECT_EQ(codes(list), "a,b");
        EXPECT_EQ(list.current_row(), 1);
        EXPECT_TRUE(list.is_selected(1));
        EXPECT_EQ(view.current_row(), 2);
        EXPECT_FALSE(view.is_selected(1));
        // Deletes b, the view's current row; the view falls back to the row that is left.
        list.delete_row(2);
        EXPECT_EQ(view.current_row(), 1);

        store other("d_parties");
        EXPECT_TRUE(view.share(other)) << "a view hands on what it shows";
        other.end_sharing();
        EXPECT_EQ(other.row_count(), 0);
        EXPECT_EQ(view.row_count(), 1);
        const int before = view.rows_changed;
        add(list, "c");
        EXPECT_GT(view.rows_changed, before);
    }
    // The owner of the rows is gone, and the view is empty instead of pointing at freed rows.
    EXPECT_EQ(view.row_count(), 0);
    EXPECT_EQ(view.current_row(), 0);
    EXPECT_FALSE(view.share(*std::make_unique<store>(definition {})));
}

TEST(store, hands_its_rows_over_to_the_spreadsheet_program)
{
    store rows("d_parties");
    add(rows, "0012", "tab\there\\");
    rows.set(1, "last", QDateTime({2012, 5, 1}, {8, 0}));
    QTemporaryDir folder;
    ASSERT_EQ(rows.save(folder.filePath("out")), 1);
    QFile file(folder.filePath("out"));
    ASSERT_TRUE(file.open(QFile::ReadOnly));
    // A letter before each field tells its kind: t for text, n for a number, d for a date. That
    // keeps 0012 a text with its zeros. Tabs and backslashes inside a text are escaped, since a
    // tab separates the fields.
    EXPECT_EQ(file.readAll(), "tcode\ttname\ttuses\ttlast\nt0012\tttab\\there\\\\\tn1\td2012-05-01 08:00:00\n");
    EXPECT_EQ(rows.save(folder.filePath("missing/out")), -1);
}

class stored_parties : public testing::Test
{
protected:
    // The rows get kind '1' from the column's default, which is what retrieve("1") later asks for;
    // their names stay null.
    stored_parties()
    {
        EXPECT_TRUE(sqlca.connect({.file = folder.filePath("test.db"), .create = true}));
        EXPECT_TRUE(sqlca.execute("CREATE TABLE parties (code varchar(20) COLLATE NOCASE NOT NULL, name varchar(200), "
                                  "uses currency, last datetime, kind char(1) DEFAULT '1', PRIMARY KEY (code))"));
        for (const char *code : {"a", "b", "c"})
            EXPECT_TRUE(sqlca.execute("INSERT INTO parties (code, uses) VALUES (?, ?)", code, decimal::parse("1.5")));
        EXPECT_TRUE(sqlca.commit());
    }
    // Runs before the members are destroyed, so the database file is closed when the temporary
    // folder is removed.
    ~stored_parties() override { sqlca.disconnect(); }

    // Reads over the same connection, so changes not yet committed show as well. A null name
    // leaves nothing between the colons, as in "a::1.5".
    QString table() const
    {
        QStringList rows;
        QString code, name;
        decimal uses;
        cursor all = sqlca.open_cursor("SELECT code, name, uses FROM parties ORDER BY code");
        while (all.fetch(code, name, uses)) rows << code + ":" + name + ":" + uses.to_string();
        return rows.join(" ");
    }

    QTemporaryDir folder;
    store rows {"d_parties"};
};

TEST_F(stored_parties, money_in_an_expression_has_to_be_marked)
{
    // The result of an expression has no declared column type in SQLite, so nothing tells that
    // sum(uses) is money. Reading it as a decimal throws until the column is declared with
    // money_column.
    definition sums {.columns = {decimal_column("uses")}, .select = "SELECT sum(uses) FROM parties"};
    decimal sum;
    EXPECT_THROW(std::ignore = store(sums).retrieve(), std::logic_error);
    EXPECT_THROW(sqlca.select("SELECT ifnull(uses, 0) FROM parties").into(sum), std::logic_error);

    sums.columns = {money_column("uses")};
    store marked(sums);
    ASSERT_EQ(marked.retrieve(), 1);
    EXPECT_EQ(marked.decimal(1, "uses"), decimal::parse("4.5"));
}

TEST_F(stored_parties, several_stores_are_saved_together_or_stay_pending)
{
    store others("d_parties");
    add(rows, "d");
    // Collides with the stored a. The whole save is undone, d included, and both stores keep their
    // new rows for the next attempt.
    add(others, "A  ");
    EXPECT_FALSE(save_all({&rows, &others}));
    EXPECT_TRUE(sqlca.key_exists) << "neither letter case nor trailing blanks make another key";
    EXPECT_FALSE(sqlca.in_transaction());

    others.set(1, "code", "e ");
    EXPECT_TRUE(save_all({&rows, &others}));
    EXPECT_EQ(table(), "a::1.5 b::1.5 c::1.5 d::1 e::1");
    EXPECT_FALSE(rows.is_changed() || others.is_changed());
}

TEST_F(stored_parties, overwritten_texts_are_freed_and_all_others_stay)
{
    ASSERT_EQ(rows.retrieve("1"), 3);
    // Leaves a changed key and a deletion pending, whose old values must survive the overwriting
    // below. c is now row 2.
    rows.set(1, "code", "z");
    rows.delete_row(2);
    const std::size_t before = __sanitizer_get_current_allocated_bytes ? __sanitizer_get_current_allocated_bytes() : 0;
    // The texts would take over 4 MB if all were kept: 20,000 times 100 characters of two bytes.
    // The bound is 100,000 bytes.
    for (int i = 0; i < 20'000; ++i) rows.set(2, "name", QString(100, 'x') + QString::number(i));
    if (before) {
        EXPECT_LT(__sanitizer_get_current_allocated_bytes(), before + 100'000);
    }

    rows.set(2, "name", "last");
    EXPECT_TRUE(save_all({&rows}));
    EXPECT_EQ(table(), "c:last:1.5 z::1.5");
}

TEST(names, that_are_misspelt_or_taken_are_mistakes)
{
    store misspelt("d_partys");
    // The second registration is reported and has no effect: the name still leads to the
    // definition that has columns.
    const registered<definition> again("d_parties", [] { return definition(); });
    EXPECT_EQ(take_mistakes(), QStringList({"there is no definition d_partys", "d_parties is registered twice"}));
    EXPECT_EQ(store("d_parties").column_number("code"), 1);
}

TEST_F(stored_parties, update_writes_deletions_changes_and_new_rows)
{
    ASSERT_EQ(rows.retrieve("1"), 3);
    EXPECT_EQ(sqlca.code, 0);
    EXPECT_FALSE(sqlca.in_transaction());
    EXPECT_FALSE(rows.is_changed());
    rows.set(1, "name", "x");
    rows.set(1, "name", value());
    EXPECT_FALSE(rows.is_changed()) << "back to what was read";

    rows.delete_row(1);
    rows.set(1, "code", "b2");
    rows.set(1, "uses", decimal(3));
    // Hides the changed b2, which update() has to write all the same.
    rows.filter([](const row &one) { return one.text("code") == "c"; });
    // Has the key of the row deleted above, so the deletion must be written before the insertion.
    // The row "gone" was added and deleted in memory and never reaches the table.
    add(rows, "a", "新");
    rows.delete_row(add(rows, "gone"));
    EXPECT_EQ(rows.update(), 1) << sqlca.text.toStdString();
    EXPECT_EQ(table(), "a:新:1 b2::3 c::1.5");
    EXPECT_FALSE(rows.is_changed());
    // update() does not commit, so a rollback restores the table. The store had already counted
    // its changes as written.
    sqlca.rollback();
    EXPECT_EQ(table(), "a::1.5 b::1.5 c::1.5");
}

TEST_F(stored_parties, what_was_refused_stays_pending)
{
    EXPECT_GE(rows.retrieve("1"), 0);
    add(rows, "B ");
    EXPECT_EQ(rows.update(), -1);
    EXPECT_TRUE(sqlca.key_exists);
    sqlca.rollback();
    // The refused row is still there as row 4; with a free key the same row goes through.
    rows.set(4, "code", "d");
    EXPECT_EQ(rows.update(), 1);
    EXPECT_TRUE(sqlca.commit());
    EXPECT_EQ(table(), "a::1.5 b::1.5 c::1.5 d::1");

    sqlca.execute("DELETE FROM parties WHERE code = 'a'");
    rows.set(1, "name", "lost");
    EXPECT_EQ(rows.update(), -1) << "another program deleted the row that is changed here";
    EXPECT_TRUE(rows.is_changed());
    // Deleting a row that is already gone from the table counts as done, whereas changing it was
    // refused.
    rows.delete_row(1);
    EXPECT_EQ(rows.update(), 1);
}

TEST_F(stored_parties, update_notices_that_the_table_has_changed)
{
    // The definition still names the column. update() writes d without it and, once the column is
    // back, writes the name of e, so the table's columns must not be remembered from the time
    // before.
    EXPECT_TRUE(sqlca.finish(sqlca.execute("ALTER TABLE parties DROP COLUMN name")));
    add(rows, "d", "not kept");
    EXPECT_EQ(rows.update(), 1);
    EXPECT_TRUE(sqlca.finish(sqlca.execute("ALTER TABLE parties ADD COLUMN name varchar(200)")));
    add(rows, "e", "新");
    EXPECT_EQ(rows.update(), 1);
    EXPECT_EQ(table(), "a::1.5 b::1.5 c::1.5 d::1 e:新:1");
}

TEST_F(stored_parties, retrieval_replaces_or_appends)
{
    int answer = 0;
    // The handler's answer decides: with 0 the rows are replaced, with 2 they are added to.
    // retrieve() returns the total, so 3 and 3 give 6, and a retrieval that finds nothing still
    // returns 6.
    rows.retrievestart() += [&] { return answer; };
    EXPECT_GE(rows.retrieve("1"), 0);
    EXPECT_EQ(rows.retrieve("1"), 3);
    answer = 2;
    EXPECT_EQ(rows.retrieve("1"), 6);
    EXPECT_EQ(rows.retrieve("0"), 6);
    sqlca.disconnect();
    answer = 0;
    EXPECT_EQ(rows.retrieve("1"), -1);
    EXPECT_FALSE(sqlca.text.isEmpty());
    // The old rows are gone even though the retrieval failed.
    EXPECT_EQ(rows.row_count(), 0);
}

TEST_F(stored_parties, a_definition_comes_from_the_table_itself)
{
    // Types and key are taken from the table: varchar is shown as char, and currency as a decimal
    // with four places. The update below works without keys being named here.
    store all(definition_of_table("parties"));
    EXPECT_EQ(all.retrieve(), 3);
    QString types;
    for (const column_info &one : all.columns()) types += one.type + " ";
    EXPECT_EQ(types, "char(20) char(200) decimal(4) datetime char(1) ");
    all.set(1, "name", "x");
    EXPECT_EQ(all.update(), 1);
    EXPECT_EQ(table(), "a:x:1.5 b::1.5 c::1.5");
}

} // namespace
