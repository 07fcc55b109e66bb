/*
 * Checks the issuing, reading, voiding and exporting of invoices held in three stores, with a
 * simulated tax disk at the other end. The fixture fixes the clock, opens a demo disk and offers
 * helpers for the round trip: fill takes a number from the disk, issue sends the invoice and keeps
 * its tax code, read_back fetches it for a column by column comparison. Damaged or failing replies
 * are queued on the switchboard before the call that consumes them. The plain tests at the end
 * need no disk and check device texts, XML and list preparation directly. Globals such as gs_skpbh
 * are shared between fixture and service.
 */
#include "ftcommon/invoice/nvo_fpmx2skpxx.h"

#include "globals.h"
#include "outside/office/tax_office.h"
#include "outside/switchboard/switchboard.h"
#include "runtime/core/files.h"
#include "runtime/core/text.h"
#include "runtime/testing/testing.h"

#include <gtest/gtest.h>

#include <QProcess>

/// The three stores of some invoices.
struct held_invoices
{
    rt::store main {"d_fpzf_zfzz"}, fee_items {"d_fpzf_zfzz_qtxm1"}, second_items {"d_fpzf_zfzz_qtxm2"};
    // Declared after the three stores because members are initialised in declaration order.
    // Results read through it are checked in main and fee_items, so it has to stand for those same
    // stores and not for copies.
    const invoice_stores stores {main, fee_items, second_items};
};

// Amounts are parsed from text so that a value such as 999999999.99 does not pass through a binary
// double.
static rt::decimal amount(const char *text) { return rt::decimal::parse(text); }

/// The columns in which two rows differ, with both values.
static std::string differences(const rt::store &a, long row_a, const rt::store &b, long row_b)
{
    QString found;
    // The columns come from a and are looked up by name in b, so a column that exists just in b
    // goes unnoticed. An empty result means the rows agree.
    for (const rt::column_info &column : a.columns())
        if (const rt::value x = a.cell(row_a, column.name), y = b.cell(row_b, column.name); x != y)
            found += column.name + ": " + QString(x.text()) + " / " + QString(y.text()) + "\n";
    return found.toStdString();
}

// Compares store by store and row by row, with rows counted from 1. The fatal check of the row
// counts keeps the loop from reading rows that b lacks; it leaves this helper, while the calling
// test carries on.
static void expect_same(const held_invoices &sent, const held_invoices &read)
{
    for (const auto &[a, b] : {std::pair(&sent.main, &read.main), std::pair(&sent.fee_items, &read.fee_items),
                               std::pair(&sent.second_items, &read.second_items)}) {
        ASSERT_EQ(a->row_count(), b->row_count()) << qPrintable(a->definition_name());
        for (long row = 1; row <= a->row_count(); ++row) EXPECT_EQ(differences(*a, row, *b, row), "") << "row " << row;
    }
}

/// A taxpayer with a disk that allows the largest amounts.
class invoice_service : public testing::Test
{
protected:
    invoice_service()
    {
        // Tests rely on this moment: two days before today must be 2013-05-18, and the issue and
        // void times compared later come from the same clock.
        rt::testing::set_clock(QDateTime(QDate(2013, 5, 20), QTime(10, 30)));
        const tax_office::disk_pair pair = office.demo();
        // The limits are in hundredths: 99999999999 is read back as 999999999.99 in
        // the_disk_tells_its_state, which is exactly the total that fill writes to jshj. A lower
        // limit would get in the way of the largest invoice.
        office.set(pair.tax_control,
                   {{"single_limit", "99999999999"}, {"positive_limit", "9999999999999"}, {"negative_limit", "9999999999999"}});
        // Globals outlive a single test, so each fixture sets them again. fill copies gs_skpbh
        // into the invoice, and the transfer disk test builds its expected calls from it.
        gs_skpbh = pair.tax_control;
        gs_skpkl = "88888888";
        gl_fpsyzs = gl_bssyts = 0;
        nvo_skpcmd().of_public_opendisk_lg(tax_control_disk, false);
        // A constructor cannot use the fatal ASSERT macros, so a disk that fails to open is
        // reported here and the test body still runs.
        EXPECT_TRUE(gb_skcsp_link);
    }
    ~invoice_service() override
    {
        // Some tests switch recording on and leave it on. The switchboard is not a member of the
        // fixture, so it has to be put back here before the next test.
        switchboard::record(false);
        switchboard::reset();
    }

