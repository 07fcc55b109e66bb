/*
 * Drives a registered menu, a frame window and sheets through simulated keys and clicks, and
 * checks what the bar, its lists and the toolbar do. The fixture opens the frame by its registered
 * name and takes the menu from it, so a test changes the same menu that the frame shows. Handlers
 * attached by a test count or note what happens. Queued keys and changes of focus take effect in
 * settle(), which therefore stands between an action and the check of its result.
 */
#include "runtime/controls/controls.h"
#include "runtime/testing/testing.h"
#include "runtime/windows/keys.h"
#include "runtime/windows/menu.h"

#include <QGuiApplication>
#include <QTest>
#include <QToolButton>
#include <QWindow>

#include <gtest/gtest.h>

using namespace rt::testing;

namespace {

// The items cover the cases the tests need: m_switch starts hidden, m_topics carries its shortcut
// after the tab in its text, and m_exit has a toolbar button whose caption is the part of
// toolbar_text before the comma.
struct m_test : rt::menu
{
    // clang-format off
    m_test() : menu("m_test", {
        {.name = "m_file", .text = "文件", .items = {
            {.name = "m_known",   .text = "已有窗口", .opens = "w_bar"},
            {.name = "m_exit",    .text = "退出", .picture = "exit!", .toolbar_text = "退出,退出本软件", .toolbar_order = 99},
        }},
        {.name = "m_switch", .text = "切换", .visible = false},
        {.name = "m_help",   .text = "帮助", .items = {{.name = "m_topics", .text = "帮助\tF1", .picture = "HELP!"}}},
    }) {}
    // clang-format on
};
const rt::registered<m_test> menu_registration("m_test");

// Takes its menu by name, so the string has to match the one under which m_test is registered.
struct w_bar : rt::frame_window
{
    w_bar() : frame_window("w_bar", "主窗口", {3000, 2000}) { set_menu("m_test"); }
};
const rt::registered<w_bar> window_registration("w_bar");

struct w_sheet : rt::window
{
    explicit w_sheet(const QString &name = "w_sheet", const QString &title = "甲 & 乙")
        : window(name, title, {1000, 800}, rt::window_kind::sheet)
    {
    }
};
struct w_other_sheet : w_sheet
{
    w_other_sheet() : w_sheet("w_other_sheet", "丙") {}
    rt::single_line_edit sle_text {this, "sle_text", {100, 100, 600, 92}, "", {.tab = 10}};
};
struct w_ground : w_sheet
{
    w_ground() : w_sheet("w_ground", "背景") {}
};
const rt::registered<w_sheet> sheet_registration("w_sheet");
const rt::registered<w_other_sheet> other_sheet_registration("w_other_sheet");
const rt::registered<w_ground> ground_registration("w_ground");

class menus : public testing::Test
{
protected:
    menus() : frame(*rt::open_window("w_bar")), menu(*frame.menu()) { settle(); }
    ~menus() override { frame.close_window(); }

    // Texts of the visible items, in bar order and joined by blanks. Places count from 1. As
    // opened it gives "文件 帮助", since m_switch is there but hidden.
    std::string bar() const
    {
        QStringList names;
        for (int i = 1; i <= menu.bar().count(); ++i)
            if (const rt::menu_item &item = *menu.bar().item(i); item.is_visible()) names << item.text();
        return names.join(' ').toStdString();
    }

