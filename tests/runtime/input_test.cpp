/*
 * Plays an operator whose keys, clicks and composed text are already waiting while windows and
 * boxes still open and close, and checks which of that input may take effect. The fixture opens a
 * desk and a sheet; handlers on the sheet's buttons write short words into one shared list, which
 * the tests take and compare. A test first says which box or window it expects and what to do in
 * it, then queues input and lets it settle, so the callback runs while the outer input is still
 * being worked through. Time moves on by explicit steps, which decide whether a click or blank
 * counts as deliberate. Some tests go around the queue and send Qt events directly, to imitate
 * input methods, screen readers and a mouse without timestamps.
 */
#include "runtime/controls/controls.h"
#include "runtime/testing/testing.h"
#include "runtime/windows/application.h"
#include "runtime/windows/keys.h"

#include <QAbstractEventDispatcher>
#include <QApplication>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QWidget>
#include <QWindow>

#include <gtest/gtest.h>

using namespace rt::testing;

namespace {

// Shared by the windows' handlers and the tests. It outlives a single test, so the fixture clears
// it before opening anything.
QStringList happened; ///< in order
void note(const QString &what) { happened << what; }
// Empties the list as it reads it, so a second check in the same test sees only what was noted
// since the first.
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
        // Raises the click directly on the focused button. With two Returns from sle_second, the
        // first moves on to cb_issue and the second presses it, which is why a held Enter could do
        // harm here.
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
    // The name is a parameter because w_next derives from this sheet and takes over its controls,
    // places and handlers.
    explicit w_form(const QString &name = "w_form") : window(name, "", {1202, 800}, rt::window_kind::sheet)
    {
        // The controls have been built by their member initialisers before this body runs, so
        // handlers can be attached to them here.
        take_enter(*this);
        cb_issue.clicked += [] { note(rt::ask("提示信息", "是否开具？") ? "issued" : "kept"); };
        // The question comes up only after this handler has returned, so input queued behind Alt+L
        // is already waiting when the box appears.
        cb_later.clicked += [this] { post([this] { cb_issue.clicked.raise(); }); };
        cb_open.clicked += [] { rt::open_sheet("w_next"); };
        cb_choose.clicked += [] { note(rt::open_response("w_choice").value_or("closed")); };
        cb_delete.clicked += [] { note("deleted"); };
        // The name tells two sheets with the same button apart: the same handler notes "closed
        // w_next" or "closed w_form".
        cb_close.clicked += [this] {
            note("closed " + own_name());
            close_window();
        };
    }

    // The tab values fix the path of Tab and Enter, and tests count steps along it: 10 and 20 are
    // the fields, 30 to 80 the buttons, 90 the drop-down list. The letter after & in a caption is
    // the one the tests press with Alt.
    rt::single_line_edit sle_first {this, "sle_first", {100, 100, 600, 92}, "", {.tab = 10}};
    rt::single_line_edit sle_second {this, "sle_second", {100, 200, 600, 92}, "", {.tab = 20}};
    rt::command_button cb_issue {this, "cb_issue", {100, 300, 302, 100}, "开具[&M]", {.tab = 30}};
    rt::command_button cb_later {this, "cb_later", {500, 300, 302, 100}, "稍后[&L]", {.tab = 40}};
    rt::command_button cb_open {this, "cb_open", {900, 300, 302, 100}, "打开[&O]", {.tab = 50}};
    rt::command_button cb_choose {this, "cb_choose", {100, 500, 302, 100}, "选择[&C]", {.tab = 60}};
    rt::command_button cb_delete {this, "cb_delete", {500, 500, 302, 100}, "删除[&D]", {.tab = 70}};
    rt::command_button cb_close {this, "cb_close", {100, 650, 302, 100}, "退出[&X]", {.tab = 80}};
    rt::list_box lb_entries {this, "lb_entries", {900, 500, 300, 200}, ""};
    rt::drop_down_list ddlb_rate {this, "ddlb_rate", {900, 100, 300, 400}, "", {.tab = 90}};
};
const rt::registered<w_form> registration_form("w_form");