    /// The next blank invoice with every field filled up to its limit.
    void fill(held_invoices &invoice, int fee_items = 18)
    {
        QString code, number;
        QDateTime day, time;
        // The disk hands out code and number, so an invoice has to be issued before the next one
        // is filled if the two are to differ. A failed assertion leaves only this helper, and the
        // test goes on with an empty store.
        ASSERT_TRUE(service.of_read_skp_fphm(true, code, number, true, info));
        ASSERT_TRUE(service.of_read_skp_time(true, day, time, true, info));

        // The gi_len limits count bytes and a Chinese character takes two in GBK, hence the halves
        // below. The amounts agree with each other: 11 percent of 900900900.89 is 99099099.0979,
        // rounded 99099099.10, and the two add up to 999999999.99. Change one of them and the
        // others must follow.
        invoice.main.insert_row();
        // clang-format off
        const std::pair<const char *, rt::value> values[] = {
            {"jddm", code}, {"jdhm", number}, {"jqbh", gs_skpbh}, {"kprq", day}, {"kpsj", time},
            {"shrmc", QString("货").repeated(gi_len_shrmc / 2)}, {"shrsbh", "110108ABCDEFGHIJKLMN"},
            {"fhrmc", QString("发").repeated(gi_len_fhrmc / 2)}, {"fhrsbh", "110108123456789"},
            {"spfmc", "R&D <实际受票方>"}, {"spfsbh", "110108ABCDEFGHIJKLMN"},
            {"cyrmc", gs_dkdw_mc}, {"cyrsbh", gs_dkdw_dm}, {"dkdw_mc", gs_dkdw_mc}, {"dkdw_dm", gs_dkdw_dm},
            {"zgswjg_mc", gs_zgswjg_mc}, {"zgswjg_dm", gs_zgswjg_dm},
            {"qyd", "北京"}, {"jyd", ""}, {"ddd", "上海"}, {"dz", QString("路").repeated(gi_len_dzmc / 2)},
            {"qtxm1", QString("物").repeated(gi_len_qtxm2 / 2)}, {"qtxm2", ""},
            {"xmje1", 0}, {"xmje2", 0}, {"hjje", amount("900900900.89")}, {"slv", 11}, {"se", amount("99099099.10")}, {"jshj", amount("999999999.99")},
            {"czch", QString("车").repeated(gi_len_czch / 2)}, {"ccdw", "10.5吨"}, {"bz", QString("注").repeated(gi_len_bz / 2)},
            {"skr", "收款人"}, {"fhr", "复核人"}, {"kpr", "开票人"}, {"wspzhm", ""}, {"tzdh", ""}, {"dkbz", "1"}, {"fpbz", "0"}, {"fplx", "1"},
            {"kplx", gs_kplx}, {"zfr", ""}, {"tpdm", ""}, {"tphm", ""}, {"xzbz", "0"},
        };
        // clang-format on
        for (const auto &[column, value] : values) ASSERT_TRUE(invoice.main.set(1, column, value)) << column;
        // xh counts from 1 in row order, which lets expect_same compare items by row. Each item
        // carries the full 999999999.99, so the items do not add up to the invoice total, and such
        // an invoice is still expected to be issued.
        for (int i = 1; i <= fee_items; ++i) {
            const long row = invoice.fee_items.insert_row();
            const std::pair<const char *, rt::value> item[] = {{"jddm", code},
                                                               {"jdhm", number},
                                                               {"xh", i},
                                                               {"xmmc", QString("费").repeated(gi_len_qtxm12 / 2)},
                                                               {"sjje", amount("999999999.99")},
                                                               {"sfhs", "1"},
                                                               {"bhsje", amount("900900900.89")}};
            for (const auto &[column, value] : item) invoice.fee_items.set(row, column, value);
        }
    }

    /// Turns it into the negative one of another.
    static void reverse(held_invoices &invoice, const held_invoices &original)
    {
        // Negates in place, so a second call would make the totals positive again; a missing
        // amount counts as zero. The item rows keep their positive amounts.
        for (const char *column : {"hjje", "se", "jshj"}) invoice.main.set(1, column, -invoice.main.decimal(1, column).value_or({}));
        // In these tests fpbz is 0 as filled, 2 for a reversal and 1 once the invoice is voided.
        invoice.main.set(1, "fpbz", "2");
        // The original must already have its code and number, because they are copied here to tie
        // the reversal to it.
        invoice.main.set(1, "tpdm", original.main.text(1, "jddm"));
        invoice.main.set(1, "tphm", original.main.text(1, "jdhm"));
    }

    // Tests pass type 0 for a positive invoice and 1 for a reversal; other types are refused, see
    // refused_invoices_reach_no_disk.
    void issue(held_invoices &invoice, int type = 0)
    {
        QString tax_code;
        ASSERT_EQ(service.of_fpkj_makeoutinvo(gs_dkdw_dm, true, type, invoice.stores, tax_code, info), 1);
        EXPECT_EQ(tax_code.size(), 144);
        EXPECT_EQ(info, "");
        // The tax code comes back with the invoice, so it is stored here or expect_same would
        // report a difference in skm. A failed issue leaves before this line.
        invoice.main.set(1, "skm", tax_code);
    }

    // Asks for a single invoice by giving its number in both number arguments. Tests reuse the
    // same read stores and expect one row again, so the service has to replace earlier rows
    // instead of adding to them.
    void read_back(const held_invoices &sent, held_invoices &read)
    {
        const QString code = sent.main.text(1, "jddm"), number = sent.main.text(1, "jdhm");
        EXPECT_TRUE(service.of_read_fpmx_code(true, code, number, number, read.stores, true, info));
        EXPECT_EQ(info, "");
    }

