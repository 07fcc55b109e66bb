/*
 * Checks a graph control by the pictures it makes. A window fills one graph with two series of
 * twelve months, and the fixture opens that window inside a running session. One test saves a
 * picture for each kind of graph and compares the bytes; the other covers the double click and
 * printing to a PDF.
 */
#include "runtime/controls/graph.h"
#include "runtime/core/files.h"
#include "runtime/grid/printing.h"
#include "runtime/testing/testing.h"

#include <gtest/gtest.h>

#include <QFile>

using namespace rt::testing;

namespace {

struct w_graph : rt::window
{
    w_graph() : window("w_graph", "图", {2994, 1580}, rt::window_kind::main)
    {
        gr.doubleclicked += [this] { ++doubleclicks; };
        gr.set_axis_labels("月份", "发票份数");
        for (const char *series : {"正数发票", "负数发票"}) {
            const int number = gr.add_series(series);
            // If the series number is 1, month 12 gives 10 + 12 * 2 = 34; if it is 2, it gives 20
            // + 12 = 32. Two such series would meet at month 10 with 30 each.
            for (int month = 1; month <= 12; ++month) gr.add_data(number, 10 * number + month * (3 - number), QString("%1月").arg(month));
        }
    }
    rt::graph gr {this, "gr", {50, 50, 2800, 1400}, "各月开票 & 作废"};
    int doubleclicks = 0;
};

const rt::registered<w_graph> registration("w_graph");

struct graphs : testing::Test
{
    session running;
    w_graph &window = *dynamic_cast<w_graph *>(rt::open_window("w_graph"));

    // A picture that cannot be opened comes back as an empty array, which the caller has to rule
    // out before it compares.
    QByteArray picture_of_kind(int code)
    {
        window.gr.set_kind(code);
        settle();
        const QString file = running.folder() + "/graph.png";
        save_picture(window, file);
        QFile picture(file);
        return picture.open(QFile::ReadOnly) ? picture.readAll() : QByteArray();
    }
};

} // namespace

TEST_F(graphs, each_kind_draws_the_same_data_anew)
{
    constexpr int area = 0, bar = 1, column = 6, line = 11, pie = 12, scatter = 13;
    QList<QByteArray> seen;
    for (int code : {area, bar, column, line, pie, scatter}) {
        const QByteArray picture = picture_of_kind(code);
        ASSERT_FALSE(picture.isEmpty());
        EXPECT_FALSE(seen.contains(picture)) << code;
        seen << picture;
    }
    EXPECT_TRUE(picture_of_kind(area) == seen.first()) << "the data stay when the kind changes";
    // Without its data the same kind must look different, so the equality above cannot come from a
    // drawing that ignores the data.
    window.gr.reset();
    EXPECT_FALSE(picture_of_kind(area) == seen.first());
}

TEST_F(graphs, a_double_click_is_told_and_the_graph_prints)
{
    doubleclick(window.gr);
    EXPECT_EQ(window.doubleclicks, 1);
    qputenv("PRINT_TO", running.folder().toUtf8());
    EXPECT_EQ(rt::print(window.gr, 500, 1000, "图"), 1);
    qunsetenv("PRINT_TO");
    EXPECT_GT(rt::file_size("图.pdf"), 1000);
}
