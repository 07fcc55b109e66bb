/*
 * Keeps named series of numbers, one number for each category, and paints them as lines, columns,
 * bars, areas, dots or a pie. Methods that change the data store it and ask the widget for a
 * repaint, which comes back to draw(); that works out the layout anew from what is stored. The
 * title and the legend get their room first, draw_pie() or draw_axes() the rest. draw_axes() fixes
 * the range of values and hands it to draw_marks(), so that marks and numbers agree. Drawing
 * indexes the values by category without a check, so a series must stay as long as categories_.
 */
#include "runtime/controls/graph.h"

#include "runtime/controls/widgets_p.h"
#include "runtime/windows/drawing_p.h"
#include "runtime/windows/host.h"
#include "runtime/windows/toolkit_p.h"

#include <QPainterPath>

#include <algorithm>
#include <cmath>
#include <numeric>

namespace rt {

namespace {

constexpr double gap = 4;

QColor colour_of(std::size_t number)
{
    static const QColor colours[] {"#2f6fad", "#3c8f5a", "#7a5ea8", "#d9822b", "#b84a4a", "#5b6570"};
    // Wraps around, so a seventh series or slice has the colour of the first.
    return colours[number % std::size(colours)];
}

const QFont &small_font()
{
    static const QFont font = font_for("Arial", 9);
    return font;
}

// Measures in the font that draw_small() uses; the layout relies on both being the same.
double width_of(const QString &text) { return QFontMetricsF(small_font()).horizontalAdvance(text); }

/// One line of plain text: a "&" is shown.
void draw_plain(QPainter &painter, const QRectF &box, const QString &text, const QFont &font, alignment align)
{
    draw_caption(painter, box, QString(text).replace('&', "&&"), font, align);
}

void draw_small(QPainter &painter, const QRectF &box, const QString &text, alignment align)
{
    draw_plain(painter, box, text, small_font(), align);
}

/// 1, 2 or 5 times a power of ten, so that about five steps reach the extent; whole, as the labels are.
double step_for(double extent)
{
    // The lower bound of 1 keeps steps whole and the logarithm defined when the extent is 0. An
    // extent of 12 gives 2.4, so the step is 5; one of 37 gives 7.4, which is above 5, so it falls
    // through to 10.
    const double rough = std::max(extent / 5, 1.0), power = std::pow(10, std::floor(std::log10(rough)));
    for (const double factor : {1, 2, 5})
        if (rough <= factor * power) return factor * power;
    return 10 * power;
}

} // namespace

graph::graph(host *where, const QString &own_name, place at, const QString &title, const look &with)
    : control(where, own_name, at, title, with)
{
    auto *shown = new plain_widget(where->host_widget());
    shown->paint = [this](QPainter &painter) { draw(painter); };
    shown->doubleclick = [this] { deliver([this] { doubleclicked.raise(); }); };
    look white = with;
    // Only where the caller's look names no background of its own.
    if (!white.background) white.background = colour::white;
    adopt(shown, white);
}

// The title is read anew in draw(), so a repaint is enough.
void graph::text_changed() { widget()->update(); }

void graph::set_kind(int code)
{
    constexpr graph_kind kinds[] {graph_kind::area,   graph_kind::bar,    graph_kind::bar,    graph_kind::bar,     graph_kind::bar,
                                  graph_kind::bar,    graph_kind::column, graph_kind::column, graph_kind::column,  graph_kind::column,
                                  graph_kind::column, graph_kind::line,   graph_kind::pie,    graph_kind::scatter, graph_kind::pie,
                                  graph_kind::area,   graph_kind::line};
    // An unknown code leaves both the kind and the stacking as they were.
    if (code < 0 || code >= int(std::size(kinds))) return;
    kind_ = kinds[code];
    // Set anew with each valid code, since draw_axes() adds values up wherever this is true,
    // whatever the kind.
    stacked_ = code == 4 || code == 5 || code == 9 || code == 10;
    widget()->update();
}

void graph::reset()
{
    series_.clear();
    categories_.clear();
    widget()->update();
}

int graph::add_series(const QString &name)
{
    // The new series starts with a 0 for each category there already is.
    series_.push_back({name, std::vector<double>(categories_.size())});
    widget()->update();
    // Counted from 1, as add_data() expects it.
    return int(series_.size());
}

int graph::add_category(const QString &name)
{
    categories_ << name;
    // The series that are there get a 0 for the new category, which keeps them as long as the list
    // of names.
    for (series &one : series_) one.values.resize(categories_.size());
    widget()->update();
    return int(categories_.size());
}

void graph::add_data(int series, double value, const QString &category)
{
    // Comes before the category is looked up, so a wrong number adds no category either.
    if (series < 1 || series > int(series_.size())) return;
    if (!categories_.contains(category)) add_category(category);
    // Replaces an earlier value and doesn't add to it. Of two categories with the same name the
    // first one is meant.
    series_[series - 1].values[categories_.indexOf(category)] = value;
    widget()->update();
}

void graph::set_axis_labels(const QString &category_axis, const QString &value_axis)
{
    category_label_ = category_axis;
    value_label_ = value_axis;
    widget()->update();
}

void graph::show_legend(bool on)
{
    legend_ = on;
    widget()->update();
}

void graph::show_border(bool on)
{
    border_ = on;
    widget()->update();
}

void graph::draw(QPainter &painter) const
{
    const QRectF all(widget()->rect());
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(widget()->palette().color(QPalette::WindowText));
    if (border_) draw_border(painter, all.adjusted(1, 1, -1, -1), border::lowered);

    const QFont title = font_for("宋体", 11, true);
    draw_plain(painter, QRectF(all.left(), gap, all.width(), line_height(title)), text(), title, alignment::centre);
    QRectF room = all.adjusted(2 * gap, line_height(title) + 2 * gap, -2 * gap, -gap);
    // The legend stands at the bottom and tells its height, so it has to be drawn before the rest
    // is laid out.
    if (legend_) room.setBottom(room.bottom() - draw_legend(painter, room));
    if (kind_ == graph_kind::pie)
        draw_pie(painter, room);
    else
        draw_axes(painter, room);
}

double graph::draw_legend(QPainter &painter, const QRectF &into) const
{
    const double height = line_height(small_font()), mark = 8;
    QStringList names;
    // The slices are then the categories, in the same order, so the colours agree with those in
    // draw_pie().
    if (kind_ == graph_kind::pie && series_.size() == 1)
        names = categories_;
    else
        for (const series &one : series_) names << one.name;
    // Centres the row. Each name takes its width, the mark and three gaps, but the two gaps behind
    // the last one are empty, hence the one gap to the right here. Names 20 and 30 wide take 40
    // and 50, so the row goes from 41 left of the centre to 41 right of it.
    double left = into.center().x() + gap;
    for (const QString &name : names) left -= (width_of(name) + mark + 3 * gap) / 2;
    for (qsizetype i = 0; i < names.size(); ++i) {
        const QRectF line(left, into.bottom() - height, width_of(names[i]) + mark + gap, height);
        painter.fillRect(QRectF(line.left(), line.center().y() - mark / 2, mark, mark), colour_of(i));
        draw_small(painter, line.adjusted(mark + gap, 0, 0, 0), names[i], alignment::left);
        left += line.width() + 2 * gap;
    }
    return names.isEmpty() ? 0 : height + gap;
}

void graph::draw_axes(QPainter &painter, const QRectF &into) const
{
    // Both start at 0, so the axis includes zero even where all values lie far from it.
    double low = 0, high = 0;
    for (qsizetype i = 0; i < categories_.size(); ++i) {
        double above = 0, below = 0;
        for (const series &one : series_) {
            // Stacked values add up by sign, each to its own side: 3, -2 and 4 reach from -2 to 7.
            // Otherwise each value counts from zero.
            const double value = one.values[i], end = stacked_ ? (value < 0 ? below : above) += value : value;
            low = std::min(low, end);
            high = std::max(high, end);
        }
    }
    const double step = step_for(high - low);
    low = std::floor(low / step) * step;
    // Without data, or with zeros alone, both ends would be 0; one step between them keeps the
    // divisions by high - low defined.
    high = std::max(std::ceil(high / step) * step, low + step);

    // A bar graph is a column graph that lies on its side.
    const bool lies = kind_ == graph_kind::bar;
    const double text = line_height(small_font());
    double number_width = 0, category_width = 0;
    // Half a step beyond the end, so that rounding in the sum doesn't lose the last number.
    for (double value = low; value < high + step / 2; value += step)
        number_width = std::max(number_width, width_of(QString::number(value, 'f', 0)));
    for (const QString &category : categories_) category_width = std::max(category_width, width_of(category));
    const QString &label_below = lies ? value_label_ : category_label_, &label_beside = lies ? category_label_ : value_label_;
    // Numbers are centred on their places, so the outermost one sticks out by half its size: above
    // the plot when it stands, to the right when it lies.
    const QRectF plot = into.adjusted((label_beside.isEmpty() ? 0 : text + gap) + (lies ? category_width : number_width) + gap, text / 2,
                                      lies ? -number_width / 2 : -gap, -text - gap - (label_below.isEmpty() ? 0 : text + gap));
    if (plot.width() < 20 || plot.height() < 20) return;

    draw_small(painter, QRectF(plot.left(), into.bottom() - text, plot.width(), text), label_below, alignment::centre);
    painter.save();
    // The label is drawn from the bottom up. One longer than the plot is high starts below it, so
    // that its end doesn't rise above the top of the room.
    const double length = std::max(plot.height(), width_of(label_beside) + 1);
    painter.translate(into.left(), std::max(plot.bottom(), into.top() + length));
    painter.rotate(-90);
    draw_small(painter, QRectF(0, 0, length, text), label_beside, alignment::centre);
    painter.restore();

    // Puts a number beside the value axis; share is 0 at its low end and 1 at its high end. The
    // room matters only where the graph lies.
    const auto label = [&](double share, double room, const QString &what) {
        if (lies)
            draw_small(painter, QRectF(plot.left() + share * plot.width() - room / 2, plot.bottom() + gap, room, text), what,
                       alignment::centre);
        else
            draw_small(painter,
                       QRectF(into.left(), plot.bottom() - share * plot.height() - text / 2, plot.left() - into.left() - gap, text), what,
                       alignment::right);
    };
    const double between = (lies ? plot.width() : plot.height()) * step / (high - low);
    // Steps 10 pixels apart with text 14 high give 2, so every second step is named.
    const double named_step = step * std::ceil((lies ? number_width + gap : text) / between); // so that no two numbers touch
    // Starts at a multiple of the named step, so zero is among the numbers. Adding 0.0 turns a
    // negative zero, as from rounding up -0.5, into a plain one, which could else show as "-0".
    for (double value = std::ceil(low / named_step) * named_step + 0.0; value < high + step / 2; value += named_step)
        label((value - low) / (high - low), number_width + 2, QString::number(value, 'f', 0));

    const double place = (lies ? plot.height() : plot.width()) / std::max<qsizetype>(1, categories_.size());
    // Only names are left out, not marks: places 25 wide and names that need 60 give every third
    // name.
    const int every = std::max(1, int(std::ceil((lies ? text : category_width + gap) / place))); // so that no two names touch
    for (qsizetype i = 0; i < categories_.size(); i += every) {
        const double middle = (i + 0.5) * place;
        if (lies)
            draw_small(painter, QRectF(into.left(), plot.top() + middle - text / 2, plot.left() - into.left() - gap, text), categories_[i],
                       alignment::right);
        else
            draw_small(painter, QRectF(plot.left() + middle - category_width / 2 - 1, plot.bottom() + gap, category_width + 2, text),
                       categories_[i], alignment::centre);
    }

    // The axes come after the marks, so that bars don't cover them.
    draw_marks(painter, plot, low, high);
    painter.drawLine(plot.topLeft(), plot.bottomLeft());
    painter.drawLine(plot.bottomLeft(), plot.bottomRight());
}

void graph::draw_marks(QPainter &painter, const QRectF &plot, double low, double high) const
{
    const bool lies = kind_ == graph_kind::bar;
    // Must be reckoned as in draw_axes(), or the marks stray from their names.
    const double place = (lies ? plot.height() : plot.width()) / std::max<qsizetype>(1, categories_.size());
    // In pixels from the low end of the axis, not from zero.
    const auto height_of = [&](double value) { return (value - low) / (high - low) * (lies ? plot.width() : plot.height()); };
    const std::size_t beside = stacked_ ? 1 : series_.size();
    // One bar's width stays free in each place, half on either side. With 90 pixels and two series
    // a bar is 30 wide, and they start at 15 and 45.
    const double width = place / (beside + 1);

    painter.save();
    // With no negative values the axis itself is the zero line.
    if (low < 0) {
        const double zero = height_of(0);
        painter.setPen(Qt::lightGray);
        painter.drawLine(lies ? QLineF(plot.topLeft(), plot.bottomLeft()).translated(zero, 0)
                              : QLineF(plot.bottomLeft(), plot.bottomRight()).translated(0, -zero));
    }
    std::vector<double> above(categories_.size()), below(above); // how far stacked bars have come
    for (std::size_t number = 0; number < series_.size(); ++number) {
        painter.setPen(QPen(colour_of(number), 2));
        QPolygonF points;
        for (qsizetype i = 0; i < categories_.size(); ++i) {
            const double value = series_[number].values[i];
            points << QPointF(plot.left() + (i + 0.5) * place, plot.bottom() - height_of(value));
            if (kind_ != graph_kind::column && kind_ != graph_kind::bar) continue;
            double &reached = (value < 0 ? below : above)[i];
            // Stacked, a bar starts where the last one of its sign ended: 3 and then 4 fill 0 to 3
            // and 3 to 7. Otherwise it starts at zero, and what is stored in reached isn't read.
            const double from = stacked_ ? reached : 0, to = reached = from + value;
            const double start = i * place + width / 2 + (stacked_ ? 0 : number * width);
            const QRectF bar = lies ? QRectF(plot.left() + height_of(from), plot.top() + start, height_of(to) - height_of(from), width)
                                    : QRectF(plot.left() + start, plot.bottom() - height_of(to), width, height_of(to) - height_of(from));
            // A negative value gives a negative width or height, which is turned round here.
            painter.fillRect(bar.normalized(), colour_of(number));
        }
        if (kind_ == graph_kind::line) painter.drawPolyline(points);
        // With a single category the line has no length, and the dot is all that shows.
        if (kind_ == graph_kind::line || kind_ == graph_kind::scatter)
            for (const QPointF &point : points) painter.drawEllipse(point, 1.5, 1.5);
        if (kind_ == graph_kind::area && !points.isEmpty()) {
            // The area is closed at zero and not at the bottom of the plot, so negative values
            // hang below it.
            const double ground = plot.bottom() - height_of(0);
            points.prepend({points.first().x(), ground});
            points.append({points.last().x(), ground});
            QColor filling = colour_of(number);
            // Half transparent, as a later series is painted over the earlier ones.
            filling.setAlphaF(0.5f);
            painter.setBrush(filling);
            painter.drawPolygon(points);
        }
    }
    painter.restore();
}

void graph::draw_pie(QPainter &painter, const QRectF &into) const
{
    // One series is shared out among its categories, several among themselves.
    std::vector<double> parts;
    if (series_.size() == 1) parts = series_[0].values;
    if (series_.size() > 1)
        for (const series &one : series_) parts.push_back(std::accumulate(one.values.begin(), one.values.end(), 0.0));
    // Comes after the sums, so 5 and -5 in one series cancel out, while a series that comes to -5
    // gets a slice as large as one of 5.
    for (double &part : parts) part = std::abs(part);
    const double whole = std::accumulate(parts.begin(), parts.end(), 0.0);
    // Nothing to share out, and the divisions below need a whole that isn't 0.
    if (whole == 0) return;

    // Leaves a line of text and a gap on each side for the labels.
    const double text = line_height(small_font()), side = std::min(into.width(), into.height()) - 2 * text - 2 * gap;
    if (side < 20) return;
    const QRectF circle(into.center().x() - side / 2, into.center().y() - side / 2, side, side);
    // Angles count anticlockwise from the right, so this is the top, and the negative turns go
    // clockwise. Parts 1 and 3 turn by -90 and -270.
    double from = 90;
    QRectF named; // the last label
    for (std::size_t i = 0; i < parts.size(); ++i) {
        const double turn = -360 * parts[i] / whole;
        QPainterPath slice(circle.center());
        slice.arcTo(circle, from, turn);
        slice.closeSubpath();
        painter.fillPath(slice, colour_of(i));

        const double angle = (from + turn / 2) * M_PI / 180, reach = side / 2 + gap;
        // On the middle of the slice, just outside the circle. The sine is negated because y grows
        // downwards.
        const QPointF at = circle.center() + QPointF(std::cos(angle), -std::sin(angle)) * reach;
        const QString label = series_.size() > 1 ? series_[i].name : QString::number(100 * parts[i] / whole, 'f', 2) + "%";
        const double width = width_of(label) + 1;
        const bool is_left = std::cos(angle) < 0;
        QRectF box(is_left ? at.x() - width : at.x(), at.y() - text / 2, width, text);
        if (box.intersects(named)) box.moveLeft(named.right() + gap); // thin slices lie at the top, the later one further right
        // An empty part gets no label and doesn't count as the last one, so it pushes no other
        // aside.
        if (parts[i] > 0) draw_small(painter, named = box, label, alignment::left);
        from += turn;
    }
}

} // namespace rt
