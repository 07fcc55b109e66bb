#pragma once

#include <QColor>
#include <QString>

#include <functional>

class QKeyEvent;
class QPixmap;

/// What the runtime's own sources share about the toolkit. Nothing above the runtime includes this.
namespace rt {

/// Runs what the toolkit delivers (a click, a key, a timer): the error boundary. An exception abandons it,
/// rolls the open transaction back, fills `rt::error` and raises `systemerror`.
void deliver(const std::function<void()> &f);

/// Runs a call into the toolkit that can cause events, a change of focus for one: what their handlers throw
/// does not cross the toolkit but is thrown again here.
void call_toolkit(const std::function<void()> &f);

QColor to_qcolor(long colour);
int to_key(const QKeyEvent &event);
int to_modifiers(const QKeyEvent &event);

/// Whether the test given to `show_tips_while` holds now. Both stand in control.cpp.
bool tips_wanted();

/// A picture of the runtime's own ("table!"), for `load_picture`; none when the name is not known.
QPixmap stock_picture(const QString &name, int width, int height);

/// A file through `path`, or a stock picture's name ("table!"); sharp at the screen's scale.
QPixmap load_picture(const QString &name, int width, int height);

} // namespace rt
