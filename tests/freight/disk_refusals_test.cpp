/*
 * Provokes refusals of the disk's commands and checks their exact wording, and for most of them
 * also that the disk's file has not changed. The fixture logs in with the launch pin and uses up
 * three numbers, so that number 4 is the next one. Tests then bend single columns in the disk's
 * tables, or seal texts with one thing wrong, and send the command through nvo_skpcmd. One test
 * looks at commands outside the windows instead and compares the calls that reach the switchboard.
 */
#include "ftcommon/disk/nvo_skpcmd.h"
#include "globals.h"
#include "outside/device/sealed_text.h"
#include "outside/switchboard/switchboard.h"
#include "runtime/core/files.h"
#include "runtime/testing/testing.h"

#include <gtest/gtest.h>

#include "tests/freight/plugged_disks.h"

using device::text_kind;

/// A disk that is logged in to; numbers 1 to 3 are used, 1 by an issued, 2 by a voided blank invoice.
class disk_refusals : public testing::Test
{
protected:
    disk_refusals()
    {
        plug_new_disk(device::tax_control_disk, {{"kinds", "9,12"}});
        // Number and pin are both given, so the disk opens without a dialog that would need an
        // operator.
        gs_skpbh = tax_disk;
        gs_skpkl = "88888888";
        gl_fpsyzs = gl_bssyts = 0;
        disks.of_public_opendisk_lg(tax_control_disk, false);
        EXPECT_TRUE(issue(invoice_detail(1))) << info.toStdString();
        EXPECT_TRUE(disks.of_skp_blankoutinvo(gs_dkdw_dm, void_record(2), false, info)) << info.toStdString();
        EXPECT_TRUE(issue(invoice_detail(3))) << info.toStdString();
    }
    ~disk_refusals() override { switchboard::reset(); }

    bool issue(const QString &detail, int kind = 0) { return disks.of_skp_makeoutinvo(gs_dkdw_dm, kind, "1", detail, reply, false, info); }
    // Writes to the disk's table past its commands, to reach states that would otherwise take many
    // steps.
    void set(const QString &column_and_value) { device::disk_file(tax_disk).tables().execute("UPDATE disk SET " + column_and_value); }

    /// The command fails with this message and leaves the disk's file as it is.
    template <class Command>
    void expect_refusal(const QString &message, Command command)
    {
        // Read after the test has bent its setting, so that just the command's own writes would
        // show. Comparing the whole file also catches a command that stores something first and
        // refuses afterwards.
        const auto before = rt::read_file(device::disk_path(tax_disk));
        EXPECT_FALSE(command()) << message.toStdString();
        EXPECT_EQ(info, message);
        EXPECT_EQ(rt::read_file(device::disk_path(tax_disk)), before) << message.toStdString();
    }

    // By default the text suits this disk and invoice kind 9. Tests pass another disk or kind to
    // get a well-formed text that is meant for someone else.
    QByteArray text(text_kind kind, int serial, const device::sealed_text::lines &lines, const QString &disk = tax_disk,
                    int invoice_kind = 9)
    {
        return device::seal(kind, disk, invoice_kind, quint32(serial), lines, QByteArray::fromHex(QByteArray(64, '7')));
    }

    rt::testing::session session;
    nvo_skpcmd disks;
    QString reply, info;
};

