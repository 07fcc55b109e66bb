#pragma once

#include "runtime/windows/window.h"

/// The base of all windows but the frame: it places itself when it opens, and arrows, page keys and Enter
/// move the focus.
class w_ancestor : public rt::window
{
public:
    w_ancestor(const QString &class_name, const QString &title, rt::extent inside = {1202, 800},
               rt::window_kind kind = rt::window_kind::sheet, const rt::window_look &look = {});
};

/// The same for a program's frame.
class w_ancestor_frame : public rt::frame_window
{
public:
    w_ancestor_frame(const QString &class_name, const QString &title, rt::extent inside, const rt::window_look &look = {});
};
