/*
 * Tests the disk functions of tax_control, from the text formats underneath to issuing, voiding
 * and reporting invoices. A disk must be plugged in, opened and given its PIN before it serves;
 * the fixture does this for both disks, while disk_session goes through the steps one by one.
 * Results are 0 for success, -1 for a refusal whose code last_error tells, -2 for a disk that is
 * not ready and -3 for an unusable argument. Many tests change the disk's tables directly to reach
 * a state, then read it back through the functions.
 */
#include "tests/outside/logged_in_disks.h"

#include "outside/device/hex.h"
#include "outside/device/invoices.h"
#include "outside/device/office_texts.h"
#include "outside/device/sealed_text.h"
#include "runtime/core/files.h"
#include "runtime/core/text.h"

#include <QFileInfo>

using namespace tax_control;
using device::field;
using device::text_kind;

namespace {

// Fixed bytes, so that the seals and codes expected below stay constant.
const QByteArray counting_secret = QByteArray::fromHex("00067880F5E256C7C47EEF1BB4E86325E82DCEBCDFAD870F21490F3DAED05397");

QByteArray hex_of(const QString &name, int width) { return device::hex_text(rt::to_gbk(name), width); }

/// Both disks plugged in and logged in to.
class disks : public testing::Test
{
protected:
    // The session member is constructed before this body runs, so the disks are made inside it.
    // Plugging in must precede logging in.
    disks()
    {
        plug_new_disk(device::tax_control_disk, {{"kinds", "9,12"}});
        plug_new_disk(device::transfer_disk);
        log_in(device::tax_control_disk);
        log_in(device::transfer_disk);
    }
    // Planned answers and recordings would otherwise outlast the test and reach the next one. This
    // body runs before the session member is destroyed.
    ~disks() override { switchboard::reset(); }

    void set(const QString &column_and_value) { device::disk_file(tax_disk).tables().execute("UPDATE disk SET " + column_and_value); }

    // Kind 0 is an ordinary invoice and 1 a reversing one, whose amount counts as negative in the
    // sums.
    QByteArray issue(const QString &detail, int kind = 0) { return reply_of(MakeoutInvo, qint16(kind), qint16(1), detail.toLatin1()); }
    // The code belongs to the latest refusal, so it is read before another call is made.
    void expect_refusal(qint16 result, const char *code)
    {
        EXPECT_EQ(result, -1);
        EXPECT_EQ(last_error(), code);
    }

    // The key is 32 bytes of 0x77, since 64 digits '7' are read as hex. The disk accepts these
    // texts, so the key has to agree with the one it was plugged in with.
    QByteArray text(text_kind kind, int serial, const device::sealed_text::lines &lines)
    {
        return device::seal(kind, tax_disk, 9, quint32(serial), lines, QByteArray::fromHex(QByteArray(64, '7')));
    }

    rt::testing::session session;
};

QString status_of(int number) { return reply_of(GetInvoStatus, first_code.toLatin1(), device::eight_digits(number)); }

// The number is decimal and the count hexadecimal: range(2, 5) is the code followed by "00000002"
// and "0005".
QByteArray range(int first, int count) { return first_code.toLatin1() + device::eight_digits(first) + device::hex_number(count, 4); }

} // namespace

// --- Texts and numbers

TEST(sealed_text, has_one_form)
{
    const QByteArray sealed = device::seal(text_kind::report_receipt, "660000000001", 9, 2, {{"declared_to", "20130531"}}, counting_secret);
    // After VX01 and R come the disk number, 09 for the kind, the serial 00000002 and the length
    // 000028. The length counts hex digits: "declared_to=20130531" has 20 characters, thus 40
    // digits, which is 28 in hex. The last 32 digits are the seal.
    EXPECT_EQ(sealed, "VX01R66000000000109000000020000286465636C617265645F746F3D323031333035333177627CF1F107D608F9FB8FCF7C3847D0");
}

