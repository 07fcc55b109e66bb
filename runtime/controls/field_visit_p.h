#pragma once

#include <QPoint>

class QFocusEvent;
class QMouseEvent;
class QWidget;

namespace rt {

/// What an operator has done in a field since he came to it, which decides what his next click means. A look at a menu, a list
/// or another window doesn't end his visit.
class field_visit
{
public:
    /// With each focus event of the field; false where a visit ends or another one begins.
    bool follow_focus(const QFocusEvent &event, const QWidget &field);
    void begin_anew() { *this = {}; } ///< where code puts another text there
    void note_edit() { has_edited_ = true; }
    bool has_edited() const { return has_edited_; }

    void press(const QMouseEvent &event);
    /// A hand that slips drags nothing.
    bool drags(const QMouseEvent &event);
    /// With the click that is held down: the first one, before anything was typed.
    bool enters() const { return enters_ && !drags_; }
    QPoint pressed_at() const { return pressed_at_; }

private:
    bool has_edited_ = false;
    bool has_clicked_ = false;
    bool looks_elsewhere_ = false;
    bool enters_ = false;
    bool drags_ = false;
    QPoint pressed_at_;
};

} // namespace rt
