/*
 * Checks the password cipher and the digest functions against known results and against input they
 * must refuse. The two groups report success differently: triple_des returns 0 and digest returns
 * 1. A session comes first wherever files or settings are used, because the cipher key lives in
 * ini/outside.ini.
 */
#include "outside/cipher/cipher.h"
#include "outside/switchboard/switchboard.h"
#include "runtime/core/files.h"
#include "runtime/core/settings.h"
#include "runtime/core/text.h"
#include "runtime/testing/testing.h"

#include <gtest/gtest.h>

#include <QFileInfo>

#include <thread>

namespace {

QByteArray enciphered(const QByteArray &text)
{
    QByteArray output;
    EXPECT_EQ(triple_des::DesEn(text, output), 0);
    return output;
}

} // namespace

TEST(cipher, passwords_come_back)
{
    const rt::testing::session session;
    // A given key makes the cipher texts below constant. Eight characters yield 32 hex digits and
    // not 16, since padding is added even to a full block.
    rt::write_setting("ini/outside.ini", "Cipher", "Key", "0123456789ABCDEF23456789ABCDEF01456789ABCDEF0123");
    EXPECT_EQ(enciphered(""), "832846B52F9E213D");
    EXPECT_EQ(enciphered("abc"), "E2EFF66D57AA8233");
    EXPECT_EQ(enciphered("12345678"), "E184C00B08D473AABCFD4443F88C8EA1");

    for (const QString text : {"", "abc", "12345678", " 中文 "}) {
        QByteArray plain;
        EXPECT_EQ(triple_des::DesDe(enciphered(rt::to_gbk(text)), plain), 0);
        EXPECT_EQ(rt::from_gbk(plain), text);
    }
    // Among these are odd lengths, a character that is no hex digit, and sixteen zeros, which have
    // the right form and must still be refused. The output stays as it was in each case.
    for (const QByteArray damaged : {"", "abc", "832846B52F9E213", "832846B52F9E213D00", "0000000000000000", "832846B52F9E213G"}) {
        QByteArray unchanged = "before";
        EXPECT_EQ(triple_des::DesDe(damaged, unchanged), 1) << damaged.constData();
        EXPECT_EQ(unchanged, "before");
    }
}

TEST(cipher, one_key_is_made_for_all_programs)
{
    const rt::testing::session session;
    std::array<QByteArray, 4> outputs;
    std::vector<std::thread> programs;
    // No key has been written yet, so the four threads compete to make it. If two keys came about,
    // some output would differ from a later enciphering.
    for (QByteArray &output : outputs) programs.emplace_back([&output] { triple_des::DesEn("secret", output); });
    for (std::thread &program : programs) program.join();

    for (const QByteArray &output : outputs) EXPECT_EQ(output, enciphered("secret"));
    EXPECT_EQ(rt::read_setting("ini/outside.ini", "Cipher", "Key").size(), 48);
    EXPECT_EQ(QFileInfo(rt::path("ini/outside.ini")).permissions() & (QFile::ReadGroup | QFile::ReadOther), 0);
}

TEST(cipher, a_damaged_key_is_kept_and_told)
{
    const rt::testing::session session;
    // A key of the wrong length must not be replaced by a new one, or passwords enciphered earlier
    // could no longer be read.
    rt::write_setting("ini/outside.ini", "Cipher", "Key", "0123");
    QByteArray output;
    EXPECT_EQ(triple_des::DesEn("abc", output), 1);
    EXPECT_EQ(rt::read_setting("ini/outside.ini", "Cipher", "Key"), "0123");
}

TEST(digest, of_texts_and_files)
{
    const rt::testing::session session;
    rt::write_file("temp/package", "abc");
    QByteArray output;
    EXPECT_EQ(digest::MD5(1, "abc", output), 1);
    EXPECT_EQ(output, "900150983cd24fb0d6963f7d28e17f72");
    output.clear();
    // The first argument 2 takes the text as a file name, and a path with backslashes must find
    // the same file.
    EXPECT_EQ(digest::MD5(2, ".\\temp\\package", output), 1);
    EXPECT_EQ(output, "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(digest::MD5(2, "temp/missing", output), 0);
}

TEST(digest, base64_refuses_what_is_none)
{
    QByteArray output;
    EXPECT_EQ(digest::Base64(1, "a b", output), 1);
    EXPECT_EQ(output, "YSBi");
    // Line breaks and blanks are skipped, even between the two padding signs.
    EXPECT_EQ(digest::Base64(2, "YS\r\nBi Yw= =", output), 1);
    EXPECT_EQ(output, "a bc");
    for (const QByteArray wrong : {"YSB", "YSB!", "YS=i", "Y===", "YSBi="})
        EXPECT_EQ(digest::Base64(2, wrong, output), 0) << wrong.constData();
}
