/*
 * Compares what the database, the disk and the office hold after a sample run. lines_of() returns
 * a query's rows as a list of texts, and gtest compares two such lists. Each query shapes its rows
 * with printf inside SQL, so different schemas come out as the same text, and ORDER BY puts them
 * in the same order.
 */
#pragma once

#include "outside/device/disk_file.h"

#include <gtest/gtest.h>

/// Each row's only column.
inline QStringList lines_of(const QString &file, const QString &sql)
{
    device::ledger tables;
    EXPECT_TRUE(tables.open({.file = file})) << file.toStdString();
    QStringList found;
    QString line;
    for (device::ledger::rows rows = tables.select(sql); rows.fetch(line);) found << line;
    return found;
}

inline QStringList in_database(const QString &sql) { return lines_of("database/vorn.db", sql); }
inline QStringList on_disk(const QString &sql) { return lines_of(device::disk_path(device::disk_in_slot(device::tax_control_disk)), sql); }
inline QStringList at_office(const QString &sql) { return lines_of("office/office.db", sql); }

/// The same invoices with the same days, states and amounts; and their fee items add up.
inline void expect_database_and_disk_to_agree()
{
    // hjje loses its sign and is divided by 100 to match amount, so -12300 is compared as 123.
    // State '00' answers to fpbz '0', '01' to '2' and the rest to '1'.
    EXPECT_EQ(in_database("SELECT printf('%s %s %s %d', jdhm, strftime('%Y%m%d', kprq), fpbz, abs(hjje) / 100) FROM t09fpmx ORDER BY jdhm"),
              on_disk("SELECT printf('%08d %s %s %d', number, day, CASE state WHEN '00' THEN '0' WHEN '01' THEN '2' ELSE '1' END, amount) "
                      "FROM invoice ORDER BY number"));
    // The item sums have no abs(), so they must be positive even where hjje is negative. An
    // invoice of zero must have no items, or the right side has a line too many.
    EXPECT_EQ(in_database("SELECT printf('%s %d', jdhm, abs(hjje)) FROM t09fpmx WHERE hjje <> 0 ORDER BY jdhm"),
              in_database("SELECT printf('%s %d', jdhm, sum(bhsje)) FROM t09fpmxqtxm1 GROUP BY jdhm ORDER BY jdhm"));
}

/// The office has the sums of each month that the disk calls reported, and every invoice of these months.
inline void expect_office_to_agree()
{
    const QString last_day = on_disk("SELECT declared_to FROM disk").value(0);
    EXPECT_EQ(at_office("SELECT printf('%s %d %d', substr(from_day, 1, 6), positive, negative) FROM report ORDER BY from_day"),
              in_database("SELECT printf('%s %d %d', strftime('%Y%m', kprq), sum(iif(fpbz = '0', hjje, 0)) / 100, "
                          "sum(iif(fpbz = '2', -hjje, 0)) / 100) FROM t09fpmx WHERE strftime('%Y%m%d', kprq) <= '"
                          + last_day + "' GROUP BY strftime('%Y%m', kprq)"));

    const QString reported = at_office("SELECT CAST(details AS TEXT) FROM report").join("");
    // All reports are joined into one text, so this shows that a number was reported, not in which
    // month.
    for (const QString &number : on_disk("SELECT code || number FROM invoice WHERE day <= (SELECT declared_to FROM disk)"))
        EXPECT_TRUE(reported.contains(number)) << number.toStdString() << " is in no report";
}
