#include "ftcommon/disk/device_errors.h"
#include "ftcommon/disk/nvo_skpcmd.h"
#include "globals.h"
#include "outside/switchboard/switchboard.h"
#include "runtime/testing/testing.h"

#include <QRegularExpression>

#include <gtest/gtest.h>

using switchboard::answer;

/// The disks answer what each test scripts; nothing is plugged in.
class disk_commands : public testing::Test
{
protected:
    disk_commands()
    {
        switchboard::reset();
        switchboard::record(true);
    }
    ~disk_commands() override { switchboard::reset(); }

    rt::testing::session session;
    nvo_skpcmd disks;
    QString reply = "earlier", info = "earlier";
};

static const switchboard::scripted no_connection {-2};

static switchboard::scripted refusal(const char *code) { return {-1, {}, code}; }

TEST_F(disk_commands, a_lost_connection_is_tried_three_times_and_told)
{
    answer("GetInvoStatus", no_connection, 3);
    answer("GetCurStatus", {0, "0000000000000000"}, 3);
    rt::testing::expect_message("查询发票状态，通讯错误！", "提示信息");
    EXPECT_FALSE(disks.of_skp_getinvostatus(true, "1100123456", "00000001", reply, true, info));
    EXPECT_EQ(reply, "");
    EXPECT_EQ(info, "查询发票状态，通讯错误！");
    EXPECT_EQ(switchboard::calls().filter("GetInvoStatus(1100123456,00000001)").size(), 3);
}

TEST_F(disk_commands, a_command_succeeds_when_the_connection_is_back)
{
    answer("GetInvoStatus", no_connection);
    answer("GetCurStatus", {0, "0000000000000000"});
    answer("GetInvoStatus", {0, "10"});
    EXPECT_TRUE(disks.of_skp_getinvostatus(true, "1100123456", "00000001", reply, true, info));
    EXPECT_EQ(reply, "10");
    EXPECT_EQ(info, "");
}

TEST_F(disk_commands, a_disk_that_is_gone_is_told_once)
{
    rt::testing::expect_message("无法连接税控盘！", "提示信息");
    EXPECT_FALSE(disks.of_skp_querycurinvotemp(true, reply, true, info));
    EXPECT_EQ(info, "查询当前发票模板，通讯错误！");
    EXPECT_EQ(switchboard::calls().filter("QueryCurInvoTemp").size(), 1);

    EXPECT_FALSE(disks.of_csp_getrtctime(reply, false, info));
    EXPECT_EQ(info, "获取传输盘时钟模块，通讯错误！");
}

TEST_F(disk_commands, other_results_name_the_operation)
{
    const std::pair<int, const char *> cases[] = {
        {-3, "读登记信息更新密文时，参数错误！"},
        {-5, "读登记信息更新密文时，传输盘时钟芯片掉电！"},
        {-4, "读登记信息更新密文时，传输盘操作异常(-4)！"},
        {1, "读登记信息更新密文时，传输盘操作异常(1)！"},
    };
    for (const auto &[result, text] : cases) {
        answer("ReadLoginInfo", {result});
        EXPECT_FALSE(disks.of_csp_readlogininfo("660000000001", 9, reply, false, info));
        EXPECT_EQ(info, text);
    }
}

TEST(disk_errors, codes_in_words)
{
    struct
    {
        int disk;
        const char *operation, *code, *text;
    } const cases[] = {
        {0, "开具发票", "09D101", "操作税控盘错误：开具发票时，已超过单张发票开票金额限额！"},
        {0, "", "09D103", "操作税控盘错误：发票已用完！"},
        {1, "读", "09C001", "操作传输盘错误：读时，传输盘未个性化！"},
        {7, "读", "09D106", "操作税控盘或传输盘错误：读时，没有找到指定的数据！"},
        {0, "读", "09D1C3", "操作税控盘错误：读时，口令输入错误，还有 3 次输入口令机会！"},
        {0, "读", "09D1CA", "操作税控盘错误：读时，口令输入错误，还有 10 次输入口令机会！"},
        {0, "读", "09D1C0", "操作税控盘错误：读时，口令输入错误，盘已被锁死，不能继续输入口令！"},
        {0, "读", "09D1CX", "操作税控盘错误：读时，口令输入错误，盘已被锁死，不能继续输入口令！"},
        {0, "读", "09D2AB", "操作税控盘错误：读时，级联操作错误！"},
        {0, "读", "09D11D", "读时，税控盘操作错误！错误代码为：09D11D ！"},
        {0, "读", "0412AB", "读时，硬件错误！读写大容量存储介质时发生错误！"},
        {0, "读", "050000", "读时，非法请求！命令有错或不支持！"},
        {0, "读", "0A1234", "读时，税控盘操作错误！错误代码为：0A1234 ！"},
        {0, "读", "09D10", "读时，税控盘操作错误！错误代码为：09D10 ！"},
        {0, "读", "", "读时，税控盘返回错误代码为空 ！"},
    };
    for (const auto &one : cases) EXPECT_EQ(device_error_text(one.disk, one.operation, one.code), one.text);
}

