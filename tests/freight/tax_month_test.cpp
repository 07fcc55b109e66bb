/*
 * Drives the disk commands directly, without the reporting windows, through whole months of a
 * taxpayer's work. Invoices are issued and voided on the tax-control disk, report() copies the
 * finished period to the transfer disk, the office answers there, and write_back() carries the
 * answers home, which opens the next period. The helpers share reply and info as output buffers,
 * so a value needed later must be copied before the next helper runs. The block and record layouts
 * are checked by position in the text.
 */
#include "ftcommon/disk/invoice_sections.h"
#include "ftcommon/disk/nvo_skpcmd.h"
#include "globals.h"
#include "outside/office/tax_office.h"
#include "outside/switchboard/switchboard.h"
#include "runtime/testing/testing.h"

#include <gtest/gtest.h>

#include "tests/freight/plugged_disks.h"

/// A taxpayer with the disks that the tax office hands out, from one month into the next.
class tax_month : public testing::Test
{
protected:
    tax_month()
    {
        rt::testing::set_clock(QDateTime(QDate(2013, 5, 20), QTime(10, 0)));
        pair = office.demo();
        gs_skpbh = pair.tax_control;
        gs_skpkl = "88888888";
        gs_cspbh.clear();
        gl_fpsyzs = gl_bssyts = 0;
        disks.of_public_opendisk_lg(tax_control_disk, false);
        EXPECT_TRUE(gb_skcsp_link);
    }
    // Runs before the members are destroyed, so the switchboard is reset while the office still
    // exists.
    ~tax_month() override { switchboard::reset(); }

    QString block(const QString &number)
    {
        QString text;
        EXPECT_TRUE(disks.of_public_readmanagedata(tax_control_disk, true, number, text, true, info));
        return text;
    }
    invoice_sections sections()
    {
        EXPECT_TRUE(disks.of_skp_queryinvosection(true, reply, false, true, info));
        return read_invoice_sections(reply);
    }
    QString status(const QString &number)
    {
        EXPECT_TRUE(disks.of_skp_getinvostatus(true, sections().code, number, reply, true, info));
        return reply;
    }
    QString today() { return rt::today().toString("yyyyMMdd"); }

    /// Issues the next blank invoice and reads it back; gives its number.
    QString issue()
    {
        // Read before issuing, because afterwards the disk names the next blank invoice. The
        // number goes into the detail and is used again to read the invoice back.
        const invoice_sections held = sections();
        const QString detail = with_fields(invoice_detail(1, today()), {{105, "0" + gs_zgswjg_dm},
                                                                        {157, gs_dkdw_dm.leftJustified(20)},
                                                                        {177, rt::now().toString("hhmmss")},
                                                                        {237, held.code + held.number}});
        QString tax_code;
        EXPECT_TRUE(disks.of_skp_makeoutinvo(gs_dkdw_dm, 0, "1", detail, tax_code, true, info));
        EXPECT_TRUE(disks.of_skp_readinvodetail(true, 0, {}, {}, held.code, held.number, held.number, reply, true, info));
        // The first 14 characters precede the invoice itself; what follows must be the detail
        // exactly as sent, with the tax code the disk returned.
        EXPECT_EQ(reply.mid(14), detail + tax_code);
        EXPECT_EQ(status(held.number), "00");
        return held.number;
    }
    // Returns the result instead of expecting success, so that a test can also ask for a refusal
    // and then look at info.
    bool void_invoice(const QString &number, bool tip)
    {
        return disks.of_skp_blankoutinvo(gs_dkdw_dm, with_fields(void_record(1, today()), {{133, sections().code + number}}), tip, info);
    }

    /// What heads each record that goes onto the transfer disk.
    QString record(int serial) { return gs_skpbh + disks.of_switch_dec2hex(gi_fplx, 0, 2) + disks.of_switch_dec2hex(serial, 0, 8); }

    // The period comes from block 01, as two yyyyMMdd dates at positions 52 and 60. Record 0 with
    // signature and state is written first, then one record for each day that has invoices, and
    // last the invoice sections as check details.
    void report()
    {
        const QString monitoring = block("01");
        const QDate from = QDate::fromString(monitoring.mid(52, 8), "yyyyMMdd"), to = QDate::fromString(monitoring.mid(60, 8), "yyyyMMdd");
        QString signature, state;
        EXPECT_TRUE(disks.of_skp_getsignature(true, from, to, signature, true, info));
        EXPECT_TRUE(disks.of_skp_readrtcinvoice(true, gi_taxapp, gi_fplx, state, true, info));
        EXPECT_TRUE(disks.of_csp_writedeclaredata(gs_dkdw_dm, false, 0, record(0) + signature + state, true, info));
        int serial = 0;
        for (QDate day = from; day <= to; day = day.addDays(1)) {
            EXPECT_TRUE(disks.of_skp_readinvodetail(true, 1, day, day, "", "", "", reply, true, info));
            // Skipped before the serial is raised, so days without invoices leave no gap in the
            // numbering.
            if (reply.isEmpty()) continue;
            EXPECT_TRUE(disks.of_csp_writedeclaredata(gs_dkdw_dm, true, 0, record(++serial) + reply, true, info));
        }
        EXPECT_TRUE(disks.of_skp_queryinvosection(true, reply, false, true, info));
        EXPECT_TRUE(disks.of_csp_writecheckinvodetail(gs_dkdw_dm, true, record(1) + reply, true, info));
    }