TEST(sealed_text, is_refused_when_anything_is_changed)
{
    const QByteArray first =
        device::seal(text_kind::monitoring_data, "660000000001", 9, 7, {{"buyer", "张三,李四"}, {"flags", "2"}}, counting_secret);
    const QByteArray second = device::seal(text_kind::clock, device::any_disk, 0, 0, {{"time", "20130603090000"}}, counting_secret);
    for (qsizetype i = 0; i < first.size(); ++i) {
        QByteArray changed = first;
        // A '1' becomes '2' and anything else becomes '1', so the character differs at each
        // position.
        changed[i] = changed[i] == '1' ? '2' : '1';
        EXPECT_FALSE(device::unseal(changed, counting_secret)) << "character " << i;
    }
    EXPECT_FALSE(device::unseal(first.chopped(1), counting_secret));
    // The secret keeps its length of 32 bytes, so the refusal comes from its content.
    EXPECT_FALSE(device::unseal(first, counting_secret.mid(1) + "x"));

    // Texts may follow one another. Unsealing takes the first and tells its length, which is where
    // the next one begins.
    const auto opened = device::unseal(first + second, counting_secret);
    ASSERT_TRUE(opened);
    EXPECT_EQ(opened->serial, 7u);
    EXPECT_EQ(opened->value("buyer"), "张三,李四");
    EXPECT_EQ(device::unseal((first + second).mid(opened->length), counting_secret)->value("time"), "20130603090000");
}

TEST(tax_control_code, is_made_with_the_secret)
{
    const QByteArray code = device::tax_control_code("ABC", counting_secret);
    EXPECT_EQ(code.size(), 144);
    EXPECT_TRUE(code.startsWith("F2E1DA2035EFE6513DB3A0E538CFB9B6"));
    EXPECT_TRUE(code.endsWith("1CF67"));
}

TEST(conversions, keep_their_width)
{
    // In GBK "中a" is D6D0 61. Width 8 is filled up with a blank, 20; width 4 has no room for the
    // letter; width 2 would cut 中 in half, so a blank stands in its place.
    const auto hex = [](const QString &text, int width) {
        QByteArray to;
        Asc2Hex(rt::to_gbk(text), width, to);
        return to;
    };
    EXPECT_EQ(hex("中a", 4), "D6D0");
    EXPECT_EQ(hex("中a", 8), "D6D06120");
    EXPECT_EQ(hex("中a", 2), "20");
    EXPECT_EQ(hex("中a", 0), "");

    // The sign is dropped, so -1234 gives 04D2 as 1234 does. A number too large for the width
    // gives the highest value instead of losing its leading digits: 65536 needs five digits and
    // becomes FFFF.
    const auto number = [](const char *digits, int width) {
        QByteArray to;
        Int2Hex(digits, width, to);
        return to;
    };
    EXPECT_EQ(number("1234", 12), "0000000004D2");
    EXPECT_EQ(number("-1234", 4), "04D2");
    EXPECT_EQ(number("65536", 4), "FFFF");
    EXPECT_EQ(number("99999999999999999999", 4), "FFFF");
    EXPECT_EQ(number("", 2), "00");

    // Reading stops at what is no full pair of hex digits: the odd last digit is left out, and so
    // is what follows the blank.
    const auto plain = [](const char *digits) {
        QByteArray to;
        Hex2Asc(digits, to);
        return rt::from_gbk(to);
    };
    EXPECT_EQ(plain("D6D0612"), "中a");
    EXPECT_EQ(plain("61 62"), "a");
    const auto whole = [](const char *digits) {
        QByteArray to;
        Hex2Int(digits, to);
        return to;
    };
    EXPECT_EQ(whole("04d2"), "1234");
    EXPECT_EQ(whole("x"), "0");
}

// --- Readiness, PIN and clock

