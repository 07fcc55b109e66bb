#include "ftcommon/disk/disk_blocks.h"
#include "ftcommon/disk/invoice_sections.h"
#include "ftcommon/disk/nvo_skpcmd.h"
#include "ftcommon/session/nvo_menu.h"
#include "globals.h"
#include "outside/device/tax_control.h"
#include "runtime/core/text.h"
#include "runtime/database/transaction.h"
#include "runtime/windows/dialogs.h"
#include "runtime/windows/window.h"

/// Opening a disk and taking its data into the session.

/// Once the session works for a taxpayer, it takes no tax-control disk but its own, whatever the caller checks.
static bool is_another_disk(int ai_type, bool ab_check, const QString &number)
{
    const QString own = ai_type == tax_control_disk ? gs_skpbh : gs_cspbh;
    const bool is_bound = ab_check || (ai_type == tax_control_disk && !gs_dkdw_dm.isEmpty());
    return is_bound && !own.isEmpty() && own != number;
}

/// The number of the disk in the slot, with its tax application selected; "" when there is none to be used.
static QString connect_disk(int ai_type, bool ab_check)
{
    nvo_skpcmd disks;
    gb_skcsp_link = false;
    if (ai_type != tax_control_disk && ai_type != transfer_disk) return {};
    if (rt::sqlca.in_transaction()) return {}; // the boxes would keep the database locked
    if (ai_type == transfer_disk && !disks.of_public_getcurstatus(tax_control_disk, false, false)) {
        if (ab_check) rt::message_box("提示信息", "请先连接税控盘！");
        return {};
    }
    gb_skcsp_link = false; // the tax-control disk may have been logged in to on the way

    disks.of_public_closedisk(ai_type);
    QByteArray reply;
    if (tax_control::OpenDisk(qint16(ai_type), reply) != 0) return {};
    const QString number = QString::fromLatin1(reply.left(12));

    if (is_another_disk(ai_type, ab_check, number)) {
        disks.of_public_closedisk(ai_type);
        rt::message_box("提示信息", disk_name(ai_type) + "被更换过，请重新启动本程序！");
        return {};
    }
    QString unused;
    if (!disks.of_public_selecttaxapp(ai_type, ab_check, gi_taxapp, true, unused)) {
        disks.of_public_closedisk(ai_type);
        return {};
    }
    return number;
}

static void ask_for_pin(int ai_type, bool ab_check, const QString &number)
{
    rt::open_response("w_skp_welcome", QString("%1%2%3").arg(ab_check ? "1" : "0").arg(ai_type, 7).arg(number));
}

void nvo_skpcmd::of_public_opendisk(int ai_type, bool ab_check)
{
    const QString number = connect_disk(ai_type, ab_check);
    if (!number.isEmpty()) ask_for_pin(ai_type, ab_check, number);
}

void nvo_skpcmd::of_public_opendisk_lg(int ai_type, bool ab_check)
{
    const QString number = connect_disk(ai_type, ab_check);
    if (number.isEmpty()) return;
    QString unused;
    if (gs_skpkl.isEmpty() || !of_public_checkpin(ai_type, gs_skpkl, false, unused)) {
        ask_for_pin(ai_type, ab_check, number);
        return;
    }
    if (!of_read_skp_data()) rt::message_box("提示信息", "读取税控盘信息失败！请重新启动本程序！");
}

// --- The disk's data

/// The invoice types that the disk takes beside the program's own.
static QString other_invoice_types(nvo_skpcmd &disks)
{
    QString types, unused;
    for (int type = 0; type <= 255; ++type)
        if (type != gi_fplx && disks.of_skp_selectinvotype(false, type, false, unused)) types += QString::number(type).leftJustified(5);
    return types;
}

bool nvo_skpcmd::of_read_template(bool ab_check, bool ab_tip, QString &as_returninfo)
{
    QString layout;
    if (!of_skp_querycurinvotemp(ab_check, layout, ab_tip, as_returninfo)) return false;
    const auto digits = [&](int position) { return 2 * int(of_switch_hex2dec(layout.mid(position - 1, 2), 0).to_integer()); };
    gi_len_jddm = digits(15);
    gi_len_jdhm = digits(23);
    gi_len_tpdm = digits(31);
    gi_len_tphm = digits(39);
    return true;
}

