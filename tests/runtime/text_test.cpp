/*
 * Checks the text functions: GBK conversion and cutting by bytes, reading and formatting of
 * numbers and dates, and the Chinese sort order. Most tests compare one call with a literal
 * result. Two go through whole code ranges instead, and one takes the iconv library as its
 * reference.
 */
#include "runtime/core/text.h"

#include <gtest/gtest.h>

#include <QScopeGuard>

#include <ctime>
#include <iconv.h>

namespace rt {
// Lets GoogleTest print a readable date when a comparison fails. It has to stand in namespace rt
// to be found through the type; null prints as nothing.
static void PrintTo(const nullable<QDate> &date, std::ostream *out) { *out << date.value_or({}).toString().toStdString(); }
} // namespace rt

using namespace rt;

TEST(gbk, chinese_characters_take_two_bytes)
{
    // The literal is split because an a right after \xB1 would be read as a further hex digit.
    EXPECT_EQ(to_gbk("发票a"), QByteArray("\xB7\xA2\xC6\xB1"
                                          "a"));
    EXPECT_EQ(from_gbk("\xB7\xA2\xC6\xB1"
                       "a"),
              "发票a");
    EXPECT_EQ(to_gbk("€丂—·镕"), QByteArray("\x80\x81\x40\xA1\xAA\xA1\xA4\xE9\x46"));
    // The euro sign is the single byte 80, so the lengths are 1 + 1 + 2.
    EXPECT_EQ(gbk_length("€a发"), 4);
}

// Covers 126 lead bytes with 190 trail bytes each, 23,940 codes. No two of them may share a
// character, or one could not come back.
TEST(gbk, every_two_byte_code_comes_back)
{
    for (int lead = 0x81; lead <= 0xFE; ++lead) {
        for (int trail = 0x40; trail <= 0xFE; ++trail) {
            if (trail == 0x7F) continue;
            const char code[] = {char(lead), char(trail)};
            const QByteArray bytes(code, 2);
            ASSERT_EQ(to_gbk(from_gbk(bytes)), bytes);
        }
    }
}

TEST(gbk, what_does_not_fit_is_replaced_and_swallows_nothing)
{
    EXPECT_EQ(to_gbk("a한b😀c"), "a?b?c");
    EXPECT_EQ(gbk_length("a한b😀c"), 5);
    // A lead byte without a valid trail byte is replaced alone, and the < after it is kept. The
    // lone lead byte at the end is replaced too.
    EXPECT_EQ(from_gbk("\xB7<x>\xFF\xB7"), u"\uFFFD<x>\uFFFD\uFFFD"_qs);
}

TEST(gbk, tells_the_first_character_that_it_lacks)
{
    EXPECT_EQ(first_outside_gbk("刘? ￥5 ㎡ €\r\n"), "");
    EXPECT_EQ(first_outside_gbk("刘䶮 ¥5 m³"), "䶮");
    // This character is a surrogate pair in UTF-16 and must be returned whole.
    EXPECT_EQ(first_outside_gbk("a𠮷b"), "𠮷");
}

TEST(gbk, knows_which_of_its_codes_are_gb2312)
{
    const iconv_t reader = iconv_open("UTF-8", "GB2312");
    for (int code = 0x8140; code <= 0xFEFE; ++code) {
        char from[] = {char(code >> 8), char(code & 0xFF)}, to[8], *in = from, *out = to;
        std::size_t left = sizeof from, room = sizeof to;
        if ((code & 0xFF) < 0x40 || (code & 0xFF) == 0x7F || (code & 0xFF) == 0xFF) continue;
        // If iconv refuses the code, out stays at the start of the buffer. The reference is then
        // an empty string, which differs from the character, so is_gb2312 has to say no.
        iconv(reader, &in, &left, &out, &room);
        const QString character = from_gbk(QByteArray(from, 2));
        ASSERT_EQ(is_gb2312(character), character == QString::fromUtf8(to, out - to)) << std::hex << code;
    }
    iconv_close(reader);
    // Characters that GBK lacks do not count against a text; the euro sign, which GBK has and
    // GB2312 lacks, does.
    EXPECT_TRUE(is_gb2312("a\r\n한😀")) << "which GBK has as question marks";
    EXPECT_FALSE(is_gb2312("5€"));
}

TEST(gbk, cuts_never_go_through_a_character)
{
    // In bytes: a is 1, 发 is 2 and 3, 票 is 4 and 5, b is 6. A character that a cut would split is
    // dropped, so bytes 3 to 5 give just 票.
    const QString text = "a发票b";
    EXPECT_EQ(gbk_left(text, 2), "a");
    EXPECT_EQ(gbk_left(text, 3), "a发");
    EXPECT_EQ(gbk_left(text, 99), text);
    EXPECT_EQ(gbk_left(text, -1), "");
    EXPECT_EQ(gbk_right(text, 2), "b");
    EXPECT_EQ(gbk_right(text, 3), "票b");
    EXPECT_EQ(gbk_mid(text, 2, 2), "发");
    EXPECT_EQ(gbk_mid(text, 3, 3), "票");
    EXPECT_EQ(gbk_mid(text, 4), "票b");
    EXPECT_EQ(gbk_mid(text, 9), "");
    EXPECT_EQ(gbk_left("a😀b", 2), "a😀");
}

