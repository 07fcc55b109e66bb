/*
 * Checks how a negative invoice reverses an earlier one. The fixture issues the original in May
 * and moves to June, since an original of the running month is refused. Some tests drive the form
 * with keys, by look-up or by hand, and compare the form, the database and the disk; others put an
 * invoice straight to the rules through by_hand and compare the refusal and the field it points
 * to. Expected boxes are announced before the key that brings them up.
 */
#include "ftcommon/issuing/invoice_on_disk.h"
#include "ftcommon/issuing/invoice_voiding.h"
#include "ftcommon/issuing/original_invoice.h"
#include "ftsingle/w_dzkj_fskj.h"
#include "ftsingle/w_dzkj_kjcs.h"
#include "runtime/windows/keys.h"
#include "tests/freight/correcting_client.h"
#include "tests/outside/signed_report.h"

using namespace rt::testing;

namespace {

/// On 3 June, with an original of 20 May over 180.18 yuan before tax.
class negative_invoice : public correcting_client
{
protected:
    negative_invoice() { go_to(QDate(2013, 6, 3)); }

    QString named(const QString &number) const { return "发票代码为：" + code + "  发票号码为：" + number; }

    /// What the rules say to a negative invoice entered by hand, over that much before tax.
    QString by_hand(const QString &original_number, const QString &net = "100", const invoice_rules &by = {.sign = -1})
    {
        // enter_next fills in a positive invoice with the disk's next number, and the lines after
        // it turn that into a negative one. With sfhs at 0 the amount counts as before tax, so a
        // net of 100 makes 111 with tax at 11 percent. The result is empty where the rules accept
        // the invoice.
        enter_next();
        main.set(1, "fpbz", "2");
        main.set(1, "tpdm", code);
        main.set(1, "tphm", original_number);
        fee_items.set(1, "sjje", amount(net));
        fee_items.set(1, "sfhs", "0");
        return told(by.check(invoice));
    }
    QString issue_by_hand(const QString &original_number, const QString &net = "100")
    {
        EXPECT_EQ(by_hand(original_number, net), "");
        EXPECT_EQ(invoice_issue().issue(invoice).result, issue_outcome::issued);
        return main.text(1, "jdhm");
    }

    void look_up(w_dzkj_fskj &form, const QString &number)
    {
        form.ddlb_fpdm.set_focus();
        type(code);
        press(rt::key_enter);
        type(number);
        press("Alt+Q");
    }
    static void make()
    {
        expect_question("是否开具发票？", rt::answer::yes);
        expect_message("发票开具成功！");
        press("Alt+M");
    }

