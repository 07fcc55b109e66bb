#include "ftreports/stock_table.h"

#include "globals.h"
#include "runtime/windows/registry.h"

namespace {

struct block_columns
{
    QString name, caption;
    stock_block stock_month::*block;

    QString count() const { return name + "_fs"; }
    QString first() const { return name + "_qshm"; }
};

// clang-format off
const block_columns blocks[] {
    {"qckc",    "期初库存",           &stock_month::qckc},
    {"bqlg",    "本期领购",           &stock_month::bqlg},
    {"bqkj",    "本期开具",           &stock_month::bqkj},
    {"bqjhwkj", "本期交回未开具数量", &stock_month::bqjhwkj},
    {"bqzfys",  "本期作废或遗失",     &stock_month::bqzfys},
    {"qmkc",    "期末库存",           &stock_month::qmkc},
};
// clang-format on

constexpr int tier = 68, tier_text = 56; ///< the header has three tiers

/// Above each pair of columns stands its block's caption, above each column its number.
void add_upper_tiers(rt::definition &table)
{
    std::vector<rt::object> upper;
    const rt::cell_look look = table.find("fpdm_t")->look;
    for (int number = 0; const block_columns &pair : blocks) {
        rt::place &count = table.find(pair.count() + "_t")->at, &first = table.find(pair.first() + "_t")->at;
        upper.push_back(
            rt::text_object("t_" + pair.name, pair.caption, {count.x, count.y, first.x + first.width - count.x, tier_text}, look));
        for (rt::place *label : {&count, &first}) {
            const QString text = QString::number(++number);
            upper.push_back(rt::text_object("t_" + text, text, {label->x, label->y + tier, label->width, tier_text}, look));
            *label = {label->x, label->y + 2 * tier, label->width, tier_text};
        }
    }
    table.header.objects.insert(table.header.objects.end(), upper.begin(), upper.end());
}

rt::definition stock_table(int number_width)
{
    const rt::cell_look centred {.align = rt::alignment::centre};
    std::vector<rt::list_column> columns {{"\r\n序号", "fpdm", 183, centred}};
    for (const block_columns &pair : blocks) {
        columns.push_back({"份数", pair.count(), 183, centred});
        columns.push_back({"起始号码", pair.first(), pair.block == &stock_month::bqjhwkj ? 329 : number_width, centred});
    }
    rt::definition table {.background = rt::colour::button_face};
    for (const rt::list_column &one : columns) table.columns.push_back(rt::text_column(one.column, 50));
    rt::lay_out_list(table, columns, 3 * tier + 4, 76);
    add_upper_tiers(table);
    return table;
}

rt::definition d_qdgl_fplycybb_dyyl()
{
    rt::definition page = stock_heading().layout().over(stock_table(256));
    const rt::place caption = page.find("t_qckc")->at;
    for (const int rule : {1, 2})
        page.foreground.push_back(rt::line_object("l_" + QString::number(rule + 1),
                                                  {caption.x, caption.y + rule * tier - 10, stock_heading().width - caption.x, 0}));
    page.find("l_1")->look.dotted = false;
    return page;
}

const rt::registered<rt::definition> shown("d_qdgl_fplycybb", [] { return stock_table(274); });
const rt::registered<rt::definition> printed("d_qdgl_fplycybb_dyyl", d_qdgl_fplycybb_dyyl);

QString wf_initial_fphm(qint64 number) { return QString::number(number).rightJustified(gi_len_jdhm, '0'); }

} // namespace

const report_heading &stock_heading()
{
    static const report_heading heading {"发票领用存月报表", 3008, 34, "yyyy 年 mm 月", "yyyy 年 mm 月 dd 日", "报表"};
    return heading;
}

void wf_tj_write(const stock_month &month, rt::store &dw_win)
{
    dw_win.reset();
    for (const block_columns &pair : blocks) {
        for (long row = 0; const number_range &range : merged((month.*pair.block).ranges)) {
            if (++row > dw_win.row_count()) dw_win.set(dw_win.insert_row(), "fpdm", QString::number(row));
            dw_win.set(row, pair.count(), QString::number(range.count()));
            dw_win.set(row, pair.first(), wf_initial_fphm(range.first));
        }
    }
    if (dw_win.row_count() == 0) return;

    const long totals = dw_win.insert_row();
    dw_win.set(totals, "fpdm", "合计");
    for (const block_columns &pair : blocks) {
        dw_win.set(totals, pair.count(), QString::number((month.*pair.block).count));
        dw_win.set(totals, pair.first(), "－－");
    }
}
