/*
 * Fixes the behaviour of the nvo_common helpers, mostly with tables that pair an input with its
 * exact result. The checks of codes, texts and numbers need no surroundings, and the row copies
 * work on stores in memory. Tests that print, show messages or touch files create an
 * rt::testing::session first, and the file tests use paths relative to the working folder. A table
 * row documents a rule, so a helper that changes its result for an edge case breaks the row that
 * names it.
 */
#include "ftcommon/helpers/nvo_common.h"

#include "globals.h"
#include "runtime/core/files.h"
#include "runtime/rows/store.h"
#include "runtime/testing/testing.h"

#include <gtest/gtest.h>

// Parses text because a double could not hold amounts such as 100.07 exactly.
static rt::decimal number(const char *text) { return rt::decimal::parse(text); }

// An empty text passes both checks, so callers that need a value must test for that themselves.
// Full-width digits fail although Unicode counts them as digits, and so do signs, blanks and
// points.
TEST(codes, checks_accept_only_their_characters)
{
    // clang-format off
    const struct { const char *text; bool digits, letters_too; } cases[] = {
        {"", true, true}, {"00012345", true, true}, {"110101ABCdef", false, true}, {"1101-01", false, false},
        {" 123", false, false}, {"12.5", false, false}, {"１２", false, false}, {"+1", false, false},
    };
    // clang-format on
    for (const auto &[text, digits, letters_too] : cases) {
        EXPECT_EQ(nvo_common::of_isfphm(text), digits) << text;
        EXPECT_EQ(nvo_common::of_isnsrsbh(text), letters_too) << text;
    }
}

// Both stop at the first character that does not fit or at the given length, whichever comes
// first: "110101ABC-123" ends at the hyphen with 20 and after six characters with 6. A negative
// length gives an empty text. The second helper takes digits only, so a leading letter leaves
// nothing.
TEST(codes, cutters_keep_the_leading_part)
{
    EXPECT_EQ(nvo_common::of_get_nsrsbh("110101ABC-123", 20), "110101ABC");
    EXPECT_EQ(nvo_common::of_get_nsrsbh("110101ABC-123", 6), "110101");
    EXPECT_EQ(nvo_common::of_get_nsrsbh("-1101", 20), "");
    EXPECT_EQ(nvo_common::of_get_nsrsbh("110101", -1), "");
    EXPECT_EQ(nvo_common::of_get_swjgdm("1370100000099", 11), "13701000000");
    EXPECT_EQ(nvo_common::of_get_swjgdm("A137", 11), "");
}

// Side 0 pads on the left and 1 on the right. A Chinese character counts as two bytes, so "税务" has
// 4 and needs two more to reach 6. Only the first character of the pad is used, and an empty pad
// or a length already reached leaves the text as it is.
TEST(texts, padding_counts_bytes_and_never_cuts)
{
    // clang-format off
    const struct { const char *text; int side; long length; const char *pad, *padded; } cases[] = {
        {"12", 0, 5, "0", "00012"}, {"12", 1, 5, " ", "12   "}, {"12345", 0, 3, "0", "12345"}, {"税务", 0, 6, "0", "00税务"},
        {"税务", 1, 6, "*", "税务**"}, {"", 1, 3, "*", "***"}, {"ab", 0, 5, "xyz", "xxxab"}, {"ab", 0, -1, "0", "ab"},
        {"ab", 0, 4, "", "ab"},
    };
    // clang-format on
    for (const auto &[text, side, length, pad, padded] : cases)
        EXPECT_EQ(nvo_common::of_fill_character(text, side, length, pad), padded) << text;
}

