/*
 * Counts invoices and their amounts over a period by month, weekday and hour, and draws the result
 * as six graphs. One table pairs each graph with what it shows; set-up, drawing, styling and the
 * double clicks all go through it. A run replaces the figures, and a later double click hands them
 * to the enlarged view.
 */
#include "ftstats/w_fptj_sdfx.h"

#include "ftcommon/helpers/please_wait.h"
#include "ftstats/w_fptj_sdfx_dyyl.h"
#include "runtime/core/text.h"
#include "runtime/windows/dialogs.h"

w_fptj_sdfx::w_fptj_sdfx() : w_ancestor("w_fptj_sdfx", "实点分析统计", {3333, 1752})
{
    // clang-format off
    open                      += [this] { preset(); };
    cb_stat.clicked           += [this] { run(); };
    cb_exit.clicked           += [this] { close_window(); };
    ddlb_way.selectionchanged += [this] { apply_style(); };
    // clang-format on
    for (const auto &[graph, shows] : graphs) graph.doubleclicked += [this, shows] { enlarge(shows); };
}

void w_fptj_sdfx::preset()
{
    query_period::this_month().show_in(em_qsrq, em_zzrq);
    for (const auto &[graph, shows] : graphs) shows.set_up(graph);
    for (const QString &style : graph_styles()) ddlb_way.add_item(style);
    ddlb_way.set_text("LineGraph!");
}

void w_fptj_sdfx::run()
{
    const std::optional<query_period> period = query_period::read(em_qsrq, em_zzrq);
    // Without a valid period the graphs and figures of the run before stay.
    if (!period) return;
    const std::optional<time_points> counted = while_waiting([&] { return time_points::of(*period); });
    // A failed run empties the figures too, so that no enlarged graph shows those of an earlier
    // run beside empty small ones.
    figures = counted.value_or(time_points());
    for (const auto &[graph, shows] : graphs) {
        if (counted)
            shows.draw(figures, graph);
        else
            graph.reset();
    }
    if (!counted) rt::message_box("提示信息", "查询数据失败！");
}

void w_fptj_sdfx::apply_style()
{
    for (const auto &one : graphs) set_graph_style(one.first, ddlb_way.text());
}

void w_fptj_sdfx::enlarge(const time_graph &which)
{
    rt::open_response("w_fptj_sdfx_dyyl", enlarged_graph {figures, which, rt::trim(ddlb_way.text())});
}

static const rt::registered<w_fptj_sdfx> registration("w_fptj_sdfx");
