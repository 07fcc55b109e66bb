#pragma once

#include "ftcommon/helpers/shown_condition.h"
#include "runtime/rows/store.h"

/// What stands above a printed list on every page: the title, two columns of labelled texts, a rule.
struct list_heading
{
    static constexpr long green = 0x008000;

    /// Labels, each with an empty text "t_" + its name behind it.
    struct column
    {
        int x = 0, label_width = 0, text_width = 0;
        shown_conditions lines {};
    };

    QString title;
    int width = 3049;
    column left {187, 398, 686}, right {1335, 398, 1271};
    int top = 132, step = 52;  ///< of the lines
    int last_line_height = 48; ///< 96 holds a name of two lines
    int rule = 568;            ///< its y; the list's captions follow it
    bool page_numbers = false; ///< "第 1 页  共 2 页" above the rule

    /// A list as `rt::lay_out_list` makes it, in print: on white, its captions and totals green.
    rt::definition over(rt::definition list) const;
};

/// What the print button of a list does: asks, prints the rows in a print layout with the same columns, and tells how it went.
/// The layout's `t_title` takes the title, and "t_" + a condition's name its text. Invoices get the recipient's number in
/// front of the name. `document` is what the boxes call it, where it has a name: "清单", "报表".
void print_list(const rt::store &rows, rt::store &dw_print, const QString &title, const shown_conditions &conditions,
                const QString &document = {});

/// "发票代码统计" as a printed title: "发 票 代 码 统 计".
QString spaced_out(const QString &title);
