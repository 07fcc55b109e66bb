#include "runtime/database/sql_functions_p.h"

#include <QChar>

#include <sqlite3.h>

#include <algorithm>
#include <string_view>

namespace rt::sql {

namespace {

std::string_view without_trailing_blanks(const void *text, int length)
{
    std::string_view all(static_cast<const char *>(text), std::size_t(length));
    const auto last = all.find_last_not_of(' ');
    return last == all.npos ? std::string_view() : all.substr(0, last + 1);
}

bool is_continuation(char byte) { return (byte & 0xC0) == 0x80; }

/// The character that begins at `at`, in lower case; moves `at` behind it.
char32_t take_folded(std::string_view text, std::size_t &at)
{
    const auto first = static_cast<unsigned char>(text[at++]);
    if (first < 0x80) return first >= 'A' && first <= 'Z' ? first + 32 : first;
    char32_t character = first < 0xE0 ? first & 0x1F : first < 0xF0 ? first & 0x0F : first & 0x07;
    while (at < text.size() && is_continuation(text[at])) character = character << 6 | (text[at++] & 0x3F);
    return QChar::toCaseFolded(character);
}

/// Letter case and trailing blanks do not count.
int compare_plain_text(void *, int length_a, const void *bytes_a, int length_b, const void *bytes_b)
{
    const std::string_view a = without_trailing_blanks(bytes_a, length_a);
    const std::string_view b = without_trailing_blanks(bytes_b, length_b);

    const std::size_t common = std::min(a.size(), b.size());
    std::size_t at = std::size_t(std::mismatch(a.begin(), a.begin() + std::ptrdiff_t(common), b.begin()).first - a.begin());
    while (at > 0 && ((at < a.size() && is_continuation(a[at])) || (at < b.size() && is_continuation(b[at])))) --at;

    std::size_t at_a = at, at_b = at;
    while (at_a < a.size() && at_b < b.size()) {
        const char32_t from_a = take_folded(a, at_a), from_b = take_folded(b, at_b);
        if (from_a != from_b) return from_a < from_b ? -1 : 1;
    }
    return int(at_a < a.size()) - int(at_b < b.size());
}

/// kind_mask('101', '2'): whether the mask's character for that flag is "1".
void kind_mask(sqlite3_context *context, int, sqlite3_value **arguments)
{
    const auto text = [&](int number) {
        const auto *bytes = reinterpret_cast<const char *>(sqlite3_value_text(arguments[number]));
        return std::string_view(bytes ? bytes : "");
    };
    const std::string_view mask = text(0), flag = text(1);
    const bool known = flag == "0" || flag == "1" || flag == "2";
    const auto place = known ? std::size_t(flag[0] - '0') : mask.size();
    sqlite3_result_int(context, place < mask.size() && mask[place] == '1');
}

} // namespace

int add_functions(sqlite3 *database)
{
    const int result = sqlite3_create_collation(database, "plain_text", SQLITE_UTF8, nullptr, compare_plain_text);
    if (result != SQLITE_OK) return result;
    return sqlite3_create_function(database, "kind_mask", 2, SQLITE_UTF8 | SQLITE_DETERMINISTIC, nullptr, kind_mask, nullptr, nullptr);
}

} // namespace rt::sql
