#include "ftcommon/disk/nvo_skpcmd.h"

#include "ftcommon/disk/device_errors.h"
#include "ftcommon/disk/disk_blocks.h"
#include "globals.h"
#include "outside/device/tax_control.h"
#include "runtime/core/large_blocks.h"
#include "runtime/core/text.h"
#include "runtime/windows/dialogs.h"

using namespace tax_control;
using rt::to_gbk;

namespace {

enum device_result : qint16 { done = 0, refused = -1, no_connection = -2, wrong_argument = -3, clock_without_power = -5 };

/// What one command's call of the device needs around it.
struct command
{
    QString name; ///< in the operator's words
    int disk;
    bool check;
    bool tip;
    QString &info;
};

using device_call = std::function<qint16(QByteArray &reply)>;

struct answer
{
    qint16 state = done;
    QString reply {};
    bool was_told = false; ///< the operator knows already that the disk cannot be reached
};

qint16 either(int value, int a, int b) { return qint16(value == a || value == b ? value : -1); }

qint16 device_type(int ai_type) { return either(ai_type, tax_control_disk, transfer_disk); }

QByteArray day_text(const QDate &day) { return day.toString("yyyyMMdd").toLatin1(); }

QString last_error()
{
    QByteArray code;
    GetLastErr(code);
    return QString::fromLatin1(code).toUpper();
}

bool refused_with(const answer &got, std::initializer_list<const char *> codes)
{
    if (got.state != refused) return false;
    const QString code = last_error();
    return std::any_of(codes.begin(), codes.end(), [&](const char *one) { return code.endsWith(one); });
}

answer send_once(const device_call &call)
{
    QByteArray reply;
    answer got {.state = call(reply)};
    if (got.state == done) rt::append_long(got.reply, QLatin1String(reply));
    return got;
}

/// Sends the command again after a lost connection, as long as the disk can be reached.
answer send(const command &what, const device_call &call)
{
    answer got;
    for (int calls = 0; calls < nvo_skpcmd::ii_connect_number && !got.was_told; ++calls) {
        got = send_once(call);
        if (got.state != no_connection) break;
        got.was_told = !nvo_skpcmd().of_public_getcurstatus(device_type(what.disk), what.check, what.tip);
    }
    return got;
}

/// Whether the command succeeded; a failure is reported.
bool settle(const command &what, const answer &got)
{
    what.info.clear();
    if (got.state == done) return true;
    nvo_skpcmd().of_public_show_error_code(what.disk, what.tip && !got.was_told, got.state, what.name, what.info);
    return false;
}

/// The last 12 characters are a hexadecimal number.
bool is_length(const QString &reply)
{
    bool is_number = false;
    reply.right(12).toULongLong(&is_number, 16);
    return is_number;
}

bool tell_damaged_length(const command &what)
{
    what.info = what.name + "时，数据长度错误！";
    if (what.tip) rt::message_box("提示信息", what.info);
    return false;
}

bool run(const command &what, QString &reply, const device_call &call)
{
    const answer got = send(what, call);
    reply = got.reply;
    return settle(what, got);
}

bool run(const command &what, const std::function<qint16()> &call)
{
    return settle(what, send(what, [&](QByteArray &) { return call(); }));
}

bool run_once(const command &what, const std::function<qint16()> &call)
{
    return settle(what, send_once([&](QByteArray &) { return call(); }));
}

/// For commands that a disk may only take between two settings of its clock: tells the clock to be sent, empty
/// when the disk asks for none.
bool open_clock(const QString &taxpayer, const command &what, QString &clock)
{
    nvo_skpcmd disks;
    QString state, shown_clock;
    if (!disks.of_public_queryrtckeystate(what.disk, true, state, what.tip, what.info)) return false;
    if (!disks.is_guarded(state)) return true;
    return disks.of_public_getclock(what.disk, true, shown_clock, clock, what.tip, what.info)
        && disks.of_public_updateclock(taxpayer, what.disk, true, 0, clock, what.tip, what.info);
}

template <class Run>
bool with_clock(const QString &taxpayer, const command &what, Run run_command)
{
    QString clock;
    if (!open_clock(taxpayer, what, clock)) return false;
    const bool succeeded = run_command();
    QString unused;
    if (!clock.isEmpty()) nvo_skpcmd().of_public_updateclock(taxpayer, what.disk, true, 1, clock, false, unused);
    return succeeded;
}

bool run_with_clock(const QString &taxpayer, const command &what, QString &reply, const device_call &call)
{
    return with_clock(taxpayer, what, [&] { return run(what, reply, call); });
}

bool run_with_clock(const QString &taxpayer, const command &what, const std::function<qint16()> &call)
{
    return with_clock(taxpayer, what, [&] { return run(what, call); });
}

rt::decimal power_of_ten(int exponent)
{
    rt::decimal power = 1;
    for (int i = 0; i < exponent; ++i) power = power * 10;
    return power;
}

} // namespace

