/*
 * Lists the invoices of a period by day, with the kinds that are ticked. `run` reads the period
 * and the kinds, fills the list and keeps the conditions in words; printing and saving then use
 * that list and those words. The screen and print layouts are registered here as well, the second
 * built over the first.
 */
#include "ftstats/w_fptj_kprq.h"

#include "ftparts/query_conditions.h"
#include "ftstats/grouped_sums.h"
#include "runtime/windows/dialogs.h"

namespace {

constexpr const char *document_title = "发票开具日期统计";

// The order matters: the print heading picks these lines by index, 0 and 2 for the left and 1 for
// the right.
shown_conditions conditions_with(const QString &first, const QString &last, const QString &kinds)
{
    return {{"qsrq", "开票起始日期：", first}, {"zzrq", "开票终止日期：", last}, {"fplx", "发票类型：", kinds}};
}

rt::definition d_fptj_kprq()
{
    // The key is cut to its first ten characters, so that invoices of one day form one group
    // whatever time follows the date. `run` passes its values in the order of `.arguments`: start,
    // end, mask.
    const grouped_sums days {
        .keys = {{"开票日期", "kprq", "substr(kprq, 1, 10)"}},
        .where = "kprq BETWEEN :adt_qsrq AND :adt_zzrq AND kind_mask(:as_fpbz, fpbz)",
        .arguments = {{"adt_qsrq", rt::argument_type::datetime}, {"adt_zzrq", rt::argument_type::datetime}, {"as_fpbz"}},
    };
    return days.on_screen();
}

rt::definition d_fptj_kprq_dyyl()
{
    // Only keys and captions matter here, so the values are empty.
    const shown_conditions lines = conditions_with({}, {}, {});
    const list_heading heading {
        .title = spaced_out(document_title),
        .left = {320, 503, 1000, {lines[0], lines[2]}},
        .right = {1840, 503, 421, {lines[1]}},
        .step = 72,
        .rule = 292,
    };
    return heading.over(d_fptj_kprq());
}

const rt::registered<rt::definition> definitions[] = {{"d_fptj_kprq", d_fptj_kprq}, {"d_fptj_kprq_dyyl", d_fptj_kprq_dyyl}};
const rt::registered<w_fptj_kprq> registration("w_fptj_kprq");

} // namespace

w_fptj_kprq::w_fptj_kprq() : w_ancestor("w_fptj_kprq", "开具日期统计", {3333, 1752})
{
    // clang-format off
    open             += [this] { query_period::this_month().show_in(em_qsrq, em_zzrq); };
    cb_stat.clicked  += [this] { run(); };
    cb_print.clicked += [this] { print_list(dw_show, dw_print, spaced_out(document_title), shown); };
    cb_save.clicked  += [this] { cb_save.of_saveexcel(dw_show, document_title, shown); };
    cb_exit.clicked  += [this] { close_window(); };
    dw_show.clicked  += [] { return 1; };
    // clang-format on
}

QString w_fptj_kprq::kind_mask() const
{
    QString mask;
    // The digits stand for positive, voided and negative, in this order, which is not that of the
    // boxes on the window: "110" leaves out the negative ones. The query and `kind_names` are
    // given the same mask, so both depend on it.
    for (const uo_checkbox *kind : {&cbx_zs, &cbx_zf, &cbx_fs}) mask += kind->checked() ? '1' : '0';
    return mask;
}

void w_fptj_kprq::run()
{
    const std::optional<query_period> period = query_period::read(em_qsrq, em_zzrq);
    if (!period) return;
    const QString mask = kind_mask();
    if (mask == "000") return rt::message_box("错误信息", "请选择发票类型！");

    // Kept from this run, so that a printed or saved list names the conditions it was made with,
    // even if the fields have been changed since.
    shown = conditions_with(framed(period->first), framed(period->last), framed(kind_names(mask)));
    // An empty or failed result disables both buttons, also when an earlier run had enabled them.
    const bool has_rows = find_rows(dw_show, {period->start(), period->end(), mask});
    cb_print.enable(has_rows);
    cb_save.enable(has_rows);
    em_qsrq.set_focus();
}
