/*
 * Drives the window library through a test session and compares the order of events with what is
 * expected. Windows are registered by name and note their events in one shared list, which a test
 * empties as it reads it. Since a window is created by its name, a test cannot reach it
 * beforehand; it leaves scripts and refusals under that name, and the window looks them up when
 * its events run. Calls that wait, such as open_response or message_box, need their expectation
 * queued before them, because the reaction runs while the call is still waiting.
 */
#include "runtime/controls/controls.h"
#include "runtime/core/files.h"
#include "runtime/testing/testing.h"
#include "runtime/windows/application.h"
#include "runtime/windows/keys.h"
#include "runtime/windows/menu.h"

#include <QApplication>
#include <QDir>
#include <QFileInfo>
#include <QKeyEvent>
#include <QMdiSubWindow>
#include <QMenu>
#include <QRegularExpression>
#include <QTimer>
#include <QWidget>

#include <gtest/gtest-spi.h>
#include <gtest/gtest.h>

#include <sys/stat.h>
#include <unistd.h>

using namespace rt::testing;

namespace {

QStringList happened; ///< notes of the events, in order

void note(const QString &what) { happened << what; }

// Empties the list as it returns it, so a call tells what has happened since the one before.
QStringList taken() { return std::exchange(happened, {}); }

/// Any window of these tests: notes what happens to it and does what the test says.
struct scripted : rt::window
{
    using script = std::function<void(scripted &)>;
    // Static and keyed by window name, because the window does not exist yet when a test sets its
    // script.
    static inline QHash<QString, script> on_open, on_close;
    // The number that closequery returns: a name without an entry gives 0 and lets the window
    // close, while 1 refuses.
    static inline QHash<QString, int> refuses;

    // Each event is noted before its script runs, so the note stands even if the script closes the
    // window or throws.
    scripted(const QString &name, rt::window_kind kind) : window(name, name + "的标题", {1202, 800}, kind)
    {
        open += [this, name] {
            note(name + " open");
            run(on_open);
        };
        closequery += [name] {
            note(name + " closequery");
            return refuses.value(name);
        };
        close += [this, name] {
            note(name + " close");
            run(on_close);
        };
        timer += [name] { note(name + " timer"); };
    }
    // Noted apart from "close", which lets tests tell a window that has closed from an object that
    // has been destroyed.
    ~scripted() override { note(own_name() + " gone"); }

    // Works on a copy of the script, so the script may change the table while it runs. A name
    // without an entry yields an empty function, which is skipped.
    void run(const QHash<QString, script> &scripts)
    {
        if (const script found = scripts.value(own_name())) found(*this);
    }

    // The tab numbers give the order sle_text, cb_work, cb_exit, and the letters after & are the
    // Alt keys. The tests of focus and of Alt+X rely on both.
    rt::single_line_edit sle_text {this, "sle_text", {100, 100, 600, 92}, "", {.tab = 10}};
    rt::command_button cb_work {this, "cb_work", {100, 300, 302, 100}, "处理[&W]", {.tab = 20}};
    rt::command_button cb_exit {this, "cb_exit", {500, 300, 302, 100}, "退出[&X]", {.tab = 30}};
};

// Makes a separate class for each number, needed because a class is opened once at a time. Numbers
// 1 to 6 are response windows, 7 is a main window and 8 a sheet. The exit button returns the
// window's own name, so a result shows which window gave it.
template <int number>
struct w_numbered : scripted
{
    // clang-format off
    static constexpr auto kind = number <= 6   ? rt::window_kind::response
                                 : number == 7 ? rt::window_kind::main
                                               : rt::window_kind::sheet;
    // clang-format on
    w_numbered() : scripted("w_" + QString::number(number), kind)
    {
        cb_exit.clicked += [this] { close_with(own_name()); };
    }
};
const rt::registered<w_numbered<1>> registration_1("w_1");
const rt::registered<w_numbered<2>> registration_2("w_2");
const rt::registered<w_numbered<3>> registration_3("w_3");
const rt::registered<w_numbered<4>> registration_4("w_4");
const rt::registered<w_numbered<5>> registration_5("w_5");
const rt::registered<w_numbered<6>> registration_6("w_6");
const rt::registered<w_numbered<7>> registration_7("w_7");
const rt::registered<w_numbered<8>> registration_8("w_8");

// Opens w_ground behind its sheets as soon as it opens, so the frame has one sheet before a test
// adds its own.
struct w_frame : rt::frame_window
{
    w_frame() : frame_window("w_frame", "主窗口", {4000, 3000})
    {
        open += [] { rt::open_background("w_ground"); };
        closequery += [] {
            note("frame closequery");
            return scripted::refuses.value("w_frame");
        };
        close += [] { note("frame close"); };
    }
};
const rt::registered<w_frame> registration_frame("w_frame");

struct w_ground : rt::window
{
    w_ground() : window("w_ground", "", {1925, 1224}, rt::window_kind::main)
    {
        close += [] { note("ground close"); };
    }
};
const rt::registered<w_ground> registration_ground("w_ground");

// The session is a member and therefore exists before SetUp runs, which then clears the notes,
// closing scripts and refusals of the test before. Opening scripts are cleared at the end instead,
// because the plain session test opens w_7 without this fixture and must not meet a leftover
// script.
class windows : public testing::Test
{
protected:
    ~windows() override { scripted::on_open.clear(); }
    void SetUp() override
    {
        happened.clear();
        scripted::on_close.clear();
        scripted::refuses.clear();
    }
    session session_;
};

} // namespace

