#include "runtime/windows/toolkit_p.h"

#include <QAbstractNativeEventFilter>
#include <QGuiApplication>
#include <QWindow>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <optional>
#include <xcb/xcb.h>

namespace rt {

namespace {

/// What a server's answer is held in.
template <class Reply>
using answer = std::unique_ptr<Reply, decltype(&std::free)>;

struct x_server
{
    xcb_atom_t atom(const QByteArray &name) const
    {
        const auto asked = xcb_intern_atom(connection, false, std::uint16_t(name.size()), name.constData());
        const answer<xcb_intern_atom_reply_t> found(xcb_intern_atom_reply(connection, asked, nullptr), &std::free);
        return found ? found->atom : xcb_atom_t(XCB_ATOM_NONE);
    }

    std::optional<std::uint32_t> number(xcb_window_t of, const QByteArray &property) const
    {
        const auto asked = xcb_get_property(connection, false, of, atom(property), XCB_ATOM_CARDINAL, 0, 1);
        const answer<xcb_get_property_reply_t> found(xcb_get_property_reply(connection, asked, nullptr), &std::free);
        if (!found || xcb_get_property_value_length(found.get()) != sizeof(std::uint32_t)) return {};
        return *static_cast<const std::uint32_t *>(xcb_get_property_value(found.get()));
    }

    xcb_window_t focus() const
    {
        const answer<xcb_get_input_focus_reply_t> found(xcb_get_input_focus_reply(connection, xcb_get_input_focus(connection), nullptr),
                                                        &std::free);
        return found ? found->focus : xcb_window_t(XCB_NONE);
    }

    /// False when that window is not on the screen.
    bool give_keyboard_to(xcb_window_t window) const
    {
        const auto asked = xcb_set_input_focus_checked(connection, XCB_INPUT_FOCUS_PARENT, window, XCB_CURRENT_TIME);
        return !answer<xcb_generic_error_t>(xcb_request_check(connection, asked), &std::free);
    }

    /// Asks the window manager, which hears what is sent to the root.
    void ask(const char *what, xcb_window_t about, const std::array<std::uint32_t, 5> &details) const
    {
        xcb_client_message_event_t request {};
        request.response_type = XCB_CLIENT_MESSAGE;
        request.format = 32;
        request.window = about;
        request.type = atom(what);
        std::ranges::copy(details, request.data.data32);
        xcb_send_event(connection, false, root, XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY | XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT,
                       reinterpret_cast<const char *>(&request));
        xcb_flush(connection);
    }

    xcb_connection_t *const connection;
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root;
};

constexpr std::uint32_t from_application = 1, take_off = 0, put_on = 1;
constexpr int from_another_client = 0x80; ///< in an event's type

/// None on a display of another kind.
std::optional<x_server> server()
{
    if (QGuiApplication::platformName() != "xcb") return {};
    return x_server {qApp->nativeInterface<QNativeInterface::QX11Application>()->connection()};
}

/// Makes up for what window managers do about modal windows.
class mediator : public QObject, public QAbstractNativeEventFilter
{
public:
    using QObject::QObject;

private:
    bool eventFilter(QObject *to, QEvent *what) override
    {
        if (!to->isWindowType() || what->type() != QEvent::Expose) return false;
        const auto &window = static_cast<const QWindow &>(*to);
        if (!window.isExposed() || !window.isModal()) return false;
        if (is_gnome_) untie(window);
        if (&window == QGuiApplication::modalWindow()) fetch_keyboard(window);
        return false;
    }

    /// GNOME leaves it with the window behind when the operator has typed since he asked for the box.
    void fetch_keyboard(const QWindow &box) const
    {
        if (is_behind(box, display_.focus())) display_.give_keyboard_to(xcb_window_t(box.winId()));
    }

    /// GNOME centres a modal window and then ties it to the one behind: who drags the box aside takes both along.
    void untie(const QWindow &modal) const
    {
        display_.ask("_NET_WM_STATE", xcb_window_t(modal.winId()), {take_off, display_.atom("_NET_WM_STATE_MODAL"), 0, from_application});
    }

    /// A click beside a box can give the keyboard to the window behind, and the box gets it back at once. The toolkit would only ask the
    /// desktop for that, and once more when the operator has gone on to another program: what he types there would answer the box.
    bool nativeEventFilter(const QByteArray &, void *event, qintptr *) override
    {
        const auto &news = *static_cast<const xcb_focus_in_event_t *>(event);
        const int kind = news.response_type & ~from_another_client;
        const bool is_about_keyboard = (kind == XCB_FOCUS_IN || kind == XCB_FOCUS_OUT) && news.detail != XCB_NOTIFY_DETAIL_POINTER;
        const QWindow *box = is_about_keyboard ? QGuiApplication::modalWindow() : nullptr;
        if (!box || !is_behind(*box, news.event)) return false;
        const bool has_keyboard = kind == XCB_FOCUS_IN && display_.focus() == news.event;
        return !has_keyboard || display_.give_keyboard_to(xcb_window_t(box->winId()));
    }

    /// A box's own menus and lists are windows, too.
    static bool is_behind(const QWindow &box, xcb_window_t window)
    {
        return std::ranges::any_of(QGuiApplication::topLevelWindows(), [&](const QWindow *one) {
            const bool belongs_to_box = one == &box || one->type() == Qt::Popup || box.isAncestorOf(one, QWindow::IncludeTransients);
            return one->handle() && one->winId() == window && !belongs_to_box;
        });
    }

    const x_server display_ = *server();
    const bool is_gnome_ = qEnvironmentVariable("XDG_CURRENT_DESKTOP").split(':').contains("GNOME");
};

} // namespace

void install_mediator()
{
    if (!server()) return;
    auto *const made = new mediator(qApp);
    qApp->installEventFilter(made);
    qApp->installNativeEventFilter(made);
}

void move_to_shown_workspace()
{
    const auto display = server();
    const auto shown = display ? display->number(display->root, "_NET_CURRENT_DESKTOP") : std::nullopt;
    if (!shown) return;

    constexpr std::uint32_t on_all = 0xFFFFFFFF;
    for (const QWindow *one : QGuiApplication::topLevelWindows()) {
        if (!one->isVisible()) continue;
        const auto window = xcb_window_t(one->winId());
        if (display->number(window, "_NET_WM_DESKTOP") != on_all) display->ask("_NET_WM_DESKTOP", window, {*shown, from_application});
    }
}

void ask_to_maximise(const QWindow &shown)
{
    const auto display = server();
    if (!display) return;
    const std::uint32_t wide = display->atom("_NET_WM_STATE_MAXIMIZED_HORZ"), high = display->atom("_NET_WM_STATE_MAXIMIZED_VERT");
    display->ask("_NET_WM_STATE", xcb_window_t(shown.winId()), {put_on, wide, high, from_application});
}

} // namespace rt