    // Passes the amount held in hjje, which is negative for a reversal and must be set to 0 for an
    // unused number. The result is returned unchecked because one test expects a refusal.
    bool void_on_disk(const held_invoices &invoice, const QDateTime &moment)
    {
        return service.of_fpkj_blankoutinvo(gs_dkdw_dm, true, invoice.main.text(1, "jddm"), invoice.main.text(1, "jdhm"),
                                            invoice.main.decimal(1, "hjje"), moment, QString("作废人"), info);
    }

    // Members are built in this order and destroyed in reverse, so the session exists before the
    // office and the service and outlives both.
    rt::testing::session session;
    tax_office office;
    nvo_fpmx2skpxx service;
    // Shared by the helpers and the tests: it holds the message of the latest call that was given
    // it, so it has to be checked before the next one.
    QString info;
};

TEST_F(invoice_service, what_was_issued_comes_back)
{
    held_invoices positive, negative, read;
    fill(positive);
    issue(positive);
    read_back(positive, read);
    expect_same(positive, read);

    // Filled after positive was issued, so that the disk offers the following number. One fee item
    // here and 18 before give the 19 counted below.
    fill(negative, 1);
    reverse(negative, positive);
    // The one test invoice with a row in the second list, so both lists make the round trip. Its
    // figures fit together: 12.50 times 0.07 times 1200 is 1050.
    const long second = negative.second_items.insert_row();
    const std::pair<const char *, rt::value> item[] = {{"jddm", negative.main.text(1, "jddm")},
                                                       {"jdhm", negative.main.text(1, "jdhm")},
                                                       {"xh", 1},
                                                       {"xmmc", "煤"},
                                                       {"sl_zl", amount("12.50")},
                                                       {"dwyj", amount("0.07")},
                                                       {"jflc", 1200},
                                                       {"sjje", amount("1050")},
                                                       {"sfhs", "0"},
                                                       {"bhsje", amount("1050")}};
    for (const auto &[column, value] : item) negative.second_items.set(second, column, value);
    issue(negative, 1);
    read_back(negative, read);
    expect_same(negative, read);

    QStringList unread;
    const QDate today = rt::today();
    // The range runs from two days ago to tomorrow, so days without invoices and a day still to
    // come must not be listed as unread. The rows are expected in order of issue, positive first.
    EXPECT_TRUE(service.of_read_fpmx_date(true, today.addDays(-2), today.addDays(1), read.stores, unread));
    EXPECT_EQ(unread, QStringList());
    ASSERT_EQ(read.main.row_count(), 2);
    EXPECT_EQ(read.fee_items.row_count(), 19);
    positive.main.set(1, "tpdm", negative.main.text(1, "jddm")); // the disk names what reversed it
    positive.main.set(1, "tphm", negative.main.text(1, "jdhm"));
    EXPECT_EQ(differences(positive.main, 1, read.main, 1), "");
    EXPECT_EQ(differences(negative.main, 1, read.main, 2), "");
}

TEST_F(invoice_service, each_kind_of_void_comes_back)
{
    // One moment serves both the void calls and the expected zfrq and zfsj.
    const QDateTime moment = rt::now();
    held_invoices positive, negative, blank, read;
    fill(positive, 2);
    issue(positive);
    fill(negative, 2);
    reverse(negative, positive);
    issue(negative, 1);
    // Takes a number but is not issued, so an unused invoice is voided. Its amount must then be
    // zero.
    fill(blank, 0);
    blank.main.set(1, "hjje", 0);

    for (held_invoices *one : {&negative, &positive, &blank}) {
        ASSERT_TRUE(void_on_disk(*one, moment));
        // Brings the local copy up to date with what the void should have changed on the disk, so
        // that expect_same can still compare all columns.
        for (const auto &[column, value] :
             {std::pair<const char *, rt::value>("fpbz", "1"), {"zfrq", moment.date()}, {"zfsj", moment}, {"zfr", "作废人"}})
            one->main.set(1, column, value);
    }
    // Unlike in what_was_issued_comes_back, positive is compared without entering the numbers of
    // its reversal: with that reversal voided, the disk is expected not to name it any more.
    for (held_invoices *one : {&negative, &positive}) {
        read_back(*one, read);
        expect_same(*one, read);
    }

    read_back(blank, read);
    ASSERT_EQ(read.main.row_count(), 1);
    EXPECT_EQ(read.fee_items.row_count(), 0);
    // expect_same cannot serve here, because the names and texts from fill never reached the disk.
    // What remains is the number, the void data and the office's own details; the void date also
    // stands as issue date, and the person voiding also as kpr.
    const std::pair<const char *, rt::value> expected[] = {{"jdhm", blank.main.text(1, "jdhm")},
                                                           {"fpbz", "1"},
                                                           {"hjje", 0},
                                                           {"jshj", 0},
                                                           {"kprq", moment.date()},
                                                           {"zfsj", moment},
                                                           {"zfr", "作废人"},
                                                           {"kpr", "作废人"},
                                                           {"cyrmc", gs_dkdw_mc},
                                                           {"zgswjg_dm", gs_zgswjg_dm},
                                                           {"jqbh", gs_skpbh},
                                                           {"shrmc", ""},
                                                           {"skm", ""},
                                                           {"fplx", {}},
                                                           {"tpdm", ""}};
    // Compared as text, so a null value and an empty one count as equal.
    for (const auto &[column, value] : expected) EXPECT_EQ(QString(read.main.text(1, column)), QString(value.text())) << column;

    // positive was voided in the loop above, so a second attempt must fail with this message.
    rt::testing::expect_message("此发票已作废票处理");
    EXPECT_FALSE(void_on_disk(positive, moment));
    rt::testing::messages();
}

