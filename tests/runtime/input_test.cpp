#include "runtime/controls/controls.h"
#include "runtime/testing/testing.h"
#include "runtime/windows/application.h"
#include "runtime/windows/keys.h"

#include <QAbstractEventDispatcher>
#include <QCoreApplication>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QWidget>

#include <gtest/gtest.h>

using namespace rt::testing;

namespace {

QStringList happened; ///< in order
void note(const QString &what) { happened << what; }
QStringList taken() { return std::exchange(happened, {}); }

struct w_desk : rt::frame_window
{
    w_desk() : frame_window("w_desk", "", {4000, 3000}) {}
};
const rt::registered<w_desk> registration_desk("w_desk");

/// Enter presses a button, and goes on from a field.
void take_enter(rt::window &where)
{
    where.keydown += [&where](int key, int) {
        if (key != rt::key_enter) return;
        if (auto *button = dynamic_cast<rt::command_button *>(where.focused()))
            button->clicked.raise();
        else
            where.focus_next();
    };
}

/// A sheet whose buttons open what comes next.
struct w_form : rt::window
{
    explicit w_form(const QString &name = "w_form") : window(name, "", {1202, 800}, rt::window_kind::sheet)
    {
        take_enter(*this);
        cb_issue.clicked += [] { note(rt::ask("提示信息", "是否开具？") ? "issued" : "kept"); };
        cb_later.clicked += [this] { post([this] { cb_issue.clicked.raise(); }); };
        cb_open.clicked += [] { rt::open_sheet("w_next"); };
        cb_choose.clicked += [] { note(rt::open_response("w_choice").value_or("closed")); };
        cb_delete.clicked += [] { note("deleted"); };
    }

    rt::single_line_edit sle_first {this, "sle_first", {100, 100, 600, 92}, "", {.tab = 10}};
    rt::single_line_edit sle_second {this, "sle_second", {100, 200, 600, 92}, "", {.tab = 20}};
    rt::command_button cb_issue {this, "cb_issue", {100, 300, 302, 100}, "开具[&M]", {.tab = 30}};
    rt::command_button cb_later {this, "cb_later", {500, 300, 302, 100}, "稍后[&L]", {.tab = 40}};
    rt::command_button cb_open {this, "cb_open", {900, 300, 302, 100}, "打开[&O]", {.tab = 50}};
    rt::command_button cb_choose {this, "cb_choose", {100, 500, 302, 100}, "选择[&C]", {.tab = 60}};
    rt::command_button cb_delete {this, "cb_delete", {500, 500, 302, 100}, "删除[&D]", {.tab = 70}};
    rt::list_box lb_entries {this, "lb_entries", {900, 500, 300, 200}, ""};
};
const rt::registered<w_form> registration_form("w_form");

/// Fills its first field and goes to the second one only after it has opened.
struct w_next : w_form
{
    w_next() : w_form("w_next")
    {
        open += [this] {
            post([this] {
                sle_first.set_text("preset");
                sle_second.set_focus();
            });
        };
    }
};
const rt::registered<w_next> registration_next("w_next");

struct w_choice : rt::window
{
    w_choice() : window("w_choice", "", {1202, 800}, rt::window_kind::response)
    {
        take_enter(*this);
        cb_delete.clicked += [] { note("deleted in w_choice"); };
    }
    rt::single_line_edit sle_text {this, "sle_text", {100, 100, 600, 92}, "", {.tab = 10}};
    rt::command_button cb_delete {this, "cb_delete", {500, 300, 302, 100}, "删除[&D]", {.tab = 20}};
};
const rt::registered<w_choice> registration_choice("w_choice");

/// An operator who is faster than the program.
class hasty_operator : public testing::Test
{
protected:
    hasty_operator()
    {
        happened.clear();
        rt::open_window("w_desk");
        form = dynamic_cast<w_form *>(rt::open_sheet("w_form"));
        settle();
    }

    session session_;
    w_form *form;
};

} // namespace