TEST_F(windows, open_and_close_in_order_and_give_their_result)
{
    scripted::on_open["w_1"] = [](scripted &w) { w.post([] { note("posted"); }); };
    // Queued first, since open_response returns after the window has closed; the click happens
    // while it waits.
    expect_window<scripted>("w_1", [](scripted &w) { click(w.cb_exit); });
    EXPECT_EQ(rt::open_response("w_1").value_or({}), QString("w_1"));
    EXPECT_EQ(taken(), QStringList({"w_1 open", "posted", "w_1 closequery", "w_1 close", "w_1 gone"}));
}

TEST_F(windows, constructors_run_from_the_inside_out)
{
    struct w_panels : rt::window
    {
        w_panels() : window("w_panels", "", {1202, 800}, rt::window_kind::response)
        {
            // The controls already exist here, so what is noted is the library's constructor
            // event, raised later. A panel follows its contents: inner comes before outer, while
            // siblings keep their order.
            for (rt::control *one : std::initializer_list<rt::control *> {&first, &outer, &inner, &last})
                one->constructor += [one] { note(one->own_name()); };
            open += [this] { close_with(""); };
        }
        rt::command_button first {this, "first", {0, 0, 100, 100}, ""};
        rt::panel outer {this, "outer", {100, 0, 300, 300}};
        rt::command_button inner {&outer, "inner", {0, 0, 100, 100}, ""};
        rt::command_button last {this, "last", {0, 400, 100, 100}, ""};
    };
    const rt::registered<w_panels> registration("w_panels");
    // The window did close with a result, so value_or does not fall back to "none".
    EXPECT_EQ(rt::open_response("w_panels").value_or("none"), QString(""));
    EXPECT_EQ(taken(), QStringList({"first", "inner", "outer", "last"}));
}

TEST_F(windows, of_an_unknown_name_do_not_open)
{
    // An unknown name is reported through the return value, not by an exception.
    EXPECT_EQ(rt::open_window("w_nowhere"), nullptr);
    EXPECT_TRUE(rt::open_response("w_nowhere").is_null());
}

TEST_F(windows, take_parameters_of_any_type_and_tell_a_missing_one)
{
    struct wish
    {
        int amount;
    };
    scripted::on_open["w_1"] = [](scripted &w) {
        // Asking for a type that was not passed gives a null pointer, so the types can be tried in
        // turn. The literal passed below arrives as a QString.
        const wish *given = w.parameter<wish>();
        const QString *text = w.parameter<QString>();
        note(given ? QString::number(given->amount) : text ? "\"" + *text + "\"" : QString("nothing"));
        w.close_window();
    };
    rt::open_response("w_1", wish {3});
    rt::open_response("w_1", "");
    rt::open_response("w_1");
    // The pattern drops the notes that begin with w, which are the window's own events, and leaves
    // what the script wrote.
    EXPECT_EQ(taken().filter(QRegularExpression("^[^w]")), QStringList({"3", "\"\"", "nothing"}));
}

