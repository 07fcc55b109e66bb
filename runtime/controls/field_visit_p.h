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
    /// With each move of the hand while the button is down, and with its release. `line_height`: where there are several lines.
    void follow_hand(const QMouseEvent &event, int line_height = 0);
    bool is_held() const { return is_pressed_; }
    void end_click(); ///< for a key or a paste that comes before the release, which then means nothing more
    /// What follows holds for the click that is held down, or was the last one.
    bool drags() const { return drags_ || aims_; }        ///< a hand that slips does not
    bool is_first() const { return is_first_; }           ///< before anything was typed
    bool enters() const { return is_first_ && !drags(); } ///< which marks all
    int count() const { return count_; }                  ///< of clicks in one place, one right after the other
    QPoint pressed_at() const { return pressed_at_; }

private:
    bool has_edited_ = false;
    bool has_clicked_ = false;
    bool looks_elsewhere_ = false;
    bool is_first_ = false;
    bool is_pressed_ = false;
    bool drags_ = false;
    bool aims_ = false; ///< at a single character, as far as the hand has gone
    int count_ = 0;
    QPoint pressed_at_;
    quint64 pressed_ms_ = 0;
};

} // namespace rt
