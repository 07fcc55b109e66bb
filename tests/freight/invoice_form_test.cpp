/*
 * Plays an operator at the issuing form w_dzkj_zskj, with keys, clicks and pasted text, and checks
 * focus, usable buttons, messages, database rows and the disk. The fixture builds on
 * issuing_client, saves a few parties and fee names, and offers helpers that open the form, fill
 * it and issue from it. Questions and messages are registered before the key that brings them up.
 * Besides the course of an invoice, the tests cover how party names and numbers follow each other,
 * how lists keep up with other users, and, with fixed random seeds, bursts of input and clumsy
 * typing.
 */
#include "ftcommon/issuing/invoice_on_disk.h"
#include "ftcommon/issuing/invoice_voiding.h"
#include "ftsingle/w_dzkj_zskj.h"
#include "runtime/core/text.h"
#include "runtime/windows/keys.h"
#include "runtime/windows/registry.h"
#include "runtime/windows/window.h"
#include "tests/freight/colleague.h"
#include "tests/freight/issuing_client.h"
#include "tests/samples/agreement.h"

#include <QDir>

#include <random>

using namespace rt::testing;
using enum rt::key;

namespace {

struct w_desk : rt::frame_window
{
    w_desk() : frame_window("w_desk", "", {5000, 3600}) {}
};
// Makes the class known by its name, so that the burst test can open it with rt::open_window.
const rt::registered<w_desk> registration_desk("w_desk");

/// The form for positive invoices before an operator who has saved some parties and names; Enter moves on.
class invoice_entry : public issuing_client
{
protected:
    invoice_entry()
    {
        // Three consignees of kind 1 and one consignor of kind 2. The arrays begin with the kind,
        // while the INSERT takes the code first, hence the swapped order in the call. Tests rely
        // on these counts, on the initials and on the row order.
        for (const auto &[kind, code, initials, name, number] : {std::array {"1", "1", "BJJDC", "北京机电厂", "110108000000002"},
                                                                 {"1", "2", "SHGTC", "上海钢铁厂", "310108000000002"},
                                                                 {"1", "3", "BFWL", "北方物流", "120108000000002"},
                                                                 {"2", "1", "TJMYGS", "天津贸易公司", "120108000000003"}})
            save("INSERT INTO t09qtnsrsbh (kpfsbh, bm, nsrlx, pyjm, nsrmc, nsrsbh) VALUES (?, ?, ?, ?, ?, ?)", gs_dkdw_dm, code, kind,
                 initials, name, number);
        for (const auto &[initials, name] : {std::pair("YF", "运费"), {"ZXF", "装卸费"}, {"BXF", "保险费"}})
            save("INSERT INTO t09qtxmlb (kpfsbh, xmlx, pyjm, xmmc) VALUES (?, '1', ?, ?)", gs_dkdw_dm, initials, name);
        gs_isenter = "1";
    }
    ~invoice_entry() override
    {
        // A test may have closed the form itself, so the windows are looked up by name. The sheet
        // goes before the frame that may hold it.
        for (const char *name : {"w_dzkj_zskj", "w_desk"})
            if (rt::window *left = rt::find_window(name)) left->close_window();
        gs_isenter.clear();
    }

    template <class... Values>
    static void save(const QString &sql, const Values &...values)
    {
        // ASSERT leaves this function, not the test that called it; a test with a failed insert
        // goes on and fails again further down.
        ASSERT_TRUE(rt::sqlca.execute(sql, values...) && rt::sqlca.commit()) << qPrintable(rt::sqlca.text);
    }
    static qint64 count(const QString &from)
    {
        // The text goes straight behind FROM, so a caller can add its own WHERE.
        qint64 found = 0;
        rt::sqlca.select("SELECT count(*) FROM " + from).into(found);
        return found;
    }

