#include "ftparts/invoice_list.h"
#include "ftparts/query_conditions.h"
#include "runtime/windows/registry.h"

/// What the eight queries look for, and their forms and print layouts.
namespace {

constexpr auto datetime = rt::argument_type::datetime, money = rt::argument_type::money;

rt::definition by_issue_date()
{
    return invoice_list {"kprq BETWEEN :adt_kprq_qs AND :adt_kprq_zz", {{"adt_kprq_qs", datetime}, {"adt_kprq_zz", datetime}}}.on_screen();
}

rt::definition by_void_date()
{
    const invoice_list list {
        .where = "fpbz = '1' AND zfrq BETWEEN :adt_zfrq_qs AND :adt_zfrq_zz",
        .arguments = {{"adt_zfrq_qs", datetime}, {"adt_zfrq_zz", datetime}},
        .order = "zfrq, kprq, jddm, jdhm",
        .with = invoice_list::extra::void_date,
    };
    return list.on_screen();
}

rt::definition by_number() { return invoice_list {"jddm LIKE :as_jddm AND jdhm LIKE :as_jdhm", {{"as_jddm"}, {"as_jdhm"}}}.on_screen(); }

rt::definition by_issuer() { return invoice_list {"kpr LIKE :as_kpr", {{"as_kpr"}}}.on_screen(); }

/// SQLite uses no index on a column with a unary plus: it reads the few voided invoices and sorts them, instead of walking through all.
rt::definition by_voider()
{
    const invoice_list list {
        .where = "fpbz = '1' AND zfr LIKE :as_zfr",
        .arguments = {{"as_zfr"}},
        .order = "+kprq, jddm, jdhm",
        .with = invoice_list::extra::voider,
    };
    return list.on_screen();
}

rt::definition by_total()
{
    return invoice_list {"hjje BETWEEN :adc_hjje_min AND :adc_hjje_max", {{"adc_hjje_min", money}, {"adc_hjje_max", money}}}.on_screen();
}

rt::definition by(const condition_form &form) { return invoice_list {form.where(), form.arguments()}.on_screen(); }

// clang-format off
const rt::registered<rt::definition> definitions[] = {
    {"d_fpcx_kprq",        by_issue_date},
    {"d_fpcx_zfrq",        by_void_date},
    {"d_fpcx_fphm",        by_number},
    {"d_fpcx_kpr",         by_issuer},
    {"d_fpcx_zfr",         by_voider},
    {"d_fpcx_hjje",        by_total},

    {"d_fpcx_cxtj",        [] { return condition_form::composite().layout(); }},
    {"d_fpcx_fhxx",        [] { return by(condition_form::composite()); }},
    {"d_fpcx_fhxx_dyyl",   [] { return invoice_list::on_paper(condition_form::composite().heading("发 票 复 合 查 询")); }},

    {"d_fpcx_cxtj_nsrsbh", [] { return condition_form::taxpayer().layout(); }},
    {"d_fpcx_nsrsbh",      [] { return by(condition_form::taxpayer()); }},
    {"d_fpcx_nsrsbh_dyyl", [] { return invoice_list::on_paper(condition_form::taxpayer().heading("发票纳税人识别号查询")); }},
};
// clang-format on

} // namespace
