#include "ftcommon/exchange/uo_internet.h"

#include "ftcommon/exchange/disk_messages.h"
#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/helpers/please_wait.h"
#include "globals.h"
#include "runtime/core/clock.h"
#include "runtime/core/text.h"
#include "runtime/database/transaction.h"
#include "runtime/windows/dialogs.h"
#include "runtime/windows/window.h"

using rt::sqlca;

static message_sender own_disk() { return {.skph = gs_skpbh, .nsrsbh = gs_dkdw_dm}; }

uo_internet::uo_internet(rt::host *where, const QString &own_name) : business_exchange(where, own_name, "temp/vorn" + gs_fplx) {}

void uo_internet::ask_for(exchange_setting missing) { rt::open_response("w_cssz", "020" + QString::number(int(missing))); }

bool uo_internet::is_own_type(const QString &returned, bool ab_tip)
{
    return rt::to_integer(returned) == gi_fplx || refuse("返回的发票类型代码错误！", ab_tip);
}

// --- Reporting

bool uo_internet::of_internet_upload_fpmx(const QString &as_type, bool ab_upload, bool ab_download, bool ab_tip1, bool ab_tip2)
{
    if (!ab_upload && !ab_download) return false;
    of_read_config_program();
    if (ab_upload && !of_uploadfpmx(as_type, ab_tip1, ab_tip2)) return false;
    if (ab_download && !of_uploadjksj_request(as_type, ab_tip1, ab_tip2)) return false;
    if (ab_download) of_uploadjksj_response(as_type, false, ab_tip2); // the disk has its data whatever becomes of this
    rt::message_box("提示信息", !ab_download ? "上传发票明细数据成功！" : !ab_upload ? "下载监控管理数据成功！" : "网上抄报数据成功！");
    return true;
}

bool uo_internet::of_uploadfpmx(const QString &as_type, bool ab_tip1, bool ab_tip2)
{
    upload_pieces pieces;
    reply_message reply;
    // The disk closes the days that it signs, so the request's file must be there before.
    const auto make_file = [&] { return nvo_common::of_writeblobfile(start_request(), {}, ab_tip1); };
    const auto write = [&] { return of_write_xml_uploadfpmx(work_file(is_uploadxml), own_disk(), gi_fplx, pieces, ab_tip1); };
    // clang-format off
    return begin_exchange(as_type, ab_tip1, ab_tip2)
        && make_file()
        && pieces.read(ab_tip1)
        && while_waiting(write)
        && send_request(as_type, ab_tip1, ab_tip2)
        && of_read_xml_uploadfpmx(reply_file(), own_disk(), reply, ab_tip1)
        && is_accepted(reply, ab_tip1)
        && is_own_type(reply.items["fplx_dm"], ab_tip1)
        && end_exchange();
    // clang-format on
}

bool uo_internet::of_uploadjksj_request(const QString &as_type, bool ab_tip1, bool ab_tip2)
{
    reply_message reply;
    QString told;
    // clang-format off
    return begin_exchange(as_type, ab_tip1, ab_tip2)
        && of_write_xml_uploadjksj_request(start_request(), own_disk(), gi_fplx, ab_tip1)
        && send_request(as_type, ab_tip1, ab_tip2)
        && of_read_xml_uploadjksj_request(reply_file(), own_disk(), reply, ab_tip1)
        && is_accepted(reply, ab_tip1)
        && is_own_type(reply.items["fplx_dm"], ab_tip1)
        && iuo_cmd.of_skp_writertcinvoice(reply.items["szjkmw"], ab_tip1, told)
        && iuo_cmd.of_skp_sendctldata(gs_dkdw_dm, true, reply.items["fpjkmw"], ab_tip1, told)
        && end_exchange();
    // clang-format on
}

bool uo_internet::of_uploadjksj_response(const QString &as_type, bool ab_tip1, bool ab_tip2)
{
    reply_message reply;
    // clang-format off
    return begin_exchange(as_type, ab_tip1, ab_tip2)
        && of_write_xml_uploadjksj_response(start_request(), own_disk(), gi_fplx, ab_tip1)
        && send_request(as_type, ab_tip1, ab_tip2)
        && of_read_xml_uploadjksj_response(reply_file(), reply, ab_tip1)
        && is_accepted(reply, ab_tip1)
        && end_exchange();
    // clang-format on
}

// --- Buying invoices

bool uo_internet::of_internet_buy_invoice(const QString &as_type, const ordered_section &section, const QString &as_lgry, bool ab_upload,
                                          bool ab_download, bool ab_tip1, bool ab_tip2)
{
    if (!ab_upload && !ab_download) return false;
    of_read_config_program();
    const bool is_done = ab_upload ? of_uploadgpgl_request(as_type, section, as_lgry, ab_upload, ab_download, ab_tip1, ab_tip2)
                                   : of_uploadgpgl_response(as_type, {}, ab_tip1, ab_tip2);
    if (!is_done) return false;
    if (ab_upload && ab_download) of_uploadgpgl_response(as_type, section, false, ab_tip2); // else the next report confirms it
    rt::message_box("提示信息", !ab_download ? "申请发票领购信息成功！" : !ab_upload ? "下载发票领购信息成功！" : "网上购买发票成功！");
    return true;
}