// A Chinese character takes two columns and is not split: in "ab中cd" at 3 it would reach column 4,
// so the line breaks before it. A line that fills the width exactly gets a break even at the end,
// a shorter last line gets none. Outer blanks and empty lines are dropped, and a width of 0 or
// less adds no breaks.
TEST(texts, lines_break_by_columns)
{
    // "/" stands for a line break.
    // clang-format off
    const struct { const char *text; long width; const char *lines; } cases[] = {
        {"abcdefgh", 3, "abc/def/gh"}, {"abcdef", 3, "abc/def/"}, {"abc", 3, "abc/"}, {"abc", 4, "abc"}, {"ab中cd", 3, "ab/中c/d"},
        {"abcd中", 5, "abcd/中"}, {"ab中", 4, "ab中/"}, {"a中文b", 2, "a/中/文/b"}, {"中文字", 1, "中/文/字/"}, {"abc", 1, "a/b/c/"},
        {"甲乙丙丁戊己庚辛壬癸子丑", 10, "甲乙丙丁戊/己庚辛壬癸/子丑"}, {"甲乙丙丁戊己庚辛壬癸子丑", 11, "甲乙丙丁戊/己庚辛壬癸/子丑"},
        {"é", 1, "é/"}, {"  hello world  ", 5, "hello/ worl/d"}, {"ab/cd", 2, "ab/cd/"}, {"a/b", 1, "a/b/"},
        {"//ab//cd/", 10, "ab/cd/"},
        {"ab//cd", 0, "ab/cd"}, {"/", 5, ""}, {"abc", -1, "abc"}, {"", 5, ""}, {"  ", 3, ""},
    };
    // clang-format on
    for (const auto &[text, width, lines] : cases) {
        const QString broken = nvo_common::of_get_string(QString(text).replace("/", "\r\n"), width);
        EXPECT_EQ(QString(broken).replace("\r\n", "/"), lines) << text << " at " << width;
    }
}

// Only Chinese characters contribute; Latin letters, digits and punctuation are skipped. The
// longest row covers every initial from Z to A; I, U and V are absent because no pinyin syllable
// begins with them.
TEST(texts, pinyin_initials)
{
    // clang-format off
    const struct { const char *text, *initials; } cases[] = {
        {"", ""}, {"ABC 123", ""}, {"北京", "BJ"}, {"中国", "ZG"}, {"物流运输", "WLYS"}, {"ABC物流公司", "WLGS"}, {"上海123", "SH"},
        {"a北b京c", "BJ"}, {"，（）　", ""},
        {"匝丫夕哇他仨呥七皅噢拿呣垃咔夻哈旮发妸咑嚓八吖", "ZYXWTSRQPONMLKJHGFEDCBA"},
    };
    // clang-format on
    for (const auto &[text, initials] : cases) EXPECT_EQ(nvo_common::of_get_initialspell(text), initials) << text;
    // The 26 characters would give 26 letters, but the result stops at 25.
    EXPECT_EQ(nvo_common::of_get_initialspell(QString("北京").repeated(13)), "BJBJBJBJBJBJBJBJBJBJBJBJB");
}

// Amounts are rounded to two decimals first: 0.006 becomes one fen, while 0.004 and -0.004 become
// zero, without a sign. "整" closes an amount without jiao and fen, and a missing jiao before fen
// is read as "零". Up to 13 digits before the point are spelled out; from 10000000000000 on, in
// either direction, the result is "Infinity".
TEST(texts, amounts_in_capitals)
{
    // clang-format off
    const struct { const char *amount, *capitals; } cases[] = {
        {"0", "零元整"}, {"0.004", "零元整"}, {"0.006", "壹分"}, {"0.05", "伍分"}, {"0.5", "伍角"}, {"0.55", "伍角伍分"}, {"1", "壹元整"},
        {"1.5", "壹元伍角"}, {"10", "壹拾元整"}, {"10.5", "壹拾元伍角"}, {"100.07", "壹佰元零柒分"}, {"101", "壹佰零壹元整"},
        {"1000", "壹仟元整"}, {"1001", "壹仟零壹元整"}, {"10000", "壹万元整"}, {"10010", "壹万零壹拾元整"}, {"20000.08", "贰万元零捌分"},
        {"30600", "叁万零陆佰元整"}, {"100000", "壹拾万元整"}, {"100001", "壹拾万零壹元整"}, {"1000000.01", "壹佰万元零壹分"},
        {"100000000", "壹亿元整"}, {"100000001", "壹亿壹元整"}, {"100010000", "壹亿壹万元整"}, {"110000000", "壹亿壹仟万元整"},
        {"100100100.10", "壹亿壹拾万零壹佰元壹角"}, {"123456789.12", "壹亿贰仟叁佰肆拾伍万陆仟柒佰捌拾玖元壹角贰分"},
        {"1000000000000", "壹万亿元整"}, {"1000100000000", "壹万零壹亿元整"},
        {"9999999999999.99", "玖万玖仟玖佰玖拾玖亿玖仟玖佰玖拾玖万玖仟玖佰玖拾玖元玖角玖分"}, {"10000000000000", "Infinity"},
        {"-1", "负数：壹元整"}, {"-1234.5", "负数：壹仟贰佰叁拾肆元伍角"}, {"-0.004", "零元整"}, {"-10000000000000", "Infinity"},
    };
    // clang-format on
    for (const auto &[amount, capitals] : cases) EXPECT_EQ(nvo_common::of_numtocap(number(amount)), capitals) << amount;
}