    // Members are built before the constructor's body moves the clock, so this is issued on 20
    // May. Two fees of 100 with tax at 11 percent give 200 / 1.11 = 180.18 before tax and 19.82 of
    // tax.
    const QString original = issue({"运费", "装卸费"});
};

// What usable names in two states: a form for entry by hand, and one filled by look-up, whose
// grids and row buttons are locked so that the figures of the original cannot be altered.
const QString editing = "cb_add cb_del cb_exit cb_make cb_query dw_main dw_qtxm1", read_back = "cb_exit cb_make cb_query";

TEST_F(negative_invoice, is_looked_up_issued_and_printed_once_for_its_original)
{
    // Another operator than the original's, so that the stored row tells the new kpr from the skr
    // that stays.
    gs_yhmc = "赵六";
    auto &form = open<w_dzkj_fskj>("w_dzkj_fskj");
    EXPECT_EQ(usable(form), editing);
    EXPECT_TRUE(form.ddlb_fpdm.has_focus());
    look_up(form, original);
    EXPECT_EQ(usable(form), read_back);
    EXPECT_TRUE(form.cb_make.has_focus());
    EXPECT_EQ(form.ddlb_fpdm.text() + form.ddlb_fphm.text(), "");
    make();

    QString row;
    rt::sqlca
        .select("SELECT printf('%s %s %s %d %d %d %s %s %s', tpdm, tphm, substr(kprq, 1, 10), hjje, se, jshj, kpr, skr, shrmc) "
                "FROM t09fpmx WHERE jdhm = '00100002'")
        .into(row);
    // The database holds amounts in ten-thousandths, so -180.18 is -1801800. The totals turn
    // negative, while the fee rows checked next stay positive.
    EXPECT_EQ(row, code + " 00100001 2013-06-03 -1801800 -198200 -2000000 赵六 王五 收货人");
    rt::sqlca.select("SELECT group_concat(xh || xmmc || sjje, ' ') FROM t09fpmxqtxm1 WHERE jdhm = '00100002'").into(row);
    EXPECT_EQ(row, "1运费1000000 2装卸费1000000");

    plug_printer();
    expect_question("是否打印发票？", rt::answer::yes);
    expect_message("发票号码为：00100002 的发票放入打印机中！");
    expect_message("发票打印成功！");
    press("Alt+P");
    const QString page = pages().join("");
    EXPECT_TRUE(page.contains(original) && page.contains("-180.18")) << qPrintable(page);

    look_up(form, original);
    EXPECT_EQ(form.dw_main.object("t_skm").text(), "");
    EXPECT_EQ(usable(form), read_back);
    expect_message(named(original) + " 的发票已经开具过负数发票，不能再次开具负数发票！", "提示信息");
    press("Alt+M");
    // Voiding the negative frees the original again. The refused form still holds what was looked
    // up, so make works without another look-up.
    EXPECT_EQ(void_issued(code, "00100002").result, void_outcome::voided);
    make();
    EXPECT_EQ(flags(), "012");
}

TEST_F(negative_invoice, is_looked_up_by_the_number_typed_over_the_one_proposed)
{
    issue();
    auto &form = open<w_dzkj_fskj>("w_dzkj_fskj");
    click(form.ddlb_fpdm);
    type(code);
    click(form.ddlb_fphm);
    EXPECT_EQ(form.ddlb_fphm.text(), original) << "the section's first number";
    for (const char *number : {"00100003", "00100002"}) {
        // Typing has to replace the whole text: if the click on a focused field left nothing
        // selected, the second number would mix with the first.
        type(number);
        EXPECT_EQ(form.ddlb_fphm.text(), number);
        click(form.ddlb_fphm); // which has the focus already
    }
    press("Alt+Q");
    EXPECT_EQ(form.dw_main.text(1, "tphm"), "00100002");
}

TEST_F(negative_invoice, keeps_the_totals_of_an_original_that_would_be_computed_otherwise)
{
    go_to(QDate(2013, 5, 21));
    enter_next({"运费", "装卸费"});
    ASSERT_FALSE(rules.check(invoice));
    // The second fee becomes one before tax only after the check, so the total is 100 + 111 = 211,
    // where two fees with tax would make 200. The negative has to take over 211 as it stands.
    fee_items.set(2, "sfhs", "0");
    rules.calculate_totals(invoice);
    ASSERT_EQ(invoice_issue().issue(invoice).result, issue_outcome::issued);
    go_to(QDate(2013, 6, 3));

    auto &form = open<w_dzkj_fskj>("w_dzkj_fskj");
    form.ddlb_fpdm.set_text(code);
    form.ddlb_fphm.set_text("00100002");
    // The address is left half typed when the look-up runs, and must not end up over the one read
    // from the original.
    form.dw_main.set_focus_at(1, "dz");
    type("半途");
    press("Alt+Q");
    make();
    EXPECT_EQ(form.dw_main.text(1, "jshj") + " " + form.dw_main.text(1, "dz"), "-211 北京－上海");
}

TEST_F(negative_invoice, keeps_the_rate_of_an_original_that_the_office_has_withdrawn)
{
    auto &form = open<w_dzkj_fskj>("w_dzkj_fskj");
    look_up(form, original);
    office.set(disk, {{"rates", "9,6"}});
    make();
    invoice_on_disk held;
    ASSERT_TRUE(held.read(code, "00100002", true, info));
    for (const rt::store *rows : std::initializer_list<const rt::store *> {&form.dw_main, &held.main})
        EXPECT_EQ(rows->text(1, "slv") + " " + rows->text(1, "se") + " " + rows->text(1, "jshj"), "11 -19.82 -200");
    QString stored;
    rt::sqlca.select("SELECT slv || ' ' || se || ' ' || jshj FROM t09fpmx WHERE jdhm = '00100002'").into(stored);
    EXPECT_EQ(stored, "110000 -198200 -2000000");

    press(rt::key_enter);
    EXPECT_EQ(form.dw_main.text(1, "slv"), "9") << "by hand only the rates of now";
    // enter writes 11 as the rate, which is no longer among 9 and 6, so the rules refuse by hand
    // what the look-up could carry over.
    EXPECT_EQ(by_hand(original), "税率错误！ @ main 1 slv");
}

TEST_F(negative_invoice, look_up_tells_what_cannot_be_reversed_and_starts_a_blank_form)
{
    // Initialised from left to right: 00100002 is the negative, 00100003 the one that is voided.
    const QString negative = issue_by_hand(original), voided = issue();
    void_issued(code, voided);
    auto &form = open<w_dzkj_fskj>("w_dzkj_fskj");

    expect_message("发票代码为 10 位数字！", "出错信息");
    press("Alt+Q");
    pick(form.ddlb_fpdm, code);
    EXPECT_EQ(form.ddlb_fphm.text(), "00100001") << "the section's first number";
    form.ddlb_fphm.set_text("0010000x");
    expect_message("发票号码为 8 位数字！", "出错信息");
    press("Alt+Q");
    EXPECT_TRUE(form.ddlb_fphm.has_focus());

    for (const auto &[number, fault] : {std::pair(negative, " 的发票已经是负数发票！"),
                                        {voided, " 的发票已经作废！"},
                                        {"00100050", " 的发票未开具！"},
                                        {"99999999", " 的发票不在本税控盘中！"}}) {
        // Fills the form first, so that the checks below show a failed look-up emptying it: of the
        // three columns just fpbz keeps a value, 2.
        look_up(form, original);
        expect_message(named(number) + fault, "提示信息");
        look_up(form, number);
        EXPECT_EQ(usable(form), editing);
        EXPECT_EQ(form.dw_main.text(1, "tphm") + form.dw_main.text(1, "shrmc") + form.dw_main.text(1, "fpbz"), "2");
    }
}

TEST_F(negative_invoice, is_entered_by_hand_when_the_disk_has_lost_the_original)
{
    // Once the office has the report for May, the purge takes the month's details off the disk,
    // and a look-up can do no more than leave the form open for entry by hand.
    office.receive(signed_report(disk, "20130501", "20130531"));
    office.purge(disk, "20130531");
    auto &form = open<w_dzkj_fskj>("w_dzkj_fskj");
    expect_message("读发票明细数据");
    look_up(form, original);
    EXPECT_EQ(usable(form), editing);

    for (const char *column : {"spfmc", "spfsbh", "shrmc", "shrsbh", "fhrmc", "fhrsbh"}) form.dw_main.set(1, column, main.cell(1, column));
    form.dw_qtxm1.set_focus_at(1, "xmmc");
    type("运费");
    press(rt::key_tab);
    type("-111"); // as some put it
    // The typed sign is dropped: -111 counts as 111 with tax, so the net is 111 / 1.11 = 100,
    // which the form shows as negative.
    EXPECT_EQ(form.dw_main.text(1, "hjje"), "-100");
    press(rt::key_tab);
    EXPECT_EQ(form.dw_qtxm1.text(1, "sjje"), "111");
    expect_message("原始发票代码长度为 10 位数字！", "错误信息");
    press("Alt+M");
    // The refusal has put the focus on the column at fault, so the typing goes there.
    type(code);
    expect_message("原始发票号码长度为 8 位数字！", "错误信息");
    press("Alt+M");
    type(original);
    make();
    EXPECT_EQ(flags(), "02");
}

TEST_F(negative_invoice, form_without_tax_rates_is_locked_with_its_look_up)
{
    switchboard::answer("ReadManageData", {-1, {}, "040001"});
    expect_message("读取管理信息");
    auto &form = open<w_dzkj_fskj>("w_dzkj_fskj");
    EXPECT_EQ(usable(form), "cb_exit");
    EXPECT_FALSE(form.ddlb_fpdm.is_enabled() || form.ddlb_fphm.is_enabled());
}

TEST_F(negative_invoice, needs_an_original_in_the_right_state)
{
    const QString negative = issue_by_hand(original), voided = issue(), refused = "，不能对此张发票开具负数发票！ @ main 1 tpdm";
    void_issued(code, voided);
    EXPECT_EQ(by_hand(negative), named(negative) + " 的发票已经是负数发票" + refused);
    EXPECT_EQ(by_hand(voided), named(voided) + " 的发票已经作废" + refused);
    EXPECT_EQ(by_hand("00100050"), named("00100050") + " 的发票未开具" + refused);
    switchboard::answer("GetInvoStatus", {0, "05"});
    EXPECT_EQ(by_hand(original), "发票的发票代码：" + code + "  发票号码：" + original + " 有问题" + refused);

    QString asked;
    const auto answering = [&asked](bool yes) {
        return invoice_rules {.sign = -1, .confirms = [&asked, yes](const QString &question) { return asked = question, yes; }};
    };
    // A no ends the matter without a further message, so told yields the place alone.
    EXPECT_EQ(by_hand("99999999", "100", answering(false)), " @ main 1 tpdm");
    EXPECT_EQ(by_hand("99999999", "100", answering(true)), "");
    EXPECT_EQ(asked, named("99999999") + " 的发票不在本税控盘中，是否对此张发票开具负数发票？");
    // With this setting the question is no longer put, so even a caller that would say yes is
    // refused.
    office.set(disk, {{"flags", "2"}});
    EXPECT_EQ(by_hand("99999999", "100", answering(true)), named("99999999") + " 的发票不在本税控盘中" + refused);
}

TEST_F(negative_invoice, keeps_to_the_original_amount_and_the_negative_limit)
{
    office.set(disk, {{"single_limit", "1"}, {"positive_limit", "1"}});
    EXPECT_EQ(by_hand(original, "180.18"), "") << "the limits of positive invoices do not count";
    EXPECT_EQ(by_hand(original, "1800.19"), "发票金额合计(￥1,800.19元)不能大于原始发票金额合计(￥180.18元)！ @ fees 1 xmmc");

    // Limits are in hundredths: 15000 is 150.00. The positive limits go up so that issue can make
    // a second original in May. With 100 already reversed, 50 more reaches 150.00 exactly and
    // passes, while 50.01 does not.
    office.set(disk, {{"single_limit", "100000"}, {"positive_limit", "100000"}, {"negative_limit", "15000"}});
    go_to(QDate(2013, 5, 31));
    const QString second = issue();
    go_to(QDate(2013, 6, 3));
    issue_by_hand(original, "100");
    EXPECT_EQ(by_hand(second, "50"), "");
    EXPECT_EQ(by_hand(second, "50.01"), "当前开具的发票累计金额 150.01 大于负数发票累计金额限额 150.00 ！ @ fees 1 sjje");
}

TEST_F(negative_invoice, keeps_to_the_days)
{
    // From 20 May to 3 June are 14 days, so a limit of 14 still admits the original and 13 does
    // not; 0 sets no limit.
    for (const auto &[days, expected] :
         {std::pair("14", ""), {"0", ""}, {"13", "此张发票已经超过开负数发票限定天数，不能对此张发票开具负数发票！ @ locked"}}) {
        office.set(disk, {{"red_days", days}});
        EXPECT_EQ(by_hand(original), expected) << days;
    }
    const QString of_this_month = issue();
    EXPECT_EQ(by_hand(of_this_month, "1"), "当月开具的正数发票不能开具负数发票！ @ locked");
    go_to(QDate(2013, 6, 5));
    office.set(disk, {{"period_from", "20130604"}});
    EXPECT_EQ(by_hand(of_this_month, "1"), "") << "it has been reported, and can be voided no more";
}

TEST_F(negative_invoice, is_refused_while_its_original_cannot_be_read)
{
    switchboard::answer("ReadInvoDetailLength", {-1, {}, "040001"});
    expect_message("读发票明细数据");
    // 5000 is far above the original's 180.18, yet the refusal says nothing of the amount: without
    // the original's details there is nothing to compare it with.
    EXPECT_EQ(by_hand(original, "5000"), " @ exit");
    switchboard::answer("ReadInvoDetail", {0, ""});
    expect_message("读取数据失败！", "错误信息");
    EXPECT_EQ(by_hand(original, "5000"), " @ exit");
}

TEST_F(negative_invoice, test_window_shows_an_invoice_as_the_disk_has_it)
{
    const QString negative = issue_by_hand(original);
    auto &form = open<w_dzkj_kjcs>("w_dzkj_kjcs");
    type(code);
    press(rt::key_enter);
    type(negative);
    press("Alt+Q");
    const auto shown = [&] {
        return form.dw_main.text(1, "tphm") + " " + form.dw_main.text(1, "hjje") + " " + form.dw_qtxm1.text(1, "xmmc");
    };
    EXPECT_EQ(shown(), original + " -100 运费");
    EXPECT_TRUE(std::ranges::all_of(form.dw_main.columns(), [](const auto &one) { return one.visible && !one.header.isEmpty(); }));
    form.em_fphm.set_text("1");
    press("Alt+Q");
    EXPECT_EQ(shown(), original + " -100 运费");
}

} // namespace
