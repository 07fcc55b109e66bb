/*
 * Drives the login dialog of nvo_skpcmd with plugged-in test disks and checks what a login, a
 * refusal or a lost disk leaves in the session's globals. The dialog opens inside the command
 * under test, so a test first registers what the operator will do and which messages will come,
 * then calls the command, then reads the globals. The fixture empties those globals beforehand and
 * resets the switchboard afterwards. The last test needs no dialog: it feeds sixteen-digit status
 * words straight to read_status_word.
 */
#include "fthelp/disk_status.h"
#include "fthelp/w_skp_welcome.h"
#include "globals.h"
#include "outside/switchboard/switchboard.h"
#include "runtime/testing/testing.h"
#include "runtime/windows/keys.h"

#include <gtest/gtest.h>

#include "tests/freight/plugged_disks.h"

using namespace rt::testing;

class disk_dialog : public testing::Test
{
protected:
    disk_dialog()
    {
        // These globals outlast a test. The launch test, for one, counts on an empty gs_skpbh for
        // its first message, and limits left above zero could bring hints that a test does not
        // expect.
        for (QString *text : {&gs_skpbh, &gs_cspbh, &gs_skpkl, &gs_dkdw_dm, &gs_dkdw_mc}) text->clear();
        gl_fpsyzs = gl_bssyts = 0;
    }
    ~disk_dialog() override { switchboard::reset(); }

    /// What the operator does once the dialog is there.
    void expect_dialog(const std::function<void(w_skp_welcome &)> &work)
    {
        // The work is captured by value because it runs after this function has returned. The cast
        // to a reference throws if a window of another class has opened.
        expect_window("w_skp_welcome", [work](rt::window &opened) { work(dynamic_cast<w_skp_welcome &>(opened)); });
    }
    void expect_login()
    {
        expect_dialog([](w_skp_welcome &dialog) { enter(dialog, dialog.cb_ok, "88888888"); });
    }
    static void enter(w_skp_welcome &dialog, uo_commandbutton &button, const QString &pin)
    {
        // The field can still hold the pin of an earlier try, so it is emptied before typing;
        // otherwise the second pin would be appended to the first.
        dialog.sle_oldpwd.set_focus();
        press(rt::key_delete);
        type(pin);
        click(button);
    }

    rt::testing::session session;
    nvo_skpcmd disks;
    QString info;
};

TEST_F(disk_dialog, a_login_reads_the_disk_into_the_session)
{
    plug_new_disk(device::tax_control_disk, {{"kinds", "0,9,10,255"}});
    // A second section, numbers 501 to 550, beside the one the disk is plugged in with. It is the
    // one looked for at index 2 below, as the arrays count from 1.
    add_section(tax_disk, 501, 50);
    expect_dialog([](w_skp_welcome &dialog) {
        EXPECT_EQ(dialog.sle_skpbh.text(), tax_disk);
        EXPECT_TRUE(dialog.sle_oldpwd.has_focus());
        enter(dialog, dialog.cb_ok, "88888888");
    });
    disks.of_public_opendisk(tax_control_disk, true);

    EXPECT_TRUE(gb_skcsp_link);
    EXPECT_EQ(gs_skpbh, tax_disk);
    EXPECT_EQ(gs_skpkl, "88888888");
    EXPECT_EQ(gs_dkdw_dm, "110108123456789");
    EXPECT_EQ(gs_dkdw_mc, "示范货运有限公司");
    EXPECT_EQ(gs_zgswjg_dm, "110108000");
    EXPECT_EQ(gs_zgswjg_mc, "示范区国家税务局");
    // Kinds are padded to five characters each and 9 is left out: 0, 10 and 255 make fifteen
    // characters.
    EXPECT_EQ(gs_skp_fplx, "0    10   255  ");
    EXPECT_EQ(gi_len_jddm, 10);
    EXPECT_EQ(gi_len_jdhm, 8);
    EXPECT_EQ(gi_fpds, 2);
    EXPECT_EQ(gs_fpdm[2] + gs_fphm[2], first_code + "00000501");
}

TEST_F(disk_dialog, few_invoices_and_a_near_deadline_are_told_together)
{
    plug_new_disk(device::tax_control_disk, {{"deadline", "20130606"}});
    // Both limits are met exactly: 100 numbers are left and the deadline is 3 days off, which puts
    // the clock at 3 June. The hint comes at equality, in one message for both.
    gl_fpsyzs = 100;
    gl_bssyts = 3;
    expect_login();
    expect_message("发票剩余张数为 100 张！现在离开票终止时间 2013年06月06日 还有 3 天！", "提示信息");
    disks.of_public_opendisk(tax_control_disk, false);
    // One below on either side, 100 left against 99 and 3 days against 2, and no message is
    // expected any more.
    gl_fpsyzs = 99;
    gl_bssyts = 2;
    EXPECT_TRUE(disks.of_hint_info(true, true, true));
}