// Zero and negative numbers give an empty text, as does a base other than the three in the table,
// such as 10.
TEST(texts, number_bases)
{
    // clang-format off
    const struct { long number; const char *binary, *octal, *hexadecimal; } cases[] = {
        {0, "", "", ""}, {-5, "", "", ""}, {10, "1010", "12", "A"}, {255, "11111111", "377", "FF"},
        {4095, "111111111111", "7777", "FFF"},
    };
    // clang-format on
    for (const auto &[number, binary, octal, hexadecimal] : cases) {
        EXPECT_EQ(nvo_common::of_changejz(number, 2), binary);
        EXPECT_EQ(nvo_common::of_changejz(number, 8), octal);
        EXPECT_EQ(nvo_common::of_changejz(number, 16), hexadecimal);
    }
    EXPECT_EQ(nvo_common::of_changejz(10, 10), "");
    // Pads to eight hexadecimal digits: 24 is 18 in base 16. The next value, the largest of 32
    // bits, needs all eight.
    EXPECT_EQ(nvo_common::of_itoz(24), "00000018");
    EXPECT_EQ(nvo_common::of_itoz(4294967295), "FFFFFFFF");
    EXPECT_EQ(nvo_common::type_code(0), "00");
    // Two digits in small letters, unlike the capitals of of_changejz; the program folders such as
    // vorn0b use this form.
    EXPECT_EQ(nvo_common::type_code(11), "0b");
}

// --- Grids

static rt::definition columns(std::vector<rt::column> columns)
{
    rt::definition definition;
    definition.columns = std::move(columns);
    return definition;
}

// Joins the first column of all rows, so that one comparison checks both the number of rows and
// their order.
static QString first_column(const rt::store &rows)
{
    QString all;
    for (long row = 1; row <= rows.row_count(); ++row) all += rows.text(row, 1);
    return all;
}

class row_copy : public testing::Test
{
protected:
    row_copy()
    {
        // insert_row() returns the number of the new row, which set() then fills.
        for (const char *name : {"A", "B", "C"}) source.set(source.insert_row(), "name", name);
        for (const char *name : {"1", "2", "3", "4"}) target.set(target.insert_row(), "name", name);
    }

    // The two layouts differ on purpose: "name" is column 2 here and column 1 in the target,
    // "other" exists only here and "extra" only there, so copying by position would show.
    rt::store source {columns({rt::text_column("other", 10), rt::text_column("name", 10), rt::decimal_column("sum")})};
    rt::store target {columns({rt::text_column("name", 10), rt::decimal_column("sum"), rt::text_column("extra", 5, "x")})};
};

TEST_F(row_copy, pairs_columns_by_name)
{
    source.set(2, "sum", number("1.5"));
    // Row 2 is "B". A position of 0 appends, which puts it after the four target rows as row 5,
    // where "extra" keeps its default.
    EXPECT_EQ(nvo_common::of_rowscopy(source, 2, 2, target, 0), 1);
    EXPECT_EQ(target.text(5, "name"), "B");
    EXPECT_EQ(target.decimal(5, "sum"), number("1.5"));
    EXPECT_EQ(target.text(5, "extra"), "x");
}

