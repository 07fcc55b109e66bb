#include "ftcommon/issuing/invoice_rules.h"

#include "globals.h"

invoice_rules::outcome invoice_rules::check(const invoice_stores &invoice) const
{
    if (const outcome refused = check_row_counts(invoice)) return refused;
    if (const outcome refused = ib_check_data ? check_rate(invoice) : outcome()) return refused;
    if (ib_check_data) calculate_totals(invoice);
    if (const outcome refused = check_fields(invoice)) return refused;
    if (const outcome refused = ib_check_data ? check_totals(invoice) : outcome()) return refused;

    QDate original_issued;
    if (sign < 0) {
        if (const outcome refused = check_original_status(invoice)) return refused;
        if (const outcome refused = check_original_amount(invoice, original_issued)) return refused;
    }
    const long row = invoice.main.current_row();
    if (const outcome refused = check_number(invoice.main.text(row, "jddm"), invoice.main.text(row, "jdhm"))) return refused;
    if (const outcome refused = original_issued.isValid() ? check_original_day(original_issued) : outcome()) return refused;
    return check_limits(invoice);
}

invoice_rules::outcome invoice_rules::check_row_counts(const invoice_stores &invoice) const
{
    const auto too_many = [](int most) { return invoice_refusal {QString("项目清单列表最多为 %1 条！").arg(most)}; };
    const long fees = invoice.fee_items.row_count(), others = invoice.second_items.row_count();
    if (invoice.main.row_count() == 0) return invoice_refusal {"数据内容有问题！"};
    if (fees + others == 0) return invoice_refusal {"项目清单列表最少为 1 条！"};
    if (fees > gi_num_qtxm1) return too_many(gi_num_qtxm1);
    if (others > gi_num_qtxm2) return too_many(gi_num_qtxm2);
    return {};
}

invoice_rules::outcome invoice_rules::check_rate(const invoice_stores &invoice) const
{
    const rt::nullable<rt::decimal> rate = invoice.main.decimal(invoice.main.current_row(), "slv");
    const rt::store &rates = gstr_datastore.ds_slv;
    if (rates.find(1, rates.row_count(), [&](const rt::row &one) { return one.decimal("slv") == rate; }) > 0) return {};
    return invoice_refusal {"税率错误！", &invoice.main, 1, "slv"};
}