TEST_F(disk_refusals, of_issuing)
{
    const QString next = invoice_detail(4);
    // Hexadecimal F4241 is 1000001, counted in hundredths of a yuan. Both fields change alike:
    // field 21 alone would fail earlier, because it would no longer match the sum, as another case
    // shows.
    const QString dearer = with_fields(next, {{9, "0000000F4241"}, {21, "0000000F4241"}}); // 10,000.01 yuan
    struct
    {
        // Columns to bend before the command and the values to put back afterwards, so that the
        // next case meets its own fault alone.
        const char *setting, *setting_back;
        QString detail;
        int kind;
        const char *message;
    } const cases[] = {
        {"", "", "", 0, "开具发票时，参数错误！"},
        {"", "", next, 2, "开具发票时，参数错误！"},
        {"", "", invoice_detail(2), 0, "此发票已作废票处理！"},
        {"", "", invoice_detail(5), 0, "开票信息中的发票号码、代码不合法！"},
        {"", "", with_fields(next, {{157, "2"}}), 0, "开票信息中的纳税人识别号错误！"},
        {"", "", with_fields(next, {{105, "1"}}), 0, "开票信息中的主管税务机关错误！"},
        {"", "", invoice_detail(4, "20130601"), 0, "日期有误！"},
        {"deadline = '20130603'", "deadline = '20130715'", next, 0, "已到开票截止日期，禁止开票！"},
        {"", "", with_fields(next, {{21, "0000000004D1"}}), 0, "开票金额不等于分类金额的合计！"},
        {"", "", dearer, 0, "已超过单张发票开票金额限额！"},
        {"positive_limit = 3701", "positive_limit = 10000000", next, 0, "已超过开票累计金额限额！"},
        {"flags = 2", "flags = 0", next, 1, "开负数发票时原发票不存在！"},
        {"capacity = 0", "capacity = 67108864", next, 0, "存储介质已满，不能增加新的数据！"},
    };
    for (const auto &one : cases) {
        // Refusals for wrong parameters are the client's own and begin with the name of the
        // action; the others come from the disk and get its prefix.
        const bool is_refusal = !QString(one.message).startsWith("开具发票时");
        // An empty setting is skipped, since it would leave an UPDATE without a column.
        if (*one.setting) set(one.setting);
        expect_refusal((is_refusal ? "操作税控盘错误：开具发票时，" : "") + QString(one.message),
                       [&] { return issue(one.detail, one.kind); });
        if (*one.setting) set(one.setting_back);
    }

    // The disk knows kind 12, but the detail is for kind 9, so the selected kind decides. Kind 9
    // has to be selected again for the cases below.
    disks.of_skp_selectinvotype(true, 12, false, info);
    expect_refusal("操作税控盘错误：开具发票时，发票类型错误、发票类型不存在！", [&] { return issue(next); });
    disks.of_skp_selectinvotype(true, 9, false, info);
    // Marks the sections as used up to the end. The true count of 3 is restored afterwards, and
    // number 4 can then be issued, which shows that none of the refusals above has spoilt it.
    device::disk_file(tax_disk).tables().execute("UPDATE section SET used = count");
    expect_refusal("操作税控盘错误：开具发票时，发票已用完！", [&] { return issue(next); });
    device::disk_file(tax_disk).tables().execute("UPDATE section SET used = 3");
    EXPECT_TRUE(issue(next)) << info.toStdString();
}

/// In the client's and in the disk's words.
TEST_F(disk_refusals, of_commands_that_no_window_sends)
{
    const QDate first(2013, 6, 1), last(2013, 6, 30);
    QString sums, latest;
    // Fetched before the recording starts; the sums and the latest detail are the expected replies
    // of two other commands in the table.
    EXPECT_TRUE(disks.of_skp_querycursum(gs_dkdw_dm, true, sums, false, info));
    EXPECT_TRUE(disks.of_skp_readinvodetail(true, 0, {}, {}, first_code, "00000003", "00000003", latest, false, info));
    // clang-format off
    const struct
    {
        // The call as the switchboard records it, with the arguments the client makes of its
        // parameters: the two dates, for example, become 20130601 and 20130630.
        const char *call;
        std::function<bool()> command;
        QString reply, refusal; ///< of this disk
    } cases[] = {
        {"GetExeResult(0)",                  [&] { return disks.of_public_getexeresult(tax_control_disk, true, reply, false, info); },     "0000", ""},
        {"QueryAllInvoType()",               [&] { return disks.of_skp_queryallinvotype(true, reply, false, info); },                      "0109010C0209020C", ""},
        {"QueryLastInvoDetail()",            [&] { return disks.of_skp_querylastinvodetail(true, reply, false, info); },                   latest, ""},
        {"QueryInvoUsed(20130601,20130630)", [&] { return disks.of_skp_queryinvoused(true, first, last, reply, false, info); },            sums, ""},
        {"UpdateLoginInfo(0,0,text)",        [&] { return disks.of_public_updatelogininfo(tax_control_disk, true, "text", false, info); }, "", "更新登记信息"},
        {"ReadSKPDeclareData(which)",        [&] { return disks.of_skp_readskpdeclaredata(true, "which", reply, false, info); },           "", "税控盘读报送数据"},
        {"ReadSKPDeclareIndex(7)",           [&] { return disks.of_skp_readskpdeclareindex(true, 7, reply, false, info); },                "", "税控盘读报送数据索引"},
        {"WriteSKPDeclareData(text)",        [&] { return disks.of_skp_writeskpdeclaredata(true, "text", false, info); },                  "", "税控盘写报送数据"},
    };
    // clang-format on
    switchboard::record(true);
    for (const auto &[call, command, given, refusal] : cases) {
        reply.clear();
        // The command's first call lands at this index. If it sends none, value() gives an empty
        // text and the comparison fails without reading past the end.
        const qsizetype before = switchboard::calls().size();
        EXPECT_EQ(command(), refusal.isEmpty()) << call;
        EXPECT_EQ(switchboard::calls().value(before), call);
        EXPECT_EQ(reply, given) << call;
        // Commands that this disk serves are done here; the rest have been refused and are tried
        // once more with a prepared answer.
        if (refusal.isEmpty()) continue;
        EXPECT_TRUE(info.contains(refusal + "时，")) << info.toStdString();
        // Cuts the name before the bracket, ReadSKPDeclareIndex from ReadSKPDeclareIndex(7), and
        // lets the call succeed. The client has to hand on what another disk would reply.
        switchboard::answer(QString(call).section('(', 0, 0), {0, "another disk's"});
        EXPECT_TRUE(command()) << call;
        // One comparison for two rules: reading commands return the answer, writing ones drop it,
        // and info is empty in both cases.
        EXPECT_EQ(reply + info, QString(call).startsWith("Read") ? "another disk's" : "");
    }
}