TEST_F(windows, may_close_themselves_while_they_open)
{
    scripted::on_open["w_1"] = [](scripted &w) { w.close_with("at once"); };
    EXPECT_EQ(rt::open_response("w_1").value_or({}), QString("at once"));

    scripted::on_open["w_1"] = [](scripted &w) { w.post([&w] { w.close_with("afterwards"); }); };
    EXPECT_EQ(rt::open_response("w_1").value_or({}), QString("afterwards"));

    // The timer is started on a window that has already closed. The test then lets two seconds go
    // by, time enough for a tick to do harm if one still came.
    scripted::on_open["w_7"] = [](scripted &w) {
        w.close_window();
        w.start_timer(1);
    };
    EXPECT_EQ(rt::open_window("w_7"), nullptr);
    pass(2);
}

TEST_F(windows, that_fail_to_open_are_gone)
{
    scripted::on_open["w_7"] = [](scripted &) { throw std::runtime_error("no data"); };
    // The exception passes through open_window to the caller. The window gets neither closequery
    // nor close, and is destroyed by the time settle returns.
    EXPECT_THROW(rt::open_window("w_7"), std::runtime_error);
    settle();
    EXPECT_EQ(taken(), QStringList({"w_7 open", "w_7 gone"}));
}

TEST_F(windows, that_wait_can_hide_and_come_back)
{
    scripted::on_open["w_1"] = [](scripted &w) {
        w.hide();
        w.start_timer(1);
        w.timer += [&w] {
            EXPECT_FALSE(w.is_visible());
            w.stop_timer();
            w.show();
        };
    };
    // The window is still hidden when this runs, so open_response also waits for a window nobody
    // can see. One second later the timer shows it again.
    expect_window("w_1", [](rt::window &w) {
        EXPECT_FALSE(w.is_visible());
        pass(1);
        EXPECT_TRUE(w.is_visible());
        click(find("cb_exit"));
    });
    EXPECT_EQ(rt::open_response("w_1").value_or({}), QString("w_1"));

    // This one closes without having been shown, so no window is expected for it.
    scripted::on_open["w_2"] = [](scripted &w) {
        w.hide();
        w.post([&w] { w.close_with("never seen"); });
    };
    EXPECT_EQ(rt::open_response("w_2").value_or({}), QString("never seen"));
}

TEST_F(windows, wait_for_one_another_six_deep)
{
    for (int i = 1; i < 6; ++i)
        scripted::on_open["w_" + QString::number(i)] = [i](scripted &w) {
            w.cb_work.clicked += [i] { note(rt::open_response("w_" + QString::number(i + 1)).value_or("none")); };
        };
    // Clicking cb_work returns after the next window has closed, so the calls nest: w_1 waits for
    // w_2, and so on to w_6. On the way back each window must be on top again before it is closed.
    for (int i = 1; i <= 6; ++i)
        expect_window("w_" + QString::number(i), [i](rt::window &w) {
            if (i < 6) click(find("cb_work"));
            EXPECT_EQ(&top_window(), &w);
            click(find("cb_exit"));
        });
    EXPECT_EQ(rt::open_response("w_1").value_or({}), QString("w_1"));
    // Keeps the notes that are just a name. The innermost result arrives first, and that of w_1
    // goes to the test itself.
    EXPECT_EQ(taken().filter(QRegularExpression("^w_.$")), QStringList({"w_6", "w_5", "w_4", "w_3", "w_2"}));
}

TEST_F(windows, stay_open_when_they_refuse_and_then_forget_the_result)
{
    scripted::refuses["w_1"] = 1;
    expect_window("w_1", [](rt::window &w) {
        // The refused attempt must leave no trace: the later close_window carries no result, so
        // the caller gets null and not "refused".
        EXPECT_FALSE(w.close_with("refused"));
        scripted::refuses.clear();
        EXPECT_TRUE(w.close_window());
    });
    EXPECT_TRUE(rt::open_response("w_1").is_null());
}

TEST_F(windows, with_a_title_bar_close_by_the_desktops_key)
{
    expect_window("w_1", [](rt::window &) { press_close_key(); });
    EXPECT_TRUE(rt::open_response("w_1").is_null());
    EXPECT_TRUE(taken().contains("w_1 closequery"));
}

TEST_F(windows, are_opened_once_a_class)
{
    rt::window *first = rt::open_window("w_7");
    EXPECT_EQ(rt::open_window("w_7"), first);
    // While w_7 is open, opening it again as a response window neither waits nor raises a second
    // open event; the result is null.
    EXPECT_TRUE(rt::open_response("w_7").is_null());
    EXPECT_EQ(taken(), QStringList({"w_7 open"}));
}