    w_dzkj_zskj &open()
    {
        // The sheet may finish opening in queued events, so the events are worked off before the
        // form is used. If it does not open there is no form to refer to, which is why the test of
        // a refused opening calls open_sheet itself.
        rt::window *opened = rt::open_sheet("w_dzkj_zskj");
        settle();
        return dynamic_cast<w_dzkj_zskj &>(*opened);
    }
    /// All but the fee items.
    void fill(w_dzkj_zskj &form)
    {
        // Copies the parties and the route from the valid invoice of issuing_client straight into
        // the cells, past the typing rules that other tests check.
        for (const char *column : {"spfmc", "spfsbh", "shrmc", "shrsbh", "fhrmc", "fhrsbh", "dz"})
            form.dw_main.set(1, column, main.cell(1, column));
    }
    void enter_fee(const QString &name, const QString &amount)
    {
        // Expects the focus in an item's name and leaves it in the amount, which is still being
        // edited. What follows therefore also tests that a button takes over unfinished input.
        type(name);
        press(key_tab);
        type(amount);
    }
    void issue_with_fee(w_dzkj_zskj &form)
    {
        // Leaves the form in its issued state; a caller who wants another invoice has to press
        // Enter or Alt+N first.
        form.dw_qtxm1.set_focus_at(1, "xmmc");
        enter_fee("运费", "100");
        expect_question("是否开具发票？", rt::answer::yes);
        expect_message("发票开具成功！");
        press("Alt+M");
    }
    w_dzkj_zskj &open_with_two_fees()
    {
        // Ends with items of 100 and 50, a total of 150, and with the focus in the second amount.
        w_dzkj_zskj &form = open();
        fill(form);
        form.dw_qtxm1.set_focus_at(1, "xmmc");
        enter_fee("运费", "100");
        press("Alt+I");
        enter_fee("装卸费", "50");
        return form;
    }
    static void press_each(std::initializer_list<int> keys)
    {
        for (int key : keys) press(key);
    }
};

/// "grid row column" or the button that has the focus.
QString focus_of(const w_dzkj_zskj &form)
{
    const auto *grid = dynamic_cast<const rt::grid *>(form.focused());
    return grid ? QString("%1 %2 %3").arg(grid->own_name()).arg(grid->current_row()).arg(grid->current_column())
                : form.focused()->own_name();
}

/// The buttons and grids that can be used.
QString usable(const w_dzkj_zskj &form)
{
    QStringList names;
    for (const rt::control *one : form.controls())
        if (one->is_enabled() && one->is_visible()) names << one->own_name();
    // Sorted, so that the expected texts below do not depend on the order in which the form
    // creates its controls.
    names.sort();
    return names.join(' ');
}
// The three states of the form: open for input, issued, and locked with nothing left but leaving.
const QString editing = "cb_add cb_del cb_exit cb_make dw_main dw_qtxm1", issued = "cb_exit cb_next cb_print", locked = "cb_exit";

TEST_F(invoice_entry, issues_three_fee_items_by_keyboard_alone)
{
    w_dzkj_zskj &form = open();
    EXPECT_EQ(usable(form), editing);
    EXPECT_EQ(focus_of(form), "dw_main 1 shrmc");
    EXPECT_EQ(form.dw_main.text(1, "cyrmc"), gs_dkdw_mc);

    const auto party = [&form](const QString &name, const QString &number) {
        return form.dw_main.text(1, name) + " " + form.dw_main.text(1, number);
    };
    type("b");
    press_each({key_down, key_enter}); // the first whose initials hold a B
    EXPECT_EQ(party("shrmc", "shrsbh"), "北京机电厂 110108000000002");
    // The first Enter leads to the consignee's number, the second to the consignor's name.
    // Choosing from the list did not move the focus.
    press_each({key_enter, key_enter});
    type("t");
    press_each({key_down, key_tab, key_enter});
    EXPECT_EQ(party("fhrmc", "fhrsbh"), "天津贸易公司 120108000000003");
    // The recipient's list holds the consignee and the consignor of this invoice, so the second
    // line is the consignor.
    press("Alt+Down");
    press_each({key_down, key_down, key_tab, key_enter});
    EXPECT_EQ(party("spfmc", "spfsbh"), "天津贸易公司 120108000000003") << "the second of the invoice's own parties";
    type("北京－天津");
    // A held Enter counts as one step. If its five repeats moved on as well, the next text would
    // land in another cell, and two Tabs would not end at the fee's name.
    queue("Return");
    queue_repeats("Return", 5); // he holds it
    settle();
    type("钢材");
    press_each({key_tab, key_tab});
    EXPECT_EQ(focus_of(form), "dw_qtxm1 1 xmmc");

    type("yf");
    press_each({key_down, key_enter, key_enter});
    // The total follows the digits while the amount is still being edited, not just when the cell
    // is left.
    for (const auto &[digit, total] : {std::pair("1", "1"), {"0", "10"}, {"0", "100"}, {"0", "1000"}}) {
        type(digit);
        EXPECT_EQ(form.dw_main.text(1, "jshj"), total);
    }
    press(key_enter);
    EXPECT_EQ(focus_of(form), "dw_qtxm1 2 xmmc");
    enter_fee("搬运费", "200.5");
    press(key_enter);
    type("bx");
    press_each({key_down, key_tab});
    type("99");
    // The amounts 1000, 200.5 and 99 include tax and add up to 1299.5. At the rate of 11 per cent,
    // 1299.5 / 1.11 gives 1170.72 and leaves 128.78 as tax.
    EXPECT_EQ(form.dw_main.text(1, "hjje") + " " + form.dw_main.text(1, "se") + " " + form.dw_main.text(1, "jshj"),
              "1170.72 128.78 1299.5");

    const QString number = form.dw_main.text(1, "jdhm");
    expect_question("是否开具发票？", rt::answer::yes);
    expect_message("发票开具成功！", "提示信息");
    press("Alt+M");
    EXPECT_EQ(usable(form), issued);
    EXPECT_EQ(focus_of(form), "cb_next");
    EXPECT_EQ(form.dw_main.object("t_skm").text().split("\r\n", Qt::SkipEmptyParts).size(), 4);
    // Amounts are stored as whole numbers with four decimal places, so 1299.5 becomes 12995000;
    // the use counts below work alike, 10000 for one use.
    EXPECT_EQ(count("t09fpmx WHERE jshj = 12995000 AND jdhm = '" + number + "'"), 1);
    EXPECT_EQ(count("t09fpmxqtxm1 WHERE jdhm = '" + number + "'"), 3);
    EXPECT_EQ(count("t09qtxmlb WHERE xmlx = '1' AND sycs = 10000"), 3) << "the lists have learned from it";
    // The fee name that was typed by hand is saved with initials made from it.
    EXPECT_EQ(count("t09qtxmlb WHERE xmmc = '搬运费' AND pyjm = 'BYF'"), 1);
    // Consignee and consignor; the recipient is the consignor again and counts no further use.
    EXPECT_EQ(count("t09qtnsrsbh WHERE sycs = 10000"), 2);
    EXPECT_EQ(count("t09qtxmlb WHERE xmlx = '6' AND sycs = 20000"), 1) << "payee and reviewer";

    press(key_enter);
    EXPECT_EQ(usable(form), editing);
    EXPECT_EQ(focus_of(form), "dw_main 1 shrmc");
    // Compares texts, which is right as long as both numbers have the same count of digits.
    EXPECT_GT(QString(form.dw_main.text(1, "jdhm")), number);
    EXPECT_EQ(form.dw_main.text(1, "shrmc") + form.dw_main.object("t_skm").text() + form.dw_qtxm1.text(1, "xmmc"), "");
    EXPECT_EQ(form.dw_qtxm1.row_count(), 1);
}

TEST_F(invoice_entry, leads_to_what_the_rules_refuse)
{
    w_dzkj_zskj &form = open_with_two_fees();

    const struct
    {
        rt::grid &grid;
        long row;
        const char *column;
        // The wrong value is set just before Alt+M and the right one after it, so that a case
        // meets no other fault than its own.
        rt::value wrong, right;
        const char *message, *focus;
    } cases[] = {
        {form.dw_main, 1, "shrsbh", "12", "110108000000002", "收货人纳税人识别号只能是１５－２０位数字或字母！", "dw_main 1 shrsbh"},
        {form.dw_main, 1, "slv", 5, 11, "税率错误！", "dw_main 1 slv"},
        {form.dw_qtxm1, 2, "xmmc", "", "装卸费", "费用项目不能为空！", "dw_qtxm1 2 xmmc"},
        {form.dw_qtxm1, 1, "sjje", 5000000, 100, "大于单张发票开票金额限额", "dw_qtxm1 1 sjje"},
    };
    for (const auto &[grid, row, column, wrong, right, message, focus] : cases) {
        grid.set(row, column, wrong);
        expect_message(message);
        press("Alt+M");
        EXPECT_EQ(messages().size(), 1);
        EXPECT_EQ(focus_of(form), focus);
        EXPECT_EQ(usable(form), editing);
        grid.set(row, column, right);
    }

    // A refused question leaves the form as it was, with nothing saved.
    expect_question("是否开具发票？", rt::answer::no);
    press("Alt+M");
    EXPECT_EQ(usable(form), editing);
    EXPECT_EQ(count("t09fpmx"), 0);

    // When the status of the number cannot be read, the focus goes to the exit button, but the
    // form stays open for input, unlike after the next refusal.
    switchboard::answer("GetInvoStatus", {-1, {}, "040001"}, 3);
    expect_message("查询发票状态");
    press("Alt+M");
    EXPECT_EQ(focus_of(form), "cb_exit");
    EXPECT_EQ(usable(form), editing);

    // A wrong selection mark cannot be mended by typing, so the form is locked.
    form.dw_main.set(1, "xzbz", "1");
    expect_message("选择标志错误！", "错误信息");
    press("Alt+M");
    EXPECT_EQ(usable(form), locked);
    EXPECT_EQ(focus_of(form), "cb_exit");
}

TEST_F(invoice_entry, keeps_what_is_too_long_and_says_so)
{
    w_dzkj_zskj &form = open_with_two_fees();
    // Six more digits on a number of at least 15 make at least 21, above the limit of 20; 14
    // characters repeated 20 times add 280 to the remark, above its 200. Neither text may be cut
    // to fit, as a shortened number could still look valid.
    for (const auto &[column, added, message] :
         {std::tuple("shrsbh", QString("123456"), "收货人纳税人识别号只能是１５－２０位数字或字母！"),
          {"bz", QString("箱号TGHU1234567，").repeated(20), "备注内容最长不超过 200 个字符"}}) {
        const QString before = form.dw_main.text(1, column);
        form.dw_main.set_focus_at(1, column);
        press(key_end);
        paste(added);
        expect_message(message);
        press("Alt+M");
        // Takes the messages out, so that those of one case are not left for the next.
        messages();
        // A null cell gives an empty text here and so fails by comparison.
        EXPECT_EQ(form.dw_main.text(1, column).value_or({}), before + added);
        form.dw_main.set(1, column, before);
    }
}

TEST_F(invoice_entry, tells_once_that_a_text_is_no_amount)
{
    w_dzkj_zskj &form = open();
    fill(form);
    form.dw_qtxm1.set_focus_at(1, "xmmc");
    enter_fee("运费", "100,50");
    // Leaving by a button, by adding an item or by Tab tries to take the text over each time. One
    // message per try, the focus stays, and the typed text is kept for mending.
    for (const char *way_out : {"Alt+M", "Alt+I", "Tab"}) {
        expect_message("“100,50”不能作为金额！");
        press(way_out);
        EXPECT_EQ(messages().size(), 1) << way_out;
        EXPECT_EQ(focus_of(form), "dw_qtxm1 1 sjje") << way_out;
        EXPECT_EQ(form.dw_qtxm1.edited_text(), "100,50");
    }
    EXPECT_EQ(count("t09fpmx"), 0);
}

TEST_F(invoice_entry, does_what_is_clicked_before_it_refuses_the_amount_that_was_left)
{
    const QString refusal = "“100,50”不能作为金额！";
    w_dzkj_zskj &form = open();
    fill(form);
    form.dw_qtxm1.set_focus_at(1, "xmmc");
    enter_fee("运费", "100,50");
    for (rt::control *button : {&form.cb_make, &form.cb_add}) {
        expect_message(refusal);
        // A queued click goes through the events as a real one does: the amount loses the focus
        // first, and the button acts afterwards.
        queue_click(*button);
        settle();
        EXPECT_EQ(messages(), QStringList(refusal)) << button->own_name().toStdString();
        EXPECT_EQ(focus_of(form), "dw_qtxm1 1 sjje");
    }
    // The question of the delete button comes before the refusal. After a no the bad amount is
    // still there and is reported.
    expect_question("是否删除所选记录？", rt::answer::no);
    expect_message(refusal);
    queue_click(form.cb_del);
    settle();
    EXPECT_EQ(messages().size(), 2);

    form.dw_qtxm1.set_focus_at(1, "sjje");
    expect_message(refusal);
    // A click into the other grid brings the message once but lets the operator go, so he is not
    // caught in the cell. Further moves stay silent until he returns or issues.
    click(form.dw_main, 1, "bz");
    EXPECT_EQ(focus_of(form), "dw_main 1 bz");
    type("水泥");
    click(form.dw_main, 1, "dz");
    EXPECT_EQ(messages(), QStringList(refusal)) << "who has gone on is told no more until he comes back or wants to issue";
    EXPECT_EQ(form.dw_qtxm1.edited_text(), "100,50");
    expect_message(refusal);
    queue_click(form.cb_make);
    settle();
    EXPECT_EQ(focus_of(form), "dw_qtxm1 1 sjje");

    // Leaving discards the input, so the unreadable amount no longer matters.
    queue_click(form.cb_exit);
    settle();
    EXPECT_FALSE(rt::find_window("w_dzkj_zskj"));
    EXPECT_EQ(messages(), QStringList(refusal)) << "nothing is refused to who leaves";
}

TEST_F(invoice_entry, refuses_an_amount_without_digits)
{
    w_dzkj_zskj &form = open_with_two_fees();
    form.dw_qtxm1.set_focus_at(1, "sjje");
    // Beginnings of a number without a digit count as zero: the total falls to the 50 of the other
    // item, and the amount is refused as wrong rather than as unreadable. The cell then shows
    // 0.00.
    for (const char *typed : {"-", ".", "-."}) {
        form.dw_qtxm1.set(1, "sjje", 100);
        type(typed);
        EXPECT_EQ(form.dw_main.text(1, "jshj"), "50");
        expect_message("费用项目金额错误！");
        press("Alt+M");
        EXPECT_EQ(focus_of(form), "dw_qtxm1 1 sjje");
        settle();
        EXPECT_EQ(form.dw_qtxm1.edited_text(), "0.00");
    }
    // The unfinished sign goes with its row, and the item of 50 moves up with its own amount.
    type("-");
    expect_question("是否删除所选记录？", rt::answer::yes);
    press("Alt+D");
    form.dw_qtxm1.set_focus_at(1, "sjje");
    settle();
    EXPECT_EQ(form.dw_qtxm1.edited_text(), "50.00");
}

TEST_F(invoice_entry, ends_locked_when_the_disk_refuses)
{
    w_dzkj_zskj &form = open();
    fill(form);
    form.dw_qtxm1.set_focus_at(1, "xmmc");
    enter_fee("运费", "100");
    // The disk fails after the question was answered. It is unclear to the operator what became of
    // the number, so the form allows nothing but leaving, and no invoice is saved.
    switchboard::answer("MakeoutInvo", {-1, {}, "040001"});
    expect_question("是否开具发票？", rt::answer::yes);
    expect_message("开具发票", "提示信息");
    press("Alt+M");
    EXPECT_EQ(usable(form), locked);
    EXPECT_EQ(count("t09fpmx"), 0);
    // The focus is on the exit button, which Enter presses.
    press(key_enter);
    EXPECT_FALSE(rt::find_window("w_dzkj_zskj"));
}

TEST_F(invoice_entry, adds_and_deletes_fee_items)
{
    w_dzkj_zskj &form = open();
    form.dw_qtxm1.set_focus_at(1, "xmmc");
    expect_message("费用项目不能为空！！", "错误信息");
    press("Alt+I");
    // The blanks on both sides are dropped when the name is taken over.
    type(" 运费 ");
    expect_message("费用项目金额错误！", "错误信息");
    press("Alt+I");
    EXPECT_EQ(focus_of(form), "dw_qtxm1 1 sjje");
    EXPECT_EQ(form.dw_qtxm1.text(1, "xmmc"), "运费");
    type("100");
    press(key_tab);
    // Down in the flag's cell switches it to amounts without tax: 11 per cent comes on top of 100,
    // which makes 111.
    press(key_down); // without tax
    EXPECT_EQ(form.dw_main.text(1, "jshj"), "111");

    // With this setting Enter does not lead from cell to cell. In the flag, the last cell of a
    // row, it still begins a new item.
    gs_isenter = "0";
    press(key_enter);
    EXPECT_EQ(focus_of(form), "dw_qtxm1 2 xmmc");
    EXPECT_EQ(form.dw_qtxm1.text(2, "sfhs"), "0");
    enter_fee("装卸费", "50");
    press(key_enter);
    EXPECT_EQ(form.dw_qtxm1.row_count(), 2) << "only the last cell begins a new one";
    press(key_tab);
    // Switching one flag back switches the others too, so 100 and 50 count as they stand and make
    // 150.
    press(key_up);
    EXPECT_EQ(form.dw_qtxm1.text(1, "sfhs"), "1") << "one flag for all";
    EXPECT_EQ(form.dw_main.text(1, "jshj"), "150");

    // Fills up to the limit with items of 1 each, set directly to save the typing.
    while (form.dw_qtxm1.row_count() < gi_num_qtxm1) {
        const long row = form.dw_qtxm1.insert_row();
        form.dw_qtxm1.set(row, "xmmc", "杂费");
        form.dw_qtxm1.set(row, "sjje", 1);
    }
    expect_message("项目清单列表最多为 18 条，不能再继续增加！", "提示信息");
    press("Alt+I");

    form.dw_qtxm1.set_focus_at(1, "sjje");
    expect_question("是否删除所选记录？", rt::answer::no);
    press("Alt+D");
    EXPECT_EQ(form.dw_qtxm1.row_count(), 18);
    while (form.dw_qtxm1.row_count() > 2) form.dw_qtxm1.delete_row(1);
    // The rows still there are two of the added ones, worth 1 each. Deleting one leaves 1;
    // deleting the last leaves 0 and an empty row to type in.
    expect_question("是否删除所选记录？", rt::answer::yes);
    press("Alt+D");
    EXPECT_EQ(form.dw_main.text(1, "jshj"), "1");
    expect_question("是否删除所选记录？", rt::answer::yes);
    press("Alt+D");
    EXPECT_EQ(form.dw_main.text(1, "jshj"), "0");
    EXPECT_EQ(focus_of(form), "dw_qtxm1 1 xmmc") << "a fresh one";
}

TEST_F(invoice_entry, offers_what_matches_the_typing)
{
    w_dzkj_zskj &form = open();
    const rt::store &offered = *form.dw_main.list("shrmc");
    // BJJDC and BFWL hold a B and SHGTC does not, which leaves two of the three consignees.
    type("B");
    EXPECT_EQ(offered.row_count(), 2);
    EXPECT_EQ(form.dw_main.list("shrsbh")->row_count(), 2) << "both show one list";
    press(key_back);
    EXPECT_EQ(offered.row_count(), 3);
    type("bf");
    press(key_tab);
    EXPECT_EQ(form.dw_main.text(1, "shrmc"), "bf") << "what is typed stays unless an entry is chosen";
    // The beginning of a number finds a party as initials do, and choosing it replaces the name
    // typed before, too.
    type("3101");
    press_each({key_down, key_enter});
    EXPECT_EQ(form.dw_main.text(1, "shrmc"), "上海钢铁厂");
    form.dw_main.set_focus_at(1, "shrmc");
    press("Alt+Down");
    EXPECT_EQ(offered.row_count(), 1) << "by the initials of the name there";
    press(key_escape);

    press_each({key_tab, key_tab});
    type("上海钢铁厂");
    press(key_tab);
    type("310108000000002");
    press(key_tab);
    const rt::store &recipients = *form.dw_main.list("spfmc");
    press("Alt+Down");
    EXPECT_EQ(recipients.row_count(), 1) << "consignee and consignor are the same";
    press(key_escape);
    // The recipient's list is made from the invoice's own parties; once neither has a number,
    // there is nobody left to offer.
    form.dw_main.set(1, "fhrsbh", "");
    form.dw_main.set(1, "shrsbh", "");
    press("Alt+Down");
    EXPECT_EQ(recipients.row_count(), 0);
}

TEST_F(invoice_entry, issues_what_is_pasted_as_the_screen_shows_it)
{
    w_dzkj_zskj &form = open();
    fill(form);
    // Copied cells bring line breaks along. Those at the ends are dropped, and the one inside
    // becomes a blank.
    paste("\n刘䶮\r\n公司\r\n");
    EXPECT_EQ(form.dw_main.edited_text(), "刘䶮 公司");
    press(key_tab);
    paste("\n11010800000000000009\r\n");
    form.dw_qtxm1.set_focus_at(1, "xmmc");
    paste("仓储费\r\n");
    press(key_tab);
    // The Chinese full stop counts as a decimal point, because it comes easily from the input
    // method.
    type("1500。50");
    press("Alt+I");
    enter_fee("运费", "");
    // The currency sign and a comma before three digits are dropped. With the first item, 1500.50
    // + 1234.56 makes 2735.06, stored as 27350600.
    paste("￥1,234.56\r\n");

    expect_message("收货人含有无法识别的字符：䶮！", "错误信息");
    press("Alt+M");
    EXPECT_EQ(focus_of(form), "dw_main 1 shrmc");
    // The refusal has put the focus on the name with its text marked, so the pasted name replaces
    // it.
    paste("\n隐身公司");
    press(key_tab);
    EXPECT_EQ(form.dw_main.edited_text(), "") << "another name has no number yet";
    paste("11010800000000000009");
    expect_question("是否开具发票？", rt::answer::yes);
    expect_message("发票开具成功！");
    press("Alt+M");
    EXPECT_EQ(count("t09fpmx WHERE shrmc = '隐身公司' AND shrsbh = '11010800000000000009' AND jshj = 27350600"), 1);
    EXPECT_EQ(count("t09qtxmlb WHERE xmmc = '仓储费'"), 1);
}

TEST_F(invoice_entry, tells_two_parties_of_one_name_apart)
{
    // The same name and initials as the third consignee but another number, so that the name alone
    // does not tell which party is meant.
    save("INSERT INTO t09qtnsrsbh (kpfsbh, bm, nsrlx, pyjm, nsrmc, nsrsbh) VALUES (?, '4', '1', 'BFWL', '北方物流', '130108000000009')",
         gs_dkdw_dm);
    w_dzkj_zskj &form = open();
    type("bf");
    press_each({key_down, key_down, key_tab});
    EXPECT_EQ(form.dw_main.text(1, "shrsbh"), "130108000000009");
    form.dw_main.set_focus_at(1, "shrmc");
    // Choosing the other line has to change the number even though the name stays the same.
    pick(form.dw_main, 1);
    EXPECT_EQ(form.dw_main.text(1, "shrsbh"), "120108000000002");
    pick(form.dw_main, 2);
    EXPECT_EQ(form.dw_main.text(1, "shrsbh"), "130108000000009");

    form.dw_main.set(1, "shrmc", "");
    form.dw_main.set(1, "shrsbh", "");
    type("北方物流");
    press(key_tab);
    EXPECT_EQ(form.dw_main.text(1, "shrsbh"), "") << "a typed name is neither's";
    // The list of the empty number cell goes by the name that stands beside it and offers both
    // parties.
    press("Alt+Down");
    EXPECT_EQ(form.dw_main.list("shrsbh")->row_count(), 2);
    press_each({key_down, key_down, key_enter});
    EXPECT_EQ(form.dw_main.text(1, "shrmc") + form.dw_main.text(1, "shrsbh"), "北方物流130108000000009");
    press("Ctrl+A");
    press(rt::key_delete);
    press("Alt+Down");
    EXPECT_EQ(form.dw_main.list("shrsbh")->row_count(), 2) << "both again";
}

TEST_F(invoice_entry, never_brings_the_number_that_a_customer_had_before)
{
    w_dzkj_zskj &form = open();
    const auto enter_customer = [&form](const char *column) {
        form.dw_main.set_focus_at(1, column);
        press("Ctrl+A");
        paste("上海钢铁厂");
        press(key_tab);
    };
    fill(form);
    // Ends with Tab in the number cell, whose text is then marked, so the number pasted below
    // replaces the one the list has brought.
    enter_customer("shrmc");
    EXPECT_EQ(form.dw_main.text(1, "shrsbh"), "310108000000002");
    paste("91310108MA1G00002X");
    issue_with_fee(form);
    EXPECT_EQ(count("t09fpmx WHERE shrmc = '上海钢铁厂' AND shrsbh = '91310108MA1G00002X'"), 1);

    press(key_enter);
    // The invoice above has added the new number beside the saved one. The name now has two, and
    // the form may not choose: it leaves the number empty for each of the three parties.
    for (const char *party : {"shr", "spf", "fhr"}) {
        const QString name = QString(party) + "mc", number = QString(party) + "sbh";
        enter_customer(qPrintable(name));
        EXPECT_EQ(form.dw_main.text(1, name) + form.dw_main.text(1, number), "上海钢铁厂") << party;
    }
    press("Alt+Down");
    EXPECT_EQ(form.dw_main.list("fhrsbh")->row_count(), 2) << "as a consignee he has two";
    type("12");
    EXPECT_EQ(form.dw_main.list("fhrsbh")->text(1, "nsrmc"), "天津贸易公司") << "what is typed is looked for among all";
    press("Ctrl+A");
    press(rt::key_delete);
    form.dw_main.set_focus_at(1, "spfsbh");
    press("Alt+Down");
    // The second line for the recipient is the new number, so the choice that the form would not
    // make is left to the operator.
    press_each({key_down, key_down, key_enter});
    EXPECT_EQ(form.dw_main.text(1, "spfmc") + form.dw_main.text(1, "spfsbh"), "上海钢铁厂91310108MA1G00002X");
}

TEST_F(invoice_entry, a_name_brings_its_number_however_it_came)
{
    w_dzkj_zskj &form = open();
    const auto enter = [&form](const char *column, const QString &text) {
        form.dw_main.set_focus_at(1, column);
        press("Ctrl+A");
        paste(text);
        press(key_tab);
    };
    const auto party = [&form](const QString &of) { return form.dw_main.text(1, of + "mc") + " " + form.dw_main.text(1, of + "sbh"); };
    type("bj");
    press_each({key_down, key_enter});
    EXPECT_EQ(party("shr"), "北京机电厂 110108000000002");
    // Typing "bj" has narrowed the list to others, so the number has to come from the saved
    // parties and not from the lines on show.
    enter("shrmc", "上海钢铁厂");
    EXPECT_EQ(party("shr"), "上海钢铁厂 310108000000002") << "the list was narrowed to others";

    enter("spfmc", "上海钢铁厂");
    EXPECT_EQ(party("spf"), "上海钢铁厂 310108000000002") << "of the consignee, though the list was never opened";
    // A firm that is not saved has no number but the one typed on this invoice; the recipient of
    // the same name takes it from there.
    enter("shrmc", "新公司");
    enter("shrsbh", "11010800000000x");
    enter("spfmc", "新公司");
    EXPECT_EQ(party("spf"), "新公司 11010800000000x") << "of the consignee that stands there now";
    enter("shrsbh", "110108000000009");
    EXPECT_EQ(party("spf"), "新公司 110108000000009") << "the same firm has one number";
    enter("spfmc", "天津贸易公司");
    EXPECT_EQ(party("spf"), "天津贸易公司 120108000000003") << "of a saved consignor who is not on this invoice";

    // The number belongs to a saved firm but is typed beside another name. Typing leaves the name
    // alone; picking the same number from the list replaces both.
    enter("shrsbh", "310108000000002");
    EXPECT_EQ(party("shr"), "新公司 310108000000002");
    form.dw_main.set_focus_at(1, "shrsbh");
    pick(form.dw_main, 1);
    EXPECT_EQ(party("shr"), "上海钢铁厂 310108000000002") << "a picked line counts as it stands";

    // The recipient is left with bare initials, and the consignor they fit comes later. The form
    // does not connect them afterwards, so the number is missing on issuing.
    enter("spfmc", "tjmy");
    enter("fhrmc", "天津贸易公司");
    expect_message("受票方纳税人识别号只能是", "错误信息");
    press("Alt+M");
    EXPECT_EQ(focus_of(form), "dw_main 1 spfsbh") << "initials that were left have no number";
}

TEST_F(invoice_entry, a_party_that_is_picked_counts_as_its_line_shows_it)
{
    w_dzkj_zskj &form = open();
    const QString steel = "上海钢铁厂 310108000000002";
    // What stands in the name beforehand: nothing, another firm, part of the right name, its
    // initials, or a similar name. With two cells and with keys or mouse this makes 20 rounds, and
    // the result is the same in each.
    for (const char *stood_there : {"", "北方物流", "上海钢铁", "sh", "上海特钢"}) {
        for (const char *column : {"shrmc", "shrsbh"}) {
            for (const bool by_mouse : {false, true}) {
                form.dw_main.set_focus_at(1, "shrmc");
                press("Ctrl+A");
                press(key_delete);
                type(stood_there);
                // From here on just one cell is typed in. The other keeps its old text, which the
                // picked line has to overwrite.
                form.dw_main.set_focus_at(1, column);
                press("Ctrl+A");
                type(QString(column) == "shrmc" ? "shg" : "3101");
                if (by_mouse)
                    pick(form.dw_main, 1);
                else
                    press_each({key_down, key_enter});
                EXPECT_EQ(form.dw_main.text(1, "shrmc") + " " + form.dw_main.text(1, "shrsbh"), steel) << stood_there << column << by_mouse;
            }
        }
    }
}

TEST_F(invoice_entry, the_recipient_follows_who_is_the_same_firm)
{
    w_dzkj_zskj &form = open();
    const struct
    {
        const char *what, *consignee, *recipient;
        // Numbers typed one after the other, separated by blanks. A leading blank stands for
        // emptying the cell first, and an empty text for picking the first line of the list.
        QString entered; ///< as the consignee's number
        const char *recipient_then;
    } cases[] = {
        {"a new number", "新公司 110108000000001", "新公司 110108000000001", "110108000000009", "新公司 110108000000009"},
        {"one for a name that came without", "来件公司 ", "来件公司 ", "310108000000002", "来件公司 310108000000002"},
        {"the whole one for one that lacks a digit", "来件公司 31010800000000", "来件公司 31010800000000", "310108000000002",
         "来件公司 310108000000002"},
        {"the recipient had none", "来件公司 31010800000000", "来件公司 ", "310108000000002", "来件公司 310108000000002"},
        {"he is another branch", "来件公司 31010800000000", "来件公司 110108000000001", "310108000000002", "来件公司 110108000000001"},
        {"the consignee becomes another firm", "北方物流 120108000000002", "北方物流 120108000000002", "310108000000002",
         "北方物流 120108000000002"},
        {"picked with a name that is spelt otherwise", "上海钢厂 31010800000000", "上海钢厂 31010800000000", "",
         "上海钢铁厂 310108000000002"},
        {"a new number after a slip", "新公司 110108000000001", "新公司 110108000000001", "11010800000 110108000000009",
         "新公司 110108000000009"},
        {"the consignee becomes another firm after a slip", "北方物流 120108000000002", "北方物流 120108000000002",
         "3101080000 310108000000002", "北方物流 120108000000002"},
        {"or after his number was deleted", "北方物流 120108000000002", "北方物流 120108000000002", " 310108000000002",
         "北方物流 120108000000002"},
        {"or while neither had a number", "北方物流 ", "北方物流 ", "310108000000002", "北方物流 "},
    };
    for (const auto &[what, consignee, recipient, entered, recipient_then] : cases) {
        // Name and number are split at the first blank; a text that ends with the blank gives a
        // party without a number. The cells are set directly, so that nothing follows anything
        // before the case begins.
        for (const auto &[party, text] : {std::pair("shr", QString(consignee)), {"spf", QString(recipient)}}) {
            form.dw_main.set(1, QString(party) + "mc", text.section(' ', 0, 0));
            form.dw_main.set(1, QString(party) + "sbh", text.section(' ', 1));
        }
        // While the recipient is the same firm as the consignee, he takes the corrected number.
        // 北方物流 is saved with a number of its own, though, so typing 上海钢铁厂's number beside it means
        // a change of firm, and the recipient keeps his; 来件公司 is not saved, and there the same
        // number does go along.
        form.dw_main.set_focus_at(1, "shrsbh");
        if (entered.isEmpty()) pick(form.dw_main, 1);
        for (const QString &number : entered.isEmpty() ? QStringList() : entered.split(' ')) {
            form.dw_main.set_focus_at(1, "shrsbh");
            press(key_delete);
            type(number);
            press(key_tab);
        }
        EXPECT_EQ(form.dw_main.text(1, "spfmc") + " " + form.dw_main.text(1, "spfsbh"), recipient_then) << what;
    }
}

TEST_F(invoice_entry, the_recipient_keeps_no_number_that_was_another_firms)
{
    w_dzkj_zskj &form = open();
    // An entry is a column, a blank and the text; "shrsbh " empties the number. Entries go through
    // the keyboard, because the form follows what is entered and not just what stands there.
    const auto enter_all = [&form](const QStringList &entries) {
        for (const QString &entry : entries) {
            form.dw_main.set_focus_at(1, entry.section(' ', 0, 0));
            press(key_delete);
            paste(entry.section(' ', 1));
            press(key_tab);
        }
    };
    // Both are 北方物流 at first, with the saved number 120108000000002. Then the consignee gets a
    // number, which goes along to the recipient, and after that a new name. The name shows that
    // the number was the new firm's, so the recipient must lose it.
    const QStringList same_firm {"shrmc 北方物流", "spfmc 北方物流"}, replaced {"shrsbh 110108000000009", "shrmc 新公司"};
    const struct
    {
        const char *what;
        // Entered after the common beginning. With the name first the parties already differ, the
        // number does not go along, and the recipient keeps his own.
        QStringList entered;
        const char *recipient;
    } cases[] = {
        {"the consignee is replaced, number first", replaced, "北方物流 "},
        {"by a number with a slip", {"shrsbh 310108000000003", "shrsbh 310108000000002"}, "北方物流 "},
        {"with the consignor entered in between", {replaced[0], "fhrmc 天津贸易公司", replaced[1]}, "北方物流 "},
        {"after his number was taken away", {replaced[0], "shrsbh ", replaced[1]}, "北方物流 "},
        {"name first", {replaced[1], replaced[0]}, "北方物流 120108000000002"},
        {"the recipient has got his own number meanwhile",
         {replaced[0], "spfsbh 120108000000002", replaced[1]},
         "北方物流 120108000000002"},
        {"he is entered in between", {"spfmc 天津贸易公司", "shrsbh 440108000000007", "spfmc 北方物流", replaced[1]}, "北方物流 "},
        {"it is his own again", {"shrsbh 310108000000003", "shrsbh 120108000000002", replaced[1]}, "北方物流 120108000000002"},
        {"the consignor has it, too", {"fhrmc 北方物流", "fhrsbh 110108000000009", replaced[0], replaced[1]}, "北方物流 110108000000009"},
        {"the consignor is replaced", {replaced[0], "fhrmc 天津贸易公司", "fhrmc 新公司"}, "北方物流 110108000000009"},
    };
    for (const auto &[what, entered, recipient] : cases) {
        for (const char *column : {"shrmc", "shrsbh", "fhrmc", "fhrsbh", "spfmc", "spfsbh"}) form.dw_main.set(1, column, "");
        enter_all(same_firm + entered);
        EXPECT_EQ(form.dw_main.text(1, "spfmc") + " " + form.dw_main.text(1, "spfsbh"), recipient) << what;
    }

    // A number goes along here once more, and then the invoice is issued. What the form has noted
    // about it must end with that invoice.
    enter_all(same_firm + QStringList {"shrsbh 110108000000009", "fhrmc 天津贸易公司"});
    issue_with_fee(form);
    press("Alt+N");
    // The same names and number on the next invoice, but set directly. Replacing the consignee
    // must not empty a number that the recipient did not get from him.
    for (const char *party : {"shr", "spf"}) {
        form.dw_main.set(1, QString(party) + "mc", "北方物流");
        form.dw_main.set(1, QString(party) + "sbh", "110108000000009");
    }
    enter_all({"shrmc 新公司"});
    EXPECT_EQ(form.dw_main.text(1, "spfsbh"), "110108000000009") << "nothing went along on this invoice";
}

TEST(taxpayer_numbers, are_typed_past_the_input_method_in_all_forms)
{
    // Cells that can be reached by Tab and whose names end in sbh are checked to have the input
    // method off; everything else in these forms must have it on. A new column is covered by its
    // name alone.
    for (const char *name : {"d_dzkj_zskj", "d_dzkj_fskj", "d_cyxx_nsrsbh_zjxg", "d_fpcx_cxtj", "d_fpcx_cxtj_nsrsbh"}) {
        const rt::definition *form = rt::find_definition(name);
        ASSERT_TRUE(form) << name;
        for (const rt::object &one : form->detail.objects)
            EXPECT_EQ(one.look.edit.composing, one.look.tab == 0 || !one.name.endsWith("sbh")) << name << " " << qPrintable(one.name);
    }
}

TEST_F(invoice_entry, a_look_at_the_recipients_list_leaves_what_is_typed)
{
    w_dzkj_zskj &form = open();
    for (const char *column : {"spfmc", "spfsbh", "shrmc"}) {
        form.dw_main.set_focus_at(1, column);
        type("abc");
        press("Alt+Down");
        // After Escape the cursor has to stand behind the text with nothing marked; otherwise the
        // next typing would replace "abc" or split it.
        press(key_escape);
        type(" def");
        EXPECT_EQ(form.dw_main.edited_text(), "abc def") << column;
    }
}

TEST_F(invoice_entry, who_says_no_goes_on_where_he_was)
{
    w_dzkj_zskj &form = open_with_two_fees();
    const struct
    {
        rt::grid &grid;
        const char *column;
        // Typed before the question, typed after the no, and what the cell holds in the end. Texts
        // go on where they stopped, even behind a trailing blank, while an amount is marked again,
        // so that 500 replaces 5000.
        QString typed, next, then;
    } cases[] = {
        {form.dw_qtxm1, "sjje", "5000", "500", "500"},        {form.dw_main, "bz", "seal 4711, ", "box 3", "seal 4711, box 3"},
        {form.dw_main, "dz", "北京", "－上海", "北京－上海"}, {form.dw_main, "dz", "Tor ", "3 Halle", "Tor 3 Halle"},
        {form.dw_main, "czch", "", "A 12345", "A 12345"}, // he only walked there, and finds all marked
    };
    const auto make_by_mouse = [&] { click(form.cb_make); };
    const auto make_by_key = [] { press("Alt+M"); };
    const auto begin_to_delete = [&] { click(form.cb_del); };
    // The button by mouse, the button by key and the deletion, each with the five cells above. All
    // of them take the focus or the input away for a moment and have to give both back.
    for (const auto &[question, work] : std::initializer_list<std::pair<const char *, std::function<void()>>> {
             {"是否开具发票？", make_by_mouse}, {"是否开具发票？", make_by_key}, {"是否删除所选记录？", begin_to_delete}}) {
        for (const auto &[grid, column, typed, next, then] : cases) {
            // An empty typing stands for walking into a filled cell: its whole text is marked, and
            // that mark has to survive the question as well.
            if (typed.isEmpty()) grid.set(1, column, "京B");
            grid.set_focus_at(1, column);
            type(typed);
            expect_question(question, rt::answer::no);
            work();
            EXPECT_EQ(focus_of(form), grid.own_name() + " 1 " + column);
            type(next);
            grid.accept_text();
            EXPECT_EQ(QString(grid.text(1, column)), then) << question;
        }
    }

    form.dw_qtxm1.set_focus_at(2, "sjje");
    expect_question("是否删除所选记录？", rt::answer::yes);
    // The deleted row was the last one, so the focus goes up to the same cell of the row before.
    click(form.cb_del);
    EXPECT_EQ(focus_of(form), "dw_qtxm1 1 sjje");
    // An amount that cannot be read does not hinder the deletion of its own row, and no refusal is
    // expected.
    type("100,50");
    expect_question("是否删除所选记录？", rt::answer::yes);
    click(form.cb_del);
    EXPECT_EQ(focus_of(form), "dw_qtxm1 1 xmmc") << "a fresh one";
    fill(form);
    enter_fee("运费", "100");
    form.cb_add.set_focus();
    // From the add button over the delete button to the one that issues. The focus stays there
    // after the no, because the operator had moved it himself.
    press_each({key_tab, key_tab});
    expect_question("是否开具发票？", rt::answer::no);
    press(key_enter);
    EXPECT_EQ(focus_of(form), "cb_make") << "he has walked there";
}

TEST_F(invoice_entry, takes_the_next_number_when_another_window_has_issued_meanwhile)
{
    w_dzkj_zskj &form = open_with_two_fees();
    const QString shown = form.dw_main.text(1, "jdhm");
    ASSERT_EQ(told(rules.check(invoice)), "");
    // Issues past the form, through the classes beneath it, and so uses up the number that the
    // form still shows.
    ASSERT_EQ(invoice_issue().issue(invoice).result, issue_outcome::issued);

    expect_question("是否开具发票？", rt::answer::no);
    press("Alt+M");
    // The new number has to be on show before the operator says yes, since he may already hold the
    // paper with that number. His no leaves it standing.
    const QString next = form.dw_main.text(1, "jdhm");
    EXPECT_EQ(next.toInt(), shown.toInt() + 1) << "before the question";
    expect_question("是否开具发票？", rt::answer::yes);
    expect_message("发票开具成功！");
    press("Alt+M");
    EXPECT_EQ(count("t09fpmx WHERE jshj = 1500000 AND jdhm = '" + next + "'"), 1);
    expect_database_and_disk_to_agree();
}

TEST_F(invoice_entry, refuses_a_discount)
{
    w_dzkj_zskj &form = open_with_two_fees();
    // Takes the total to 80 and then to -100. It is still worked out and the typed amount stays in
    // sight, but the negative fee is refused in both cases, so a positive total is no excuse.
    for (const char *typed : {"-20", "-200"}) { // less and more than the other fee
        form.dw_qtxm1.set_focus_at(2, "sjje");
        type(typed);
        for (const char *button : {"Alt+M", "Alt+I"}) {
            expect_message("费用项目金额错误！");
            press(button);
            EXPECT_EQ(focus_of(form), "dw_qtxm1 2 sjje");
            settle();
            EXPECT_EQ(form.dw_qtxm1.edited_text(), typed + QString(".00"));
        }
        EXPECT_EQ(form.dw_main.decimal(1, "jshj"), amount("100") + amount(typed));
    }
}

TEST_F(invoice_entry, shows_a_rate_with_the_places_it_has)
{
    office.set(disk, {{"rates", "6.5,11,0"}});
    w_dzkj_zskj &form = open();
    const auto shown = [](const rt::store &rows, long row) {
        // Formats the cell with the layout's own format, to compare what the screen shows and not
        // the stored number.
        return rt::format(rows.cell(row, "slv"), rt::definition(rows.layout()).find("slv")->look.format);
    };
    const rt::store &rates = *form.dw_main.list("slv");
    QStringList offered;
    for (long row = 1; row <= rates.row_count(); ++row) offered << shown(rates, row);
    // Sorted as texts, which puts 11 before 6.5.
    offered.sort();
    EXPECT_EQ(offered, QStringList({"0", "11", "6.5"}));
    form.dw_main.set(1, "slv", amount("6.5"));
    EXPECT_EQ(shown(form.dw_main, 1), "6.5");
}

TEST_F(invoice_entry, goes_by_the_rates_that_the_disk_has_by_now)
{
    w_dzkj_zskj &form = open();
    const auto make = [] {
        expect_question("是否开具发票？", rt::answer::yes);
        expect_message("发票开具成功！");
        press("Alt+M");
    };
    fill(form);
    form.dw_qtxm1.set_focus_at(1, "xmmc");
    enter_fee("运费", "109");
    // The rate of 11 per cent was on offer when the form opened and is gone now, so issuing has to
    // ask the disk anew and not the list from the beginning.
    office.set(disk, {{"rates", "6,9"}});
    expect_message("税率错误！", "错误信息");
    press("Alt+M");
    EXPECT_EQ(focus_of(form), "dw_main 1 slv");
    // In the rate's cell the digit picks the new rate. The 109 include tax, so 9 per cent gives
    // 100 and 9.
    press('9');
    EXPECT_EQ(form.dw_main.text(1, "se"), "9");
    make();
    EXPECT_EQ(count("t09fpmx WHERE slv = 90000 AND hjje = 1000000 AND se = 90000"), 1);
    expect_database_and_disk_to_agree();

    office.set(disk, {{"rates", "3"}});
    press(key_enter);
    EXPECT_EQ(form.dw_main.text(1, "slv"), "3") << "the next one begins with the new rate";
    fill(form);
    form.dw_qtxm1.set_focus_at(1, "xmmc");
    // At 3 per cent 103 splits into 100 and 3, so the tax is stored as 30000.
    enter_fee("运费", "103");
    make();
    EXPECT_EQ(count("t09fpmx WHERE se = 30000"), 1);

    press(key_enter);
    // If the rates cannot be read, nothing is issued, but the form stays usable for another try.
    switchboard::answer("ReadManageData", {-1, {}, "040001"});
    expect_message("读取管理信息");
    press("Alt+M");
    EXPECT_EQ(usable(form), editing);
}

// --- The windows of the saved lists

/// The list that opens shows so many rows; the operator double-clicks one, or none.
void expect_saved_list(const QString &class_name, const QString &title, long rows, long picked)
{
    // Captures copies, because the window opens after this function has returned. The fee list
    // names its grid differently from the list of parties, and 0 picked leaves with Alt+O without
    // a choice.
    expect_window(class_name, [=](rt::window &opened) {
        auto &list = find<rt::grid>(class_name == "w_cyxx_xmlb" ? "dw_show" : "dw_bm");
        EXPECT_EQ(opened.title(), title);
        EXPECT_EQ(list.row_count(), rows);
        if (picked)
            doubleclick(list, picked, "sycs");
        else
            press("Alt+O");
    });
}

TEST_F(invoice_entry, takes_picks_from_the_whole_saved_lists_however_typing_had_narrowed_them)
{
    w_dzkj_zskj &form = open();
    form.dw_main.set_focus_at(1, "shrmc");
    type("sh");
    // The typed "sh" leaves one line in the cell's own list, yet the window has to show all three
    // parties. The third is taken although the narrowed list has no third row.
    expect_saved_list("w_cyxx_nsrsbh", "收货人信息", 3, 3);
    press("Ctrl+1");
    press("Ctrl+3"); // the carrier is the issuing unit
    form.dw_qtxm1.set_focus_at(1, "xmmc");
    EXPECT_EQ(form.dw_main.text(1, "shrmc") + form.dw_main.text(1, "shrsbh"), "北方物流120108000000002");

    type("y");
    // YF is the one set of initials with a Y; the window opened next shows three items again.
    EXPECT_EQ(gstr_datastore.ds_qtxm1.row_count(), 1);
    expect_saved_list("w_cyxx_xmlb", "费用项目信息", 3, 3);
    press("Ctrl+4");
    form.dw_main.set_focus_at(1, "dz");
    EXPECT_EQ(form.dw_qtxm1.text(1, "xmmc"), "装卸费");

    // This window closes without a choice. The row taken from the window before must not end up in
    // the consignor.
    expect_saved_list("w_cyxx_nsrsbh", "发货人信息", 1, 0);
    press("Ctrl+2");
    EXPECT_EQ(form.dw_main.text(1, "fhrmc"), "") << "an earlier pick is not taken again";
}

TEST_F(invoice_entry, a_recipient_gets_the_number_that_is_picked_for_the_same_firm)
{
    w_dzkj_zskj &form = open();
    for (const char *name : {"shrmc", "spfmc"}) form.dw_main.set(1, name, "北方物流");
    // Both hold the same outdated number. The pick corrects the consignee, and the recipient,
    // being the same firm, has to follow.
    for (const char *number : {"shrsbh", "spfsbh"}) form.dw_main.set(1, number, "120108000000099"); // mended in the list meanwhile
    form.dw_main.set_focus_at(1, "dz");
    expect_saved_list("w_cyxx_nsrsbh", "收货人信息", 3, 3);
    press("Ctrl+1");
    for (const char *number : {"shrsbh", "spfsbh"}) EXPECT_EQ(form.dw_main.text(1, number), "120108000000002") << number;
}

TEST_F(invoice_entry, offers_a_party_that_was_saved_while_it_is_open)
{
    w_dzkj_zskj &form = open();
    const auto fill_in = [](rt::window &saved) {
        for (const char *text : {"4", "广州港务", "GZGW", "440108000000002"}) {
            type(text);
            press(key_tab);
        }
        EXPECT_NE(saved.focused(), &find<rt::grid>("dw_show")) << "Tab leads on from the last cell";
        expect_question("是否保存数据？", rt::answer::yes);
        expect_message("数据保存成功！");
        press("Alt+B");
    };
    expect_window("w_cyxx_nsrsbh", [&](rt::window &) {
        // Registered within the handler of the list, since the entry window opens from there. The
        // list itself is left with Alt+O and no pick, so the new party has to be found by typing.
        expect_window("w_cyxx_nsrsbh_zjxg", fill_in);
        press("Alt+I");
        press("Alt+O");
    });
    form.dw_main.set_focus_at(1, "shrmc");
    press("Ctrl+1");

    type("gz");
    EXPECT_EQ(form.dw_main.list("shrmc")->row_count(), 1);
    press_each({key_down, key_enter});
    EXPECT_EQ(form.dw_main.text(1, "shrmc") + form.dw_main.text(1, "shrsbh"), "广州港务440108000000002");
}

TEST_F(invoice_entry, offers_what_a_colleague_has_corrected_while_it_is_open)
{
    w_dzkj_zskj &form = open();
    colleague other;
    const auto consignee = [&form] { return form.dw_main.text(1, "shrmc") + form.dw_main.text(1, "shrsbh"); };
    const struct
    {
        const char *column, *typed, *pasted;
        // The key codes of the function keys follow each other, so key_f1 + 3 is F4, which drops
        // the list down.
        std::initializer_list<int> keys;
    } ways[] = {
        {"shrmc", "shg", "", {key_down, key_enter}},
        {"shrmc", "", "上海钢铁厂2", {key_tab}},
        {"shrsbh", "310108000000003", "", {key_tab}},
        {"shrmc", "", "", {key_f1 + 3, key_down, key_down, key_enter}},
    };
    int correction = 0;
    for (const auto &[column, typed, pasted, keys] : ways) {
        for (const char *one : {"shrmc", "shrsbh"}) form.dw_main.set(1, one, "");
        form.dw_main.set_focus_at(1, column);
        // Round by round the name and the number end in the same digit, 上海钢铁厂1 with
        // 310108000000001 and so on. The third way types the number that its own round has just
        // written.
        const QString name = QString("上海钢铁厂%1").arg(++correction), number = QString("31010800000000%1").arg(correction);
        // The change comes after the focus has entered the cell and before the typing, so lines
        // loaded on entering would already be out of date.
        other.writes("UPDATE t09qtnsrsbh SET nsrmc = ?, nsrsbh = ? WHERE nsrlx = '1' AND bm = '2'", name, number);
        type(typed);
        if (*pasted) paste(pasted);
        press_each(keys);
        EXPECT_EQ(consignee(), name + number);
    }

    const QString picked = consignee();
    // Opening and leaving the lists of both cells reloads them without the party. A line that is
    // missing there is no reason to empty the invoice.
    other.writes("DELETE FROM t09qtnsrsbh WHERE nsrlx = '1' AND bm = '2'");
    press_each({key_f1 + 3, key_escape, key_tab, key_f1 + 3, key_escape, key_tab});
    EXPECT_EQ(consignee(), picked) << "who stands there already stays";

    form.dw_main.set_focus_at(1, "spfmc");
    other.writes("UPDATE t09qtnsrsbh SET nsrsbh = '120108000000009' WHERE nsrmc = '天津贸易公司'");
    paste("天津贸易公司");
    press(key_tab);
    EXPECT_EQ(form.dw_main.text(1, "spfsbh"), "120108000000009") << "of a saved consignor";
}

TEST_F(invoice_entry, saves_no_party_again_that_a_colleague_has_corrected_or_deleted_since_it_was_picked)
{
    w_dzkj_zskj &form = open();
    fill(form);
    // Empties just the parties that are picked below; the rest of the valid invoice stays.
    for (const char *column : {"shrmc", "shrsbh", "fhrmc", "fhrsbh"}) form.dw_main.set(1, column, "");
    colleague other;
    const auto pick_first = [&form](const char *column) {
        form.dw_main.set_focus_at(1, column);
        press_each({key_f1 + 3, key_down, key_enter});
    };
    pick_first("shrmc");
    pick_first("fhrmc");
    // One party is corrected and one deleted between the pick and the issuing. The invoice keeps
    // what was picked, while the saved list keeps the colleague's state: four parties less the
    // deleted one make three.
    other.writes("UPDATE t09qtnsrsbh SET nsrsbh = '110108000000009' WHERE nsrmc = '北京机电厂'");
    other.writes("DELETE FROM t09qtnsrsbh WHERE nsrmc = '天津贸易公司'");
    issue_with_fee(form);
    EXPECT_EQ(count("t09fpmx WHERE shrmc = '北京机电厂' AND shrsbh = '110108000000002' AND fhrmc = '天津贸易公司'"), 1);
    EXPECT_EQ(count("t09qtnsrsbh WHERE nsrmc = '北京机电厂' AND nsrsbh = '110108000000009'"), 1);
    EXPECT_EQ(count("t09qtnsrsbh"), 3);
}

TEST_F(invoice_entry, opens_only_as_far_as_the_disk_allows)
{
    switchboard::answer("GetClock", {-1, {}, "040001"});
    expect_message("读取当前日期和时间");
    // Not through open(), which needs a form: without the disk's clock there is none.
    rt::open_sheet("w_dzkj_zskj");
    settle();
    EXPECT_FALSE(rt::find_window("w_dzkj_zskj"));

    // The hint about the remaining numbers does not hinder the work. The limit goes back to 0 so
    // that the second opening brings its own message alone.
    gl_fpsyzs = 100;
    expect_message("发票剩余张数为 100 张！", "提示信息");
    EXPECT_EQ(usable(open()), editing);
    rt::find_window("w_dzkj_zskj")->close_window();
    gl_fpsyzs = 0;

    office.set(disk, {{"deadline", "20130501"}});
    expect_message("当前日期已经超过开票终止日期，请到税务机关修改监控管理数据！", "提示信息");
    w_dzkj_zskj &form = open();
    EXPECT_EQ(usable(form), locked);
    EXPECT_EQ(focus_of(form), "cb_exit");
    // Beyond the deadline the form opens but is given no number.
    EXPECT_TRUE(form.dw_main.text(1, "jdhm").is_null());
}

TEST_F(invoice_entry, prints_what_is_issued)
{
    w_dzkj_zskj &form = open();
    fill(form);
    issue_with_fee(form);

    expect_question("是否打印发票？", rt::answer::yes);
    expect_message("本机没有安装打印机，请先安装打印机！");
    press("Alt+P");
    // Stands in for a printer and sends the pages to a PDF file in the session's folder. The
    // variable belongs to the process, so it is unset below.
    qputenv("PRINT_TO", session.folder().toUtf8());
    expect_question("是否打印发票？", rt::answer::yes);
    expect_message("准备打印发票，请把发票代码为：" + form.dw_main.text(1, "jddm") + " 和发票号码为：" + form.dw_main.text(1, "jdhm")
                   + " 的发票放入打印机中！");
    expect_message("发票打印成功！");
    press("Alt+P");

    // Voided behind the form's back; the form has to ask for the invoice's present state before it
    // prints again.
    EXPECT_EQ(void_issued(form.dw_main.text(1, "jddm"), form.dw_main.text(1, "jdhm")).result, void_outcome::voided);
    expect_message("此张发票已经作废，不能打印！", "提示信息");
    press("Alt+P");
    qunsetenv("PRINT_TO");
    // One file from three attempts: the first found no printer, and the last was refused.
    EXPECT_EQ(QDir(session.folder()).entryList({"*.pdf"}).size(), 1);
    EXPECT_EQ(usable(form), issued);
}

TEST_F(invoice_entry, survives_any_burst_of_keys_and_clicks)
{
    rt::open_window("w_desk"); // the toolkit treats the shortcuts of a frame's sheets in a way of its own
    accept_anything([](rt::window &opened) { opened.close_window(); });
    const QString question = "是否开具发票？", keys = "Alt+M Alt+M Alt+M Alt+I Alt+D Alt+N Alt+X Return Tab Escape Down Space y 7";
    constexpr int seed = 28, bursts = 60, length = 6;
    // A fixed seed, and remainders in place of the library's distributions, whose results may
    // differ between implementations: a failing burst can be repeated.
    std::mt19937 any(seed);
    for (int burst = 0; burst < bursts; ++burst) {
        w_dzkj_zskj &form = open();
        // The burst before may have left an issued invoice, whose cells cannot be filled.
        if (form.cb_next.is_enabled()) press("Alt+N");
        fill(form);
        form.dw_qtxm1.set_focus_at(1, "xmmc");
        enter_fee("运费", "100");

        const std::array buttons {&form.cb_make, &form.cb_add, &form.cb_del, &form.cb_next};
        QStringList pressed;
        for (int i = 0; i < length; ++i) {
            // One input in five is a click. All six are queued before any is worked off, so later
            // ones arrive while earlier ones are still being handled.
            if (any() % 5 == 0) {
                uo_commandbutton &button = *buttons[any() % buttons.size()];
                pressed << button.own_name();
                queue_click(button);
            } else {
                pressed << keys.split(' ')[any() % keys.split(' ').size()];
                queue(pressed.back());
            }
        }
        settle();
        // Three of the keys in the list are Alt+M, so a burst often holds several. A second
        // question would mean that issuing had started again within the first.
        EXPECT_LE(messages().count(question), 1) << "after " << pressed.join(' ').toStdString();
    }
    // More than 12 of the 60 bursts have to issue something; with fewer, the checks below would
    // prove little.
    EXPECT_GT(count("t09fpmx"), bursts / 5) << "too few bursts have issued anything";
    // Looks for fee items without a name or without an invoice, as an interrupted or doubled
    // saving would leave them.
    EXPECT_EQ(count("t09fpmxqtxm1 f WHERE xmmc = '' OR NOT EXISTS (SELECT 1 FROM t09fpmx i WHERE i.jdhm = f.jdhm AND i.jddm = f.jddm)"), 0);
    expect_database_and_disk_to_agree();
}

TEST_F(invoice_entry, a_name_goes_on_after_a_look_elsewhere)
{
    w_dzkj_zskj &form = open();
    click(form.dw_main, 1, "shrmc");
    type("Beispiel "); // whose blank the rules drop
    look_away();
    type("Bau GmbH");
    press(key_tab);
    EXPECT_EQ(form.dw_main.text(1, "shrmc"), "Beispiel Bau GmbH");
}

/// Enters a text as people do; every way would end with it in an ordinary field. `reenter` clicks into the field once more.
QString enter_unsteadily(const QString &text, int way, const std::function<void()> &reenter)
{
    // The text needs at least two characters, because one way leaves out the last but one: for
    // "abcd" it types "abd", goes left and adds the "c". The returned words name the way in a
    // failure's message.
    const QString half = text.left(text.size() / 2), rest = text.mid(half.size());
    switch (way) {
    case 0: type(text); return "typed";
    case 1: type(half + "7"), press(key_back), type(rest); return "with a slip";
    case 2: type("19"), press("Ctrl+A"), type(text); return "begun anew";
    case 3: type(text.chopped(2) + text.back()), press(key_left), type(text[text.size() - 2]); return "with one left out";
    case 4: type(text), press(key_end), press(key_back), type(text.back()); return "with the last one again";
    // Coming back marks the 12, so the text has to replace it and not follow it.
    case 5: type("12"), press(key_tab), reenter(), type(text); return "left and entered again";
    case 6: type(half), look_away(), type(rest); return "with a look away";
    case 7: paste(text); return "pasted";
    case 8: type(half), paste(rest); return "half pasted";
    default: type("x"), look_away(), press("Ctrl+A"), paste(text); return "replaced after a look away";
    }
}

TEST_F(invoice_entry, issues_what_an_unsteady_clerk_has_meant)
{
    constexpr int invoices = 12, ways = 10;
    std::mt19937 any(38);
    const auto words = [&](int count) {
        // Words with characters that mean something in markup, SQL or shortcuts, such as &, <,
        // quotes and semicolons, to see that they come through unchanged.
        static const QStringList all {"AT&T",   "Box (2)", "M&S \"Nord\"", "Halle 7!", "a+b",         "Tor #3", "50%",
                                      "O'Hara", "x/y",     "no. 12; 13",   "<8 t>",    "Kai 4: left", "[neu]",  "上海（浦东）"};
        QStringList some;
        while (some.size() < count) some << all[any() % all.size()];
        return some.join(' ');
    };
    // Fifteen digits, the shortest length that the form accepts.
    const auto number = [&] { return QString::number(100000000000000 + any() % 899999999); };
    w_dzkj_zskj &form = open();
    for (int invoice = 0; invoice < invoices; ++invoice) {
        // The second part is filled up to two digits, 4 becoming "04", because the amount is
        // compared as text further down.
        const QString amount = QString("%1.%2").arg(100 + any() % 8000).arg(any() % 100, 2, 10, QChar('0'));
        const std::vector<std::tuple<rt::grid *, QString, QString>> meant {
            {&form.dw_main, "shrmc", words(1) + " Co"},
            {&form.dw_main, "shrsbh", number()},
            {&form.dw_main, "fhrmc", words(1) + " Ltd"},
            {&form.dw_main, "fhrsbh", number()},
            {&form.dw_main, "spfmc", words(1) + " AG"},
            {&form.dw_main, "spfsbh", number()},
            {&form.dw_main, "dz", words(2)},
            {&form.dw_main, "czch", words(1)},
            {&form.dw_main, "ccdw", "24t"},
            {&form.dw_main, "qtxm1", words(3)},
            {&form.dw_main, "bz", words(4)},
            {&form.dw_qtxm1, "xmmc", words(1)},
            {&form.dw_qtxm1, "sjje", amount},
        };
        QStringList said;
        for (const auto &[grid, column, text] : meant) {
            const auto enter = [&grid = *grid, &column = column] { click(grid, 1, column); };
            enter();
            // Notes the way for each cell, so that a failure tells how the whole invoice was
            // entered.
            said << column + " " + enter_unsteadily(text, int(any() % ways), enter);
        }
        const QString code = form.dw_main.text(1, "jddm"), jdhm = form.dw_main.text(1, "jdhm");
        expect_question("是否开具发票？", rt::answer::yes);
        expect_message("发票开具成功！", "提示信息");
        press("Alt+M");
        messages();

        invoice_on_disk on_disk;
        ASSERT_TRUE(on_disk.read(code, jdhm, false, info)) << said.join(", ").toStdString();
        for (const auto &[grid, column, text] : meant) {
            const bool is_fee = grid == &form.dw_qtxm1;
            // The amount is brought back from its four stored decimal places to the two that were
            // typed.
            const QString table = is_fee ? "t09fpmxqtxm1" : "t09fpmx", cell = column == "sjje" ? "printf('%.2f', sjje / 10000.0)" : column;
            QString saved;
            rt::sqlca.select("SELECT " + cell + " FROM " + table + " WHERE jdhm = ?", jdhm).into(saved);
            EXPECT_EQ(saved, text) << said.join(", ").toStdString();
            const rt::store &disk_rows = is_fee ? on_disk.fee_items : on_disk.main;
            const QString signed_text = disk_rows.text(1, column);
            // The same text has to stand in the data read back from the disk, so a loss between
            // the form and either store is noticed.
            EXPECT_EQ(column == "sjje" ? rt::format(disk_rows.decimal(1, column), "0.00") : signed_text, text) << "on the disk";
        }
        press("Alt+N");
    }
    expect_database_and_disk_to_agree();
}

} // namespace
