/*
 * Voids blank numbers one by one and in ranges, voids issued invoices, and reprints, while
 * checking that the database and the tax disk agree. The tests rest on one order of work: the
 * database must accept the record first, then the disk voids, then the commit follows, so a late
 * failure leaves a void on the disk alone. Failures are planted with triggers, prepared device
 * answers or a killed process before the step they are to hit. run() answers the questions, starts
 * the voiding and returns what was told, and the flag strings then show the state number by
 * number.
 */
#include "ftcommon/invoice/invoice_states.h"
#include "ftcommon/invoice/invoice_tables.h"
#include "ftcommon/issuing/invoice_on_disk.h"
#include "ftcommon/issuing/invoice_voiding.h"
#include "ftcommon/issuing/original_invoice.h"
#include "ftvoid/w_fpzf_fpbd.h"
#include "ftvoid/w_fpzf_plzfzz.h"
#include "ftvoid/w_fpzf_zfsj.h"
#include "ftvoid/w_fpzf_zfzz.h"
#include "ftvoid/w_result_list.h"
#include "tests/freight/correcting_client.h"
#include "tests/killed_process.h"

using namespace rt::testing;
using rt::answer;

namespace {

// Told when the disk has voided the invoice but the commit failed. The void cannot be undone
// there, so the operator is sent to recover the record.
const QString on_disk_alone = "税控盘已作废此张发票，但数据保存到数据库过程中失败！请用“恢复明细数据”恢复！";
const QString reported = "此张发票数据已经报送税务机关，现在不能作废此张发票！";

// Adds the dialogue of the voiding windows and a late database failure to the fixture it derives
// from.
class voiding : public correcting_client
{
protected:
    /// Answers both questions and gives the closing message, or the lines of the result list: "00100001 作废失败 reason".
    /// Then comes the other message, if any.
    QStringList run(const QString &list_window = {}, const QString &message = {})
    {
        QStringList lines;
        // Texts are given in part, so the same two lines serve the range window and the window for
        // issued invoices, whose questions are worded differently.
        expect_question("无法还原", answer::yes);
        expect_question("是否作废", answer::yes);
        if (!list_window.isEmpty())
            expect_window<w_result_list>(list_window, [&lines](w_result_list &list) {
                // Rows count from 1. A row without a reason would end in a blank, which trimmed()
                // removes.
                for (long row = 1; row <= list.dw_show.row_count(); ++row)
                    lines << (list.dw_show.text(row, "fphm") + " " + list.dw_show.text(row, "czjg") + " " + list.dw_show.text(row, "sbyy"))
                                 .trimmed();
                click(list.cb_back);
            });
        else
            expect_message("张发票作废成功！");
        if (!message.isEmpty()) expect_message(message);
        press("Alt+D");
        // The first two messages are the questions, so what remains is the closing message and the
        // other one, if any. When a result list was shown, its lines stand in place of the closing
        // message.
        return lines + messages().mid(2);
    }

    /// The commit fails after rows with such a number have been written.
    static void fail_commit_of(const QString &number)
    {
        // SQLite ignores this setting inside a transaction and keeps it per connection, so it
        // comes before the other changes.
        rt::sqlca.execute("PRAGMA foreign_keys = ON");
        change("CREATE TABLE parent (id INTEGER PRIMARY KEY)");
        // The trigger adds a child whose parent 1 does not exist. Because the key is deferred,
        // SQLite accepts the row and objects only at the commit, when the disk has already been
        // changed. Voiding a blank number inserts a row and voiding an issued one updates it, so
        // both events need a trigger.
        change("CREATE TABLE child (id REFERENCES parent DEFERRABLE INITIALLY DEFERRED)");
        for (const QString event : {"INSERT", "UPDATE"})
            change(QString("CREATE TRIGGER at_%1 AFTER %1 ON t09fpmx WHEN new.jdhm = '%2' BEGIN INSERT INTO child VALUES (1); END")
                       .arg(event, number));
    }