bool uo_internet::of_uploadgpgl_request(const QString &as_type, const ordered_section &section, const QString &as_lgry, bool ab_upload,
                                        bool ab_download, bool ab_tip1, bool ab_tip2)
{
    if (!ab_upload && !ab_download) return false;
    reply_message reply;
    QString told;
    const auto order = [&] {
        return of_write_xml_uploadgpgl_request(start_request(), own_disk(), gi_fplx, section, as_lgry, ab_tip1)
            && send_request(as_type, ab_tip1, ab_tip2);
    };
    const auto load = [&] {
        return is_own_type(reply.items["fplx_dm"], ab_tip1) && iuo_cmd.of_skp_recordinvo(true, reply.items["gpxxmw"], ab_tip1, told);
    };
    // clang-format off
    return begin_exchange(as_type, ab_tip1, ab_tip2)
        && (!ab_upload || order())
        && of_read_xml_uploadgpgl_request(reply_file(), own_disk(), reply, ab_tip1)
        && is_accepted(reply, ab_tip1)
        && (!ab_download || load())
        && end_exchange();
    // clang-format on
}

bool uo_internet::of_uploadgpgl_response(const QString &as_type, const ordered_section &section, bool ab_tip1, bool ab_tip2)
{
    reply_message reply;
    // clang-format off
    return begin_exchange(as_type, ab_tip1, ab_tip2)
        && of_write_xml_uploadgpgl_response(start_request(), own_disk(), gi_fplx, section, ab_tip1)
        && send_request(as_type, ab_tip1, ab_tip2)
        && of_read_xml_uploadgpgl_response(reply_file(), reply, ab_tip1)
        && is_accepted(reply, ab_tip1)
        && end_exchange();
    // clang-format on
}

// --- The list of notices

/// Those after the latest that is stored; at first all there are.
static bool missing_notices(notice_query &asked)
{
    rt::nullable<QString> latest;
    if (!sqlca.select("SELECT max(id) FROM tsktzlb WHERE fplx = ? AND nsrsbh = ?", gs_fplx, gs_dkdw_dm).into(latest)) return false;
    asked = {.nsrsbh = gs_dkdw_dm, .zgswjg_dm = gs_zgswjg_dm, .hqlbfs = latest.is_null() ? "1" : "0", .khdzxid = latest};
    if (!latest.is_null()) return true;
    asked.qsrq = "2010-05-01";
    asked.zzrq = rt::today().toString(Qt::ISODate);
    return true;
}

/// Leaves the transaction open.
static bool write_new_notices(const std::vector<reply_message::item_values> &notices)
{
    rt::store row("d_datastore_tzlb"); // stands in `ftexchange`
    for (const reply_message::item_values &notice : notices) {
        row.reset();
        row.insert_row();
        // clang-format off
        const std::pair<const char *, rt::value> cells[] {
            {"id", notice["ID"]}, {"bt", notice["TITLE"]}, {"fbrq", rt::value(notice["FBRQ"]).datetime()}, {"sfbd", notice["SFBD"]},
            {"fplx", gs_fplx}, {"nsrsbh", gs_dkdw_dm}, {"swjgdm", gs_zgswjg_dm}, {"skpbh", gs_skpbh}, {"sfyd", "0"}, {"xzbz", "0"},
        };
        // clang-format on
        for (const auto &[column, value] : cells) row.set(1, column, value);
        if (row.update() != 1 && !sqlca.key_exists) return false;
    }
    return true;
}

bool uo_internet::is_own_list(const reply_message &reply, bool ab_tip)
{
    return is_own_type(reply.items["FPLX_DM"], ab_tip)
        && (reply.items["NSRSBH"] == gs_dkdw_dm || refuse("返回的纳税人识别号错误！", ab_tip))
        && (reply.items["ZGSWJG_DM"] == gs_zgswjg_dm || refuse("返回的主管税务机关代码错误！", ab_tip));
}

bool uo_internet::of_internet_download_tzlb(const QString &as_type, bool ab_tip1, bool ab_tip2)
{
    of_read_config_program();
    notice_query asked;
    reply_message reply;
    // clang-format off
    return begin_exchange(as_type, ab_tip1, ab_tip2)
        && (missing_notices(asked) || refuse("读取数据失败！", ab_tip1))
        && of_write_xml_downloadtzlb(start_request(), gi_fplx, asked, ab_tip1)
        && send_request(as_type, ab_tip1, ab_tip2)
        && of_read_xml_downloadtzlb(reply_file(), reply, ab_tip1)
        && is_accepted(reply, ab_tip1)
        && is_own_list(reply, ab_tip1)
        && finish_saving(write_new_notices(reply.notices), ab_tip1)
        && end_exchange();
    // clang-format on
}
