/*
 * Brings the text of a field with a mask or a limit into shape while it is entered. The
 * constructor splits the mask of a date or time into `parts_`; where these stay empty, the mask is
 * one of digits or of a number, and the methods branch on that. `validate()` cleans a text with
 * `readable()`, has `arrange_moment()` sort the digits into their parts and `join()` put the
 * separators back, and moves the cursor along. The other questions, such as `fills_mask()`, are
 * answered without changing the text.
 */
#include "runtime/controls/mask_p.h"

#include "runtime/core/text.h"

#include <QRegularExpression>

#include <algorithm>
#include <numeric>

namespace rt {

namespace {

bool is_place(QChar character) { return QString("ymdhs").contains(character, Qt::CaseInsensitive); }

// Only ASCII digits, unlike `QChar::isDigit()`; full-width ones count once `plain_sign()` has
// turned them into these.
bool is_digit(QChar character) { return character >= '0' && character <= '9'; }

bool is_latin(QChar character) { return character.isLetter() && character < QChar(128); }

/// What an input method's full-width sign stands for.
QChar plain_sign(QChar character)
{
    // Lies outside the full-width block, whose signs stand in the same order as ASCII from "!" to
    // "~" and need only be shifted.
    if (character == u'。') return '.';
    return character >= u'！' && character <= u'～' ? QChar(character.unicode() - u'！' + '!') : character;
}

bool adorns_number(QChar character) { return character.isSpace() || character.category() == QChar::Symbol_Currency; }

/// Also where it makes none: who leaves the field is told then.
bool is_part_of_number(QChar character) { return is_digit(character) || QString(",.- ").contains(character); }

// True for an empty text too, so a number without decimals passes.
bool holds_digits_alone(const QString &text) { return std::ranges::all_of(text, is_digit); }

/// Cells that were copied together have a line break or a tab between them.
bool holds_two_cells(const QString &text)
{
    // A digit is needed on both sides of the break: "12\n", a single cell with its line end,
    // passes, while "12\t5" does not.
    static const QRegularExpression two_cells(R"([0-9][^0-9]*[\t\n\v\f\r\x{2028}\x{2029}][^0-9]*[0-9])");
    return two_cells.match(text).hasMatch();
}

QStringList groups_of_digits(const QString &text)
{
    static const QRegularExpression separators("[^0-9]+");
    return text.split(separators, Qt::SkipEmptyParts);
}

} // namespace

bool is_moment_mask(const QString &pattern) { return std::ranges::any_of(pattern, is_place); }

bool is_digit_mask(const QString &pattern) { return !pattern.isEmpty() && pattern.count('#') == pattern.size(); }

// "yyyy-mm-dd" gives the parts {4, "-"}, {2, "-"} and {2, ""}. A change of letter starts a part
// even without a separator, so "hhmm" makes two.
entry_validator::entry_validator(const entry_rules &rules, QObject *parent) : QValidator(parent), rules_(rules), longest_(rules.limit)
{
    const QString &mask = rules.mask;
    if (!is_moment_mask(mask)) return;
    for (qsizetype i = 0; i < mask.size(); ++i) {
        if (!is_place(mask[i]))
            parts_.back().behind += mask[i];
        else if (i > 0 && mask[i] == mask[i - 1])
            ++parts_.back().digits;
        else
            parts_.push_back({1, {}});
    }
}

bool entry_validator::is_number() const { return !rules_.mask.isEmpty() && parts_.empty() && !is_digit_mask(rules_.mask); }

qsizetype entry_validator::decimals() const { return rules_.mask.section('.', 1).size(); }

// `Invalid` makes the line edit take the change back. Incomplete texts are `Acceptable` rather
// than `Intermediate`, because `QLineEdit` would hold back `editingFinished` for those.
QValidator::State entry_validator::validate(QString &text, int &cursor) const
{
    if (rules_.upper_case) text = text.toUpper();
    if (rules_.mask.isEmpty()) {
        keep_to_limit(text, cursor);
        return Acceptable;
    }
    // Stays untouched, so that "-", "1." and blanks survive while a number is being typed;
    // decimals are not counted here.
    if (is_number() && std::ranges::all_of(text, is_part_of_number)) return Acceptable;
    const QString read = readable(text);
    if (read.isEmpty() && !text.isEmpty()) return Invalid; // left out, what was typed over marked digits would wipe them
    if (read != text) {
        // What stood before the cursor is read by itself to find its new place: under a mask of
        // digits, "12-" with the cursor at 3 becomes "12" with the cursor at 2.
        cursor = int(readable(text.left(cursor)).size());
        text = read;
    }
    if (!parts_.empty()) arrange_moment(text, cursor);
    return parts_.empty() && !is_number() && text.size() > rules_.mask.size() ? Invalid : Acceptable;
}

/// What is too much goes from the end of what has just come in, which is before the cursor.
void entry_validator::keep_to_limit(QString &text, int &cursor) const
{
    // Counted from the end, since `one_line()` may change the length.
    const qsizetype behind_cursor = text.size() - cursor;
    text = one_line(text);
    qsizetype end = std::clamp<qsizetype>(text.size() - behind_cursor, 0, text.size());
    cursor = int(end);
    if (longest_ <= 0 || text.size() <= longest_) return;

    const qsizetype surplus = text.size() - longest_;
    // With less before the cursor than has to go, the cut is made at the end of the text instead.
    if (end < surplus) end = text.size();
    // With a limit of 5, "abXYZcd" and the cursor behind "Z" become "abXcd" and the cursor behind
    // "X". Where the cut would split a surrogate pair, its first half goes too, leaving one less
    // than the limit.
    const qsizetype kept = end - surplus - text[end - surplus].isLowSurrogate();
    text.remove(kept, end - kept);
    cursor = std::min(cursor, int(kept));
}

// --- With a mask

QString entry_validator::readable(const QString &given) const
{
    QString text = given;
    text.removeIf([](QChar one) { return one.category() == QChar::Other_Format; }); // has no width
    // Before the test for letters, so that full-width ones are refused as well.
    std::ranges::transform(text, text.begin(), plain_sign);
    if (holds_two_cells(text) || std::ranges::any_of(text, is_latin)) return {};
    if (!parts_.empty()) return holds_two_moments(text) ? QString() : one_line(text);
    if (is_digits()) {
        const QStringList groups = groups_of_digits(text);
        return groups.size() == 1 ? groups[0] : QString(); // two numbers make none
    }

    // Would be stripped to nothing below, and that means unreadable.
    if (text == " ") return text;
    while (!text.isEmpty() && adorns_number(text.front())) text.remove(0, 1);
    while (!text.isEmpty() && adorns_number(text.back())) text.chop(1);
    const QString fraction = text.section('.', 1);
    // Surplus decimals are cut, not rounded: with two allowed, "12.345" becomes "12.34".
    if (fraction.size() > decimals() && holds_digits_alone(fraction)) text.chop(fraction.size() - decimals());
    return std::ranges::all_of(text, is_part_of_number) ? text : QString();
}

/// A date may have a time of day behind it.
bool entry_validator::holds_two_moments(const QString &text) const
{
    // "2015-06-03 10:30" has five groups for three parts, yet is one date; `arrange_moment()`
    // drops the time.
    const bool has_time = rules_.mask.contains('y') && is_time(text.trimmed().section(' ', 1));
    return !has_time && groups_of_digits(text).size() > qsizetype(parts_.size());
}

// For "yyyy-mm-dd" both "20150603" and "2015-6-3" are whole, but "15-6-3" is not, as a part of
// four digits needs all four. Groups behind the last part are ignored.
bool entry_validator::fills_mask(const QString &typed) const
{
    if (is_number()) return false;
    if (parts_.empty()) return typed.size() == rules_.mask.size();
    const QStringList groups = groups_of_digits(typed);
    const auto digits = [](qsizetype sum, const part &one) { return sum + one.digits; };
    if (groups.size() == 1) return groups[0].size() == std::accumulate(parts_.begin(), parts_.end(), qsizetype(0), digits);
    if (groups.size() < qsizetype(parts_.size())) return false;
    return std::ranges::equal(parts_, groups.first(parts_.size()), [](const part &one, const QString &group) {
        return one.digits == 4 ? group.size() == 4 : group.size() <= one.digits;
    });
}

bool entry_validator::has_room_for(const QString &whole) const
{
    // Surplus digits move on to the next part there, so length is no obstacle.
    if (!parts_.empty()) return true;
    if (!is_number()) return whole.size() <= rules_.mask.size();
    const QString fraction = whole.section('.', 1);
    return !holds_digits_alone(fraction) || fraction.size() <= decimals();
}

bool entry_validator::is_sign_there(const QString &typed, const QString &behind) const
{
    return behind.startsWith(typed) || (!parts_.empty() && !behind.isEmpty() && !is_digit(behind[0]));
}

bool entry_validator::is_full(const QString &text) const { return !is_number() && text.size() == rules_.mask.size(); }

/// A digit typed into a full part takes the place of the one behind it; "2015-6-" becomes "2015-06".
void entry_validator::arrange_moment(QString &text, int &cursor) const
{
    // Any sign but a blank ends a part, so "2015年6月3日" is split into "2015", "6", "3" and an empty
    // rest.
    std::vector<QString> typed(1);
    std::size_t at = 0; // the part that the cursor is in, and how far
    qsizetype offset = 0;
    for (qsizetype i = 0; i < text.size(); ++i) {
        if (is_digit(text[i]))
            typed.back() += text[i];
        else if (text[i] != ' ')
            typed.emplace_back();
        if (i + 1 == cursor) at = typed.size() - 1, offset = typed.back().size();
    }
    // Now each part of the mask has an entry, even if empty; entries beyond the mask are ignored
    // below.
    typed.resize(std::max(parts_.size(), typed.size()));

    QString surplus; // of the part before
    bool went_along = false;
    for (std::size_t i = 0; i < parts_.size(); ++i) {
        QString &part = typed[i];
        const qsizetype most = parts_[i].digits;
        // Digits pushed in from the part before move the cursor right, unless it came over with
        // them and `offset` counts them already.
        if (at == i && !went_along) offset += surplus.size();
        part.prepend(surplus);
        // With 9 typed behind the 2 of "2015", "29015" loses the 0 behind the cursor and becomes
        // "2915".
        if (at == i && offset <= most && part.size() == most + 1) part.remove(offset, 1);
        // "20156" leaves "2015" here and hands "6" to the next part, and the cursor goes with it.
        surplus = part.mid(most);
        part.truncate(most);
        went_along = at == i && offset > most;
        if (went_along) ++at, offset -= most;
        if (at > i && most == 2 && part.size() == 1) part.prepend('0');
    }
    cursor = int(join(typed, at, offset, text));
}

qsizetype entry_validator::join(const std::vector<QString> &typed, std::size_t at, qsizetype offset, QString &text) const
{
    text.clear();
    qsizetype cursor = -1;
    QString separators;
    for (std::size_t i = 0; i < parts_.size(); ++i) {
        // Separators wait until a part with digits follows, so a text that ends early has none at
        // its end and can be deleted backwards.
        if (!typed[i].isEmpty()) text += std::exchange(separators, {});
        if (at == i) cursor = text.size() + separators.size() + offset;
        text += typed[i];
        separators += parts_[i].behind;
    }
    // A separator behind the last part appears only once the text is complete with it.
    if (text.size() + separators.size() == rules_.mask.size()) text += separators;
    // "206-" stays, or the year would take its missing digit from the month.
    const bool follows_short = at > 0 && at < parts_.size() && typed[at].isEmpty() && typed[at - 1].size() % parts_[at - 1].digits > 0;
    if (follows_short && text.endsWith(typed[at - 1])) text += parts_[at - 1].behind;
    // The cursor is unset if it was behind the last part, and may point past separators that were
    // held back.
    return cursor < 0 ? text.size() : std::min(cursor, text.size());
}

} // namespace rt