TEST_F(invoice_service, refused_invoices_reach_no_disk)
{
    held_invoices invoice;
    fill(invoice);
    // A marker that shows whether a refused call touches the output argument.
    QString tax_code = "earlier";
    // Recording starts after fill, which itself asks the disk for number and time; otherwise the
    // empty call list checked below could not hold.
    switchboard::record(true);
    // The first two cases have a valid deduction flag, so the type alone is wrong; the other three
    // have a valid type and a flag that is missing or out of range.
    const struct
    {
        int type;
        rt::value deduction;
        const char *text;
    } cases[] = {{2, "1", "参数错误！！"},
                 {-1, "1", "参数错误！！"},
                 {0, {}, "抵扣标志错误！！"},
                 {0, "", "抵扣标志错误！！"},
                 {1, "2", "抵扣标志错误！！"}};
    for (const auto &[type, deduction, text] : cases) {
        invoice.main.set(1, "dkbz", deduction);
        rt::testing::expect_message(text, "提示信息");
        EXPECT_EQ(service.of_fpkj_makeoutinvo(gs_dkdw_dm, true, type, invoice.stores, tax_code, info), -1);
        EXPECT_EQ(info, text);
    }
    rt::testing::expect_message("参数错误！！", "提示信息");
    EXPECT_FALSE(service.of_fpkj_blankoutinvo(gs_dkdw_dm, true, QString("1"), QString("2"), rt::decimal(), rt::now(), {}, info));
    // Checked before the last case, so the absence of calls is claimed for rejected arguments and
    // not for a wrong number.
    EXPECT_EQ(switchboard::calls(), QStringList());

    // The loop left an invalid flag in the row. It is put right so that the number, which is not
    // the one the disk gave, is the sole reason for the refusal. That yields -3 instead of -1.
    invoice.main.set(1, "dkbz", "1");
    invoice.main.set(1, "jdhm", "00000099");
    EXPECT_EQ(service.of_fpkj_makeoutinvo(gs_dkdw_dm, false, 0, invoice.stores, tax_code, info), -3);
    EXPECT_NE(info, "");
    EXPECT_EQ(tax_code, "earlier");
}

TEST_F(invoice_service, a_disk_that_keeps_something_else_is_reported)
{
    // After issuing, the service reads the invoice back to compare. The first four replies hold
    // something else and give 0; the last case, nullptr, makes the length query itself fail and
    // gives 1.
    const struct
    {
        const char *held;
        int result;
    } cases[] = {{"", 0}, {"0000000000000", 0}, {"00000000000000", 0}, {"09100000000200ABCD", 0}, {nullptr, 1}};
    for (const auto &[held, result] : cases) {
        held_invoices invoice;
        fill(invoice);
        // Scripted after fill, so that the answers wait for the reading that follows the issue.
        // The detail reply is queued only if the length query succeeds, as it would otherwise be
        // left for the next case.
        switchboard::answer("ReadInvoDetailLength",
                            held ? switchboard::scripted {0, "000000000010"} : switchboard::scripted {-1, {}, "09D105"});
        if (held) switchboard::answer("ReadInvoDetail", {0, held});
        if (result == 0) rt::testing::expect_message("税控盘内部数据异常，请迅速与厂商联系！", "提示信息");
        QString tax_code;
        EXPECT_EQ(service.of_fpkj_makeoutinvo(gs_dkdw_dm, true, 0, invoice.stores, tax_code, info), result);
        EXPECT_EQ(tax_code.size(), 144) << "it was issued all the same";
        EXPECT_NE(info, "");
    }
    // One report for each of the four cases with result 0, and none for the reading that failed.
    EXPECT_EQ(rt::files_in("report", "*").size(), 4);
}