TEST_F(windows, may_close_inside_their_own_handlers)
{
    auto *w = dynamic_cast<scripted *>(rt::open_window("w_7"));
    // The window object outlives close_window until its handler has ended. A message box still
    // works and members can still be read, but a call posted after closing is dropped, and "gone"
    // comes last.
    w->cb_work.clicked += [w] {
        w->close_window();
        w->post([] { note("posted to a closed window"); });
        rt::message_box("提示信息", "还在");
        note(w->sle_text.own_name());
    };
    expect_message("还在");
    click(w->cb_work);
    EXPECT_EQ(taken(), QStringList({"w_7 open", "w_7 closequery", "w_7 close", "sle_text", "w_7 gone"}));
}

TEST_F(windows, of_the_frame_close_from_front_to_back)
{
    rt::open_window("w_frame");
    // open_sheet puts w_1 into the frame although its class is a response window. With w_8 and the
    // background that makes three sheets, the newest in front.
    rt::open_sheet("w_1");
    rt::open_window("w_8");
    settle();
    ASSERT_EQ(rt::frame()->sheets().size(), 3u);
    EXPECT_EQ(rt::frame()->sheets().front()->own_name(), "w_8");
    EXPECT_EQ(rt::frame()->sheets().back()->own_name(), "w_ground");

    taken();
    scripted::refuses["w_1"] = 1;
    // Closing stops at the first sheet that refuses. w_8 has already gone by then and stays
    // closed, while w_1, the background and the frame remain.
    EXPECT_FALSE(rt::frame()->close_window());
    EXPECT_EQ(taken(), QStringList({"frame closequery", "w_8 closequery", "w_8 close", "w_1 closequery"}));

    // Lets the destruction of w_8 be noted and then discards that note, so the next list holds the
    // second attempt alone.
    settle();
    taken();
    scripted::refuses.clear();
    EXPECT_TRUE(rt::frame()->close_window());
    EXPECT_EQ(taken(), QStringList({"frame closequery", "w_1 closequery", "w_1 close", "ground close", "frame close"}));
    EXPECT_TRUE(rt::open_windows().empty());
}

TEST_F(windows, of_the_frame_give_way_to_the_one_last_used)
{
    rt::open_window("w_frame");
    for (const char *name : {"w_1", "w_2", "w_3", "w_8"}) rt::open_sheet(name);
    // The order of use is now w_8, w_2, w_3, w_1. Closing the front one repeatedly must follow it,
    // not the order of opening.
    rt::find_window("w_2")->bring_to_front();
    rt::find_window("w_8")->bring_to_front();
    for (const char *next : {"w_2", "w_3", "w_1"}) {
        rt::frame()->sheets().front()->close_window();
        settle();
        EXPECT_EQ(rt::frame()->sheets().front()->own_name(), next);
    }
}

TEST_F(windows, open_on_the_monitor_where_the_frame_stands)
{
    // The test needs a display with two monitors side by side, the main one starting at pixel
    // 1280.
    constexpr int main = 1280; // where the main monitor begins, right of the other one
    const auto x_of = [](rt::window &one) { return one.host_widget()->window()->x(); };
    rt::window &frame = *rt::open_window("w_frame");
    EXPECT_GE(x_of(frame), main);
    frame.set_place(rt::units::x_from_pixels(-main), 100);
    settle();
    expect_window("w_1", [&](rt::window &opened) {
        EXPECT_LT(x_of(opened), main);
        opened.set_place(320, 400);
        // 320 units are 70 pixels. The window lands at pixel 70 of the whole desktop and not at
        // 1280 + 70, so its place counts from the monitor where the frame stands.
        EXPECT_EQ(x_of(opened), 70);
        EXPECT_EQ(opened.where().x, 320);
        opened.close_window();
    });
    rt::open_response("w_1");
}

TEST_F(windows, in_the_frame_stay_within_its_client_area)
{
    rt::open_window("w_frame");
    rt::window *sheet = rt::open_sheet("w_1");
    settle();
    const rt::extent room = sheet->room();
    EXPECT_LE(room.height, 3000);
    // The first two places lie outside the frame and must be pulled back into it. The last one
    // fits and is the one checked below, with a few units of tolerance because places are rounded
    // to whole pixels.
    for (const auto &[x, y] : {std::pair(-500, -500), std::pair(9000, 9000), std::pair(300, 200)}) {
        sheet->set_place(x, y);
        const rt::place at = sheet->where();
        EXPECT_GE(at.x, 0);
        EXPECT_GE(at.y, 0);
        EXPECT_LE(at.x + at.width, room.width);
        EXPECT_LE(at.y + at.height, room.height);
    }
    EXPECT_NEAR(sheet->where().x, 300, 4);
    EXPECT_EQ(sheet->size().width, 1202);

    const rt::extent ground = rt::find_window("w_ground")->size();
    EXPECT_EQ(ground.width, room.width);
    EXPECT_EQ(ground.height, room.height);
}

