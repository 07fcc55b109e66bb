#pragma once

#include <QDate>

/// The days that the tax-control disk has to report next. The disk's own day is never among them: it isn't over.
struct reporting_period
{
    QDate first, last; ///< as the monitoring data name them
    QDate today;       ///< the disk's

    /// `ab_tip` tells the operator of a failure.
    bool read_days(bool ab_check, bool ab_tip);
    bool read_today(bool ab_tip);

    QDate cut_off() const { return std::min(last, today.addDays(-1)); } ///< the last day to report
    bool has_days() const { return first <= cut_off(); }
};
