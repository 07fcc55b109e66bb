/*
 * Checks on an X server who holds the keyboard while a message box is open. The class desktop
 * opens its own connection, announces itself on the root window and reads the requests sent there,
 * while its event filter notes which window the toolkit was last told has the focus. A test hands
 * its steps to expect_box before calling message_box, since they run while the box is up and end
 * by queueing the Return that answers it. The application must exist before a desktop is made,
 * because the constructor installs the filter on qApp.
 */
#include "runtime/testing/testing.h"
#include "runtime/windows/dialogs.h"

#include <QAbstractNativeEventFilter>
#include <QApplication>
#include <QDeadlineTimer>
#include <QGuiApplication>
#include <QMenu>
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
    // The condition is tried before the first settle() and again after each one, for up to 30
    // seconds, so it may be one that uses up events, such as is_asked.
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
        // Requests to a window manager are client messages sent to the root window, and the server
        // passes them to clients that selected substructure events there.
        const std::uint32_t requests = XCB_EVENT_MASK_STRUCTURE_NOTIFY | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY;
        xcb_change_window_attributes(display_, root_, XCB_CW_EVENT_MASK, &requests);
        const xcb_atom_t known = atom("_NET_ACTIVE_WINDOW");
        // Toolkits look in this list for what the window manager supports before they rely on it,
        // so activation has to be named here.
        xcb_change_property(display_, XCB_PROP_MODE_REPLACE, root_, atom("_NET_SUPPORTED"), XCB_ATOM_ATOM, 32, 1, &known);
        xcb_flush(display_);
        qApp->installNativeEventFilter(this);
    }
    ~desktop() override { xcb_disconnect(display_); }

    void give_keyboard_to(const QWindow &window)
    {
        // Forgets earlier news, so that only a focus event handled after this call counts.
        told_ = 0;
        xcb_set_input_focus(display_, XCB_INPUT_FOCUS_PARENT, xcb_window_t(window.winId()), XCB_CURRENT_TIME);
        xcb_flush(display_);
    }

    /// Whether this window has it in the end, and the toolkit has heard so.
    bool has_given_keyboard_to(const QWindow &window)
    {
        // The server's answer and the toolkit's last focus event can differ while an event is
        // under way, so both have to match.
        return comes_true([&] { return told_ == window.winId() && focus() == window.winId(); });
    }

    /// Since the last time that anything was; a state is to be taken off.
    bool is_asked(const char *what, const QWindow &about, const char *state = nullptr)
    {
        // Polling takes events off the queue and drops those that do not match, so a later call
        // sees only what came after. It does not wait for more, which is why callers expecting a
        // request wrap it in comes_true.
        while (const reply<xcb_generic_event_t> event {xcb_poll_for_event(display_), &std::free}) {
            const auto &asked = reinterpret_cast<const xcb_client_message_event_t &>(*event);
            // The top bit marks an event that a client sent, as these are, and has to be masked
            // off before the type is compared.
            const bool is_request = (asked.response_type & 0x7f) == XCB_CLIENT_MESSAGE && asked.type == atom(what);
            const auto &details = asked.data.data32;
            // In a state request the first word is the action, 0 for removal, and the second is
            // the atom of the state.
            if (is_request && asked.window == about.winId() && (!state || (details[0] == 0 && details[1] == atom(state)))) return true;
        }
        return false;
    }

private:
    template <class Content>
    using reply = std::unique_ptr<Content, decltype(&std::free)>;

    xcb_atom_t atom(const QByteArray &name)
    {
        const auto asked = xcb_intern_atom(display_, false, std::uint16_t(name.size()), name.constData());
        return reply<xcb_intern_atom_reply_t>(xcb_intern_atom_reply(display_, asked, nullptr), &std::free)->atom;
    }

    xcb_window_t focus()
    {
        return reply<xcb_get_input_focus_reply_t>(xcb_get_input_focus_reply(display_, xcb_get_input_focus(display_), nullptr), &std::free)
            ->focus;
    }

    bool nativeEventFilter(const QByteArray &, void *event, qintptr *) override
    {
        const auto &focused = *static_cast<const xcb_focus_in_event_t *>(event);
        if ((focused.response_type & 0x7f) == XCB_FOCUS_IN) told_ = focused.event;
        // False lets the toolkit handle the event as usual; this only listens in on the toolkit's
        // own connection, not on display_.
        return false;
    }

    xcb_connection_t *const display_ = xcb_connect(nullptr, nullptr);
    // Initialised from display_, so it has to stay declared after it.
    const xcb_window_t root_ = xcb_setup_roots_iterator(xcb_get_setup(display_)).data->root;
    xcb_window_t told_ = 0; ///< the toolkit, of the keyboard
};

} // namespace

/// GNOME would move it along with the box. After a click there KDE heeds no wish for the keyboard until the operator has gone on to
/// another program.
TEST(a_box, leaves_the_window_behind_it_in_place_and_keeps_the_keyboard)
{
    if (qgetenv("QT_QPA_PLATFORM") != "xcb") GTEST_SKIP() << "there is no display";
    const session running;
    desktop desktop;
    const QWindow &behind = *rt::open_window("w_behind")->host_widget()->window()->windowHandle();
    desktop.give_keyboard_to(behind);
    expect_box("开具成功！", [&] {
        const QWindow &box = *QGuiApplication::modalWindow();
        EXPECT_TRUE(comes_true([&] { return desktop.is_asked("_NET_ACTIVE_WINDOW", box); }));
        EXPECT_TRUE(desktop.has_given_keyboard_to(box)) << "whatever the desktop does about that wish";
        EXPECT_TRUE(comes_true([&] { return desktop.is_asked("_NET_WM_STATE", box, "_NET_WM_STATE_MODAL"); }));
        // The box has to win the keyboard back by itself: the checks below want the focus on it
        // again but no new activation request.
        desktop.give_keyboard_to(behind);
        EXPECT_TRUE(desktop.has_given_keyboard_to(box)) << "it is to be answered first";
        EXPECT_FALSE(desktop.is_asked("_NET_ACTIVE_WINDOW", box));
        queue("Return");
    });
    rt::message_box("提示信息", "开具成功！");
    // Once the box is gone, the window behind has to keep what it is given.
    desktop.give_keyboard_to(behind);
    EXPECT_TRUE(comes_true([&] { return has_keyboard(behind); }));
}

TEST(a_box, leaves_the_keyboard_to_its_own_menu)
{
    if (qgetenv("QT_QPA_PLATFORM") != "xcb") GTEST_SKIP() << "there is no display";
    const session running;
    desktop desktop;
    expect_box("开具成功！", [&] {
        desktop.give_keyboard_to(*QGuiApplication::modalWindow());
        QMenu menu(QApplication::activeModalWidget());
        menu.addAction("复制");
        menu.popup({});
        // popup() has already created the menu's window, and the box must not take the keyboard
        // back from it as it does from the window behind.
        desktop.give_keyboard_to(*menu.windowHandle());
        EXPECT_TRUE(desktop.has_given_keyboard_to(*menu.windowHandle()));
        // Closed first, so that Return goes to the box and not to the menu.
        menu.close();
        queue("Return");
    });
    rt::message_box("提示信息", "开具成功！");
}
