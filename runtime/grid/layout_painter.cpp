/*
 * Turns the bands of a store's definition into painted output, and answers from the same geometry
 * how large they are and which object lies at a point. On first use the objects are prepared into
 * items with box, font and column number. Measuring, drawing and hit testing then read these, so
 * layout_changed() has to follow a change of the definition. Values are not kept but read anew for
 * each row drawn or measured. A pixel size of 1 stands for the screen, where edges are rounded and
 * arrows and scroll bars appear.
 */
#include "runtime/grid/layout_painter_p.h"

#include "runtime/core/text.h"
#include "runtime/rows/shown_text.h"
#include "runtime/windows/toolkit_p.h"

#include <QApplication>
#include <QPainter>
#include <QPixmap>
#include <QStyle>
#include <QStyleOptionSlider>

namespace rt {

namespace {

const QColor grid_line("#dde1e6");
const QColor highlight("#cfe3fa");
// Both the room that text_box() takes from the text and the place of the arrow in draw_arrow()
// depend on this, so the two stay clear of each other.
constexpr double arrow_width = 14;

// Null for the foreground, which has objects but no band: prepare() then takes layout.foreground,
// and height() gives 0.
const band *band_of(const definition &layout, section of)
{
    switch (of) {
    case section::header: return &layout.header;
    case section::detail: return &layout.detail;
    case section::summary: return &layout.summary;
    case section::footer: return &layout.footer;
    case section::foreground: break;
    }
    return nullptr;
}

void draw_picture(QPainter &painter, const object &what, const QRectF &box)
{
    const QPixmap picture = load_picture(what.text, int(box.width()), int(box.height()));
    if (picture.isNull()) return;
    // At its original size a picture hangs from the top left corner and may reach beyond the box;
    // otherwise it is stretched to fill it.
    const QRectF at = what.look.original_size ? QRectF(box.topLeft(), picture.deviceIndependentSize()) : box;
    painter.drawPixmap(at, picture, picture.rect());
}

/// The bar of a cell whose text goes on below; what it takes of the width.
double draw_scroll_bar(QPainter &painter, const QRectF &room, const QString &text, const QFont &font)
{
    // One line more than fits is asked for, which is enough to tell whether the text goes on. In a
    // room 50 high with lines of 16, 3 fit and 4 are asked for.
    const int fitting = int(room.height() / line_height(font));
    const auto lines = break_lines(text, font, room.width(), fitting + 1).size();
    if (lines <= fitting) return 0;

    const QStyle &style = *QApplication::style();
    const int width = style.pixelMetric(QStyle::PM_ScrollBarExtent);
    QStyleOptionSlider bar;
    bar.rect = QRect(0, 0, width, int(room.height()));
    bar.orientation = Qt::Vertical;
    bar.state = QStyle::State_Enabled;
    bar.maximum = 100;
    bar.pageStep = 100;
    bar.subControls = QStyle::SC_All;
    painter.save();
    painter.translate(int(room.right()) - width, int(room.top()));
    style.drawComplexControl(QStyle::CC_ScrollBar, &bar, &painter);
    painter.restore();
    return width;
}

/// How far a point lies beside a box; 0: within it.
double distance(const QRectF &box, QPointF point)
{
    // The largest overshoot on one side counts, not the diagonal: a point 2 to the right and 1
    // below is 2 away.
    return std::max({0.0, box.left() - point.x(), point.x() - box.right(), box.top() - point.y(), point.y() - box.bottom()});
}

void draw_arrow(QPainter &painter, const QRectF &box)
{
    const QPointF tip(std::round(box.right() - arrow_width / 2.0), std::round(box.center().y()) + 2);
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(QColor("#4a5260"), 1.5, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.drawPolyline(QPolygonF {tip + QPointF(-3.5, -3.5), tip, tip + QPointF(3.5, -3.5)});
    painter.restore();
}

} // namespace

// The store is held by reference and has to outlive the painter.
layout_painter::layout_painter(const store &rows, double pixel) : rows_(rows), pixel_(pixel) {}

double layout_painter::across(int units) const
{
    const double pixels = units * x_pixels_per_unit;
    return pixel_ == 1 ? std::round(pixels) : pixels * pixel_;
}

double layout_painter::down(int units) const
{
    const double pixels = units * y_pixels_per_unit;
    return pixel_ == 1 ? std::round(pixels) : pixels * pixel_;
}

QRectF layout_painter::box(place at) const
{
    // Both corners are converted, rather than a corner and a size, so that neighbours which share
    // an edge in units share it in pixels. With x and width both 10.4 pixels the right edge is
    // round(20.8) = 21; a width rounded by itself would end at 20 and leave a gap.
    return QRectF(QPointF(across(at.x), down(at.y)), QPointF(across(at.x + at.width), down(at.y + at.height)));
}

double layout_painter::width() const
{
    double widest = 0;
    for (section of : {section::header, section::detail, section::summary, section::footer, section::foreground})
        for (const item &one : items(of))
            if (one.what->look.visible) widest = std::max(widest, one.box.right() + (one.what->look.border == border::none ? 0 : pixel_));
    return widest;
}

double layout_painter::height(section of) const
{
    const band *one = band_of(rows_.layout(), of);
    return one ? down(one->height) : 0;
}

bool layout_painter::rows_differ_in_height() const
{
    // Called for its effect: growing_ is filled by prepare() and would be empty before the first
    // use.
    items(section::detail);
    return !growing_.empty();
}

double layout_painter::row_height(long row) const
{
    double height = this->height(section::detail);
    if (!rows_differ_in_height()) return height;
    for (const item &one : growing_) {
        const QString text = shown_text(*one.what, value_of(one, {.rows = rows_, .row = row}));
        const double needed = text_height(text, one.font, one.box.width());
        // Each text asks for the band's height plus what it lacks in its own box, and the greatest
        // demand wins. In a band of 20, a box of 16 whose text needs 48 makes the row 20 + 48 - 16
        // = 52 high.
        height = std::max(height, this->height(section::detail) + needed - one.box.height());
    }
    return height;
}

const std::vector<layout_painter::item> &layout_painter::items(section of) const
{
    if (!prepared_) prepare();
    return items_[int(of)];
}

void layout_painter::prepare() const
{
    prepared_ = true;
    growing_.clear();
    const definition &layout = rows_.layout();
    for (section of : {section::header, section::detail, section::summary, section::footer, section::foreground}) {
        const band *part = band_of(layout, of);
        const std::vector<object> &objects = part ? part->objects : layout.foreground;
        std::vector<item> &prepared = items_[int(of)];
        prepared.clear();
        for (const object &one : objects) {
            const int column = one.kind == object_kind::column ? rows_.column_number(one.name) : 0;
            // The item points into the definition's own list of objects, so it is valid only as
            // long as that list stays as it is.
            prepared.push_back({&one, column, box(one.at), font(one)});
            if (!one.look.auto_height || !one.look.visible || of != section::detail) continue;
            growing_.push_back(prepared.back());
            // Lines have to be broken at the width at which draw_item() breaks them, or a row
            // could come out a line too low. The height stays that of the whole box, which
            // row_height() subtracts.
            growing_.back().box.setWidth(text_box(one).width());
        }
    }
}

QFont layout_painter::font(const object &of) const
{
    const cell_look &look = of.look;
    return font_for(look.face, look.size, look.bold, look.italic, look.underline, pixel_);
}

// With on_failure set, a throwing function costs only its own value and the drawing goes on.
value layout_painter::guarded(const std::function<value()> &compute) const
{
    try {
        return compute();
    } catch (...) {
        if (!on_failure) throw;
        on_failure(std::current_exception());
        return {};
    }
}

value layout_painter::value_of(const item &one, const cell_context &where) const
{
    if (one.what->kind == object_kind::text) return one.what->text;
    if (one.what->kind == object_kind::computed) return one.what->compute ? guarded([&] { return one.what->compute(where); }) : value();
    // Column 0 marks objects that show no column, such as lines and pictures; they have an empty
    // value.
    return one.column > 0 ? rows_.cell(where.row, one.column) : value();
}

// Items are painted in the order of the definition, so later ones cover earlier ones; object_at()
// follows the same order. The row's ground has to come first or it would cover them all.
void layout_painter::draw(QPainter &painter, section of, QPointF corner, const cell_context &where, bool highlighted) const
{
    painter.save();
    painter.translate(corner);
    if (of == section::detail) draw_row_ground(painter, where.row, highlighted);
    for (const item &one : items(of))
        if (one.what->look.visible) draw_item(painter, one, where, highlighted);
    painter.restore();
}

void layout_painter::draw_row_ground(QPainter &painter, long row, bool highlighted) const
{
    const definition &layout = rows_.layout();
    QRectF ground(0, 0, width(), row_height(row));
    if (highlighted && layout.arranged == arrangement::form) ground.setWidth(painter.device()->width()); // all that is seen
    // The highlight takes the place of the row's own colour, whose function is then not called.
    // Where that function fails or gives no number, the layout's background is used.
    if (highlighted)
        painter.fillRect(ground, highlight);
    else if (layout.row_background)
        painter.fillRect(ground,
                         to_qcolor(guarded([&] { return layout.row_background(rows_, row); }).number().value_or(layout.background)));

    if (layout.arranged != arrangement::list) return;
    // Lines lie on the last pixel inside the row and inside each cell, so the next row's ground
    // does not paint over them.
    painter.fillRect(QRectF(0, ground.bottom() - pixel_, ground.width(), pixel_), grid_line);
    for (const item &one : items(section::detail))
        if (one.what->look.visible) painter.fillRect(QRectF(one.box.right() - pixel_, 0, pixel_, ground.height()), grid_line);
}

QRectF layout_painter::text_box(const object &of, double extra_height) const
{
    const bool listed = rows_.layout().arranged == arrangement::list, on_screen = pixel_ == 1;
    const bool framed = of.look.border != border::none && (of.kind != object_kind::text || on_screen);
    QRectF text = box(of.at).adjusted(0, 0, 0, extra_height);
    const bool keeps_off = framed || (listed && of.kind != object_kind::text);
    // Centred texts keep the full width, as they are not set against either edge.
    if (keeps_off && of.look.align != alignment::centre) text.adjust(2 * pixel_, 0, -2 * pixel_, 0);
    if (has_list(of) && on_screen) text.adjust(0, 0, -arrow_width, 0);

    // One line stands in the middle; several keep off the frame as far as none is lost by it.
    const double line = line_height(font(of)), spare = text.height() - line;
    // With lines of 16, a box of 22 has 6 to spare and one line starts 3 down. A box of 38 holds
    // two lines with 6 left over; half would be 3, but 2 is the limit. In a box lower than a line
    // the result is negative, and the text begins above it.
    const double above = spare < line ? std::floor(spare / 2) : std::min(std::floor(std::fmod(spare, line) / 2), 2.0);
    if (on_screen || (listed && spare < line)) text.adjust(0, above, 0, 0);
    return text;
}

void layout_painter::draw_item(QPainter &painter, const item &one, const cell_context &where, bool highlighted) const
{
    const object &what = *one.what;
    const cell_look &look = what.look;
    // The box takes the whole growth of the row, even when another object's text caused it.
    const double extra_height = look.auto_height ? row_height(where.row) - height(section::detail) : 0;
    const QRectF box = one.box.adjusted(0, 0, 0, extra_height);
    // A highlighted row leaves out the objects' own backgrounds, which would hide the highlight.
    if (look.background != colour::transparent && !highlighted && what.kind != object_kind::line)
        painter.fillRect(box, to_qcolor(look.background));

    painter.setPen(QPen(to_qcolor(look.colour), look.pen * pixel_, look.dotted ? Qt::DotLine : Qt::SolidLine, Qt::FlatCap, Qt::MiterJoin));
    switch (what.kind) {
    // These three kinds return here and so get neither text nor border.
    case object_kind::line: painter.drawLine(box.topLeft(), box.bottomRight()); return;
    case object_kind::rectangle: painter.drawRect(box); return;
    case object_kind::picture: draw_picture(painter, what, box); return;
    default: break;
    }

    const value held = value_of(one, where);
    if (what.kind == object_kind::column && look.edit.how == edit_style::kind::check_box) {
        draw_check_box(painter, box, held.text() == look.edit.on, look.align, pixel_);
    } else {
        const QString text = shown_text(what, held);
        QRectF room = text_box(what, extra_height);
        // The bar's width comes off the room before the text is drawn, so the lines break beside
        // it and not beneath it. Nothing comes off when all lines fit.
        if (pixel_ == 1 && what.kind == object_kind::column && look.tab > 0 && look.edit.how == edit_style::kind::lines)
            room.setRight(room.right() - draw_scroll_bar(painter, room, text, one.font));
        draw_text(painter, room, text, fitted(what, one.font, text, room.width()), look.align);
    }
    if (has_list(what) && pixel_ == 1) draw_arrow(painter, box);
    draw_border(painter, box, look.border, pixel_);
}

const object *layout_painter::object_at(section of, QPointF point) const
{
    const QPointF middle = point + QPointF(0.5, 0.5); // of the pixel
    const object *nearest = nullptr, *touched = nullptr;
    // A gap is measured from the middle of the pixel, so two pixels away is 2.5 and still below 3.
    // Between cells ending at 100 and starting at 104, pixel 101 is 1.5 from the first and 2.5
    // from the second, and the first is taken.
    double least = 3;
    for (const item &one : items(of)) {
        if (!one.what->look.visible) continue;
        if (one.box.contains(point)) touched = one.what; // a header's border is its own
        const bool is_cell = one.what->kind == object_kind::column || one.what->kind == object_kind::computed;
        const double away = distance(one.box, middle);
        // Objects other than cells have to be hit. A hit sets the least distance to 0, after which
        // only another hit, lying further in front, can replace it.
        if (away > 0 && (!is_cell || away >= least)) continue;
        nearest = one.what;
        least = away;
    }
    // An object touched merely at its edge counts only if nothing was hit and no cell is near.
    return nearest ? nearest : touched;
}

const object *layout_painter::find(section of, const QString &name) const
{
    // The first object of that name is taken, whether visible or not.
    for (const item &one : items(of))
        if (one.what->name == name) return one.what;
    return nullptr;
}

const object *layout_painter::cell(const QString &column) const
{
    const object *found = find(section::detail, column);
    return found && found->kind == object_kind::column ? found : nullptr;
}

QFont fitted(const object &of, const QFont &own, const QString &text, double width)
{
    return of.look.one_line ? narrowed(own, text, width) : own;
}

// Used for the arrow and for the room that the text leaves it, so the two agree.
bool has_list(const object &of)
{
    const edit_style::kind how = of.look.edit.how;
    return of.kind == object_kind::column && of.look.tab > 0 && (how == edit_style::kind::code_table || how == edit_style::kind::drop_down);
}

void draw_check_box(QPainter &painter, const QRectF &box, bool on, alignment align, double pixel)
{
    const double side = 11 * pixel;
    const double room = box.width() - side;
    // In a box 60 wide, 49 remain beside a square of 11: it starts at 0, 24.5 or 49, before
    // rounding to whole units.
    const double left = align == alignment::left ? 0 : align == alignment::centre ? room / 2 : room;
    const QRectF square(std::round(box.left() + left), std::round(box.top() + (box.height() - side) / 2), side, side);
    // The frame is what remains of the dark square once the white one, a pixel smaller on each
    // side, lies on it.
    painter.fillRect(square, QColor("#6b7480"));
    painter.fillRect(square.adjusted(pixel, pixel, -pixel, -pixel), Qt::white);
    if (!on) return;
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(QColor("#1b4f9c"), 1.8 * pixel, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    // Points are in screen pixels from the square's corner and are scaled with it, so the tick
    // keeps its shape on paper.
    const QPointF tick[] = {{2.7, 5.5}, {4.7, 7.7}, {8.5, 3.2}};
    QPolygonF line;
    for (QPointF point : tick) line << square.topLeft() + point * pixel;
    painter.drawPolyline(line);
    painter.restore();
}

} // namespace rt