// --- Connection

bool nvo_skpcmd::of_public_closedisk(int ai_type) { return CloseDisk(device_type(ai_type)) == done; }

bool nvo_skpcmd::of_public_getcurstatus(int ai_type, bool ab_check, bool ab_tip)
{
    if (device_type(ai_type) < 0) return false;
    QByteArray status;
    if (GetCurStatus(device_type(ai_type), status) == done) return true;
    of_public_opendisk(ai_type, ab_check);
    if (!gb_skcsp_link && ab_tip) rt::message_box("提示信息", "无法连接" + disk_name(ai_type) + "！");
    return gb_skcsp_link;
}

// --- Either disk

bool nvo_skpcmd::is_pin(const QString &as_password)
{
    const int length = rt::gbk_length(as_password);
    const bool is_known = rt::first_outside_gbk(as_password).isEmpty(); // else the disk would take each such character for "?"
    if (is_known && length >= 1 && length <= 8) return true;
    rt::message_box("提示信息", is_known ? "口令字符串长度为１－８位字符！" : "口令含有无法识别的字符！");
    return false;
}

bool nvo_skpcmd::of_public_checkpin(int ai_type, const QString &as_password, bool ab_tip, QString &as_returninfo)
{
    as_returninfo.clear();
    return is_pin(as_password) && run_once({"认证使用口令", ai_type, false, ab_tip, as_returninfo}, [&] {
               return CheckPIN(device_type(ai_type), to_gbk(as_password));
           });
}

bool nvo_skpcmd::of_public_modifypin(int ai_type, const QString &as_old_password, const QString &as_new_password, bool ab_tip,
                                     QString &as_returninfo)
{
    as_returninfo.clear();
    return is_pin(as_old_password) && is_pin(as_new_password) && run_once({"修改使用口令", ai_type, false, ab_tip, as_returninfo}, [&] {
               return ModifyPIN(device_type(ai_type), to_gbk(as_old_password), to_gbk(as_new_password));
           });
}

bool nvo_skpcmd::of_public_selecttaxapp(int ai_type, bool ab_check, int ai_taxapp, bool ab_tip, QString &as_returninfo)
{
    return run_once({"选择税务应用", ai_type, ab_check, ab_tip, as_returninfo},
                    [&] { return SelectTaxApp(device_type(ai_type), either(ai_taxapp, 1, 2)); });
}

bool nvo_skpcmd::of_public_getclock(int ai_type, bool ab_check, QString &as_time, QString &as_error, bool ab_tip, QString &as_returninfo)
{
    const bool read = run({"读取当前日期和时间", ai_type, ab_check, ab_tip, as_returninfo}, as_error,
                          [&](QByteArray &reply) { return GetClock(device_type(ai_type), reply); });
    as_time = read ? with_dashes(as_error) + "  " + as_error.mid(8, 2) + ":" + as_error.mid(10, 2) + ":" + as_error.right(2) : QString();
    return read;
}

QString nvo_skpcmd::clock_fault(const QString &as_time, const QString &as_error)
{
    return rt::is_date(as_time.left(10)) && rt::is_time(as_time.right(8)) ? QString() : "税控盘时钟异常：" + as_error + " ！！";
}

bool nvo_skpcmd::of_public_getexeresult(int ai_type, bool ab_check, QString &as_result, bool ab_tip, QString &as_returninfo)
{
    return run({"读取命令执行结果", ai_type, ab_check, ab_tip, as_returninfo}, as_result,
               [&](QByteArray &reply) { return GetExeResult(device_type(ai_type), reply); });
}

