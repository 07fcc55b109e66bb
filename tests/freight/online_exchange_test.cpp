/*
 * Takes the exchange windows and their uo_internet object through transfers with a server and
 * proxies that run for the test. The first tests report a month's invoices: the details go up, the
 * control data comes down and is written to the disk, which opens the next month. Others break
 * these steps one at a time, buy sections of invoices and fetch notices, and look for the outcome
 * in the database, on the disk or at the office. The last ones call the message writers and
 * readers on plain files, without a server.
 */
#include "ftcommon/exchange/disk_messages.h"
#include "ftcommon/helpers/work_folder.h"
#include "ftexchange/w_notice_detail.h"
#include "ftexchange/w_xxjh_hzbg.h"
#include "ftexchange/w_xxjh_lgfp.h"
#include "ftexchange/w_xxjh_sbsj_zx.h"
#include "ftexchange/w_xxjh_zxtz_lb.h"
#include "fthelp/w_cssz.h"
#include "runtime/core/text.h"
#include "tests/freight/reporting_client.h"
#include "tests/outside/running_proxy.h"
#include "tests/outside/running_server.h"
#include "tests/samples/agreement.h"

#include <QFile>

using namespace rt::testing;

namespace {

// Where requests and replies lie during an exchange; a finished one leaves it empty.
const QString work = own_work_folder(gs_temp_folder);

// A reporting client with a server of its own for each test, so that settings and faults end with
// the test.
class online_exchange : public reporting_client
{
protected:
    online_exchange()
    {
        rt::make_folder("backup");
        server.set("BackupPath", "backup");
    }

    static QString of_database(const QString &sql)
    {
        QString text;
        EXPECT_TRUE(rt::sqlca.select(sql).into(text));
        return text;
    }
    // Two counts, as in "3 2" for three notices listed and two bodies; a body is stored when its
    // notice is read.
    static QString notices_stored()
    {
        return of_database("SELECT (SELECT count(*) FROM tsktzlb) || ' ' || (SELECT count(*) FROM tsktzmx)");
    }

    // section holds the code, the first number and the last number, in this order.
    static void enter_section(w_online_purchase &window, const QStringList &section)
    {
        window.em_fpdm.set_text(section[0]), window.em_fphm_qs.set_text(section[1]), window.em_fphm_zz.set_text(section[2]);
    }

    static void test_connection(const QString &message)
    {
        // Announced before the window opens, since the steps run while open_response is showing
        // it; they have to end with the exit button.
        expect_window<w_cssz>("w_cssz", [&](w_cssz &window) {
            expect_message(message);
            click(window.cb_internet_test);
            click(window.cb_exit);
        });
        rt::open_response("w_cssz", "0201");
        messages();
    }

    static void go_through(const QString &type, const running_proxy &proxy, const QString &password)
    {
        // Starts from the stored settings and changes the proxy and the login alone, so the
        // server's address and ports stay.
        exchange_settings settings = exchange_settings::read(nvo_profile());
        settings.proxy_type = type, settings.proxy_host = "127.0.0.1", settings.proxy_port = QString::number(proxy.port);
        settings.user_name = running_proxy::user, settings.password = password;
        EXPECT_TRUE(settings.write(nvo_profile()));
    }

