/*
 * Shows the figures of `time_points` as a graph with one series for each kind of invoice, and as a
 * line of totals. A `time_graph` holds only a measure and a division, which pick the wording from
 * the tables here and the figures from `time_points`. The title and axes are set apart from the
 * data, so new figures can be drawn without setting them again.
 */
#include "ftstats/time_graphs.h"

#include "runtime/core/text.h"

namespace {

// clang-format off
constexpr struct { const char *in_title, *axis; } divisions[] = {{"月", "（月份）"}, {"天", "（星期）"}, {"时", "（小时）"}};

// Indexed by `time_points::measure`, as `divisions` is by `time_points::division`: the rows must
// keep the order of the enumerators.
constexpr struct { const char *in_title, *axis, *format, *gap; } measures[] = {
    {"数量", "发票数量（单位：张）", "###,##0",    "    "},
    {"金额", "发票金额（单位：元）", "###,##0.00", "  "},
};

// A graph's second series is green and its third purple, like negative and voided invoices in lists.
constexpr std::pair<time_points::kind, const char *> kinds[] = {
    {time_points::positive, "正数发票"}, {time_points::negative, "负数发票"}, {time_points::voided, "作废发票"},
};
// clang-format on

} // namespace

void time_graph::set_up(rt::graph &graph) const
{
    // Count by month gives "按月统计发票数量".
    graph.set_text(QString("按%1统计发票%2").arg(divisions[by].in_title, measures[what].in_title));
    graph.set_axis_labels(divisions[by].axis, measures[what].axis);
}

void time_graph::draw(const time_points &figures, rt::graph &graph) const
{
    // Without this, each drawing would add three more series to the earlier ones.
    graph.reset();
    const QStringList buckets = time_points::bucket_names(by);
    for (const auto &[kind, name] : kinds) {
        const int series = graph.add_series(name);
        // Empty buckets are added as zeros, so each series has a point for every bucket name.
        for (int i = 0; i < buckets.size(); ++i) graph.add_data(series, figures.at(what, kind, by, i).to_double(), buckets[i]);
    }
}

QString time_graph::summary(const time_points &figures) const
{
    // One count of 3, one of 1 and none voided read "正数发票：3", "负数发票：1", "作废发票：0" and then "总计：4".
    const auto named = [&](const QString &name, const rt::decimal &total) {
        return name + "：" + rt::format(total, measures[what].format);
    };
    QStringList parts;
    rt::decimal all;
    for (const auto &[kind, name] : kinds) {
        parts << named(name, figures.total(what, kind));
        all += figures.total(what, kind);
    }
    return "  " + (parts << named("总计", all)).join(measures[what].gap);
}

/// In the order of the graph's codes for them.
QStringList graph_styles()
{
    return {
        "AreaGraph!",  "BarGraph!",      "Bar3DGraph!",    "Bar3DObjGraph!",      "BarStackGraph!", "BarStack3dObjGraph!", "ColGraph!",
        "Col3dGraph!", "Col3dObjGraph!", "ColStackGraph!", "ColStack3dObjGraph!", "LineGraph!",     "PieGraph!",           "ScatterGraph!",
        "Pie3D!",      "Area3D!",        "Line3D!"};
}

// The position is the code: "AreaGraph!" gives 0 and "LineGraph!" 11. An unknown text gives -1.
void set_graph_style(rt::graph &graph, const QString &style) { graph.set_kind(int(graph_styles().indexOf(style))); }
