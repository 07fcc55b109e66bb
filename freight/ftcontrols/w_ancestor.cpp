#include "ftcontrols/w_ancestor.h"

#include "runtime/controls/controls.h"
#include "runtime/windows/dialogs.h"
#include "runtime/windows/keys.h"

namespace {

/// A little left of the middle, in the upper part of the room.
void place(rt::window &opening)
{
    const rt::extent room = opening.room(), size = opening.size();
    if (room.width == 0 || room.height == 0) return rt::message_box("出错信息", "不能得到环境参数！");
    opening.set_place((room.width - 20 - size.width) / 2, (room.height - 300 - size.height) / 10);
}

/// Enter goes on from a field and presses a button.
int enter(rt::window &where)
{
    rt::control *focused = where.focused();
    if (dynamic_cast<rt::single_line_edit *>(focused) || dynamic_cast<rt::edit_mask *>(focused)
        || dynamic_cast<rt::drop_down_list *>(focused)) {
        where.focus_next();
        return 0;
    }
    auto *button = dynamic_cast<rt::command_button *>(focused);
    if (!button) return 0;
    button->clicked.raise();
    return 1;
}

int navigate(rt::window &where, int key)
{
    switch (key) {
    case rt::key_down:
    case rt::key_page_down: where.focus_next(); return 1;
    case rt::key_up:
    case rt::key_page_up: where.focus_previous(); return 1;
    case rt::key_enter: return enter(where);
    default: return 0;
    }
}

rt::window_look with_icon(rt::window_look look)
{
    if (look.icon.isEmpty()) look.icon = "AppIcon!";
    return look;
}

void behave(rt::window &window)
{
    // clang-format off
    window.open    += [&window] { place(window); };
    window.keydown += [&window](int key, int) { return navigate(window, key); };
    // clang-format on
}

} // namespace

w_ancestor::w_ancestor(const QString &class_name, const QString &title, rt::extent inside, rt::window_kind kind,
                       const rt::window_look &look)
    : rt::window(class_name, title, inside, kind, with_icon(look))
{
    behave(*this);
}

w_ancestor_frame::w_ancestor_frame(const QString &class_name, const QString &title, rt::extent inside, const rt::window_look &look)
    : rt::frame_window(class_name, title, inside, with_icon(look))
{
    behave(*this);
}
