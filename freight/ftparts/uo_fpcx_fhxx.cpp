/*
 * Runs invoice queries, statistics and restores in one panel, with a table row chosen by code that
 * sets the titles, the result list and the condition form. A run reads the form, keeps the checked
 * conditions in istr_field, fills dw_show and enables printing and saving by whether rows came
 * back. Both outputs take their conditions from istr_field, not from the form, so later edits
 * there don't alter the heading of a list already found.
 */
#include "ftparts/uo_fpcx_fhxx.h"

#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/helpers/please_wait.h"
#include "ftcommon/invoice/nvo_fpmx2skpxx.h"
#include "ftparts/invoice_list.h"
#include "ftparts/invoice_restore.h"
#include "globals.h"
#include "runtime/database/transaction.h"
#include "runtime/windows/dialogs.h"
#include "runtime/windows/window.h"

#include <algorithm>

namespace {

using operation = uo_fpcx_fhxx::operation;

// clang-format off
const operation operations[] = {
    {"11", operation::query,     "发票复合查询",     "d_fpcx_fhxx"},
    {"12", operation::query,     "纳税人识别号查询", "d_fpcx_nsrsbh", /*by_taxpayer=*/true},
    {"21", operation::statistic, "发票收货人统计",   "d_fptj_shrsbh"},
    {"22", operation::statistic, "发票发货人统计",   "d_fptj_fhrsbh"},
    {"23", operation::statistic, "发票承运人统计",   "d_fptj_cyrsbh"},
    {"24", operation::statistic, "发票代码统计",     "d_fptj_fpdm"},
    {"31", operation::restore,   "恢复明细数据",     "d_xxjh_hfmxsj"},
};

/// By an operation's kind.
const uo_fpcx_fhxx::wording wordings[] = {
    {"查询", "查询[&Q]", "查询结果︵双击查看详细信息 ︶", "查询结果（双击指定行可以查看发票详细信息）！"},
    {"统计", "统计[&T]", "统  计  结  果",                "统计结果！"},
    {"恢复", "恢复[&R]", "恢  复  结  果",                "恢复结果！"},
};
// clang-format on

} // namespace

// as_czlx must be one of the codes in operations, as the search result is dereferenced at once.
// The kind then indexes wordings, whose rows must keep the order of the enumeration.
uo_fpcx_fhxx::uo_fpcx_fhxx(rt::host *where, const QString &own_name, rt::place at, const QString &as_czlx)
    : rt::panel(where, own_name, at, {}, {.tab = 10}), mode(*std::ranges::find(operations, as_czlx, &operation::czlx)),
      words(wordings[mode.is])
{
    // clang-format off
    constructor      += [this] { of_initial(); };
    cb_query.clicked += [this] { run(); };
    cb_print.clicked += [this] { print(); };
    cb_save.clicked  += [this] { cb_save.of_saveexcel(dw_show, document_title(), istr_field.shown()); };
    cb_exit.clicked  += [this] { host_window().close_window(); };
    // clang-format on
    if (lists_invoices())
        show_clicked_invoices(dw_show);
    else
        dw_show.clicked += [] { return 1; };
}

void uo_fpcx_fhxx::of_initial()
{
    host_window().set_title(mode.title);
    st_query.set_text(spaced_out(words.verb + "条件").replace(" ", "  "));
    if (mode.is != operation::query) st_show.set_place({50, lists_invoices() ? 964 : 984, 59, 344});
    if (!lists_invoices()) dw_show.resize(3136, 864);
    st_hint.show(lists_invoices());
    dw_show.of_tablesort(lists_invoices() && !mode.by_taxpayer);
    offer_result(mode.by_taxpayer); // that query can print and save its list from the start, empty as it is
    // The form's definition has to be in place before preset fills its row.
    dw_query.set_definition(mode.by_taxpayer ? "d_fpcx_cxtj_nsrsbh" : "d_fpcx_cxtj");
    form().preset(dw_query);
    // Comes after preset, which enters the operator's own name for this form.
    if (mode.is == operation::restore) dw_query.set(1, "kpr", ""); // a colleague's invoice may be lost too
}

void uo_fpcx_fhxx::run()
{
    const std::optional<query_conditions> asked = form().read(dw_query);
    // The operator has already been told what is wrong; the previous list and its conditions stay.
    if (!asked) return;
    istr_field = *asked;
    // Both ways report whether the list has rows, and each tells the operator itself when it has
    // none.
    offer_result(mode.is == operation::restore ? of_czlx_hffpmx() : find_rows(dw_show, istr_field.values()));
    (lists_invoices() ? dw_query : dw_show).set_focus();
}

bool uo_fpcx_fhxx::of_czlx_hffpmx()
{
    const restore_outcome outcome = while_waiting([this] { return restore_invoices(istr_field, dw_show); });

    const bool restored = dw_show.row_count() > 0;
    // Rows and failure can occur together: then the failure is logged and shown, yet the result is
    // true, so the rows that were restored can still be printed and saved.
    if (restored || outcome.failed) {
        const QString text = outcome.failed ? "数据恢复失败！" + rt::sqlca.advice : "数据恢复成功！";
        // Logged before the message box, so the entry doesn't wait for the operator to answer.
        nvo_common::of_write_log(gs_yhid, gs_yhlx, gs_fplx, outcome.failed ? "09" : "08", mode.title, text);
        rt::message_box("提示信息", text);
    } else if (outcome.unread_days.isEmpty()) {
        rt::message_box("提示信息", "没有找到符合条件的数据！");
    }
    nvo_fpmx2skpxx::tell_unread_days(outcome.unread_days);
    return restored;
}

void uo_fpcx_fhxx::offer_result(bool on)
{
    cb_print.enable(on);
    cb_save.enable(on);
}

void uo_fpcx_fhxx::print()
{
    print_list(dw_show, dw_print, mode.by_taxpayer ? document_title() : spaced_out(mode.title), istr_field.shown());
}
