/*
 * Measures two long lists: the saved parties in their window, and the export of invoices to a
 * spreadsheet. The parties are opened, ticked and deleted at two sizes to see how the time grows.
 * The export is compared in time with libxlsxwriter writing the same cells alone, and its peak
 * memory is read from Linux's `/proc`.
 */
#include "ftcatalog/w_cyxx_nsrsbh.h"
#include "ftcommon/helpers/nvo_common.h"
#include "ftparts/invoice_list.h"
#include "tests/bench/many_invoices.h"
#include "tests/bench/measure.h"
#include "tests/freight/issuing_client.h"

#include <QFile>

#include <malloc.h>
#include <xlsxwriter.h>

using namespace rt::testing;

namespace {

class lists_speed : public issuing_client
{
protected:
    struct party_times
    {
        double opening = 0, ticking = 0, deleting = 0;
    };

    /// Half of them have given codes, half temporary ones.
    static party_times work_with_parties(int count)
    {
        // Odd rows get a code of six digits, such as 000001, even ones an L with 17 digits.
        // Numbering starts at 1 in each call, which works because each call deletes its parties
        // again at the end.
        EXPECT_TRUE(rt::sqlca.finish(rt::sqlca.execute(
            "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < ?1) INSERT INTO t09qtnsrsbh "
            "SELECT ?2, printf(iif(i % 2, '%06d', 'L%017d'), i), '1', 'SFSM', '示范商贸有限公司' || i, printf('1101080%08d', i), "
            "'2013-01-01 00:00:00.000000', 10000, '0' FROM n",
            count, gs_dkdw_dm)));
        gstr_datastore.l_shr_rowcount = -1;

        party_times taken;
        QElapsedTimer since_opening;
        // Only says what to do once the window appears; it runs during `open_response` below. The
        // timer is therefore started after this, just before the opening.
        expect_window<w_cyxx_nsrsbh>("w_cyxx_nsrsbh", [&](w_cyxx_nsrsbh &window) {
            settle();
            taken.opening = double(since_opening.nsecsElapsed()) / 1e9;
            EXPECT_EQ(window.dw_bm.row_count(), count);
            taken.ticking = seconds_of([&] { click(window.cb_select); });
            // The answers are laid ready before the click, because the question and the message
            // come up while it is being handled.
            expect_question("是否删除所选记录？", rt::answer::yes);
            expect_message("数据删除成功！");
            taken.deleting = seconds_of([&] { click(window.cb_del); });
            window.close_window();
        });
        since_opening.start();
        rt::open_response("w_cyxx_nsrsbh", "11");
        return taken;
    }
};

/// The most that the process has held since the last call, without what former benches have freed.
double peak_megabytes()
{
    ::malloc_trim(0);
    // Reading comes first: writing 5 to `clear_refs` resets the peak, VmHWM, to what is held now.
    // The figure is in kilobytes, and `atof` skips the blanks before it and stops at the unit.
    QFile status("/proc/self/status"), marks("/proc/self/clear_refs");
    EXPECT_TRUE(status.open(QIODevice::ReadOnly) && marks.open(QIODevice::WriteOnly));
    const QByteArray all = status.readAll();
    marks.write("5");
    return std::atof(all.constData() + all.indexOf("VmHWM:") + 6) / 1024;
}

/// The same cells through the library alone; only its own work is timed.
double seconds_to_write_directly(const rt::store &list, const QString &file)
{
    using cell = std::variant<QByteArray, double, lxw_datetime>;
    std::vector<int> columns;
    for (const rt::column_info &column : list.columns())
        if (column.visible || column.name == "fpbz") columns.push_back(list.column_number(column.name));
    // Converted before the clock starts, row by row. Decimals become numbers, date-times plain
    // days without their time, and everything else UTF-8 text.
    std::vector<cell> cells;
    for (long row = 1; row <= list.row_count(); ++row)
        for (const int column : columns) {
            const rt::value held = list.cell(row, column);
            if (const auto *number = std::get_if<rt::decimal>(&held.held()))
                cells.push_back(number->to_double());
            else if (const auto *at = std::get_if<QDateTime>(&held.held()))
                cells.push_back(lxw_datetime {at->date().year(), at->date().month(), at->date().day(), 0, 0, 0});
            else
                cells.push_back(QString(held.text()).toUtf8());
        }

    return seconds_of([&] {
        lxw_workbook_options options {};
        // With constant memory the library writes out each row when the next begins, so cells must
        // arrive in row order, as `cells` holds them.
        options.constant_memory = LXW_TRUE;
        lxw_workbook *book = workbook_new_opt(QFile::encodeName(file).constData(), &options);
        lxw_worksheet *sheet = workbook_add_worksheet(book, nullptr);
        lxw_format *format = workbook_add_format(book);
        format_set_border(format, LXW_BORDER_THIN);
        // The position gives the cell: with 12 columns, number 30 goes to row 2, column 6, both
        // counted from 0.
        for (std::size_t i = 0; i < cells.size(); ++i) {
            const auto row = lxw_row_t(i / columns.size());
            const auto column = lxw_col_t(i % columns.size());
            if (auto *text = std::get_if<QByteArray>(&cells[i])) worksheet_write_string(sheet, row, column, text->constData(), format);
            if (auto *number = std::get_if<double>(&cells[i])) worksheet_write_number(sheet, row, column, *number, format);
            if (auto *day = std::get_if<lxw_datetime>(&cells[i])) worksheet_write_datetime(sheet, row, column, day, format);
        }
        // Closing is what finishes the file, so it belongs within the time.
        EXPECT_EQ(workbook_close(book), LXW_NO_ERROR);
    });
}

} // namespace

TEST_F(lists_speed, saved_parties)
{
    work_with_parties(10); // fonts are loaded once a run
    const party_times few = work_with_parties(20'000), many = work_with_parties(80'000);
    report_time("open 20,000 saved parties with their tree", few.opening, 0.3);
    report_time("tick them all", few.ticking, 0.3);
    // Four times the parties: linear growth gives 4, and quadratic would give 16.
    report_ratio("open, tick and delete 80,000 / 20,000", many.opening + many.ticking + many.deleting,
                 few.opening + few.ticking + few.deleting, 5);
}

TEST_F(lists_speed, spreadsheet)
{
    add_many_invoices(100'000, QDate(2012, 1, 1), 365);
    // The condition 1 is true for every row, so all invoices are listed.
    rt::store list(invoice_list {.where = "1"}.on_screen());
    ASSERT_EQ(list.retrieve(), 100'000);

    expect_file("report/all.xlsx");
    expect_question("是否现在查看保存结果？", rt::answer::no);
    // Called only to reset the peak, so that filling and retrieving don't count for the export.
    peak_megabytes();
    const double exporting = seconds_of([&] { EXPECT_TRUE(nvo_common::of_saveto_excel(list, "发票查询", {})); });
    // Read before the direct writing below, whose memory would otherwise be included.
    report_memory("save 100,000 invoices as a spreadsheet", peak_megabytes(), 400);
    report_ratio("the same / libxlsxwriter alone", exporting, seconds_to_write_directly(list, rt::path("report/direct.xlsx")), 2);
}
