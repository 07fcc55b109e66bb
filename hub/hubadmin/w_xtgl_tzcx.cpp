/*
 * Lists notices published between two days and opens the one that is clicked. The list definition
 * is built from the shared `notice_list` with a condition on `fbrq`, and its two arguments are
 * filled by `query` after the dates are checked.
 */
#include "hubadmin/w_xtgl_tzcx.h"

#include "ftcommon/helpers/please_wait.h"
#include "ftexchange/notice_list.h"
#include "runtime/core/clock.h"
#include "runtime/core/text.h"

namespace {

rt::definition d_xtgl_tzlb()
{
    const auto moment = rt::argument_type::datetime;
    return notice_list("fbrq BETWEEN :adt_qsrq AND :adt_zzrq", {{"adt_qsrq", moment}, {"adt_zzrq", moment}}, "[shortdate] [time]");
}

const rt::registered<rt::definition> list("d_xtgl_tzlb", d_xtgl_tzlb);
const rt::registered<w_xtgl_tzcx> registration("w_xtgl_tzcx");

void refuse(rt::control &field, const QString &why)
{
    rt::message_box("错误信息", why);
    field.set_focus();
}

} // namespace

w_xtgl_tzcx::w_xtgl_tzcx() : w_ancestor("w_xtgl_tzcx", "通知查询", {2139, 1572})
{
    // clang-format off
    open             += [this] { preset_dates(); };
    cb_query.clicked += [this] { query(); };
    // Returns 1 when `open_notice` has dealt with the click, else 0.
    dw_show.clicked  += [this](int, int, long row, const QString &) { return open_notice(dw_show, row, ole_inet, "w_xtgl_tzmx") ? 1 : 0; };
    cb_exit.clicked  += [this] { close_window(); };
    // clang-format on
}

void w_xtgl_tzcx::preset_dates()
{
    // In May 2024 this gives "2024-05-01", the first day of the month.
    em_qsrq.set_text(rt::format(rt::today(), "yyyy-mm") + "-01");
    em_zzrq.set_text(rt::format(rt::today(), "yyyy-mm-dd"));
    em_qsrq.set_focus();
}

void w_xtgl_tzcx::query()
{
    // Text that is no date becomes an invalid `QDate`, which the next lines refuse.
    const QDate first = rt::to_date(em_qsrq.text()).value_or({}), last = rt::to_date(em_zzrq.text()).value_or({});
    if (!first.isValid()) return refuse(em_qsrq, "请正确填写起始日期！");
    if (!last.isValid()) return refuse(em_zzrq, "请正确填写终止日期！");
    if (first > last) return refuse(em_qsrq, "起始日期不能晚于终止日期！");
    // `fbrq` holds a time of day too, so the range runs to the end of the last day; equal dates
    // cover one whole day.
    const long found = while_waiting([&] { return dw_show.retrieve(first, rt::end_of_day(last)); });
    if (found < 1) rt::message_box("提示信息", found < 0 ? "查询数据失败！" : "没有找到符合条件的数据！");
}
