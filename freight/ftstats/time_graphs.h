#pragma once

#include "ftstats/time_points.h"
#include "runtime/controls/graph.h"

/// One of the six ways to show `time_points`.
struct time_graph
{
    time_points::measure what;
    time_points::division by;

    void set_up(rt::graph &graph) const; ///< title and axes
    void draw(const time_points &figures, rt::graph &graph) const;
    QString summary(const time_points &figures) const; ///< the totals of each kind in one line
};

/// The styles in which a graph can be drawn: "LineGraph!", "Pie3D!", ...
QStringList graph_styles();
void set_graph_style(rt::graph &graph, const QString &style); ///< any other text changes nothing
