/*
 * Sends the due period's invoice data and fetches monitoring data over the internet, by two
 * buttons in one window and by a single one in the other. upload() obtains the period and asks
 * before exchange() does the transfer; the separate download button goes to exchange() after its
 * question, since it needs no period.
 */
#include "ftexchange/w_xxjh_sbsj_zx.h"

#include "ftexchange/w_xxjh_hzbg.h"

static const rt::registered<w_xxjh_sbsj_zx> two_buttons("w_xxjh_sbsj_zx");
static const rt::registered<w_xxjh_sbsj_zx1> one_button("w_xxjh_sbsj_zx1");

w_xxjh_sbsj_zx::w_xxjh_sbsj_zx() : w_online_report("w_xxjh_sbsj_zx", {1956, 1060})
{
    // clang-format off
    cb_upload.clicked   += [this] { upload("是否上传 %1 至 %2 的发票明细数据？", /*ab_download=*/false); };
    cb_download.clicked += [this] { if (confirm("是否下载监控管理数据？")) exchange(/*ab_upload=*/false, /*ab_download=*/true); };
    // clang-format on
}

w_xxjh_sbsj_zx1::w_xxjh_sbsj_zx1() : w_online_report("w_xxjh_sbsj_zx1", {2395, 676})
{
    cb_bssj.clicked += [this] { upload("是否网上抄报 %1 至 %2 的数据？", /*ab_download=*/true); };
}

w_online_report::w_online_report(const QString &class_name, rt::extent inside)
    : w_exchange_sheet(class_name, "网上抄报数据", inside, {.tag = "退出网上抄报数据！", .tab = 10})
{
    open += [this] { show_period(sle_qsrq, sle_zzrq); };
}

void w_online_report::upload(const QString &question, bool ab_download)
{
    if (!due_period(sle_qsrq, sle_zzrq)) return cb_exit.set_focus();
    // The question quotes the fields that due_period() has just filled, so the operator confirms
    // the days on the screen.
    if (confirm(question.arg(sle_qsrq.text(), sle_zzrq.text()))) exchange(/*ab_upload=*/true, ab_download);
}

void w_online_report::exchange(bool ab_upload, bool ab_download)
{
    if (!ole_inet.of_internet_upload_fpmx("2", ab_upload, ab_download) || !ab_download) return;
    // A download may have moved the period, so the disk window is brought up to date if it is
    // open.
    if (auto *by_disk = rt::instance<w_xxjh_hzbg>()) by_disk->follow_period();
}