TEST_F(windows, in_the_frame_cannot_be_pinned_above_the_one_with_the_keyboard)
{
    rt::open_window("w_frame");
    const auto *sheet = qobject_cast<QMdiSubWindow *>(rt::open_sheet("w_1")->host_widget()->parentWidget());
    settle();
    QStringList offered;
    // Qt's own menu for a subwindow has further entries, among them one to stay on top. Cutting
    // the text at the bracket removes the shortcut letter, and the empty text is the separator.
    for (const QAction *entry : sheet->systemMenu()->actions())
        if (entry->isVisible()) offered << entry->text().section('(', 0, 0);
    EXPECT_EQ(offered, QStringList({"移动", "大小", "", "关闭"}));
}

TEST_F(windows, take_the_first_tab_stop_and_move_on_after_the_handler)
{
    auto *w = dynamic_cast<scripted *>(rt::open_window("w_7"));
    settle();
    EXPECT_EQ(w->focused(), &w->sle_text);
    w->keydown += [w](int key, int) {
        if (key != rt::key_down) return;
        // The move is put off until the handler has ended: inside it sle_text still has the focus,
        // and after the key press cb_work has it.
        w->focus_next();
        EXPECT_EQ(w->focused(), &w->sle_text);
    };
    press(rt::key_down);
    EXPECT_EQ(w->focused(), &w->cb_work);
    press("Alt+X");
    EXPECT_TRUE(rt::open_windows().empty());
}

TEST_F(windows, of_the_waiting_popup_are_shown_once_and_painted_at_once)
{
    scripted::on_open["w_1"] = [](scripted &w) { w.post([] { note("posted"); }); };
    {
        const rt::popup outer("w_1");
        EXPECT_TRUE(rt::find_window("w_1")->is_visible());
        {
            // Finds w_1 already open and so neither opens it again nor closes it at the end of its
            // scope; that is left to the outer popup.
            const rt::popup inner("w_1");
        }
        EXPECT_EQ(taken(), QStringList({"w_1 open"}));
        expect_message("先确认");
        // The box serves events while it waits, which gives the posted call its chance to run;
        // until then it had not been noted.
        rt::message_box("提示信息", "先确认");
    }
    EXPECT_EQ(rt::find_window("w_1"), nullptr);
    EXPECT_EQ(taken(), QStringList({"posted", "w_1 closequery", "w_1 close"}));
}

/// As when the desktop logs out. The program would hang here.
TEST_F(windows, that_come_up_close_an_open_menu)
{
    QMenu menu;
    menu.addAction("复制");
    menu.popup({});
    ASSERT_TRUE(menu.isVisible());
    // The constructor alone has to show the window and close the menu, as no events are served
    // before the checks.
    const rt::popup saving("w_1");
    EXPECT_TRUE(rt::find_window("w_1")->is_visible());
    EXPECT_FALSE(menu.isVisible());
}

TEST_F(windows, slide_into_the_lower_right_corner_and_out)
{
    scripted::on_open["w_7"] = [](scripted &w) { w.slide_in(0.5); };
    rt::window *w = rt::open_window("w_7");
    const rt::place at = w->where();
    EXPECT_TRUE(w->is_visible());
    EXPECT_NEAR(at.x + at.width, rt::screen_size().width, 5);
    EXPECT_NEAR(at.y + at.height, rt::screen_size().height, 5);
    // Sliding out hides the window without closing it, so it can still be found by name.
    w->slide_out(0.5);
    EXPECT_FALSE(w->is_visible());
    EXPECT_EQ(rt::find_window("w_7"), w);
}