    template <class Window>
    static Window &with_all_ticked(const char *name)
    {
        auto &form = open<Window>(name);
        // The start date lies before the days on which the tests issue, so the query finds all
        // their invoices. The returned reference is good as long as the window is open.
        form.dw_query.set(1, "kprq_qs", QDate(2013, 1, 1));
        press("Alt+Q");
        press("Alt+A");
        return form;
    }
};

// --- Blank numbers

TEST_F(voiding, one_blank_number_after_the_other)
{
    auto &form = open<w_fpzf_zfzz>("w_fpzf_zfzz");
    EXPECT_EQ(usable(form), "cb_exit cb_zf dw_main");
    expect_question("是否作废此张发票？", answer::no);
    press("Alt+D");
    // The flags hold one character per number, in order: 1 for voided and 0 for valid. An empty
    // string means that no number has been used.
    EXPECT_EQ(flags(), "");

    go_to(QDate(2013, 5, 21));
    expect_question("是否作废此张发票？", answer::yes);
    expect_message("发票作废成功！", "提示信息");
    press("Alt+D");
    EXPECT_EQ(usable(form), "cb_exit cb_next dw_main");
    rt::store saved(invoice_table());
    invoice_on_disk held;
    ASSERT_EQ(saved.retrieve(code, "00100001"), 1);
    ASSERT_TRUE(held.read(code, "00100001", true, info));
    EXPECT_EQ(saved.datetime(1, "zfsj"), QDateTime(QDate(2013, 5, 21), QTime(9, 15)));
    // The record is read back from the disk and compared column by column, so a column added later
    // is covered without a change here. The invoice type is left out of the comparison.
    for (const rt::column_info &column : saved.columns())
        if (column.name != "fplx") {
            EXPECT_EQ(saved.cell(1, column.name), held.main.cell(1, column.name)) << qPrintable(column.name);
        }

    press("Alt+N");
    EXPECT_EQ(form.dw_main.text(1, "jdhm"), "00100002");
    // Uses up the number that the window is showing, as if another place had issued it. The window
    // has to notice this when voiding and then offers nothing but the exit.
    issue();
    expect_message("00100002 的发票已经开具，不能对此张发票再次作废！", "提示信息");
    press("Alt+D");
    EXPECT_EQ(usable(form), "cb_exit");
    EXPECT_EQ(flags(), "10");
}

TEST_F(voiding, a_blank_number_tells_what_failed_and_leaves_no_wrong_record)
{
    auto &form = open<w_fpzf_zfzz>("w_fpzf_zfzz");
    const auto try_it = [](const QString &message, const QString &title) {
        expect_question("是否作废此张发票？", answer::yes);
        expect_message(message, title);
        press("Alt+D");
    };
    // The insert fails before the disk is asked, so the number stays blank in both places.
    change("CREATE TRIGGER refuses BEFORE INSERT ON t09fpmx BEGIN SELECT RAISE(ABORT, 'no'); END");
    try_it("数据保存到数据库过程中失败！", "出错信息");
    change("DROP TRIGGER refuses");
    // Now the disk refuses after the record was accepted, and the record has to be rolled back:
    // the flags stay empty.
    switchboard::answer("BlankoutInvo", {-1, {}, "040001"});
    try_it("作废发票", "提示信息");
    EXPECT_TRUE(form.cb_exit.has_focus());
    EXPECT_EQ(flags(), "");

    fail_commit_of("00100001");
    try_it(on_disk_alone, "出错信息");
    // Nothing in the database, one void on the disk. The number is used up all the same, so the
    // window lets the operator go on to the next.
    EXPECT_EQ(flags_in_database() + "/" + flags_on_disk(), "/1");
    EXPECT_EQ(usable(form), "cb_exit cb_next dw_main");
}

TEST_F(voiding, a_blank_number_has_rules_for_its_record_and_its_state)
{
    // clang-format off
    const std::tuple<const char *, rt::value, QString> faults[] = {
        {"jdhm", "00100001 ", "机打号码为数字！"},      {"jqbh", "", "机器编号为数字！"},  {"cyrmc", " ", "承运人不能为空！"},
        {"cyrsbh", "", "承运人收识别号不能为空！"},     {"hjje", -1, "合计金额错误！"},    {"fpbz", "0", "发票标志错误！"},
        {"zgswjg_dm", "123456789012", "主管税务机关代码只能是１１位以内数字！"},
        {"zfsj", {}, "无法正确获取时间！"},             {"zfr", " ", "作废人不能为空！"},
    };
    // clang-format on
    for (const auto &[column, value, message] : faults) {
        // Starts from a correct record in each round, so the one changed column is the sole reason
        // for the message. The values sit just beyond a rule: a trailing blank is not a digit, and
        // the office code has 12 digits where 11 are allowed.
        start_void_record(main, code, "00100001", rt::now());
        main.set(1, column, value);
        EXPECT_EQ(told(check_void_record(main)), message + " @ locked");
    }
    for (const auto &[state, ending] : {std::pair("12", " 已开具发票，对应的发票明细数据已被删除，不能作废此张发票！"),
                                        {"03", " 的发票已经作废，不能作废此张发票！"},
                                        {"11", " 的发票不在本税控盘中，不能作废此张发票！"},
                                        {"05", " 有问题，不能作废此张发票！"}}) {
        // The device is made to report a state that is hard to bring about for real. The number
        // checked is "2", which has to stand right before the ending.
        switchboard::answer("GetInvoStatus", {0, state});
        EXPECT_TRUE(
            told(invoice_rules::check_number_and_deadline("1", "2", number_use::voiding)).endsWith("2" + QString(ending) + " @ locked"))
            << state;
    }
}

TEST_F(voiding, a_range_follows_the_disk)
{
    auto &form = open<w_fpzf_plzfzz>("w_fpzf_plzfzz");
    EXPECT_EQ(form.st_fpdm.text() + " " + form.st_fpqshm.text(), code + " 00100001");
    // 100004 has six digits instead of eight, and 00100000 lies one before the first free number.
    for (const auto &[last, message] :
         {std::pair("100004", "发票终止号码长度应该是 8 位数字！"), {"00100000", "发票终止号码应该大于等于发票起始号码！"}}) {
        form.em_fpzzhm.select_text();
        type(last);
        expect_message(message);
        press("Alt+D");
    }
    messages();
    // Takes 00100001 while the window still shows it as the start. The range is worked out anew
    // when voiding, so it runs from 00100002 to 00100004 and voids 3.
    issue();
    form.em_fpzzhm.set_text("00100004");
    EXPECT_EQ(run(), QStringList("3 张发票作废成功！"));
    EXPECT_EQ(issue(), "00100005");

    // The section now ends at 00100007. With 00100005 issued, the end 99999999 is cut down to that
    // number and two are voided, 00100006 and 00100007. Nothing is left then, so the window
    // closes.
    device::disk_file(disk).tables().execute("UPDATE section SET count = 7");
    form.em_fpzzhm.set_text("99999999");
    const QString none_left = "没有可以使用的发票，请购买发票！";
    EXPECT_EQ(run({}, none_left), QStringList({"2 张发票作废成功！", none_left}));
    EXPECT_FALSE(rt::find_window("w_fpzf_plzfzz"));
    EXPECT_EQ(flags(), "0111011");
}

TEST_F(voiding, a_range_is_the_one_that_the_question_names)
{
    auto &form = open<w_fpzf_plzfzz>("w_fpzf_plzfzz");
    const auto ask = [](const QString &range, answer given) {
        expect_question("无法还原", answer::yes);
        expect_question(range + "。是否作废该段发票？", given);
    };
    type("00100002");
    // A no to the first question ends the matter, and the second question must not appear.
    expect_question("无法还原", answer::no);
    click(form.cb_zf);
    type("00100009");
    ask("00100001 至 00100009，共 9 张", answer::no);
    click(form.cb_zf);
    type("00100001");
    ask("00100001 至 00100001，共 1 张", answer::yes);
    expect_message("1 张发票作废成功！");
    click(form.cb_zf);
    // The start has moved on while the end field still holds 00100001, so the next click is
    // refused until a new end is typed.
    EXPECT_EQ(form.st_fpqshm.text(), "00100002");
    expect_message("发票终止号码应该大于等于发票起始号码！");
    click(form.cb_zf);

    // Seven numbers in the section end at 00100007, so the question has to name that number and a
    // count of 6, not the 00100099 that was typed.
    device::disk_file(disk).tables().execute("UPDATE section SET count = 7");
    type("00100099");
    ask("00100002 至 00100007，共 6 张", answer::no);
    click(form.cb_zf);
    EXPECT_EQ(flags(), "1");

    QString asked_about;
    // Keeps the device's answer from the time when the section had 7 numbers. It is replayed for
    // the next two queries after the section has grown to 9, so the question still names 00100007.
    // The voiding must stop there although 00100008 is free by now.
    ASSERT_TRUE(nvo_skpcmd().of_skp_queryinvosection(true, asked_about, false, true, info));
    device::disk_file(disk).tables().execute("UPDATE section SET count = 9");
    switchboard::answer("QueryInvoSection", {0, asked_about.toLatin1()}, 2); // as if the others were loaded behind the question
    ask("00100002 至 00100007，共 6 张", answer::yes);
    expect_message("6 张发票作废成功！");
    click(form.cb_zf);
    ASSERT_EQ(flags(), "1111111"); // with none left, the window would be gone
    EXPECT_EQ(form.st_fpqshm.text(), "00100008");
}

TEST_F(voiding, a_range_ends_at_the_number_typed_last)
{
    auto &form = open<w_fpzf_plzfzz>("w_fpzf_plzfzz");
    type("00100009");
    press(rt::key_tab);
    // Typing after a click has to replace the old number, also when the field already had the
    // focus. If the digits were added or ignored instead, the count would not be 2.
    for (const char *last : {"00100003", "00100002"}) { // the second click finds the focus there
        click(form.em_fpzzhm);
        type(last);
    }
    EXPECT_EQ(run(), QStringList("2 张发票作废成功！"));
}

TEST_F(voiding, a_range_that_others_have_used_up_voids_nothing)
{
    auto &form = open<w_fpzf_plzfzz>("w_fpzf_plzfzz");
    // Numbers 1 to 3 are gone, so the range would start at 00100004, behind its own end at
    // 00100002. The window shows the new start and voids nothing.
    for (int i = 0; i < 3; ++i) issue();
    form.em_fpzzhm.set_text("00100002");
    expect_message("发票终止号码应该大于等于发票起始号码！");
    press("Alt+D");
    EXPECT_EQ(form.st_fpqshm.text(), "00100004");
    EXPECT_EQ(flags(), "000");
}

TEST_F(voiding, a_range_ends_at_the_first_failure)
{
    auto &form = open<w_fpzf_plzfzz>("w_fpzf_plzfzz");
    type("00100009");
    QString first;
    ASSERT_TRUE(nvo_skpcmd().of_skp_queryinvosection(true, first, false, true, info));
    // The true answer is replayed for three queries, enough to void the first number, and the
    // query after those fails. The list then ends with the second number and does not try the rest
    // up to 00100009.
    switchboard::answer("QueryInvoSection", {0, first.toLatin1()}, 3); // the last time for the first number
    switchboard::answer("QueryInvoSection", {-1, {}, "040001"});
    QStringList lines = run("w_fpzf_plzfzz_czjg");
    EXPECT_EQ(lines.value(0), "00100001 作废成功");
    EXPECT_TRUE(lines.size() == 2 && lines[1].startsWith("00100002 作废失败 查询发票段信息")) << qPrintable(lines.join('\n'));

    // The commit for the third number fails, which also ends the range: 00100002 is voided in both
    // places, 00100003 on the disk alone, and 00100004 becomes the new start.
    fail_commit_of("00100003");
    EXPECT_EQ(run("w_fpzf_plzfzz_czjg"), QStringList({"00100002 作废成功", "00100003 作废成功 " + on_disk_alone}));
    EXPECT_EQ(flags_in_database() + "/" + flags_on_disk(), "11/111");
    EXPECT_EQ(form.st_fpqshm.text(), "00100004");
}

// --- Issued invoices

TEST_F(voiding, of_two_ticked_invoices_the_reported_one_is_refused)
{
    issue();
    go_to(QDate(2013, 5, 22));
    issue();
    issue();
    // The first invoice, issued before the 22nd, falls into the declared period and can no longer
    // be voided, while the two issued on the 22nd can.
    office.set(disk, {{"declared_to", "20130520"}});
    gs_yhmc = "赵六";

    auto &form = open<w_fpzf_zfsj>("w_fpzf_zfsj");
    EXPECT_EQ(usable(form), "cb_exit cb_query dw_query dw_show");
    press("Alt+Q");
    EXPECT_EQ(form.st_result.text(), "3");
    EXPECT_FALSE(form.cb_zf.is_enabled());
    for (const long row : {1, 3}) click(form.dw_show, row, "xzbz");
    EXPECT_EQ(run("w_fpzf_zfsj_czjg"), QStringList({"00100001 作废失败 " + reported, "00100003 作废成功"}));
    EXPECT_EQ(flags(), "001");
    QString marks;
    // Joins the day, the moment and the person of the voiding into one text. The day is kept at
    // midnight, and the name is that of the user now logged in.
    rt::sqlca.select("SELECT zfrq || zfsj || zfr FROM t09fpmx WHERE fpbz = '1'").into(marks);
    EXPECT_EQ(marks, "2013-05-22 00:00:00.0000002013-05-22 09:15:00.000000赵六");

    press("Alt+Q");
    EXPECT_EQ(form.st_result.text() + form.cb_select.text(), "2全选[&A]") << "voided ones are not listed";
    click(form.dw_show, 2, "xzbz");
    EXPECT_EQ(run(), QStringList("1 张发票作废成功！"));
    // The list has not been queried again, so the row is still ticked. The state has to come from
    // the disk and not from the stale row.
    EXPECT_EQ(run("w_fpzf_zfsj_czjg"), QStringList("00100002 作废失败 此张发票已经作废，不能对此张发票再次作废！"));

    change("ALTER TABLE t09fpmx RENAME TO lost");
    expect_message("查询数据失败！", "提示信息");
    // After a failed query the old rows must not remain, or they could be ticked and voided.
    press("Alt+Q");
    EXPECT_EQ(form.st_result.text() + " " + usable(form), "0 cb_exit cb_query dw_query dw_show");
}

TEST_F(voiding, an_issued_invoice_has_rules_for_its_state_and_its_day)
{
    const QString number = issue();
    const auto reason = [&] { return void_issued(code, number).reason; };
    for (const auto &[state, expected] : {std::pair("10", "此张发票未开具，不能作废此张发票！"),
                                          {"11", "此张发票不在本税控盘中，不能作废此张发票！"},
                                          {"12", "此张发票明细数据已被删除，不能作废此张发票！"},
                                          {"05", "此张发票号码有问题，不能作废此张发票！"}}) {
        switchboard::answer("GetInvoStatus", {0, state});
        EXPECT_EQ(reason(), expected);
    }
    // Whether an invoice may still be voided depends on its issuing day, so a day that cannot be
    // read is a refusal. Next, an invoice older than the current period counts as reported.
    switchboard::answer("ReadInvoDetailLength", {-1, {}, "040001"});
    EXPECT_EQ(reason(), "无法获取发票开具日期！");
    office.set(disk, {{"period_from", "20130521"}});
    EXPECT_EQ(reason(), reported);
    office.set(disk, {{"period_from", "20130520"}, {"declared_to", "20130519"}, {"deadline", "20130531"}});
    // June 1st is past the deadline too, but the rule about the month is told first. May 2014
    // shows that the year is compared as well as the month. The deadline day itself, the 31st, is
    // already too late, and the 30th goes through.
    for (const auto &[day, expected] : {std::pair(QDate(2013, 6, 1), "非当月开具的发票不能作废！"),
                                        {QDate(2014, 5, 20), "非当月开具的发票不能作废！"},
                                        {QDate(2013, 5, 31), "当前日期已经超过开票终止日期，请到税务机关修改监控管理数据！"},
                                        {QDate(2013, 5, 30), ""}}) {
        EXPECT_EQ(flags(), "0");
        go_to(day);
        EXPECT_EQ(reason(), expected);
    }
    EXPECT_EQ(flags(), "1");
}

TEST_F(voiding, marks_the_row_of_that_code_alone_and_tells_when_it_is_gone)
{
    const QString first = issue(), second = issue();
    // The same number under another code must stay untouched, so the update has to look at both.
    change("INSERT INTO t09fpmx (jddm, jdhm, fpbz) VALUES ('1100999999', '" + first + "', '0')");
    EXPECT_EQ(void_issued(code, first).result, void_outcome::voided);
    EXPECT_TRUE(is_marked_voided(code, first));
    EXPECT_FALSE(is_marked_voided("1100999999", first));

    // The disk still voids the invoice, but the update finds no row to mark. That has to be
    // reported like a failed commit and not as a success.
    change("DELETE FROM t09fpmx WHERE jdhm = '" + second + "'");
    const void_outcome outcome = void_issued(code, second);
    EXPECT_EQ(outcome.result, void_outcome::voided_on_disk_alone);
    EXPECT_EQ(outcome.reason, on_disk_alone);
}

TEST_F(voiding, of_issued_invoices_ends_when_the_database_has_missed_one)
{
    for (int i = 0; i < 3; ++i) issue();
    fail_commit_of("00100002");
    with_all_ticked<w_fpzf_zfsj>("w_fpzf_zfsj");
    EXPECT_EQ(run("w_fpzf_zfsj_czjg"),
              QStringList({"00100001 作废成功", "00100002 作废成功 " + on_disk_alone, "00100003 作废失败 数据保存到数据库过程中失败！"}));
    EXPECT_EQ(flags_in_database() + "/" + flags_on_disk(), "100/110");
}

TEST_F(voiding, of_issued_invoices_begins_only_when_the_database_takes_it)
{
    const QString number = issue();
    // Another connection holds the database in an open transaction, and the short wait of 50 ms
    // keeps the test quick. In both cases, with the database held and with its file gone, the disk
    // must not be asked to void anything.
    rt::transaction colleague;
    ASSERT_TRUE(colleague.connect({.file = "database/vorn.db"}) && colleague.begin());
    ASSERT_TRUE(rt::sqlca.connect({.file = "database/vorn.db", .busy_ms = 50}));
    EXPECT_EQ(void_issued(code, number).result, void_outcome::not_saved);
    ASSERT_TRUE(colleague.rollback() && rt::remove_file("database/vorn.db"));
    EXPECT_TRUE(void_issued(code, number).reason.endsWith("请退出程序后重新登录！"));
    EXPECT_EQ(flags_on_disk(), "0");
}

TEST_F(voiding, windows_close_after_the_deadline_but_that_for_reprints)
{
    go_to(QDate(2013, 8, 1));
    // The voiding windows close themselves once the message is answered. Reprinting changes no
    // invoice, so its window stays open after the deadline.
    for (const char *name : {"w_fpzf_zfsj", "w_fpzf_plzfzz"}) {
        expect_message("当前日期已经超过开票终止日期");
        rt::open_sheet(name);
        settle();
        EXPECT_FALSE(rt::find_window(name)) << name;
    }
    open<w_fpzf_fpbd>("w_fpzf_fpbd");
    EXPECT_TRUE(rt::find_window("w_fpzf_fpbd"));
}

TEST_F(voiding, killed_at_any_step_calls_nothing_voided_that_the_disk_holds_as_valid)
{
    const auto reopen = [this] {
        ASSERT_TRUE(rt::sqlca.connect({.file = "database/vorn.db"}));
        log_in();
    };
    const auto is_killed = [&](int writes, const std::function<void_outcome()> &act) {
        // The disk and the database are closed first and opened again inside the callback, so the
        // process to be killed works with connections of its own. Afterwards the test opens both
        // again to see what was left behind.
        nvo_skpcmd().of_public_closedisk(tax_control_disk);
        rt::sqlca.disconnect();
        const bool was_killed = is_killed_after_writes(writes, [&] {
            reopen();
            return act().result == void_outcome::voided;
        });
        reopen();
        return was_killed;
    };
    constexpr int stride = 6; // a void takes some 40 writes; --gtest_shuffle --gtest_repeat=6 tries each
    for (const bool is_blank : {true, false}) {
        SCOPED_TRACE(is_blank ? "blank" : "issued");
        QString number;
        int writes = first_of_every(stride);
        // Each round lets 6 more writes through, until a void finishes without being killed.
        for (bool was_killed = true; was_killed; writes += stride) {
            // A number that the disk still holds as unvoided is tried again, as an operator would
            // do after a crash. A new one is taken once the last was voided.
            if (number.isEmpty()) {
                enter_next();
                number = is_blank ? QString(main.text(1, "jdhm")) : issue();
            }
            start_void_record(main, code, number, rt::now());
            was_killed = is_killed(writes, [&] { return is_blank ? void_blank(main) : void_issued(code, number); });

            QString flag, status;
            rt::sqlca.select("SELECT fpbz FROM t09fpmx WHERE jdhm = ?", number).into(flag);
            ASSERT_TRUE(nvo_skpcmd().of_skp_getinvostatus(true, code, number, status, true, info));
            // The rule to keep: a 1 in the database requires a void on the disk. The reverse may
            // be missing after a kill, since the record can be recovered from the disk.
            EXPECT_TRUE(flag != "1" || is_voided(status)) << "after " << writes << " writes";
            EXPECT_TRUE(flag == "1" || was_killed) << "a void after a killed one goes through";
            if (is_voided(status)) number.clear();
        }
        // Two rounds add 12 to the starting value, so this holds as soon as the first round was
        // killed.
        EXPECT_GE(writes, 2 * stride) << "it was never killed";
    }
}

// --- Reprints

TEST_F(voiding, reprints_come_from_the_disk_and_count_what_fails)
{
    const QString unreadable = issue(), original = issue({"仓储费"});
    go_to(QDate(2013, 6, 3));
    // The third invoice reverses the second. It has to pass the checks for negative amounts before
    // it is issued.
    ASSERT_TRUE(start_reversal(invoice, code, original, true, info));
    ASSERT_FALSE((invoice_rules {.sign = -1, .ib_check_data = false}.check(invoice)));
    ASSERT_EQ(invoice_issue().issue(invoice).result, issue_outcome::issued);
    // The buyer's number is now wrong in the database, so finding the true number on the printed
    // pages proves that they were filled from the disk.
    change("UPDATE t09fpmx SET shrsbh = 'CHANGED'");

    auto &form = with_all_ticked<w_fpzf_fpbd>("w_fpzf_fpbd");
    const auto print = [&](const QStringList &boxes) {
        expect_question("是否打印所选的", answer::yes);
        for (const QString &text : boxes) expect_message(text, "提示信息");
        click(form.cb_print);
    };
    print({"本机没有安装打印机"});
    plug_printer();
    // Reading the first invoice fails once. It is counted as failed without a request for paper,
    // and the other two are still printed.
    switchboard::answer("ReadInvoDetailLength", {-1, {}, "040001"});
    print({"00100002 的发票放入打印机中！", "00100003 的发票放入打印机中！", "2 张发票打印成功，1 张发票打印失败！"});
    const QStringList printed = pages();
    EXPECT_EQ(printed.size(), 2);
    EXPECT_EQ(printed.filter("110108000000002").size(), 2);
    // The reversal has to show its negative amount and the number of the invoice it reverses on
    // the same page.
    EXPECT_EQ(printed.filter("-90.09").filter(original).size(), 1);

    // Unticks the second and third rows, leaving the invoice that failed before; it can be read
    // now and prints.
    for (const long row : {2, 3}) click(form.dw_show, row, "xzbz");
    print({unreadable, "1 张发票打印全部成功！"});
    // Pages cannot be written below this path, so the failure comes from printing and not from
    // reading, and the request for paper still appears.
    qputenv("PRINT_TO", "/dev/null/none");
    print({unreadable, "1 张发票打印全部失败！"});
}

} // namespace