TEST(text, blanks_and_letter_case)
{
    // Only blanks are trimmed at the ends; the tab stays.
    EXPECT_EQ(trim("  a b\t "), "a b\t");
    // Letter case and trailing blanks make no difference, leading blanks do.
    EXPECT_TRUE(same_text("Abc  ", "aBC"));
    EXPECT_FALSE(same_text(" abc", "abc"));
}

TEST(text, reads_numbers)
{
    for (const char *text : {"1", " -1.5 ", ".5", "5.", "+007"}) EXPECT_TRUE(is_number(text)) << text;
    for (const char *text : {"", " ", "-", ".", "1 2", "1.2.3", "1e5", "0x10", "１", "--1", "1-"}) EXPECT_FALSE(is_number(text)) << text;
    EXPECT_EQ(to_integer(" 0012 "), 12);
    // Decimals are cut towards zero. Text that is no number, or one too large, gives 0.
    EXPECT_EQ(to_integer("-1.9"), -1);
    EXPECT_EQ(to_integer("12x"), 0);
    EXPECT_EQ(to_integer("99999999999999999999"), 0);
}

TEST(text, reads_dates_and_times)
{
    for (const char *text : {"2012-05-01", " 2012-5-1 ", "2012年05月01日", "2012年5月1日"})
        EXPECT_EQ(to_date(text), QDate(2012, 5, 1)) << text;
    for (const char *text : {"", "2012-05", "2012-05-", "2012-13-01", "2012-02-30", "2012-05-01x", "2012年5月1", "0000-00-00", "12-05-01"})
        EXPECT_TRUE(to_date(text).is_null()) << text;
    EXPECT_EQ(to_time("9:05:07"), QTime(9, 5, 7));
    // Digits beyond milliseconds are cut: rounding would push this time past midnight.
    EXPECT_EQ(to_time("23:59:59.999999"), QTime(23, 59, 59, 999));
    for (const char *text : {"", "24:00:00", "10:", "10:61:00", "1000"}) EXPECT_FALSE(is_time(text)) << text;
}

TEST(text, shows_numbers_in_a_format)
{
    // clang-format off
    const struct { const char *number, *pattern, *shown; } cases[] = {
        {"1234567.5", "###,##0.00", "1,234,567.50"}, {"-1234.565", "###,##0.00", "-1,234.57"}, {"0", "###,##0.00", "0.00"},
        {"-0.001", "#####0.00", "0.00"}, {"999", "###,##0", "999"}, {"1000", "###,##0", "1,000"}, {"12", "00000", "00012"},
        {"0", "####", "0"}, {"12.5", "[general]", "12.5"},
    };
    // clang-format on
    for (const auto &[number, pattern, shown] : cases) EXPECT_EQ(format(decimal::parse(number), pattern), shown) << number;
    EXPECT_EQ(format(value(), "###,##0.00"), "");
    // The value is a text, so its leading zeros survive the # places.
    EXPECT_EQ(format("00001234", "########"), "00001234");
}

TEST(text, shows_date_times_in_a_format)
{
    const QDateTime moment(QDate(2012, 5, 1), QTime(9, 5, 7));
    // clang-format off
    const struct { const char *pattern, *shown; } cases[] = {
        {"yyyy-mm-dd", "2012-05-01"}, {"yyyymmdd", "20120501"}, {"yyyy年mm月dd日", "2012年05月01日"}, {"yyyy-m-d", "2012-5-1"},
        {"hh:mm:ss", "09:05:07"}, {"yyyymmddhhmmss", "20120501090507"}, {"[shortdate] [time]", "2012-05-01 09:05:07"},
        {"yyyy-mm", "2012-05"},
    };
    // clang-format on
    for (const auto &[pattern, shown] : cases) EXPECT_EQ(format(moment, pattern), shown) << pattern;
}

TEST(text, keeps_the_hour_that_summer_time_leaves_out)
{
    const bool had_zone = qEnvironmentVariableIsSet("TZ");
    const auto go_to = [](const char *zone) {
        // The C library reads TZ again on tzset(), so changing the variable alone is not enough.
        zone ? qputenv("TZ", zone) : qunsetenv("TZ");
        tzset();
    };
    // Copies the old zone before it is changed and restores it however the test ends. A variable
    // that was not set is removed again, not left empty.
    const auto back = qScopeGuard([&, zone = qgetenv("TZ")] { go_to(had_zone ? zone.constData() : nullptr); });
    const QDate day(2027, 3, 28);
    // Both zones go forward an hour on that Sunday, the first at 2:00 and the second at midnight.
    // So 2:30 and 0:30 do not exist there, and in the second zone even the start of the day is
    // missing; they must still be kept as written and sort in their place.
    for (const auto &[zone, hour] : {std::pair("XXX-1YYY,M3.5.0/2,M10.5.0/3", 2), std::pair("XXX5YYY,M3.5.0/0,M10.5.0/0", 0)}) {
        go_to(zone);
        const QDateTime left_out = date_time(day, QTime(hour, 30));
        EXPECT_TRUE(left_out.isValid());
        EXPECT_EQ(format(left_out, "[shortdate] [time]"), QString("2027-03-28 0%1:30:00").arg(hour));
        EXPECT_LT(date_time(day.addDays(-1), QTime(23, 59)), left_out);
        EXPECT_LT(left_out, date_time(day, QTime(hour + 2, 0)));
        EXPECT_EQ(start_of_day(day).time(), QTime(0, 0));
    }
}

