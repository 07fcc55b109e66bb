/*
 * Shows the outcome of a run by sharing the caller's rows, then scrolls to the first one whose
 * czjg ends in 失败. The scrolling is posted, so it comes after the rows are shared.
 */
#include "ftvoid/w_result_list.h"

#include <algorithm>

w_result_list::w_result_list(const QString &class_name, const QString &title, const QString &definition, const QString &back_tip)
    : w_ancestor(class_name, title, {2441, 1364}, rt::window_kind::response),
      cb_back(this, "cb_back", {2071, 1144, 302, 100}, "返回[&B]", {.tag = back_tip, .tab = 20})
{
    dw_show.set_definition(definition);

    // clang-format off
    open            += [this] { if (rt::store *results = parameter<rt::store>()) results->share(dw_show); };
    open            += [this] { post([this] { show_first_failure(); }); };
    dw_show.clicked += [] { return 1; };
    cb_back.clicked += [this] { close_window(); };
    // clang-format on
}

/// With some rows behind it, which tell whether the run went on.
void w_result_list::show_first_failure()
{
    constexpr long behind = 5;
    const long count = dw_show.row_count();
    const long first = dw_show.find(1, count, [](const rt::row &one) { return QString(one.text("czjg")).endsWith("失败"); });
    if (first == 0) return;
    // With 40 rows and a failure at 12 this goes to 17 and then back to 12; for a failure at 38 it
    // goes to 40.
    dw_show.scroll_to_row(std::min(first + behind, count));
    dw_show.scroll_to_row(first);
}
