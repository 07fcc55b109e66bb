/*
 * Starts the whole hub through its open event and works it by keys and menus, from the creation of
 * the first user to the end of the program. Since the windows come up while that event runs, their
 * handlers and answers are set up before it is raised.
 */
#include "tests/hub/hub_users.h"

#include "hubshell/hubapp.h"
#include "runtime/core/files.h"
#include "runtime/core/settings.h"
#include "runtime/windows/keys.h"
#include "tests/menu_windows.h"

using namespace rt::testing;

namespace {

class hub_start : public testing::Test
{
protected:
    static void enter_first_user()
    {
        // The handler fills three fields, each left with Enter, then saves and closes. The
        // question and the message expected below belong to that save.
        expect_window("w_xtgl_yhxx_zjxg", [](rt::window &) {
            for (const char *field : {"chef", "王五", "x"}) {
                type(field);
                press(rt::key_enter);
            }
            press("Alt+S");
            press("Alt+B");
        });
        expect_question("是否保存数据？", rt::answer::yes);
        expect_message("数据保存成功！");
    }

    void start_as_administrator()
    {
        rt::make_folder("backup");
        // The backup path must be set before the start, and its folder must exist, because leaving
        // the hub writes backup.db there.
        rt::write_setting("ini/config.ini", "VORN", "BackupPath", "backup");
        enter_first_user();
        expect_window("w_welcome", [](rt::window &) {
            press(rt::key_enter);
            type("x");
            press(rt::key_enter);
            press(rt::key_enter);
        });
        program.open.raise("");
        settle();
    }

    rt::testing::session session;
    hubapp program;
};

TEST_F(hub_start, without_a_first_user_the_hub_ends)
{
    // Closing the form without saving leaves the hub without a user, so no window may remain open.
    expect_window("w_xtgl_yhxx_zjxg", [](rt::window &form) { form.close_window(); });
    program.open.raise("");
    EXPECT_TRUE(rt::open_windows().empty());
    program.destroy.raise();
}

TEST_F(hub_start, an_administrator_stays_in_the_hub)
{
    start_as_administrator();
    ASSERT_TRUE(rt::frame());

    open_each_window(rt::frame()->menu()->bar());

    // The question has to be expected before the menu item that raises it is clicked.
    expect_question("是否退出本软件？", rt::answer::yes);
    click_menu("m_退出");
    EXPECT_FALSE(rt::frame());
    EXPECT_TRUE(rt::file_exists("backup/backup.db"));
    program.destroy.raise();
}

TEST_F(hub_start, no_button_crashes_hangs_or_raises_an_error)
{
    start_as_administrator();
    button_presser presser;
    presser.go_through(rt::frame()->menu()->bar());
    EXPECT_FALSE(messages().contains("")) << "a box without words";
    // A lower limit shows that the walk really reached buttons; without it, a walk that found none
    // would pass.
    EXPECT_GT(presser.buttons_pressed(), 20);
    program.destroy.raise();
}

} // namespace
