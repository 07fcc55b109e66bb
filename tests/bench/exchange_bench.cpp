#include "ftexchange/w_xxjh_hzbg.h"
#include "ftexchange/w_xxjh_sbsj_zx.h"
#include "outside/device/disk_file.h"
#include "tests/bench/measure.h"
#include "tests/freight/reporting_client.h"
#include "tests/outside/running_server.h"

namespace {

class exchange_speed : public reporting_client
{
protected:
    /// Copies of the disk's first invoice under another code, over all of May, each with a tax-control code of its own.
    void fill_may(int count)
    {
        device::disk_file(disk).records().execute(
            "WITH RECURSIVE n(i) AS (SELECT count(*) FROM invoice UNION ALL SELECT i + 1 FROM n WHERE i + 1 < ?) "
            "INSERT INTO invoice (code, number, day, state, amount, deduction, detail, tax_code) "
            "SELECT '9999999999', printf('%08d', i), printf('201305%02d', 1 + i % 31), state, amount, deduction, detail, "
            "CAST(hex(randomblob(72)) AS BLOB) FROM n, invoice WHERE entry = 1",
            count);
    }

    template <class Window>
    static double seconds_for(const QString &class_name, const QString &button, const QString &success)
    {
        return best_seconds_of([&] {
            Window &window = open<Window>(class_name);
            confirm(rt::testing::find(button), success);
            window.close_window();
        });
    }

    running_server server;
};

} // namespace

TEST_F(exchange_speed, grows_with_the_invoices)
{
    issue();
    go_to(6, 3);
    std::vector<double> offline, online;
    for (const int count : {10'000, 30'000}) {
        fill_may(count);
        offline.push_back(seconds_for<w_xxjh_hzbg>("w_xxjh_hzbg", "cb_bssj", "数据报送成功！"));
        online.push_back(seconds_for<w_xxjh_sbsj_zx>("w_xxjh_sbsj_zx", "cb_upload", "上传发票明细数据成功！"));
    }
    report_time("report 10,000 invoices to the transfer disk", offline[0], 3);
    report_time("report 10,000 invoices online", online[0], 3);
    report_ratio("report to the transfer disk, 30,000 / 10,000", offline[1], offline[0], 3.6);
    report_ratio("report online, 30,000 / 10,000", online[1], online[0], 3.6);
}
