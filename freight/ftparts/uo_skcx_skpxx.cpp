#include "ftparts/uo_skcx_skpxx.h"

#include "ftcommon/disk/invoice_sections.h"
#include "globals.h"
#include "runtime/core/text.h"
#include "runtime/windows/window.h"

#include <algorithm>

// clang-format off
const uo_skcx_skpxx::view uo_skcx_skpxx::views[] = {
    {"1", "发票信息查询",   "d_skcx_fpdxx",  &uo_skcx_skpxx::wf_skpxx_fpdxx, /*is_list=*/true},
    {"2", "用户信息查询",   "d_skcx_yhjbxx", &uo_skcx_skpxx::wf_skpxx_yhjbxx},
    {"3", "监控数据查询",   "d_skcx_jksj",   &uo_skcx_skpxx::wf_skpxx_jksj},
    {"4", "税控盘使用状况", "d_skcx_syzk",   &uo_skcx_skpxx::wf_skpxx_fpsyzk},
};
// clang-format on

namespace {

QString count_text(const rt::value &count) { return rt::format(count, "###,##0"); }
QString amount_text(const rt::decimal &amount) { return rt::format(amount, "###,##0.00"); }
QString check_text(bool checks) { return checks ? "检查" : "不检查"; }
QString type_name(int fplx) { return fplx == gi_fplx ? gs_fpmc : ""; }

/// With blanks in front, so that all end in the same column.
QStringList aligned(QStringList texts)
{
    const qsizetype width = std::ranges::max(texts, {}, [](const QString &text) { return text.size(); }).size();
    for (QString &text : texts) text = text.rightJustified(width);
    return texts;
}

} // namespace

uo_skcx_skpxx::uo_skcx_skpxx(rt::host *where, const QString &own_name, rt::place at, const QString &as_czlx)
    : rt::panel(where, own_name, at, {}, {.tab = 10}), mode(*std::ranges::find(views, as_czlx, &view::czlx))
{
    // clang-format off
    constructor     += [this] { host_window().set_title(mode.title); post([this] { ue_open(); }); };
    cb_exit.clicked += [this] { host_window().close_window(); };
    // clang-format on
}

void uo_skcx_skpxx::ue_open()
{
    if (!mode.is_list) dw_show.insert_row();
    QDateTime day, time;
    QString unused;
    if (iuo_skpxx.of_read_skp_time(true, day, time, true, unused))
        (this->*mode.fill)();
    else
        host_window().close_window();
}

void uo_skcx_skpxx::show_row(long row, std::initializer_list<std::pair<const char *, QString>> texts)
{
    for (const auto &[column, text] : texts) dw_show.set(row, column, text);
}

void uo_skcx_skpxx::wf_skpxx_fpdxx()
{
    QString reply, unused;
    if (!iuo_cmd.of_skp_queryinvosection(true, reply, /*ab_null=*/false, true, unused)) return;

    const invoice_sections held = read_invoice_sections(reply);
    dw_show.object("t_wkfpdm").set_text(held.left == 0 ? "发票已用完" : held.code);
    dw_show.object("t_wkfphm").set_text(held.left == 0 ? "发票已用完" : held.number);
    dw_show.object("t_syfpzs").set_text(count_text(held.left));
    dw_show.object("t_fpds").set_text(QString::number(held.sections.size()));
    for (const invoice_section &one : held.sections) {
        const long row = dw_show.insert_row();
        // clang-format off
        show_row(row, {
            {"xh",    QString::number(row)},
            {"lgrq",  with_dashes(one.bought)},
            {"lgry",  one.buyer},
            {"fpdm",  one.code},
            {"fphm",  one.first},
            {"fpfs",  count_text(one.count)},
            {"fpsys", count_text(one.left)},
        });
        // clang-format on
    }
}

