#pragma once

#include "runtime/grid/layout_painter_p.h"

#include <QAbstractScrollArea>
#include <QPointer>

#include <functional>

namespace rt {

/// Shows a store's rows by its definition: a header that stays, rows that scroll, a footer that stays.
/// Only what is visible is drawn.
class rows_area : public QAbstractScrollArea
{
public:
    explicit rows_area(const store &rows);

    struct spot
    {
        section in = section::detail;
        long row = 0; ///< 0: no row
        const object *what = nullptr;
        QString name() const { return what ? what->name : QString(); }
    };

    std::function<void(spot, QPoint)> pressed;        ///< the point is the area's own
    std::function<void(spot, QPoint)> middle_pressed; ///< the point is the viewport's
    std::function<void(spot, QPoint)> doubleclicked;
    std::function<void(spot, QPoint)> menu_wanted; ///< the point is the screen's
    std::function<void(spot)> moved;
    std::function<void()> released;
    std::function<bool(long)> highlighted;
    std::function<void()> scrolled;
    std::function<void()> enabled_or_disabled;

    const layout_painter &painter() const { return painter_; }
    void layout_changed();
    void rows_changed();
    void cells_changed(long row);

    /// Places in the viewport.
    QRect row_box(long row) const;
    QRect cell_box(long row, const object &of) const;
    QRect object_box(long row, const QString &name) const; ///< row 0: the header's; empty when there is none
    void reveal(long row, const object *cell = nullptr);
    long rows_in_view() const;
    double content_height() const;
    double content_width() const;
    /// In the viewport; the current cell's border. None: no cell.
    void mark(QRect cell);
    /// The press that is being made, and all that the mouse does in the rows up to the next one, reach that field too.
    void hand_over_to(QWidget *field) { hand_over_to_ = field; }
    bool let_wheel_scroll = true;

protected:
    bool viewportEvent(QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void showEvent(QShowEvent *event) override;
    void changeEvent(QEvent *event) override;
    void scrollContentsBy(int across, int down) override;
    void wheelEvent(QWheelEvent *event) override;
    bool eventFilter(QObject *band, QEvent *event) override;

private:
    double row_top(long row) const;
    long row_at(double height) const;
    spot spot_at(QPoint in_viewport) const;
    spot spot_in(section of, QPoint in_band) const;
    bool handle_mouse(QEvent *event, const std::function<spot(QPoint)> &at, QPoint shift);
    void pass_on(const QMouseEvent &mouse);
    bool show_column_tip(QEvent *event);
    void paint_band(QWidget *band, section of);
    void place_bands();
    void set_ranges();

    const store &rows_;
    layout_painter painter_;
    QWidget *header_;
    QWidget *footer_;
    QRect mark_;
    bool changed_unseen_ = true;
    QPointer<QWidget> hand_over_to_;
    mutable std::vector<double> tops_; ///< of rows that differ in height, from the first to behind the last
};

} // namespace rt
