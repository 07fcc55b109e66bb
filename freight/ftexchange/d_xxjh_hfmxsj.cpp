#include "ftcommon/invoice/invoice_tables.h"
#include "ftparts/invoice_list.h"
#include "ftparts/query_conditions.h"
#include "runtime/windows/registry.h"

/// What the restore from the disk writes through, lists and prints.
namespace {

rt::definition one_invoice() { return invoice_list {"jddm = :as_jddm AND jdhm = :as_jdhm", invoice_table().arguments}.on_screen(); }

list_heading heading() { return condition_form::composite().heading("恢 复 明 细 数 据"); }

/// With carrier and recipient, for paper that lies crosswise.
rt::definition wide_print()
{
    rt::definition list = invoice_table();
    // clang-format off
    rt::lay_out_list(list, {
        row_number_column(133),
        centred_column("开票日期", "kprq", 306, "yyyy-mm-dd"),
        centred_column("发票代码", "jddm", 366),
        centred_column("发票号码", "jdhm", 256),
        {"承运人名称", "cyrmc", 800}, {"承运人识别号", "cyrsbh", 567},
        {"受票方名称", "spfmc", 800}, {"受票方识别号", "spfsbh", 567},
        number_column("合计金额", "hjje", 498),
    });
    // clang-format on
    list.page.landscape = true;
    list_heading wide = heading();
    wide.width = 4374;
    return wide.over(list);
}

// clang-format off
const rt::registered<rt::definition> definitions[] = {
    {"d_xxjh_hfmxsj",       one_invoice},
    {"d_xxjh_hfmxsj_qtxm1", fee_item_form},
    {"d_xxjh_hfmxsj_qtxm2", second_item_table},
    {"d_xxjh_hfmxsj_dyyl",  [] { return invoice_list::on_paper(heading()); }},
    {"d_xxjh_hfmxsj_dyyl1", wide_print},
};
// clang-format on

} // namespace
