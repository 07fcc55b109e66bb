/*
 * Measures the store and the windows with 100,000 invoices. One test retrieves, sorts and filters
 * them in a store alone; the other shows them in a grid, scrolls, and opens a window full of
 * controls. The fixture makes the rows anew for each test. The two window classes are registered
 * at program start under the names by which the test opens them.
 */
#include "runtime/controls/controls.h"
#include "tests/bench/many_invoices.h"
#include "tests/bench/measure.h"
#include "tests/bench/plain_reading.h"
#include "tests/freight/local_database.h"

namespace {

constexpr int row_count = 100'000;

class w_rows : public rt::window
{
public:
    w_rows() : window("w_rows", "", {3000, 2000}, rt::window_kind::main) {}

    rt::grid dw_rows {this, "dw_rows", {0, 0, 3000, 2000}, ""};
};

class w_forty : public rt::window
{
public:
    w_forty() : window("w_forty", "", {3000, 2000}, rt::window_kind::main)
    {
        for (int i = 0; i < 20; ++i) {
            texts.push_back(std::make_unique<rt::static_text>(this, "st", rt::place {0, i * 90, 400, 60}, "标题："));
            edits.push_back(std::make_unique<rt::single_line_edit>(this, "sle", rt::place {500, i * 90, 800, 80}, ""));
        }
    }

    // The window owns its controls, and they are destroyed before its base part, which they were
    // given as their parent.
    std::vector<std::unique_ptr<rt::static_text>> texts;
    std::vector<std::unique_ptr<rt::single_line_edit>> edits;
};

const rt::registered<w_rows> rows_window("w_rows");
const rt::registered<w_forty> forty_window("w_forty");

class store_speed : public local_database
{
protected:
    store_speed()
    {
        EXPECT_TRUE(database.of_database_create(gstr_datastore));
        add_many_invoices(row_count, {2013, 1, 1}, 365);
    }
};

} // namespace

TEST_F(store_speed, rows)
{
    rt::store rows(rt::definition_of_table("t09fpmx"));
    const auto retrieve = [&] { EXPECT_EQ(rows.retrieve(), row_count); };
    // Sorting by the first column breaks up the order that the previous run left, so the second
    // sort has real work each time.
    const auto sort = [&] {
        rows.sort("fhrsbh");
        rows.sort("shrmc", rt::direction::ascending, rt::text_order::chinese);
    };
    const auto filter = [&] {
        // Matches companies 12, 120 to 129 and 1200 to 1299: 111 of the 4,000 names, or 2,775
        // rows.
        rows.filter([](const rt::row &one) { return QString(one.text("shrmc")).contains("公司12"); });
        // Lifts the filter, so that the next run starts from all the rows again.
        rows.filter({});
    };
    report_ratio("100,000 invoices into a store / plain reading", median_seconds_of(retrieve),
                 seconds_of_plain_reading("SELECT * FROM t09fpmx"), 1.1);
    report_time("sorting them by two columns", median_seconds_of(sort), 0.5);
    report_time("filtering them by a text", median_seconds_of(filter), 0.5);
}

TEST_F(store_speed, windows)
{
    auto &rows = dynamic_cast<w_rows &>(*rt::open_window("w_rows")).dw_rows;
    rt::definition wide = rt::definition_of_table("t09fpmx");
    std::vector<rt::list_column> columns;
    for (const rt::column &one : wide.columns) columns.push_back({one.name, one.name, 400});
    rt::lay_out_list(wide, columns);
    // The grid was built without a definition, so it needs this one before it can retrieve.
    rows.set_definition(wide);
    EXPECT_EQ(rows.retrieve(), row_count);
    rt::testing::settle();

    long target = 1;
    const auto scroll = [&] {
        // Jumps far each time, yet stays within 1 to 100,000: row 1 leads to 61,805, and that to
        // 23,609.
        rows.scroll_to_row(target = (target + 61'803) % row_count + 1);
        rt::testing::settle();
    };
    const auto open = [] {
        rt::window *forty = rt::open_window("w_forty");
        rt::testing::settle();
        // Closing is part of the measured time, and makes the next run open a new window.
        forty->close_window();
    };
    report_time("scrolling to any of them", median_seconds_of(scroll), 0.5);
    report_time("opening a window with forty controls", median_seconds_of(open), 0.05);
}
