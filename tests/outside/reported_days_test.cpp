#include "tests/outside/signed_report.h"

#include "outside/device/errors.h"
#include "outside/device/transfer_records.h"
#include "runtime/testing/testing.h"

#include <gtest/gtest.h>

#include "tests/freight/plugged_disks.h"

#include <random>

using namespace device;

namespace {

/// A taxpayer's business as chance has it: clocks go back, reports travel by both roads, and they and the office's answers
/// come late or never.
class business
{
public:
    explicit business(unsigned seed) : random_(seed)
    {
        show_date(today_);
        const auto pair = office_.create({.taxpayer = "110108123456789", .name = "示范货运有限公司"});
        disk_ = pair.tax_control, transfer_disk_ = pair.transfer;
        office_.sell({.disk = disk_, .code = first_code, .first = "00000001", .count = 1000});
        office_.load(disk_);
        EXPECT_TRUE(register_.open({.file = "office/office.db"}));
    }

    void go_on()
    {
        // clang-format off
        switch (up_to(13)) {
        case 0:  show_date(today_ = today_.addDays(up_to(12))); break;
        case 1:  show_date(today_.addDays(-up_to(12))); break;
        case 2:  show_date(today_); break;
        case 3:  take_clock_shifted_by(-up_to(12)); break;
        case 4:  take_clock_shifted_by(0); break;
        case 5:  carried_ = report(); break;
        case 6:  hand_in(carried_); break;
        case 7:  hand_in(report()); break;
        case 8:  report_online(); break;
        case 9:  write_back(); break;
        case 10: void_any(); break;
        default: issue();
        }
        // clang-format on
    }

    void report_all_that_is_left()
    {
        const QString last_day = day_text(today_);
        show_date(today_ = QDate(today_.year(), today_.month(), 3).addMonths(1));
        EXPECT_TRUE(take_clock_shifted_by(0));
        for (int months = 0; months < 50 && disk_file(disk_).values().text("period_from") <= last_day; ++months) report_online();
    }

    void expect_all_at_the_office()
    {
        disk_file disk(disk_);
        QString on_disk, reported;
        disk.tables()
            .select("SELECT printf('%d %d', sum(amount) FILTER (WHERE state = '00'), sum(amount) FILTER (WHERE state = '01')) FROM invoice")
            .fetch(on_disk);
        register_.select("SELECT printf('%d %d', sum(positive), sum(negative)) FROM report").fetch(reported);
        EXPECT_EQ(reported, on_disk);

        QByteArray details, one;
        ledger::rows reports = register_.select("SELECT details FROM report ORDER BY from_day");
        while (reports.fetch(one)) details += one;
        EXPECT_TRUE(details == read_invoices(disk, {.mode = 1, .code = {}, .from = "20130101", .to = "20991231"}).text);
    }

private:
    int up_to(int most) { return int(random_() % unsigned(most + 1)); }

    /// The computer's date.
    static void show_date(const QDate &date) { rt::testing::set_clock(QDateTime(date, QTime(9, 0))); }
    static QDate date_of(disk_file &disk) { return disk_time(disk.values()).date(); }

    /// The disk's clock goes behind, never ahead.
    bool take_clock_shifted_by(int days)
    {
        show_date(today_);
        office_.set(transfer_disk_, {{"clock", running_clock(QDateTime(today_.addDays(days), QTime(9, 0), Qt::UTC))}});
        disk_file disk(disk_), transfer(transfer_disk_);
        return take_clock(disk, sealed_clock(transfer).text).is_done();
    }

    void issue()
    {
        disk_file disk(disk_);
        const QDate day = date_of(disk).addDays(up_to(8) == 0 ? -1 : 0); // begun before midnight
        const QString detail = with_fields(invoice_detail(next_, day_text(day)), {{105, "011101080000"}});
        const outcome issued = device::issue(disk, up_to(3) == 0, 1, detail.toLatin1());
        if (issued.is_done()) ++next_;
        const bool is_refused_today = !issued.is_done() && day == today_;
        EXPECT_TRUE(!is_refused_today || issued.text == error::deadline_reached) << issued.text.constData();
    }

    /// An issued invoice or the next blank one.
    void void_any()
    {
        disk_file disk(disk_);
        const int number = 1 + up_to(next_ - 1);
        const bool voided = void_invoice(disk, void_record(number, day_text(date_of(disk))).toLatin1()).is_done();
        if (voided && number == next_) ++next_;
    }

    /// Of the period's days that are over by the disk's clock.
    std::optional<tax_office::report> report()
    {
        disk_file disk(disk_);
        const row own = disk.values();
        const QString from = own.text("period_from"), to = std::min(own.text("period_to"), day_text(date_of(disk).addDays(-1)));
        if (to < from) return {};
        return signed_report(disk_, from, to);
    }

    void hand_in(const std::optional<tax_office::report> &sent)
    {
        const QString held = last_day_at_the_office();
        try {
            if (sent) office_.receive(*sent);
        } catch (const tax_office::refusal &) {
        }
        EXPECT_GE(last_day_at_the_office(), held) << "a late report takes nothing back";
        answers_ << office_.texts_for(disk_);
    }

    /// The disk takes the answer at once, whatever is still on its way.
    void report_online()
    {
        hand_in(report());
        office_.load(disk_);
    }

    QString last_day_at_the_office()
    {
        QString day;
        register_.select("SELECT max(to_day) FROM report").fetch(day);
        return day;
    }

    void write_back()
    {
        if (answers_.isEmpty()) return;
        const tax_office::texts answer = answers_[up_to(int(answers_.size()) - 1)];
        disk_file disk(disk_);
        take_receipt(disk, answer[text_kind::report_receipt]);
        take_monitoring_data(disk, answer[text_kind::monitoring_data]);
    }

    std::mt19937 random_;
    QDate today_ {2013, 6, 10};
    tax_office office_;
    ledger register_;
    QString disk_, transfer_disk_;
    int next_ = 1;                              ///< blank invoice
    std::optional<tax_office::report> carried_; ///< on the transfer disk
    QList<tax_office::texts> answers_;
};

} // namespace

TEST(reported_days, are_at_the_office_as_on_the_disk_whatever_went_wrong)
{
    for (unsigned seed = 1; seed <= 24 && !testing::Test::HasFailure(); ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        const rt::testing::session session;
        business taxpayer(seed);
        for (int i = 0; i < 60; ++i) taxpayer.go_on();
        taxpayer.report_all_that_is_left();
        taxpayer.expect_all_at_the_office();
    }
}
