/*
 * Runs the monthly report through its window: May is reported to the transfer disk, the office
 * fetches it and answers, and the answers written back open June. Around this cycle the tests swap
 * or unplug disks, make single commands fail, kill the report midway and set the disks' clocks
 * apart. Success is judged at both ends, by what the office accepts and by what the tax-control
 * disk then holds. The last test covers the window that looks into the disk by number, by day and
 * for the remaining data.
 */
#include "ftcommon/exchange/transfer_report.h"
#include "ftexchange/w_xxjh_hzbg.h"
#include "ftexchange/w_xxjh_skpjc.h"
#include "tests/freight/reporting_client.h"

using namespace rt::testing;

namespace {

class transfer_disk_cycle : public reporting_client
{
protected:
    // The period as the window shows it, with a mark when the report button is off.
    static QString shown(const w_xxjh_hzbg &window)
    {
        return window.sle_qsrq.text() + " " + window.sle_zzrq.text() + (window.cb_bssj.is_enabled() ? "" : " disabled");
    }
    // Seven letters are enough to tell an accepted report, receive, from a refused one.
    QString fetch() { return office.fetch(transfer_disk).join(' ').left(7); }

    const QString transfer_disk = "770000000001";
};

TEST_F(transfer_disk_cycle, carries_the_taxpayer_into_the_next_month)
{
    work_through_may();
    auto &window = open<w_xxjh_hzbg>("w_xxjh_hzbg");
    EXPECT_EQ(shown(window), "2013-05-01 2013-05-31");
    // Nothing has been reported yet, so the transfer disk has no answer to write back and the
    // attempt ends in a message.
    confirm(window.cb_fxjkglsj, "读时钟配置数据密文");
    confirm(window.cb_bssj, "数据报送成功！");
    EXPECT_EQ(shown(window), "2013-05-01 2013-05-31 disabled");
    EXPECT_TRUE(window.cb_exit.has_focus());

    // Sold before the fetch, so that the new section travels with the answers to the report.
    office.sell({.disk = disk, .code = "1100999999", .first = "00000001", .count = 50});
    EXPECT_EQ(fetch(), "receive");
    expect_may_at_the_office();
    confirm(window.cb_fxjkglsj, "监控管理数据反写成功！");
    confirm(window.cb_fxfplgxx, "发票领购信息反写成功！");
    EXPECT_EQ(shown(window), "2013-06-01 2013-06-02");
    EXPECT_FALSE(window.cb_fxjkglsj.is_enabled() || window.cb_fxfplgxx.is_enabled());
    expect_june_on_the_disk();
    EXPECT_EQ(blank_invoices(), 97 + 50);
    go_to(6, 20);
    issue();
}

TEST_F(transfer_disk_cycle, a_window_that_stood_open_reports_what_is_due_now)
{
    auto &window = open<w_xxjh_hzbg>("w_xxjh_hzbg");
    go_to(5, 1);
    // On 1 May the last finished day is 30 April, which lies before the start of the period. The
    // window opened on a later day, so it has to work the dates out anew.
    confirm(window.cb_bssj, "起始日期不应该大于终止日期！");
    work_through_may();
    confirm(window.cb_bssj, "数据报送成功！");
    EXPECT_EQ(shown(window), "2013-05-01 2013-05-31 disabled");
    EXPECT_EQ(fetch(), "receive");
    expect_may_at_the_office();
}

TEST_F(transfer_disk_cycle, an_open_window_takes_no_other_tax_control_disk)
{
    auto &window = open<w_xxjh_hzbg>("w_xxjh_hzbg");
    office.plug(office.create({.taxpayer = "110108000000001", .name = "别人"}).tax_control);
    for (rt::control *button : std::initializer_list<rt::control *> {&window.cb_bssj, &window.cb_gxskpsz}) {
        expect_question("是否", rt::answer::yes);
        expect_message("税控盘被更换过，请重新启动本程序！");
        expect_message("无法连接税控盘！");
        click(*button);
        messages();
    }
    // The foreign disk must not take over the session; plugging the own one back in is enough to
    // go on, after its password.
    EXPECT_EQ(gs_skpbh, disk);
    office.plug(disk);
    expect_question("是否", rt::answer::yes);
    expect_window("w_skp_welcome", [](rt::window &) { type("88888888"), click(find("cb_ok")); });
    expect_message("税控盘时钟更新成功！");
    click(window.cb_gxskpsz);
}

TEST_F(transfer_disk_cycle, no_day_is_closed_while_only_the_tax_control_disk_is_there)
{
    work_through_may();
    auto &window = open<w_xxjh_hzbg>("w_xxjh_hzbg");
    for (const QString &one : {disk, transfer_disk}) office.unplug(one);
    expect_question("是否", rt::answer::yes);
    expect_message("请先连接税控盘！");
    expect_message("无法连接传输盘！");
    click(window.cb_bssj);
    messages();

    office.plug(disk);
    // The report must find the transfer disk missing before it changes anything on the tax-control
    // disk, so the state is compared before and after.
    const QString before = disk_state();
    expect_question("是否", rt::answer::yes);
    expect_window("w_skp_welcome", [](rt::window &) { type("88888888"), click(find("cb_ok")); });
    expect_message("无法连接传输盘！");
    click(window.cb_bssj);
    messages();
    EXPECT_EQ(disk_state(), before);
}

TEST_F(transfer_disk_cycle, shows_the_days_that_are_over)
{
    // The period ends the day before the current one. On 1 May that gives 30 April, before the
    // start, and the report is disabled.
    const std::tuple<int, int, QString> cases[] {
        {5, 31, "2013-05-01 2013-05-30"}, {5, 2, "2013-05-01 2013-05-01"}, {5, 1, "2013-05-01 2013-04-30 disabled"}};
    for (const auto &[month, day, period] : cases) {
        go_to(month, day);
        auto &window = open<w_xxjh_hzbg>("w_xxjh_hzbg");
        EXPECT_EQ(shown(window), period);
        click(window.cb_exit);
    }
    office.set(disk, {{"period_to", "00000000"}});
    expect_message("数据异常！");
    EXPECT_EQ(shown(open<w_xxjh_hzbg>("w_xxjh_hzbg")), "0000-00-00 0000-00-00 disabled");
}

TEST_F(transfer_disk_cycle, windows_close_when_the_disk_tells_no_time)
{
    for (const char *name : {"w_xxjh_hzbg", "w_xxjh_skpjc", "w_xxjh_sbsj_zx", "w_xxjh_lgfp1", "w_xxjh_zxtz_lb"}) {
        // Month 13 makes the reply an impossible date. A prepared answer serves one call, so it is
        // given anew for each window.
        switchboard::answer("GetClock", {.reply = "20131301000000"});
        expect_message("税控盘时钟异常：20131301000000 ！！");
        rt::open_window(name);
        settle();
        EXPECT_FALSE(rt::find_window(name)) << name;
    }
}

TEST_F(transfer_disk_cycle, a_report_that_fails_anywhere_is_made_again)
{
    work_through_may();
    auto &window = open<w_xxjh_hzbg>("w_xxjh_hzbg");
    // clang-format off
    const std::pair<const char *, const char *> failures[] {
        {"ReadRTCInvoice",       "读取发票监控信息块"},
        {"GetSignature",         "数据报送签名"},
        {"WriteDeclareData",     "写报送数据"},
        {"ReadInvoDetail",       "数据未完全读取！\r\n2013-05-01"},
        {"QueryInvoSection",     "税控盘"},
        {"WriteCheckInvoDetail", "写已开具发票明细"},
    };
    // clang-format on
    for (const auto &[command, message] : failures) {
        switchboard::answer(command, {.result = -1, .error = "092000"});
        confirm(window.cb_bssj, message);
        ASSERT_TRUE(window.cb_bssj.is_enabled());
        // The failure on the first day leaves a report without its details on the transfer disk,
        // and the office must not accept it.
        if (qstrcmp(command, "ReadInvoDetail") == 0) {
            EXPECT_EQ(fetch(), "refused");
        }
    }
    confirm(window.cb_bssj, "数据报送成功！");
    EXPECT_EQ(fetch(), "receive");
    expect_may_at_the_office();
}

TEST_F(transfer_disk_cycle, a_report_that_is_killed_is_made_again)
{
    work_through_may();
    const auto report = [] { return report_to_transfer_disk(QDate(2013, 5, 1), QDate(2013, 5, 31)); };
    constexpr int stride = 5;
    // Each round lets the report get five writes further before it is killed. The loop ends with
    // the run that finishes, and that one must leave a complete report despite the broken ones
    // before it.
    int writes = first_of_every(stride);
    while (is_killed(writes, report)) writes += stride;
    // Guards against passing without a kill: at least 15 writes mean that earlier rounds were cut
    // short.
    EXPECT_GE(writes, 3 * stride);
    EXPECT_EQ(fetch(), "receive");
    expect_may_at_the_office();
}

TEST_F(transfer_disk_cycle, the_details_of_each_day_can_be_written_by_themselves)
{
    work_through_may();
    const auto written = [&] { return service.of_write_fpmx_csp(gs_dkdw_dm, true, QDate(2013, 5, 20), QDate(2013, 5, 31)); };
    const auto records = [] { return switchboard::calls().filter("WriteCheckInvoDetail(" + gs_skpbh + "09"); };
    switchboard::record(true);
    EXPECT_TRUE(written());
    // Twelve days are asked for, but just the 20th, 25th and 31st have invoices. They are numbered
    // 1 to 3, without gaps for the empty days.
    ASSERT_EQ(records().size(), 3);
    for (int day = 0; day < 3; ++day) {
        QString details;
        const QDate issued = QDate(2013, 5, std::array {20, 25, 31}[day]);
        EXPECT_TRUE(disks.of_skp_readinvodetail(true, 1, issued, issued, "", "", "", details, false, info));
        EXPECT_EQ(records()[day], "WriteCheckInvoDetail(" + gs_skpbh + "090000000" + QString::number(day + 1) + details + ")");
    }

    switchboard::answer("WriteCheckInvoDetail", {.result = -1, .error = "040001"});
    expect_message("写已开具发票明细时，硬件错误！");
    EXPECT_FALSE(written());
    // Three records from the first run and the one that failed; days 2 and 3 are not tried.
    EXPECT_EQ(records().size(), 4) << "the first failure ends it";
    EXPECT_FALSE(service.of_write_fpmx_csp(gs_dkdw_dm, true, {}, QDate(2013, 5, 31)));
}

TEST_F(transfer_disk_cycle, an_old_disk_takes_no_answer_while_a_report_waits)
{
    const QString old = office.create({.taxpayer = gs_dkdw_dm, .name = "", .number = "880000000001"}).tax_control;
    office.set(old, {{"edition", "SK-SIM-1.80"}});
    office.plug(old);
    gs_skpbh = disk = old;
    log_in();
    office.reply(transfer_disk);
    go_to(6, 3);
    auto &window = open<w_xxjh_hzbg>("w_xxjh_hzbg");
    confirm(window.cb_bssj, "数据报送成功！");
    // The office's answer was on the transfer disk before the report was written. This disk takes
    // it only after the office has fetched the report.
    confirm(window.cb_fxjkglsj, "传输盘中的监控管理数据密文已失效");
    EXPECT_EQ(fetch(), "receive");
    confirm(window.cb_fxjkglsj, "监控管理数据反写成功！");
    expect_june_on_the_disk();
}

TEST_F(transfer_disk_cycle, the_clock_comes_from_the_transfer_disk_in_every_state)
{
    // clang-format off
    const std::tuple<QString, QString, QStringList> cases[] {
        {"0000", "0000", {}},
        {"C447", "C447", {}},
        {"C447", "0000", {"UpdateClock(0,1,110108123456789,20130610080000)"}},
        {"0000", "C447", {"UpdateClock(1,0,110108123456789,20130610080000)", "UpdateClock(1,1,110108123456789,20130610080000)"}},
    };
    // clang-format on
    office.clock({transfer_disk}, "2013-06-10 08:00:00", true);
    switchboard::record(true);
    for (const auto &[own_state, transfer_state, clock_calls] : cases) {
        // Sets the disk's clock back, since the round before moved it to June; otherwise the
        // window would not open with 19 May as the last day.
        office.set(disk, {{"clock_state", own_state}, {"clock", "+0"}});
        office.set(transfer_disk, {{"clock_state", transfer_state}});
        auto &window = open<w_xxjh_hzbg>("w_xxjh_hzbg");
        EXPECT_EQ(shown(window), "2013-05-01 2013-05-19");
        // The recorded calls pile up over the rounds, so only those made after this point are
        // compared.
        const qsizetype before = switchboard::calls().size();
        confirm(window.cb_gxskpsz, "税控盘时钟更新成功！");
        EXPECT_EQ(switchboard::calls().mid(before).filter("UpdateClock"), clock_calls);
        // By 10 June the day before is 9 June, but the end stays at 31 May, the end of the period.
        EXPECT_EQ(shown(window), "2013-05-01 2013-05-31");
        click(window.cb_exit);
    }
}

TEST_F(transfer_disk_cycle, the_disk_is_looked_into_by_number_by_day_and_for_all_else)
{
    issue();
    auto &window = open<w_xxjh_skpjc>("w_xxjh_skpjc");
    const auto query = [&](const QStringList &entries) {
        window.em_1.set_text(entries[0]), window.em_2.set_text(entries[1]), window.em_3.set_text(entries[2]);
        click(window.cb_query);
        return window.mle_result.text();
    };
    // clang-format off
    const std::tuple<QStringList, QString, rt::control *> refused[] {
        {{"110013173",  "1",        "1"},        "发票代码长度为 10 位数字！",         &window.em_1},
        {{"1100131730", "1",        "1"},        "发票起始号码长度为 8 位数字！",      &window.em_2},
        {{"1100131730", "00100001", ""},         "发票终止号码长度为 8 位数字！",      &window.em_3},
        {{"1100131730", "00100002", "00100001"}, "发票起始号码不能大于发票终止号码！", &window.em_2},
        {{"1100131730", "00100001", "00165535"}, "发票起止号码错误！",                 &window.em_2},
    };
    // clang-format on
    for (const auto &[entries, message, field] : refused) {
        expect_message(message, "错误信息");
        EXPECT_EQ(query(entries), "");
        EXPECT_TRUE(field->has_focus());
    }
    const QString by_number = query({"1100131730", "00100001", "00165534"});
    EXPECT_TRUE(by_number.startsWith("发票起始号码为：00100001 终止号码为：00165534 的数据信息"));
    EXPECT_TRUE(by_number.contains("110013173000100001"));

    click(window.rb_fprq);
    click(window.cb_query);
    EXPECT_TRUE(window.mle_result.text().startsWith("发票开具起始日期为：2013-05-20 终止日期为：2013-05-20"));
    // The heading differs, but both ways must find the same invoice, so the ends of the two texts
    // are compared.
    EXPECT_TRUE(window.mle_result.text().endsWith(by_number.right(400)));
    expect_message("起始日期不能晚于终止日期！");
    // The three fields serve as dates in this mode; the second and third are start and end.
    query({"", "2013-05-21", "2013-05-20"});
    expect_message("日期错误！");
    query({"", "2013-05-21", ""});

    click(window.rb_qtxx);
    EXPECT_TRUE(window.rb_fprq.checked() && !window.em_2.is_enabled());
    switchboard::answer("QueryInvoSection", {.result = -1, .error = "09D106"});
    click(window.cb_query);
    // The failed section query must not stop the listing: it still begins with block 01 and runs
    // to block 04. The dot has to match line breaks, as other blocks lie between.
    EXPECT_TRUE(window.mle_result.text().contains(QRegularExpression(
        "^监控管理数据\\R01\\w+\\R\\R用户基本登记信息.*税种税目数据\\R04\\w+\\R$", QRegularExpression::DotMatchesEverythingOption)));
}

} // namespace