/// Fills its first field and goes to the second one only after it has opened.
struct w_next : w_form
{
    w_next() : w_form("w_next")
    {
        // Posting delays the preset and the change of focus until after the open handler. A key
        // let in too early would land in sle_first and be overwritten by "preset".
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
        // Has the same Alt+D as the button on w_form but notes other words, so a stray key shows
        // which window it reached.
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
    // Settles once so that what opening the windows has set going is done before a test queues its
    // own input.
    hasty_operator()
    {
        happened.clear();
        rt::open_window("w_desk");
        form = dynamic_cast<w_form *>(rt::open_sheet("w_form"));
        settle();
    }

    // As a member it is built before the constructor body opens the first window, and it lasts
    // until the test is over.
    session session_;
    w_form *form;
};

} // namespace

TEST_F(hasty_operator, reaches_nothing_beneath_a_box)
{
    // Must stand before the input: the question is asked while settle() runs, and that call cannot
    // return to the test until the box is answered.
    expect_question("是否开具", rt::answer::yes);
    // Only the first Alt+M may act. The second would ask again, Alt+D or the click would note
    // "deleted", and x would write into the field.
    queue("Alt+M Alt+M Alt+D x");
    queue_click(form->cb_delete);
    settle();
    EXPECT_EQ(taken(), QStringList("issued"));
    EXPECT_EQ(form->sle_first.text(), "");
}

TEST_F(hasty_operator, reaches_nothing_beneath_a_box_that_was_posted)
{
    expect_question("是否开具", rt::answer::no);
    // Here the question comes from posted work, so the keys behind Alt+L have to wait for that
    // work too. Answered with no, it leaves just "kept".
    queue("Alt+L Alt+D x Alt+M Space");
    queue_click(form->cb_delete);
    settle();
    EXPECT_EQ(taken(), QStringList("kept"));
}

