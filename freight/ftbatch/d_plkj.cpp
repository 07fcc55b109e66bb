/*
 * Builds and registers four list definitions: two for choosing what to issue and two for the
 * results of a run. A result column is written once, as a pair of what the store holds and what
 * the list shows, and results() splits the pairs into the two sets that a definition needs. The
 * registered names are the link to the windows, so those of the results must equal the ones in
 * result_layout.
 */
#include "ftcommon/invoice/invoice_tables.h"
#include "ftparts/invoice_list.h"
#include "ftvoid/w_issued_invoices.h"

namespace {

rt::definition d_plkj_plkj()
{
    rt::definition list {.columns = invoice_table().columns};
    // These are taken out of the shown columns only; the store still has them, as it holds all
    // columns of the invoice table.
    const QStringList unknown_yet {"kprq", "jddm", "jdhm", "jqbh", "cyrmc", "cyrsbh", "zgswjg_mc", "zgswjg_dm"};
    std::vector<rt::list_column> columns = invoice_list::shown_columns();
    std::erase_if(columns, [&](const rt::list_column &one) { return unknown_yet.contains(one.column); });
    // The tick box goes in second place, behind the first shown column, so at least one column has
    // to be left after the erasing.
    columns.insert(columns.begin() + 1, {"选择", "xzbz", 183, {.tab = 10, .align = rt::alignment::centre, .edit = rt::check_edit()}});
    rt::lay_out_list(list, columns);
    return list;
}

rt::definition d_plkj_fzkj() { return issued_invoice_list("fpbz = '0'"); }

// --- The results of a run

struct result_column
{
    // Both halves carry the same column name, which ties the shown column to the held one.
    rt::column held;
    rt::list_column shown;
};

// The length goes into the held column alone and the width into the shown one alone, so either can
// change without the other.
result_column text(const QString &caption, const QString &name, int length, int width, rt::alignment align = rt::alignment::centre)
{
    return {rt::text_column(name, length), {caption, name, width, {.align = align}}};
}

result_column amount(const QString &caption, const QString &name)
{
    return {rt::decimal_column(name, 2), number_column(caption, name, 521)};
}

result_column reason() { return text("失  败  原  因", "sbyy", 200, 1984, rt::alignment::left); }

/// Behind the row's number.
rt::definition results(std::vector<result_column> columns)
{
    // Every result list begins with xh, which batch_issuing::run fills with the number of the
    // result row itself.
    columns.insert(columns.begin(), text("序号", "xh", 20, 183));

    rt::definition list {.background = rt::colour::button_face};
    std::vector<rt::list_column> laid_out;
    // A single pass fills both, so the store and the screen have the columns in the same order.
    for (const auto &[held, shown] : columns) {
        list.columns.push_back(held);
        laid_out.push_back(shown);
    }
    rt::lay_out_list(list, laid_out);
    return list;
}

// clang-format off
rt::definition d_plkj_plkj_czjg()
{
    return results({
        text("操作结果",     "czjg",   200, 320),
        text("收货人",       "shrmc",  200, 901, rt::alignment::left),
        reason(),
        text("收货人识别号", "shrsbh",  40, 599),
        text("发货人",       "fhrmc",  200, 901, rt::alignment::left),
        text("发货人识别号", "fhrsbh",  40, 599),
        amount("合计金额",   "hjje"),
        amount("税额",       "se"),
        amount("价税合计",   "jshj"),
        text("对应发票代码", "fpdm",    30, 402),
        text("对应发票号码", "fphm",    30, 366),
    });
}

rt::definition d_plkj_fzkj_czjg()
{
    // Old and new invoice stand in one row here, so the columns of the new one have names of their
    // own; results_of_copy gives them as its code and number, and a run writes there.
    return results({
        text("原始发票代码", "fpdm_old",  30, 402),
        text("原始发票号码", "fphm_old",  30, 366),
        text("操作结果",     "czjg",     100, 320),
        text("对应发票代码", "fpdm_new",  30, 402),
        text("对应发票号码", "fphm_new",  30, 366),
        reason(),
    });
}
// clang-format on

const rt::registered<rt::definition> imported("d_plkj_plkj", d_plkj_plkj);
const rt::registered<rt::definition> copied("d_plkj_fzkj", d_plkj_fzkj);
const rt::registered<rt::definition> imported_results("d_plkj_plkj_czjg", d_plkj_plkj_czjg);
const rt::registered<rt::definition> copied_results("d_plkj_fzkj_czjg", d_plkj_fzkj_czjg);

} // namespace
