/*
 * Times a bare SQLite read of a statement's result, the baseline against which benches set the
 * runtime's own work.
 */
#pragma once

#include "runtime/core/files.h"
#include "tests/bench/measure.h"

#include <sqlite3.h>

/// Reads every cell that a statement gives through SQLite's own interface, over a connection like the runtime's, and keeps nothing.
inline double seconds_of_plain_reading(const QString &statement)
{
    sqlite3 *database = nullptr;
    sqlite3_open_v2(qPrintable(rt::path("database/vorn.db")), &database, SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX, nullptr);
    sqlite3_stmt *rows = nullptr;
    sqlite3_prepare_v2(database, statement.toUtf8().constData(), -1, &rows, nullptr);
    const int columns = sqlite3_column_count(rows);
    qint64 sum = 0;
    const double seconds = median_seconds_of([&] {
        while (sqlite3_step(rows) == SQLITE_ROW) {
            for (int i = 0; i < columns; ++i) {
                const int type = sqlite3_column_type(rows, i);
                if (type == SQLITE_INTEGER) sum += sqlite3_column_int64(rows, i);
                // NULL cells match neither type, which matters here: their text pointer would be
                // null and must not be read.
                if (type == SQLITE_TEXT) sum += sqlite3_column_text(rows, i)[0] + sqlite3_column_bytes(rows, i);
            }
        }
        sqlite3_reset(rows);
    });
    // A statement that fails to prepare gives no columns and no rows, so the sum stays 0 and the
    // failure shows here.
    EXPECT_NE(sum, 0);
    sqlite3_finalize(rows);
    sqlite3_close(database);
    return seconds;
}
