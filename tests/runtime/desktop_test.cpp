#include "runtime/testing/testing.h"
#include "runtime/windows/dialogs.h"

#include <QAbstractNativeEventFilter>
#include <QDeadlineTimer>
#include <QGuiApplication>
#include <QWidget>
#include <QWindow>

#include <cstdlib>
#include <memory>
#include <xcb/xcb.h>

using namespace rt::testing;

namespace {

struct w_behind : rt::window
{
    w_behind() : window("w_behind", "主窗口", {2000, 1500}, rt::window_kind::main) {}
};
const rt::registered<w_behind> registration("w_behind");

/// Lets the program work until that is so; false when it never is.
bool comes_true(const std::function<bool()> &condition)
{
    for (const QDeadlineTimer patience(30'000); !patience.hasExpired(); settle())
        if (condition()) return true;
    return false;
}

bool has_keyboard(const QWindow &window) { return QGuiApplication::focusWindow() == &window; }

/// Plays the window manager, which hears what the program asks for and says who has the keyboard.
class desktop : public QAbstractNativeEventFilter
{
public:
    desktop()
    {
        const std::uint32_t requests = XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY;
        xcb_change_window_attributes(display_, root_, XCB_CW_EVENT_MASK, &requests);
        xcb_flush(display_);
        qApp->installNativeEventFilter(this);
    }
    ~desktop() override { xcb_disconnect(display_); }

    void give_keyboard_to(const QWindow &window)
    {
        told_ = 0;
        xcb_set_input_focus(display_, XCB_INPUT_FOCUS_PARENT, xcb_window_t(window.winId()), XCB_CURRENT_TIME);
        xcb_flush(display_);
        EXPECT_TRUE(comes_true([&] { return told_ == window.winId(); }));
    }

    bool is_asked_to_forget(const char *state, const QWindow &about)
    {
        const xcb_atom_t wanted = atom(state);
        return comes_true([&] {
            while (const reply<xcb_generic_event_t> event {xcb_poll_for_event(display_), &std::free}) {
                const auto &asked = reinterpret_cast<const xcb_client_message_event_t &>(*event);
                const bool is_request = (asked.response_type & 0x7f) == XCB_CLIENT_MESSAGE && asked.type == atom("_NET_WM_STATE");
                if (is_request && asked.window == about.winId() && asked.data.data32[0] == 0 && asked.data.data32[1] == wanted) return true;
            }
            return false;
        });
    }

private:
    template <class Content>
    using reply = std::unique_ptr<Content, decltype(&std::free)>;

    xcb_atom_t atom(const QByteArray &name)
    {
        const auto asked = xcb_intern_atom(display_, false, std::uint16_t(name.size()), name.constData());
        return reply<xcb_intern_atom_reply_t>(xcb_intern_atom_reply(display_, asked, nullptr), &std::free)->atom;
    }

    bool nativeEventFilter(const QByteArray &, void *event, qintptr *) override
    {
        const auto &focused = *static_cast<const xcb_focus_in_event_t *>(event);
        if ((focused.response_type & 0x7f) == XCB_FOCUS_IN) told_ = focused.event;
        return false;
    }

    xcb_connection_t *const display_ = xcb_connect(nullptr, nullptr);
    const xcb_window_t root_ = xcb_setup_roots_iterator(xcb_get_setup(display_)).data->root;
    xcb_window_t told_ = 0; ///< the toolkit, of the keyboard
};

} // namespace

/// GNOME would move it along with the box, and a click beside the box can take the keyboard there before it is wanted.
TEST(a_box, leaves_the_window_behind_it_in_place_and_gives_the_keyboard_back)
{
    if (qgetenv("QT_QPA_PLATFORM") != "xcb") GTEST_SKIP() << "there is no display";
    const session running;
    desktop desktop;
    const QWindow &behind = *rt::open_window("w_behind")->host_widget()->window()->windowHandle();
    expect_box("开具成功！", [&] {
        const QWindow &box = *QGuiApplication::modalWindow();
        EXPECT_TRUE(desktop.is_asked_to_forget("_NET_WM_STATE_MODAL", box));
        EXPECT_TRUE(comes_true([&] { return has_keyboard(box); }));
        desktop.give_keyboard_to(behind);
        EXPECT_TRUE(has_keyboard(box)) << "it is to be answered first";
        queue("Return");
    });
    rt::message_box("提示信息", "开具成功！");
    EXPECT_TRUE(comes_true([&] { return has_keyboard(behind); }));
}
