/*
 * Exercises the window that uninstalls programs and the one that changes their tax application.
 * The fixture writes three descriptors, registers two of those programs in tskfplx and has the
 * descriptors read into gds_fplx. The tests then compare the files left in ini, the list in memory
 * and the rows still in use, since one of them can change without the others.
 */
#include "tests/hub/hub_users.h"

#include "hubtemplate/w_fpmb_xgyy.h"
#include "hubtemplate/w_fpmb_xzxt.h"
#include "runtime/core/files.h"

#include <QFile>

using namespace rt::testing;

namespace {

class installed_programs : public hub_users
{
protected:
    installed_programs()
    {
        rt::make_folder("ini");
        for (const QString code : {"01", "09", "0a"}) install(code, code);
        // 01 gets no row here. The third value is swyy: '1' for 09, null for 0A.
        change("INSERT INTO tskfplx VALUES ('09', '', '1', 2, '1'), ('0A', '', NULL, 2, '1')");
        // The base class opened the database before these files existed, so they have to be read
        // again.
        database.of_read_xmlfile();
    }

    // The code names the file and the other argument becomes its Fplx value, so a test can make
    // the two disagree.
    static void install(const QString &code, const QString &named)
    {
        rt::write_text("ini/vorn" + code + ".xml",
                       R"(<P><Data name="Fplx" value=")" + named + R"("/><Data name="AppName" value="发票)" + code + R"("/></P>)");
    }

    static void add_uninstaller(const QString &folder, const QByteArray &script)
    {
        rt::make_folder(folder);
        rt::write_file(folder + "/UNWISE", "#!/bin/sh\n" + script);
        QFile::setPermissions(rt::path(folder + "/UNWISE"), QFile::ReadOwner | QFile::ExeOwner);
    }

    template <class Window>
    static void in(const QString &class_name, const std::function<void(Window &)> &work)
    {
        // Opening a response window returns after it has closed, so the work and the closing click
        // are handed over beforehand.
        expect_window<Window>(class_name, [&](Window &window) {
            work(window);
            click(window.cb_exit);
        });
        rt::open_response(class_name);
    }

    static QString descriptors() { return rt::files_in("ini", "vorn*.xml").join(","); }
    static QString in_use() { return listed("SELECT fplx FROM tskfplx WHERE sybz = '1' ORDER BY fplx"); }
};

TEST_F(installed_programs, uninstalling_deletes_descriptors_and_names_the_programs_that_stay)
{
    in<w_fpmb_xzxt>("w_fpmb_xzxt", [](w_fpmb_xzxt &window) {
        EXPECT_FALSE(window.cb_uninstall.is_enabled());
        click(window.dw_show, 2, "xzbz");
        confirm(window.cb_uninstall, "是否删除所选发票种类？", "卸载子系统完毕！");
        EXPECT_EQ(descriptors(), "vorn01.xml,vorn0a.xml");

        // With its file already gone, 01 cannot be uninstalled and is named in the message, while
        // 0a, ticked along with it, still goes.
        rt::remove_file("ini/vorn01.xml");
        click(window.cb_select);
        confirm(window.cb_uninstall, "是否删除所选发票种类？", "卸载子系统失败！\r\n发票01");
        EXPECT_FALSE(window.cb_uninstall.is_enabled());
        click(window.cb_select);
    });
    EXPECT_EQ(listed(gds_fplx, "fplx") + " " + listed(gds_fplx, "xzbz"), "01 0");
    // The button removes descriptors and leaves the rows in use, unlike the two functions called
    // directly in the next tests.
    EXPECT_EQ(in_use(), "09,0A,KJ");
}

TEST_F(installed_programs, a_program_is_released_when_its_uninstaller_has_deleted_the_descriptor)
{
    // Put into a folder name unchecked, this value would give vorn09/../x and so run the script in
    // x. That vorn0b.xml survives shows that it did not run.
    install("0b", "09/../x");
    database.of_read_xmlfile();
    add_uninstaller("x", "rm ini/vorn0b.xml");
    // The pause keeps the uninstaller running long enough for the posted attempt to close the
    // window.
    add_uninstaller("vorn09", "sleep 0.1; rm ini/vorn09.xml");
    add_uninstaller("vorn0a", "exit 1");
    in<w_fpmb_xzxt>("w_fpmb_xzxt", [](w_fpmb_xzxt &window) {
        click(window.cb_select);
        window.post([&] { EXPECT_FALSE(window.close_window()) << "while it waits"; });
        window.wf_uninstall_data();
    });
    EXPECT_EQ(descriptors(), "vorn01.xml,vorn0a.xml,vorn0b.xml");
    EXPECT_EQ(listed(gds_fplx, "name"), "发票01,发票0a,发票0b");
    EXPECT_EQ(in_use(), "0A,KJ");
}

TEST_F(installed_programs, a_release_that_the_database_refuses_leaves_the_descriptor)
{
    // Releasing a program updates its row, so this refuses 0A alone. 09 is released and 01 has no
    // row to release, and both lose their descriptors.
    change("CREATE TRIGGER kept BEFORE UPDATE ON tskfplx WHEN old.fplx = '0A' BEGIN SELECT raise(ABORT, 'kept'); END");
    in<w_fpmb_xzxt>("w_fpmb_xzxt", [](w_fpmb_xzxt &window) {
        click(window.cb_select);
        window.wf_delete_data();
    });
    EXPECT_EQ(descriptors(), "vorn0a.xml");
    EXPECT_EQ(listed(gds_fplx, "fplx"), "0A");
    EXPECT_EQ(in_use(), "0A,KJ");
}

TEST_F(installed_programs, the_tax_application_of_a_registered_program_is_shown_and_changed)
{
    in<w_fpmb_xgyy>("w_fpmb_xgyy", [](w_fpmb_xgyy &window) {
        EXPECT_EQ(window.ddlb_show.count(), 2);
        confirm(window.cb_ok, "是否修改税务应用？", "请选择所要修改的税务应用类型！");
        // Now a type is chosen but still no program, so the change itself fails.
        click(window.rb_dsyy);
        confirm(window.cb_ok, "是否修改税务应用？", "修改税务应用类型失败！");

        pick(window.ddlb_show, "0A  发票0a");
        EXPECT_FALSE(window.rb_gsyy.checked() || window.rb_dsyy.checked());
        pick(window.ddlb_show, "09  发票09");
        EXPECT_TRUE(window.rb_gsyy.checked());
        click(window.rb_dsyy);
        confirm(window.cb_ok, "是否修改税务应用？", "修改税务应用类型成功！");
    });
    // In the order 09, 0A, KJ: 09 went from 1 to 2, 0A is still null and reads as empty text, KJ
    // keeps 0.
    EXPECT_EQ(listed("SELECT swyy FROM tskfplx ORDER BY fplx"), "2,,0");

    change("DELETE FROM tskfplx WHERE fplx = '0A'");
    in<w_fpmb_xgyy>("w_fpmb_xgyy", [](w_fpmb_xgyy &window) { EXPECT_TRUE(window.rb_dsyy.checked()) << "the only one is chosen"; });
    change("DELETE FROM tskfplx WHERE fplx = '09'");
    in<w_fpmb_xgyy>("w_fpmb_xgyy", [](w_fpmb_xgyy &window) { EXPECT_FALSE(window.cb_ok.is_enabled()); });
}

} // namespace
