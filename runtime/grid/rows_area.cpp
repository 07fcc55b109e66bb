/*
 * Draws a store's rows in a scrolling viewport, between a header and a footer band that are child
 * widgets lying in the viewport's margins. Changes to layout or rows drop the cached row tops and
 * set the scroll ranges again; while the area is hidden they are only noted, and showEvent catches
 * up. Painting and hit tests share row_top and row_at, which turn rows into heights and back.
 * Mouse events of the viewport and both bands meet in handle_mouse, which turns points into spots
 * and calls the callbacks that the owner has set.
 */
#include "runtime/grid/rows_area_p.h"

#include "runtime/core/text.h"
#include "runtime/windows/toolkit_p.h"

#include <QHelpEvent>
#include <QMouseEvent>
#include <QPainter>
#include <QScrollBar>
#include <QTimer>
#include <QToolTip>

#include <algorithm>

namespace rt {

namespace {

const QColor focus_border("#2f6fbf");
// A tag of three Chinese characters, 6 bytes, gives no tip; one of four, 8 bytes, does.
constexpr int shortest_column_tip = 7; // in GBK bytes

} // namespace

// The store is kept by reference and must outlive the area. The bands are children, so Qt deletes
// them.
rows_area::rows_area(const store &rows) : rows_(rows), painter_(rows), header_(new QWidget(this)), footer_(new QWidget(this))
{
    painter_.on_failure = [this, told = false](const std::exception_ptr &error) mutable {
        if (std::exchange(told, true)) return; // every painting meets it again
        // The timer lets the painting end before the error is thrown again, and with `this` as its
        // context it never fires once the area is gone.
        QTimer::singleShot(0, this, [error] { deliver([&] { std::rethrow_exception(error); }); });
    };
    for (QWidget *band : {header_, footer_}) {
        // Without tracking, moves would arrive only while a button is held, and `moved` would miss
        // the rest.
        band->setMouseTracking(true);
        // The bands are plain widgets; their painting and mouse handling happen in eventFilter.
        band->installEventFilter(this);
    }
    setFocusPolicy(Qt::TabFocus); // a press gives the focus by itself
    viewport()->setMouseTracking(true);
    horizontalScrollBar()->setSingleStep(20);
}

void rows_area::layout_changed()
{
    // The painter comes first, because place_bands and set_ranges read their heights from it.
    painter_.layout_changed();
    if (isVisible()) place_bands();
    rows_changed();
}

void rows_area::rows_changed()
{
    // Cleared before the return for hidden areas too, since row_top may be asked while nothing is
    // shown.
    tops_.clear();
    changed_unseen_ = !isVisible();
    if (changed_unseen_) return;
    set_ranges();
    header_->update();
    footer_->update();
    viewport()->update();
}

void rows_area::cells_changed(long)
{
    // Where all rows are equally high, a new value moves nothing, so tops and ranges stay valid
    // and repainting is enough.
    if (painter_.rows_differ_in_height()) return rows_changed();
    header_->update();
    footer_->update();
    viewport()->update();
}

void rows_area::place_bands()
{
    const int above = int(painter_.height(section::header)), below = int(painter_.height(section::footer));
    // The margins must be set before the geometry is read, as they shrink the viewport that the
    // bands are laid against.
    setViewportMargins(0, above, 0, below);
    const QRect inside = viewport()->geometry();
    header_->setGeometry(inside.left(), inside.top() - above, inside.width(), above);
    footer_->setGeometry(inside.left(), inside.bottom() + 1, inside.width(), below);
}

void rows_area::set_ranges()
{
    const QSize seen = viewport()->size();
    const int row = std::max(1, int(painter_.height(section::detail)));
    // Content 1000.2 high in a viewport of 300 gives a range of 0 to 701; rounding up keeps the
    // last fraction of a pixel reachable.
    verticalScrollBar()->setRange(0, std::max(0, int(std::ceil(content_height())) - seen.height()));
    verticalScrollBar()->setPageStep(seen.height());
    // The cap lets rows higher than 40 pixels scroll in smaller steps than a whole row.
    verticalScrollBar()->setSingleStep(std::min(row, 40));
    horizontalScrollBar()->setRange(0, std::max(0, int(std::ceil(content_width())) - seen.width()));
    horizontalScrollBar()->setPageStep(seen.width());
}

double rows_area::content_width() const { return painter_.width(); }

double rows_area::content_height() const { return row_top(rows_.row_count() + 1) + painter_.height(section::summary); }

// Rows count from 1, and the row after the last gives the bottom of them all. For differing
// heights the sums are built on first use: rows of 20 and 35 give tops 0, 20 and 55.
double rows_area::row_top(long row) const
{
    if (!painter_.rows_differ_in_height()) return (row - 1) * painter_.height(section::detail);
    if (tops_.empty()) {
        tops_.push_back(0);
        for (long one = 1; one <= rows_.row_count(); ++one) tops_.push_back(tops_.back() + painter_.row_height(one));
    }
    return tops_[std::clamp<std::size_t>(row - 1, 0, tops_.size() - 1)];
}

/// One more than there are rows when it lies below them.
long rows_area::row_at(double height) const
{
    if (height < 0) return 0;
    const long count = rows_.row_count();
    if (painter_.rows_differ_in_height()) {
        // Called only to fill tops_, which the search below needs.
        row_top(1);
        // Counts the tops at or above the height: with 0, 20 and 55, a height of 20 is in row 2,
        // and 60 gives 3, one more than the two rows.
        return std::upper_bound(tops_.begin(), tops_.end(), height) - tops_.begin();
    }
    const double row = painter_.height(section::detail);
    // At 45 with rows of 20 this is 2 + 1 = row 3. A detail section without height counts as being
    // below all rows, which also avoids dividing by zero.
    return row > 0 ? std::min(count, long(height / row)) + 1 : count + 1;
}

long rows_area::rows_in_view() const { return std::max(1L, long(viewport()->height() / std::max(1.0, painter_.height(section::detail)))); }

QRect rows_area::cell_box(long row, const object &of) const
{
    QRectF box = painter_.box(of.at);
    // Such a cell takes all that its row has grown: 16 high in a section of 20, it becomes 46 when
    // the row is 50.
    if (of.look.auto_height) box.setHeight(box.height() + painter_.row_height(row) - painter_.height(section::detail));
    return box.translated(-horizontalScrollBar()->value(), row_top(row) - verticalScrollBar()->value()).toRect();
}

QRect rows_area::object_box(long row, const QString &name) const
{
    const object *found = painter_.find(row > 0 ? section::detail : section::header, name);
    if (!found) return {};
    if (row > 0) return cell_box(row, *found);
    // The header lies above the viewport, so its objects get negative heights: at 5 in a header of
    // 30 means -25. Vertical scrolling does not move them.
    return painter_.box(found->at).translated(-horizontalScrollBar()->value(), -painter_.height(section::header)).toRect();
}

QRect rows_area::row_box(long row) const
{
    const double top = row_top(row) - verticalScrollBar()->value();
    return QRectF(0, top, viewport()->width(), painter_.row_height(row)).toRect();
}

// Scrolls no further than needed. The ranges and page steps must be up to date, since the bars
// clamp to them.
void rows_area::reveal(long row, const object *cell)
{
    if (row < 1 || row > rows_.row_count()) return;
    const auto into_view = [](QScrollBar *bar, double from, double to) {
        // The far edge goes first, so that the near edge wins when both do not fit. At 100 with a
        // page of 300, a row from 380 to 420 moves the bar to 120.
        if (to > bar->value() + bar->pageStep()) bar->setValue(int(to) - bar->pageStep());
        if (from < bar->value()) bar->setValue(int(from));
    };
    into_view(verticalScrollBar(), row_top(row), row_top(row + 1));
    if (!cell) return;
    const QRectF box = painter_.box(cell->at).adjusted(-2, -2, 2, 2);
    into_view(horizontalScrollBar(), box.left(), box.right());
    // In a row higher than the viewport, the cell itself may still be out of sight after the row's
    // top was shown.
    into_view(verticalScrollBar(), row_top(row) + box.top(), row_top(row) + box.bottom());
}

void rows_area::mark(QRect cell)
{
    // Kept in viewport coordinates and not moved by scrolling, so the owner has to mark again
    // after `scrolled`.
    mark_ = cell;
    viewport()->update();
}

// --- Drawing

void rows_area::paintEvent(QPaintEvent *event)
{
    QPainter painter(viewport());
    const QRect dirty = event->rect();
    painter.fillRect(dirty, to_qcolor(rows_.layout().background));

    const double left = -horizontalScrollBar()->value(), above = -verticalScrollBar()->value();
    const long count = rows_.row_count();
    // Starts at the first row that touches the dirty part: scrolled by 100 with rows of 20, that
    // is row 6.
    long row = std::max(1L, row_at(dirty.top() - above));
    for (; row <= count && row_top(row) + above <= dirty.bottom(); ++row)
        painter_.draw(painter, section::detail, {left, row_top(row) + above}, {.rows = rows_, .row = row}, highlighted && highlighted(row));
    // The loop passes the last row only when the dirty part may reach below it; an empty store
    // comes here at once, with row 0.
    if (row > count) painter_.draw(painter, section::summary, {left, row_top(count + 1) + above}, {.rows = rows_, .row = count});
    // The foreground spans header, rows and footer as one picture that starts at the header's top
    // and scrolls only sideways. Each of the three widgets draws its own part.
    painter_.draw(painter, section::foreground, {left, -painter_.height(section::header)}, {.rows = rows_, .row = 1});

    if (mark_.isEmpty()) return;
    painter.setPen(focus_border);
    painter.drawRect(QRectF(mark_).adjusted(-0.5, -0.5, 0.5, 0.5)); // the pen is centred, at any scale
}

void rows_area::paint_band(QWidget *band, section of)
{
    QPainter painter(band);
    const double left = -horizontalScrollBar()->value();
    const bool listed = rows_.layout().arranged == arrangement::list;
    painter.fillRect(band->rect(), to_qcolor(listed ? colour::button_face : rows_.layout().background));
    painter_.draw(painter, of, {left, 0}, {.rows = rows_, .row = 1});
    // With a header of 30 and a viewport of 300, the footer shows the foreground from 330 on.
    const double above = of == section::header ? 0 : painter_.height(section::header) + viewport()->height();
    painter_.draw(painter, section::foreground, {left, -above}, {.rows = rows_, .row = 1});
}

void rows_area::resizeEvent(QResizeEvent *event)
{
    QAbstractScrollArea::resizeEvent(event);
    place_bands();
    set_ranges();
}

/// Grids that only print never come here, however often code changes them.
void rows_area::showEvent(QShowEvent *event)
{
    QAbstractScrollArea::showEvent(event);
    if (!changed_unseen_) return;
    // The bands settle the viewport's height, from which rows_changed sets the ranges, within
    // which reveal can then scroll.
    place_bands();
    rows_changed();
    reveal(rows_.current_row());
}

void rows_area::changeEvent(QEvent *event)
{
    QAbstractScrollArea::changeEvent(event);
    if (event->type() != QEvent::EnabledChange) return;
    // What cannot be changed can still be read to its end; `setEnabled` would refuse that below a disabled widget.
    for (QScrollBar *bar : {horizontalScrollBar(), verticalScrollBar()}) bar->setAttribute(Qt::WA_Disabled, false);
    if (enabled_or_disabled) enabled_or_disabled();
}

void rows_area::scrollContentsBy(int across, int)
{
    if (across) {
        header_->update();
        footer_->update();
    }
    viewport()->update();
    if (scrolled) scrolled();
}

void rows_area::wheelEvent(QWheelEvent *event)
{
    if (let_wheel_scroll)
        QAbstractScrollArea::wheelEvent(event);
    else
        event->ignore();
}

// --- The pointer

rows_area::spot rows_area::spot_in(section of, QPoint in_band) const
{
    return {of, 0, painter_.object_at(of, in_band + QPoint(horizontalScrollBar()->value(), 0))};
}

rows_area::spot rows_area::spot_at(QPoint in_viewport) const
{
    const double height = in_viewport.y() + verticalScrollBar()->value();
    const long row = row_at(height);
    if (row > rows_.row_count()) return {section::summary, 0, nullptr};
    const QPointF inside(in_viewport.x() + horizontalScrollBar()->value(), height - row_top(row));
    return {section::detail, row, painter_.object_at(section::detail, inside)};
}

bool rows_area::viewportEvent(QEvent *event)
{
    if (event->type() == QEvent::ToolTip && show_column_tip(event)) return true;
    if (event->type() == QEvent::ContextMenu && menu_wanted) {
        const auto *menu = static_cast<QContextMenuEvent *>(event);
        deliver([&] { menu_wanted(spot_at(menu->pos()), menu->globalPos()); });
        return true;
    }
    // The base class would leave this to QWidget, which drops wheel events of disabled widgets,
    // and the rows could no longer be scrolled.
    if (event->type() == QEvent::Wheel && !isEnabled()) {
        wheelEvent(static_cast<QWheelEvent *>(event));
        return true;
    }
    if (handle_mouse(
            event, [this](QPoint at) { return spot_at(at); }, viewport()->pos()))
        return true;
    return QAbstractScrollArea::viewportEvent(event);
}

bool rows_area::eventFilter(QObject *watched, QEvent *event)
{
    if (watched != header_ && watched != footer_) return QAbstractScrollArea::eventFilter(watched, event);
    auto *band = static_cast<QWidget *>(watched);
    const section of = band == header_ ? section::header : section::footer;
    if (event->type() == QEvent::Paint) {
        paint_band(band, of);
        // Keeps the event from the band, which has nothing of its own to paint.
        return true;
    }
    return handle_mouse(
        event, [this, of](QPoint at) { return spot_in(of, at); }, band->pos());
}

bool rows_area::handle_mouse(QEvent *event, const std::function<spot(QPoint)> &at, QPoint shift)
{
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseMove: break;
    default: return false;
    }
    const auto *mouse = static_cast<QMouseEvent *>(event);
    const QPoint where = mouse->position().toPoint();
    const bool left = mouse->button() == Qt::LeftButton, presses = event->type() == QEvent::MouseButtonPress;
    // Ends the last handover before `pressed` runs, so that the callback can name a new field,
    // which then gets this very press below.
    if (presses) hand_over_to(nullptr);
    if (event->type() == QEvent::MouseMove && moved) deliver([&] { moved(at(where)); });
    if (presses && left && pressed) deliver([&] { pressed(at(where), where + shift); });
    if (presses && mouse->button() == Qt::MiddleButton && middle_pressed) deliver([&] { middle_pressed(at(where), where); });
    if (event->type() == QEvent::MouseButtonDblClick && left && doubleclicked) deliver([&] { doubleclicked(at(where), where + shift); });
    if (event->type() == QEvent::MouseButtonRelease && left && released) deliver([&] { released(); });
    // Tested after the callbacks, which may have set the field or deleted it; the QPointer is null
    // then.
    if (hand_over_to_) pass_on(*mouse);
    event->accept();
    return true;
}

void rows_area::pass_on(const QMouseEvent &mouse)
{
    const QPointF at = mouse.globalPosition();
    // The event's own point belongs to the viewport or a band, so the field's is worked out from
    // the screen position.
    QMouseEvent again(mouse.type(), hand_over_to_->mapFromGlobal(at), at, mouse.button(), mouse.buttons(), mouse.modifiers());
    again.setTimestamp(mouse.timestamp()); // by which the toolkit knows a double click
    QCoreApplication::sendEvent(hand_over_to_, &again);
}

/// Over the column under the pointer, when its tag is long enough to say something.
bool rows_area::show_column_tip(QEvent *event)
{
    const auto *help = static_cast<QHelpEvent *>(event);
    const spot under = spot_at(help->pos());
    if (!under.what || under.what->kind != object_kind::column || !tips_wanted(*this)) return false;
    const QString tip = under.what->look.tag;
    // False lets the event go on to the base class.
    if (gbk_length(tip) < shortest_column_tip) return false;
    // The box makes the tip vanish once the pointer leaves this cell, so that the next one can
    // show its own.
    QToolTip::showText(help->globalPos(), plain_tip(tip), viewport(), cell_box(under.row, *under.what));
    return true;
}

} // namespace rt
