/*
 * Tests how an index becomes a list of packages, which descriptors are listed, and which packages
 * are accepted. The index tests go through packages_of(), which writes the text to a file, reads
 * it with two fixed programs installed and joins the file names and URLs found. The other tests
 * call the functions directly on files in the session's folder.
 */
#include "outside/transfer/archive.h"
#include "runtime/core/files.h"
#include "runtime/testing/testing.h"
#include "upcommon/upgrade_index.h"

#include <gtest/gtest.h>

namespace {

class upgrade_index : public testing::Test
{
protected:
    /// The packages for the programs 0A at ID "a" and KJ at "k".
    static QString packages_of(const QString &index)
    {
        std::vector<program_descriptor> installed(2);
        std::tie(installed[0].fplx, installed[0].id, installed[1].fplx, installed[1].id) = std::tuple("0A", "a", "KJ", "k");
        rt::write_text("index.xml", index);
        const auto entries = of_read_xml_downloadconfig("index.xml", installed, false);
        // "no index" stands for one that can't be read, while an index that offers nothing gives
        // an empty text.
        if (!entries) return "no index";
        QStringList files;
        for (const upgrade_entry &entry : *entries) files << entry.file_name() + entry.url;
        return files.join(" ");
    }

    static QString step(const QString &from, const QString &to) { return "<Fplx ID=\"" + from + "\"><ID>" + to + "</ID></Fplx>"; }
    static QString of(const QString &code, const QString &steps) { return "<Configure Fplx=\"" + code + "\">" + steps + "</Configure>"; }

    rt::testing::session session;
};

TEST_F(upgrade_index, follows_each_program_s_chain_from_its_installed_id)
{
    // In the first case the steps are out of order and x to a isn't on the way, yet a to b to c is
    // found, and 0A comes before KJ as in the installed list. Program codes match in either case,
    // but IDs don't: "A" is not "a". Of two entries for one program the first counts, even when
    // empty.
    const std::pair<QString, QString> cases[] {
        {of("kj", step("k", "l")) + of("0a", step("b", "c") + step("x", "a") + step("a", "b")), "0a_b.Zip 0a_c.Zip kj_l.Zip"},
        {of("0A", step("A", "b")), ""},
        {of("0A", "") + of("0A", step("a", "b")), ""},
        {of("0A", step("a", "a")), ""},
        {of("0A", step("a", "b") + step("b", "c") + step("c", "b")), "0A_b.Zip 0A_c.Zip"},
        {of("0A", step("a", "b") + step("b", "/../../x") + step("/../../x", "c")), "0A_b.Zip"},
        {of("0A", step("a", ".b")), ""},
        {"<configure FPLX=\"0a\"><fplx id=\"a\"><url>?x=1&y=2</url><id>b</id></fplx></configure>", "0a_b.Zip?x=1&y=2"},
    };
    // A chain ends before an ID it has already reached, so a, b, c and back to b gives two
    // packages. It also ends before an ID that is unfit for a file name, such as "/../../x" or
    // ".b".
    for (const auto &[content, expected] : cases) EXPECT_EQ(packages_of("<U>" + content + "</U>"), expected) << content.toStdString();
}

TEST_F(upgrade_index, an_index_that_is_cut_off_is_none)
{
    const QString whole = "<?xml version=\"1.0\"?><!-- <U/> --><U>" + of("0A", step("a", "b")) + "<Configure/></U>";
    // Tries every shorter length, from nothing to all but the last character. The <U/> inside the
    // comment must not pass for a complete root element.
    for (qsizetype length = 0; length < whole.size(); ++length) EXPECT_EQ(packages_of(whole.left(length)), "no index") << length;
    EXPECT_EQ(packages_of(whole + "\r\n<!-- made today -->\r\n"), "0A_b.Zip");
    EXPECT_EQ(packages_of("<U/>"), "");
    EXPECT_EQ(packages_of("no XML at all"), "no index");
}

TEST_F(upgrade_index, lists_the_programs_whose_descriptor_bears_their_code)
{
    rt::make_folder("ini");
    // The descriptor of 09 bears the code 08 and is left out. The others are listed with their
    // codes in capitals, while the IDs keep their spelling, as in KJ=vkj.
    for (const auto &[file, code] : {std::pair("kj", "kj"), std::pair("0a", "0A"), std::pair("09", "08"), std::pair("00", "00")})
        rt::write_text(program_descriptor::file(file),
                       QString(R"(<P><Data name="Fplx" value="%1"/><Data name="ID" value="v%1"/></P>)").arg(code));
    QStringList listed;
    const auto installed = of_read_config_update(false);
    for (const program_descriptor &program : installed.value()) listed << program.fplx + "=" + program.id;
    EXPECT_EQ(listed.join(" "), "00=v00 0A=v0A KJ=vkj");

    // A folder under a descriptor's name can't be read as a file. The whole list is then refused,
    // not just this one program.
    rt::make_folder("ini/vorn01.xml");
    EXPECT_FALSE(of_read_config_update(false)) << "one cannot be read";
}

TEST_F(upgrade_index, the_digest_covers_program_code_and_file)
{
    rt::write_file("package", "abc");
    // The same digest fits 09 but not 0a, so the code is part of what is digested. Capitals in it
    // don't matter, but a trailing space does.
    EXPECT_TRUE(of_checkfilemd5("09", "package", "B246BDF3cd362e6df687e4e2569c57ae", true));
    EXPECT_FALSE(of_checkfilemd5("0a", "package", "b246bdf3cd362e6df687e4e2569c57ae", false));
    EXPECT_FALSE(of_checkfilemd5("09", "package", "b246bdf3cd362e6df687e4e2569c57ae ", false));
    rt::testing::expect_message("下载的设计升级包内容有问题！", "错误信息");
    EXPECT_FALSE(of_checkfilemd5("09", "lost", "", true));
}

TEST_F(upgrade_index, a_package_may_bring_everything_but_an_installation_s_data)
{
    const auto is_let_through = [](const QString &name) {
        rt::write_file("package", archive::packed({{"ini/vorn09.xml", "new"}, {name, "x"}}));
        return leaves_data_alone("package", false);
    };
    // Names are compared after case folding, which also turns ſ into s, and with backslashes, "."
    // parts and doubled slashes evened out.
    for (const QString name : {"database/vorn.db", "DataBase\\vorn.db", "./disks/660000000001.db", ".\\Disks/", "diſks/1",
                               "office//office.db", "Backup", "ini/outside.ini", "INI\\.\\OutSide.ini"})
        EXPECT_FALSE(is_let_through(name)) << name.toStdString();
    // Only whole parts of a path count, starting at the top: databases is not database, and a
    // backup folder inside vorn09 is free.
    for (const QString name : {"derozaapp", "databases/x", "vorn09/backup/x", "ini/outside.ini.txt", "ini/config.ini"})
        EXPECT_TRUE(is_let_through(name)) << name.toStdString();

    rt::write_file("package", "no archive");
    rt::testing::expect_message("下载的设计升级包内容有问题！", "错误信息");
    EXPECT_FALSE(leaves_data_alone("package", true));
}

} // namespace