TEST_F(invoice_service, damaged_replies_are_told)
{
    held_invoices invoice, read;
    fill(invoice, 2);
    issue(invoice);
    const QString code = invoice.main.text(1, "jddm"), number = invoice.main.text(1, "jdhm");
    // The genuine reply of the disk, from which the damaged ones are made.
    QString whole;
    nvo_skpcmd().of_skp_readinvodetail(true, 0, {}, {}, code, number, number, whole, true, info);

    // Positions count from 1. As many characters are overwritten as the new text has, so the
    // length stays: position 15 with 20131301 replaces characters 15 to 22 with a date in month
    // 13.
    const auto changed = [&](int position, const QString &text) { return QString(whole).replace(position - 1, text.size(), text); };
    // rows is the number of invoices that can still be read. Two copies with the last character
    // missing give 1, because the first is complete; damage within the first gives 0. The + 1 in
    // the last case turns the index from indexOf into a position counted from 1.
    const struct
    {
        QString reply;
        long rows;
    } cases[] = {{"x", 0},
                 {whole.left(13), 0},
                 {whole.chopped(1), 0},
                 {whole + whole.chopped(1), 1},
                 {whole + "0", 1},
                 {changed(9, "0001"), 0},
                 {changed(9, "FFFF"), 0},
                 {changed(9, "GGGG"), 0},
                 {changed(15, "20131301"), 0},
                 {changed(23, "XYZ"), 0},
                 {changed(320, "ZZ"), 0},
                 {QString(5000, '0'), 0},
                 {changed(int(whole.indexOf("06000000000000")) + 1, "087FFFFFFFFFFFFFFF"), 0}};
    for (const auto &[reply, rows] : cases) {
        switchboard::answer("ReadInvoDetailLength", {0, "000000000010"});
        switchboard::answer("ReadInvoDetail", {0, reply.toLatin1()});
        rt::testing::expect_message("数据异常！！", "提示信息");
        // The call still returns true for a damaged reply; the damage shows in info, in the
        // message and in the rows that are missing.
        EXPECT_TRUE(service.of_read_fpmx_code(true, code, number, number, read.stores, true, info));
        EXPECT_EQ(info, "数据异常！") << reply.left(40).toStdString();
        EXPECT_EQ(read.main.row_count(), rows) << reply.left(40).toStdString();
        // The invoice has two fee items, so this proves that a damaged invoice leaves no stray
        // items behind.
        EXPECT_EQ(read.fee_items.row_count(), 2 * rows);
    }

    // Of three days the first has a damaged reply and the second none.
    switchboard::answer("ReadInvoDetailLength", {0, "000000000010"});
    switchboard::answer("ReadInvoDetail", {0, whole.chopped(2).toLatin1()});
    // Answers are used in order, so this failure falls on the second day, 2013-05-19, which
    // therefore needs no detail reply. Nothing is scripted for the third day: the simulated disk
    // answers and supplies the one row expected below.
    switchboard::answer("ReadInvoDetailLength", {-1, {}, "040001"});
    QStringList unread;
    EXPECT_TRUE(service.of_read_fpmx_date(true, rt::today().addDays(-2), rt::today(), read.stores, unread));
    EXPECT_EQ(unread, QStringList({"2013-05-18", "2013-05-19"}));
    EXPECT_EQ(read.main.row_count(), 1);
}

TEST_F(invoice_service, codes_and_numbers_need_their_length)
{
    held_invoices read;
    // This row must survive, which shows that a refused request does not clear the stores. The
    // code has 9 characters instead of 10 in the first call, the last number 9 instead of 8 in the
    // second.
    read.main.insert_row();
    EXPECT_FALSE(service.of_read_fpmx_code(true, "110012345", "00000001", "00000001", read.stores, true, info));
    EXPECT_FALSE(service.of_read_fpmx_code(true, "1100123456", "00000001", "000000001", read.stores, true, info));
    EXPECT_EQ(read.main.row_count(), 1);
}

TEST_F(invoice_service, a_thousand_invoices_are_read_in_one_go)
{
    held_invoices invoice, read;
    fill(invoice, 8);
    issue(invoice);
    QString one;
    const QString code = invoice.main.text(1, "jddm"), number = invoice.main.text(1, "jdhm");
    // Fetches the text of one invoice with eight items; repeated, it stands for a long reply of
    // invoices without separators, which append_invoices splits again.
    nvo_skpcmd().of_skp_readinvodetail(true, 0, {}, {}, code, number, number, one, true, info);

    EXPECT_TRUE(append_invoices(one.repeated(1000), read.stores));
    EXPECT_EQ(read.main.row_count(), 1000);
}

TEST_F(invoice_service, the_disk_tells_its_state)
{
    // A store with just the column slv is enough to receive the rates.
    rt::store rates(rt::definition {.columns = {rt::decimal_column("slv", 2)}});
    EXPECT_TRUE(service.of_read_skp_szsm(true, rates, true, info));
    ASSERT_EQ(rates.row_count(), 3);
    EXPECT_EQ(rates.decimal(1, "slv"), rt::decimal(11));

    monitoring_data allowed;
    EXPECT_TRUE(service.of_read_skp_jksj(true, allowed, true, info));
    EXPECT_EQ(allowed.dzfpkpjexe, amount("999999999.99"));
    EXPECT_EQ(allowed.tpljjexe, amount("99999999999.99"));
    EXPECT_EQ(allowed.sbsjqsrq, QDate(2013, 5, 1).startOfDay());
    EXPECT_EQ(allowed.tpxdts, 180);
    EXPECT_EQ(allowed.jcypbz, 0);

    // The result follows the second lowest bit of the hex pair: 03 is binary 11 and gives 1, FD is
    // 11111101 and gives 0. GG is not hex and counts as 0.
    const struct
    {
        const char *flags;
        int refuses_unknown;
    } cases[] = {{"02", 1}, {"03", 1}, {"FF", 1}, {"00", 0}, {"01", 0}, {"FD", 0}, {"GG", 0}};
    for (const auto &[flags, refuses_unknown] : cases) {
        // The pair goes to index 70 of a 92 character reply whose rest is unreadable. The call
        // still succeeds, and the checks after the loop show the fallbacks: 1900-01-01 for a date
        // and 0 for an amount.
        switchboard::answer("ReadManageData", {0, QByteArray(92, 'X').replace(70, 2, flags)});
        EXPECT_TRUE(service.of_read_skp_jksj(true, allowed, true, info));
        EXPECT_EQ(allowed.jcypbz, refuses_unknown) << flags;
    }
    EXPECT_EQ(allowed.kpzzrq, QDate(1900, 1, 1).startOfDay());
    EXPECT_EQ(allowed.dzfpkpjexe, rt::decimal(0));

    QDateTime day, time;
    // Month 13 makes the clock unreadable, so the call fails and day stays invalid. The valid time
    // after it is split into midnight of the day and the full moment.
    switchboard::answer("GetClock", {0, "20121301235959"});
    rt::testing::expect_message("税控盘时钟异常：20121301235959 ！！", "错误信息");
    EXPECT_FALSE(service.of_read_skp_time(true, day, time, true, info));
    EXPECT_FALSE(day.isValid());
    switchboard::answer("GetClock", {0, "20121231235959"});
    EXPECT_TRUE(service.of_read_skp_time(true, day, time, true, info));
    EXPECT_EQ(day, QDate(2012, 12, 31).startOfDay());
    EXPECT_EQ(time, QDateTime(QDate(2012, 12, 31), QTime(23, 59, 59)));

    // Unlike the tax code of a refused invoice, these two must be emptied when no invoice is left,
    // so that an old number cannot be used by mistake.
    QString code = "earlier", number = "earlier";
    switchboard::answer("QueryInvoSection", {0, "1100123456000001010000000000"});
    rt::testing::expect_message("没有可以使用的发票，请购买发票！", "提示信息");
    EXPECT_FALSE(service.of_read_skp_fphm(true, code, number, true, info));
    EXPECT_EQ(code + number, "");
}