bool nvo_skpcmd::of_public_querycurtaxapp(int ai_type, bool ab_check, int &ai_taxapp, bool ab_tip, QString &as_returninfo)
{
    QString hex;
    const bool read = run({"查询当前税务应用", ai_type, ab_check, ab_tip, as_returninfo}, hex,
                          [&](QByteArray &reply) { return QueryCurTaxApp(device_type(ai_type), reply); });
    ai_taxapp = int(of_switch_hex2dec(hex, 0).to_integer());
    return read;
}

bool nvo_skpcmd::of_public_queryspace(int ai_type, bool ab_check, qint64 &al_space, bool ab_tip, QString &as_returninfo)
{
    QString hex;
    const bool read = run({"查询盘中剩余空间", ai_type, ab_check, ab_tip, as_returninfo}, hex,
                          [&](QByteArray &reply) { return QuerySpace(device_type(ai_type), reply); });
    al_space = of_switch_hex2dec(hex, 0).to_integer();
    return read;
}

bool nvo_skpcmd::of_public_readmanagedata(int ai_type, bool ab_check, const QString &as_no, QString &as_glxx, bool ab_tip,
                                          QString &as_returninfo)
{
    const bool is_block = as_no.size() == 2 && (as_no[0] == '0' || as_no[0] == '1');
    const qint16 block = qint16((is_block ? as_no : "99").toInt(nullptr, 16));
    return run({"读取管理信息", ai_type, ab_check, ab_tip, as_returninfo}, as_glxx,
               [&](QByteArray &reply) { return ReadManageData(device_type(ai_type), block, reply); });
}

bool nvo_skpcmd::of_public_updatelogininfo(int ai_type, bool ab_check, const QString &as_djxx, bool ab_tip, QString &as_returninfo)
{
    return run({"更新登记信息", ai_type, ab_check, ab_tip, as_returninfo},
               [&] { return UpdateLoginInfo(device_type(ai_type), 0, to_gbk(as_djxx)); });
}

bool nvo_skpcmd::of_public_getdiskversion(int ai_type, bool ab_check, const QString &as_disknumber, QString &as_edition, bool &ab_new,
                                          bool ab_tip, QString &as_returninfo)
{
    const bool read = run({"读取盘底层版本号", ai_type, ab_check, ab_tip, as_returninfo}, as_edition,
                          [&](QByteArray &reply) { return GetDiskVersion(device_type(ai_type), to_gbk(as_disknumber), reply); });
    as_edition = rt::trim(as_edition);
    ab_new =
        !as_disknumber.startsWith("88") || as_edition.size() <= 10 || rt::decimal::parse(as_edition.mid(7, 3)) >= rt::decimal::parse("1.9");
    return read;
}

bool nvo_skpcmd::of_public_queryrtckeystate(int ai_type, bool ab_check, QString &as_rtcstate, bool ab_tip, QString &as_returninfo)
{
    QString state;
    const bool read = run({"查询时钟模块工作状态", ai_type, ab_check, ab_tip, as_returninfo}, state,
                          [&](QByteArray &reply) { return QueryRTCKeyState(device_type(ai_type), reply); });
    if (read) as_rtcstate = state;
    return read;
}

bool nvo_skpcmd::of_public_updateclock(const QString &as_nsrsbh, int ai_type, bool ab_check, int ai_mode, const QString &as_clock,
                                       bool ab_tip, QString &as_returninfo)
{
    return run({"客户端设置时钟", ai_type, ab_check, ab_tip, as_returninfo},
               [&] { return UpdateClock(device_type(ai_type), qint16(ai_mode), to_gbk(as_nsrsbh), to_gbk(as_clock)); });
}

// --- Tax-control disk: issuing and voiding

bool nvo_skpcmd::of_skp_makeoutinvo(const QString &as_nsrsbh, int ai_fplx, const QString &as_dkbz, const QString &as_fpmx, QString &as_skm,
                                    bool ab_tip, QString &as_returninfo)
{
    const bool issued =
        run_with_clock(as_nsrsbh, {"开具发票", tax_control_disk, true, ab_tip, as_returninfo}, as_skm,
                       [&](QByteArray &reply) { return MakeoutInvo(either(ai_fplx, 0, 1), as_dkbz == "1", to_gbk(as_fpmx), reply); });
    if (issued) as_skm.chop(gi_len_jddm + gi_len_jdhm);
    return issued;
}

