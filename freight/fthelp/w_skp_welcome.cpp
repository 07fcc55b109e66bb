#include "fthelp/w_skp_welcome.h"

#include "ftcommon/disk/disk_blocks.h"
#include "fthelp/disk_status.h"
#include "globals.h"
#include "outside/device/tax_control.h"
#include "runtime/core/text.h"
#include "runtime/windows/dialogs.h"

static const rt::registered<w_skp_welcome> registration("w_skp_welcome");

w_skp_welcome::w_skp_welcome() : w_ancestor("w_skp_welcome", "", {1618, 1016}, rt::window_kind::response, {.title_bar = false})
{
    // clang-format off
    open              += [this] { read_parameter(); };
    cb_ok.clicked     += [this] { if (ib_modify) change_pin(); else unlock(); };
    cb_modify.clicked += [this] { begin_change(); };
    cb_cancel.clicked += [this] { cancel(); };
    // clang-format on
}

void w_skp_welcome::read_parameter()
{
    gb_skcsp_link = false;
    const QString *given = parameter<QString>();
    if (!given || rt::gbk_length(*given) != 20) return;
    ib_check = given->startsWith("1");
    ii_type = given->mid(1, 7).trimmed().toInt();
    is_disknumber = given->right(12);

    const QString disk = disk_name(ii_type == tax_control_disk ? tax_control_disk : transfer_disk);
    sle_skpbh.set_text(is_disknumber);
    st_skpbh.set_text(disk + "编号：");
    st_title.set_text("欢迎使用" + disk);
    cb_modify.set_tag("更改" + disk + "口令！");
    cb_ok.set_tag("确定启用" + disk + "！");
    cb_cancel.set_tag("取消使用" + disk + "！");
    sle_oldpwd.set_focus();
}

void w_skp_welcome::unlock()
{
    if (wf_check_checkpin()) close_with("1");
}

void w_skp_welcome::begin_change()
{
    if (wf_check_checkpin()) show_change_mode(true);
}

void w_skp_welcome::change_pin()
{
    const QString pin = sle_newpwd1.text();
    if (!nvo_skpcmd::is_pin(pin)) return sle_newpwd1.set_focus();
    if (!nvo_skpcmd::is_pin(sle_newpwd2.text())) return sle_newpwd2.set_focus();
    if (pin != sle_newpwd2.text()) {
        rt::message_box("提示信息", "两次新口令输入不一致！");
        return sle_newpwd1.set_focus();
    }
    QString unused;
    if (!iuo_cmd.of_public_modifypin(ii_type, sle_oldpwd.text(), pin, true, unused)) return sle_newpwd1.set_focus();
    if (ii_type == tax_control_disk) gs_skpkl = pin;
    close_with("1");
}

void w_skp_welcome::cancel()
{
    if (ib_modify)
        show_change_mode(false);
    else
        give_up();
}

void w_skp_welcome::give_up()
{
    iuo_cmd.of_public_closedisk(ii_type);
    gb_skcsp_link = false;
    close_with("0");
}

void w_skp_welcome::show_change_mode(bool on)
{
    ib_modify = on;
    cb_modify.enable(!on);
    for (rt::control *one : std::initializer_list<rt::control *> {&st_skpbh, &sle_skpbh, &st_oldpwd, &sle_oldpwd}) one->show(!on);
    for (rt::control *one : std::initializer_list<rt::control *> {&st_newpwd1, &sle_newpwd1, &st_newpwd2, &sle_newpwd2}) one->show(on);
    (on ? sle_newpwd1 : sle_oldpwd).set_focus();
}

bool w_skp_welcome::wf_check_checkpin()
{
    const QString pin = sle_oldpwd.text();
    QString unused;
    if (!nvo_skpcmd::is_pin(pin)) {
        sle_oldpwd.set_focus();
        return false;
    }
    if (!iuo_cmd.of_public_checkpin(ii_type, pin, true, unused)) {
        if (++ii_in_count > 3)
            give_up();
        else
            sle_oldpwd.set_focus();
        return false;
    }
    if (!wf_read_data()) {
        give_up();
        return false;
    }
    if (ii_type == tax_control_disk) gs_skpkl = pin;
    return true;
}

bool w_skp_welcome::wf_read_data()
{
    if (ii_type != tax_control_disk) return read_transfer_disk();
    return iuo_cmd.of_read_skp_data(is_disknumber, ib_check, [this] { return wf_getcurstatus(); });
}

bool w_skp_welcome::read_transfer_disk()
{
    if (!wf_getcurstatus()) return false;
    if (!iuo_cmd.of_public_getcurstatus(tax_control_disk, false, false)) {
        if (ib_check) rt::message_box("提示信息", "请先连接税控盘！");
        return false;
    }
    QString registration, unused;
    if (!iuo_cmd.of_public_readmanagedata(ii_type, ib_check, "11", registration, true, unused)) return false;
    const basic_registration owner = read_basic_registration(registration);
    if (rt::trim(owner.skpbh) != is_disknumber) return false;
    if (owner.nsrsbh != gs_dkdw_dm) {
        rt::message_box("提示信息", " 所用的税控盘和传输盘不是同一个纳税人，请更换税控盘或传输盘！");
        return false;
    }
    gs_cspbh = is_disknumber;
    gb_skcsp_link = true;
    return true;
}

bool w_skp_welcome::wf_getcurstatus()
{
    QByteArray word;
    if (tax_control::GetCurStatus(qint16(ii_type), word) != 0 || word.size() != 16) return false;
    const disk_status status = read_status_word(ii_type, QString::fromLatin1(word));
    if (!status.text.isEmpty()) rt::message_box("提示信息", status.text);
    return status.usable;
}
