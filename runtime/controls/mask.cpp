#include "runtime/controls/mask_p.h"

#include "runtime/core/text.h"

#include <QLineEdit>

#include <algorithm>

namespace rt {

namespace {

bool is_place(QChar character) { return QString("ymdhs").contains(character, Qt::CaseInsensitive); }

bool is_digit(QChar character) { return character >= '0' && character <= '9'; }

bool is_latin(QChar character) { return character.isLetter() && character < QChar(128); }

/// What an input method's full-width sign stands for.
QChar plain_sign(QChar character)
{
    if (character == u'。') return '.';
    return character >= u'！' && character <= u'～' ? QChar(character.unicode() - u'！' + '!') : character;
}

bool adorns_number(QChar character) { return character.isSpace() || character == ',' || character.category() == QChar::Symbol_Currency; }

/// Cells that were copied together have a line break or a tab between them. The one that ends a copied cell, which has
/// just come in before the cursor, parts it from nothing.
bool holds_two_cells(const QString &text, int cursor)
{
    bool has_digit = false, has_ended = false;
    for (const QChar one : text.left(cursor).trimmed() + text.mid(cursor)) {
        if (is_digit(one) && has_ended) return true;
        has_digit = has_digit || is_digit(one);
        has_ended = has_digit && (has_ended || (one.isSpace() && one.category() != QChar::Separator_Space));
    }
    return false;
}

/// The cursor stays behind what it stood behind.
template <class Test>
void drop(QString &text, int &cursor, Test unwanted)
{
    cursor -= int(std::count_if(text.cbegin(), text.cbegin() + std::min<qsizetype>(cursor, text.size()), unwanted));
    text.removeIf(unwanted);
}

} // namespace

/// What is too much goes from the end of what has just come in, which is before the cursor.
QValidator::State line_validator::validate(QString &text, int &cursor) const
{
    const qsizetype behind_cursor = text.size() - cursor;
    text = one_line(text);
    qsizetype end = std::clamp<qsizetype>(text.size() - behind_cursor, 0, text.size());
    cursor = int(end);
    if (limit <= 0 || text.size() <= limit) return Acceptable;

    const qsizetype surplus = text.size() - limit;
    if (end < surplus) end = text.size();
    const qsizetype kept = end - surplus - text[end - surplus].isLowSurrogate();
    text.remove(kept, end - kept);
    cursor = std::min(cursor, int(kept));
    return Acceptable;
}

void keep_to_line(QLineEdit &field, int limit)
{
    const QValidator *old = field.validator();
    auto *validator = new line_validator(&field);
    validator->limit = limit;
    field.setValidator(validator);
    delete old;
}

bool is_moment_mask(const QString &pattern) { return std::ranges::any_of(pattern, is_place); }

bool is_digit_mask(const QString &pattern) { return !pattern.isEmpty() && pattern.count('#') == pattern.size(); }

mask_validator::mask_validator(const QString &pattern, QObject *parent) : line_validator(parent), pattern_(pattern)
{
    if (!is_moment_mask(pattern)) return;
    for (qsizetype i = 0; i < pattern.size(); ++i) {
        if (!is_place(pattern[i]))
            parts_.back().behind += pattern[i];
        else if (i > 0 && pattern[i] == pattern[i - 1])
            ++parts_.back().digits;
        else
            parts_.push_back({1, {}});
    }
}

QValidator::State mask_validator::validate(QString &text, int &cursor) const
{
    if (pattern_.isEmpty()) return line_validator::validate(text, cursor);
    std::ranges::transform(text, text.begin(), plain_sign);
    if (parts_.empty() && holds_two_cells(text, cursor)) return Invalid;
    line_validator::validate(text, cursor);
    if (std::ranges::any_of(text, is_latin)) return Invalid; // left out, one typed over marked digits would wipe them
    if (is_digit_mask(pattern_)) return validate_digits(text, cursor);
    if (parts_.empty()) return validate_number(text, cursor);
    arrange_moment(text, cursor);
    return Acceptable;
}

bool mask_validator::is_full(const QString &text) const
{
    return text.size() == pattern_.size() && (!parts_.empty() || is_digit_mask(pattern_));
}

/// What is pasted may hold blanks and hyphens.
QValidator::State mask_validator::validate_digits(QString &text, int &cursor) const
{
    drop(text, cursor, [](QChar one) { return !is_digit(one); });
    return text.size() <= pattern_.size() ? Acceptable : Invalid;
}

QValidator::State mask_validator::validate_number(QString &text, int &cursor) const
{
    if (!text.isEmpty() && std::ranges::all_of(text, adorns_number)) return Invalid; // a blank would wipe marked digits
    drop(text, cursor, adorns_number);
    return fits_number(text) ? Acceptable : Invalid;
}

bool mask_validator::fits_number(const QString &text) const
{
    const auto places_in = [](const QString &part) { return part.count('#') + part.count('0'); };
    const QString whole = pattern_.section('.', 0, 0), fraction = pattern_.section('.', 1, 1);
    QString digits = text;
    if (digits.startsWith('-')) digits.remove(0, 1);
    const QString typed_fraction = digits.section('.', 1);
    const QString typed_whole = digits.section('.', 0, 0);
    if (digits.contains('.') && fraction.isEmpty()) return false;
    return std::ranges::all_of(typed_whole + typed_fraction, is_digit) && typed_whole.size() <= places_in(whole)
        && typed_fraction.size() <= places_in(fraction);
}

/// A digit typed into a full part takes the place of the one behind it; "2015-6-" becomes "2015-06".
void mask_validator::arrange_moment(QString &text, int &cursor) const
{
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
    typed.resize(std::max(parts_.size(), typed.size()));

    QString surplus; // of the part before
    bool went_along = false;
    for (std::size_t i = 0; i < parts_.size(); ++i) {
        QString &part = typed[i];
        const qsizetype most = parts_[i].digits;
        if (at == i && !went_along) offset += surplus.size();
        part.prepend(surplus);
        if (at == i && offset <= most && part.size() == most + 1) part.remove(offset, 1);
        surplus = part.mid(most);
        part.truncate(most);
        went_along = at == i && offset > most;
        if (went_along) ++at, offset -= most;
        if (at > i && most == 2 && part.size() == 1) part.prepend('0');
    }
    cursor = int(join(typed, at, offset, text));
}

qsizetype mask_validator::join(const std::vector<QString> &typed, std::size_t at, qsizetype offset, QString &text) const
{
    text.clear();
    qsizetype cursor = -1;
    QString separators;
    for (std::size_t i = 0; i < parts_.size(); ++i) {
        if (!typed[i].isEmpty()) text += std::exchange(separators, {});
        if (at == i && !typed[i].isEmpty()) cursor = text.size() + offset;
        text += typed[i];
        separators += parts_[i].behind;
    }
    if (text.size() + separators.size() == pattern_.size()) text += separators;
    return cursor < 0 ? text.size() : cursor;
}

} // namespace rt
