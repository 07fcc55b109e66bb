/*
 * Turns one or two grouping keys into a complete list definition: the columns, the SELECT that
 * groups and sums, the layout on screen and the line of totals. The database sums each group,
 * while the totals at the foot are computed from the rows that were read. Column names tie these
 * parts together, so a name must be the same in the SELECT, the columns and the totals.
 */
#include "ftstats/grouped_sums.h"

#include "ftparts/invoice_list.h"

namespace {

// A null cell adds nothing, and a list without rows gives zero. Rows are numbered from 1.
rt::computation sum_of(const QString &column)
{
    // The name is captured by value because the computation is used after this function has
    // returned.
    return [column](const rt::cell_context &where) {
        const int number = where.rows.column_number(column);
        rt::decimal sum;
        for (long row = 1; row <= where.rows.row_count(); ++row) sum += where.rows.decimal(row, number).value_or({});
        return rt::value(sum);
    };
}

/// Each total stands under its column, "合计：" under the last key.
void add_totals(rt::definition &list, const QString &last_key)
{
    // The place is taken from the column's field, so the list must be laid out before its totals
    // are added.
    const auto under = [&](const QString &column) {
        const rt::place cell = list.find(column)->at;
        return rt::place {cell.x, 16, cell.width, 64};
    };
    list.summary = {92, {rt::text_object("compute_5", "合计：", under(last_key), {.align = rt::alignment::right})}};
    int number = 0;
    for (const char *column : {"fpsl", "hjje", "se", "jshj"}) {
        const QString name = QString("compute_%1").arg(++number);
        list.summary.objects.push_back(rt::computed(name, under(column), sum_of(column), list.find(column)->look));
    }
}

} // namespace

rt::definition grouped_sums::on_screen() const
{
    rt::definition list {.arguments = arguments, .background = rt::colour::button_face};
    QStringList selected, order;
    for (const key &one : keys) {
        // The addresses are compared to find the last key, so `one` must stay a reference. Of a
        // name and a number, the name gets 200 and the number 40; a single key gets 40.
        list.columns.push_back(rt::text_column(one.column, &one == &keys.back() ? 40 : 200));
        selected << one.source + " AS " + one.column;
        // Prepending reverses the keys: `shrmc`, `shrsbh` become "shrsbh, shrmc", which keeps the
        // rows of one number together even where its names differ.
        order.prepend(one.source);
    }
    list.columns.insert(list.columns.end(),
                        {rt::integer_column("fpsl"), rt::money_column("hjje"), rt::money_column("se"), rt::money_column("jshj")});
    // `count(jshj)` passes over invoices whose `jshj` is null, so these are missing from `fpsl`.
    list.select = "SELECT " + selected.join(", ") + ", count(jshj) AS fpsl, sum(hjje) AS hjje, sum(se) AS se, sum(jshj) AS jshj"
                + " FROM t09fpmx WHERE " + where + " GROUP BY " + order.join(", ") + " ORDER BY " + order.join(", ");

    const bool of_parties = keys.size() == 2;
    // The two sets of widths fill nearly the same line: 133 + 727 + 562 + 233 + 3 × 439 = 2972
    // with two keys, 201 + 453 + 471 + 3 × 620 = 2985 with one.
    std::vector<rt::list_column> shown {row_number_column(of_parties ? 133 : 201)};
    if (of_parties) shown.push_back({keys.front().caption, keys.front().column, 727, {.auto_height = true}});
    shown.push_back(centred_column(keys.back().caption, keys.back().column, of_parties ? 562 : 453));
    shown.push_back(number_column("发票数量", "fpsl", of_parties ? 233 : 471, "###,##0"));
    for (const auto &[caption, column] : {std::pair {"合计金额", "hjje"}, {"税额", "se"}, {"价税合计", "jshj"}})
        shown.push_back(number_column(caption, column, of_parties ? 439 : 620));
    rt::lay_out_list(list, shown);
    add_totals(list, keys.back().column);
    return list;
}