// The limit is midnight of 2012-01-01, itself allowed; one second earlier is refused. An invalid
// date passes, and success leaves info as it was.
TEST_F(invoice_service, nothing_is_issued_before_the_start_of_use)
{
    info = "earlier";
    EXPECT_TRUE(nvo_fpmx2skpxx::of_check_skp_qysj(QDate(2012, 1, 1).startOfDay(), true, info));
    EXPECT_TRUE(nvo_fpmx2skpxx::of_check_skp_qysj({}, true, info));
    EXPECT_EQ(info, "earlier");
    rt::testing::expect_message("未到启用时间！", "提示信息");
    EXPECT_FALSE(nvo_fpmx2skpxx::of_check_skp_qysj(QDateTime(QDate(2011, 12, 31), QTime(23, 59, 59)), true, info));
}

TEST_F(invoice_service, days_with_invoices_go_onto_the_transfer_disk)
{
    const QDate first(2013, 5, 16);
    // Queues a length and a detail reply for each day. The service takes them in this order, so
    // the position in the list decides the day.
    const auto day_replies = [](std::initializer_list<QByteArray> details) {
        for (const QByteArray &one : details) {
            switchboard::answer("ReadInvoDetailLength", {0, "000000000010"});
            switchboard::answer("ReadInvoDetail", {0, one});
        }
    };
    switchboard::answer("WriteDeclareData", {0}, 10);
    switchboard::answer("QueryRTCKeyState", {0, QByteArray(24, '0')}, 10);

    switchboard::record(true);
    // Four replies for 16 to 19 May. The first and the third, which is exactly 14 characters long,
    // hold no invoices and are left out, so the records are numbered without gaps: 0 for the
    // signature, then 1 and 2 for the second and fourth day.
    day_replies({"", "second day's invoices", "14 characters.", "fourth day's invoices"});
    EXPECT_TRUE(service.of_write_bssj_fpmx(gs_dkdw_dm, true, first, first.addDays(3), "signature"));
    const QString head = "WriteDeclareData(0," + gs_skpbh + "09";
    EXPECT_EQ(switchboard::calls().filter("WriteDeclareData"),
              QStringList({head + "00000000signature)", head + "00000001second day's invoices)", head + "00000002fourth day's invoices)"}));

    day_replies({"first day's invoices"});
    // The second day cannot be read, so the call as a whole fails although the first day was
    // answered, and the message names 2013-05-17.
    switchboard::answer("ReadInvoDetailLength", {-1, {}, "040001"});
    rt::testing::expect_message("数据未完全读取！\r\n2013-05-17", "提示信息");
    EXPECT_FALSE(service.of_write_bssj_fpmx(gs_dkdw_dm, true, first, first.addDays(3), "signature"));
    EXPECT_FALSE(service.of_write_bssj_fpmx(gs_dkdw_dm, true, first, first, ""));
}

