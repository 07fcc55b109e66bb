/*
 * Checks how raised and posted events run their handlers and what becomes of an exception in one.
 * The window w_failing supplies failures: one button writes a row and then raises an inner event
 * that throws, the other moves the focus to a field whose handler throws, and went_on shows
 * whether the code after that still ran. A failure is expected to reach the application's
 * systemerror with rt::error filled in, and to leave no transaction open. Expected error boxes are
 * announced before the click or settle() that brings them up.
 */
#include "runtime/controls/controls.h"
#include "runtime/database/transaction.h"
#include "runtime/testing/testing.h"
#include "runtime/windows/application.h"

#include <gtest/gtest.h>

using namespace rt::testing;

namespace {

struct source : rt::event_source
{
    using event_source::event_source;
    // Ends up as the window part of the error record, which reads class.inner.changed.
    QString class_name() const override { return "class"; }
    rt::event<int> changed {this, "changed"};
};

/// Its button writes half a transaction and fails.
struct w_failing : rt::window
{
    w_failing() : window("w_failing", "", {1202, 800}, rt::window_kind::main)
    {
        cb_fail.clicked += [this] {
            rt::sqlca.execute("INSERT INTO t VALUES (1)");
            inner.changed.raise(1);
            went_on = true;
        };
        inner.changed += [] { throw rt::runtime_error(5, "出错了", 12); };
        sle_next.getfocus += [this] {
            // exchange() returns the old value, so only the first focus fails; later ones pass,
            // such as one that comes back when an error box closes.
            if (!std::exchange(has_failed, true)) throw std::logic_error("focus");
        };
        cb_focus.clicked += [this] {
            sle_next.set_focus();
            went_on = true;
        };
    }
    source inner {"inner"};
    bool went_on = false, has_failed = false;
    rt::command_button cb_fail {this, "cb_fail", {100, 100, 302, 100}, "失败", {.tab = 10}};
    rt::command_button cb_focus {this, "cb_focus", {500, 100, 302, 100}, "焦点", {.tab = 20}};
    rt::single_line_edit sle_next {this, "sle_next", {100, 300, 302, 92}, "", {.tab = 30}};
};
const rt::registered<w_failing> registration("w_failing");

} // namespace

TEST(events, run_handlers_in_order_and_take_the_last_result)
{
    source one("one");
    QStringList order;
    EXPECT_EQ(one.changed.raise(0), 0);
    one.changed += [&](int n) {
        order << "base" + QString::number(n);
        return 1;
    };
    one.changed += [&] {
        order << "derived";
        return 2;
    };
    // Returns nothing and so leaves the 2 of the handler before it as the result of raise(7).
    one.changed += [&] { order << "window"; };
    EXPECT_EQ(one.changed.raise(7), 2);
    EXPECT_EQ(order, QStringList({"base7", "derived", "window"}));
}

TEST(events, that_fail_end_in_systemerror_with_their_names_and_no_open_transaction)
{
    session s;
    rt::application program("program");
    QList<rt::error_record> told;
    program.systemerror += [&] {
        told << rt::error;
        expect_message("系统错误");
        rt::message_box("错误信息", "系统错误");
    };
    ASSERT_TRUE(rt::sqlca.connect({.file = "test.db", .create = true}));
    rt::sqlca.execute("CREATE TABLE t (n INTEGER)");
    // Committed now, so that undoing the failed click takes back the row but not the table.
    EXPECT_TRUE(rt::sqlca.commit());

    auto *w = dynamic_cast<w_failing *>(rt::open_window("w_failing"));
    expect_error("出错了");
    click(w->cb_fail);
    // One record although two handlers were cut short: the failure is told for the inner event and
    // not again for the click around it.
    ASSERT_EQ(told.size(), 1);
    EXPECT_EQ(told[0].number, 5);
    EXPECT_EQ(told[0].text, "出错了");
    EXPECT_EQ(told[0].line, 12);
    EXPECT_EQ(told[0].window + "." + told[0].object + "." + told[0].event, "class.inner.changed");
    EXPECT_FALSE(w->went_on);
    EXPECT_FALSE(rt::sqlca.in_transaction());
    // Starts at -1 so that the 0 expected below can only have come from the query.
    int rows = -1;
    rt::sqlca.select("SELECT count(*) FROM t").into(rows);
    EXPECT_EQ(rows, 0);

    expect_error("focus");
    click(w->cb_focus);
    ASSERT_EQ(told.size(), 2);
    EXPECT_EQ(told[1].window + "." + told[1].object + "." + told[1].event, "w_failing.sle_next.getfocus");
    EXPECT_FALSE(w->went_on);
}

TEST(events, that_were_posted_fail_like_others)
{
    session s;
    rt::application program("program");
    rt::error_record told;
    program.systemerror += [&] { told = rt::error; };
    ASSERT_TRUE(rt::sqlca.connect({.file = "test.db", .create = true}));
    rt::sqlca.execute("CREATE TABLE t (n INTEGER)");
    EXPECT_TRUE(rt::sqlca.commit());

    // Only queued here; it runs in settle(), so the expected box can still be announced after this
    // call.
    rt::open_window("w_failing")->post([] {
        rt::sqlca.execute("INSERT INTO t VALUES (1)");
        throw std::runtime_error("posted");
    });
    expect_error("posted");
    settle();
    EXPECT_EQ(told.window + "." + told.object + "." + told.event, "w_failing.w_failing.posted");
    EXPECT_TRUE(rt::sqlca.execute("INSERT INTO t VALUES (2)")) << "the next handler is not to blame";
    EXPECT_TRUE(rt::sqlca.commit());
}

TEST(events, that_fail_while_an_error_is_shown_are_only_logged)
{
    session s;
    rt::application program("program");
    int told = 0;
    program.systemerror += [&] {
        ++told;
        // A failure inside systemerror must not raise systemerror again, or this handler would be
        // called without end; told stays at 1 though both errors are expected.
        throw std::runtime_error("second");
    };
    auto *w = dynamic_cast<w_failing *>(rt::open_window("w_failing"));
    expect_error("出错了");
    expect_error("second");
    click(w->cb_fail);
    EXPECT_EQ(told, 1);
}