TEST_F(windows, tick_and_pause_by_the_clock)
{
    rt::window *w = rt::open_window("w_7");
    settle();
    taken();
    w->start_timer(1);
    // Two and a half seconds hold the ticks at 1 and 2 seconds and keep clear of a tick at the
    // very moment of counting.
    pass(2.5);
    EXPECT_EQ(taken().size(), 2);
    // The timer goes on during the pause: from 2.5 to 4.5 seconds come the ticks at 3 and 4.
    rt::pause(2);
    EXPECT_EQ(taken().size(), 2);
    w->stop_timer();
    pass(5);
    EXPECT_EQ(taken().size(), 0);
}

TEST_F(windows, serve_posted_calls_after_the_event_that_posted_them)
{
    auto *w = dynamic_cast<scripted *>(rt::open_window("w_7"));
    w->cb_work.clicked += [w] {
        w->post([] { note("posted"); });
        // The box serves events from within the handler, yet the posted call must not run there.
        // It waits until the handler that posted it has ended.
        rt::message_box("提示信息", "第一");
        note("handler ends");
    };
    settle();
    taken();
    expect_message("第一");
    click(w->cb_work);
    EXPECT_EQ(taken(), QStringList({"handler ends", "posted"}));
}

TEST_F(windows, hold_back_posted_calls_until_they_are_open)
{
    scripted::on_open["w_7"] = [](scripted &w) {
        w.sle_text.getfocus += [] {};
        w.cb_work.clicked += [&w] { w.post([&w] { note(w.is_visible() ? "posted, visible" : "posted, hidden"); }); };
        // Raises the event from code while the window is still opening. The end of this event, or
        // the box that follows, would be an occasion to run the posted call, but it has to wait
        // until open has ended and the window is visible.
        w.cb_work.clicked.raise();
        rt::message_box("提示信息", "打开中");
        note("open ends");
    };
    expect_message("打开中");
    rt::open_window("w_7");
    settle();
    EXPECT_EQ(taken(), QStringList({"w_7 open", "open ends", "posted, visible"}));
}

TEST_F(windows, a_question_about_saving_is_answered_by_its_buttons_alone)
{
    // Tries to get out of a box without using its buttons, first by Escape and then by closing it.
    const auto go_back = [] {
        queue("Escape");
        settle();
        if (QWidget *box = QApplication::activeModalWidget()) box->close();
    };
    expect_box("是否打印", go_back);
    EXPECT_FALSE(rt::ask("提示信息", "是否打印？"));
    for (const auto &[key, answer] : {std::pair("y", true), std::pair("n", false)}) {
        expect_box("是否保存", [&] {
            go_back();
            queue(key);
        });
        // The answer passed in is the opposite of the one expected, so the result can come from
        // the key alone. The box must also have survived go_back to receive that key.
        EXPECT_EQ(rt::ask_about_saving("数据已经改动，是否保存？", answer ? rt::answer::no : rt::answer::yes), answer);
    }
}

TEST_F(windows, come_to_the_front_when_the_program_is_started_again)
{
    const rt::single_instance first("test"), second("test"), other("other");
    EXPECT_TRUE(first.is_first());
    EXPECT_FALSE(second.is_first());
    EXPECT_TRUE(other.is_first());
    // With no window open there is nothing to raise, and the call must simply pass.
    second.raise_first();
    settle();

    rt::open_window("w_frame");
    settle();
    const int before = rt::frame()->size().width;
    second.raise_first();
    settle();
    // The frame growing wider is the sign that the call from the second instance has reached it.
    EXPECT_GT(rt::frame()->size().width, before);
}

TEST_F(windows, belong_to_programs_whose_files_others_cannot_write)
{
    // The mask belongs to the whole process, so it is put back at the end. With 0 nothing is
    // withheld, and the missing write permission for others must come from the program itself.
    const mode_t usual = ::umask(0);
    const auto back = qScopeGuard([&] { ::umask(usual); });
    rt::application program("open_to_all");
    program.open += [] { rt::make_folder("new") && rt::write_file("new/file", ""); };
    char name[] = "program", *arguments[] = {name, nullptr};
    program.run(1, arguments);
    for (const char *made : {"new", "new/file"}) {
        EXPECT_TRUE(QFileInfo(rt::path(made)).permission(QFile::WriteGroup)) << made;
        EXPECT_FALSE(QFileInfo(rt::path(made)).permission(QFile::WriteOther)) << made;
    }
}

TEST_F(windows, get_no_event_when_the_program_halts)
{
    rt::open_window("w_7");
    // Runs halt in a child process, which keeps the test program alive. The child must end with
    // code 0 and write nothing to the error output.
    EXPECT_EXIT(rt::halt(), testing::ExitedWithCode(0), "^$");
}

