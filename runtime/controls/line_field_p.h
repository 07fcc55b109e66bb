#pragma once

#include "runtime/controls/field_visit_p.h"
#include "runtime/controls/mask_p.h"

#include <QLineEdit>

#include <optional>

namespace rt {

/// The field of one line that windows and grids enter text with: what a key, a click and a paste do there.
///
/// Who comes to it finds its text marked, so that typing replaces it, and so does his first click; who only comes back from another
/// program, a menu or a list finds all as he left it. In a field with a mask a whole value that is typed in one go counts, wherever
/// the caret stood; one or two digits take the place of those behind the caret where there is no room for them.
class line_field : public QLineEdit
{
public:
    explicit line_field(QWidget *parent = nullptr);

    void set_rules(const entry_rules &rules);
    /// Shows a text whole, even one beyond the limit, for the operator to shorten.
    void hold(const QString &text);
    /// For a press that has opened it: up to the release its text stands as in the closed cell, so that what is seen there is hit.
    void look_closed(const QString &text, const QFont &narrowed);
    /// For a key that went elsewhere and has led nowhere: what is typed next is a value of its own.
    void expect_another();
    QVariant inputMethodQuery(Qt::InputMethodQuery asked) const override;

protected:
    void keyPressEvent(QKeyEvent *event) override;
    void inputMethodEvent(QInputMethodEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;
    void dropEvent(QDropEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;

    const entry_validator &checker() const { return *static_cast<const entry_validator *>(validator()); }
    /// Else it puts the caret down.
    virtual bool first_click_marks() const { return true; }

private:
    bool has_mask() const;
    void take_in(const QString &given);
    void replace_all(const QString &text);
    void press_other_key(QKeyEvent &event);
    void begin_anew();
    void forget_what_is_replaced();
    void mark_unseen();
    void look_open();
    void mark_up_to(const QMouseEvent &hand);
    void mark_for_click();
    void type_into_click();
    void mark_part_at(QPoint point);
    int character_at(QPoint point);
    bool marks_nothing() const;
    bool stands_for_nothing() const;
    void paste_marked_elsewhere();

    field_visit visit_;
    QString typed_;             ///< since the last click or key that moves about
    QString typed_after_look_;  ///< of that, since he came back from elsewhere: perhaps the whole value once more
    QString text_after_typing_; ///< what stood there then; any other text came by code
    bool corrects_ = false;     ///< a character that stood there has been deleted since

    struct look
    {
        QString text;
        QFont font;
    };
    std::optional<look> open_;         ///< while it looks closed
    std::optional<QFont> closed_font_; ///< of the click that has opened it, for the second one of a double click
};

} // namespace rt