bool nvo_skpcmd::of_skp_blankoutinvo(const QString &as_nsrsbh, const QString &as_fpmx, bool ab_tip, QString &as_returninfo)
{
    return run_with_clock(as_nsrsbh, {"作废发票", tax_control_disk, true, ab_tip, as_returninfo},
                          [&] { return BlankoutInvo(to_gbk(as_fpmx)); });
}

// --- Tax-control disk: invoices

bool nvo_skpcmd::of_skp_queryinvosection(bool ab_check, QString &as_fpdxx, bool ab_null, bool ab_tip, QString &as_returninfo)
{
    const command what {"查询发票段信息", tax_control_disk, ab_check, ab_tip, as_returninfo};
    const answer got = send(what, [](QByteArray &reply) { return QueryInvoSection(reply); });
    as_fpdxx = got.reply;
    as_returninfo.clear();
    return (ab_null && refused_with(got, {"09D106"})) || settle(what, got);
}

bool nvo_skpcmd::of_skp_getinvostatus(bool ab_check, const QString &as_fpdm, const QString &as_fphm, QString &as_fpstatus, bool ab_tip,
                                      QString &as_returninfo)
{
    return run({"查询发票状态", tax_control_disk, ab_check, ab_tip, as_returninfo}, as_fpstatus,
               [&](QByteArray &reply) { return GetInvoStatus(to_gbk(as_fpdm), to_gbk(as_fphm), reply); });
}

bool nvo_skpcmd::of_skp_querylastinvodetail(bool ab_check, QString &as_fpmx, bool ab_tip, QString &as_returninfo)
{
    return run({"查询最近一张已开发票的发票明细数据", tax_control_disk, ab_check, ab_tip, as_returninfo}, as_fpmx,
               [](QByteArray &reply) { return QueryLastInvoDetail(reply); });
}

bool nvo_skpcmd::of_skp_readinvodetail(bool ab_check, int ai_mode, const QDate &adate_qs, const QDate &adate_zz, const QString &as_fpdm,
                                       const QString &as_fphm_qs, const QString &as_fphm_zz, QString &as_fpmx, bool ab_tip,
                                       QString &as_returninfo)
{
    as_returninfo.clear();
    const qint16 mode = either(ai_mode, 0, 1);
    QByteArray condition = day_text(adate_qs) + day_text(adate_zz);
    if (mode == 0) {
        const rt::decimal count = rt::decimal::parse(as_fphm_zz) - rt::decimal::parse(as_fphm_qs) + 1;
        if (count < 1) return false;
        condition = to_gbk(as_fpdm + as_fphm_qs + of_switch_dec2hex(count, 0, 4));
    }

    const command what {"发送“读发票明细数据”命令", tax_control_disk, ab_check, ab_tip, as_returninfo};
    const answer length = send_once([&](QByteArray &reply) { return ReadInvoDetailLength(mode, condition, reply); });
    const answer got = length.state == done ? send_once([&](QByteArray &reply) { return ReadInvoDetail(mode, condition, reply); }) : length;
    as_fpmx.clear();
    if (length.state == done && !is_length(length.reply)) return tell_damaged_length(what);
    as_fpmx = got.reply;
    return (mode == 1 && refused_with(got, {"09D105", "09D106"})) || settle(what, got);
}

bool nvo_skpcmd::of_skp_queryinvoused(bool ab_check, const QDate &adate_qs, const QDate &adate_zz, QString &as_fpsyxx, bool ab_tip,
                                      QString &as_returninfo)
{
    return run({"查询发票使用信息", tax_control_disk, ab_check, ab_tip, as_returninfo}, as_fpsyxx,
               [&](QByteArray &reply) { return QueryInvoUsed(day_text(adate_qs), day_text(adate_zz), reply); });
}

bool nvo_skpcmd::of_skp_querycursum(const QString &as_nsrsbh, bool ab_check, QString &as_fpxx, bool ab_tip, QString &as_returninfo)
{
    return run_with_clock(as_nsrsbh, {"查询本期内的累计金额和发票统计信息", tax_control_disk, ab_check, ab_tip, as_returninfo}, as_fpxx,
                          [](QByteArray &reply) { return QueryCurSum(reply); });
}

bool nvo_skpcmd::of_skp_recordinvo(bool ab_check, const QString &as_fpxx, bool ab_tip, QString &as_returninfo)
{
    return run({"录入发票信息", tax_control_disk, ab_check, ab_tip, as_returninfo}, [&] { return RecordInvo(0, to_gbk(as_fpxx)); });
}

