/*
 * Judges a text while it is being typed, by the signs of its mask. A mask with any of the letters
 * y, m, d, h or s takes the date and time path, which may first rewrite the text; others are
 * checked as numbers. Short texts count as Acceptable, so nobody is stopped halfway.
 */
#include "mask.h"

#include <algorithm>

namespace rt {

namespace {

bool is_place(QChar character)
{
    return QString("ymdhs").contains(character, Qt::CaseInsensitive);
}

bool is_digit(QChar character)
{
    return character >= '0' && character <= '9';
}

} // namespace

bool is_moment_mask(const QString &pattern)
{
    return std::ranges::any_of(pattern, is_place);
}

bool is_digit_mask(const QString &pattern)
{
    // Without the first test an empty pattern would pass, with 0 equal to 0.
    return !pattern.isEmpty() && pattern.count('#') == pattern.size();
}

QValidator::State mask_validator::validate(QString &text, int &cursor) const
{
    if (!is_moment_mask(pattern_)) return fits_number(text) ? Acceptable : Invalid;
    // Separators are added only while typing at the end; an edit further in is just checked.
    if (cursor == text.size()) {
        text = with_separators(text);
        cursor = int(text.size());
    }
    return fits_moment(text) ? Acceptable : Invalid;
}

bool mask_validator::fits_moment(const QString &text) const
{
    return text.size() <= pattern_.size()
        && std::ranges::all_of(text, [this](QChar one) { return is_digit(one) || (!is_place(one) && pattern_.contains(one)); });
}

bool mask_validator::fits_number(const QString &text) const
{
    const auto places_in = [](const QString &part) { return part.count('#') + part.count('0'); };
    const QString whole = pattern_.section('.', 0, 0), fraction = pattern_.section('.', 1, 1);
    QString digits = text;
    if (!is_digit_mask(pattern_)) {
        digits.remove(',');
        if (digits.startsWith('-')) digits.remove(0, 1);
    }
    // Takes all behind the first point, so a second point stays in and fails the digit test.
    const QString typed_fraction = digits.section('.', 1);
    const QString typed_whole = digits.section('.', 0, 0);
    if (digits.contains('.') && fraction.isEmpty()) return false;
    // "###,##0.00" has 6 places before the point and 2 behind: "1234567" is refused.
    return std::ranges::all_of(typed_whole + typed_fraction, is_digit) && typed_whole.size() <= places_in(whole)
        && typed_fraction.size() <= places_in(fraction);
}

/// "201506" typed into "yyyy-mm-dd" becomes "2015-06", "2015-6-" becomes "2015-06-".
QString mask_validator::with_separators(const QString &typed) const
{
    // Separators are put before a digit, not after one, so a backspace over the last one holds. In
    // "2015-6-" the second "-" comes at length 6, where the mask has a letter and then "-": the 6
    // gets its zero.
    QString text;
    for (const QChar one : typed) {
        if (is_digit(one))
            while (text.size() < pattern_.size() && !is_place(pattern_[text.size()])) text += pattern_[text.size()];
        else if (text.size() + 1 < pattern_.size() && pattern_[text.size() + 1] == one && is_place(pattern_[text.size()]))
            text.insert(text.size() - 1, '0');
        text += one;
    }
    return text;
}

} // namespace rt
