/*
 * Binds each saved list to its table description, its cached rows and its load state, and passes
 * the work on to `nvo_datastore`. Callers fetch a list by table and code, and the table then
 * decides whether the party or the name version of a function runs. `follow_other_programs` stands
 * apart from any one list: it compares SQLite's data version with the last one seen and rereads
 * the loaded lists when they differ.
 */
#include "ftcommon/tables/saved_list.h"

#include "ftcommon/tables/nvo_datastore.h"
#include "globals.h"
#include "runtime/database/transaction.h"
#include "runtime/windows/dialogs.h"

#include <algorithm>
#include <utility>

// Built on the first call and kept from then on. Code and length limit are copied at that moment,
// so the globals they come from must be set by then; rows and state are references and stay
// current.
std::span<const saved_list> saved_list::all()
{
    const saved_table &parties = saved_table::parties(), &names = saved_table::names();
    str_message &all = gstr_datastore;
    // clang-format off
    static const saved_list lists[] {
        {parties, gs_xmlb_shr,   all.ds_shr,   all.l_shr_rowcount,   gi_len_shrmc,  "收货人信息",   "纳税人名称"},
        {parties, gs_xmlb_fhr,   all.ds_fhr,   all.l_fhr_rowcount,   gi_len_fhrmc,  "发货人信息",   "纳税人名称"},
        {parties, gs_xmlb_cyr,   all.ds_cyr,   all.l_cyr_rowcount,   gi_len_cyrmc,  "承运人信息",   "纳税人名称"},
        {parties, gs_xmlb_spf,   all.ds_spf,   all.l_spf_rowcount,   gi_len_spfmc,  "受票方信息",   "纳税人名称"},
        {names,   gs_xmlb_qtxm1, all.ds_qtxm1, all.l_qtxm1_rowcount, gi_len_qtxm11, "费用项目信息", "费用名称"},
        {names,   gs_xmlb_qtxm2, all.ds_qtxm2, all.l_qtxm2_rowcount, gi_len_qtxm2,  "其他项目信息", "费用名称", "运输项目信息", "项目名称"},
        {names,   gs_xmlb_dzmc,  all.ds_dzmc,  all.l_dzmc_rowcount,  gi_len_dzmc,   "地址名称信息", "地址名称"},
        {names,   gs_xmlb_czch,  all.ds_czch,  all.l_czch_rowcount,  gi_len_czch,   "车种车号信息", "车种车号"},
        {names,   gs_xmlb_ccdw,  all.ds_ccdw,  all.l_ccdw_rowcount,  gi_len_ccdw,   "车船吨位信息", "车船吨位"},
        {names,   gs_xmlb_tpr,   all.ds_tpr,   all.l_tpr_rowcount,   gi_len_tpr,    "填票人信息",   "填票人"},
    };
    // clang-format on
    return lists;
}

const saved_list *saved_list::of(const saved_table &table, const QString &code)
{
    for (const saved_list &one : all())
        if (&one.table == &table && one.code == code) return &one;
    return nullptr;
}

bool saved_list::load() const
{
    const auto initial = holds_parties() ? nvo_datastore::of_data_initial_nsrsbh : nvo_datastore::of_data_initial_xmlb;
    return initial(gs_dkdw_dm, code, rows, state, "pyjm", table.order_column);
}

void saved_list::follow_other_programs()
{
    constexpr long failed = -1;
    long &known = gstr_datastore.l_data_version, now = 0;
    rt::sqlca.select("PRAGMA data_version").into(now);
    if (now == known) return;
    // Stops at the first list that fails, and -1 is then kept as the known version. With 7 known
    // and 9 read, a failure stores -1; the next call finds 9 unequal to -1 and reads again without
    // a second message, and success stores 9.
    const bool followed = std::ranges::all_of(all(), [](const saved_list &one) {
        return one.state == -1 || nvo_datastore::of_data_read(gs_dkdw_dm, one.code, one.rows, one.state, one.table.order_column);
    });
    const long before = std::exchange(known, followed ? now : failed);
    if (!followed && before != failed) rt::message_box("错误信息", "读取数据失败！");
}

void saved_list::narrow(const QString &column, const QString &text) const
{
    nvo_datastore::of_data_filter(rows, state, column, text, table.order_column);
}

bool saved_list::save(const str_xmlb &before, const str_xmlb &after) const
{
    const auto modify = holds_parties() ? nvo_datastore::of_cyxx_modify_nsrsbh : nvo_datastore::of_cyxx_modify_xmlb;
    return modify(rows, before, after);
}

bool saved_list::delete_ticked() const
{
    return holds_parties() ? nvo_datastore::of_data_delete_nsrsbh(rows) : nvo_datastore::of_data_delete_xmlb(rows);
}