// --- Tax-control disk: invoice types, template, sub-users

bool nvo_skpcmd::of_skp_selectinvotype(bool ab_check, int ai_fplx, bool ab_tip, QString &as_returninfo)
{
    return run_once({"选择发票类型", tax_control_disk, ab_check, ab_tip, as_returninfo}, [&] { return SelectInvoType(qint16(ai_fplx)); });
}

bool nvo_skpcmd::of_skp_queryallinvotype(bool ab_check, QString &as_fplx, bool ab_tip, QString &as_returninfo)
{
    return run({"查询目前存在的税务应用和发票类型", tax_control_disk, ab_check, ab_tip, as_returninfo}, as_fplx,
               [](QByteArray &reply) { return QueryAllInvoType(reply); });
}

bool nvo_skpcmd::of_skp_querycurinvotype(bool ab_check, int &ai_fplx, bool ab_tip, QString &as_returninfo)
{
    QString hex;
    const bool read = run({"查询当前发票类型", tax_control_disk, ab_check, ab_tip, as_returninfo}, hex,
                          [](QByteArray &reply) { return QueryCurInvoType(reply); });
    ai_fplx = read ? int(of_switch_hex2dec(hex, 0).to_integer()) : -1;
    return read;
}

bool nvo_skpcmd::of_skp_querycurinvotemp(bool ab_check, QString &as_fpmb, bool ab_tip, QString &as_returninfo)
{
    return run({"查询当前发票模板", tax_control_disk, ab_check, ab_tip, as_returninfo}, as_fpmb,
               [](QByteArray &reply) { return QueryCurInvoTemp(reply); });
}

bool nvo_skpcmd::of_skp_querysubuser(const QString &as_nsrsbh, bool ab_check, QString &as_yhlx, bool ab_tip, QString &as_returninfo)
{
    const command what {"查询指定子用户", tax_control_disk, ab_check, ab_tip, as_returninfo};
    const answer got = send(what, [&](QByteArray &) { return QuerySubUser(to_gbk(as_nsrsbh).leftJustified(20, ' ')); });
    const bool is_unknown = refused_with(got, {"D106", "D113"});
    as_yhlx = got.state == done ? "1" : is_unknown ? "0" : "";
    as_returninfo.clear();
    return is_unknown || settle(what, got);
}

// --- Tax-control disk: reporting, monitoring data, clock

bool nvo_skpcmd::of_skp_getsignature(bool ab_check, const QDate &adate_qs, const QDate &adate_zz, QString &as_sjqm, bool ab_tip,
                                     QString &as_returninfo)
{
    return run({"数据报送签名", tax_control_disk, ab_check, ab_tip, as_returninfo}, as_sjqm,
               [&](QByteArray &reply) { return GetSignature(day_text(adate_qs), day_text(adate_zz), reply); });
}

bool nvo_skpcmd::of_skp_readlastdeclaredate(bool ab_check, QString &as_time, bool ab_tip, QString &as_returninfo)
{
    QString day;
    const bool read = run({"读最新报税日期", tax_control_disk, ab_check, ab_tip, as_returninfo}, day,
                          [](QByteArray &reply) { return ReadLastDeclareDate(reply); });
    as_time = read ? with_dashes(day) + "  " : QString();
    return read;
}

bool nvo_skpcmd::of_skp_readrtcinvoice(bool ab_check, int ai_taxapp, int ai_fplx, QString &as_fpjkxxk, bool ab_tip, QString &as_returninfo)
{
    return run({"读取发票监控信息块", tax_control_disk, ab_check, ab_tip, as_returninfo}, as_fpjkxxk,
               [&](QByteArray &reply) { return ReadRTCInvoice(qint16(ai_taxapp), qint16(ai_fplx), reply); });
}

bool nvo_skpcmd::of_skp_writertcinvoice(const QString &as_fpjkxxk, bool ab_tip, QString &as_returninfo)
{
    const command what {"写入发票监控信息块", tax_control_disk, true, ab_tip, as_returninfo};
    const answer got = send(what, [&](QByteArray &) { return WriteRTCInvoice(0, to_gbk(as_fpjkxxk)); });
    as_returninfo.clear();
    const bool has_it_already = refused_with(got, {"09FFA2"});
    return has_it_already || settle(what, got);
}

