/*
 * Leads from typed conditions to the sums of a single taxpayer. `run` reads the conditions, has
 * `choose_taxpayer` settle on one candidate, then fills the list with `sum_by_role`. Giving up on
 * the way leaves the earlier result standing, whereas a failed search clears it. `offer_result`
 * fits the buttons and notes to whatever rows the list holds.
 */
#include "ftstats/w_fptj_nsrsbh.h"

#include "ftcommon/helpers/please_wait.h"
#include "ftstats/w_fptj_nsrsbh_nsrdm.h"
#include "runtime/windows/dialogs.h"

static constexpr const char *document_title = "发票纳税人识别号查询";

w_fptj_nsrsbh::w_fptj_nsrsbh() : w_ancestor("w_fptj_nsrsbh", "纳税人识别号统计", {3333, 1752})
{
    // clang-format off
    open             += [this] { condition_form::taxpayer().preset(dw_query); };
    cb_query.clicked += [this] { run(); };
    cb_print.clicked += [this] { print_list(dw_show, dw_print, document_title, istr_string); };
    cb_save.clicked  += [this] { cb_save.of_saveexcel(dw_show, document_title, istr_string); };
    cb_exit.clicked  += [this] { close_window(); };
    dw_show.clicked  += [] { return 1; };
    // clang-format on
}

void w_fptj_nsrsbh::run()
{
    // Not const, because `choose_taxpayer` writes the picked number and name into it.
    std::optional<query_conditions> conditions = condition_form::taxpayer().read(dw_query);
    if (!conditions) return;
    const std::optional<taxpayer> chosen = choose_taxpayer(*conditions);
    if (!chosen) return;
    // Taken after the choice, so that the printed conditions name the picked taxpayer, and only
    // now, so that a cancelled choice keeps the words of the list still shown.
    istr_string = conditions->shown();
    show_outcome(while_waiting([&] { return sum_by_role(*conditions, *chosen, dw_show); }));
}

/// A taxpayer that the operator picks stands in the conditions afterwards.
std::optional<taxpayer> w_fptj_nsrsbh::choose_taxpayer(query_conditions &conditions)
{
    rt::store dw_nsrsbh("d_fptj_nsrsbh_nsrdm");
    if (!while_waiting([&] { return find_taxpayers(conditions, dw_nsrsbh); })) {
        // The old rows must go first, since `show_outcome` reports the failure only when the list
        // is empty.
        dw_show.reset();
        show_outcome(false);
        return {};
    }
    if (dw_nsrsbh.row_count() == 0) {
        offer_result(); // of an earlier run, if any
        rt::message_box("提示信息", "没有找到符合条件的数据！");
        return {};
    }
    // A single candidate is taken without asking, and the conditions keep what was typed.
    if (dw_nsrsbh.row_count() == 1) return taxpayer {dw_nsrsbh.text(1, "nsrdm"), dw_nsrsbh.text(1, "nsrmc")};

    const std::optional<taxpayer> picked = w_fptj_nsrsbh_nsrdm::pick(dw_nsrsbh);
    // Nothing was picked: the list, its conditions and the buttons stay as they are.
    if (!picked) return {};
    conditions.texts["nsrsbh"] = picked->number;
    conditions.texts["nsrmc"] = picked->name;
    return picked;
}

void w_fptj_nsrsbh::offer_result()
{
    const bool has_rows = dw_show.row_count() > 0;
    // These names are those of the notes in `role_list`, which explain the rows and would mean
    // nothing under an empty list.
    for (const char *note : {"t_2", "t_3", "t_4", "t_5"}) dw_show.object(note).set_visible(has_rows);
    cb_print.enable(has_rows);
    cb_save.enable(has_rows);
}

void w_fptj_nsrsbh::show_outcome(bool was_read)
{
    offer_result();
    // An empty list has two causes, and `was_read` tells them apart: no invoice found, or a query
    // that failed.
    if (dw_show.row_count() == 0) rt::message_box("提示信息", was_read ? "没有找到符合条件的数据！" : "查询数据失败！");
    dw_query.set_focus();
}

static const rt::registered<w_fptj_nsrsbh> registration("w_fptj_nsrsbh");
