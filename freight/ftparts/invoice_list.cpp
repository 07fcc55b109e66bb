/*
 * Builds the definitions of invoice lists, for the screen and for paper, and wires the clicks of
 * such a list. Both start from `invoice_table()`, whose select is rewritten by `invoices_where`,
 * and then get their columns from `rt::lay_out_list`. The screen list carries a condition,
 * optional columns and hidden ones; the paper list has a few fixed columns and no select. The
 * small column helpers at the top are shared with other lists.
 */
#include "ftparts/invoice_list.h"

#include "ftcommon/invoice/invoice_states.h"
#include "ftcommon/invoice/invoice_tables.h"
#include "ftcontrols/uo_datawindow.h"
#include "globals.h"

#include <algorithm>

using rt::alignment;

// The value comes from `rt::row_number`, not from a stored column; "compute_xh" is just the name
// it goes by.
rt::list_column row_number_column(int width) { return {"序号", "compute_xh", width, {.align = alignment::centre}, rt::row_number}; }

rt::list_column centred_column(const QString &caption, const QString &column, int width, const QString &format)
{
    return {caption, column, width, {.align = alignment::centre, .format = format}};
}

rt::list_column number_column(const QString &caption, const QString &column, int width, const QString &format)
{
    return {caption, column, width, {.align = alignment::right, .format = format, .one_line = true}};
}

namespace {

// clang-format off
constexpr std::pair<const char *, const char *> other_columns[] = {
    {"kpsj",   "开票时间"},     {"skm",   "密码区"},     {"dkdw_mc", "代开单位名称"}, {"dkdw_dm", "代开单位代码"},
    {"qyd",    "起运地"},       {"jyd",   "经由地"},     {"ddd",     "到达地"},       {"qtxm1",   "其他项目１"},
    {"qtxm2",  "其他项目２"},   {"xmje1", "项目金额１"}, {"xmje2",   "项目金额２"},   {"bz",      "备注"},
    {"wspzhm", "完税凭证号码"}, {"tzdh",  "通知单号"},   {"dkbz",    "抵扣标志"},     {"fpbz",    "发票标志"},
    {"fplx",   "发票类型"},     {"kplx",  "开票类型"},   {"zfrq",    "作废日期"},     {"zfsj",    "作废时间"},
    {"zfr",    "作废人"},       {"tpdm",  "退票代码"},   {"tphm",    "退票号码"},     {"xzbz",    "选择标志"},
};
// clang-format on

long colour_of_kind(const rt::store &invoices, long row)
{
    constexpr long green = 0xD2FDD6, purple = 0xEDC2EA;
    const QString flag = invoices.text(row, "fpbz");
    // A flag that is neither negative nor voided gives white, and so does an empty one.
    return flag == invoice_flag::negative ? green : flag == invoice_flag::voided ? purple : rt::colour::white;
}

// The condition and the order go into the SQL text as they are; typed values belong in
// `arguments`.
rt::definition invoices_where(const QString &condition, const std::vector<rt::argument> &arguments, const QString &order)
{
    rt::definition list = invoice_table();
    // Keeps what stands before the first " WHERE ": "SELECT a FROM t WHERE b = :c" becomes "SELECT
    // a FROM t". The match needs capitals and both spaces; without one the whole select is kept.
    const QString all = list.select.section(" WHERE ", 0, 0);
    // With no condition the select becomes empty, and the order is dropped with it.
    list.select = condition.isEmpty() ? QString() : all + " WHERE " + condition + " ORDER BY " + order;
    list.arguments = arguments;
    return list;
}

} // namespace