TEST(disk_session, ends_when_the_disk_is_pulled_out)
{
    // This test takes no fixture, because it begins with empty slots.
    const rt::testing::session session;
    QByteArray reply;
    EXPECT_EQ(OpenDisk(0, reply), -2);
    plug_new_disk(device::tax_control_disk);
    EXPECT_EQ(GetCurStatus(0, reply), -2);
    EXPECT_EQ(OpenDisk(0, reply), 0);
    EXPECT_EQ(reply, tax_disk.toLatin1());
    EXPECT_EQ(SelectTaxApp(0, 1), 0);
    EXPECT_EQ(GetCurStatus(0, reply), -2) << "before the PIN";
    log_in(0);
    EXPECT_EQ(reply_of(GetCurStatus, qint16(0)), "0000000000000000");
    for (const qint16 type : {-1, 2}) EXPECT_EQ(GetClock(type, reply), -3);

    // A new disk in the same slot ends the session. Neither the opening nor the PIN of the former
    // one carries over, so calls return -2 until it is opened itself.
    plug_new_disk(device::tax_control_disk, {{"number", "660000000002"}});
    EXPECT_EQ(GetCurStatus(0, reply), -2) << "another disk in the slot";
    EXPECT_EQ(SelectInvoType(9), -2);
    EXPECT_EQ(OpenDisk(0, reply), 0);
    EXPECT_EQ(reply, "660000000002");

    // The slot names a disk whose file is no database; opening must report it as not ready instead
    // of failing later.
    rt::write_file(device::disk_path(tax_disk), "no disk at all");
    rt::write_file(device::slot_path(device::tax_control_disk), tax_disk.toLatin1());
    EXPECT_EQ(OpenDisk(0, reply), -2);
    switchboard::reset();
}

TEST_F(disks, lock_after_ten_wrong_pins)
{
    // The last digit of the code tells the tries left, from 09D1C9 down to 09D1C0. After that even
    // the right PIN is refused, with another code.
    for (int left = 9; left >= 0; --left) expect_refusal(CheckPIN(0, "1"), ("09D1C" + QByteArray::number(left)).constData());
    expect_refusal(CheckPIN(0, "88888888"), "09D10B");
    set("pin_left = 10");
    // A new PIN of nine characters is turned down as an argument and costs no try: the wrong PIN
    // in the next call still leaves 9 of 10.
    EXPECT_EQ(ModifyPIN(0, "88888888", "123456789"), -3);
    expect_refusal(ModifyPIN(0, "1", "1234"), "09D1C9");
    EXPECT_EQ(ModifyPIN(0, "88888888", "1234"), 0);
    EXPECT_EQ(CheckPIN(0, "1234"), 0);
}

TEST_F(disks, ask_for_the_clock_call_in_state_c447)
{
    set("clock_state = 'C447'");
    EXPECT_EQ(field(reply_of(QueryRTCKeyState, qint16(0)), 21, 4), "C447");
    QByteArray reply;
    expect_refusal(MakeoutInvo(0, 1, invoice_detail(1).toLatin1(), reply), "09D118");
    expect_refusal(UpdateClock(0, 0, "110108000000000", "20130603090000"), "09D10A");
    // Both calls carry a single unusable value, first the 2 as second argument, then minute 60 in
    // the time. The disk stays in its state until the correct call below, after which issuing
    // works.
    EXPECT_EQ(UpdateClock(0, 2, "110108123456789", "20130603090000"), -3);
    EXPECT_EQ(UpdateClock(0, 0, "110108123456789", "20130603096000"), -3);
    EXPECT_EQ(UpdateClock(0, 0, "110108123456789", "20130603090000"), 0);
    issue(invoice_detail(1));
    // With 1 as second argument the same call brings the waiting state back, so the query is
    // refused again.
    EXPECT_EQ(UpdateClock(0, 1, "110108123456789", "20130603090000"), 0);
    expect_refusal(QueryCurSum(reply), "09D118");
}

// --- Replies