TEST_F(disk_commands, a_refusal_is_shown_under_its_code)
{
    answer("CheckPIN", refusal("09d1c3"));
    rt::testing::expect_message("操作税控盘错误：认证使用口令时，口令输入错误，还有 3 次输入口令机会！", "提示信息－－09D1C3");
    EXPECT_FALSE(disks.of_public_checkpin(tax_control_disk, "12345678", true, info));
}

TEST_F(disk_commands, a_card_error_is_followed_up_once)
{
    answer("GetInvoStatus", refusal("09E103"));
    answer("GetExeResult", refusal("09E103"));
    disks.of_skp_getinvostatus(true, "1", "2", reply, false, info);
    EXPECT_EQ(info, "查询发票状态时，税控盘操作错误！错误代码为：09E103: ！");

    answer("GetInvoStatus", refusal("09E103"));
    answer("GetExeResult", {0, "6a82"});
    disks.of_skp_getinvostatus(true, "1", "2", reply, false, info);
    EXPECT_EQ(info, "查询发票状态时，税控盘操作错误！错误代码为：09E103:6A82 ！");
    EXPECT_EQ(switchboard::calls().filter("GetExeResult").size(), 2);
}

TEST_F(disk_commands, pins_have_one_to_eight_bytes)
{
    for (const char *pin : {"", "123456789", "中文口令五", "刘䶮"}) {
        rt::testing::expect_message(pin == QString("刘䶮") ? "口令含有无法识别的字符！" : "口令字符串长度为１－８位字符！", "提示信息");
        EXPECT_FALSE(disks.of_public_checkpin(tax_control_disk, pin, false, info));
        EXPECT_EQ(info, "");
    }
    rt::testing::expect_message("口令字符串长度为１－８位字符！");
    EXPECT_FALSE(disks.of_public_modifypin(tax_control_disk, "", "", true, info));
    EXPECT_TRUE(switchboard::calls().isEmpty());

    answer("CheckPIN", {0});
    EXPECT_TRUE(disks.of_public_checkpin(tax_control_disk, "中文口令", false, info));
}

// --- The clock that some disks want before and after a command

static const QByteArray asks_for_clock = QByteArray(20, '0') + "c447";

TEST_F(disk_commands, a_disk_that_asks_gets_its_clock_around_the_command)
{
    answer("QueryRTCKeyState", {0, asks_for_clock});
    answer("GetClock", {0, "20130603090000"});
    answer("UpdateClock", {0});
    answer("BlankoutInvo", refusal("09D104"));
    answer("UpdateClock", refusal("09D10A"));
    EXPECT_FALSE(disks.of_skp_blankoutinvo("110108123456789", "record", false, info));
    EXPECT_EQ(info, "操作税控盘错误：作废发票时，此发票已作废票处理！");
    EXPECT_EQ(switchboard::calls().filter(QRegularExpression("^(?!GetLastErr)")),
              QStringList({"QueryRTCKeyState(0)", "GetClock(0)", "UpdateClock(0,0,110108123456789,20130603090000)", "BlankoutInvo(record)",
                           "UpdateClock(0,1,110108123456789,20130603090000)"}));
}

TEST_F(disk_commands, without_its_clock_the_command_is_not_sent)
{
    answer("QueryRTCKeyState", {0, asks_for_clock});
    answer("GetClock", {0, "20130603090000"});
    answer("UpdateClock", refusal("09D10A"));
    EXPECT_FALSE(disks.of_csp_readctldata("x", "660000000001", 9, reply, false, info));
    EXPECT_EQ(info, "操作传输盘错误：客户端设置时钟时，开票信息中的纳税人识别号错误！");
    EXPECT_EQ(reply, "earlier");
    EXPECT_TRUE(switchboard::calls().filter("ReadCtlData").isEmpty());
}

TEST_F(disk_commands, other_clock_states_need_no_clock)
{
    answer("QueryRTCKeyState", {0, "C4470000000000000000C440"});
    answer("QueryCurSum", {0, " 0 "});
    EXPECT_TRUE(disks.of_skp_querycursum("x", true, reply, false, info));
    EXPECT_EQ(reply, " 0 ");
    EXPECT_TRUE(switchboard::calls().filter("UpdateClock").isEmpty());
}

