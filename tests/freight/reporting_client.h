#pragma once

#include "ftcommon/disk/invoice_sections.h"
#include "outside/device/tax_control.h"
#include "tests/freight/issuing_client.h"
#include "tests/killed_process.h"

#include <QRegularExpression>

/// A client with both disks logged in to, in the period of May 2013.
class reporting_client : public issuing_client
{
protected:
    reporting_client()
    {
        disks.of_public_opendisk_lg(transfer_disk, true);
        EXPECT_TRUE(gb_skcsp_link);
    }

    static void go_to(int month, int day) { rt::testing::set_clock(QDateTime(QDate(2013, month, day), QTime(11, 0))); }

    void issue(const QString &consignee = "收货人")
    {
        enter_next();
        main.set(1, "shrmc", consignee);
        EXPECT_EQ(told(rules.check(invoice)), "");
        EXPECT_EQ(invoice_issue().issue(invoice).result, issue_outcome::issued);
    }

    /// Invoices on three days of May; then June begins.
    void work_through_may()
    {
        for (const int day : {20, 25, 31}) {
            go_to(5, day);
            issue(odd_name);
        }
        go_to(6, 3);
    }

    /// The office holds one report, with the invoices and the sum of the database.
    void expect_may_at_the_office()
    {
        device::ledger file;
        ASSERT_TRUE(file.open({.file = "office/office.db"}));
        QByteArray details;
        qint64 reports = 0, hundredths = 0;
        file.select("SELECT count(*), details, positive FROM report").fetch(reports, details, hundredths);
        rt::decimal sum;
        EXPECT_TRUE(rt::sqlca.select("SELECT sum(hjje) FROM t09fpmx").into(rt::money(sum)));
        EXPECT_EQ(reports, 1);
        EXPECT_EQ(rt::decimal(hundredths), sum * 100);

        entered_invoice reported;
        EXPECT_TRUE(append_invoices(QString(details), reported.invoice));
        EXPECT_EQ(reported.main.row_count(), 3);
        EXPECT_EQ(reported.main.text(3, "shrmc"), odd_name);
    }

    /// All that the disk holds.
    QString disk_state() { return office.show(disk).filter(QRegularExpression("^(?!report)")).join('\n'); }

    void expect_june_on_the_disk()
    {
        for (const char *value : {"period_from=20130601", "period_to=20130630", "deadline=20130715", "declared_to=20130531"})
            EXPECT_TRUE(disk_state().contains(value)) << value;
    }

    int blank_invoices()
    {
        QString reply;
        EXPECT_TRUE(disks.of_skp_queryinvosection(true, reply, true, true, info));
        return read_invoice_sections(reply).left;
    }

    /// Another process does the work at the disks and is killed when it has written that often; whether it was still at it.
    static bool is_killed(int writes, const std::function<bool()> &work)
    {
        const auto log_in_to_both = [] {
            QByteArray number;
            for (const qint16 type : {0, 1}) tax_control::OpenDisk(type, number), tax_control::CheckPIN(type, "88888888");
            tax_control::SelectInvoType(9);
        };
        switchboard::reset(); // an open database must not cross a fork
        const bool was_killed = is_killed_after_writes(writes, [&] {
            log_in_to_both();
            return work();
        });
        log_in_to_both();
        return was_killed;
    }

    template <class Window>
    static Window &open(const QString &class_name)
    {
        rt::open_window(class_name);
        rt::testing::settle();
        return dynamic_cast<Window &>(rt::testing::top_window());
    }

    /// Presses the button, says Yes, and hears the message.
    static void confirm(rt::control &button, const QString &message)
    {
        rt::testing::expect_question("是否", rt::answer::yes);
        rt::testing::expect_message(message);
        rt::testing::click(button);
        rt::testing::messages();
    }

    const QString odd_name = "A&B <镕> \"甲\" '乙' &amp;";
    nvo_skpcmd disks;
};
