#pragma once

#include "runtime/rows/store.h"
#include "runtime/windows/drawing_p.h"

#include <QColor>

#include <vector>

namespace rt {

enum class section { header, detail, summary, footer, foreground };

/// Draws a store's definition, on screen and paper alike: one band at a time, at a place given.
class layout_painter
{
public:
    /// `pixel`: the size of one screen pixel in the painter's units.
    explicit layout_painter(const store &rows, double pixel = 1);

    /// Takes what a definition's function throws, whose value stays empty; without it the exception goes on.
    std::function<void(std::exception_ptr)> on_failure;

    void layout_changed() { prepared_ = false; }

    double across(int units) const;
    double down(int units) const;
    QRectF box(place at) const;

    double width() const; ///< up to the right edge of the rightmost object
    double height(section of) const;
    double row_height(long row) const; ///< more than the band's height when a text needs it
    bool rows_differ_in_height() const;

    void draw(QPainter &painter, section of, QPointF corner, const cell_context &where, bool highlighted = false) const;

    /// The foremost visible object at a point of a band, or the nearest cell whose border is there or at most two pixels away.
    const object *object_at(section of, QPointF point) const;
    const object *find(section of, const QString &name) const;
    const object *cell(const QString &column) const; ///< none when the rows do not show it
    /// Where an object's text stands, within its band.
    QRectF text_box(const object &of, double extra_height = 0) const;
    QFont font(const object &of) const;

private:
    struct item
    {
        const object *what;
        int column; ///< 0: none
        QRectF box;
        QFont font;
    };
    const std::vector<item> &items(section of) const;
    void prepare() const;
    void draw_row_ground(QPainter &painter, long row, bool highlighted) const;
    void draw_item(QPainter &painter, const item &one, const cell_context &where, bool highlighted) const;
    value guarded(const std::function<value()> &compute) const;
    value value_of(const item &one, const cell_context &where) const;

    const store &rows_;
    double pixel_;
    mutable bool prepared_ = false;
    mutable std::vector<item> items_[5];
    mutable std::vector<item> growing_; ///< their boxes are as wide as their texts' room
};

/// The object's own font, narrower where it keeps a text to one line that is wider than its room.
QFont fitted(const object &of, const QFont &own, const QString &text, double width);

/// Whether the operator can open a list at that cell.
bool has_list(const object &of);

/// A check box or, on paper, its picture.
void draw_check_box(QPainter &painter, const QRectF &box, bool on, alignment align, double pixel = 1);

} // namespace rt