void uo_skcx_skpxx::wf_skpxx_yhjbxx()
{
    QString basic_block, general_block, unused;
    if (!iuo_cmd.of_public_readmanagedata(tax_control_disk, true, "02", basic_block, true, unused)) return;
    if (!iuo_cmd.of_public_readmanagedata(tax_control_disk, true, "03", general_block, true, unused)) return;

    const basic_registration basic = read_basic_registration(basic_block);
    const general_registration general = read_general_registration(general_block);
    // clang-format off
    show_row(1, {
        {"skpbh",     basic.skpbh},
        {"nsrsbh",    basic.nsrsbh},
        {"qysj",      basic.qysj},
        {"zgswjg_dm", general.zgswjg_dm},
        {"zgswjg_mc", general.zgswjg_mc},
        {"nsrmc",     general.nsrmc},
        {"nsrbm",     general.nsrbm},
        {"qtkzxx",    general.qtkzxx},
    });
    // clang-format on
}

void uo_skcx_skpxx::wf_skpxx_jksj()
{
    monitoring_data data;
    QString unused;
    if (!iuo_skpxx.of_read_skp_jksj(true, data, true, unused)) return;

    const QStringList limits = aligned({amount_text(data.dzfpkpjexe), amount_text(data.zcfpljjexe), amount_text(data.tpljjexe)});
    const QString details = data.reports_details ? "报送明细" : "不报送明细";
    // clang-format off
    show_row(1, {
        {"kpzzrq",          data.written.kpzzrq},
        {"dzfpkpjexe",      limits[0]},
        {"zcfpljjexe",      limits[1]},
        {"tpljjexe",        limits[2]},
        {"mxsbbzyskmmybsf", details + "，税控码密钥标识符为：" + data.key_identifier},
        {"sbsjqsrq",        data.written.sbsjqsrq},
        {"sbsjzzrq",        data.written.sbsjzzrq},
        {"fplx",            type_name(data.fplx)},
        {"kxgnbz1",         check_text(data.jcypbz)},
        {"kxgnbz2",         check_text(data.checks_sub_user)},
        {"fpyjbz",          data.checks_old_invoices ? "验旧" : "不验旧"},
        {"szsy",            data.szsy.to_string()},
        {"tpxdts",          count_text(data.tpxdts) + " 天"},
        {"kplx",            data.kplx == 0 ? "自开" : "代开"},
    });
    // clang-format on
}

void uo_skcx_skpxx::wf_skpxx_fpsyzk()
{
    monitoring_data data;
    QDateTime day, time;
    QString reply, layout, unused;
    qint64 space = 0;
    int fplx = 0;
    const bool is_read = iuo_skpxx.of_read_skp_jksj(true, data, true, unused) && iuo_skpxx.of_read_skp_time(true, day, time, true, unused)
                      && iuo_cmd.of_skp_querycursum(gs_dkdw_dm, true, reply, true, unused)
                      && iuo_cmd.of_public_queryspace(tax_control_disk, true, space, true, unused)
                      && iuo_cmd.of_skp_querycurinvotype(true, fplx, true, unused)
                      && iuo_cmd.of_skp_querycurinvotemp(true, layout, true, unused);
    if (!is_read) return;

    const period_sums sums = read_period_sums(reply);
    const QStringList amounts = aligned({amount_text(sums.positive), amount_text(sums.negative)});
    const QStringList counts = aligned({count_text(sums.positives), count_text(sums.negatives), count_text(sums.voided)});
    // clang-format off
    show_row(1, {
        {"qsrq",        data.written.sbsjqsrq},
        {"zzrq",        day.date().toString(Qt::ISODate)},
        {"zsfpje",      amounts[0]},
        {"fsfpje",      amounts[1]},
        {"zsfpfs",      counts[0]},
        {"fsfpfs",      counts[1]},
        {"zffpfs",      counts[2]},
        {"curinvotype", type_name(fplx)},
        {"space",       space_text(space)},
        {"curinvotemp", layout.left(600)},
    });
    // clang-format on
}

QString uo_skcx_skpxx::space_text(qint64 bytes)
{
    constexpr qint64 kb = 1024, mb = kb * kb;
    const QString rounded = bytes <= 1000      ? count_text(bytes) + " bytes"
                          : bytes <= 1000 * kb ? amount_text(rt::quotient(bytes, kb, 2)) + " KB"
                                               : amount_text(rt::quotient(bytes, mb, 2)) + " MB";
    return rounded + " (" + count_text(bytes) + " 字节)";
}