TEST(device_text, fields_stand_at_their_places)
{
    // There is no fixture here to open a disk, so the field widths are set by hand. They account
    // for the number 1 becoming 00000001 at position 247.
    gi_len_jddm = gi_len_tpdm = 10;
    gi_len_jdhm = gi_len_tphm = 8;
    held_invoices invoice;
    invoice.main.insert_row();
    const std::pair<const char *, rt::value> values[] = {{"kprq", QDate(2012, 5, 8)},
                                                         {"kpsj", QDateTime(QDate(2012, 5, 8), QTime(9, 5, 3))},
                                                         {"hjje", amount("-1234.565")},
                                                         {"se", amount("1.5")},
                                                         {"zgswjg_dm", "110108000"},
                                                         {"cyrsbh", "110108123456789"},
                                                         {"jddm", "1100123456"},
                                                         {"jdhm", "1"},
                                                         {"dkbz", "1"},
                                                         {"shrmc", "abc"}};
    for (const auto &[column, value] : values) invoice.main.set(1, column, value);
    const QString text = device_string(invoice.stores);

    // Amounts are written without sign, in hundredths and in hex: -1234.565 rounds to 123457,
    // which is 1E241, and 1.5 is 150, which is 96. Texts such as abc are a length byte followed by
    // their bytes, 03 616263. The tax office number is filled with zeros to 11 digits behind a 2.
    const struct
    {
        int position;
        const char *field;
    } cases[] = {{1, "20120508"},
                 {9, "00000001E241"},
                 {21, "00000001E241"},
                 {33, "000000000000"},
                 {93, "000000000096"},
                 {105, "200110108000"},
                 {117, "110108123456789     "},
                 {177, "090503"},
                 {183, "00000000"},
                 {191, "000000"},
                 {197, "2020202020202020202020202020202020202020"},
                 {237, "1100123456"},
                 {247, "00000001"},
                 {255, "000000000000000000"},
                 {273, "0000000096"},
                 {283, "01"},
                 {285, "99120299"},
                 {293, "00"},
                 {295, "03616263"},
                 {303, "00"}};
    for (const auto &[position, field] : cases) EXPECT_EQ(text.mid(position - 1, int(qstrlen(field))), field) << "at " << position;
    EXPECT_TRUE(text.endsWith("0000")) << "two empty lists";
    // A second call gives the same text, so building it must not alter the stores.
    EXPECT_EQ(device_string(invoice.stores), text);

    // 300 characters would be 600 bytes, but the length is a single byte and ends at FF, 255. 127
    // characters of two bytes make 254, and one space, 20, fills the last byte instead of half a
    // character.
    invoice.main.set(1, "bz", QString("注").repeated(300));
    EXPECT_TRUE(device_string(invoice.stores).contains("FF" + QString("D7A2").repeated(127) + "20"))
        << "cut where the length can still be told";
}

// The parts add up to 150: 8 for the date, twice 12 for the amount, 60 zeros, 40 for the name as
// 20 bytes in hex filled up with spaces, 10 for the code and 8 for the number. -1234.56 becomes
// 123456, 1E240 in hex, and the spaces around code and number are dropped.
TEST(device_text, a_void_record_keeps_its_layout)
{
    const QString text = void_string(QDate(2012, 7, 31), amount("-1234.56"), "作废人", " 1100123456", "00000001 ");
    EXPECT_EQ(text.size(), 150);
    EXPECT_EQ(text.left(32), "2012073100000001E24000000001E240");
    EXPECT_EQ(text.mid(32, 60), QString(60, '0'));
    EXPECT_EQ(text.mid(92), "D7F7B7CFC8CB" + QString("20").repeated(14) + "110012345600000001");
}

TEST(invoice_xml, escapes_and_takes_it_back)
{
    // The text already contains an entity. It must become &amp;lt; and turn back into &lt; rather
    // than a bare bracket, so neither direction may work on its own output.
    const QString text = "<a> & 'b' \"&lt;\" 中文\r\n";
    const QString escaped = nvo_fpmx2skpxx::of_xml_switch1(text);
    EXPECT_EQ(escaped, "&lt;a&gt; &amp; &apos;b&apos; &quot;&amp;lt;&quot; 中文\r\n");
    EXPECT_EQ(nvo_fpmx2skpxx::of_xml_switch2(escaped), text);
    // Numeric references, unknown entities and a lone ampersand are left as they are.
    EXPECT_EQ(nvo_fpmx2skpxx::of_xml_switch2("&#38; & &unknown;"), "&#38; & &unknown;");
}

TEST(invoice_xml, elements_are_cut_out_one_by_one)
{
    // Each call removes everything up to the end of the element found, which is why x and the ab
    // element have vanished when 4 is returned. Content is trimmed and unescaped. The last a has
    // no closing tag, so the call fails and the text is kept.
    QString text = "x<a>  1 &amp; 2  </a><a></a><a> </a><ab>3</ab><a>4</a><a>5", content;
    for (const char *expected : {"1 & 2", "", "", "4"}) {
        EXPECT_TRUE(nvo_fpmx2skpxx::of_xml_analyze(text, "a", content, true));
        EXPECT_EQ(content, expected);
    }
    EXPECT_FALSE(nvo_fpmx2skpxx::of_xml_analyze(text, "a", content, true));
    EXPECT_EQ(text, "<a>5");
    // A closing tag ahead of the opening one makes the search fail, and content is left empty.
    text = "</b><b>1</b>";
    EXPECT_FALSE(nvo_fpmx2skpxx::of_xml_analyze(text, "b", content, false));
    EXPECT_EQ(content, "");
}