TEST_F(disks, tell_their_data_position_by_position)
{
    set("other_info = '其他', red_days = 90, flags = 2, start_of_use = '20130102030405'");
    device::disk_file(tax_disk).tables().execute("INSERT INTO rate VALUES (3, 11000, '11%')");
    const struct
    {
        // Positions count from 1, and a length beyond the end takes what is left. Each block
        // starts with its tag in two hex digits and the length of the rest in four: 010056 is tag
        // 1 followed by 86 characters, 92 in all. Numbers are hexadecimal too, so 90 red days read
        // 005A and the rate 11000 reads 002AF8.
        int tag, position, length;
        QByteArray expected;
    } fields[] = {
        {1, 1, 6, "010056"},
        {1, 7, 8, "20130715"},
        {1, 15, 12, "0000000F4240"},
        {1, 27, 12, "000000989680"},
        {1, 39, 12, "000000989680"},
        {1, 51, 2, "11"},
        {1, 53, 16, "2013060120130630"},
        {1, 69, 2, "09"},
        {1, 71, 2, "02"},
        {1, 87, 4, "005A"},
        {1, 91, 9, "00"},
        {2, 1, 6, "02002E"},
        {2, 7, 12, tax_disk.toLatin1()},
        {2, 19, 20, "110108123456789     "},
        {2, 39, 99, "20130102030405"},
        {3, 1, 6, "0301FC"},
        {3, 7, 12, "200110108000"},
        {3, 19, 160, hex_of("示范区国家税务局", 160)},
        {3, 179, 160, hex_of("示范货运有限公司", 160)},
        {3, 339, 16, "110108123456789 "},
        {3, 355, 999, hex_of("其他", 160)},
        {4, 1, 14, "0400AE00000003"},
        {4, 15, 6, "002AF8"},
        {4, 21, 999, hex_of("11%", 160)},
    };
    for (const auto &one : fields)
        EXPECT_EQ(field(reply_of(ReadManageData, qint16(0), qint16(one.tag)), one.position, one.length), one.expected)
            << "block " << one.tag << " position " << one.position;
    EXPECT_EQ(reply_of(ReadManageData, qint16(1), qint16(17)).left(38), "11002E" + carrier_disk.toLatin1() + "110108123456789     ");
    QByteArray reply;
    expect_refusal(ReadManageData(0, 153, reply), "09D106");
}

TEST_F(disks, offer_the_next_blank_of_their_sections)
{
    // The first section has 100 blanks from number 1, so 60 are left and 41 is next. With the 50
    // of the second section that makes 110, or 6E in hex. The head takes 28 characters and each
    // section 74.
    device::disk_file(tax_disk).tables().execute("UPDATE section SET used = 40");
    add_section(tax_disk, 501, 50);
    const QByteArray reply = reply_of(QueryInvoSection);
    EXPECT_EQ(field(reply, 1, 28), first_code.toLatin1() + "00000041" + "0000006E" + "02");
    EXPECT_EQ(field(reply, 29, 74), "20130601" + hex_of("张三", 40) + first_code.toLatin1() + "00000001" + "0064" + "003C");
    EXPECT_EQ(reply.size(), 28 + 2 * 74);
    EXPECT_EQ(status_of(41), "10");
    // The second section covers 501 to 550, so 551 is the first number outside it.
    EXPECT_EQ(status_of(551), "11");
    EXPECT_EQ(reply_of(GetInvoStatus, QByteArray(), QByteArray()), "11");

    device::disk_file(tax_disk).tables().execute("UPDATE section SET used = count");
    // With nothing left, the number stays at 550, the last one used, and the status ends in 1.
    EXPECT_EQ(reply_of(QueryInvoSection).left(28), first_code.toLatin1() + "00000550" + "00000000" + "02");
    EXPECT_EQ(reply_of(GetCurStatus, qint16(0)), "0000000000000001");
}

TEST_F(disks, serve_their_own_invoice_kind_alone)
{
    QByteArray reply;
    // The disk holds kinds 9 and 12, so 10 is refused by the disk, while 256 is already unusable
    // as an argument. Kind 12 can be selected, but the query is refused until the next login.
    expect_refusal(SelectInvoType(10), "09D110");
    EXPECT_EQ(SelectInvoType(256), -3);
    EXPECT_EQ(SelectInvoType(12), 0);
    expect_refusal(QueryCurInvoTemp(reply), "09D110");
    log_in(0);
    EXPECT_EQ(reply_of(QueryCurInvoTemp), "0000000900000005000000040000000500000004");
    EXPECT_EQ(reply_of(QueryAllInvoType), "0109010C0209020C");
}

// --- Invoices

