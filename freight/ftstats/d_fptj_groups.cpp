/*
 * Registers eight layouts by name: four grouped lists for the screen and a print layout for each
 * of them. The screen lists are built by `grouped_sums` from the composite form's condition. Each
 * print layout finds its screen list by name and sets a heading over it, so both share columns and
 * arguments.
 */
#include "ftparts/query_conditions.h"
#include "ftstats/grouped_sums.h"
#include "runtime/windows/registry.h"

/// The four statistics over the composite conditions.
namespace {

rt::definition grouped_by(const std::vector<grouped_sums::key> &keys)
{
    // The condition text and its arguments must come from the same form, because the text refers
    // to the arguments.
    const condition_form &form = condition_form::composite();
    return grouped_sums {keys, form.where(), form.arguments()}.on_screen();
}

/// `party` is how its two columns begin.
rt::definition by_party(const QString &caption, const QString &party)
{
    // With "shr" the sources are `shrmc` and `shrsbh`, but all three parties' lists call the
    // columns `nsrmc` and `nsrsbh`.
    return grouped_by({{caption, "nsrmc", party + "mc"}, {caption + "识别号", "nsrsbh", party + "sbh"}});
}

rt::definition on_paper(const QString &list, const QString &title)
{
    list_heading heading = condition_form::composite().heading(spaced_out(title));
    heading.left = {133, 430, 951, heading.left.lines};
    heading.right = {1541, 416, 1078, heading.right.lines};
    // `list` has to be a registered name, since the result is dereferenced at once.
    return heading.over(*rt::find_definition(list));
}

// clang-format off
const rt::registered<rt::definition> definitions[] = {
    {"d_fptj_shrsbh",      [] { return by_party("收货人", "shr"); }},
    {"d_fptj_fhrsbh",      [] { return by_party("发货人", "fhr"); }},
    {"d_fptj_cyrsbh",      [] { return by_party("承运人", "cyr"); }},
    {"d_fptj_fpdm",        [] { return grouped_by({{"发票代码", "fpdm", "jddm"}}); }},
    {"d_fptj_shrsbh_dyyl", [] { return on_paper("d_fptj_shrsbh", "发票收货人统计"); }},
    {"d_fptj_fhrsbh_dyyl", [] { return on_paper("d_fptj_fhrsbh", "发票发货人统计"); }},
    {"d_fptj_cyrsbh_dyyl", [] { return on_paper("d_fptj_cyrsbh", "发票承运人统计"); }},
    {"d_fptj_fpdm_dyyl",   [] { return on_paper("d_fptj_fpdm",   "发票代码统计"); }},
};
// clang-format on

} // namespace