    /// Carries the office's answers from the transfer disk to the tax-control disk.
    void write_back()
    {
        EXPECT_TRUE(disks.of_csp_getrtctime(reply, true, info));
        EXPECT_TRUE(disks.of_skp_setrtctime(true, reply, true, info));
        EXPECT_TRUE(disks.of_csp_readrtcdeclaredata(gs_skpbh, gi_fplx, reply, true, info));
        EXPECT_TRUE(disks.of_skp_writertcinvoice(reply, true, info));
        EXPECT_TRUE(disks.of_csp_readctldata(gs_dkdw_dm, gs_skpbh, gi_fplx, reply, true, info));
        EXPECT_TRUE(disks.of_skp_sendctldata(gs_dkdw_dm, true, reply, true, info));
    }

    rt::testing::session session;
    tax_office office;
    tax_office::disk_pair pair;
    nvo_skpcmd disks;
    QString reply, info;
};

TEST_F(tax_month, every_block_is_there)
{
    EXPECT_EQ(block("01").size(), 92);
    EXPECT_EQ(block("02").size(), 52);
    EXPECT_EQ(block("03").size(), 514);
    EXPECT_EQ(block("04").size(), 6 + 3 * 174);
    EXPECT_EQ(sections().left, 100);
    qint64 space = 0;
    EXPECT_TRUE(disks.of_public_queryspace(tax_control_disk, true, space, true, info));
    EXPECT_GT(space, 1 << 20);
    int number = 0;
    EXPECT_TRUE(disks.of_public_querycurtaxapp(tax_control_disk, true, number, true, info));
    EXPECT_EQ(number, gi_taxapp);
    EXPECT_TRUE(disks.of_skp_querycurinvotype(true, number, true, info));
    EXPECT_EQ(number, gi_fplx);
}

TEST_F(tax_month, a_month_is_reported_and_the_next_one_begins)
{
    const QString kept = issue(), voided = issue();
    EXPECT_TRUE(void_invoice(voided, true));
    // Voids the next blank invoice, which uses up its number as well.
    EXPECT_TRUE(void_invoice(sections().number, true));
    EXPECT_EQ(status(voided), "03");
    EXPECT_TRUE(disks.of_skp_querycursum(gs_dkdw_dm, true, reply, true, info));
    EXPECT_EQ(disks.of_switch_hex2dec(reply.left(12), 2), rt::decimal::parse("12.34"));
    // Three counts of eight digits: 1 for the invoice that was kept, 0, and 2 for the voided ones,
    // the issued and the blank.
    EXPECT_EQ(reply.mid(144), "000000010000000000000002");

    rt::testing::set_clock(QDateTime(QDate(2013, 6, 3), QTime(9, 0)));
    // The password is asked for again during the report, so the answer has to be ready before it
    // starts.
    rt::testing::expect_window("w_skp_welcome", [](rt::window &) {
        rt::testing::type("88888888");
        rt::testing::click(rt::testing::find("cb_ok"));
    });
    report();
    office.sell({.disk = pair.tax_control, .code = "1100999999", .first = "00000001", .count = 50});
    office.fetch(pair.transfer);
    write_back();
    // Writing the same answers back a second time must succeed too.
    write_back();
    EXPECT_TRUE(disks.of_csp_readbuyinvoinfo(gs_skpbh, gi_fplx, reply, true, info));
    EXPECT_TRUE(disks.of_skp_recordinvo(true, reply, true, info));

    EXPECT_EQ(block("01").mid(6, 8), "20130715");
    EXPECT_EQ(block("01").mid(52, 16), "2013060120130630");
    // Two invoices issued and one voided blank leave 97 of the first 100; the 50 bought ones come
    // on top as a second section.
    EXPECT_EQ(sections().left, 97 + 50);
    EXPECT_EQ(sections().sections.at(1).code, "1100999999");
    // Without the tip the reason for the refusal is still found in info.
    EXPECT_FALSE(void_invoice(kept, false));
    EXPECT_EQ(info, "操作税控盘错误：作废发票时，此发票已报税不能作废！");
    issue();

    rt::testing::set_clock(QDateTime(QDate(2013, 7, 2), QTime(9, 0)));
    report();
    office.fetch(pair.transfer);
    // Here the office loads its answers onto the tax-control disk directly, and the next period
    // must open just as it does after write_back().
    office.load(pair.tax_control);
    EXPECT_EQ(block("01").mid(52, 16), "2013070120130731");
    issue();
}

TEST_F(tax_month, disks_that_want_their_clock_work_alike)
{
    office.set(pair.tax_control, {{"clock_state", "C447"}});
    EXPECT_TRUE(void_invoice(issue(), true));
}
