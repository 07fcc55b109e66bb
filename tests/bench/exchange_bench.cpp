/*
 * Measures how reporting to the transfer disk, reporting online and looking at the disk behave
 * with many invoices. The test issues one invoice, multiplies it directly in the disk's tables,
 * and then works through the real windows against a running server. Growth from 10,000 to 30,000
 * invoices is judged by CPU time, the absolute limits by the time waited.
 */
#include "ftexchange/w_xxjh_hzbg.h"
#include "ftexchange/w_xxjh_sbsj_zx.h"
#include "ftexchange/w_xxjh_skpjc.h"
#include "outside/device/disk_file.h"
#include "tests/bench/measure.h"
#include "tests/freight/reporting_client.h"
#include "tests/outside/running_server.h"

#include <ctime>

namespace {

class exchange_speed : public reporting_client
{
protected:
    /// Copies of the disk's first invoice under another code, over all of May, each with a tax-control code of its own.
    void fill_may(int count)
    {
        // Tops the disk up to `count` invoices: numbering starts at the present count, so a second
        // call goes on where the first ended. With 1 invoice and a count of 10,000 it adds the
        // numbers 1 to 9,999. Each hundred shares a day, and after the 31st the days begin again:
        // 3,100 falls on 1 May.
        device::disk_file(disk).tables().execute(
            "WITH RECURSIVE n(i) AS (SELECT count(*) FROM invoice UNION ALL SELECT i + 1 FROM n WHERE i + 1 < ?) "
            "INSERT INTO invoice (code, number, day, state, amount, deduction, detail, tax_code) "
            "SELECT '9999999999', printf('%08d', i), printf('201305%02d', 1 + i / 100 % 31), state, amount, deduction, detail, "
            "CAST(hex(randomblob(72)) AS BLOB) FROM n, invoice WHERE entry = 1",
            count);
    }

    struct timing
    {
        double waited, computed; ///< the second, of client and server together, is what other programs don't disturb
    };

    /// `work` uses a new window of that class each time.
    template <class Window, class Work>
    static timing time_of(const QString &class_name, Work work)
    {
        std::vector<double> waited, computed;
        for (int round = 0; round < 3; ++round) {
            Window &window = open<Window>(class_name);
            // `std::clock` counts the CPU time of the whole process, all threads included. The
            // window is opened before and closed after, so neither is measured.
            const std::clock_t start = std::clock();
            waited.push_back(seconds_of([&] { work(window); }));
            computed.push_back(double(std::clock() - start) / CLOCKS_PER_SEC);
            window.close_window();
        }
        return {median(waited), median(computed)};
    }

    running_server server;
};

} // namespace

TEST_F(exchange_speed, grows_with_the_invoices)
{
    issue();
    go_to(6, 3);
    std::vector<timing> offline, online;
    for (const int count : {10'000, 30'000}) {
        // The second round adds only the missing 20,000.
        fill_may(count);
        offline.push_back(time_of<w_xxjh_hzbg>("w_xxjh_hzbg", [](auto &window) { confirm(window.cb_bssj, "数据报送成功！"); }));
        online.push_back(
            time_of<w_xxjh_sbsj_zx>("w_xxjh_sbsj_zx", [](auto &window) { confirm(window.cb_upload, "上传发票明细数据成功！"); }));
    }
    // Follows the loop, so the disk holds 30,000 invoices by now.
    const timing looking = time_of<w_xxjh_skpjc>("w_xxjh_skpjc", [](auto &window) {
        rt::testing::click(window.rb_fprq);
        window.em_2.set_text("2013-05-01");
        rt::testing::click(window.cb_query);
        // Shows that the query really found the invoices and did not finish fast with an empty
        // answer.
        EXPECT_GT(window.mle_result.text().size(), 20'000'000);
    });
    report_time("report 10,000 invoices to the transfer disk", offline[0].waited, 3);
    report_time("report 10,000 invoices online", online[0].waited, 3);
    report_time("look at 30,000 invoices of the disk by their days", looking.waited, 2);
    // Three times the invoices should take 3 times the CPU; quadratic growth would give 9.
    report_ratio("report to the transfer disk, 30,000 / 10,000, CPU", offline[1].computed, offline[0].computed, 3.6);
    report_ratio("report online, 30,000 / 10,000, CPU", online[1].computed, online[0].computed, 3.6);
}
