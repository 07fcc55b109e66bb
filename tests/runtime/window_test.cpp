#include "runtime/controls.h"
#include "runtime/testing.h"

#include <gtest/gtest.h>

using namespace rt::testing;

namespace {

QStringList happened;

/// Notes its events and closes with a result.
class w_noting : public rt::window
{
public:
    w_noting() : window("w_noting", "记录", {1202, 800}, rt::window_kind::response)
    {
        open            += [this] { happened << "open"; post([this] { happened << "posted"; }); };
        closequery      += [] { happened << "closequery"; };
        close           += [] { happened << "close"; };
        cb_done.clicked += [this] { close_with("done"); };
        cb_done.constructor += [] { happened << "constructor"; };
    }

    rt::command_button cb_done {this, "cb_done", {100, 100, 302, 100}, "确定[&O]", {.tab = 10}};
};
const rt::registered<w_noting> registration("w_noting");

class windows : public testing::Test
{
protected:
    void SetUp() override { happened.clear(); }
    session session_;
};

} // namespace

TEST_F(windows, open_in_order_and_give_their_result)
{
    expect_window("w_noting", [](rt::window &) {
        EXPECT_EQ(happened, QStringList({"constructor", "open", "posted"}));
        click(find("cb_done"));
    });
    EXPECT_EQ(rt::open_response("w_noting").value_or({}), QString("done"));
    EXPECT_EQ(happened, QStringList({"constructor", "open", "posted", "closequery", "close"}));
}