TEST_F(disk_dialog, the_fourth_refused_pin_closes_the_disk)
{
    plug_new_disk(device::tax_control_disk);
    expect_dialog([](w_skp_welcome &dialog) {
        for (int left : {9, 8, 7, 6}) {
            // An empty pin is refused for its length before the disk counts it: the wrong pin that
            // follows still reports 7 tries left, not 6.
            if (left == 7) {
                expect_message("口令字符串长度为１－８位字符！");
                enter(dialog, dialog.cb_ok, "");
            }
            expect_message(QString("操作税控盘错误：认证使用口令时，口令输入错误，还有 %1 次输入口令机会！").arg(left));
            // Odd counts go through cb_ok and even ones through cb_modify, so both buttons draw on
            // the same counter. After the fourth refusal nothing is clicked; the dialog has to end
            // by itself.
            enter(dialog, left % 2 ? dialog.cb_ok : dialog.cb_modify, "1234");
        }
    });
    disks.of_public_opendisk(tax_control_disk, false);
    EXPECT_FALSE(gb_skcsp_link);
    EXPECT_EQ(gs_skpkl, "");
}

TEST_F(disk_dialog, the_pin_can_be_changed)
{
    plug_new_disk(device::tax_control_disk);
    expect_dialog([](w_skp_welcome &dialog) {
        enter(dialog, dialog.cb_modify, "88888888");
        EXPECT_TRUE(dialog.sle_newpwd1.has_focus());
        EXPECT_FALSE(dialog.cb_modify.is_enabled());
        type("abcdefgh");
        dialog.sle_newpwd2.set_focus();
        // Differs from the first entry in case alone, so the comparison has to heed case.
        type("ABCDEFGH");
        expect_message("两次新口令输入不一致！");
        click(dialog.cb_ok);
        // In the second step, cancelling leads back to the old pin and does not close the dialog.
        click(dialog.cb_cancel);
        EXPECT_TRUE(dialog.sle_oldpwd.is_visible());

        // Neither the old pin nor the first new one is typed again: both have to survive the
        // cancelling for this second round to succeed.
        click(dialog.cb_modify);
        dialog.sle_newpwd2.set_focus();
        type("abcdefgh");
        click(dialog.cb_ok);
    });
    disks.of_public_opendisk(tax_control_disk, false);
    EXPECT_TRUE(gb_skcsp_link);
    EXPECT_EQ(gs_skpkl, "abcdefgh");
    // Asks the disk itself, since gs_skpkl alone would not prove that the pin was changed there.
    EXPECT_TRUE(disks.of_public_checkpin(tax_control_disk, "abcdefgh", false, info));
}

TEST_F(disk_dialog, disks_that_cannot_serve_this_program_are_closed)
{
    struct
    {
        QMap<QString, QString> different;
        const char *message;
    } const cases[] = {
        {{{"invoice_kind", "10"}, {"kinds", "9,10"}}, "本程序所开具的发票类别与此税控盘所开具的发票类别不一致，请更换程序或税控盘！"},
        {{{"kinds", "10"}}, "操作税控盘错误：选择发票类型时，发票类型错误、发票类型不存在！"},
        {{{"issuer_kind", "1"}}, "税务机关不能使用企业自开版本开具发票，请更换程序！"},
    };
    int number = 0;
    for (const auto &one : cases) {
        QMap<QString, QString> different = one.different;
        // Gives the cases disks of their own, 660000000101 to 660000000103. The pattern keeps
        // twelve digits for up to nine cases.
        different["number"] = QString("66000000010%1").arg(++number);
        plug_new_disk(device::tax_control_disk, different);
        // The pin is right in these cases; the refusal comes after the login and has to take back
        // the number that the session got.
        expect_login();
        expect_message(one.message);
        disks.of_public_opendisk(tax_control_disk, false);
        EXPECT_FALSE(gb_skcsp_link);
        EXPECT_EQ(gs_skpbh, "");
    }
}

TEST_F(disk_dialog, a_session_keeps_its_disk)
{
    plug_new_disk(device::tax_control_disk);
    expect_login();
    EXPECT_TRUE(disks.of_public_getcurstatus(tax_control_disk, true, true));

    // Another disk in the same slot: the session refuses it with and without the checks and keeps
    // the first number, so that the first disk can come back.
    plug_new_disk(device::tax_control_disk, {{"number", "660000000002"}});
    for (const bool checks : {true, false}) {
        expect_message("税控盘被更换过，请重新启动本程序！");
        expect_message("无法连接税控盘！");
        EXPECT_FALSE(disks.of_skp_querycurinvotemp(checks, info, true, info));
        EXPECT_EQ(gs_skpbh, tax_disk);
    }

    // The slot's file holds the number of the plugged disk; an empty file is an empty slot.
    rt::write_private_file(device::slot_path(device::tax_control_disk), "");
    expect_message("无法连接税控盘！");
    EXPECT_FALSE(disks.of_skp_querycurinvotemp(true, info, true, info));

    // The first disk is back, but its login is gone, so the dialog is expected again before the
    // query succeeds.
    rt::write_private_file(device::slot_path(device::tax_control_disk), tax_disk.toLatin1());
    expect_login();
    EXPECT_TRUE(disks.of_skp_querycurinvotemp(true, info, true, info));
}

