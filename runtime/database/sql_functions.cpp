/*
 * Gives an SQLite connection a scalar function that tests one place of a text of flags, so that a
 * query can filter by it.
 */
#include "runtime/database/sql_functions_p.h"

#include <sqlite3.h>

#include <string_view>

namespace rt::sql {

namespace {

/// kind_mask('101', '2'): whether the mask's character for that flag is "1".
void kind_mask(sqlite3_context *context, int, sqlite3_value **arguments)
{
    const auto text = [&](int number) {
        const auto *bytes = reinterpret_cast<const char *>(sqlite3_value_text(arguments[number]));
        return std::string_view(bytes ? bytes : "");
    };
    const std::string_view mask = text(0), flag = text(1);
    const bool known = flag == "0" || flag == "1" || flag == "2";
    // Another flag gets a place past the mask's end and so gives 0, as a null does; for '101' and
    // '2', place 2 holds '1', which gives 1.
    const auto place = known ? std::size_t(flag[0] - '0') : mask.size();
    sqlite3_result_int(context, place < mask.size() && mask[place] == '1');
}

} // namespace

int add_functions(sqlite3 *database)
{
    return sqlite3_create_function(database, "kind_mask", 2, SQLITE_UTF8 | SQLITE_DETERMINISTIC, nullptr, kind_mask, nullptr, nullptr);
}

} // namespace rt::sql