TEST(session, fails_a_test_for_what_it_does_not_expect)
{
    // The session lives inside the caught block, so that failures reported at its end are caught
    // as well, such as a message that did not come or a window left open.
    EXPECT_NONFATAL_FAILURE(
        {
            session s;
            rt::message_box("错误信息", "没想到");
        },
        "nobody expected the message \"没想到\"");
    EXPECT_NONFATAL_FAILURE(
        {
            session s;
            EXPECT_FALSE(rt::ask("提示信息", "是否"));
        },
        "nobody expected the question");
    EXPECT_NONFATAL_FAILURE(
        {
            session s;
            rt::open_response("w_7");
        },
        "nobody expected the window \"w_7\"");
    EXPECT_NONFATAL_FAILURE(
        {
            session s;
            expect_message("来不了");
        },
        "there came no message \"来不了\"");
    EXPECT_NONFATAL_FAILURE(
        {
            session s;
            expect_window("w_7", [](rt::window &) {});
            rt::open_response("w_7");
        },
        "still open");
}

TEST_F(windows, let_entries_be_picked)
{
    struct w_lists : rt::window
    {
        w_lists() : window("w_lists", "", {2400, 1200}, rt::window_kind::main)
        {
            for (rt::item_list *list : std::initializer_list<rt::item_list *> {&ddlb, &lb}) {
                list->add_item("收货人");
                list->add_item("发货人");
                list->selectionchanged += [list](int n) { note(list->own_name() + " " + list->item(n)); };
            }
            // The inner call runs first and returns the new top entry, under which "01" is placed.
            // Expanding that entry then makes "01" visible.
            tv.insert_last(tv.insert_last(0, "全部"), "01");
            tv.expand(tv.first_child(0));
            tv.clicked += [this](long item) { note("tv " + tv.label(item)); };
            tb.selectionchanged += [](int, int page) { note("tb " + QString::number(page)); };
        }
        rt::drop_down_list ddlb {this, "ddlb", {50, 50, 600, 400}, "", {.tab = 10}};
        rt::list_box lb {this, "lb", {700, 50, 600, 400}, "", {.tab = 20}};
        rt::tree tv {this, "tv", {1400, 50, 600, 400}, {.tab = 30}};
        rt::tab tb {this, "tb", {50, 500, 1200, 500}, {.tab = 40}};
        rt::panel page_1 {&tb, "page_1", {}, "第一页"};
        rt::panel page_2 {&tb, "page_2", {}, "第二页"};
    };
    const rt::registered<w_lists> registration("w_lists");
    rt::open_window("w_lists");
    pick(find("ddlb"), "发货人");
    pick(find("lb"), "收货人");
    pick(find("tv"), "01");
    pick(find("tb"), "第二页");
    // The tab reports its page by number, counted from 1, so the second page is 2.
    EXPECT_EQ(taken(), QStringList({"ddlb 发货人", "lb 收货人", "tv 01", "tb 2"}));
}

TEST_F(windows, ask_and_tell_in_boxes)
{
    // Expectations are used up in the order they were queued, and part of the text is enough to
    // match. The second question is answered no although yes is passed along with it.
    expect_question("是否开具发票？", rt::answer::yes);
    expect_question("开具", rt::answer::no);
    expect_message("<b>不是标记</b>", "错误信息");
    EXPECT_TRUE(rt::ask("提示信息", "是否开具发票？"));
    EXPECT_FALSE(rt::ask("提示信息", "是否开具发票？", rt::answer::yes));
    rt::message_box("错误信息", "<b>不是标记</b>");
    // Questions count as messages too: two of them and one message box.
    EXPECT_EQ(messages().size(), 3);

    rt::write_file("temp/批量.xml", "<a/>");
    // A relative name is taken from the program's folder, hence the comparison with rt::path. When
    // saving, the missing .xls is added.
    expect_file("temp/批量.xml");
    EXPECT_EQ(rt::choose_file("打开", "xml", "XML文件(*.xml)"), rt::path("temp/批量.xml"));
    expect_file("");
    EXPECT_EQ(rt::choose_file("打开", "xml", "XML文件(*.xml)"), "");
    expect_file("report/清单");
    EXPECT_EQ(rt::save_file("保存", "清单", "xls", "Excel文件(*.xls)"), rt::path("report/清单.xls"));
    expect_file("temp");
    EXPECT_EQ(rt::choose_folder("目录"), rt::path("temp"));
}