TEST_F(disks, give_back_what_was_issued)
{
    const QByteArray detail = invoice_detail(1).toLatin1();
    const QByteArray reply = issue(detail);
    EXPECT_EQ(reply.size(), 162);
    EXPECT_EQ(reply.right(18), first_code.toLatin1() + "00000001");

    // The head is 14 characters long, which later tests add to positions in a record. Its length
    // field counts two characters as one: 292 of detail and 144 of code make 218, or 00DA.
    const QByteArray record = "09100000" + device::hex_number((292 + 144) / 2, 4) + "00" + detail + reply.left(144);
    EXPECT_EQ(reply_of(ReadInvoDetail, qint16(0), range(1, 1)), record);
    EXPECT_EQ(reply_of(QueryLastInvoDetail), record);
    EXPECT_EQ(reply_of(ReadInvoDetail, qint16(1), QByteArray("2013060320130603")), record);
    EXPECT_EQ(reply_of(ReadInvoDetailLength, qint16(1), QByteArray("2013060320130603")), device::hex_number(record.size(), 12));

    QByteArray none;
    // Numbers that hold no invoice are refused, whereas days without one, or days in the wrong
    // order, give an empty reply. A count of 0, the 31st of June and an empty condition are
    // unusable arguments.
    expect_refusal(ReadInvoDetail(0, range(2, 5), none), "09D105");
    EXPECT_EQ(reply_of(ReadInvoDetail, qint16(1), QByteArray("2013060420130605")), "");
    EXPECT_EQ(reply_of(ReadInvoDetail, qint16(1), QByteArray("2013060420130603")), "");
    for (const QByteArray &wrong : {range(1, 0), QByteArray("2013060320130631"), QByteArray()})
        EXPECT_EQ(ReadInvoDetail(0, wrong, none), -3);
}

TEST_F(disks, name_the_latest_reversing_invoice_in_the_original)
{
    // The reversing invoice names the original's code at 255 and its number at 265. The original
    // gets the number of the reversing one at that same position 265 of its own detail.
    const auto reversing = [&](int number) { return with_fields(invoice_detail(number), {{255, first_code}, {265, "00000001"}}); };
    const auto reversed_by = [] { return field(reply_of(ReadInvoDetail, qint16(0), range(1, 1)), 14 + 265, 8); };
    issue(invoice_detail(1));
    issue(reversing(2), 1);
    EXPECT_EQ(reversed_by(), "00000002");
    // Voiding the reversing invoice leaves its number in the original, yet the original can be
    // reversed again and then names the third invoice.
    EXPECT_EQ(BlankoutInvo(void_record(2).toLatin1()), 0);
    EXPECT_EQ(status_of(2), "04");
    EXPECT_EQ(reversed_by(), "00000002");
    issue(reversing(3), 1);
    EXPECT_EQ(reversed_by(), "00000003");
}

TEST_F(disks, count_the_invoices_of_the_period)
{
    issue(invoice_detail(1));
    issue(invoice_detail(2));
    issue(invoice_detail(3), 1);
    // The order is the positive sum, the negative sum, and the numbers of positive, negative and
    // voided invoices. Two invoices of 1234 make 2468. Voiding 2 and 3 takes their amounts out
    // again, and the blank 4 counts as voided too, which gives 3.
    const auto sums = [] {
        const QByteArray reply = reply_of(QueryCurSum);
        EXPECT_EQ(reply.size(), 168);
        return QList<quint64> {device::from_hex(field(reply, 1, 12)), device::from_hex(field(reply, 73, 12)),
                               device::from_hex(field(reply, 145, 8)), device::from_hex(field(reply, 153, 8)),
                               device::from_hex(field(reply, 161, 8))};
    };
    EXPECT_EQ(sums(), (QList<quint64> {2468, 1234, 2, 1, 0}));
    const QByteArray voider = hex_of("王五", 40);
    for (const int number : {2, 3, 4}) EXPECT_EQ(BlankoutInvo(with_fields(void_record(number), {{93, voider}}).toLatin1()), 0);
    EXPECT_EQ(sums(), (QList<quint64> {1234, 0, 1, 0, 3}));
    // The status tells the voided kinds apart: 03 for an ordinary invoice, 04 for a reversing one
    // and 02 for a blank. 10 is a blank still unused.
    EXPECT_EQ(status_of(2) + status_of(3) + status_of(4) + status_of(5), "03040210");

    const QByteArray voided = reply_of(ReadInvoDetail, qint16(0), range(2, 1));
    EXPECT_EQ(field(voided, 14 + 183, 54), "20130603090000" + voider);
    const QByteArray blank = reply_of(ReadInvoDetail, qint16(0), range(4, 1));
    // A voided blank was never issued, so its record is shorter and ends with its own code and
    // number.
    EXPECT_EQ(blank.size(), 14 + 254);
    EXPECT_EQ(field(blank, 14 + 177, 78), "09000020130603090000" + voider + first_code.toLatin1() + "00000004");
}

