#include "runtime/grid/multi_line_field_p.h"

#include "runtime/controls/widgets_p.h"
#include "runtime/windows/drawing_p.h"
#include "runtime/windows/toolkit_p.h"

#include <QAbstractTextDocumentLayout>
#include <QApplication>
#include <QClipboard>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QMimeData>
#include <QPainter>
#include <QProxyStyle>
#include <QScrollBar>
#include <QTextBlock>

namespace rt {

namespace {

const QColor marked("#b9d5f5");

/// The handle is short enough to be dragged where there are few lines.
class bar_style : public QProxyStyle
{
public:
    explicit bar_style(QObject *parent) : QProxyStyle(QApplication::style()->name()) { setParent(parent); }

    int pixelMetric(PixelMetric metric, const QStyleOption *option, const QWidget *widget) const override
    {
        return metric == PM_ScrollBarSliderMin ? 10 : QProxyStyle::pixelMetric(metric, option, widget);
    }
};

} // namespace

multi_line_field::multi_line_field(QWidget *parent) : QTextEdit(parent)
{
    setFrameShape(QFrame::NoFrame);
    setAcceptRichText(false);
    setWordWrapMode(QTextOption::WrapAnywhere);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    document()->setDocumentMargin(0);
    verticalScrollBar()->setStyle(new bar_style(this));
    connect(this, &QTextEdit::textChanged, this, [this] { visit_.note_edit(); });
    connect(verticalScrollBar(), &QScrollBar::actionTriggered, this, [this] {
        const QScrollBar *bar = verticalScrollBar();
        if (bar->sliderPosition() != bar->value()) visit_.note_edit(); // who has scrolled means the line that he clicks
    });
}

QString multi_line_field::text() const { return toPlainText().replace('\n', "\r\n"); }

void multi_line_field::set_text(const QString &text)
{
    setPlainText(text);
    space_lines();
    visit_.begin_anew();
}

void multi_line_field::space_lines()
{
    const QSignalBlocker unchanged(this); // the text is
    verticalScrollBar()->setSingleStep(int(line_height(font())));
    QTextBlockFormat lines;
    lines.setLineHeight(line_height(font()), QTextBlockFormat::FixedHeight);
    QTextCursor all(document());
    all.select(QTextCursor::Document);
    all.mergeBlockFormat(lines);
}

/// The toolkit marks lines as high as the face wants them, and would cut their neighbours.
void multi_line_field::paintEvent(QPaintEvent *)
{
    const double height = line_height(font());
    const QTextCursor cursor = textCursor();
    QPainter painter(viewport());
    painter.translate(0, -verticalScrollBar()->value());

    double top = 0;
    for (QTextBlock block = document()->begin(); block.isValid(); block = block.next()) {
        const QTextLayout &layout = *block.layout();
        for (int number = 0; number < layout.lineCount(); ++number, top += height) {
            const QTextLine line = layout.lineAt(number);
            const int first = block.position() + line.textStart(), last = first + line.textLength();
            const int from = std::max(first, cursor.selectionStart()), to = std::min(last, cursor.selectionEnd());
            if (from < to) {
                const double left = line.cursorToX(from - block.position()), right = line.cursorToX(to - block.position());
                painter.fillRect(QRectF(left, top, right - left, height), marked);
            }
            const bool ends_here = cursor.position() < last || number + 1 == layout.lineCount();
            if (hasFocus() && !isReadOnly() && cursor.position() >= first && cursor.position() <= last && ends_here)
                painter.fillRect(QRectF(line.cursorToX(cursor.position() - block.position()), top, 1, height), palette().text());
        }
    }
    QAbstractTextDocumentLayout::PaintContext text;
    text.palette = palette();
    document()->documentLayout()->draw(&painter, text);
}

bool multi_line_field::scroll(int key)
{
    // clang-format off
    static const QHash<int, QScrollBar::SliderAction> actions {
        {Qt::Key_Up, QScrollBar::SliderSingleStepSub},     {Qt::Key_Down, QScrollBar::SliderSingleStepAdd},
        {Qt::Key_PageUp, QScrollBar::SliderPageStepSub},   {Qt::Key_PageDown, QScrollBar::SliderPageStepAdd},
        {Qt::Key_Home, QScrollBar::SliderToMinimum},       {Qt::Key_End, QScrollBar::SliderToMaximum},
    };
    // clang-format on
    const auto action = actions.constFind(key);
    if (action == actions.constEnd()) return false;
    verticalScrollBar()->triggerAction(*action);
    return true;
}

void multi_line_field::keyPressEvent(QKeyEvent *event)
{
    if (isReadOnly() && scroll(event->key())) return;
    if (!only_changes_others(*event)) type_into_click();
    if (types_text(*event) && room_for_text(textCursor(), limit) <= 0) return;
    if ((event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) && event->modifiers() & Qt::ControlModifier)
        insert_what_fits("\n"); // for grids in which Enter alone does something else
    else
        QTextEdit::keyPressEvent(event);
}

void multi_line_field::inputMethodEvent(QInputMethodEvent *event)
{
    if (!event->preeditString().isEmpty() || !event->commitString().isEmpty()) type_into_click();
    cut_composed_text(*event, room_for_text(textCursor(), limit));
    QTextEdit::inputMethodEvent(event);
    viewport()->update(); // the toolkit's own marks of what is composed are not where the lines are painted
}

// --- The mouse

/// The press that opens the cell comes to the text wherever it was made: also on what is the scroll bar now, and on a border, where
/// the hand means the line next to it.
bool multi_line_field::viewportEvent(QEvent *event)
{
    const auto *mouse = dynamic_cast<QMouseEvent *>(event);
    if (!mouse) return QTextEdit::viewportEvent(event);
    QScrollBar *bar = verticalScrollBar();
    QPointF at = mouse->position();
    const double to_line = std::clamp(at.y(), 0.0, viewport()->height() - 1.0) - at.y();
    if (event->type() == QEvent::MouseButtonPress) {
        beside_ = std::abs(to_line);
        scrolls_ = bar->isVisible() && at.x() >= viewport()->width();
        if (scrolls_ && !visit_.has_edited()) begin_at_end();
    }
    at.ry() += std::clamp(to_line, -beside_, beside_);
    if (scrolls_) at.setX(bar->width() / 2);
    if (at == mouse->position()) return QTextEdit::viewportEvent(event);

    QMouseEvent again(event->type(), at, mouse->globalPosition(), mouse->button(), mouse->buttons(), mouse->modifiers());
    again.setTimestamp(mouse->timestamp());
    return scrolls_ ? QCoreApplication::sendEvent(bar, &again) : QTextEdit::viewportEvent(&again);
}

/// For who scrolls before he types.
void multi_line_field::begin_at_end()
{
    const int seen = verticalScrollBar()->value();
    moveCursor(QTextCursor::End);
    verticalScrollBar()->setValue(seen);
    visit_.note_edit();
}

/// What was marked would be carried away by a hand that is about to mark a part of it. And the toolkit would scroll a little to show
/// more of the line, which then isn't under the pointer any more.
void multi_line_field::mousePressEvent(QMouseEvent *event)
{
    const int seen = verticalScrollBar()->value();
    if (event->button() != Qt::RightButton) visit_.press(*event);
    if (event->button() == Qt::LeftButton && !(event->modifiers() & Qt::ShiftModifier)) setTextCursor(cursorForPosition(event->pos()));
    verticalScrollBar()->setValue(seen);
    QTextEdit::mousePressEvent(event);
    verticalScrollBar()->setValue(seen);
}

void multi_line_field::mouseDoubleClickEvent(QMouseEvent *event)
{
    visit_.press(*event);
    QTextEdit::mouseDoubleClickEvent(event);
}

void multi_line_field::mouseMoveEvent(QMouseEvent *event)
{
    event->buttons() & Qt::LeftButton ? mark_up_to(*event) : QTextEdit::mouseMoveEvent(event);
}

void multi_line_field::mark_up_to(const QMouseEvent &hand)
{
    visit_.follow_hand(hand, int(line_height(font())));
    if (!visit_.drags()) return;
    QMouseEvent along(QEvent::MouseMove, hand.position(), hand.globalPosition(), Qt::NoButton, Qt::LeftButton, hand.modifiers());
    QTextEdit::mouseMoveEvent(&along);
}

/// Who is quick types before he lets the button go.
void multi_line_field::type_into_click()
{
    if (!visit_.is_held()) return;
    if (visit_.enters() && !isReadOnly()) selectAll();
    visit_.end_click();
}

void multi_line_field::mouseReleaseEvent(QMouseEvent *event)
{
    if (event->button() == Qt::LeftButton) mark_up_to(*event);
    const bool enters = visit_.enters() && !isReadOnly();
    if (enters && event->button() == Qt::MiddleButton) {
        selectAll();
        return insert_what_fits(QApplication::clipboard()->text(QClipboard::Selection));
    }
    QTextEdit::mouseReleaseEvent(event);
    if (enters && event->button() == Qt::LeftButton) selectAll();
}

void multi_line_field::focusInEvent(QFocusEvent *event)
{
    QTextEdit::focusInEvent(event);
    visit_.follow_focus(*event, *this);
}

void multi_line_field::focusOutEvent(QFocusEvent *event)
{
    QTextEdit::focusOutEvent(event);
    visit_.follow_focus(*event, *this);
}

void multi_line_field::insertFromMimeData(const QMimeData *source) { insert_what_fits(source->text()); }

void multi_line_field::insert_what_fits(const QString &text)
{
    if (isReadOnly() || text.isEmpty()) return; // or what is marked would go
    const qsizetype room = room_for_text(textCursor(), limit);
    if (room > 0) insertPlainText(as_much_as_fits(text, room));
}

} // namespace rt