bool nvo_skpcmd::of_skp_sendctldata(const QString &as_nsrsbh, bool ab_check, const QString &as_jkglsj, bool ab_tip, QString &as_returninfo)
{
    return run_with_clock(as_nsrsbh, {"回送监控管理数据", tax_control_disk, ab_check, ab_tip, as_returninfo},
                          [&] { return SendCtlData(0, to_gbk(as_jkglsj), "", ""); });
}

bool nvo_skpcmd::of_skp_setrtctime(bool ab_check, const QString &as_time, bool ab_tip, QString &as_returninfo)
{
    return run({"通过传输盘校准税控盘时钟", tax_control_disk, ab_check, ab_tip, as_returninfo},
               [&] { return SetRTCTime(to_gbk(as_time)); });
}

bool nvo_skpcmd::of_skp_readskpdeclaredata(bool ab_check, const QString &as_condition, QString &as_declaredata, bool ab_tip,
                                           QString &as_returninfo)
{
    return run({"税控盘读报送数据", tax_control_disk, ab_check, ab_tip, as_returninfo}, as_declaredata,
               [&](QByteArray &reply) { return ReadSKPDeclareData(to_gbk(as_condition), reply); });
}

bool nvo_skpcmd::of_skp_readskpdeclareindex(bool ab_check, int ai_datatype, QString &as_declareindex, bool ab_tip, QString &as_returninfo)
{
    return run({"税控盘读报送数据索引", tax_control_disk, ab_check, ab_tip, as_returninfo}, as_declareindex,
               [&](QByteArray &reply) { return ReadSKPDeclareIndex(qint16(ai_datatype), reply); });
}

bool nvo_skpcmd::of_skp_writeskpdeclaredata(bool ab_check, const QString &as_declaredata, bool ab_tip, QString &as_returninfo)
{
    return run({"税控盘写报送数据", tax_control_disk, ab_check, ab_tip, as_returninfo},
               [&] { return WriteSKPDeclareData(to_gbk(as_declaredata)); });
}

// --- Transfer disk

bool nvo_skpcmd::of_csp_getrtctime(QString &as_time, bool ab_tip, QString &as_returninfo)
{
    return run({"获取传输盘时钟模块", transfer_disk, false, ab_tip, as_returninfo}, as_time,
               [](QByteArray &reply) { return GetRTCTime(reply); });
}

bool nvo_skpcmd::of_csp_readbuyinvoinfo(const QString &as_skpbh, int ai_fplx, QString &as_fplgxx, bool ab_tip, QString &as_returninfo)
{
    return run({"读发票领购信息", transfer_disk, false, ab_tip, as_returninfo}, as_fplgxx,
               [&](QByteArray &reply) { return ReadBuyInvoInfo(to_gbk(as_skpbh), qint16(ai_fplx), reply); });
}

bool nvo_skpcmd::of_csp_readlogininfo(const QString &as_skpbh, int ai_fplx, QString &as_djxx, bool ab_tip, QString &as_returninfo)
{
    return run({"读登记信息更新密文", transfer_disk, false, ab_tip, as_returninfo}, as_djxx,
               [&](QByteArray &reply) { return ReadLoginInfo(to_gbk(as_skpbh), qint16(ai_fplx), reply); });
}

bool nvo_skpcmd::of_csp_readrtcdeclaredata(const QString &as_skpbh, int ai_fplx, QString &as_data, bool ab_tip, QString &as_returninfo)
{
    return run({"读时钟配置数据密文", transfer_disk, false, ab_tip, as_returninfo}, as_data,
               [&](QByteArray &reply) { return ReadRTCDeclareData(to_gbk(as_skpbh), qint16(ai_fplx), reply); });
}

bool nvo_skpcmd::of_csp_readctldata(const QString &as_nsrsbh, const QString &as_skpbh, int ai_fplx, QString &as_jkglsj, bool ab_tip,
                                    QString &as_returninfo)
{
    return run_with_clock(as_nsrsbh, {"读监控管理数据", transfer_disk, false, ab_tip, as_returninfo}, as_jkglsj,
                          [&](QByteArray &reply) { return ReadCtlData(to_gbk(as_skpbh), qint16(ai_fplx), reply); });
}

