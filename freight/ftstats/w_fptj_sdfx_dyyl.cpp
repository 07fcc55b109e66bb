/*
 * Draws the one graph it was opened with, large and with a line of totals, and prints it on
 * request. What it shows comes from the opening parameter alone, and nothing is counted again.
 */
#include "ftstats/w_fptj_sdfx_dyyl.h"

#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/helpers/please_wait.h"
#include "runtime/grid/printing.h"
#include "runtime/windows/dialogs.h"

w_fptj_sdfx_dyyl::w_fptj_sdfx_dyyl() : w_ancestor("w_fptj_sdfx_dyyl", "实点分析统计打印预览", {3333, 1752}, rt::window_kind::response)
{
    // clang-format off
    open             += [this] { draw(); };
    cb_print.clicked += [this] { print(); };
    cb_back.clicked  += [this] { close_window(); };
    // clang-format on
}

void w_fptj_sdfx_dyyl::draw()
{
    const enlarged_graph *asked = parameter<enlarged_graph>();
    if (!asked) return;
    set_graph_style(gr_show, asked->style);
    asked->shows.set_up(gr_show);
    asked->shows.draw(asked->figures, gr_show);
    st_msg.set_text(asked->shows.summary(asked->figures));
    // The button is declared disabled, so it stays so when there is no parameter or no figures.
    cb_print.enable(!asked->figures.is_empty());
}

void w_fptj_sdfx_dyyl::print()
{
    if (!rt::ask("提示信息", "是否打印？") || !nvo_common::has_printer(true)) return;
    // The border is left off the paper and put back whether or not printing worked.
    gr_show.show_border(false);
    const bool printed = while_waiting([this] { return rt::print(gr_show, 500, 1000) == 1; });
    gr_show.show_border(true);
    rt::message_box("提示信息", printed ? "数据打印成功！" : "数据打印失败！");
}

static const rt::registered<w_fptj_sdfx_dyyl> registration("w_fptj_sdfx_dyyl");
