/*
 * Works the windows in which saved parties and names are listed, picked, changed and deleted, and
 * then the rules that check an entry. A list opens with a parameter such as "12", the kind
 * followed by 1 for keeping the list or 2 for picking from it. A button of the list opens a form,
 * which writes to the database and to the shared rows the list shows. What was picked and whether
 * anything changed is left in gstr_datastore, which outlives the windows, so the tests look at it
 * after they have closed.
 */
#include "ftcatalog/w_cyxx_nsrsbh.h"
#include "ftcatalog/w_cyxx_xmlb.h"
#include "ftcatalog/w_saved_form.h"
#include "ftsingle/invoice_pick_lists.h"
#include "runtime/core/files.h"
#include "tests/freight/colleague.h"
#include "tests/freight/issuing_client.h"

using namespace rt::testing;
using rt::sqlca;

namespace {

class catalog : public issuing_client
{
protected:
    // Code and name share the parameter ?2, so code 11 is named 客户11. The uses are stored times
    // 10000: 70000 means 7. The codes go in unsorted, and the last statement adds a party of
    // another issuer and one of another kind, which the lists of kind 1 must not show.
    catalog()
    {
        for (const char *code : {"2", "1", "11", "111", "12", "L20130101080000000"})
            run("INSERT INTO t09qtnsrsbh VALUES (?1, ?2, '1', 'KH', '客户' || ?2, '110108000000002', '2013-01-01 00:00:00.000000', 70000, '1')",
                gs_dkdw_dm, code);
        for (const char *name : {"装卸费", "运费", "abc"})
            run("INSERT INTO t09qtxmlb (kpfsbh, xmlx, xmmc) VALUES (?, '1', ?)", gs_dkdw_dm, name);
        run("INSERT INTO t09qtnsrsbh (kpfsbh, bm, nsrlx, nsrmc) VALUES ('other', '3', '1', '别家的'), (?, '4', '2', '发货人')", gs_dkdw_dm);
    }
    // These flags are global, so they would carry over into the next test.
    ~catalog() override { gstr_datastore.xzjg = gstr_datastore.xgbz = 0; }

    template <class... Values>
    static void run(const QString &sql, const Values &...values)
    {
        ASSERT_TRUE(sqlca.execute(sql, values...) && sqlca.commit()) << qPrintable(sqlca.text);
    }
    // Gives all values in one string, sorted by the inner query; without rows it is empty. Codes
    // sort as text, so 111 comes before 12.
    static QString stored(const QString &what, const QString &from)
    {
        QString all;
        sqlca.select("SELECT ifnull(group_concat(one, ' '), '') FROM (SELECT " + what + " AS one FROM " + from + " ORDER BY 1)").into(all);
        return all;
    }
    // Empty if there is no such code, which the tests use to show that nothing was saved.
    static QString stored_party(const QString &code)
    {
        return stored("nsrmc || '|' || pyjm || '|' || nsrsbh || '|' || date(syrq) || '|' || (sycs / 10000)",
                      "t09qtnsrsbh WHERE bm = '" + code + "'");
    }

    /// Opens a window, lets the operator work in it, and closes it if he has not.
    template <class Window>
    static void in(const QString &class_name, const rt::parameter &given, std::function<void(Window &)> work)
    {
        // The window is modal, so its work is queued before it opens and open_response returns
        // after it has closed. The work may have closed it already, hence the search before
        // closing.
        expect_window<Window>(class_name, [&](Window &opened) {
            work(opened);
            if (rt::find_window(class_name)) opened.close_window();
        });
        rt::open_response(class_name, given);
        // Empties the list of messages, so that none is carried over into the next window.
        messages();
    }
    static void in_parties(const QString &given, std::function<void(w_cyxx_nsrsbh &)> work) { in("w_cyxx_nsrsbh", given, work); }
    static void in_names(const QString &given, std::function<void(w_cyxx_xmlb &)> work) { in("w_cyxx_xmlb", given, work); }