// --- Commands with rules of their own

TEST_F(disk_commands, issuing_gives_the_tax_control_code)
{
    gi_len_jddm = 10;
    gi_len_jdhm = 8;
    answer("QueryRTCKeyState", {0, QByteArray(24, '0')}, 2);
    answer("MakeoutInvo", {0, "CODE " + QByteArray(18, '1')});
    EXPECT_TRUE(disks.of_skp_makeoutinvo("x", 2, "1", "detail", reply, false, info));
    EXPECT_EQ(reply, "CODE ");
    EXPECT_TRUE(switchboard::calls().contains("MakeoutInvo(-1,1,detail)"));

    answer("MakeoutInvo", {0, "short"});
    EXPECT_TRUE(disks.of_skp_makeoutinvo("x", 1, "yes", "detail", reply, false, info));
    EXPECT_EQ(reply, "");
    EXPECT_TRUE(switchboard::calls().contains("MakeoutInvo(1,0,detail)"));
}

TEST_F(disk_commands, invoices_are_read_by_number_or_by_day)
{
    const QDate first(2013, 5, 1), last(2013, 5, 31);
    answer("ReadInvoDetailLength", {0, "00000000000A"}, 3);
    answer("ReadInvoDetail", {0, "0123456789"}, 3);
    EXPECT_TRUE(disks.of_skp_readinvodetail(true, 0, first, last, "1100123456", "00000009", "00000010", reply, false, info));
    EXPECT_EQ(reply, "0123456789");
    EXPECT_TRUE(disks.of_skp_readinvodetail(true, 1, first, last, "", "", "", reply, false, info));
    EXPECT_TRUE(disks.of_skp_readinvodetail(true, 2, first, last, "", "", "", reply, false, info));
    EXPECT_EQ(switchboard::calls().filter("ReadInvoDetail("),
              QStringList({"ReadInvoDetail(0,1100123456000000090002)", "ReadInvoDetail(1,2013050120130531)",
                           "ReadInvoDetail(-1,2013050120130531)"}));

    reply = "earlier";
    EXPECT_FALSE(disks.of_skp_readinvodetail(true, 0, first, last, "1100123456", "00000010", "00000009", reply, false, info));
    EXPECT_EQ(reply, "earlier");
}

TEST_F(disk_commands, only_an_empty_period_reads_as_empty)
{
    const auto read = [&](int mode) { return disks.of_skp_readinvodetail(true, mode, {}, {}, "1", "2", "2", reply, false, info); };
    for (const char *code : {"09D105", "09D106"}) {
        answer("ReadInvoDetailLength", refusal(code), 2);
        EXPECT_TRUE(read(1));
        EXPECT_EQ(reply + info, "");
        EXPECT_FALSE(read(0));
    }
    answer("ReadInvoDetailLength", refusal("040001"));
    EXPECT_FALSE(read(1));
    EXPECT_EQ(info, "发送“读发票明细数据”命令时，硬件错误！读写大容量存储介质时发生错误！");
    answer("ReadInvoDetailLength", no_connection);
    EXPECT_FALSE(read(1));
    EXPECT_EQ(info, "发送“读发票明细数据”命令，通讯错误！");
}

TEST_F(disk_commands, a_damaged_length_is_no_day_without_invoices)
{
    const auto read = [&](const char *length) {
        answer("ReadInvoDetailLength", {0, length});
        answer("ReadInvoDetail", {0, "details"});
        return disks.of_skp_readinvodetail(true, 1, {}, {}, "", "", "", reply, false, info);
    };
    EXPECT_TRUE(read("000000000000"));
    EXPECT_EQ(reply, "details") << "the read follows in any case";
    for (const char *damaged : {"", "            ", "0000000000ZZ"}) {
        EXPECT_FALSE(read(damaged)) << damaged;
        EXPECT_EQ(reply + info, "发送“读发票明细数据”命令时，数据长度错误！");
    }
}