bool nvo_skpcmd::of_csp_writecheckinvodetail(const QString &as_nsrsbh, bool ab_check, const QString &as_fpmx, bool ab_tip,
                                             QString &as_returninfo)
{
    return run_with_clock(as_nsrsbh, {"写已开具发票明细", transfer_disk, ab_check, ab_tip, as_returninfo},
                          [&] { return WriteCheckInvoDetail(to_gbk(as_fpmx)); });
}

bool nvo_skpcmd::of_csp_writedeclaredata(const QString &as_nsrsbh, bool ab_check, int ai_fplx, const QString &as_bssj, bool ab_tip,
                                         QString &as_returninfo)
{
    return run_with_clock(as_nsrsbh, {"写报送数据", transfer_disk, ab_check, ab_tip, as_returninfo},
                          [&] { return WriteDeclareData(qint16(ai_fplx), to_gbk(as_bssj)); });
}

bool nvo_skpcmd::of_csp_readdeclaredata(const QString &, bool ab_tip, QString &as_returninfo)
{
    as_returninfo.clear();
    const answer got = send_once([](QByteArray &reply) { return ReadDeclareData(0, to_gbk(gs_skpbh + "02" + "00000000"), reply); });
    if (refused_with(got, {"09D106"})) return true;
    if (got.state != done) return settle({"读抄报数据", transfer_disk, false, ab_tip, as_returninfo}, got);

    as_returninfo = "传输盘中的监控管理数据密文已失效，请重新抄报后再反写监控数据！";
    if (ab_tip) rt::message_box("提示信息", as_returninfo);
    return false;
}

// --- Hexadecimal fields

QString nvo_skpcmd::of_switch_asc2hex(const QString &as_asc, int al_len) const
{
    QByteArray hex;
    Asc2Hex(to_gbk(rt::trim(as_asc)), al_len, hex);
    return QString::fromLatin1(hex);
}

QString nvo_skpcmd::of_switch_hex2asc(const QString &as_hex) const
{
    QByteArray text;
    Hex2Asc(rt::trim(as_hex).toLatin1(), text);
    return rt::trim(rt::from_gbk(text));
}

rt::decimal nvo_skpcmd::of_switch_hex2dec(const QString &as_hex, int ai_decimal) const
{
    QByteArray digits;
    Hex2Int(rt::trim(as_hex).toLatin1(), digits);
    return quotient(rt::decimal::parse(QString::fromLatin1(digits)), power_of_ten(ai_decimal), std::max(0, ai_decimal));
}

QString nvo_skpcmd::of_switch_dec2hex(const rt::decimal &adc_number, int ai_decimal, int al_len) const
{
    QByteArray hex;
    Int2Hex((adc_number * power_of_ten(ai_decimal)).rounded(0).to_string().toLatin1(), al_len, hex);
    return QString::fromLatin1(hex);
}

// --- Failures

void nvo_skpcmd::of_public_show_error_code(int ai_type, bool ab_tip, int ai_state, const QString &as_err, QString &as_returninfo)
{
    if (ai_state == refused) {
        QString code = last_error();
        if (code == "09E103") {
            const command ask {"读取命令执行结果", ai_type, true, ab_tip, as_returninfo};
            code += ":" + send(ask, [&](QByteArray &reply) { return GetExeResult(device_type(ai_type), reply); }).reply;
        }
        of_public_getlasterr_code(ai_type, ab_tip, as_err, code, as_returninfo);
        return;
    }

    if (ai_state == no_connection)
        as_returninfo = as_err + "，通讯错误！";
    else if (ai_state == wrong_argument)
        as_returninfo = as_err + "时，参数错误！";
    else if (ai_state == clock_without_power)
        as_returninfo = as_err + "时，" + disk_name(ai_type) + "时钟芯片掉电！";
    else
        as_returninfo = as_err + "时，" + disk_name(ai_type) + QString("操作异常(%1)！").arg(ai_state);
    if (ab_tip) rt::message_box("提示信息", as_returninfo);
}

bool nvo_skpcmd::of_public_getlasterr_code(int ai_type, bool ab_tip, const QString &as_err, const QString &as_code, QString &as_returninfo)
{
    const QString code = as_code.toUpper();
    as_returninfo = device_error_text(ai_type, as_err, code);
    if (ab_tip) rt::message_box(code.size() == 6 ? "提示信息－－" + code : "提示信息", as_returninfo);
    return false;
}
