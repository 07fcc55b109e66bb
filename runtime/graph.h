#pragma once

#include "control.h"

#include <memory>

namespace rt {

enum class graph_kind { line, column, bar, area, pie, scatter };

class graph : public control
{
public:
    graph(host *where, const QString &own_name, place at, const QString &title, const look &with = {});

    event<> doubleclicked {this, "doubleclicked"};

    /// By the codes of the original kinds, three-dimensional ones drawn flat; the data stay.
    void set_kind(int code);
    graph_kind kind() const;
    void reset();
    int add_series(const QString &name);
    int add_category(const QString &name);
    void add_data(int series, double value, const QString &category);
    void set_axis_labels(const QString &category_axis, const QString &value_axis);
    void show_legend(bool on);

private:
    struct data;
    std::shared_ptr<data> data_;
};

} // namespace rt
