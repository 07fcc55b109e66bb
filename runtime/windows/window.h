#pragma once

#include "runtime/core/nullable.h"
#include "runtime/windows/event.h"
#include "runtime/windows/host.h"
#include "runtime/windows/registry.h"
#include "runtime/windows/units.h"

#include <any>
#include <memory>
#include <vector>

namespace rt {

class menu;
class store;
class toolbar;

/// What an opener hands to a window: nothing, a text, a structure or a reference to a store.
class parameter
{
public:
    parameter() = default;
    parameter(const char *text) : held_(QString::fromUtf8(text)) {}
    parameter(const nullable<QString> &text) : held_(text.value_or({})) {}
    parameter(store &rows) : held_(&rows) {}
    template <class T>
    parameter(T structure) : held_(std::move(structure))
    {
    }

    /// None when nothing, or something else, was given.
    template <class T>
    T *get()
    {
        if constexpr (std::is_same_v<T, store>) {
            store **rows = std::any_cast<store *>(&held_);
            return rows ? *rows : nullptr;
        } else {
            return std::any_cast<T>(&held_);
        }
    }

private:
    std::any held_;
};

enum class window_kind { frame, sheet, response, popup, main };

struct window_look
{
    bool title_bar = true;
    long background = 67108864; ///< the button face
    QString icon {};
    bool status_line = false; ///< of a frame: shows the menu items' microhelp
};

/// The base of all windows. Order of opening: the window and its controls are constructed, each control's
/// `constructor`, then `open`, then it is shown, then what was posted.
class window : public event_source, public host
{
public:
    window(const QString &class_name, const QString &title, extent inside, window_kind kind, const window_look &look = {});
    ~window() override;

    event<> open {this, "open"};
    event<> closequery {this, "closequery"}; ///< 1 keeps the window open, unless a later handler answers 0
    event<> close {this, "close"};
    event<> activate {this, "activate"};
    event<> resize {this, "resize"};
    event<int, int> keydown {this, "keydown"}; ///< key and modifiers, see keys.h; 1: the control does nothing itself
    event<> timer {this, "timer"};

    QString class_name() const override { return own_name(); }
    const window *home() const override { return this; }
    window_kind kind() const;

    bool close_window();                    ///< whether it closed
    bool close_with(const QString &result); ///< the same, with a result for the opener
    template <class T>
    T *parameter()
    {
        return parameter_.template get<T>();
    }

    void show();
    void hide(); ///< during `open`: it never appears
    bool is_visible() const;
    void set_size(extent inside);
    extent size() const;
    void set_place(int x, int y); ///< of a sheet: within the frame's client area
    place where() const;
    /// Where the window may stand: the screen, for a sheet the frame's client area.
    extent room() const;
    QString title() const;
    void set_title(const QString &title);
    void bring_to_front();

    void start_timer(double seconds);
    void stop_timer();

    /// Slides upwards into, and downwards out of, the lower right corner of the screen; returns when done.
    void slide_in(double seconds);
    void slide_out(double seconds);

    control *focused() const;
    void focus_next(); ///< as Tab does, after the running handler has returned
    void focus_previous();

    rt::menu *menu() const;
    void set_menu(const QString &class_name);
    rt::toolbar &toolbar();

    window &host_window() override { return *this; }
    QWidget *host_widget() override;

    struct body;
    body &internals() const { return *body_; } ///< for the runtime itself

private:
    friend struct body;
    rt::parameter parameter_;
    std::unique_ptr<body> body_;
};

/// The program's frame; holds the sheets.
class frame_window : public window
{
public:
    frame_window(const QString &class_name, const QString &title, extent inside, const window_look &look = {});

    /// The user logs out of the desktop, which waits while the frame saves what it has to. If he goes through with it, the
    /// program then ends without another event.
    event<> logout {this, "logout"};

    std::vector<window *> sheets() const; ///< front to back, the background last
    void maximise();
    void minimise();
    /// The client area, without menu, toolbars and status bar.
    extent client_size() const;
};

// --- Opening by class name. One instance a class: an open one comes to the front and nothing runs.
// A name that is not registered opens nothing.
/// As its kind says: a sheet in the frame, if there is one; a response window is waited for, and none is given.
window *open_window(const QString &class_name, parameter with = {});
window *open_sheet(const QString &class_name, parameter with = {});
/// A sheet that fills the frame's client area and stays behind all others.
window *open_background(const QString &class_name);
/// Returns when the window has closed; its result, or none.
nullable<QString> open_response(const QString &class_name, parameter with = {});

frame_window *frame();
window *find_window(const QString &class_name); ///< an open one

std::vector<window *> open_windows();

/// The open window of a class, or none.
template <class T>
T *instance()
{
    for (window *one : open_windows())
        if (T *found = dynamic_cast<T *>(one)) return found;
    return nullptr;
}

/// Shows a window while it lives, completely painted at once; nested ones show one window.
class popup
{
public:
    explicit popup(const QString &class_name, parameter with = {});
    ~popup();
    popup(const popup &) = delete;
    void end();

private:
    QString class_name_;
};

} // namespace rt