    running_server server;
};

TEST_F(online_exchange, upload_and_download_carry_the_taxpayer_into_the_next_month)
{
    work_through_may();
    auto &behind = open<w_xxjh_hzbg>("w_xxjh_hzbg");
    auto &window = open<w_xxjh_sbsj_zx>("w_xxjh_sbsj_zx");
    EXPECT_EQ(window.sle_zzrq.text(), "0000-00-00");
    expect_question("是否上传 2013-05-01 至 2013-05-31 的发票明细数据？", rt::answer::no);
    click(window.cb_upload);
    confirm(window.cb_upload, "上传发票明细数据成功！");
    EXPECT_EQ(window.sle_qsrq.text() + window.sle_zzrq.text(), "2013-05-012013-05-31");
    expect_may_at_the_office();
    confirm(window.cb_download, "下载监控管理数据成功！");
    expect_june_on_the_disk();
    EXPECT_EQ(rt::files_in(work, "*"), QStringList());

    // The window opened earlier has to follow to the new period too, not just the one that made
    // the exchange.
    EXPECT_EQ(behind.sle_qsrq.text(), "2013-06-01");

    // A period runs to the day before today. On 1 June that is 31 May, which lies before the start
    // on 1 June and is refused; on 20 June it is 19 June.
    go_to(6, 1);
    expect_message("起始日期不应该大于终止日期！");
    click(window.cb_upload);
    go_to(6, 20);
    expect_question("2013-06-01 至 2013-06-19", rt::answer::no);
    click(window.cb_upload);
    issue();
}

TEST_F(online_exchange, a_report_that_breaks_off_anywhere_is_made_again)
{
    work_through_may();
    auto &window = open<w_xxjh_sbsj_zx1>("w_xxjh_sbsj_zx1");
    expect_question("是否网上抄报 2013-05-01 至 2013-05-31 的数据？", rt::answer::no);
    click(window.cb_bssj);
    // From here the report is broken at one step after another, from trusting the server to
    // writing the control data to the disk. Each click starts the report anew and has to get as
    // far as the next break, so nothing left by a failed one may stand in its way.
    server.set_transfer("CaFile", "");
    confirm(window.cb_bssj, "客户端与服务器交互信息失败！");
    EXPECT_TRUE(rt::file_exists(work + "/Upload.Xml"));
    EXPECT_EQ(QFile::permissions(rt::path(work)) & (QFile::ReadGroup | QFile::ExeGroup | QFile::ReadOther | QFile::ExeOther), 0)
        << "others could read the invoices";
    server.set_transfer("CaFile", certificate::file);
    switchboard::answer("ReadInvoDetail", {.result = -1, .error = "040001"});
    confirm(window.cb_bssj, "数据未完全读取！\r\n2013-05-01");
    switchboard::answer("ReadInvoDetail", {.reply = "details that the disk did not sign"});
    confirm(window.cb_bssj, "报送数据校验不符，请重新报送！");
    // The 1 makes the fault strike once, so the next click gets past it.
    server.fault("JKHCQQ=close:1");
    confirm(window.cb_bssj, "客户端与服务器交互信息失败！");
    switchboard::answer("SendCtlData", {.result = -1, .error = "092000"});
    confirm(window.cb_bssj, "回送监控管理数据");

    // Without a count the fault lasts. By this message the disk already has its control data, so
    // its failure is not told and the report counts as done.
    server.fault("JKHCCG=status");
    confirm(window.cb_bssj, "网上抄报数据成功！");
    expect_may_at_the_office();
    expect_june_on_the_disk();
}

TEST_F(online_exchange, no_day_is_closed_while_the_report_cannot_be_written)
{
    work_through_may();
    const QString before = disk_state();
    auto &window = open<w_xxjh_sbsj_zx>("w_xxjh_sbsj_zx");
    // A plain file in the folder's place makes it impossible to write the report. The disk has to
    // stay as it was, so that the same days can be reported once the file is gone.
    rt::write_file(work, "no folder");
    confirm(window.cb_upload, "打开文件失败！");
    EXPECT_EQ(disk_state(), before);
    rt::remove_file(work);
    confirm(window.cb_upload, "上传发票明细数据成功！");
    expect_may_at_the_office();
}

TEST_F(online_exchange, a_report_that_is_killed_is_made_again)
{
    auto &window = open<w_xxjh_sbsj_zx1>("w_xxjh_sbsj_zx1");
    uo_internet &exchange = window.ole_inet;
    // The three steps of a report in their order; the chain stops at the first that fails or is
    // killed.
    const auto report = [&] {
        return exchange.of_uploadfpmx("2", false, false) && exchange.of_uploadjksj_request("2", false, false)
            && exchange.of_uploadjksj_response("2", false, false);
    };
    for (int month = 5; month < 9; ++month) {
        go_to(month, 20);
        issue();
        go_to(month + 1, 3);
        constexpr int stride = 8; // a report takes some thirty writes
        // Months 5 to 8 give the bases 0, 8, 16 and 24, so the four kills are spread over the
        // whole run of writes, one to each stride, wherever first_of_every puts the offset.
        is_killed(stride * (month - 5) + first_of_every(stride), report);

        confirm(window.cb_bssj, "网上抄报数据成功！");
        // The database counts in ten-thousandths and the office in hundredths, hence the division:
        // 180.18 is 1801800 in the one and 18018 in the other. Equal sums show that the repeated
        // report neither lost an invoice nor counted one twice.
        EXPECT_EQ(at_office("SELECT printf('%d', sum(positive)) FROM report"),
                  in_database("SELECT printf('%d', sum(hjje) / 100) FROM t09fpmx"));
        EXPECT_EQ(rt::files_in(work, "*"), QStringList());
    }
}

TEST_F(online_exchange, every_fault_is_told_and_changes_nothing)
{
    const QString id = office.notice({.title = "通知", .body = "正文"});
    // The object is called directly so that a flow can begin at a chosen message, which is its key
    // below. The upload and download flags leave out steps: JKHCQQ starts without sending the
    // details, GPXPCG without a new application.
    uo_internet &exchange = open<w_xxjh_sbsj_zx>("w_xxjh_sbsj_zx").ole_inet;
    // clang-format off
    const QMap<QString, std::function<bool()>> flows {
        {"KPXXSC", [&] { return exchange.of_internet_upload_fpmx("1", /*ab_upload=*/true, /*ab_download=*/true, true, false); }},
        {"JKHCQQ", [&] { return exchange.of_internet_upload_fpmx("1", /*ab_upload=*/false, /*ab_download=*/true, true, false); }},
        {"GPXPQQ", [&] { return exchange.of_internet_buy_invoice("1", {"1100999999", "00000001", "00000050"}, "", /*ab_upload=*/true, /*ab_download=*/true, true, false); }},
        {"GPXPCG", [&] { return exchange.of_internet_buy_invoice("1", {}, "", /*ab_upload=*/false, /*ab_download=*/true, true, false); }},
        {"HQTZLB", [&] { return exchange.of_internet_download_tzlb("1", true, false); }},
        {"HQTZNR", [&] { return exchange.of_internet_download_tzmx("1", "09", id, "", "", "", true, false); }},
    };
    // typed are the flows whose reply is checked for its invoice type, so an empty reply fails on
    // the type; HQTZNR fails on its id instead. A row below gives a fault, the messages it is
    // tried on and the text the operator is told.
    const QStringList all = flows.keys(), typed {"KPXXSC", "JKHCQQ", "GPXPQQ", "HQTZLB"};
    const std::tuple<QString, QStringList, QString> faults[] {
        {"refuse",   all,                            "服务器拒绝！"},
        {"error",    all,                            "服务器拒绝！"},
        {"nofile",   all,                            "文件不存在！"},
        {"nozip",    all,                            "文件解压失败！"},
        {"status",   all,                            "客户端与服务器交互信息失败！"},
        {"close",    all,                            "客户端与服务器交互信息失败！"},
        {"empty",    typed,                          "返回的发票类型代码错误！"},
        {"empty",    {"HQTZNR"},                     "返回的ＩＤ值错误！"},
        {"type",     typed,                          "返回的发票类型代码错误！"},
        {"taxpayer", {"KPXXSC", "JKHCQQ", "GPXPQQ"}, "客户端与服务器交互信息失败！"},
        {"taxpayer", {"HQTZLB"},                     "返回的纳税人识别号错误！"},
        {"office",   {"HQTZLB"},                     "返回的主管税务机关代码错误！"},
        {"id",       {"HQTZNR"},                     "返回的ＩＤ值错误！"},
        {"text",     {"JKHCQQ"},                     "写入发票监控信息块"},
        {"text",     {"GPXPQQ"},                     "录入发票信息"},
        {"base64",   {"HQTZNR"},                     "解码失败！"},
        {"hang",     {"KPXXSC"},                     "客户端与服务器交互信息失败！"},
    };
    // clang-format on
    office.set(disk, {{"declared_to", "20130519"}}); // else the first report closes its days
    const QString before = disk_state();
    for (const auto &[fault, subjects, message] : faults)
        for (const QString &subject : subjects) {
            SCOPED_TRACE((subject + "=" + fault).toStdString());
            // Shortened for the one fault that has to be waited out, and set to 30 after the loop.
            if (fault == "hang") server.set_transfer("StallSeconds", "1");
            server.fault(subject + "=" + fault + ":1");
            expect_message(message);
            // A subject in the table has to be a key of flows: for any other the const map returns
            // an empty function, and calling that throws.
            EXPECT_FALSE(flows[subject]());
            messages();
        }
    server.set_transfer("StallSeconds", "30");
    // Type 3 is refused as a parameter. With ib_test set the same call goes through to the server,
    // as the server's own refusal shows.
    expect_message("参数错误！");
    EXPECT_FALSE(exchange.of_uploadfpmx("3", true, true));
    exchange.ib_test = true; // its own type counts, whatever is asked for
    server.fault("KPXXSC=refuse:1");
    expect_message("服务器拒绝！");
    EXPECT_FALSE(exchange.of_uploadfpmx("3", true, true));
    exchange.ib_test = false;
    server.stop();
    for (const auto &flow : flows) {
        expect_message("无法连接服务器！");
        EXPECT_FALSE(flow());
    }
    // With the fourth argument false no box is expected; the failure shows in the result alone.
    EXPECT_FALSE(exchange.of_internet_upload_fpmx("2", /*ab_upload=*/true, /*ab_download=*/true, false, false));
    EXPECT_EQ(disk_state(), before);
    EXPECT_EQ(notices_stored(), "0 0");
}

TEST_F(online_exchange, each_kind_of_proxy_leads_to_the_server_and_none_feigns_it)
{
    const running_proxy http = running_proxy::http(), http_with_login = running_proxy::http("BasicAuth clerk secret");
    // ConnectPort 0 admits no tunnel, so plain requests pass through this proxy and encrypted ones
    // do not.
    const running_proxy without_tunnels = running_proxy::http("ConnectPort 0");
    const running_proxy socks = running_proxy::socks5(false), socks_with_login = running_proxy::socks5(true);
    const std::pair<const char *, const running_proxy *> working[] {{"http", &http}, {"SOCK5", &socks}, {"SOCK5", &socks_with_login}};
    work_through_may();
    auto &window = open<w_xxjh_sbsj_zx>("w_xxjh_sbsj_zx");
    for (const auto &[type, proxy] : working) {
        go_through(type, *proxy, "secret");
        test_connection("恭喜，已成功连接服务器！");
        confirm(window.cb_upload, "上传发票明细数据成功！");
    }
    confirm(window.cb_download, "下载监控管理数据成功！");
    expect_june_on_the_disk();

    // A wrong password has to end in failure, not in a connection that goes round the proxy.
    go_through("SOCK5", socks_with_login, "wrong");
    confirm(window.cb_download, "无法连接服务器！");
    go_through("HTTP", http_with_login, "secret"); // the settings know a login for SOCK5 alone
    test_connection("使用普通端口号无法连接服务器！");
    // Given the login directly, the transfer control does get through the same proxy, so the
    // failure above comes from what the settings pass on.
    transfer_control control;
    control.setproxyservertype(0, running_proxy::user, "secret");
    control.setproxyipport("127.0.0.1", http_with_login.port);
    EXPECT_TRUE(control.getssltofile(server.host, server.https_port, "/download/upgrade.Zip", "index"));
    go_through("HTTP", without_tunnels, "");
    test_connection("使用加密端口号无法连接服务器！");

    // A proxy still accepts connections when the server is gone, and an HTTP one may answer with
    // an error page of its own. Neither counts as having reached the server.
    server.stop();
    test_connection("使用普通端口号无法连接服务器！");
    for (const auto &[type, proxy] : working) {
        go_through(type, *proxy, "secret");
        test_connection("使用普通端口号无法连接服务器！");
    }
}

TEST_F(online_exchange, a_missing_setting_leads_to_its_field)
{
    auto &window = open<w_xxjh_sbsj_zx>("w_xxjh_sbsj_zx");
    // A port that is no number is treated like an empty one. After the message the settings window
    // opens with the focus in that field, so the right port can be typed at once.
    server.set("SSLPort", "abc");
    expect_question("是否下载监控管理数据？", rt::answer::yes);
    expect_message("加密端口号不能为空！", "错误信息");
    expect_window<w_cssz>("w_cssz", [&](w_cssz &settings) {
        EXPECT_TRUE(settings.em_internet_sslport.has_focus());
        type(QString::number(server.https_port));
        expect_message("恭喜");
        click(settings.cb_internet_test);
        expect_message("数据保存成功！");
        click(settings.cb_internet_save);
        click(settings.cb_exit);
    });
    click(window.cb_download);
    // The first click went no further than the settings, so the download needs a second one.
    confirm(window.cb_download, "下载监控管理数据成功！");
}

TEST_F(online_exchange, a_section_is_bought_in_one_step_or_applied_for)
{
    auto &one_step = open<w_xxjh_lgfp1>("w_xxjh_lgfp1");
    // clang-format off
    const std::tuple<QStringList, QString, rt::control *> refused[] {
        {{"110099999",  "",         ""},         "发票代码长度错误！",                 &one_step.em_fpdm},
        {{"1100999999", "1",        ""},         "发票号码长度错误！",                 &one_step.em_fphm_qs},
        {{"1100999999", "00000100", "100"},      "发票号码长度错误！",                 &one_step.em_fphm_zz},
        {{"1100999999", "00000100", "00000099"}, "发票起始号码不能大于发票终止号码！", &one_step.em_fphm_qs},
    };
    // clang-format on
    for (const auto &[section, message, field] : refused) {
        // The refused sections are a code of 9 digits, a first and a last number that are too
        // short, and a range running backwards from 100 to 99. The focus has to land on the field
        // at fault.
        enter_section(one_step, section);
        expect_message(message, "提示信息");
        click(one_step.cb_lgfp);
        EXPECT_TRUE(field->has_focus());
    }
    // Sold for this disk but not yet loaded, so these 7 stay out of the count for now. Buying 101
    // to 150 online adds 50 to the 100 blank ones.
    office.sell({.disk = disk, .code = "1100888888", .first = "00000001", .count = 7});
    enter_section(one_step, {"1100999999", "00000101", "00000150"});
    confirm(one_step.cb_lgfp, "网上购买发票成功！");
    EXPECT_EQ(blank_invoices(), 150);
    confirm(one_step.cb_lgfp, "该号段发票不可供应！");
    click(one_step.cb_exit);

    auto &two_steps = open<w_xxjh_lgfp>("w_xxjh_lgfp");
    // 150 belongs to the section just bought, so the range is refused as a whole, although 151 is
    // free and is granted alone below.
    enter_section(two_steps, {"1100999999", "00000150", "00000151"});
    confirm(two_steps.cb_upload, "该号段发票不可供应！");
    enter_section(two_steps, {"1100999999", "00000151", "00000151"});
    confirm(two_steps.cb_upload, "申请发票领购信息成功！");
    confirm(two_steps.cb_download, "下载发票领购信息成功！");
    EXPECT_EQ(two_steps.em_fpdm.text(), "");
    // Downloading in the second step does not put the section on the disk. Invoice 151 arrives
    // with the load, together with the 7 sold earlier.
    EXPECT_EQ(blank_invoices(), 150);
    office.load(disk);
    EXPECT_EQ(blank_invoices(), 150 + 7 + 1);
}

TEST_F(online_exchange, an_ordered_section_comes_by_transfer_disk_and_follows_the_older_one)
{
    // Leaves the old section a single invoice, so that the two issues below cross over: the first
    // uses up the old section, the second takes 00000501 from the new one.
    device::disk_file(disk).tables().execute("UPDATE section SET count = 1");
    auto &order = open<w_xxjh_lgfp>("w_xxjh_lgfp");
    enter_section(order, {"1100999999", "00000501", "00000510"});
    confirm(order.cb_upload, "申请发票领购信息成功！");
    click(order.cb_exit);

    office.reply("770000000001");
    go_to(5, 22);
    confirm(open<w_xxjh_hzbg>("w_xxjh_hzbg").cb_fxfplgxx, "发票领购信息反写成功！");
    issue();
    issue();
    EXPECT_EQ(main.text(1, "jddm") + main.text(1, "jdhm"), "110099999900000501");
    EXPECT_EQ(on_disk("SELECT printf('%s %d/%d', bought, used, count) FROM section"), QStringList({"20130520 1/1", "20130522 1/10"}));
    expect_database_and_disk_to_agree();
}

TEST_F(online_exchange, notices_are_listed_read_and_kept)
{
    // Line ends, leading blanks, markup characters, a rare character and a length above 3000 all
    // have to come through the message and the database unchanged.
    const QString body = "各纳税人：\r\n  A&B <镕> \"注意\"。" + QString("长").repeated(3000);
    const auto read = [](w_xxjh_zxtz_lb &list, long row, const QString &text) {
        expect_window<w_notice_detail>("w_xxjh_zxtz_mx", [&](w_notice_detail &detail) {
            EXPECT_EQ(detail.dw_show.text(1, "xzbz"), text);
            EXPECT_EQ(detail.dw_show.text(1, "fbjg_mc"), "示范区国家税务局");
            click(detail.cb_back);
        });
        click(list.dw_show, row, "bt");
        messages();
    };
    // Of the three notices up to 21 May two are listed: the one that names no taxpayer and the one
    // for this client. The later one stands first, so row 2 is the long one.
    office.notice({.title = "第一号", .body = body});
    office.notice({.title = "别人的", .body = "", .taxpayer = "110108000000001"});
    go_to(5, 21);
    office.notice({.title = "第二号 > '空'", .body = "", .taxpayer = gs_dkdw_dm});
    auto &list = open<w_xxjh_zxtz_lb>("w_xxjh_zxtz_lb");
    ASSERT_EQ(list.dw_show.row_count(), 2);
    EXPECT_EQ(list.dw_show.text(1, "bt"), "第二号 > '空'");
    // Fails once: a notice whose body did not arrive has to stay unread.
    server.fault("HQTZNR=status:1");
    expect_message("客户端与服务器交互信息失败！");
    click(list.dw_show, 2, "bt");
    EXPECT_EQ(of_database("SELECT max(sfyd) FROM tsktzlb"), "0");
    read(list, 2, body);
    read(list, 1, "");
    // Now the fault lasts, so the texts read below can come only from the database, where the
    // first reading put them.
    server.fault("HQTZNR=status");
    read(list, 2, body);
    read(list, 1, "");
    click(list.cb_exit);

    go_to(5, 25);
    office.notice({.title = "第三号", .body = ""});
    go_to(5, 21); // only the first list is asked for by days, later ones by the latest id
    auto &again = open<w_xxjh_zxtz_lb>("w_xxjh_zxtz_lb");
    // The new notice stands alone in the list, while the database keeps all three notices and the
    // two bodies read so far.
    EXPECT_EQ(again.dw_show.row_count(), 1);
    EXPECT_EQ(notices_stored(), "3 2");
}

TEST_F(online_exchange, notices_that_are_known_are_passed_over_and_a_failed_save_is_told)
{
    const QString known = office.notice({.title = "另一纳税人已下载", .body = "正文"});
    office.notice({.title = "新", .body = ""});
    const auto write = [](const QString &sql) { EXPECT_TRUE(rt::sqlca.finish(rt::sqlca.execute(sql))); };
    // This notice is stored beforehand, in the list under another taxpayer and among the bodies
    // with a title but no text.
    write("INSERT INTO tsktzlb (fplx, id, nsrsbh) VALUES ('09', '" + known + "', 'other')");
    write("INSERT INTO tsktzmx (fplx, id, bt) VALUES ('09', '" + known + "', 'kept')");
    // SQLite reports an overflow for abs of the smallest integer, which makes the insert of this
    // one notice fail. The number is written as a subtraction because its digits alone exceed the
    // integer range and would be read as a real.
    write("CREATE TRIGGER full BEFORE INSERT ON tsktzlb WHEN new.bt = '新' BEGIN SELECT abs(-9223372036854775807 - 1); END");
    expect_message("数据保存失败！", "出错信息");
    uo_internet &exchange = open<w_xxjh_zxtz_lb>("w_xxjh_zxtz_lb").ole_inet;
    write("DROP TRIGGER full");
    EXPECT_TRUE(exchange.of_internet_download_tzlb("2"));
    EXPECT_TRUE(exchange.of_internet_download_tzmx("2", "09", known, "", "", ""));
    EXPECT_EQ(notices_stored(), "2 1");
    // The row that was there keeps its title and gains the body, whose two characters take four
    // bytes in GBK.
    EXPECT_EQ(of_database("SELECT bt || length(tzmx) FROM tsktzmx"), "kept4");

    // Opened with the type alone and no id, the window has no notice to read.
    expect_message("读取数据失败！", "错误信息");
    rt::open_response("w_xxjh_zxtz_mx", "09");
}

TEST_F(online_exchange, what_an_earlier_archive_left_is_never_the_reply)
{
    auto &window = open<w_xxjh_sbsj_zx>("w_xxjh_sbsj_zx");
    // A folder under the reply's name, in other letter case, and a stray file are in the way; the
    // download has to clear them and still find its own reply.
    rt::make_folder(work + "/download.xml/deep");
    rt::write_file(work + "/more", "than the reply");
    confirm(window.cb_download, "下载监控管理数据成功！");
    EXPECT_FALSE(rt::file_exists(work + "/more"));
    // A reply that reports success lies ready. When the archive from the server lacks the file,
    // this old one must not be taken for it.
    rt::write_text(work + "/Download.Xml", R"(<business id="RESPONES"><result><data name="returnCode" value="00"/></result></business>)");
    server.fault("GPXPCG=nofile");
    expect_message("文件不存在！");
    EXPECT_FALSE(window.ole_inet.of_uploadgpgl_response("2", {}, true, true));
}

TEST_F(online_exchange, a_link_in_place_of_the_own_folder_goes_alone)
{
    rt::make_folder("elsewhere");
    rt::write_file("elsewhere/letter", "precious");
    // Noted because the work folder is closed to other users: if the link were followed, these
    // rights would change and the cleaning up would delete the letter.
    const auto rights = QFile::permissions(rt::path("elsewhere"));
    ASSERT_TRUE(QFile::link(rt::path("elsewhere"), rt::path(work)));
    work_through_may();
    confirm(open<w_xxjh_sbsj_zx>("w_xxjh_sbsj_zx").cb_upload, "上传发票明细数据成功！");
    EXPECT_EQ(rt::files_in("elsewhere", "*"), QStringList("letter"));
    EXPECT_EQ(QFile::permissions(rt::path("elsewhere")), rights);
}

TEST_F(online_exchange, downloads_go_into_the_own_folder)
{
    uo_internet &exchange = open<w_xxjh_sbsj_zx>("w_xxjh_sbsj_zx").ole_inet;
    EXPECT_TRUE(
        exchange.of_downloadhttpfile(QString("http://localhost:%1/download/upgrade.Zip").arg(server.http_port), "index", true, true));
    EXPECT_TRUE(rt::file_exists(work + "/index"));
    expect_message("文件下载失败！");
    EXPECT_FALSE(exchange.of_downloadsslfile("service", true, true));
}

// --- Messages

TEST(business_messages, requests_have_their_exact_text)
{
    const session installation;
    const auto written = [] { return rt::from_gbk(rt::read_file("request").value_or("")); };
    // The values show what the writers have to keep: the ampersand is escaped, type 9 is padded to
    // 009, trailing blanks stay, and an empty value is still written.
    QString report = "<?xml version=\"1.0\" encoding=\"gbk\"?>\r<business id=\"KPXXSC\" comment=\"开票信息上传\">\r"
                     "\t<body count=\"1\" skph=\"66\" nsrsbh=\"A&amp;B\">\r\t\t<group xh=\"1\">\r";
    for (const auto &[name, value] :
         {std::pair("fplx_dm", "009"), {"sq", "1"}, {"fpmx", "2  "}, {"fpdxx", "3"}, {"fphz", "4"}, {"szfphz", "5"}, {"qtxx", ""}})
        report += QString("\t\t\t<data name=\"%1\" value=\"%2\"/>\r").arg(name, value);
    report += "\t\t</group>\r\t</body>\r</business>";

    // The two writers differ in their line ends: the first uses a bare carriage return and adds
    // one after the last tag, the second uses both characters and adds none. replace changes
    // report itself, so the first comparison has to come before it.
    EXPECT_TRUE(of_write_xml_uploadfpmx("request", {"66", "A&B"}, 9, {"1", "2  ", "3", "4", "5"}, true));
    EXPECT_EQ(written(), report + "\r");
    EXPECT_TRUE(of_write_xml_uploadfpmx1("request", {"66", "A&B"}, 9, {"1", "2  ", "3", "4", "5"}, true));
    EXPECT_EQ(written(), report.replace("\r", "\r\n"));
    EXPECT_TRUE(of_write_xml_downloadconfig("request", true));
    EXPECT_EQ(written(), "<?xml version=\"1.0\" encoding=\"GBK\"?>\r\n<business id=\"XZPZWJ\" comment=\"下载配置文件\"/>");
}

TEST(business_messages, a_reply_counts_only_where_it_answers_this_disk)
{
    const session installation;
    const auto body = [](const QString &disk, const QString &group, const QString &code) {
        return QString(R"(<BODY skph="%1" nsrsbh="N"><group xh="%2"><data name="returnCode" value="%3"/></group></BODY>)")
            .arg(disk, group, code);
    };
    // The last group 1 for disk 66 decides: 00 follows 01, and the 02 for disk 67 does not count.
    // BODY may be in capitals, while business, its id and returnCode have to match exactly. The
    // 20,000 nested tags have to give an empty code and not exhaust the stack.
    const QString head = R"(<business id="JKHCQQ">)", tail = "</business>", whole = head + body("66", "1", "00") + tail;
    // clang-format off
    const std::pair<QString, QString> cases[] {
        {head + body("66", "1", "01") + body("66", "1", "00") + body("67", "1", "02") + tail, "00"},
        {head + body("66", "2", "00") + tail,                                                 ""},
        {QString(whole).replace("business", "Business"),                                      ""},
        {QString(whole).replace("JKHCQQ", "KPXXSC"),                                          ""},
        {QString(whole).replace("returnCode", "returncode"),                                  ""},
        {head + QString("<body>").repeated(20'000) + tail,                                    ""},
    };
    // clang-format on
    reply_message reply;
    // The cases share one reply, so an empty code also shows that the reader drops what the case
    // before had left.
    const auto code_of = [&](const QString &text) {
        rt::write_text("reply", text);
        EXPECT_TRUE(of_read_xml_uploadjksj_request("reply", {"66", "N"}, reply, true));
        return reply.code;
    };
    for (const auto &[text, code] : cases) EXPECT_EQ(code_of(text), code) << text.left(200).toStdString();
    // No proper beginning of a good reply yields a code, not even one cut off after the 00: the
    // message has to be complete.
    for (int length = 0; length < whole.size(); ++length) EXPECT_EQ(code_of(whole.left(length)), "") << length;

    rt::write_text("reply", head + "<body skph=\"66\" nsrsbh=\"N\"><group xh=\"1\"><data name=\"returnMessage\" value=\""
                                + QString("长").repeated(2'000'000) + "\"/></group></body>" + tail);
    EXPECT_TRUE(of_read_xml_uploadjksj_request("reply", {"66", "N"}, reply, true));
    EXPECT_EQ(reply.message.size(), 1000) << "a box has to hold it";

    // The second notice has no SFBD and must not inherit the 1 of the first. The 00 inside jbxx is
    // not taken as the code, so the three joined texts give just the id, 2.
    rt::write_text("reply", R"(<business id="HQTZLB"><tzlbs><tz><data name="ID" value="1"/><data name="SFBD" value="1"/></tz>)"
                            R"(<tz><data name="ID" value="2"/></tz></tzlbs><jbxx><data name="returnCode" value="00"/></jbxx></business>)");
    ASSERT_TRUE(of_read_xml_downloadtzlb("reply", reply, true));
    EXPECT_EQ(reply.code + reply.notices.at(1)["ID"] + reply.notices.at(1)["SFBD"], "2");
}

} // namespace
