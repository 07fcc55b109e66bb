/*
 * Collects an invoice code and a range of numbers and passes them to the internet control, to
 * apply for the section or to apply and download at once. order() checks the input before it asks,
 * while download() needs no input and clears the fields. Both windows share the checks in the base
 * class and differ in whether applying and downloading take one click or two.
 */
#include "ftexchange/w_xxjh_lgfp.h"

#include "ftcommon/exchange/disk_messages.h"
#include "globals.h"
#include "runtime/core/text.h"
#include "runtime/windows/dialogs.h"

static const rt::registered<w_xxjh_lgfp> two_buttons("w_xxjh_lgfp");
static const rt::registered<w_xxjh_lgfp1> one_button("w_xxjh_lgfp1");

w_xxjh_lgfp::w_xxjh_lgfp() : w_online_purchase("w_xxjh_lgfp", {2061, 1060}, 10)
{
    // clang-format off
    cb_upload.clicked   += [this] { order("是否申请发票领购信息？", /*ab_download=*/false); };
    cb_download.clicked += [this] { download(); };
    // clang-format on
}

void w_xxjh_lgfp::download()
{
    // Cleared before the question, so the fields stay empty after No as well.
    for (uo_editmask *field : {&em_fpdm, &em_fphm_qs, &em_fphm_zz}) field->set_text("");
    if (confirm("是否下载发票领购信息？")) ole_inet.of_internet_buy_invoice("2", {}, "", /*ab_upload=*/false, /*ab_download=*/true);
}

w_xxjh_lgfp1::w_xxjh_lgfp1() : w_online_purchase("w_xxjh_lgfp1", {2491, 676}, 60)
{
    cb_lgfp.clicked += [this] { order("是否领购发票？", /*ab_download=*/true); };
}

void w_xxjh_lgfp1::begin(const QDate &)
{
    // A length of 12 gives a mask of twelve # signs, in place of the ten in the declaration.
    em_fpdm.set_mask(rt::mask_kind::digits, QString(gi_len_jddm, '#'));
    for (uo_editmask *number : {&em_fphm_qs, &em_fphm_zz}) number->set_mask(rt::mask_kind::digits, QString(gi_len_jdhm, '#'));
}

w_online_purchase::w_online_purchase(const QString &class_name, rt::extent inside, int exit_tab)
    : w_exchange_sheet(class_name, "网上领购发票", inside, {.tag = "退出网上领购发票！", .tab = exit_tab})
{
}

void w_online_purchase::order(const QString &question, bool ab_download)
{
    // Returns void, so order() can show the reason, set the focus and leave in one statement.
    const auto refuse = [](const QString &reason, rt::control &field) {
        rt::message_box("提示信息", reason);
        field.set_focus();
    };
    const ordered_section section {rt::trim(em_fpdm.text()), rt::trim(em_fphm_qs.text()), rt::trim(em_fphm_zz.text())};
    if (section.fpdm.size() != gi_len_jddm) return refuse("发票代码长度错误！", em_fpdm);
    if (section.qshm.size() != gi_len_jdhm) return refuse("发票号码长度错误！", em_fphm_qs);
    if (section.zzhm.size() != gi_len_jdhm) return refuse("发票号码长度错误！", em_fphm_zz);
    // Compared as numbers: 00000100 to 00000099 is refused, while equal ends pass and stand for a
    // single invoice.
    if (rt::to_integer(section.qshm) > rt::to_integer(section.zzhm)) return refuse("发票起始号码不能大于发票终止号码！", em_fphm_qs);
    if (confirm(question)) ole_inet.of_internet_buy_invoice("2", section, "", /*ab_upload=*/true, ab_download);
}
