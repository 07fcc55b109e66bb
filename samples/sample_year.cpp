// Plays the past twelve months of a small carrier on a new installation: its clerks issue, void and reverse invoices, and
// report each month to the tax office. Disks, tax office and database so agree like those of any other user.

#include "ftcommon/settings/exchange_settings.h"
#include "ftcommon/settings/nvo_profile.h"
#include "globals.h"
#include "outside/server/exchange_server.h"
#include "runtime/core/clock.h"
#include "runtime/core/text.h"
#include "samples/sample_clerk.h"
#include "samples/sample_parties.h"
#include "samples/sample_program.h"

#include <optional>
#include <random>

namespace {

/// Stands wherever the story is; the disks' clocks go with it.
class story_clock : public rt::clock
{
public:
    QDateTime now() const override { return moment; }
    qint64 monotonic_ms() const override { return rt::system_clock().monotonic_ms(); }
    bool set(const QDateTime &to) override
    {
        moment = to;
        return true;
    }
    void sleep_ms(qint64 duration) override { moment = moment.addMSecs(duration); }

private:
    QDateTime moment;
};

class sample_year
{
public:
    sample_year(int months, const QDate &today) : first_day(today.addDays(1 - today.day()).addMonths(-months)), today(today) {}

    void play()
    {
        rt::use_clock(&clock);
        clock.set(rt::start_of_day(first_day));
        disks = office.create({.taxpayer = taxpayer_number("110108", 99300001), .name = "砚洲货物运输有限公司", .pin = sample_pin});
        office.plug(disks.tax_control);
        office.plug(disks.transfer);
        sell_section();

        for (QDate month = first_day; month <= today; month = month.addMonths(1)) work_through(month);
        rt::use_clock(nullptr);
    }

private:
    int any(int from, int to) { return std::uniform_int_distribution(from, to)(chance); }
    template <class List>
    const auto &any_of(const List &list)
    {
        return list[std::size_t(any(0, int(std::size(list)) - 1))];
    }

    void sell_section()
    {
        constexpr int count = 100;
        office.sell(
            {.disk = disks.tax_control, .code = "1100131730", .first = QString("%1").arg(next_section, 8, 10, QChar('0')), .count = count});
        office.load(disks.tax_control);
        next_section += count;
    }

    /// The clerks take turns by the month.
    void work_through(const QDate &month)
    {
        const QDate next_month = month.addMonths(1);
        sample_clerk clerk(sample_users[1 + month.month() % 2], disks);
        if (month == first_day) clerk.save_parties_and_names();

        has_mistake = false;
        for (QDate day = month; day < std::min(next_month, today); day = day.addDays(1))
            if (day.dayOfWeek() != Qt::Sunday) work_on(day, clerk);
        if (month.month() % 3 == 0) returned = latest;
        if (clerk.blank_invoices() < 80) sell_section();
        if (next_month <= today) report(next_month, clerk);
    }

    void work_on(const QDate &day, sample_clerk &clerk)
    {
        clock.set(rt::date_time(day, QTime(9, 0)));
        for (int left = any(0, 2); left > 0; --left) {
            clock.sleep_ms(any(10, 150) * 60'000);
            const invoice_number made = clerk.issue(any_shipment());
            if (day.day() >= 20 && !std::exchange(has_mistake, true))
                clerk.void_invoice(made);
            else
                latest = made;
        }
        if (day.day() >= 12 && returned) clerk.reverse(*std::exchange(returned, {}));
    }

    /// The month before goes to the tax office, whose answers are loaded onto the disk.
    void report(const QDate &month, sample_clerk &clerk)
    {
        clock.set(rt::start_of_day(month));
        clerk.report();
        for (const QString &told : office.fetch(disks.transfer)) expect(told.startsWith("received"), "the tax office", told);
        office.load(disks.tax_control);
    }

    shipment any_shipment()
    {
        const sample_party &from = any_of(consignors()), &to = any_of(consignees());
        const sample_party &payer = any(0, 2) ? from : to;
        const int tons = any(6, 32);
        // clang-format off
        shipment carried {
            .fields = {
                {"fhrmc",  from.name},
                {"fhrsbh", from.number},
                {"shrmc",  to.name},
                {"shrsbh", to.number},
                {"spfmc",  payer.name},
                {"spfsbh", payer.number},
                {"dz",     from.city == to.city ? from.city + "市内" : from.city + "－" + to.city},
                {"qtxm1",  QString("%1 %2吨").arg(from.goods).arg(tons)},
                {"czch",   QString("重型货车 京A%1").arg(any(10000, 99999))},
                {"ccdw",   tons < 20 ? "20吨" : "35吨"},
            },
            .fees = {{"运费", tons * any(180, 420)}},
        };
        // clang-format on
        if (any(0, 1)) carried.fees.emplace_back("装卸费", tons * 15);
        if (any(0, 4) == 0) carried.fees.emplace_back("仓储费", any(1, 6) * 100);
        return carried;
    }

    story_clock clock;
    const QDate first_day, today;
    tax_office office;
    tax_office::disk_pair disks;
    int next_section = 520001;
    std::optional<invoice_number> latest, returned; ///< the returned one is reversed in the next month
    bool has_mistake = false;                       ///< one invoice a month is voided
    std::mt19937 chance {20};
};

/// The settings lead to the exchange server that ./run starts.
void use_exchange_server()
{
    const exchange_settings local {.host = "127.0.0.1",
                                   .http_port = QString::number(exchange_server::usual_http_port),
                                   .ssl_port = QString::number(exchange_server::usual_https_port),
                                   .proxy_type = "直连"};
    expect(local.write(nvo_profile()), "the exchange server can't be set up");
}

} // namespace

/// Tests name fewer months, and the day before which the story ends: `sample_year 4 2014-01-01`.
int main(int argc, char **argv)
{
    constexpr int all_months = 12;
    const int months = argc > 1 ? std::atoi(argv[1]) : all_months;
    const QDate today = argc > 2 ? QDate::fromString(argv[2], Qt::ISODate) : rt::today();
    return run_sample_program(argc, argv, [=] {
        expect(today.isValid(), "a day is written as YYYY-MM-DD");
        sample_year(months, today).play();
        use_exchange_server();
    });
}