TEST_F(hasty_operator, reaches_neither_a_response_window_that_comes_up_nor_what_is_beneath)
{
    expect_window("w_choice", [this](rt::window &opened) {
        // The x queued behind Alt+C must not turn up in the new window's field either.
        EXPECT_EQ(find("sle_text").text(), "");
        QInputMethodEvent composed;
        composed.setCommitString("收");
        // Sent straight to the field beneath the response window, past the key queue, as an input
        // method would do it. The committed text must not be taken in.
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
    // The first Return leads from sle_first to sle_second, so b must wait for that move. The
    // second leads on to cb_issue, which gets the focus but is not pressed.
    queue("a Return b Return");
    settle();
    EXPECT_EQ(form->sle_first.text(), "a");
    EXPECT_EQ(form->sle_second.text(), "b");
    EXPECT_TRUE(form->cb_issue.has_focus());
}

TEST_F(hasty_operator, finds_a_sheet_open)
{
    // c has to wait for the posted part of opening: it belongs in sle_second, where w_next puts
    // the focus after filling sle_first.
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
        // The Return that opened this window is still held. Its repeats must neither move the
        // focus from the field nor press cb_delete here.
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
    // The first Return goes from sle_first to sle_second. If the repeats all counted, the next
    // would reach cb_issue and the one after would ask its question, which no expectation here
    // would answer.
    queue_repeats("Return", 5);
    settle();
    EXPECT_EQ(taken(), QStringList()) << "a key that was pressed in a field presses no button";
}

/// Its bridge hears of each key first and sends it on a little later.
class screen_reader : public QObject
{
public:
    // A filter on the application object sees events before their receivers do. It goes when this
    // object is destroyed, so each test keeps one as a local for as long as it should listen.
    screen_reader() { qApp->installEventFilter(this); }

private:
    bool eventFilter(QObject *to, QEvent *event) override
    {
        // Takes only key presses from the window system at the level of the QWindow. The copy
        // posted below is not spontaneous, so it passes here the second time instead of going
        // round for ever. Releases are not held back and may overtake their press.
        if (event->type() != QEvent::KeyPress || !event->spontaneous() || !to->isWindowType()) return false;
        const auto &key = static_cast<QKeyEvent &>(*event);
        // The event queue takes ownership of the copy. Its repeat flag is carried over, but the
        // timestamp of the original is not.
        QCoreApplication::postEvent(to, new QKeyEvent(QEvent::KeyPress, key.key(), key.modifiers(), key.text(), key.isAutoRepeat()));
        return true;
    }
};

TEST_F(hasty_operator, loses_no_key_to_a_screen_reader)
{
    const screen_reader listening;
    form->sle_first.set_focus();
    queue("4 7 1 1 0 8 1 5");
    // A second round, since the filter posts copies while the first is delivering the originals.
    for (int rounds = 0; rounds < 2; ++rounds) settle();
    EXPECT_EQ(form->sle_first.text(), "47110815");

    queue("Return");
    queue_repeats("Return", 5);
    for (int rounds = 0; rounds < 2; ++rounds) settle();
    EXPECT_EQ(taken(), QStringList()) << "a key that is held presses no button then either";
}

TEST_F(hasty_operator, presses_twice_with_two_quick_taps_while_a_screen_reader_listens)
{
    const screen_reader listening;
    const auto move = [](void (*way)(const QString &, bool), const QString &key, double seconds_later) {
        pass(seconds_later);
        // A call through a function pointer cannot use default arguments, so the flag for telling
        // the time is given explicitly.
        way(key, true);
        for (int rounds = 0; rounds < 2; ++rounds) settle();
    };
    form->cb_delete.set_focus();
    move(queue_down, "Space", 1);
    move(queue_up, "Space", 0.08);
    // Only 0.04 seconds lie between release and new press, yet this is a second tap and not a
    // repeat.
    move(queue_down, "Space", 0.04);
    move(queue_up, "Space", 0.08);
    EXPECT_EQ(taken(), QStringList({"deleted", "deleted"}));

    move(queue_down, "Space", 1);
    move(queue_down, "F5", 0.1); // from here on only this one would repeat
    move(queue_up, "F5", 0.1);
    move(queue_up, "Space", 0.1);
    // The last Space is still down at the check, so two entries mean that pressing, not letting
    // go, sets off the button.
    move(queue_down, "Space", 0.04);
    EXPECT_EQ(taken(), QStringList({"deleted", "deleted"}));
}

TEST_F(hasty_operator, leaves_no_timer_running_in_a_closed_window)
{
    // Runs after the sheet's own handler, which has asked its question by then. The list gets an
    // entry just before the window closes, and the message box keeps events running while the
    // closed window still exists, so a timer left behind would show up.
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

TEST_F(hasty_operator, hits_with_the_second_click_nothing_that_the_first_has_brought_up)
{
    form->cb_issue.clicked += [] { note(rt::ask("提示信息", "是否打印？") ? "printed" : "not printed"); };
    // Both clicks are queued before the first has closed the box. The second must not answer the
    // next question, whose button has the same caption.
    expect_box("是否开具", [] {
        queue_click("是(&Y)");
        queue_click("是(&Y)");
    });
    expect_box("是否打印", [] {
        queue_click("是(&Y)");
        settle();
        // The click queued as this box came up has been dropped: only the first question's answer
        // is noted and this one is still open. After a second has passed, a click counts.
        EXPECT_EQ(taken(), QStringList("issued"));
        pass(1);
        queue_click("是(&Y)");
    });
    queue_click(form->cb_issue);
    settle();
    EXPECT_EQ(taken(), QStringList("printed")) << "a click of its own counts";
}

TEST_F(hasty_operator, hits_with_the_second_click_nothing_that_the_first_has_brought_to_light)
{
    auto *next = dynamic_cast<w_next *>(rt::open_sheet("w_next"));
    // Puts both sheets in one place. w_next has inherited the layout, so its close button lies
    // exactly over that of w_form and a second click would close both.
    for (rt::window *sheet : {static_cast<rt::window *>(form), static_cast<rt::window *>(next)}) sheet->set_place(0, 0);
    settle();
    queue_click(next->cb_close);
    queue_click(next->cb_close);
    settle();
    ASSERT_EQ(taken(), QStringList("closed w_next"));

    pass(1);
    // Quick clicks alone are no reason to drop any: nothing new has come to light under the
    // pointer, so six clicks give six entries.
    for (int clicks = 0; clicks < 6; ++clicks) queue_click(form->cb_delete);
    settle();
    EXPECT_EQ(taken().size(), 6) << "who clicks a button six times gets six";
}

TEST_F(hasty_operator, clicks_with_a_mouse_that_tells_no_time)
{
    const auto click = [](const rt::control &what) {
        // The events go to the QWindow, so Qt finds the widget under the pointer itself, as with a
        // real mouse. Built by hand, they carry no timestamp, so the time that pass() lets go by
        // must be enough to make the second click count.
        QWindow *const into = what.widget()->window()->windowHandle();
        const QPointF at = what.widget()->mapTo(what.widget()->window(), what.widget()->rect().center()), on_screen = into->mapToGlobal(at);
        for (const QEvent::Type type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
            QMouseEvent event(type, at, on_screen, Qt::LeftButton, type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton, {});
            QCoreApplication::sendEvent(into, &event);
        }
        settle();
    };
    auto *next = dynamic_cast<w_next *>(rt::open_sheet("w_next"));
    for (rt::window *sheet : {static_cast<rt::window *>(form), static_cast<rt::window *>(next)}) sheet->set_place(0, 0);
    settle();
    click(next->cb_close);
    pass(1);
    click(form->cb_close);
    EXPECT_EQ(taken(), QStringList({"closed w_next", "closed w_form"}));
}

TEST_F(hasty_operator, hits_nothing_beneath_a_close_box_that_he_clicks_twice)
{
    const QPoint pointer = form->cb_delete.widget()->mapToGlobal(form->cb_delete.widget()->rect().center());
    QCursor::setPos(pointer);
    // The window's frame is put under the pointer, over cb_delete, and closed as if by its close
    // box. The click that follows would hit the button beneath and is dropped; the one a second
    // later counts.
    expect_window("w_choice", [pointer](rt::window &choice) {
        choice.host_widget()->window()->move(pointer); // with the corner of its frame
        press_close_key();
    });
    press("Alt+C");
    queue_click(form->cb_delete);
    settle();
    EXPECT_EQ(taken(), QStringList("closed"));
    pass(1);
    queue_click(form->cb_delete);
    settle();
    EXPECT_EQ(taken(), QStringList("deleted"));
}

TEST_F(hasty_operator, clicks_at_once_where_the_frame_of_a_box_was_that_he_has_answered_by_key)
{
    const QPoint pointer = form->cb_delete.widget()->mapToGlobal(form->cb_delete.widget()->rect().center());
    QCursor::setPos(pointer);
    // The counterpart to the test before: the box closes by key, so no click can be the second
    // half of a double one, and the first click on cb_delete counts without any pause.
    expect_box("是否开具", [pointer] {
        QApplication::activeModalWidget()->move(pointer);
        queue("n");
    });
    press("Alt+M");
    queue_click(form->cb_delete);
    settle();
    EXPECT_EQ(taken(), QStringList({"kept", "deleted"}));
}

TEST_F(hasty_operator, answers_a_notice_with_a_blank_but_not_within_a_text)
{
    form->cb_delete.clicked += [] { rt::message_box("提示信息", "发票剩余张数为 9 张！"); };
    // Each row gives the keys before the notice, the keys at it, and whether its blank closes the
    // notice. "B e i Space B a u" is running text, so it stays open; in "b Left Space" one letter
    // and a cursor key come first and the blank counts.
    struct
    {
        QString typed_before, typed_at_the_notice;
        bool is_read;
    } const cases[] {
        {"Alt+D", "Space", true},
        {"Alt+D", "B e i Space B a u", false},
        {"Alt+D B e i", "Space", false}, // the program was busy
        {"Alt+D", "B e i Backspace Space", false},
        {"1 2 Alt+D", "Space", true},
        {"Alt+D", "b Left Space", true},
    };
    for (const auto &one : cases) {
        expect_box("剩余张数", [&] {
            queue(one.typed_at_the_notice);
            settle();
            EXPECT_EQ(!QApplication::activeModalWidget(), one.is_read) << one.typed_at_the_notice.toStdString();
            if (one.is_read) return;
            // A notice that is still open must be closed before the next row. After a pause of one
            // second the blank does so.
            pass(1);
            queue("Space");
        });
        form->sle_first.set_focus();
        queue(one.typed_before);
        settle();
    }
}

TEST_F(hasty_operator, answers_no_notice_with_the_blank_that_ends_what_he_composes)
{
    form->cb_delete.clicked += [] { rt::message_box("提示信息", "发票剩余张数为 9 张！"); };
    expect_box("剩余张数", [&] {
        // Starts a composition in the field beneath the notice. The first Space belongs to that
        // composition; only the one after the pause closes the notice.
        QInputMethodEvent composing("cheng", {});
        QCoreApplication::sendEvent(form->sle_first.widget(), &composing);
        queue("Space");
        settle();
        EXPECT_TRUE(QApplication::activeModalWidget());
        pass(1);
        queue("Space");
    });
    press("Alt+D");
}

TEST_F(hasty_operator, answers_a_notice_with_a_blank_after_his_click_has_finished_what_he_composed)
{
    form->cb_delete.clicked += [] { rt::message_box("提示信息", "发票剩余张数为 9 张！"); };
    // The click has ended the composition, so this blank, though it comes straight after, belongs
    // to the notice.
    expect_box("剩余张数", [] { queue("Space"); });
    form->sle_first.set_focus();
    compose("水泥");
    queue_click(form->cb_delete);
    settle();
    EXPECT_EQ(form->sle_first.text(), "水泥");
}

/// ibus would hand it over when the field is left.
TEST_F(hasty_operator, never_sees_again_what_he_has_cancelled_while_composing)
{
    // Three ways for the field to lose the focus: by key, by mouse and by turning to another
    // window. After none of them may the cancelled text be added to the field.
    const std::function<void()> ways[] {[] { queue("Tab"); }, [this] { queue_click(form->cb_delete); }, [] { look_away(); }};
    for (const auto &leave : ways) {
        form->sle_first.set_text("货物");
        form->sle_first.set_focus();
        press("End");
        compose("和");
        // An event with neither preedit nor commit text is how the input method reports that the
        // composition is gone.
        QInputMethodEvent cancelled;
        QCoreApplication::sendEvent(form->sle_first.widget(), &cancelled);
        leave();
        settle();
        EXPECT_EQ(form->sle_first.text(), "货物");
    }
}

/// The input method has begun with it before the program hears that the last one was cancelled.
TEST_F(hasty_operator, loses_no_word_that_he_composes_right_after_a_cancelled_one)
{
    form->sle_first.set_focus();
    compose("货物");
    // The new composition has the same text as the cancelled one, so comparing texts cannot tell
    // them apart. The 7 and its Backspace in between show that the field has gone on, and the word
    // must stay when Tab leaves it.
    QInputMethodEvent cancelled, composing("货物", {});
    QCoreApplication::sendEvent(form->sle_first.widget(), &cancelled);
    queue("7 Backspace");
    settle();
    QCoreApplication::sendEvent(form->sle_first.widget(), &composing);
    queue("Tab");
    settle();
    EXPECT_EQ(form->sle_first.text(), "货物");
}

TEST_F(hasty_operator, loses_no_word_that_he_composes_right_after_a_finished_one)
{
    form->sle_first.set_focus();
    compose("货物");
    // After the commit an empty event follows, which must not be taken for a cancelling of what
    // comes next. The result holds both the committed and the newly composed word.
    QInputMethodEvent finished, emptied, composing("货物", {});
    finished.setCommitString("水泥");
    for (QInputMethodEvent *one : {&finished, &emptied}) QCoreApplication::sendEvent(form->sle_first.widget(), one);
    queue("End");
    settle();
    QCoreApplication::sendEvent(form->sle_first.widget(), &composing);
    queue("Tab");
    settle();
    EXPECT_EQ(form->sle_first.text(), "水泥货物");
}

TEST_F(hasty_operator, presses_no_button_with_a_blank_within_a_text)
{
    form->cb_delete.set_focus();
    // Both blanks follow letters, so neither presses the button that has the focus. After a pause
    // of one second, a blank alone does.
    queue("B e i Space B a u Space");
    settle();
    EXPECT_EQ(taken(), QStringList());
    pass(1);
    queue("Space");
    settle();
    EXPECT_EQ(taken(), QStringList("deleted"));
}

TEST_F(hasty_operator, presses_no_button_with_a_blank_after_letters_that_it_has_got_in_vain)
{
    // Letters typed at a button by mistake make the next blank suspect even after two seconds. One
    // letter is not enough, two are: after "a b" the first Space is swallowed and the second
    // presses. Leaving the button and coming back starts afresh.
    struct
    {
        QString typed, after_a_look_at_his_paper;
        bool presses;
    } const cases[] {
        {"a", "Space", true},
        {"a Backspace", "Space", true},
        {"a b", "Space", false},
        {"a b", "Space Space", true},
        {"a b", "Space c Space", false},
        {"a b c Space &", "Space", false}, // "Muster & Soehne"
        {"a b c Backspace", "Space", false},
        {"a b Tab Shift+Tab", "Space", true},
    };
    for (const auto &one : cases) {
        // Tab leads from cb_choose at 60 to cb_delete at 70, so each row enters the button anew.
        form->cb_choose.set_focus();
        queue("Tab " + one.typed);
        settle();
        pass(2);
        queue(one.after_a_look_at_his_paper);
        settle();
        // The flag serves as the length of the list: true gives one "deleted", false gives none.
        EXPECT_EQ(taken(), QStringList(one.presses, "deleted"))
            << one.typed.toStdString() << ", " << one.after_a_look_at_his_paper.toStdString();
    }

    form->cb_delete.clicked += [] { rt::message_box("提示信息", "发票剩余张数为 9 张！"); };
    expect_box("剩余张数", [] {
        // A notice is less strict than a button: after the same pause, one blank closes it despite
        // three letters.
        queue("B e i");
        settle();
        pass(2);
        queue("Space");
    });
    press("Alt+D");
}

TEST_F(hasty_operator, presses_no_button_with_a_blank_that_switches_an_input_method)
{
    form->cb_delete.set_focus();
    queue("Ctrl+Space Meta+Space Ctrl+Shift+Space");
    settle();
    EXPECT_EQ(taken(), QStringList());
    queue("Shift+Space");
    settle();
    EXPECT_EQ(taken(), QStringList("deleted")) << "Shift is often still down after Shift+Tab";
}

TEST_F(hasty_operator, types_on_while_the_bar_that_has_closed_a_notice_goes_up)
{
    form->cb_delete.clicked += [this] {
        rt::message_box("提示信息", "金额不对！");
        form->sle_first.set_focus();
    };
    expect_box("金额不对", [] {
        // The bar went down on the button and comes up on the notice. That release must not close
        // it; the new press does.
        queue_up("Space");
        settle();
        EXPECT_TRUE(QApplication::activeModalWidget()) << "the bar has done its work";
        queue_down("Space");
    });
    form->cb_delete.set_focus();
    queue_down("Space");
    settle();
    // The 1 goes down while the bar is still held. The late release must neither write a blank
    // between the digits nor press the button again.
    queue_down("1");
    queue_up("Space");
    queue("8 5 0");
    settle();
    EXPECT_EQ(form->sle_first.text(), "1850");
    EXPECT_EQ(taken(), QStringList("deleted"));
}

TEST_F(hasty_operator, presses_a_button_once_with_a_blank_while_the_mouse_holds_it)
{
    QWidget *const button = form->cb_delete.widget();
    button->setFocus();
    const auto send = [button](QEvent::Type type, Qt::MouseButton changed, Qt::MouseButtons held) {
        const QPointF at = button->rect().center();
        QMouseEvent event(type, at, button->mapToGlobal(at), changed, held, {});
        QCoreApplication::sendEvent(button, &event);
    };
    // The mouse holds the button down while the blank arrives. The two gestures overlap, and
    // together they must give one click, not two.
    send(QEvent::MouseButtonPress, Qt::LeftButton, Qt::LeftButton);
    queue("Space");
    settle();
    send(QEvent::MouseMove, Qt::NoButton, Qt::LeftButton);
    send(QEvent::MouseButtonRelease, Qt::LeftButton, {});
    EXPECT_EQ(taken(), QStringList("deleted"));
}

/// fcitx tells neither when a key was pressed nor, on a busy machine, that it repeats.
TEST_F(hasty_operator, writes_nothing_with_a_bar_that_he_holds_on_a_notice)
{
    form->cb_delete.clicked += [this] {
        rt::message_box("提示信息", "金额不对！");
        form->sle_first.set_focus();
    };
    expect_box("金额不对", [] { queue_down("Space"); });
    press("Alt+D");
    for (int repeats = 0; repeats < 3; ++repeats) {
        pass(0.5);
        // A repeat that arrives as release and press with no time between them. Three such pairs,
        // half a second apart, must still count as one held bar and write nothing into the field.
        queue_up("Space", /*tells_time=*/false);
        queue_down("Space", false);
        settle();
    }
    EXPECT_EQ(form->sle_first.text(), "");

    for (int quickly = 0; quickly < 2; ++quickly) {
        queue_up("Space", false);
        settle();
        // With 0.07 seconds between release and press these are real taps, so two rounds write two
        // blanks.
        pass(0.07);
        queue_down("Space", false);
        settle();
    }
    EXPECT_EQ(form->sle_first.text(), "  ");

    form->sle_second.set_focus();
    expect_question("是否开具", rt::answer::no);
    // Two pairs of press and release, queued together, are two keystrokes: the first Return goes
    // from sle_second to cb_issue, the second asks the question.
    for (int while_busy = 0; while_busy < 2; ++while_busy) {
        queue_down("Return", false);
        queue_up("Return", false);
    }
    settle();
    EXPECT_EQ(taken(), QStringList({"deleted", "kept"}));
}

/// With Alt let go first.
TEST_F(hasty_operator, presses_a_button_with_a_blank_after_a_letter_that_he_held)
{
    queue("Alt+D");
    // The repeats arrive as a plain d, since Alt is up. They must not count as typed letters, or
    // the Space after them would be taken for part of a text.
    queue_repeats("d", 3);
    queue("Space");
    settle();
    EXPECT_EQ(taken(), QStringList({"deleted", "deleted"}));

    form->cb_delete.clicked += [] { note(rt::ask("提示信息", "是否开具？") ? "issued" : "kept"); };
    expect_box("是否开具", [] { queue("y"); });
    queue("Alt+D");
    settle();
    // The same with the letter that has answered a box: its repeats reach the button beneath, and
    // the Space must press it nonetheless.
    queue_repeats("y", 3);
    expect_question("是否开具", rt::answer::no);
    queue("Space");
    settle();
    EXPECT_EQ(taken(), QStringList({"deleted", "issued", "deleted", "kept"}));
}

TEST_F(hasty_operator, gives_one_answer_with_a_key_that_he_holds)
{
    form->cb_delete.clicked += [this] {
        rt::message_box("提示信息", "号码不对！");
        form->sle_first.set_focus();
    };
    // The second round presses another key between the answer and the repeats, which must not make
    // the held Return look like a new one.
    for (const QString meanwhile : {"", "CapsLock"}) {
        expect_box("号码不对", [&] { queue("Return"); });
        press("Alt+D");
        if (!meanwhile.isEmpty()) queue(meanwhile);
        queue_repeats("Return", 5);
        settle();
        EXPECT_TRUE(form->sle_first.has_focus()) << meanwhile.toStdString();
    }

    queue("Alt+O");
    settle();
    queue_repeats("o", 5);
    settle();
    EXPECT_EQ(dynamic_cast<w_next *>(rt::find_window("w_next"))->sle_second.text(), "") << "Alt was let go first";
}

TEST_F(hasty_operator, does_nothing_more_with_a_key_that_has_opened_or_closed_a_window)
{
    form->keydown += [](int key, int) {
        // Notes each key that gets here: the repeats of Insert, which opened the window, and of
        // Escape, which closed it, must leave no entry in either window.
        note("form");
        if (key == rt::key_insert) rt::open_response("w_choice");
    };
    expect_window("w_choice", [](rt::window &opened) {
        opened.keydown += [&opened](int key, int) {
            note("choice");
            if (key == rt::key_escape) opened.close_window();
        };
        queue_repeats("Insert", 2);
        queue("Escape");
    });
    queue("Insert");
    settle();
    queue_repeats("Escape", 2);
    settle();
    EXPECT_EQ(taken(), QStringList({"form", "choice"}));
}

/// As Enter, which has logged him in, when the next program comes up.
TEST_F(hasty_operator, does_nothing_with_a_key_that_he_has_pressed_elsewhere)
{
    press("Home");
    expect_window("w_choice", [](rt::window &opened) {
        const rt::control *first = opened.focused();
        // A repeat without a first press in this program, since the last key pressed here was
        // Home. It must not move the focus.
        queue_repeats("Tab", 1);
        settle();
        EXPECT_EQ(opened.focused(), first);
        opened.close_window();
    });
    rt::open_response("w_choice");
}

TEST_F(hasty_operator, goes_on_with_a_key_that_he_holds_in_a_field_or_list)
{
    form->sle_first.set_text("4711");
    form->sle_first.set_focus();
    queue("End Backspace");
    // Repeats do count where the key has changed no window: one Backspace and two repeats take
    // three characters from "4711" and leave "4".
    queue_repeats("Backspace", 2);
    settle();
    EXPECT_EQ(form->sle_first.text(), "4");
    queue("Tab");
    // Four steps in all from sle_first: sle_second, cb_issue, cb_later, cb_open. Left then goes
    // three steps back to sle_second.
    queue_repeats("Tab", 3);
    settle();
    EXPECT_TRUE(form->cb_open.has_focus());
    queue("Left");
    queue_repeats("Left", 2);
    settle();
    EXPECT_TRUE(form->sle_second.has_focus());

    for (const QString rate : {"11", "6", "3", "0"}) form->ddlb_rate.add_item(rate);
    form->ddlb_rate.set_focus();
    queue("Alt+Down");
    // An opened list still follows the key that opened it. Two repeats lead from "11" over "6" to
    // "3".
    queue_repeats("Down", 2);
    queue("Return");
    settle();
    EXPECT_EQ(form->ddlb_rate.text(), "3");
}

/// The input method keeps the first ones to itself, until nothing is left of what he composes.
TEST_F(hasty_operator, deletes_with_a_key_that_he_holds_what_he_composes_and_more)
{
    form->cb_delete.clicked += [this] { form->sle_first.set_focus(); };
    press("Alt+D");
    QInputMethodEvent finished, composing("he", {}), cancelled;
    finished.setCommitString("水泥货物");
    for (QInputMethodEvent *one : {&finished, &composing, &cancelled}) QCoreApplication::sendEvent(form->sle_first.widget(), one);
    // These repeats come without a first press that the program has seen, yet they count: two
    // characters go and "水泥" is left.
    queue_repeats("Backspace", 2);
    settle();
    EXPECT_EQ(form->sle_first.text(), "水泥");
}

TEST_F(hasty_operator, gives_the_answer_whose_key_came_first)
{
    form->cb_issue.clicked += [] { note(rt::ask("提示信息", "是否打印？") ? "printed" : "not printed"); };
    for (const QString yes : {"y", "Y", "Alt+Y"}) {
        // The Return behind the yes key must neither change that answer nor carry over to the next
        // box, where Left moves to the yes button and Space presses it.
        expect_box("是否开具", [&] { queue(yes + " Return"); });
        expect_box("是否打印", [&] { queue("Left Space"); });
        queue("Alt+M");
        settle();
        EXPECT_EQ(taken(), QStringList({"issued", "printed"})) << yes.toStdString();
    }
}
