#pragma once

#include "runtime/windows/control.h"

#include <QStringList>

#include <vector>

class QPainter;
class QRectF;

namespace rt {

enum class graph_kind { line, column, bar, area, pie, scatter };

/// Its text is the title. A double click anywhere on it is told.
class graph : public control
{
public:
    graph(host *where, const QString &own_name, place at, const QString &title, const look &with = {});

    event<> doubleclicked {this, "doubleclicked"};

    /// By the kinds' codes, three-dimensional ones drawn flat; the data stay.
    void set_kind(int code);
    graph_kind kind() const { return kind_; }
    void reset(); ///< forgets series, categories and data
    int add_series(const QString &name);
    int add_category(const QString &name);
    /// A category that is new is added.
    void add_data(int series, double value, const QString &category);
    void set_axis_labels(const QString &category_axis, const QString &value_axis);
    void show_legend(bool on);
    void show_border(bool on);

private:
    struct series
    {
        QString name;
        std::vector<double> values; ///< one for each category
    };

    void text_changed() override;
    void draw(QPainter &painter) const;
    double draw_legend(QPainter &painter, const QRectF &into) const; ///< its height
    void draw_axes(QPainter &painter, const QRectF &into) const;
    void draw_marks(QPainter &painter, const QRectF &plot, double low, double high) const;
    void draw_pie(QPainter &painter, const QRectF &into) const;

    graph_kind kind_ = graph_kind::line;
    bool stacked_ = false;
    std::vector<series> series_;
    QStringList categories_;
    QString category_label_, value_label_;
    bool legend_ = true;
    bool border_ = true;
};

} // namespace rt