TEST_F(hasty_operator, reaches_nothing_beneath_a_box)
{
    expect_question("是否开具", rt::answer::yes);
    queue("Alt+M Alt+M Alt+D x");
    queue_click(form->cb_delete);
    settle();
    EXPECT_EQ(taken(), QStringList("issued"));
    EXPECT_EQ(form->sle_first.text(), "");
}

TEST_F(hasty_operator, reaches_nothing_beneath_a_box_that_was_posted)
{
    expect_question("是否开具", rt::answer::no);
    queue("Alt+L Alt+D x Alt+M Space");
    queue_click(form->cb_delete);
    settle();
    EXPECT_EQ(taken(), QStringList("kept"));
}

TEST_F(hasty_operator, reaches_neither_a_response_window_that_comes_up_nor_what_is_beneath)
{
    expect_window("w_choice", [this](rt::window &opened) {
        EXPECT_EQ(find("sle_text").text(), "");
        QInputMethodEvent composed;
        composed.setCommitString("收");
        QCoreApplication::sendEvent(form->sle_first.widget(), &composed);
        opened.close_window();
    });
    queue("Alt+C Alt+D x Alt+M");
    settle();
    EXPECT_EQ(form->sle_first.text(), "");
    EXPECT_EQ(taken(), QStringList("closed"));
}

TEST_F(hasty_operator, types_where_the_former_key_has_led)
{
    queue("a Return b Return");
    settle();
    EXPECT_EQ(form->sle_first.text(), "a");
    EXPECT_EQ(form->sle_second.text(), "b");
    EXPECT_TRUE(form->cb_issue.has_focus());
}

TEST_F(hasty_operator, finds_a_sheet_open)
{
    queue("Alt+O c");
    settle();
    auto *next = dynamic_cast<w_next *>(rt::find_window("w_next"));
    EXPECT_EQ(next->sle_first.text(), "preset");
    EXPECT_EQ(next->sle_second.text(), "c");
}

/// One that has been closed lives on while its handler runs.
TEST_F(hasty_operator, answers_nothing_that_comes_up_while_a_key_is_held)
{
    expect_window("w_choice", [](rt::window &choice) {
        queue_repeats("Return", 5);
        settle();
        choice.close_window();
    });
    form->cb_choose.set_focus();
    queue("Return");
    settle();
    EXPECT_EQ(taken(), QStringList {"closed"});

    form->sle_first.set_focus();
    queue("Return");
    queue_repeats("Return", 5);
    settle();
    EXPECT_EQ(taken(), QStringList()) << "a key that was pressed in a field presses no button";
}

/// Its bridge hears of each key first and sends it on a little later.
class screen_reader : public QObject
{
public:
    screen_reader() { qApp->installEventFilter(this); }

private:
    bool eventFilter(QObject *to, QEvent *event) override
    {
        if (event->type() != QEvent::KeyPress || !event->spontaneous() || !to->isWindowType()) return false;
        const auto &key = static_cast<QKeyEvent &>(*event);
        QCoreApplication::postEvent(to, new QKeyEvent(QEvent::KeyPress, key.key(), key.modifiers(), key.text(), key.isAutoRepeat()));
        return true;
    }
};

TEST_F(hasty_operator, loses_no_key_to_a_screen_reader)
{
    const screen_reader listening;
    form->sle_first.set_focus();
    queue("4 7 1 1 0 8 1 5");
    for (int rounds = 0; rounds < 2; ++rounds) settle();
    EXPECT_EQ(form->sle_first.text(), "47110815");

    queue("Return");
    queue_repeats("Return", 5);
    for (int rounds = 0; rounds < 2; ++rounds) settle();
    EXPECT_EQ(taken(), QStringList()) << "a key that is held presses no button then either";
}

TEST_F(hasty_operator, leaves_no_timer_running_in_a_closed_window)
{
    form->cb_issue.clicked += [this] {
        form->lb_entries.add_item("laid out in a moment");
        form->close_window();
        expect_message("closed");
        rt::message_box("提示信息", "closed");
        EXPECT_TRUE(QAbstractEventDispatcher::instance()->registeredTimers(form->lb_entries.widget()).isEmpty());
    };
    expect_question("是否开具", rt::answer::no);
    press("Alt+M");
}
