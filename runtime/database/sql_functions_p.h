#pragma once

struct sqlite3;

namespace rt::sql {

/// Gives a connection the function `kind_mask`.
int add_functions(sqlite3 *database);

} // namespace rt::sql
