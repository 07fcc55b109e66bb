#pragma once

#include "runtime/core/value.h"

#include <string_view>

struct sqlite3_stmt;
struct sqlite3_value;

/// How values stand in the database; inside the runtime only.
namespace rt::sql {

enum class column_kind { plain, money, datetime };
/// By a table column's declared type; nullptr, as for an expression, is plain.
column_kind kind_of(const char *declared_type);

/// "2012-05-01 13:45:00.123000", always that width.
QByteArray datetime_text(const QDateTime &moment);
/// Reads such a text, also without its end; an invalid day when it is no date-time.
std::pair<QDate, QTime> read_datetime(std::string_view text);

/// Throws when the column is an expression: its number may be ten-thousandths or not.
void require_declared(sqlite3_stmt *statement, int column);

std::string_view text_of(sqlite3_value *text);

int bind(sqlite3_stmt *statement, int number, const value &to);
value read(sqlite3_stmt *statement, int column, column_kind kind);

} // namespace rt::sql