// Swapped bounds are put in order, and bounds beyond the source are cut to its three rows.
// Position 0, or one past the end, appends in order. Otherwise each row goes before the same
// position, which reverses them: A, B, C before row 2 give 1CBA234. A negative position means the
// first row.
TEST_F(row_copy, places_rows_before_one_row)
{
    // clang-format off
    const struct { long start, end, before; const char *result; } cases[] = {
        {1, 3, 0, "1234ABC"}, {3, 1, 0, "1234ABC"}, {-5, 2147483647, 9, "1234ABC"}, {1, 3, 2, "1CBA234"}, {1, 3, -1, "CBA1234"},
        {1, 1, 4, "123A4"}, {4, 9, 0, "1234"},
    };
    // clang-format on
    for (const auto &[start, end, before, result] : cases) {
        // Each case gets its own copy, so that the target still holds 1234 for the last check.
        rt::store copy(target.layout());
        target.copy_rows(1, 4, copy);
        nvo_common::of_rowscopy(source, start, end, copy, before);
        EXPECT_EQ(first_column(copy), result);
    }
    // Source and target are the same store here. The four original rows must be copied, not those
    // just inserted, although every insertion shifts the rows below it.
    nvo_common::of_rowscopy(target, 1, 100, target, 1);
    EXPECT_EQ(first_column(target), "43211234");
}

TEST(print_setup, gives_the_programs_margins)
{
    rt::testing::session session;
    rt::store page(columns({rt::text_column("name", 10)}));
    gs_prnset = {.top = 10, .bottom = 10, .left = 10, .right = 10};
    qputenv("PRINT_TO", session.folder().toUtf8());
    // The arguments are added to the program's margins: the top becomes 10 + 5 = 15, while the -3
    // is ignored and the bottom stays 10.
    EXPECT_TRUE(nvo_common::of_printer_setup(page, true, 5, -3, 0, 0, 12));
    EXPECT_EQ(page.layout().page.top, 15);
    EXPECT_EQ(page.layout().page.bottom, 10);
    EXPECT_EQ(page.layout().page.paper, 12);
    // A paper number of 256 is not taken over, and the page falls back to 0.
    EXPECT_TRUE(nvo_common::of_printer_setup(page, true, 0, 0, 0, 0, 256));
    EXPECT_EQ(page.layout().page.paper, 0);
    qunsetenv("PRINT_TO");

    // Without PRINT_TO there is no printer. The call fails silently when messages are off, and the
    // extra margins of 9 are not added.
    EXPECT_FALSE(nvo_common::of_printer_setup(page, false, 9, 9, 9, 9, 9));
    EXPECT_EQ(page.layout().page.top, 10);
    rt::testing::expect_message("本机没有安装打印机，请先安装打印机！", "提示信息");
    EXPECT_FALSE(nvo_common::of_printer_setup(page, true, 0, 0, 0, 0, 0));
}

TEST(digit_masks, are_set_by_column)
{
    rt::testing::session session;
    rt::definition layout = columns({rt::text_column("tpdm", 20), rt::text_column("tphm", 20)});
    layout.detail = {100, {rt::field("tpdm", {0, 0, 400, 80}), rt::field("tphm", {400, 0, 400, 80})}};
    rt::store form(layout);
    // The mask gets one "#" for each allowed digit, so lengths 12 and 8 give masks of 12 and 8
    // signs. A column that the layout lacks makes the call fail with a message.
    EXPECT_TRUE(nvo_common::of_fphm_setmask(form, {{"tpdm", 12}, {"tphm", 8}}));
    EXPECT_EQ(form.layout().detail.objects[0].look.edit.mask, "############");
    EXPECT_EQ(form.layout().detail.objects[1].look.edit.mask, "########");
    rt::testing::expect_message("修改数据格式失败！", "错误信息");
    EXPECT_FALSE(nvo_common::of_fphm_setmask(form, {{"missing", 12}}));
}

// --- Files

class whole_files : public testing::Test
{
protected:
    rt::testing::session session;
    QString text;
};

