#pragma once

#include <QColor>
#include <QString>

#include <functional>
#include <memory>

class QDialog;
class QKeyEvent;
class QMainWindow;
class QPixmap;
class QRect;
class QScreen;
class QWidget;
class QWindow;

/// What the runtime's own sources share about the toolkit. Nothing above the runtime includes this.
namespace rt {

constexpr double x_pixels_per_unit = 7.0 / 32;
constexpr double y_pixels_per_unit = 1.0 / 4;
constexpr long application_workspace = 268435456; ///< a colour number

class menu;
class toolbar;
class window;
struct place;

/// Makes the toolkit ready, with the look that all programs share; once a process.
void start_toolkit(int &argc, char **argv);
/// From then on all events pass one that holds back what the operator did not mean for where it would go.
void install_gatekeeper();
/// From then on a box leaves the window behind it in its place and keeps the keyboard from it, whatever the desktop does.
void install_mediator();

/// Runs what the toolkit delivers (a click, a key, a timer): the error boundary. An exception abandons it,
/// rolls the open transaction back, fills `rt::error` and raises `systemerror`.
void deliver(const std::function<void()> &f);

/// Runs a call into the toolkit that can cause events, a change of focus for one: what their handlers throw
/// does not cross the toolkit but is thrown again here.
void call_toolkit(const std::function<void()> &f);

/// The monitor that windows open on: the frame's, and the main one until the frame has opened.
QScreen *screen_for_windows();

/// Shows one of the toolkit's dialogs in front of all windows, waits for its end and gives its result.
int run_dialog(QDialog &dialog);

/// Has the program's windows follow the operator, who may have started it again on another workspace of the desktop. A window
/// that is activated there only asks for attention.
void move_to_shown_workspace();
/// Some window managers forget that of a window that has not been on the screen yet.
void ask_to_maximise(const QWindow &shown);

// --- What a window does for its controls. It raises their `constructor` events, and once it has closed none of
// its widgets gets an event any more. Tips: `setToolTip` is enough, they show as plain text while `tips_wanted`.
QRect to_pixels(const place &where);

// --- Menus and toolbars; toolbar.cpp
/// Shows a menu on a frame's bar and gives the toolbar of its items, which stays hidden when no item has a picture.
/// Without a menu: an empty toolbar. Both are undone when the toolbar goes, which is before the menu does.
std::unique_ptr<toolbar> attach_menu(menu *what, QMainWindow &into);

QColor to_qcolor(long colour);
int to_key(const QKeyEvent &event);
int to_modifiers(const QKeyEvent &event);
/// Shift, Control and the like.
bool only_changes_others(const QKeyEvent &key);

// --- Focus and keys of a window's controls; control.cpp. A key pressed in a control reaches the window's
// `keydown` from there; the window raises it itself only when no control has the focus.
/// To the next or previous tab stop, as Tab does; false when there is no other.
bool move_focus(window &where, bool forward);
/// To the lowest tab stop that can take it.
void focus_first(window &where);

/// Whether the focus has gone from there to another window, a box or another program, or to nowhere, as while a sheet gives way.
bool looks_at_another_window(const QWidget &from);

/// While one lives, focus that moves raises no event.
class quiet_focus
{
public:
    quiet_focus() { ++depth_; }
    ~quiet_focus() { --depth_; }
    quiet_focus(const quiet_focus &) = delete;
    static bool holds() { return depth_ > 0; }

private:
    static inline int depth_ = 0;
};

/// Focuses or presses the control of the window whose caption has that accelerator; false when none has it.
bool press_accelerator(window &where, QChar letter);

/// Whether that widget's tip may show now: by the toolbars' setting, else by the test given to `show_tips_while`.
bool tips_wanted(const QWidget &of);
/// What the toolkit shows as that very text, whatever markup it looks like.
QString plain_tip(const QString &text);

/// To be painted on; sharp at the screen's scale.
QPixmap clear_picture(int width, int height);

/// A picture of the runtime's own ("table!"), for `load_picture`; none when the name is not known.
QPixmap stock_picture(const QString &name, int width, int height);

/// A file through `path`, or a stock picture's name ("table!"); sharp at the screen's scale.
QPixmap load_picture(const QString &name, int width, int height);

} // namespace rt