TEST_F(disk_refusals, of_voiding)
{
    const auto expect_void_refusal = [&](const QString &message, const QString &record) {
        expect_refusal(message, [&] { return disks.of_skp_blankoutinvo(gs_dkdw_dm, record, false, info); });
    };
    const QString refused = "操作税控盘错误：作废发票时，";
    // One character too many is refused by the client, hence no prefix of the disk.
    expect_void_refusal("作废发票时，参数错误！", void_record(4) + "0");
    expect_void_refusal(refused + "日期有误！", void_record(4, "20130601"));
    // Number 5 would leave out 4, and 101 lies behind the section, which ends at 100; both get the
    // same refusal.
    expect_void_refusal(refused + "开票信息中的发票号码、代码不合法！", void_record(5));
    expect_void_refusal(refused + "开票信息中的发票号码、代码不合法！", void_record(101));
    expect_void_refusal(refused + "此发票已作废票处理！", void_record(2));
    set("declared_to = '20130603'");
    // Invoice 1 could still be voided until its day counts as declared. This setting and the next
    // are not put back, so their cases stand last.
    expect_void_refusal(refused + "此发票已报税不能作废！", void_record(1));
    set("deadline = '20130603'");
    expect_void_refusal(refused + "已到开票截止日期，禁止开票！", void_record(4));
}

TEST_F(disk_refusals, of_what_the_office_sends)
{
    const auto record = [&](const QByteArray &sections) {
        // Captures the sections by value: the sealed text is a temporary that is gone when the
        // command runs.
        return [=, this] { return disks.of_skp_recordinvo(true, sections, false, info); };
    };
    const auto section = [&](const char *line) { return text(text_kind::purchased_sections, 2, {{"section", line}}); };
    const QString refused = "操作税控盘错误：录入发票信息时，";
    // One step nearer to a valid text each time: no sealed text, one of another type, one for
    // another disk, one for another kind, a section the disk already has, and one that shares
    // number 100 with it.
    expect_refusal(refused + "命令中的参数有错！", record("VX01"));
    expect_refusal(refused + "命令中的参数有错！", record(text(text_kind::report_receipt, 2, {{"declared_to", "20130531"}})));
    expect_refusal(refused + "命令中的参数有错！", record(text(text_kind::purchased_sections, 2, {}, "660000000002")));
    expect_refusal(refused + "发票类型错误、发票类型不存在！", record(text(text_kind::purchased_sections, 2, {}, tax_disk, 12)));
    expect_refusal(refused + "发票领购信息已存在！", record(section("1100123456,00000001,100,张三")));
    expect_refusal(refused + "开票信息中的发票号码、代码不合法！", record(section("1100123456,00000100,100,张三")));
    // Adds 254 sections of one number each, at 1000 to 254000. They stay clear of 101 to 200, so
    // the section offered next is refused for want of room and not for an overlap.
    device::disk_file(tax_disk).tables().execute(
        "WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 254) "
        "INSERT INTO section (code, first, count, bought, buyer) SELECT '1100123456', 1000 * i, 1, '', '' FROM n");
    expect_refusal(refused + "税控盘中的发票领购信息已满！", record(section("1100123456,00000101,100,张三")));

    // The clock text suits whichever disk it meets, but its time lies behind the disk's date, and
    // the clock is not put back.
    expect_refusal("操作税控盘错误：通过传输盘校准税控盘时钟时，日期有误！", [&] {
        return disks.of_skp_setrtctime(true, text(text_kind::clock, 0, {{"time", "20130602000000"}}, device::any_disk, 0), false, info);
    });
    set("data_serial = 5");
    // Serial 4 comes after 5 has been stored, so older monitoring data cannot replace newer.
    expect_refusal("操作税控盘错误：回送监控管理数据时，日期有误！",
                   [&] { return disks.of_skp_sendctldata(gs_dkdw_dm, true, text(text_kind::monitoring_data, 4, {}), false, info); });
    expect_refusal("操作税控盘错误：读取发票监控信息块时，税务应用类型不存在！",
                   [&] { return disks.of_skp_readrtcinvoice(true, 3, 9, reply, false, info); });
    expect_refusal("操作税控盘错误：读取发票监控信息块时，发票类型错误、发票类型不存在！",
                   [&] { return disks.of_skp_readrtcinvoice(true, 1, 12, reply, false, info); });
}
