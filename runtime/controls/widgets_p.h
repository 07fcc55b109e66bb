#pragma once

#include "runtime/windows/control.h"

#include <QFont>
#include <QMargins>
#include <QPainter>
#include <QWidget>

#include <functional>

class QInputMethodEvent;
class QKeyEvent;
class QTextCursor;

/// What the sources of the controls share.
namespace rt {

/// A widget without behaviour of its own: its control paints it and hears of clicks.
class plain_widget : public QWidget
{
public:
    using QWidget::QWidget;

    std::function<void(QPainter &)> paint;
    std::function<void()> click;
    std::function<void()> doubleclick;

protected:
    void paintEvent(QPaintEvent *) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;

private:
    bool pressed_ = false;
};

/// A caption on one line, centred by height; "&" underlines the character behind it.
void draw_caption(QPainter &painter, const QRectF &box, const QString &text, const QFont &font, alignment align);
/// The caption as it is read: without accelerator marks.
QString plain_caption(const QString &text);

/// Of a field's line: the toolkit makes room for taller faces than ours, sets the text low and cuts its tails.
constexpr QMargins line_margins {0, -3, 0, -1};
Qt::Alignment to_qt(alignment align);
bool types_text(const QKeyEvent &key);

// --- For fields of several lines, whose classes know no limit
/// How many characters can still be put in place of what is marked.
qsizetype room_for_text(const QTextCursor &marked, int limit);
QString as_much_as_fits(const QString &text, qsizetype room); ///< in whole characters
void cut_composed_text(QInputMethodEvent &event, qsizetype room);

} // namespace rt