TEST(invoice_xml, invoices_with_their_items)
{
    held_invoices invoices;
    const auto empty = "<?xml version=\"1.0\" encoding=\"gb2312\" ?> \r\r<fpmx>\r</fpmx>\r";
    EXPECT_EQ(nvo_fpmx2skpxx::of_xml_fpmx_write(invoices.stores), empty);

    for (const char *number : {"1", "2"}) {
        const long row = invoices.main.insert_row();
        for (const auto &[column, value] : {std::pair<const char *, rt::value>("jddm", "11"),
                                            {"jdhm", number},
                                            {"hjje", amount("-120.00")},
                                            {"slv", amount("5.5")},
                                            {"dz", "A&B"},
                                            {"kpsj", QDateTime(QDate(2012, 5, 8), QTime(9, 5, 3))},
                                            {"kprq", QDate(2012, 5, 8)}})
            invoices.main.set(row, column, value);
    }
    // Items are deliberately out of order and one belongs to number 3, which has no invoice. They
    // must be matched by code and number: the stray one is dropped, and those of number 2 keep
    // their order in the store.
    for (const auto &[number, name] : {std::pair("2", "甲"), {"1", "乙"}, {"3", "丙"}, {"2", "丁"}}) {
        const long row = invoices.fee_items.insert_row();
        for (const auto &[column, value] :
             {std::pair<const char *, rt::value>("jddm", "11"), {"jdhm", number}, {"xmmc", name}, {"sjje", amount("56.50")}})
            invoices.fee_items.set(row, column, value);
    }
    QString document = nvo_fpmx2skpxx::of_xml_fpmx_write(invoices.stores).remove('\r'), row, content;
    QStringList found;
    // Rows and items are cut out with true, which is what ends both while loops. The single fields
    // are read with false, so the row stays whole for the items.
    while (nvo_fpmx2skpxx::of_xml_analyze(document, "fpmx_row", row, true)) {
        for (const char *field : {"jdhm", "kprq", "kpsj", "dzmc", "hjje", "slv", "zfrq"}) {
            EXPECT_TRUE(nvo_fpmx2skpxx::of_xml_analyze(row, field, content, false)) << field;
            found += content;
        }
        while (nvo_fpmx2skpxx::of_xml_analyze(row, "child_qtxm", content, true)) found += content;
    }
    const QString item = "<xmmc>%1</xmmc><bhsje></bhsje><sjje>56.5</sjje><sfhs></sfhs>";
    // Values are written without trailing zeros, -120.00 as -120, the column dz appears as dzmc,
    // and unset columns give empty elements.
    EXPECT_EQ(found, QStringList({"1", "2012-05-08", "09:05:03", "A&B", "-120", "5.5", "", item.arg("乙"), "2", "2012-05-08", "09:05:03",
                                  "A&B", "-120", "5.5", "", item.arg("甲"), item.arg("丁")}));
}

TEST(invoice_xml, declares_an_encoding_that_has_all_its_characters)
{
    // The characters of the name decide the declared encoding, while the bytes are produced by
    // to_gbk in each case.
    for (const auto &[name, encoding] : {std::pair("王坤（甲）", "gb2312"), {"王堃", "GBK"}, {"阿里木·江", "GBK"}, {"5€", "GBK"}}) {
        held_invoices invoices;
        invoices.main.set(invoices.main.insert_row(), "kpr", name);
        const QByteArray document = rt::to_gbk(nvo_fpmx2skpxx::of_xml_fpmx_write(invoices.stores));
        EXPECT_TRUE(document.startsWith(QByteArray("<?xml version=\"1.0\" encoding=\"") + encoding + "\" ?> \r\r<fpmx>\r"));
        QProcess parser;
        // An independent parser has to accept the declared encoding and find the name again, so
        // xmllint must be installed; without it waitForFinished returns false and the test fails.
        parser.start("xmllint", {"--xpath", "string(//kpr)", "-"});
        parser.write(document);
        // The parser reads standard input to its end, so without closing the channel it would wait
        // for more.
        parser.closeWriteChannel();
        EXPECT_TRUE(parser.waitForFinished());
        // xmllint prints the string in UTF-8 with a line feed added.
        EXPECT_EQ(parser.readAllStandardOutput(), name + QByteArray("\n"));
    }
}

// The number is trimmed and filled with spaces to 20 characters, so names line up: 15 digits get 5
// spaces, 20 digits get none. Without a number the trimmed name stands alone, with no padding.
TEST(invoice_lists, the_number_stands_before_the_name)
{
    held_invoices invoices;
    const struct
    {
        rt::value name, number;
        const char *merged;
    } cases[] = {{" 甲公司 ", " 110108123456789", "110108123456789     甲公司"},
                 {"乙", "11010812345678901234", "11010812345678901234乙"},
                 {" 丙 ", "", "丙"},
                 {{}, {}, ""}};
    for (const auto &[name, number, merged] : cases) {
        const long row = invoices.main.insert_row();
        invoices.main.set(row, "spfmc", name);
        invoices.main.set(row, "spfsbh", number);
    }
    // Writes the merged text back into spfmc, so a second call on the same store would put the
    // number in front again.
    nvo_fpmx2skpxx::of_modify_nsrxx(invoices.main);
    for (long row = 1; row <= 4; ++row) EXPECT_EQ(invoices.main.text(row, "spfmc"), cases[row - 1].merged);
}