TEST_F(disks, write_nothing_when_they_are_read)
{
    issue(invoice_detail(1));
    const auto before = rt::read_file(device::disk_path(tax_disk));
    // The content alone would not show that the same bytes were written again, so the time of the
    // last change is compared as well.
    const QDateTime touched = QFileInfo(rt::path(device::disk_path(tax_disk))).lastModified();
    log_in(0);
    for (const qint16 tag : {1, 2, 3}) reply_of(ReadManageData, qint16(0), tag);
    reply_of(GetCurStatus, qint16(0));
    reply_of(QueryCurSum);
    reply_of(ReadInvoDetail, qint16(0), range(1, 1));
    // The last day lies before the first, so there is no day to close and nothing to store.
    reply_of(GetSignature, QByteArray("20130601"), QByteArray("20130531"));
    EXPECT_EQ(rt::read_file(device::disk_path(tax_disk)), before);
    EXPECT_EQ(QFileInfo(rt::path(device::disk_path(tax_disk))).lastModified(), touched);
    EXPECT_EQ(rt::files_in("disks", "*journal*"), QStringList());
}

// --- What goes between the disks and the tax office

TEST_F(disks, take_each_text_of_the_office_once)
{
    issue(invoice_detail(1));
    const QByteArray receipt = text(text_kind::report_receipt, 2, {{"declared_to", "20130603"}});
    const QByteArray data = text(text_kind::monitoring_data, 2,
                                 {{"deadline", "20130815"},
                                  {"single_limit", "1"},
                                  {"positive_limit", "2"},
                                  {"negative_limit", "3"},
                                  {"period_from", "20130604"},
                                  {"period_to", "20130630"},
                                  {"red_days", "10"},
                                  {"flags", "2"}});
    const auto period = [] { return field(reply_of(ReadManageData, qint16(0), qint16(1)), 53, 16); };

    EXPECT_EQ(WriteRTCInvoice(0, receipt), 0);
    QByteArray damaged = data;
    // One character is changed and the length kept, so the seal has to reveal it. The refused text
    // must not leave part of its values on the disk.
    damaged[50] = damaged[50] == '3' ? '2' : '3';
    expect_refusal(SendCtlData(0, damaged, "", ""), "092400");
    EXPECT_EQ(period(), "2013060120130630") << "still the old one";
    // The receipt declares the days up to 3 June, the day of invoice 1, so that invoice can no
    // longer be voided.
    expect_refusal(BlankoutInvo(void_record(1).toLatin1()), "09D11C");

    EXPECT_EQ(SendCtlData(0, data, "", ""), 0);
    // The same receipt is refused the second time, while repeated monitoring data is answered with
    // success and leaves the period as it was.
    expect_refusal(WriteRTCInvoice(0, receipt), "09FFA2");
    EXPECT_EQ(SendCtlData(0, data, "", ""), 0);
    EXPECT_EQ(period(), "2013060420130630");
    EXPECT_EQ(reply_of(ReadLastDeclareDate), "20130603");
    EXPECT_EQ(SendCtlData(1, data, "", ""), -3);
}

