#pragma once

#include "runtime/controls/field_visit_p.h"

#include <QTextEdit>

namespace rt {

/// A field of several lines, set as cells are painted: lines as far apart as the font is high.
class multi_line_field : public QTextEdit
{
public:
    explicit multi_line_field(QWidget *parent);

    QString text() const; ///< lines end with CR LF
    void set_text(const QString &text);
    void space_lines(); ///< after each change of the font
    int limit = 0;      ///< in characters; 0: none

protected:
    bool viewportEvent(QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void inputMethodEvent(QInputMethodEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;
    void insertFromMimeData(const QMimeData *source) override;

private:
    bool scroll(int key);
    void begin_at_end();
    void mark_up_to(const QMouseEvent &hand);
    void type_into_click();
    void insert_what_fits(const QString &text);

    field_visit visit_;
    bool scrolls_ = false; ///< the press that was made last, on the bar of the closed cell
    double beside_ = 0;    ///< how far above or below the text it was
};

} // namespace rt
