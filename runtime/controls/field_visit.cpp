#include "runtime/controls/field_visit_p.h"

#include "runtime/windows/toolkit_p.h"

#include <QApplication>
#include <QFocusEvent>
#include <QMouseEvent>

#include <utility>

namespace rt {

bool field_visit::follow_focus(const QFocusEvent &event, const QWidget &field)
{
    if (event.lostFocus()) looks_elsewhere_ = looks_at_another_window(field);
    const Qt::FocusReason reason = event.reason();
    const bool is_short = reason == Qt::ActiveWindowFocusReason || reason == Qt::PopupFocusReason || reason == Qt::MenuBarFocusReason;
    const bool goes_on = is_short || looks_elsewhere_;
    if (!event.gotFocus()) return goes_on;
    looks_elsewhere_ = false;
    if (!goes_on) begin_anew();
    return goes_on;
}

void field_visit::press(const QMouseEvent &event)
{
    const bool has_clicked = std::exchange(has_clicked_, true), is_second = event.type() == QEvent::MouseButtonDblClick;
    const bool follows = event.timestamp() - pressed_ms_ < quint64(QApplication::doubleClickInterval())
                      && (event.pos() - pressed_at_).manhattanLength() < QApplication::startDragDistance();
    is_first_ = !has_clicked && !has_edited_ && !is_second;
    is_pressed_ = event.button() == Qt::LeftButton;
    drags_ = aims_ = false;
    count_ = is_second ? 2 : count_ == 2 && follows ? 3 : 1;
    pressed_at_ = event.pos();
    pressed_ms_ = event.timestamp();
}

void field_visit::end_click()
{
    is_pressed_ = is_first_ = drags_ = aims_ = false;
    count_ = 0;
}

/// In fixed pixels, since a digit is 6 wide. A click that marks by itself, a whole text or a word, may slip further. But who takes his
/// time with the first one and stays on its line aims at a single digit; where the hand is now tells that better than all of its way.
/// In several lines it may drift, since who aimed there would lose them all.
void field_visit::follow_hand(const QMouseEvent &event, int line_height)
{
    if (!is_pressed_) return; // a key, a paste or another text has ended the click
    is_pressed_ = event.type() != QEvent::MouseButtonRelease;
    constexpr int slip = 5, marking_slip = 10;
    constexpr quint64 aiming_ms = 400;
    const QPoint way = event.pos() - pressed_at_;
    const int across = std::abs(way.x()), down = std::abs(way.y());
    if (across >= (is_first_ || count_ > 1 ? marking_slip : slip) || (line_height && down >= line_height)) drags_ = true;
    const bool is_on_line = line_height || down <= 1;
    aims_ = is_first_ && across >= slip && is_on_line && event.timestamp() - pressed_ms_ >= aiming_ms;
}

} // namespace rt
