#include "ftparts/uo_fpcx_kprq.h"

#include "ftcommon/helpers/nvo_common.h"
#include "ftparts/invoice_list.h"
#include "ftparts/query_conditions.h"
#include "runtime/core/text.h"
#include "runtime/windows/dialogs.h"
#include "runtime/windows/window.h"

#include <algorithm>

// clang-format off
static const uo_fpcx_kprq::query queries[] = {
    {"1", uo_fpcx_kprq::query::period,  "发票开具日期查询", "d_fpcx_kprq", /*voided_only=*/false,
        {"开具起始日期：", "请输入发票开具的起始日期！", "开票起始日期："}, {"开具终止日期：", "请输入发票开具的终止日期！", "开票终止日期："}},
    {"2", uo_fpcx_kprq::query::period,  "发票作废日期查询", "d_fpcx_zfrq", /*voided_only=*/true,
        {"作废起始日期：", "请输入发票作废的起始日期！"}, {"作废终止日期：", "请输入发票作废的终止日期！"}},
    {"3", uo_fpcx_kprq::query::numbers, "发票号码查询",     "d_fpcx_fphm", /*voided_only=*/false,
        {"发票代码：", "请输入发票代码，长度为０－１０位数字！"}, {"发票号码：", "请输入发票号码，长度为０－８位数字！"}},
    {"4", uo_fpcx_kprq::query::name,    "发票开票人查询",   "d_fpcx_kpr",  /*voided_only=*/false,
        {"开票人：", "请输入发票开具的开票人！"}},
    {"5", uo_fpcx_kprq::query::name,    "发票作废人查询",   "d_fpcx_zfr",  /*voided_only=*/true,
        {"作废人：", "请输入发票开具的作废人姓名！"}},
    {"6", uo_fpcx_kprq::query::amounts, "发票合计金额查询", "d_fpcx_hjje", /*voided_only=*/false,
        {"最小合计金额：", "请输入需要查询的最小合计金额！"}, {"最大合计金额：", "请输入需要查询的最大合计金额！"}},
};
// clang-format on

uo_fpcx_kprq::uo_fpcx_kprq(rt::host *where, const QString &own_name, rt::place at, const QString &as_czlx)
    : rt::panel(where, own_name, at, {}, {.tab = 10}), mode(*std::ranges::find(queries, as_czlx, &query::czlx))
{
    // clang-format off
    constructor      += [this] { of_initial(); };
    cb_query.clicked += [this] { run(); };
    cb_save.clicked  += [this] { cb_save.of_saveexcel(dw_show, mode.title, conditions); };
    cb_exit.clicked  += [this] { host_window().close_window(); };
    // clang-format on
    show_clicked_invoices(dw_show);
}

void uo_fpcx_kprq::of_initial()
{
    host_window().set_title(mode.title);
    dw_show.of_tablesort(true);
    st_explain.show(!mode.voided_only);
    if (mode.voided_only) dw_show.resize(3136, 1352);

    const bool by_name = mode.by == query::name;
    sle_1.show(by_name);
    for (rt::control *one : std::initializer_list<rt::control *> {&em_1, &st_2, &em_2}) one->show(!by_name);
    if (by_name) st_1.move(1083, 48);
    preset_fields();
    first_field().set_focus();
}

void uo_fpcx_kprq::preset_fields()
{
    const auto preset = [](rt::edit_mask &field, rt::mask_kind kind, const QString &mask, const QString &text) {
        field.set_mask(kind, mask);
        field.set_text(text);
    };
    const query_period month = query_period::this_month();
    if (mode.by == query::period) {
        preset(em_1, rt::mask_kind::date, "yyyy-mm-dd", month.first.toString(Qt::ISODate));
        preset(em_2, rt::mask_kind::date, "yyyy-mm-dd", month.last.toString(Qt::ISODate));
    } else if (mode.by == query::numbers) {
        preset(em_1, rt::mask_kind::digits, "##########", "");
        preset(em_2, rt::mask_kind::digits, "########", "");
    } else if (mode.by == query::amounts) {
        preset(em_1, rt::mask_kind::number, "#########0.00", "-9999999999.99");
        preset(em_2, rt::mask_kind::number, "#########0.00", "9999999999.99");
    }
}

rt::control &uo_fpcx_kprq::first_field()
{
    if (mode.by == query::name) return sle_1;
    return em_1;
}

void uo_fpcx_kprq::run()
{
    switch (mode.by) {
    case query::period: return of_query_kjrq();
    case query::numbers: return of_query_fphm();
    case query::name: return of_query_kpr();
    case query::amounts: return of_query_hjje();
    }
}

void uo_fpcx_kprq::of_query_kjrq()
{
    if (const auto period = query_period::read(em_1, em_2, true))
        list({period->start(), period->end()}, {framed(period->first), framed(period->last)});
}

void uo_fpcx_kprq::of_query_fphm()
{
    for (const auto &[field, refusal] : {std::pair {&em_1, "发票代码为数字！"}, {&em_2, "发票号码为数字！"}}) {
        if (nvo_common::of_isfphm(field->text())) continue;
        rt::message_box("错误信息", refusal);
        return field->set_focus();
    }
    list({like_pattern(em_1.text()), like_pattern(em_2.text())}, {framed(em_1.text()), framed(em_2.text())});
}

void uo_fpcx_kprq::of_query_kpr()
{
    const QString name = rt::trim_invisible(sle_1.text());
    sle_1.set_text(name);
    list({like_pattern(name)}, {framed(name)});
}

void uo_fpcx_kprq::of_query_hjje()
{
    for (rt::edit_mask *field : {&em_1, &em_2}) {
        const QString amount = rt::without_grouping(field->text());
        if (!amount.isEmpty() && !rt::is_number(amount)) {
            rt::message_box("错误信息", "“" + amount + "”不能作为此栏的内容！");
            return field->set_focus();
        }
        field->set_text(rt::decimal::parse(amount).to_string(2));
    }
    const QString least = em_1.text(), most = em_2.text();
    list({rt::decimal::parse(least), rt::decimal::parse(most)}, {framed(least), framed(most)});
}

void uo_fpcx_kprq::list(const std::vector<rt::value> &arguments, const QStringList &texts)
{
    conditions = {{{}, mode.first.exported, texts.first()}};
    if (texts.size() > 1) conditions.push_back({{}, mode.second.exported, texts.last()});
    cb_save.enable(find_rows(dw_show, arguments));
    first_field().set_focus();
}