    // Declared first so that the session exists before the initializers open the frame, and is
    // still alive when the destructor closes it.
    session running;
    rt::window &frame;
    rt::menu &menu;
};

TEST_F(menus, a_new_item_takes_a_place_on_the_bar_and_the_old_one_stays_valid)
{
    // Taken before the bar grows and used afterwards: adding an item must not move the others in
    // memory.
    rt::menu_item &old = *menu.find("m_switch");
    int clicks = 0;
    old.clicked += [&clicks] { ++clicks; };

    // Place 2 is counted with the hidden m_switch included; the new item goes before it and so
    // shows between 文件 and 帮助.
    rt::menu_item &added = menu.bar().add({.name = "m_item", .text = "发票模板切换"}, 2);
    added.add({.name = "m_item", .text = "甲", .tag = "0a"});
    EXPECT_EQ(bar(), "文件 发票模板切换 帮助");
    EXPECT_EQ(added.item(1)->tag(), "0a");

    // The moved item keeps its handler and is still found by name, now as the second entry beside
    // 甲.
    old.move_to(added);
    old.show();
    EXPECT_EQ(added.count(), 2);
    click_menu("m_switch");
    EXPECT_EQ(clicks, 1);
}

TEST_F(menus, shortcuts_work_wherever_the_focus_is)
{
    int clicks = 0;
    menu.find("m_topics")->clicked += [&clicks] { ++clicks; };
    press("F1");
    EXPECT_EQ(clicks, 1);
}

TEST_F(menus, one_with_a_handler_opens_for_the_next_key_and_stays_closed_when_left)
{
    QStringList happened;
    rt::menu_item &lists = menu.bar().add({.name = "m_lists", .text = "信息[&I]", .items = {{.name = "m_first", .text = "甲"}}});
    lists.clicked += [&] { happened << "opens"; };
    lists.item(1)->clicked += [&] { happened << "chosen"; };
    // Both keys are waiting before the list opens, so Return must reach the list and choose its
    // first entry.
    queue("Alt+I Return");
    settle();
    EXPECT_EQ(happened, QStringList({"opens", "chosen"}));

    frame.bring_to_front(); // without a display nothing does that once the list has closed
    queue("Alt+I Escape Escape Return");
    settle();
    press(rt::key_enter);
    EXPECT_EQ(happened, QStringList({"opens", "chosen", "opens"}));
}

/// Alt leads there. That of Alt+F4 does so, too, where it is let go before the question has come up.
TEST_F(menus, the_bar_gets_no_keyboard_back_from_a_box)
{
    auto &sheet = dynamic_cast<w_other_sheet &>(*rt::open_sheet("w_other_sheet"));
    sheet.sle_text.set_focus();
    settle();
    // Alt by itself takes the focus from the field to the bar, the state in which the box then
    // comes up.
    QTest::keyClick(QGuiApplication::focusWindow(), Qt::Key_Alt, Qt::AltModifier);
    EXPECT_FALSE(sheet.sle_text.has_focus());
    expect_question("是否退出本软件？", rt::answer::no);
    rt::ask("提示信息", "是否退出本软件？");
    settle(); // the desktop gives it back
    // The letter lands in the field only if the focus went back there and not to the bar.
    type("a");
    EXPECT_EQ(sheet.sle_text.text(), "a");
}

TEST_F(menus, a_key_that_is_held_chooses_once)
{
    int chosen = 0;
    rt::menu_item &lists = menu.bar().add({.name = "m_lists", .text = "信息[&I]", .items = {{.name = "m_first", .text = "甲"}}});
    lists.item(1)->clicked += [&] { ++chosen; };
    queue("Alt+I Return");
    settle();
    frame.bring_to_front();
    // These stand for the Return that chose the entry and is still held down. None of them may
    // open the list or choose again, so the count stays at 1.
    queue_repeats("Return", 3);
    settle();
    EXPECT_EQ(chosen, 1);
}

TEST_F(menus, the_open_sheets_are_listed_and_come_to_the_front)
{
    menu.bar().add({.name = "m_sheets", .text = "窗口[&W]", .sheet_list = true, .items = {{.name = "m_bars", .text = "工具条"}}});
    rt::open_background("w_ground");
    for (const char *name : {"w_sheet", "w_other_sheet"}) rt::open_sheet(name);
    settle();
    // The list runs from the front sheet to the one behind. w_other_sheet was opened last, so the
    // last entry is w_sheet; once that is in front, w_other_sheet is last, which the second round
    // chooses.
    for (const char *chosen : {"w_sheet", "w_other_sheet"}) {
        frame.bring_to_front();   // without a display nothing does that once the list has closed
        queue("Alt+W Up Return"); // the last entry: the sheet behind, not the background
        settle();
        EXPECT_EQ(rt::frame()->sheets().front()->class_name(), chosen);
    }
}

TEST_F(menus, a_toolbar_moves_to_each_side_and_floats)
{
    rt::toolbar &bar = frame.toolbar();
    EXPECT_TRUE(bar.is_visible());
    // Floating stands between two docked sides, so that both leaving the frame and docking again
    // are covered.
    for (const auto side :
         {rt::toolbar_side::left, rt::toolbar_side::bottom, rt::toolbar_side::floating, rt::toolbar_side::right, rt::toolbar_side::top}) {
        bar.set_side(side);
        settle();
        EXPECT_EQ(int(bar.side()), int(side));
        EXPECT_TRUE(bar.is_visible());
    }
    bar.show(false);
    bar.set_side(rt::toolbar_side::left);
    EXPECT_FALSE(bar.is_visible()) << "a hidden one stays hidden where it goes";
}

TEST_F(menus, a_floating_toolbar_asks_the_desktop_for_no_keyboard)
{
    frame.toolbar().set_side(rt::toolbar_side::floating);
    settle();
    const auto windows = QGuiApplication::topLevelWindows();
    // While it floats, the toolbar is a top-level window of its own and is recognized by its
    // title.
    const auto bar = std::ranges::find(windows, frame.toolbar().title(), &QWindow::title);
    ASSERT_NE(bar, windows.end());
    EXPECT_TRUE((*bar)->flags() & Qt::WindowDoesNotAcceptFocus);
}

TEST_F(menus, a_floating_toolbar_brings_the_keyboard_back_from_another_program)
{
    frame.toolbar().set_side(rt::toolbar_side::floating);
    // A second top-level window plays the other program: activating it takes the active state from
    // the frame's window.
    QWidget other;
    other.show();
    other.activateWindow();
    settle();
    QWidget *const own = frame.host_widget()->window();
    bool is_back = own->isActiveWindow();
    EXPECT_FALSE(is_back);
    // Noted inside the handler, because the frame has to be active by the time the command runs,
    // not just some time later.
    menu.find("m_exit")->clicked += [&] { is_back = own->isActiveWindow(); };
    const QList<QToolButton *> buttons = own->findChildren<QToolButton *>();
    const auto exit = std::ranges::find(buttons, QString("退出"), &QToolButton::text);
    ASSERT_NE(exit, buttons.end());
    // Press and release are sent apart with a settle() between them: the button clicks on release,
    // and the change of active window needs a turn of the event loop before that.
    QTest::mousePress(*exit, Qt::LeftButton);
    settle();
    QTest::mouseRelease(*exit, Qt::LeftButton);
    EXPECT_TRUE(is_back);
}

} // namespace