    /// Presses a button of a list, fills the form that opens, and leaves it saying yes to its question.
    static void save_through(rt::control &button, const QMap<QString, QString> &texts)
    {
        // The form's class is the list's with _zjxg added. The map is sorted, so the fields are
        // filled by column name and not in the order in which the caller lists them.
        expect_window<w_saved_form>(button.class_name() + "_zjxg", [&](w_saved_form &form) {
            for (const auto &[column, text] : texts.toStdMap()) retype(form, column, text);
            // The form is left without pressing save, so the question on the way out does the
            // saving.
            expect_question("是否保存数据？", rt::answer::yes);
            expect_message("数据保存成功！", "提示信息");
            click(form.cb_back);
        });
        click(button);
    }
    static void retype(w_saved_form &form, const QString &column, const QString &text)
    {
        form.dw_show.set_focus_at(1, column);
        press("Ctrl+A");
        type(text);
    }

    // Writes the children of an item in brackets after it, by calling itself: 1 with 11 and 12
    // below it gives "1(11 12)". Item 0 is the root and also marks the end of a level.
    static QString tree_of(const rt::tree &tree, long parent = 0)
    {
        QStringList items;
        for (long item = tree.first_child(parent); item; item = tree.next(item))
            items << tree.label(item) + (tree.first_child(item) ? "(" + tree_of(tree, item) + ")" : "");
        return items.join(' ');
    }
    // The first two characters of each enabled button, in a fixed order. The button for selecting
    // appears as 全选 or 取消, depending on the ticks.
    static QString buttons(const w_saved_list &window)
    {
        QStringList enabled;
        for (const rt::control *one : {&window.cb_select, &window.cb_add, &window.cb_del, &window.cb_modify, &window.cb_exit})
            if (one->is_enabled()) enabled << one->text().left(2);
        return enabled.join(' ');
    }
    static QString column(const rt::store &rows, const char *name)
    {
        QStringList texts;
        for (long row = 1; row <= rows.row_count(); ++row) texts << rows.text(row, name);
        return texts.join(' ');
    }
};

// --- The lists

TEST_F(catalog, the_codes_stand_in_a_tree_and_a_click_there_finds_the_row)
{
    // Code 3 exists for another issuer only, so 32 has no code above it that it begins with. It
    // comes out below 2, the shorter code sorted before it.
    for (const char *code : {"32", "4"}) run("INSERT INTO t09qtnsrsbh (kpfsbh, bm, nsrlx) VALUES (?, ?, '1')", gs_dkdw_dm, code);
    in_parties("11", [](w_cyxx_nsrsbh &window) {
        EXPECT_EQ(tree_of(window.tv_bm), "客户编码(1(11(111) 12) 2(32) 4) 临时编码(L20130101080000000)");
        EXPECT_EQ(buttons(window), "全选 增加 退出");
        pick(window.tv_bm, "2");
        // A heading has no row, so picking it leaves row 5, code 2, as the current one.
        pick(window.tv_bm, "临时编码");
        EXPECT_EQ(window.dw_bm.current_row(), 5);
        EXPECT_TRUE(window.dw_bm.is_selected(5));
        // In a list opened for keeping, a double click only moves the selection; it takes no entry
        // and ticks nothing.
        doubleclick(window.dw_bm, 2, "bm");
        EXPECT_FALSE(window.dw_bm.is_selected(5));
        EXPECT_EQ(column(window.dw_bm, "xzbz"), "0 0 0 0 0 0 0 0");
    });
}

TEST_F(catalog, every_kind_has_its_own_rows_titles_and_limit)
{
    // Each line gives the list and the first digit of its parameter, then the titles and labels of
    // the list and of its form, and the longest name allowed.
    const struct
    {
        QString list, code, title, label, form_title, form_label;
        int limit;
    } kinds[] = {
        // clang-format off
        {"nsrsbh", "2", "发货人信息",   "纳税人名称", "发货人信息",   "纳税人名称：", 80},
        {"nsrsbh", "3", "承运人信息",   "纳税人名称", "承运人信息",   "纳税人名称：", 80},
        {"nsrsbh", "4", "受票方信息",   "纳税人名称", "受票方信息",   "纳税人名称：", 80},
        {"xmlb",   "2", "其他项目信息", "费用名称",   "运输项目信息", "项目名称：",   200},
        {"xmlb",   "3", "地址名称信息", "地址名称",   "地址名称信息", "地址名称：",   90},
        {"xmlb",   "4", "车种车号信息", "车种车号",   "车种车号信息", "车种车号：",   30},
        {"xmlb",   "5", "车船吨位信息", "车船吨位",   "车船吨位信息", "车船吨位：",   8},
        {"xmlb",   "6", "填票人信息",   "填票人",     "填票人信息",   "填票人：",     16},
        // clang-format on
    };
    // Every kind below then starts with an empty list; the names of kind 1 may stay, as no line
    // here uses that kind.
    run("DELETE FROM t09qtnsrsbh");
    for (const auto &kind : kinds) {
        const bool parties = kind.list == "nsrsbh";
        const QString name = parties ? "nsrmc" : "xmmc";
        in<w_saved_list>("w_cyxx_" + kind.list, kind.code + "1", [&](w_saved_list &window) {
            auto &rows = find<rt::grid>(parties ? "dw_bm" : "dw_show");
            EXPECT_EQ(window.title() + rows.object(name + "_t").text(), kind.title + kind.label);
            EXPECT_EQ(buttons(window), "增加 退出");
            expect_window<w_saved_form>("w_cyxx_" + kind.list + "_zjxg", [&](w_saved_form &form) {
                EXPECT_EQ(form.title() + form.dw_show.object(name + "_t").text(), kind.form_title + kind.form_label);
                // Code and number are set directly to have a complete party, since the name is
                // what this test types.
                if (parties) form.dw_show.set(1, "bm", "1");
                if (parties) form.dw_show.set(1, "nsrsbh", "110108000000002");
                // One letter more than allowed must be refused; the same form then saves a single
                // character.
                retype(form, name, QString(kind.limit + 1, 'a'));
                expect_message(QString("内容最长不超过 %1 个字符").arg(kind.limit));
                click(form.cb_save);
                retype(form, name, "甲");
                expect_question("是否保存数据？", rt::answer::yes);
                expect_message("数据保存成功！");
                // Nothing has changed since the save, so the form closes without a question.
                form.close_window();
            });
            click(window.cb_add);
            EXPECT_EQ(rows.row_count(), 1);
            EXPECT_EQ(buttons(window), parties ? "全选 增加 删除 退出" : "全选 增加 退出");
        });
    }
    // Every entry must be stored under its own kind, with J worked out as the initial of the name.
    EXPECT_EQ(stored("nsrlx || nsrmc", "t09qtnsrsbh") + " " + stored("xmlx || pyjm", "t09qtxmlb WHERE xmmc = '甲'"),
              "2甲 3甲 4甲 2J 3J 4J 5J 6J");
}

TEST_F(catalog, takes_the_entry_that_was_meant_and_no_tick_outlasts_the_window)
{
    using window_work = std::function<void(w_cyxx_nsrsbh &)>;
    // The steps are built here and run later, inside the window. They therefore hold copies of
    // their arguments, as references would dangle by then.
    const auto tick = [](std::vector<long> rows) -> window_work {
        return [=](w_cyxx_nsrsbh &window) {
            for (const long row : rows) click(window.dw_bm, row, "xzbz");
        };
    };
    const auto click_row = [](long row) -> window_work { return [=](w_cyxx_nsrsbh &window) { click(window.dw_bm, row, "nsrmc"); }; };
    const auto find_in_tree = [](const char *code) -> window_work { return [=](w_cyxx_nsrsbh &window) { pick(window.tv_bm, code); }; };
    const window_work confirm = [](w_cyxx_nsrsbh &window) { click(window.cb_exit); };
    const window_work close = [](w_cyxx_nsrsbh &window) { window.close_window(); };
    const window_work confirm_in_vain = [](w_cyxx_nsrsbh &window) {
        // With two rows ticked the choice is not clear, so the window stays open and takes
        // nothing; in() closes it afterwards.
        expect_message("请只选择一条记录！", "提示信息");
        click(window.cb_exit);
        EXPECT_TRUE(rt::find_window("w_cyxx_nsrsbh"));
    };
    const window_work press_down = [](w_cyxx_nsrsbh &) { press(rt::key_down); };
    const window_work doubleclick_third = [](w_cyxx_nsrsbh &window) { doubleclick(window.dw_bm, 3, "bm"); };
    const struct
    {
        // Rows 2, 3 and 4 are the codes 11, 111 and 12. A double click goes before a tick, and a
        // tick before the current row. Ticking row 3 twice cancels out and leaves row 2 as the
        // choice. Without a choice, after closing, or with "11" as the parameter, nothing is
        // picked.
        const char *given;
        std::vector<window_work> work;
        const char *picked;
    } cases[] = {
        {"12", {tick({2}), confirm}, "客户11"},
        {"12", {confirm}, ""},
        {"12", {tick({1, 2}), confirm_in_vain}, ""},
        {"12", {doubleclick_third}, "客户111"},
        {"12", {tick({1}), doubleclick_third}, "客户111"},
        {"12", {tick({1}), close}, ""},
        {"12", {click_row(2), confirm}, "客户11"},
        {"12", {click_row(2), tick({3, 3}), confirm}, "客户11"},
        {"12", {click_row(2), press_down, confirm}, "客户111"},
        {"12", {find_in_tree("12"), confirm}, "客户12"},
        {"12", {find_in_tree("12"), tick({2}), confirm}, "客户11"},
        {"11", {tick({2}), confirm}, ""},
        {"11", {doubleclick_third, confirm}, ""},
    };
    for (const auto &one : cases) {
        gstr_datastore.s_nsrmc.clear();
        // Set to 1 beforehand to show that a window in which nothing was changed sets it back to
        // 0.
        gstr_datastore.xgbz = 1;
        in_parties(one.given, [&](w_cyxx_nsrsbh &window) {
            for (const window_work &step : one.work) step(window);
        });
        EXPECT_EQ(gstr_datastore.s_nsrmc, one.picked);
        EXPECT_EQ(gstr_datastore.xzjg, *one.picked ? 1 : 0);
        EXPECT_EQ(gstr_datastore.xgbz, 0);
        // The rows are kept between two openings, so a tick left in them would count as a choice
        // the next time.
        EXPECT_EQ(column(gstr_datastore.ds_shr, "xzbz"), "0 0 0 0 0 0");
    }
}

TEST_F(catalog, an_entry_that_was_mended_while_picking_is_the_one_that_is_taken)
{
    in_parties("12", [](w_cyxx_nsrsbh &window) {
        // The tick names code 11. Its number is typed with a small x and is taken over as stored,
        // with a capital X.
        click(window.dw_bm, 2, "xzbz");
        save_through(window.cb_modify, {{"nsrsbh", "11010800000000x"}});
        click(window.cb_exit);
    });
    // Name and number follow each other without a gap: 客户11, then 11010800000000X.
    EXPECT_EQ(gstr_datastore.s_nsrmc + gstr_datastore.s_nsrsbh, "客户1111010800000000X");

    in_names("12", [](w_cyxx_xmlb &window) {
        // No row is ticked here; the entry just added is the current one, so confirming takes it.
        save_through(window.cb_add, {{"xmmc", "搬运费"}});
        click(window.cb_exit);
    });
    EXPECT_EQ(gstr_datastore.s_xmmc, "搬运费");
}

TEST_F(catalog, what_a_colleague_has_written_is_shown_when_the_list_opens_and_moves_nothing_after)
{
    // Loads the rows once, so the second opening has to notice that the table has changed since.
    in_parties("11", [](w_cyxx_nsrsbh &) {});
    colleague other;
    other.writes("UPDATE t09qtnsrsbh SET nsrmc = '新客户' WHERE bm = '11'");
    in_parties("11", [&](w_cyxx_nsrsbh &window) {
        EXPECT_EQ(window.dw_bm.text(2, "nsrmc"), "新客户");
        click(window.dw_bm, 2, "xzbz");
        // Written while the list is open. Saving another entry must not reload the rows under the
        // operator's hands, so there are still six.
        other.writes("DELETE FROM t09qtnsrsbh WHERE bm = '1'");
        save_through(window.cb_modify, {{"nsrsbh", "11010800000000x"}});
        EXPECT_EQ(window.dw_bm.row_count(), 6);
    });
    // The colleague's name is kept along with the new number, so the form did not write back an
    // old one.
    EXPECT_EQ(stored_party("11"), "新客户|KH|11010800000000X|2013-01-01|7");
}

TEST_F(catalog, ticked_entries_are_deleted_all_or_none)
{
    in_parties("11", [](w_cyxx_nsrsbh &window) {
        // The question counts the ticked rows and the message tells the outcome for all of them
        // together.
        const auto delete_ticked = [&](const char *told) {
            expect_question("共 3 项。是否删除所选记录？", rt::answer::yes);
            expect_message(told);
            click(window.cb_del);
        };
        // Rows 1, 2 and 5 are the codes 1, 11 and 2. Changing needs a single entry, so it is
        // refused; the deletion answered with no leaves the ticks in place.
        for (const long row : {1, 2, 5}) click(window.dw_bm, row, "xzbz");
        expect_message("请选择一条记录进行修改！");
        click(window.cb_modify);
        expect_question("是否删除所选记录？", rt::answer::no);
        click(window.cb_del);
        EXPECT_EQ(buttons(window), "取消 增加 删除 修改 退出");
        delete_ticked("数据删除成功！");
        // With 1 and 11 gone, 111 moves up to stand directly below the heading.
        EXPECT_EQ(tree_of(window.tv_bm), "客户编码(111 12) 临时编码(L20130101080000000)");
        EXPECT_EQ(buttons(window), "全选 增加 退出");
        EXPECT_TRUE(window.dw_bm.has_focus());

        // One of the three remaining rows can't be deleted now. The other two must stay as well,
        // and the ticks are cleared.
        run("CREATE TRIGGER keep BEFORE DELETE ON t09qtnsrsbh WHEN old.bm = '12' BEGIN SELECT raise(ABORT, 'kept'); END");
        click(window.cb_select);
        delete_ticked("数据删除失败！");
        EXPECT_EQ(column(window.dw_bm, "xzbz"), "0 0 0");
        EXPECT_EQ(stored("bm", "t09qtnsrsbh"), "111 12 3 4 L20130101080000000");

        run("DROP TRIGGER keep");
        click(window.cb_select);
        delete_ticked("数据删除成功！");
        // The headings disappear with their last entry.
        EXPECT_EQ(tree_of(window.tv_bm), "");
        EXPECT_EQ(buttons(window), "增加 退出");
    });
    // Tells the caller that the list was changed, although the window was only closed.
    EXPECT_EQ(gstr_datastore.xgbz, 1);
    EXPECT_EQ(stored("bm", "t09qtnsrsbh"), "3 4") << "of another issuer, and of another kind";
}

TEST_F(catalog, a_name_is_changed_and_deleted)
{
    in_names("11", [](w_cyxx_xmlb &window) {
        click(window.dw_show, 1, "xzbz");
        // A change of case alone passes: the entry is not taken for a duplicate of itself.
        save_through(window.cb_modify, {{"xmmc", "ABC"}});
        click(window.dw_show, 3, "xzbz");
        // The blanks around the name are dropped. The entry moves from row 3 to row 2, so 运费 is in
        // row 3 for the deletion below.
        save_through(window.cb_modify, {{"xmmc", " 搬运费 "}});
        EXPECT_EQ(column(window.dw_show, "xmmc"), "ABC 搬运费 运费");
        EXPECT_EQ(buttons(window), "全选 增加 退出");

        click(window.dw_show, 3, "xzbz");
        expect_question("运费。是否删除所选记录？", rt::answer::yes);
        expect_message("数据删除成功！");
        click(window.cb_del);
    });
    // Latin letters give no initials, so pyjm is empty for ABC.
    EXPECT_EQ(stored("xmmc || ':' || pyjm", "t09qtxmlb"), "ABC: 搬运费:BYF");
}

TEST_F(catalog, an_invoices_new_party_keeps_its_temporary_code_until_it_is_given_one_and_its_uses_for_good)
{
    run("DELETE FROM t09qtnsrsbh");
    ASSERT_TRUE(saved_list::parties(gs_xmlb_shr).load());
    // The first use creates the party with a temporary code made from its time, 09:01 on 2 May
    // 2013; the second use only raises its count to 2.
    for (const int minute : {1, 2}) invoice_pick_lists().record_use(invoice, QDateTime(QDate(2013, 5, 2), QTime(9, minute)));

    in_parties("11", [](w_cyxx_nsrsbh &window) {
        click(window.cb_select);
        expect_window<w_saved_form>("w_cyxx_nsrsbh_zjxg", [](w_saved_form &form) {
            for (int i = 0; i < 4; ++i) press(rt::key_tab);
            click(form.cb_back); // passing through the fields is no change
        });
        click(window.cb_modify);
        // The tick is still there, since the form before was left without a change. A save clears
        // it, which is why the row is selected again further down.
        save_through(window.cb_modify, {{"nsrmc", "收货公司"}});
        EXPECT_EQ(tree_of(window.tv_bm), "临时编码(L20130502090100000)");

        click(window.cb_select);
        // The new code moves the party from the temporary ones to the others. Its count and the
        // date of its use must survive that.
        save_through(window.cb_modify, {{"bm", "07"}});
        EXPECT_EQ(tree_of(window.tv_bm), "客户编码(07)");
        EXPECT_EQ(window.dw_bm.number(1, "sycs"), 2);
    });
    EXPECT_EQ(stored_party("07"), "收货公司|SHGS|110108000000002|2013-05-02|2");
}

TEST_F(catalog, without_the_disk_or_the_rows_the_windows_close_at_once)
{
    for (const char *class_name : {"w_cyxx_nsrsbh", "w_cyxx_xmlb_zjxg"}) {
        // Both windows need the date when they open. No window is expected here, so open_response
        // has to come back by itself.
        switchboard::answer("GetClock", {-1, {}, "040001"});
        expect_message("读取当前日期和时间");
        rt::open_response(class_name, "12");
    }
    run("ALTER TABLE t09qtnsrsbh RENAME TO away");
    for (const char *class_name : {"w_cyxx_nsrsbh", "w_cyxx_nsrsbh_zjxg"}) {
        // Set beforehand to show that a window which fails to open still clears them, so the
        // caller can't take an older choice for a new one.
        gstr_datastore.xzjg = gstr_datastore.xgbz = 1;
        expect_message("读取数据失败！");
        rt::open_response(class_name, "12");
        EXPECT_EQ(gstr_datastore.xzjg + gstr_datastore.xgbz, 0);
    }
    messages();
}

TEST_F(catalog, an_unusable_parameter_leaves_them_idle)
{
    // None, too short, a kind that parties don't have, an unknown second digit, and too long. The
    // title stays as designed, and the buttons open no form and tell nothing.
    for (const rt::parameter &given : {rt::parameter(), {"1"}, {"51"}, {"13"}, {"123"}}) {
        gstr_datastore.xzjg = 1;
        in<w_cyxx_nsrsbh>("w_cyxx_nsrsbh", given, [](w_cyxx_nsrsbh &window) {
            for (rt::control *one : {&window.cb_select, &window.cb_add, &window.cb_del, &window.cb_modify}) click(*one);
            EXPECT_EQ(window.title(), "客户编码");
        });
        EXPECT_EQ(gstr_datastore.xzjg, 0);
    }
    // The form for names ignores a kind it does not know in the same way.
    in<w_saved_form>("w_cyxx_xmlb_zjxg", "71", [](w_saved_form &form) {
        click(form.cb_save);
        EXPECT_EQ(form.title(), "项目信息");
    });
}

// --- The forms

TEST_F(catalog, a_new_party_gets_its_initials_while_it_is_typed_and_is_saved_once)
{
    in<w_saved_form>("w_cyxx_nsrsbh_zjxg", "11", [](w_saved_form &form) {
        const auto save = [&](rt::answer given) {
            expect_question("是否保存数据？", given);
            if (given == rt::answer::yes) expect_message("数据保存成功！");
            press("Alt+S");
        };
        EXPECT_FALSE(form.cb_save.is_enabled());
        // Only digits are kept and the full-width 2 becomes a plain one, so the code is 12, which
        // exists already; the message about it comes further down.
        type("x1２");
        press(rt::key_tab);
        type("北方");
        EXPECT_EQ(form.dw_show.text(1, "pyjm"), "BF");
        // Pasting drops the line break but keeps the quote mark, which also must not upset the
        // SQL. The initials go on to BFWL; the quote and the digit add nothing.
        paste("物流'1\r\n");
        retype(form, "nsrsbh", "12010800000000x");
        expect_message("编码为：12 重复！", "错误信息");
        press("Alt+S");
        // After a refusal the focus stands in the field that has to be corrected.
        EXPECT_EQ(form.dw_show.current_column(), "bm");

        // Codes are compared as text, so 012 is another code than 12.
        retype(form, "bm", "012");
        save(rt::answer::no);
        EXPECT_EQ(stored_party("012"), "");
        save(rt::answer::yes);
        EXPECT_EQ(stored_party("012"), "北方物流'1|BFWL|12010800000000X|2013-05-20|0");
        EXPECT_FALSE(form.cb_save.is_enabled());

        // The form stays open on the party it has saved. A second save therefore changes that row,
        // and nothing is left under 012.
        retype(form, "bm", "013");
        retype(form, "pyjm", "bf");
        save(rt::answer::yes);
        EXPECT_EQ(stored_party("012") + stored_party("013"), "北方物流'1|BF|12010800000000X|2013-05-20|0");
    });
    EXPECT_EQ(gstr_datastore.xgbz, 1);
}

TEST_F(catalog, an_edited_form_asks_before_it_closes_and_stays_while_it_cannot_be_saved)
{
    // The parameter is the kind, 2 for changing an entry, and the code after a blank; here it
    // names party 11.
    in<w_saved_form>("w_cyxx_nsrsbh_zjxg", "12 11 ", [](w_saved_form &form) {
        const auto leave_saving = [&](const char *told) {
            expect_question("是否保存数据？", rt::answer::yes);
            expect_message(told);
            // The window refuses to close while the save that was asked for fails. The three
            // attempts meet a duplicate name, a row that is gone, and a database file that is
            // gone.
            EXPECT_FALSE(form.close_window());
        };
        retype(form, "nsrmc", "客户12");
        leave_saving("纳税人名称为：客户12 重复！");
        retype(form, "nsrmc", "新名称");
        run("DELETE FROM t09qtnsrsbh WHERE bm = '11'"); // by someone else
        leave_saving("数据保存失败！");
        ASSERT_TRUE(rt::remove_file("database/vorn.db"));
        leave_saving("数据保存失败！数据库文件已被移走或替换，请退出程序后重新登录！");
        // For the closing by in(), which meets the edited form once more.
        expect_question("是否保存数据？", rt::answer::no);
    });
    // None of the failed saves reached the shared rows.
    EXPECT_EQ(gstr_datastore.ds_shr.text(2, "nsrmc"), "客户11");
}

TEST_F(catalog, the_first_rule_that_fails_is_told)
{
    const QString number = "110108000000002", wrong_number = "nsrsbh 纳税人识别号只能是１５－２０位数字或字母！";
    const struct
    {
        // Entries as typed, against the parties and names of the fixture. `told` is the column and
        // the message of the first fault, or empty if the entry passes.
        str_xmlb entry;
        // A Chinese character counts as two: 40 of them and a letter make 81, above 80, and nine
        // with three digits make 21, above 20. Code 1 with a number of 14 digits is told about the
        // number, so form is checked before duplicates. Code 4 and the name 别家的 pass, as they
        // belong to another kind and another issuer.
        QString told;
    } cases[] = {
        // clang-format off
        {{.bm = " "},                                                      "bm 编码内容不能为空！"},
        {{.bm = "9", .nsrmc = " "},                                        "nsrmc 纳税人名称内容不能为空！"},
        {{.bm = "9", .nsrmc = "　 　", .nsrsbh = number},                  "nsrmc 纳税人名称内容不能为空！"},
        {{.bm = "9", .nsrmc = QString(40, u'名') + "a"},                   "nsrmc 纳税人名称内容最长不超过 80 个字符与数字或 40 个汉字！"},
        {{.bm = "9", .pyjm = QString(13, u'名'), .nsrmc = "甲"},           "pyjm 拼音简码内容最长不超过２５个字符！"},
        {{.bm = "1", .nsrmc = "甲", .nsrsbh = QString(14, '1')},           wrong_number},
        {{.bm = "9", .nsrmc = "甲", .nsrsbh = QString(21, '1')},           wrong_number},
        {{.bm = "9", .nsrmc = "甲", .nsrsbh = number + "-１"},             wrong_number},
        {{.bm = " 1", .nsrmc = "客户2", .nsrsbh = number},                 "bm 编码为：1 重复！"},
        {{.bm = "9", .nsrmc = " 客户2", .nsrsbh = number},                 "nsrmc 纳税人名称为：客户2 重复！"},
        {{.bm = "9", .nsrmc = "客\u200B户", .nsrsbh = number},             "nsrmc 纳税人名称含有无法识别的字符：U+200B！"},
        {{.bm = "4", .nsrmc = "别家的\u00A0", .nsrsbh = "\uFEFF" + number + "abcde"}, ""},
        {{.bm = "01", .pyjm = QString(25, 'a'), .nsrmc = QString(40, u'名'), .nsrsbh = number}, ""},
        {{.xmmc = "  "},                                                   "xmmc 费用名称内容不能为空！"},
        {{.xmmc = "　"},                                                   "xmmc 费用名称内容不能为空！"},
        {{.xmmc = QString(9, u'费') + "123"},                              "xmmc 费用名称内容最长不超过 20 个字符与数字或 10 个汉字！"},
        {{.xmmc = " ABC"},                                                 "xmmc 费用名称为：ABC 重复！"},
        {{.xmmc = QString(10, u'费')},                                     ""},
        // clang-format on
    };
    for (const auto &[entry, told] : cases) {
        // Only the name entries fill xmmc. Those made of blanks count too, since isEmpty() is
        // false for them.
        const bool is_party = entry.xmmc.isEmpty();
        // Loaded for each case, because the duplicates are looked for in the list's rows.
        const saved_list &list = is_party ? saved_list::parties("1") : saved_list::names("1");
        ASSERT_TRUE(list.load());
        rt::store form(list.rows.layout());
        list.table.put(form, form.insert_row(), entry);
        const auto fault = (is_party ? check_party : check_name)(form, list, {});
        EXPECT_EQ(fault ? fault->column + " " + fault->message : "", told);
    }
}

} // namespace