TEST_F(disk_commands, some_refusals_are_answers)
{
    answer("QueryInvoSection", refusal("09D106"), 2);
    EXPECT_TRUE(disks.of_skp_queryinvosection(true, reply, true, true, info));
    EXPECT_EQ(reply + info, "");
    EXPECT_FALSE(disks.of_skp_queryinvosection(true, reply, false, false, info));

    answer("WriteRTCInvoice", refusal("09ffa2"));
    EXPECT_TRUE(disks.of_skp_writertcinvoice("text", true, info));
    answer("WriteRTCInvoice", refusal("092400"));
    EXPECT_FALSE(disks.of_skp_writertcinvoice("text", false, info));

    answer("QuerySubUser", refusal("09D113"));
    EXPECT_TRUE(disks.of_skp_querysubuser("110108123456789", true, reply, true, info));
    EXPECT_EQ(reply, "0");
    EXPECT_TRUE(switchboard::calls().contains("QuerySubUser(110108123456789     )"));
    answer("QuerySubUser", refusal("09D117"));
    EXPECT_FALSE(disks.of_skp_querysubuser("1", true, reply, false, info));
    EXPECT_EQ(reply, "");
}

TEST_F(disk_commands, an_old_report_on_the_transfer_disk_is_a_failure)
{
    gs_skpbh = "880000000001";
    answer("ReadDeclareData", refusal("09D106"));
    EXPECT_TRUE(disks.of_csp_readdeclaredata("770000000001", true, info));
    EXPECT_EQ(switchboard::calls().first(), "ReadDeclareData(0,8800000000010200000000)");
    answer("ReadDeclareData", {0, "report"});
    rt::testing::expect_message("传输盘中的监控管理数据密文已失效，请重新抄报后再反写监控数据！");
    EXPECT_FALSE(disks.of_csp_readdeclaredata("770000000001", true, info));
}

TEST_F(disk_commands, replies_are_put_into_the_callers_form)
{
    QString digits;
    answer("GetClock", {0, "20121231235959"});
    EXPECT_TRUE(disks.of_public_getclock(transfer_disk, true, reply, digits, true, info));
    EXPECT_EQ(reply, "2012-12-31  23:59:59");

    answer("ReadLastDeclareDate", {0, "20130531999"});
    EXPECT_TRUE(disks.of_skp_readlastdeclaredate(true, reply, true, info));
    EXPECT_EQ(reply, "2013-05-31  ");

    int number = 5;
    answer("QueryCurInvoType", {0, "0A"});
    EXPECT_TRUE(disks.of_skp_querycurinvotype(true, number, true, info));
    EXPECT_EQ(number, 10);
    answer("QueryCurInvoType", refusal("09D117"));
    EXPECT_FALSE(disks.of_skp_querycurinvotype(true, number, false, info));
    EXPECT_EQ(number, -1);

    for (const char *block : {"01", "11", "21", "1", "011"}) {
        answer("ReadManageData", {0, "x"});
        disks.of_public_readmanagedata(tax_control_disk, true, block, reply, true, info);
    }
    EXPECT_EQ(switchboard::calls().filter("ReadManageData"),
              QStringList({"ReadManageData(0,1)", "ReadManageData(0,17)", "ReadManageData(0,153)", "ReadManageData(0,153)",
                           "ReadManageData(0,153)"}));
}

TEST_F(disk_commands, generations_of_disks)
{
    struct
    {
        const char *disk, *edition;
        bool is_new;
    } const cases[] = {
        {"880000000001", " SK-SIM-1.80 ", false},
        {"880000000001", "SK-SIM-1.90", true},
        {"880000000001", "SK-SIM-1.8", true},
        {"660000000001", "SK-SIM-1.80", true},
    };
    for (const auto &one : cases) {
        bool is_new = false;
        answer("GetDiskVersion", {0, one.edition});
        EXPECT_TRUE(disks.of_public_getdiskversion(tax_control_disk, true, one.disk, reply, is_new, true, info));
        EXPECT_EQ(reply, QString(one.edition).trimmed());
        EXPECT_EQ(is_new, one.is_new) << one.disk << one.edition;
    }
}

TEST_F(disk_commands, hexadecimal_fields)
{
    EXPECT_EQ(disks.of_switch_dec2hex(rt::decimal::parse("12.34"), 2, 12), "0000000004D2");
    EXPECT_EQ(disks.of_switch_dec2hex(rt::decimal::parse("0.125"), 2, 4), "000D");
    EXPECT_EQ(disks.of_switch_dec2hex(rt::decimal::parse("-0.125"), 2, 4), "000D");
    EXPECT_EQ(disks.of_switch_hex2dec(" 04D2 ", 2), rt::decimal::parse("12.34"));
    EXPECT_EQ(disks.of_switch_hex2dec("04D2", -1), 1234);
    EXPECT_EQ(disks.of_switch_hex2dec("none", 2), 0);
    EXPECT_EQ(disks.of_switch_hex2asc(disks.of_switch_asc2hex(" 货运 a ", 40)), "货运 a");
}