TEST(value, reads_as_another_kind_where_it_fits)
{
    EXPECT_EQ(value("12.50").decimal(), decimal::parse("12.5"));
    // Cut to a whole number. Empty text, or a number too large, gives null here, not the 0 of
    // to_integer.
    EXPECT_EQ(value("12.50").number(), 12);
    EXPECT_TRUE(value("").number().is_null());
    EXPECT_TRUE(value("99999999999999999999").number().is_null());
    EXPECT_TRUE(value("abc").decimal().is_null());
    EXPECT_EQ(value("2012-05-01 09:05:07.123000").datetime(), QDateTime(QDate(2012, 5, 1), QTime(9, 5, 7, 123)));
    EXPECT_EQ(value("2012-05-01").datetime(), QDateTime(QDate(2012, 5, 1), QTime(0, 0)));
    // A wrong time makes the whole value null instead of leaving the date at midnight.
    EXPECT_TRUE(value("2012-05-01 25:00:00").datetime().is_null());
    EXPECT_EQ(value(0.1).text(), "0.1");
}

TEST(chinese_order, common_characters_give_the_letter_of_their_section)
{
    // Where GB2312 begins each letter's section of the common characters.
    // clang-format off
    const struct { char letter; const char *from; } sections[] = {
        {'a', "\xB0\xA1"}, {'b', "\xB0\xC5"}, {'c', "\xB2\xC1"}, {'d', "\xB4\xEE"}, {'e', "\xB6\xEA"}, {'f', "\xB7\xA2"},
        {'g', "\xB8\xC1"}, {'h', "\xB9\xFE"}, {'j', "\xBB\xF7"}, {'k', "\xBF\xA6"}, {'l', "\xC0\xAC"}, {'m', "\xC2\xE8"},
        {'n', "\xC4\xC3"}, {'o', "\xC5\xB6"}, {'p', "\xC5\xBE"}, {'q', "\xC6\xDA"}, {'r', "\xC8\xBB"}, {'s', "\xC8\xF6"},
        {'t', "\xCB\xFA"}, {'w', "\xCD\xDA"}, {'x', "\xCE\xF4"}, {'y', "\xD1\xB9"}, {'z', "\xD4\xD1"},
    };
    // clang-format on
    int count = 0;
    // Starts out null, which has to sort before the first character.
    QString former;
    for (int code = 0xB0A1; code <= 0xD7F9; ++code) {
        // Skips trail bytes that the section does not use. There remain 39 lead bytes with 94
        // codes each and 89 codes under D7: 3,666 + 89 = 3,755.
        if ((code & 0xFF) < 0xA1 || (code & 0xFF) == 0xFF) continue;
        const char bytes[] = {char(code >> 8), char(code), 0};
        char expected = 0;
        // The sections ascend, so the last one that begins at or before the code wins.
        for (const auto &section : sections)
            if (QByteArray(section.from) <= QByteArray(bytes)) expected = section.letter;
        const QString character = from_gbk(bytes);
        ASSERT_EQ(pinyin_initial(character[0]), expected) << character.toStdString();
        ASSERT_TRUE(compare_chinese(former, character) < 0) << character.toStdString();
        former = character;
        ++count;
    }
    EXPECT_EQ(count, 3755);
}

TEST(chinese_order, rarer_characters_stand_among_the_common_ones)
{
    // 鏢 is not among the common characters, yet its reading places it before 冰.
    EXPECT_TRUE(compare_chinese("鏢", "冰") < 0);
    EXPECT_TRUE(compare_chinese("李四", "张三") < 0);
    // A text comes before a longer one that begins with it, and letters come before Chinese
    // characters.
    EXPECT_TRUE(compare_chinese("张", "张三") < 0);
    EXPECT_TRUE(compare_chinese("Z９", "阿") < 0);
    EXPECT_EQ(pinyin_initial(u'鑫'), 'x');
    EXPECT_EQ(pinyin_initial(u'淼'), 'm');
    EXPECT_EQ(pinyin_initial(u'運'), 'y');
    // Punctuation and Latin letters have no initial and give 0.
    EXPECT_EQ(pinyin_initial(u'。'), 0);
    EXPECT_EQ(pinyin_initial(u'A'), 0);
}
