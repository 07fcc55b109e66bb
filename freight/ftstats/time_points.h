#pragma once

#include "ftparts/query_conditions.h"

#include <array>

/// When invoices are issued: their count and their total before tax, for each kind, by month, weekday and hour.
class time_points
{
public:
    enum kind { positive, negative, voided };
    enum division { month, weekday, hour }; ///< weeks begin on Sunday
    enum measure { count, amount };

    /// None when the database refused.
    static std::optional<time_points> of(const query_period &period);
    static QStringList bucket_names(division by);

    rt::decimal at(measure what, kind of, division by, int bucket) const { return figures_[what][of][by][bucket]; } ///< from 0
    rt::decimal total(measure what, kind of) const;
    bool is_empty() const;

private:
    void add(kind of, const QDate &day, int hour_of_day, long invoices, const rt::decimal &net);

    std::array<rt::decimal, 24> figures_[2][3][3] {};
};
