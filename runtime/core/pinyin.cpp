/*
 * Gives Chinese characters their pinyin initial and their sorting place, both from one lookup
 * table indexed by UTF-16 unit.
 */
#include "runtime/core/text.h"

#include "runtime/core/pinyin_table_p.h"

#include <algorithm>
#include <array>
#include <memory>

namespace rt {

namespace {

struct entry
{
    char letter = 0;
    // 0 marks a character that the pinyin table lacks.
    quint16 place = 0; ///< among all Chinese characters, from 1
};
using entry_table = std::array<entry, 0x10000>;

const entry_table &entries()
{
    // Filled once, at the first call; later calls only read it.
    static const std::unique_ptr<const entry_table> entries = [] {
        auto table = std::make_unique<entry_table>();
        quint16 place = 0;
        // The order of the table is the sorting order. A character listed twice keeps its last
        // letter and place.
        for (const auto &syllable : pinyin_table)
            for (const char16_t *character = syllable.characters; *character; ++character)
                (*table)[*character] = {syllable.letter, ++place};
        return table;
    }();
    return *entries;
}

/// Chinese characters stand behind all others.
int order_of(QChar character)
{
    const int place = entries()[character.unicode()].place;
    // The offset lies above every UTF-16 unit, so the two ranges cannot mix.
    return place ? 0x10000 + place : character.unicode();
}

} // namespace

// Gives 0, not a letter, for characters outside the table.
char pinyin_initial(QChar character) { return entries()[character.unicode()].letter; }

// Where one text begins the other, the shorter comes first.
std::strong_ordering compare_chinese(const QString &a, const QString &b)
{
    return std::lexicographical_compare_three_way(a.begin(), a.end(), b.begin(), b.end(),
                                                  [](QChar x, QChar y) { return order_of(x) <=> order_of(y); });
}

} // namespace rt
