#pragma once

#include "runtime/core/clock.h"
#include "runtime/grid/grid.h"
#include "runtime/windows/control.h"
#include "runtime/windows/dialogs.h"
#include "runtime/windows/window.h"

#include <functional>

/// Drives windows as an operator would, without a display. Used by tests only.
namespace rt::testing {

/// Sets the program up for a test: no display, a clock of its own, an installation directory that is
/// thrown away. One lives for as long as the test's windows do.
class session
{
public:
    session();
    ~session();
    QString folder() const; ///< the installation directory
};

// --- Answers to boxes and windows that will come up, in that order. One that nobody expects fails the test.
/// Texts are whole or a part of what the box says.
void expect_message(const QString &text, const QString &title = {});
void expect_question(const QString &text, answer given); ///< also a dialog, by its title
/// What to do once that box is up, or a file dialog, with keys and clicks that are queued; it must end by closing.
void expect_box(const QString &text, std::function<void()> work);
/// A dialog with fields behind captions ("纸盒："): sets them to these entries or numbers, in that order, and confirms.
/// `messages` tells what it showed at first.
void expect_dialog(const QString &title, const std::vector<std::pair<QString, QString>> &entries);
void expect_file(const QString &chosen);      ///< or folder; "" cancels
void expect_typed_file(const QString &typed); ///< the same, typed key by key and ended with Enter
/// What to do once that response window is open; it must end by closing.
void expect_window(const QString &class_name, std::function<void(window &)> work);
template <class T>
void expect_window(const QString &class_name, std::function<void(T &)> work)
{
    expect_window(class_name, [work = std::move(work)](window &opened) { work(dynamic_cast<T &>(opened)); });
}
/// A run-time error with that text, or a part of it; any other one fails the test.
void expect_error(const QString &text);
/// From now on nothing is unexpected but a run-time error: questions get a yes, file dialogs are cancelled,
/// and response windows this work, which must end by closing.
void accept_anything(std::function<void(window &)> work);
/// Texts of all boxes since the last call; fails the test when an expected one did not come.
QStringList messages();

// --- The operator's hands, through the toolkit's real events
void press(int key, int modifiers = 0); ///< in the window that has the focus
void press(const QString &shortcut);    ///< "Alt+S", "Ctrl+1"
void press_close_key();                 ///< Alt+F4, which the desktop turns into a request to close
void type(const QString &text);         ///< all that is not ASCII through an input method
void paste(const QString &text);        ///< from the clipboard, with Ctrl+V
void look_away();                       ///< at another program's window, and back
/// With an input method, which holds it until the program asks for it, by one of two calls. False where none works.
bool compose(const QString &text, bool gives_on_reset = false);
bool can_be_clicked(const control &what); ///< shown and enabled, with all that it lies in
void click(control &what);
void doubleclick(control &what);
void click(grid &what, long row, const QString &object);
void doubleclick(grid &what, long row, const QString &object);
/// Clicks an entry of the current cell's list, which opens first if need be.
void pick(grid &what, long entry);
/// Clicks an entry of a list, a drop-down list or a tree, or a tab, by its text.
void pick(control &what, const QString &entry, int modifiers = 0);
void click_menu(const QString &item_name);
/// At a point of the screen, whatever stands there: two at once are a double click, three a triple one.
void click(QPoint on_screen, int times = 1, Qt::MouseButton with = Qt::LeftButton);
void drag(QPoint from, QPoint to, int ms = 200, int after_ms = 2000, Qt::MouseButton with = Qt::LeftButton); ///< after the last click
void turn_wheel(const QWidget &over);                                                                        ///< down by a notch

// --- The same while the program is busy: it waits in the toolkit's queue until the next `settle`, or for a box or window
// that comes up before.
/// One key after the other, typed into the window that has the focus now: "a 1 Return Alt+M".
void queue(const QString &keys);
void queue_click(const control &what);
void queue_click(const grid &what, long row, const QString &object);
void queue_click(const QString &button); ///< of the box that is up
/// The key that was pressed last is still held down.
void queue_repeats(const QString &key, int count);
/// Single moves of a key. Some input methods send them on without their time.
void queue_down(const QString &key, bool tells_time = true);
void queue_up(const QString &key, bool tells_time = true);

window &top_window();                   ///< that the operator works in
control &find(const QString &own_name); ///< in the top window
template <class T>
T &find(const QString &own_name)
{
    return dynamic_cast<T &>(find(own_name));
}

void log_out(); ///< of the desktop, up to where the session would end

/// Runs the event loop until nothing is pending.
void settle();
/// Lets time pass, timers included.
void pass(double seconds);
void set_clock(const QDateTime &moment);
/// Saves a picture of the window, for a person to look at.
void save_picture(window &what, const QString &file);

} // namespace rt::testing
