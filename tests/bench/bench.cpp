/*
 * Measures the runtime's store, grid and windows on a table of 100,000 rows and 48 columns. `main`
 * fills the table in a temporary session's database, then times the store against SQLite's own
 * interface, and last the windows. Each figure is the best of three rounds and is printed beside
 * its allowance; exceeding it does not fail the program. The later steps depend on the table
 * `wide` that `fill_database` has committed.
 */
#include "runtime/controls/controls.h"
#include "runtime/database/transaction.h"
#include "runtime/grid/grid.h"
#include "runtime/testing/testing.h"

#include <QElapsedTimer>
#include <QStringList>

#include <sqlite3.h>

#include <algorithm>
#include <cstdio>
#include <functional>

namespace {

constexpr int row_count = 100'000;
constexpr int texts = 38, amounts = 6, moments = 4; ///< columns of a table as wide as that of the invoices

class w_rows : public rt::window
{
public:
    w_rows() : window("w_rows", "", {3000, 2000}, rt::window_kind::main) {}

    rt::grid dw_rows {this, "dw_rows", {0, 0, 3000, 2000}, ""};
};

// Twenty labels and twenty edit fields, made in a loop and owned by the two vectors.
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

    std::vector<std::unique_ptr<rt::static_text>> texts;
    std::vector<std::unique_ptr<rt::single_line_edit>> edits;
};

// Registration under a name is what lets `rt::open_window` make these windows from a string.
const rt::registered<w_rows> rows_window("w_rows");
const rt::registered<w_forty> forty_window("w_forty");

// Runs the work three times and takes the fastest, since other programs can only add to the time.
// The work must therefore leave things so that it can be repeated.
double milliseconds(const std::function<void()> &work)
{
    double best = 1e9;
    for (int i = 0; i < 3; ++i) {
        QElapsedTimer timer;
        timer.start();
        work();
        best = std::min(best, double(timer.nsecsElapsed()) / 1e6);
    }
    return best;
}

// A last figure above 1.00 means slower than allowed.
void report(const char *what, double taken, double allowed)
{
    std::printf("%-40s %8.1f ms, %4.2f of what is allowed\n", what, taken, taken / allowed);
}

void fill_database()
{
    QStringList columns, places;
    for (int i = 0; i < texts; ++i) columns << QString("t%1 varchar(80) COLLATE plain_text").arg(i);
    for (int i = 0; i < amounts; ++i) columns << QString("a%1 currency").arg(i);
    for (int i = 0; i < moments; ++i) columns << QString("m%1 timestamp").arg(i);
    for (int i = 0; i < columns.size(); ++i) places << "?";
    rt::sqlca.execute("CREATE TABLE wide (" + columns.join(", ") + ")");

    const QString insertion = "INSERT INTO wide VALUES (" + places.join(", ") + ")";
    const QDateTime start({2012, 1, 1}, {0, 0});
    for (int row = 0; row < row_count; ++row) {
        std::vector<rt::value> values;
        // Every third column, from t0 on, holds a Chinese name with one of 977 endings, the others
        // a number as text: row 127 gives 1,005,713 % 1,000,003 = 5710. Sorting and filtering
        // below rely on this mixture.
        for (int i = 0; i < texts; ++i)
            values.emplace_back(i % 3 ? QString::number(row * 7919L % 1000003) : QString("运输公司%1").arg(row % 977));
        for (int i = 0; i < amounts; ++i) values.emplace_back(rt::decimal(row % 5000));
        for (int i = 0; i < moments; ++i) values.emplace_back(start.addSecs(row));
        rt::sqlca.run(insertion, values);
    }
    // One commit for all rows saves time, and it must come before `measure_store`, whose own
    // connection sees only what is committed.
    rt::sqlca.commit();
}

/// Reads every column of every row, and keeps nothing.
qint64 read_plainly(sqlite3 *database)
{
    qint64 sum = 0;
    sqlite3_stmt *rows = nullptr;
    // Reading whole rows compares no text, so this statement has no use for the collation that the
    // text columns name.
    sqlite3_prepare_v2(database, "SELECT * FROM wide", -1, &rows, nullptr);
    while (sqlite3_step(rows) == SQLITE_ROW) {
        for (int i = 0; i < texts + amounts + moments; ++i) {
            // The type is asked before anything converts the value. The other branch reads the
            // first byte of the text, which a NULL would not have; `fill_database` writes none.
            if (sqlite3_column_type(rows, i) == SQLITE_INTEGER)
                sum += sqlite3_column_int64(rows, i);
            else
                sum += sqlite3_column_text(rows, i)[0] + sqlite3_column_bytes(rows, i);
        }
    }
    sqlite3_finalize(rows);
    return sum;
}

void measure_store(const QString &file)
{
    sqlite3 *database = nullptr;
    sqlite3_open(file.toUtf8().constData(), &database);
    // Printed below, so that the reading has a visible result and can't be optimised away.
    qint64 sum = 0;
    const double plain = milliseconds([&] { sum += read_plainly(database); });
    sqlite3_close(database);
    std::printf("%-40s %8.1f ms (%lld)\n", "reading through SQLite's own interface", plain, static_cast<long long>(sum));

    rt::store rows(rt::definition_of_table("wide"));
    // The allowance is relative: twice what SQLite alone has just needed for the same rows on this
    // machine.
    report("retrieving into a store", milliseconds([&] { rows.retrieve(); }), 2 * plain);
    report("sorting by two columns", milliseconds([&] {
               rows.sort("t1");
               rows.sort("t0", rt::direction::ascending, rt::text_order::chinese);
           }),
           500);
    report("filtering by a text", milliseconds([&] {
               // t3 is one of the Chinese columns. The endings 12 and 120 to 129 match, 1,133 rows
               // in all; the empty filter then ends the round, so that the next one again starts
               // from the full list.
               rows.filter([](const rt::row &one) { return QString(one.text("t3")).contains("公司12"); });
               rows.filter({});
           }),
           500);
}

void measure_windows()
{
    auto &rows = dynamic_cast<w_rows &>(*rt::open_window("w_rows")).dw_rows;
    rt::definition wide = rt::definition_of_table("wide");
    std::vector<rt::list_column> columns;
    for (const rt::column &one : wide.columns) columns.push_back({one.name, one.name, 400});
    rt::lay_out_list(wide, columns);
    rows.set_definition(wide);
    rows.retrieve();
    rt::testing::settle();
    long target = 1;
    report("scrolling to any place", milliseconds([&] {
               // Jumps far each time and stays within 1 to `row_count`: from 1 to 61,805, then to
               // 23,609.
               rows.scroll_to_row(target = (target + 61'803) % row_count + 1);
               rt::testing::settle();
           }),
           500);
    // `rows` refers to a member of this window and must not be used from here on.
    rt::find_window("w_rows")->close_window();

    report("opening a window with forty controls", milliseconds([] {
               // Opening, settling and closing are all within the time.
               rt::window *forty = rt::open_window("w_forty");
               rt::testing::settle();
               forty->close_window();
           }),
           50);
}

} // namespace

int main()
{
    // Declared first, since the database lies in its folder and must be closed before the session
    // ends.
    const rt::testing::session session;
    const QString file = session.folder() + "/bench.db";
    if (!rt::sqlca.connect({.file = file, .create = true, .synchronous = rt::connection::sync_mode::normal})) return 1;
    fill_database();
    measure_store(file);
    measure_windows();
}
