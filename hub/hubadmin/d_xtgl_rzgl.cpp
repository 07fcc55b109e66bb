/*
 * Defines the two layouts of the operation log and registers them by name: a form for the search
 * conditions and the list of rows from tskrzgl. The form's five columns match the list's five
 * arguments, for time span, user, user type and operation, so the codes offered in the form must
 * be ones that the SELECT understands.
 */
#include "ftadmin/user_form.h"
#include "runtime/windows/registry.h"

/// The operation log: its conditions and its rows.
namespace {

rt::definition d_xtgl_rzgl_query()
{
    rt::definition form;
    form.background = rt::colour::button_face;
    form.detail.height = 384;
    // Adds a column together with its label and entry field. The label starts 430 left of the
    // field and is 402 wide, so a field at 535 has its label from 105 to 507, with a gap of 28.
    const auto add = [&form](const QString &label, const rt::column &column, rt::place at, const rt::edit_style &edit) {
        form.columns.push_back(column);
        // The column has been added already, so the count starts at 1 and the tab orders run 10,
        // 20 and so on in the order of the calls.
        const rt::cell_look entry {
            .tab = 10 * int(form.columns.size()), .background = rt::colour::window_background, .border = rt::border::lowered, .edit = edit};
        form.detail.objects.push_back(
            rt::text_object(column.name + "_t", label, {at.x - 430, at.y, 402, 56}, {.align = rt::alignment::right}));
        form.detail.objects.push_back(rt::field(column.name, at, entry));
    };
    // clang-format off
    add("起始日期：", rt::datetime_column("qsrq"),       { 535,  64, 709, 56}, rt::mask_edit("yyyy-mm-dd"));
    add("终止日期：", rt::datetime_column("zzrq"),       { 535, 180, 709, 56}, rt::mask_edit("yyyy-mm-dd"));
    add("用户ＩＤ：", rt::text_column("yhid", 50),       { 535, 296, 709, 56}, rt::text_edit(20));
    // The initial 0 passes every row, as the SELECT tests :as_yhlx IN (yhlx, '0'); a 1 passes just
    // the rows whose yhlx is 1. The 00 of czlx works alike.
    add("用户类型：", rt::text_column("yhlx", 50, "0"),  {1856,  64, 617, 56}, rt::code_edit({{"全  部", "0"}, {"管理员", "1"}, {"开票员", "2"}}));
    add("操作类型：", rt::text_column("czlx", 50, "00"), {1856, 180, 617, 56}, rt::code_edit({
        {"全部", "00"}, {"登陆", "01"}, {"退出", "02"}, {"开具", "03"}, {"作废", "04"}, {"更改", "05"},
        {"删除", "06"}, {"恢复", "08"}, {"报税", "10"}, {"打印", "07"}, {"出错", "09"}}));
    // clang-format on
    return form;
}

// BETWEEN includes both ends of the time span. The user is matched with LIKE, so as_yhid is a
// pattern and a lone percent sign matches any ID.
rt::definition d_xtgl_rzgl()
{
    using enum rt::alignment;
    using enum rt::argument_type;
    // clang-format off
    rt::definition log {
        .columns = {
            rt::datetime_column("rzsj"), rt::text_column("yhid", 20), rt::text_column("yhlx", 1),  rt::text_column("fplx", 4),
            rt::text_column("czlx", 2),  rt::text_column("czym", 60), rt::text_column("czjg", 80), rt::text_column("xzbz", 1),
        },
        .select = "SELECT rzsj, yhid, yhlx, fplx, czlx, czym, czjg, xzbz FROM tskrzgl "
                  "WHERE rzsj BETWEEN :adt_kprq_qs AND :adt_kprq_zz AND yhid LIKE :as_yhid "
                  "AND :as_yhlx IN (yhlx, '0') AND :as_czlx IN (czlx, '00') ORDER BY rzsj",
        .arguments = {{"adt_kprq_qs", datetime}, {"adt_kprq_zz", datetime}, {"as_yhid"}, {"as_yhlx"}, {"as_czlx"}},
        .table = "tskrzgl",
        .keys = {"rzsj"},
    };
    const rt::edit_style operations = rt::code_edit({
        {"登陆", "01"}, {"退出", "02"}, {"开具", "03"}, {"作废", "04"}, {"更改", "05"},
        {"删除", "06"}, {"导入", "07"}, {"恢复", "08"}, {"出错", "09"}, {"报税", "10"}});
    rt::lay_out_list(log, {
        {"序号",     "compute_serial", 183,  {.align = centre}, rt::row_number},
        {"选择",     "xzbz",           183,  {.tab = 10, .align = centre, .edit = rt::check_edit()}},
        {"日志时间", "rzsj",           590,  {.align = centre, .format = "yyyy-mm-dd  hh:mm:ss"}},
        {"用户ＩＤ", "yhid",           398},
        {"用户类型", "yhlx",           302,  {.align = centre, .edit = user_types()}},
        {"发票种类", "fplx",           302,  {.align = centre}},
        {"操作类型", "czlx",           302,  {.align = centre, .edit = operations}},
        {"操作页面", "czym",           910},
        {"操作结果", "czjg",           1230},
    });
    // clang-format on
    return log;
}

const rt::registered<rt::definition> conditions("d_xtgl_rzgl_query", d_xtgl_rzgl_query);
const rt::registered<rt::definition> rows("d_xtgl_rzgl", d_xtgl_rzgl);

} // namespace