// The row's number must stay first: `on_screen` inserts its optional columns right behind index 0.
std::vector<rt::list_column> invoice_list::shown_columns()
{
    // clang-format off
    return {
        row_number_column(183),
        centred_column("开票日期", "kprq", 357, "yyyy-mm-dd"),
        centred_column("发票代码", "jddm", 402),
        centred_column("发票号码", "jdhm", 306),
        centred_column("机器编号", "jqbh", 402),
        {"收货人名称",       "shrmc",     1001}, {"收货人识别号",     "shrsbh",    603},
        {"发货人名称",       "fhrmc",     1001}, {"发货人识别号",     "fhrsbh",    603},
        {"受票方名称",       "spfmc",     1001}, {"受票方识别号",     "spfsbh",    603},
        {"承运人名称",       "cyrmc",     1001}, {"承运人识别号",     "cyrsbh",    603},
        {"主管税务机关名称", "zgswjg_mc", 1001}, {"主管税务机关代码", "zgswjg_dm", 603},
        {"起运地、经由、到达地", "dz", 1001},
        number_column("合计金额",  "hjje", 562),
        number_column("税率（%）", "slv",  507, rate_format),
        number_column("税额",      "se",   562),
        number_column("价税合计",  "jshj", 562),
        {"车种车号", "czch", 800}, {"车船吨位", "ccdw", 800},
        {"收款人", "skr", 567}, {"复核人", "fhr", 567}, {"开票人", "kpr", 567},
    };
    // clang-format on
}

rt::definition invoice_list::on_screen() const
{
    // Starts from the shown columns, puts the optional ones in, and last adds those of
    // `other_columns` that are not there yet, invisible and with width 0. So `xzbz`, `zfrq` or
    // `zfr` is not added a second time when an option has already shown it.
    std::vector<rt::list_column> columns = shown_columns();
    // Inserts at index 1 each time, so a later call lands in front of an earlier one: with ticks
    // and the voiding date the order is number, date, tick.
    const auto behind_row_number = [&](const rt::list_column &column) { columns.insert(columns.begin() + 1, column); };
    if (with_ticks) behind_row_number({"选择", "xzbz", 155, {.tab = 10, .align = alignment::centre, .edit = rt::check_edit()}});
    if (with == extra::void_date) behind_row_number(centred_column("作废日期", "zfrq", 357, "yyyy-mm-dd"));
    if (with == extra::voider) columns.push_back({"作废人", "zfr", 567});
    for (const auto &[name, caption] : other_columns)
        if (std::ranges::find(columns, name, &rt::list_column::column) == columns.end())
            columns.push_back({caption, name, 0, {.visible = false}});

    rt::definition list = invoices_where(where, arguments, order);
    rt::lay_out_list(list, columns);
    if (with == extra::none) list.row_background = colour_of_kind;
    return list;
}

rt::definition invoice_list::on_paper(const list_heading &heading)
{
    // The empty condition leaves no select, so this layout cannot fetch rows; they are copied in
    // before printing.
    rt::definition list = invoices_where({}, {}, {});
    // clang-format off
    rt::lay_out_list(list, {
        {"序号", "compute_xh", 133, {.align = alignment::centre, .one_line = true}, rt::row_number},
        centred_column("开票日期", "kprq", 306, "yyyy-mm-dd"),
        centred_column("发票代码", "jddm", 366),
        centred_column("发票号码", "jdhm", 256),
        {"受票方", "spfmc", 1289, {.auto_height = true}},
        number_column("合计金额", "hjje", 498),
        {"类型", "fpbz", 137, {.align = alignment::centre, .edit = rt::code_edit({{"正数", "0"}, {"作废", "1"}, {"负数", "2"}})}},
    });
    // clang-format on
    return heading.over(list);
}

void show_clicked_invoices(uo_datawindow &list)
{
    list.clicked += [&list](int, int, long row, const QString &) {
        // Drops the earlier highlight first, so one invoice at most is marked; a click with row 0
        // just clears.
        list.select_row(0, false);
        if (row > 0) list.select_row(row);
        return 1;
    };
    // `gs_kplx` is a global and is read at the double click, not when the handler is attached.
    list.doubleclicked += [&list](int, int, long row, const QString &) { list.of_show_cxfpmx("w_fpcx_fpmx", row, gs_kplx, true); };
}