TEST_F(windows, take_a_typed_path_as_it_stands)
{
    const QString root = session_.folder(), former = QDir::currentPath();
    QDir::setCurrent(root); // its folders are no part of what is typed
    // The current folder belongs to the whole process and has to be restored for the tests that
    // follow.
    const auto back = qScopeGuard([&] { QDir::setCurrent(former); });
    rt::make_folder("report/2014");
    for (const char *file : {"report.xml", "report/2014/a.xml"}) rt::write_file(file, "<a/>");

    for (const QString &typed : {QString("report/2014"), root + "/report/2014"}) {
        expect_typed_file(typed);
        EXPECT_EQ(rt::choose_folder("目录"), root + "/report/2014");
    }
    for (const QString name : {"report", "report/2014/a", "report/2014/a.xml"}) {
        // "report" is a folder as well as the stem of report.xml, and the file is what must be
        // found. Names with and without the extension lead to the same path.
        const QString whole = root + "/" + name.section('.', 0, 0) + ".xml";
        expect_typed_file(name);
        EXPECT_EQ(rt::choose_file("打开", "xml", "XML文件(*.xml)"), whole);
        expect_typed_file(name);
        EXPECT_EQ(rt::save_file("保存", {}, "xml", "XML文件(*.xml)"), whole);
    }
}

TEST_F(windows, take_no_typed_name_with_a_quotation_mark)
{
    rt::make_folder("report");
    // Both files exist, so the names are refused for the quotation mark and not because nothing
    // was found.
    rt::write_file("report/甲\"乙\".xlsx", "x");
    rt::write_file("乙.xlsx", "x");
    for (const char *typed : {"report/甲\"乙\"", "report/甲\"乙\".xlsx", "\"甲", "甲\"乙", "\"乙.xlsx\""}) {
        expect_typed_file(typed);
        expect_message("文件名不能包含双引号！");
        // The refusal leaves the dialog open, so a further expectation is needed to cancel it;
        // without that, save_file would go on waiting.
        expect_file("");
        EXPECT_EQ(rt::save_file("保存", {}, "xlsx", "Excel文件(*.xlsx)"), "");
    }
}

TEST_F(windows, add_the_extension_that_a_typed_name_lacks)
{
    const QString root = session_.folder() + "/";
    for (const char *file : {"batch.xml", "清单", "清单.XML", "发票2026.12.xml", "发票2026.12.xml.bak"}) rt::write_file(file, "<a/>");
    // An existing file of exactly the typed name wins, as with "清单". Otherwise the extension is
    // added, and ".12" does not count as one: "发票2026.12" opens "发票2026.12.xml".
    for (const auto &[typed, opened] : {std::pair("batch", "batch.xml"),
                                        {"清单", "清单"},
                                        {"发票2026.12", "发票2026.12.xml"},
                                        {"发票2026.12.xml.bak", "发票2026.12.xml.bak"}})
        for (const QString &folder : {QString(), root}) {
            expect_typed_file(folder + typed);
            EXPECT_EQ(rt::choose_file("打开", "XML", "XML Files (*.XML)"), root + opened);
        }
    // When saving, the wanted extension is recognised in either case, so "清单.XLSX" stays as typed.
    // A different one is kept as part of the name: "清单.xml" becomes "清单.xml.xlsx".
    for (const auto &[typed, saved] :
         {std::pair("发票2026.12", "发票2026.12.xlsx"), {"清单.XLSX", "清单.XLSX"}, {"清单.xml", "清单.xml.xlsx"}, {"batch", "batch.xlsx"}})
        for (const QString &folder : {QString(), root}) {
            expect_typed_file(folder + typed);
            EXPECT_EQ(rt::save_file("保存", {}, "xlsx", "Excel文件(*.xlsx)"), root + saved);
        }
}

TEST_F(windows, outlive_a_display_that_breaks_off_while_they_paint)
{
    // A pipe without a reader stands for the lost display. Writing to it raises SIGPIPE, which by
    // default would end the process; here the write must merely fail.
    int ends[2];
    ASSERT_EQ(::pipe(ends), 0);
    ::close(ends[0]);
    EXPECT_EQ(::write(ends[1], "x", 1), -1); // reached, since the signal kills nothing
    ::close(ends[1]);
}
