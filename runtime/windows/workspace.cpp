/*
 * Takes the program's visible top-level windows to the desktop now shown on an X11 display. That
 * desktop's number is read from the root window and sent back in one client message per window,
 * which leaves the move itself to the window manager. On another platform, or when the root window
 * yields no such number, nothing is sent.
 */
#include "runtime/windows/toolkit_p.h"

#include <QGuiApplication>
#include <QWindow>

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
        // A missing property comes back with length 0, so only a value of exactly 4 bytes is read.
        if (!found || xcb_get_property_value_length(found.get()) != sizeof(std::uint32_t)) return {};
        return *static_cast<const std::uint32_t *>(xcb_get_property_value(found.get()));
    }

    xcb_connection_t *const connection;
    // Initialised from connection, which must therefore stay declared before it.
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root;
};

} // namespace

void move_to_shown_workspace()
{
    if (QGuiApplication::platformName() != "xcb") return;
    const x_server server {qApp->nativeInterface<QNativeInterface::QX11Application>()->connection()};
    const auto shown = server.number(server.root, "_NET_CURRENT_DESKTOP");
    if (!shown) return;

    constexpr std::uint32_t from_application = 1, on_all = 0xFFFFFFFF;
    xcb_client_message_event_t request {};
    request.response_type = XCB_CLIENT_MESSAGE;
    request.format = 32;
    request.type = server.atom("_NET_WM_DESKTOP");
    request.data.data32[0] = *shown;
    request.data.data32[1] = from_application;
    for (const QWindow *one : QGuiApplication::topLevelWindows()) {
        if (!one->isVisible()) continue;
        request.window = xcb_window_t(one->winId());
        // A window without this property yields no number, which differs from on_all, so it is
        // asked to move as well.
        if (server.number(request.window, "_NET_WM_DESKTOP") == on_all) continue;
        xcb_send_event(server.connection, false, server.root, XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY | XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT,
                       reinterpret_cast<const char *>(&request));
    }
    // xcb queues the events; without a flush they could stay in its buffer.
    xcb_flush(server.connection);
}

} // namespace rt