bool nvo_skpcmd::of_read_skp_data()
{
    return of_read_skp_data(gs_skpbh, false, [] { return true; });
}

bool nvo_skpcmd::of_read_skp_data(const QString &as_skpbh, bool ab_check, const std::function<bool()> &usable)
{
    const auto give_up = [this](const QString &reason = {}) {
        of_public_closedisk(tax_control_disk);
        if (!reason.isEmpty()) rt::message_box("提示信息", reason);
        return false;
    };

    QString monitoring, basic, general, unused;
    gs_skp_fplx = other_invoice_types(*this);
    if (!of_skp_selectinvotype(ab_check, gi_fplx, true, unused) || !usable()) return give_up();
    if (!of_public_readmanagedata(tax_control_disk, ab_check, "01", monitoring, true, unused)) return give_up();
    const monitoring_data allowed = read_monitoring_data(monitoring);
    if (allowed.fplx != gi_fplx) return give_up("本程序所开具的发票类别与此税控盘所开具的发票类别不一致，请更换程序或税控盘！");
    if (gs_kplx == "1" && allowed.kplx != 0) return give_up("税务机关不能使用企业自开版本开具发票，请更换程序！");

    if (!of_read_template(ab_check, true, unused)) return give_up();
    if (!of_public_readmanagedata(tax_control_disk, ab_check, "02", basic, true, unused)) return give_up();
    if (!of_public_readmanagedata(tax_control_disk, ab_check, "03", general, true, unused)) return give_up();
    const basic_registration owner = read_basic_registration(basic);
    if (rt::trim(owner.skpbh) != as_skpbh) return give_up();

    const general_registration names = read_general_registration(general);
    gs_dkdw_dm = owner.nsrsbh;
    gs_dkdw_mc = names.nsrmc;
    gs_zgswjg_dm = names.zgswjg_dm;
    gs_zgswjg_mc = names.zgswjg_mc;
    gs_skpbh = as_skpbh;
    gb_skcsp_link = true;
    nvo_menu::of_update_menu(gs_skp_fplx);
    of_hint_info(true, true, true);
    return true;
}

// --- Hints

static void keep_sections(const invoice_sections &all)
{
    gi_fpds = std::min<int>(int(all.sections.size()), int(gs_fpdm.size()) - 1);
    for (int i = 1; i <= gi_fpds; ++i) {
        gs_fpdm[i] = all.sections[i - 1].code;
        gs_fphm[i] = all.sections[i - 1].first;
    }
}

bool nvo_skpcmd::of_hint_info(bool ab_fpdxx, bool ab_fpsyzs, bool ab_kpzzsj)
{
    QString reply, hint, unused;
    if (ab_fpdxx) gi_fpds = 0;
    if (ab_fpdxx || ab_fpsyzs) {
        if (!of_skp_queryinvosection(false, reply, /*ab_null=*/false, false, unused)) return false;
        const invoice_sections all = read_invoice_sections(reply);
        if (ab_fpdxx) keep_sections(all);
        if (ab_fpsyzs && all.left <= gl_fpsyzs) hint = QString("发票剩余张数为 %1 张！").arg(all.left);
    }
    if (ab_kpzzsj) {
        QString shown_clock, clock;
        if (!of_public_readmanagedata(tax_control_disk, false, "01", reply, false, unused)) return false;
        if (!of_public_getclock(tax_control_disk, false, shown_clock, clock, false, unused)) return false;
        if (const QString fault = clock_fault(shown_clock, clock); !fault.isEmpty()) rt::message_box("错误信息", fault);
        const QDate deadline = read_monitoring_data(reply).kpzzrq.date();
        const QDate today = rt::to_date(shown_clock.left(10)).value_or({});
        const qint64 days = today.daysTo(deadline);
        if (today.isValid() && days >= 0 && days <= gl_bssyts)
            hint += QString("现在离开票终止时间 %1 还有 %2 天！").arg(deadline.toString("yyyy年MM月dd日")).arg(days);
    }
    if (!hint.isEmpty()) rt::message_box("提示信息", hint);
    return true;
}