TEST_F(whole_files, texts_are_kept_in_gbk)
{
    // The longer text goes first, so that bytes left over from it would show if the second write
    // did not replace the whole file.
    ASSERT_TRUE(nvo_common::of_writetxtfile(".\\a.txt", "a much longer text", true));
    ASSERT_TRUE(nvo_common::of_writetxtfile(".\\a.txt", "发票\r\nb\n", true));
    EXPECT_EQ(rt::read_file("a.txt"), QByteArray("\xB7\xA2\xC6\xB1\r\nb\n"));
    EXPECT_TRUE(nvo_common::of_readblobfile("a.txt", text, true));
    EXPECT_EQ(text, "发票\r\nb\n");
    // Reading as a text file joins the lines and drops their breaks, while the blob reader above
    // keeps them.
    EXPECT_TRUE(nvo_common::of_readtxtfile("a.txt", text, true));
    EXPECT_EQ(text, "发票b");
}

TEST_F(whole_files, a_byte_order_mark_tells_the_encoding_of_a_text_file)
{
    // The same character in UTF-8, little-endian and big-endian UTF-16. None of the bytes is zero,
    // so each fits in a C string.
    for (const char *content : {"\xEF\xBB\xBF\xE5\x8F\x91", "\xFF\xFE\xD1\x53", "\xFE\xFF\x53\xD1"}) {
        ASSERT_TRUE(rt::write_file("a.txt", content));
        EXPECT_TRUE(nvo_common::of_readtxtfile("a.txt", text, true));
        EXPECT_EQ(text, "发");
    }
}

TEST_F(whole_files, failures_are_told_when_asked_for)
{
    // An old value shows that a failed read empties the text instead of leaving it.
    text = "old";
    EXPECT_FALSE(nvo_common::of_readblobfile("missing", text, false));
    EXPECT_EQ(text, "");
    rt::testing::expect_message("文件不存在！", "错误信息");
    EXPECT_FALSE(nvo_common::of_readtxtfile("missing", text, true));
    rt::testing::expect_message("文件名错误！", "错误信息");
    // A null name and an empty name are told apart: the first is a wrong name, the second only
    // fails on opening.
    EXPECT_FALSE(nvo_common::of_writetxtfile(QString(), "x", true));
    rt::testing::expect_message("打开文件失败！", "错误信息");
    EXPECT_FALSE(nvo_common::of_writetxtfile("", "x", true));
    EXPECT_FALSE(nvo_common::of_writetxtfile("missing/a.txt", "x", false));
}

TEST_F(whole_files, a_report_sets_both_texts_against_each_other)
{
    const QString sent = QString("x").repeated(236) + "abc";
    const auto report = [&](const QString &read_back) {
        nvo_common::of_write_report("09", "123456789012", QDate(2012, 5, 1), "1370011110", "00000001", sent, read_back);
        nvo_common::of_readblobfile("report/vorn09_20120501_123456789012_1370011110_00000001.txt", text, true);
        return text.split("\r\n");
    };

    // The read-back text has 14 characters in front that the sent one lacks; the report gives them
    // a row of their own, so that the rest lines up in rows of 236.
    QStringList lines = report("12345678901234" + QString("x").repeated(236) + "aXcd");
    EXPECT_EQ(lines[0], "发票类型：09    开票日期：2012-05-01    税控盘编号：123456789012    发票代码：1370011110    发票号码：00000001");
    EXPECT_EQ(lines[7].left(18), "      123456789012");
    EXPECT_EQ(lines[8], QString(242, '-'));
    EXPECT_EQ(lines.mid(9, 3), QStringList({"前：  " + QString(14, ' '), "后：  12345678901234", "==    " + QString(14, ' ')}));
    // "^" fills a place where one text has ended. Below, "#" marks a difference, here b against X,
    // and "!" a character without a partner.
    EXPECT_EQ(lines.mid(17, 3), QStringList({"前：  abc^", "后：  aXcd", "==     # !"}));
    // Only the "#" counts, not the "!". For the same reason the empty text below gives a total of
    // 0 although everything is missing.
    EXPECT_EQ(lines[24], "TOTAL = 1");
    EXPECT_EQ(lines[29], "前：  " + sent);
    EXPECT_EQ(lines.size(), 36);

    lines = report("");
    EXPECT_EQ(lines[10], "后：  " + QString(14, '^'));
    EXPECT_TRUE(lines.contains("TOTAL = 0"));
}
