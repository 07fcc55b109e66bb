#include "ftvoid/w_result_list.h"

w_result_list::w_result_list(const QString &class_name, const QString &title, const QString &definition, const QString &back_tip)
    : w_ancestor(class_name, title, {2441, 1364}, rt::window_kind::response),
      cb_back(this, "cb_back", {2071, 1144, 302, 100}, "返回[&B]", {.tag = back_tip, .tab = 20})
{
    dw_show.set_definition(definition);

    // clang-format off
    open            += [this] { if (rt::store *results = parameter<rt::store>()) results->share(dw_show); };
    dw_show.clicked += [] { return 1; };
    cb_back.clicked += [this] { close_window(); };
    // clang-format on
}