TEST_F(disks, close_the_days_that_they_sign)
{
    // A closed day admits no new invoice, no voided blank and no clock set back into it, not even
    // to its last second. An invoice issued on it can no longer be voided, which has a code of its
    // own.
    const auto refuse_all_of = [&](const QString &day) {
        QByteArray reply;
        expect_refusal(MakeoutInvo(0, 1, invoice_detail(2, day).toLatin1(), reply), "09D107");
        expect_refusal(BlankoutInvo(void_record(2, day).toLatin1()), "09D107");
        expect_refusal(BlankoutInvo(void_record(1).toLatin1()), "09D11C");
        expect_refusal(SetRTCTime(text(text_kind::clock, 0, {{"time", day + "235959"}})), "09D107");
    };
    issue(invoice_detail(1, "20130602"));
    reply_of(GetSignature, QByteArray("20130601"), QByteArray("20130602"));
    refuse_all_of("20130602");
    // This receipt is dated before the signed days and must not open them again: the declared date
    // stays at 2 June.
    EXPECT_EQ(WriteRTCInvoice(0, text(text_kind::report_receipt, 2, {{"declared_to", "20130531"}})), 0);
    refuse_all_of("20130602");
    EXPECT_EQ(reply_of(ReadLastDeclareDate), "20130602");

    set("declared_to = '20130531', period_from = '20130603'");
    // The declared date is now earlier, but the period starts on 3 June, and days before its start
    // are closed as well.
    refuse_all_of("20130602");
    issue(invoice_detail(2));
}

TEST_F(disks, set_the_clock_from_the_transfer_disk)
{
    device::disk_file(carrier_disk).tables().execute("UPDATE disk SET clock = '20130605101112'");
    EXPECT_EQ(SetRTCTime(reply_of(GetRTCTime)), 0);
    // The seconds are left out because the clock may have moved on since it was set.
    EXPECT_EQ(reply_of(GetClock, qint16(0)).left(12), "201306051011");
}

TEST_F(disks, carry_the_latest_report_alone)
{
    // Serial 0 starts a new report and drops the parts of the one before; higher serials are
    // appended. Of the five parts written below, the last two remain and are read as one text.
    const auto write = [](int serial, const char *payload) {
        EXPECT_EQ(WriteDeclareData(0, tax_disk.toLatin1() + "09" + device::hex_number(serial, 8) + payload), 0);
    };
    const QByteArray condition = tax_disk.toLatin1() + "0200000000";
    QByteArray reply;
    expect_refusal(ReadDeclareData(0, condition, reply), "09D106");
    write(0, "broken off ");
    write(1, "day 1 ");
    write(2, "day 2 ");
    write(0, "signature ");
    write(1, "day 1");
    EXPECT_EQ(reply_of(ReadDeclareData, qint16(0), condition), "signature day 1");
    EXPECT_EQ(WriteDeclareData(1, condition), -3);
    EXPECT_EQ(WriteDeclareData(0, "short"), -3);
}

TEST_F(disks, are_damaged_when_a_column_has_lost_its_name)
{
    device::disk_file(tax_disk).tables().execute("ALTER TABLE disk RENAME COLUMN clock_state TO clock_stat_");
    QByteArray reply;
    // A missing column must be reported as damage, both when reading and when issuing, and not be
    // taken for an empty value.
    expect_refusal(QueryRTCKeyState(0, reply), "040001");
    expect_refusal(MakeoutInvo(0, 1, invoice_detail(1).toLatin1(), reply), "040001");
}

// --- Switchboard

TEST_F(disks, answer_as_a_test_has_planned)
{
    // Planned answers are used up in order, -2 twice and then the refusal with its code. The
    // fourth call finds none left and reaches the disk.
    switchboard::answer("GetClock", {-2}, 2);
    switchboard::answer("GetClock", {-1, {}, "09E103"});
    switchboard::record(true);
    QByteArray reply;
    EXPECT_EQ(GetClock(0, reply), -2);
    EXPECT_EQ(GetClock(0, reply), -2);
    expect_refusal(GetClock(0, reply), "09E103");
    EXPECT_EQ(GetClock(0, reply), 0);
    EXPECT_EQ(CheckPIN(0, "88888888"), 0);
    EXPECT_EQ(UpdateClock(0, 1, "110108123456789", "20130603090000"), 0);
    switchboard::record(false);
    // The first five entries are the four GetClock calls and the one that expect_refusal makes for
    // the code. The PIN is recorded as an asterisk, so it does not appear in the list.
    EXPECT_EQ(switchboard::calls().mid(5), QStringList({"CheckPIN(0,*)", "UpdateClock(0,1,110108123456789,20130603090000)"}));
}
