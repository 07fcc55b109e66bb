/*
 * Provokes mistakes that a program's handlers and cells can make, and checks that the runtime
 * reports them. Each test opens w_careless through the fixture and plugs the faulty code into its
 * button or grid. Expected boxes are announced before the action that raises them.
 */
#include "runtime/controls/controls.h"
#include "runtime/core/mistakes.h"
#include "runtime/database/transaction.h"
#include "runtime/testing/testing.h"

using namespace rt::testing;

namespace {

class w_careless : public rt::window
{
public:
    w_careless() : window("w_careless", "", {1600, 800}, rt::window_kind::main) {}

    // clang-format off
    rt::command_button cb_work {this, "cb_work", {   0,   0,  300,  100}, "work"};
    rt::grid           dw_rows {this, "dw_rows", {   0, 120,  800,  400}, ""};
    // clang-format on
};
const rt::registered<w_careless> registration("w_careless");

class slips : public testing::Test
{
protected:
    // The cast is to a reference, so a window of another type throws instead of giving null.
    w_careless &open(const rt::parameter &with = {}) { return dynamic_cast<w_careless &>(*rt::open_window("w_careless", with)); }

    session session_;
};

} // namespace

TEST_F(slips, a_handler_that_keeps_the_write_lock_is_a_mistake)
{
    ASSERT_TRUE(rt::sqlca.connect({.file = "test.db", .create = true}));
    w_careless &window = open();
    // One handler makes two mistakes: the box waits while begin() holds the lock, and the handler
    // then returns without ending the transaction. They are listed in that order.
    window.cb_work.clicked += [] {
        rt::sqlca.begin();
        rt::message_box("提示信息", "请稍候");
    };
    expect_message("请稍候");
    click(window.cb_work);
    EXPECT_EQ(rt::take_mistakes(), QStringList({"a window or box waits for the operator while the database is locked",
                                                "a handler has left a transaction open"}));
}

TEST_F(slips, a_cell_that_fails_while_it_is_painted_is_told_once)
{
    rt::definition list {.columns = {rt::text_column("name", 20)}};
    rt::lay_out_list(list,
                     {{"序号", "failing", 300, {}, [](const rt::cell_context &) -> rt::value { throw std::runtime_error("no value"); }}});
    w_careless &window = open();
    window.dw_rows.set_definition(list);
    // Announced once for three rounds of inserting and painting, so a second report would be one
    // too many.
    expect_error("no value");
    for (int i = 0; i < 3; ++i) {
        window.dw_rows.insert_row();
        settle();
    }
}

TEST_F(slips, a_cell_is_passed_as_its_text)
{
    // Passed as a nullable text but asked for as a plain QString; a null pointer would mean that
    // the kinds did not match.
    const QString *passed = open(rt::nullable<QString>("LIN")).parameter<QString>();
    ASSERT_TRUE(passed);
    EXPECT_EQ(*passed, "LIN");
}
