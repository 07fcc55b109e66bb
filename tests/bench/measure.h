#pragma once

#include <QElapsedTimer>
#include <QString>

#include <algorithm>
#include <cstdio>
#include <vector>

/// Each bench adds rows to one table: what was timed, how long it took, and what is allowed.

template <class Work>
double seconds_of(Work work)
{
    QElapsedTimer timer;
    timer.start();
    work();
    return double(timer.nsecsElapsed()) / 1e9;
}

/// The middle one of three or more runs: neither luck nor a single disturbance decides.
inline double median(std::vector<double> runs)
{
    std::ranges::sort(runs);
    return runs[runs.size() / 2];
}

/// For work that can be repeated.
template <class Work>
double median_seconds_of(Work work)
{
    return median({seconds_of(work), seconds_of(work), seconds_of(work)});
}

inline void report_row(const QString &what, const QString &measured, const QString &allowed, bool holds)
{
    std::printf("| %-60s | %-28s | %-8s | %-6s |\n", qPrintable(what), qPrintable(measured), qPrintable(allowed), holds ? "" : "MISSED");
    std::fflush(stdout);
}

inline void report_time(const QString &what, double seconds, double most)
{
    report_row(what, QString::asprintf("%.3f s", seconds), QString("%1 s").arg(most), seconds <= most);
}

inline void report_ratio(const QString &what, double seconds, double baseline, double most)
{
    report_row(what, QString::asprintf("%.2f x (%.3f s / %.3f s)", seconds / baseline, seconds, baseline), QString("%1 x").arg(most),
               seconds <= most * baseline);
}

inline void report_memory(const QString &what, double megabytes, double most)
{
    report_row(what, QString::asprintf("%.0f MB", megabytes), QString("%1 MB").arg(most), megabytes <= most);
}
