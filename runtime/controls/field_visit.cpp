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
    const bool is_first = !std::exchange(has_clicked_, true);
    enters_ = is_first && !has_edited_ && event.type() == QEvent::MouseButtonPress;
    drags_ = false;
    pressed_at_ = event.pos();
}

bool field_visit::drags(const QMouseEvent &event)
{
    drags_ = drags_ || (event.pos() - pressed_at_).manhattanLength() >= QApplication::startDragDistance();
    return drags_;
}

} // namespace rt