TEST_F(disk_dialog, a_disk_pulled_out_under_the_dialog_ends_it)
{
    plug_new_disk(device::tax_control_disk);
    // The first status is good, so the dialog opens; reading the management data and the second
    // status then fail, as if the disk had gone while the operator was typing.
    switchboard::answer("GetCurStatus", {0, QByteArray(16, '0')});
    switchboard::answer("ReadManageData", {-2});
    switchboard::answer("GetCurStatus", {-2});
    expect_dialog([](w_skp_welcome &dialog) {
        expect_message("无法连接税控盘！");
        enter(dialog, dialog.cb_ok, "88888888");
    });
    disks.of_public_opendisk(tax_control_disk, false);
    EXPECT_FALSE(gb_skcsp_link);
}

TEST_F(disk_dialog, the_launch_pin_opens_the_disk_without_a_dialog)
{
    // With an empty slot the launch stays silent: no message and no dialog.
    disks.of_public_opendisk_lg(tax_control_disk, false);
    EXPECT_FALSE(gb_skcsp_link);

    plug_new_disk(device::tax_control_disk);
    // A pin without a disk number is not enough; the number set further down makes the same call
    // succeed.
    gs_skpkl = "88888888";
    expect_message("读取税控盘信息失败！请重新启动本程序！");
    disks.of_public_opendisk_lg(tax_control_disk, false);
    EXPECT_FALSE(gb_skcsp_link);

    gs_skpbh = tax_disk;
    disks.of_public_opendisk_lg(tax_control_disk, false);
    EXPECT_TRUE(gb_skcsp_link);

    // A wrong launch pin falls back to the dialog, and cancelling that leaves the disk closed.
    gs_skpkl = "wrong";
    expect_dialog([](w_skp_welcome &dialog) { click(dialog.cb_cancel); });
    disks.of_public_opendisk_lg(tax_control_disk, false);
    EXPECT_FALSE(gb_skcsp_link);
}

TEST_F(disk_dialog, the_transfer_disk_belongs_to_the_same_taxpayer)
{
    plug_new_disk(device::transfer_disk);
    expect_message("请先连接税控盘！");
    expect_message("无法连接传输盘！");
    EXPECT_FALSE(disks.of_public_getcurstatus(transfer_disk, true, true));

    plug_new_disk(device::tax_control_disk);
    expect_login();
    expect_dialog([](w_skp_welcome &dialog) {
        EXPECT_EQ(dialog.st_title.text(), "欢迎使用传输盘");
        enter(dialog, dialog.cb_ok, "88888888");
    });
    EXPECT_TRUE(disks.of_public_getcurstatus(transfer_disk, true, true));
    EXPECT_EQ(gs_cspbh, carrier_disk);

    // The foreign transfer disk accepts its pin and is refused for the taxpayer. That ends the
    // whole link, while gs_cspbh keeps the earlier carrier.
    plug_new_disk(device::transfer_disk, {{"number", "770000000002"}, {"taxpayer", "110108000000000"}});
    expect_login();
    expect_message(" 所用的税控盘和传输盘不是同一个纳税人，请更换税控盘或传输盘！");
    disks.of_public_opendisk(transfer_disk, false);
    EXPECT_FALSE(gb_skcsp_link);
    EXPECT_EQ(gs_cspbh, carrier_disk);
}

TEST(disk_status_word, the_first_state_counts)
{
    struct
    {
        int disk;
        std::initializer_list<int> set;
        const char *text;
        bool usable;
    } const cases[] = {
        {0, {}, "", true},
        {0, {1, 2, 3, 5}, "", true},
        {0, {4, 14}, "未通过ＰＩＮ认证！", false},
        {0, {8, 9}, "", true},
        {0, {9}, "时钟异常！", false},
        {0, {14}, "税控盘ＰＩＮ锁死！", false},
        {0, {15, 16}, "发票用完、无未开发票状态！", true},
        {0, {15}, "不能开票状态！", false},
        {1, {6, 7, 8, 15, 16}, "", true},
        {1, {8, 14}, "传输盘ＰＩＮ锁死！", false},
    };
    for (const auto &one : cases) {
        QString word(16, '0');
        // Positions count from 1 at the left. With 8 and 9 set, 8 is met first and hides the clock
        // error of 9; with 4 and 14, the missing login hides the locked pin. Position 15 alone
        // forbids issuing, but together with 16 it means used up and stays usable.
        for (int position : one.set) word[position - 1] = '1';
        const disk_status status = read_status_word(one.disk, word);
        EXPECT_EQ(status.text, one.text) << word.toStdString();
        EXPECT_EQ(status.usable, one.usable) << word.toStdString();
    }
}
