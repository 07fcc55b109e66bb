/*
 * Packs labels and texts into one string and takes them apart again by their length prefixes. The
 * label 日期, 4 bytes in GBK, becomes 4, three blanks and 日期.
 */
#include "ftcommon/spreadsheet/packed_conditions.h"

#include "runtime/core/text.h"

namespace {

constexpr int length_places = 4, longest_field = 9999;

QString field_of(const QString &text)
{
    const QString fitting = rt::gbk_left(text, longest_field);
    return QString::number(rt::gbk_length(fitting)).leftJustified(length_places) + fitting;
}

// The prefix counts GBK bytes but the string is cut in characters, so the text is found first and
// its own size is removed.
QString take_field(QString &packed)
{
    const QString text = rt::gbk_left(packed.mid(length_places), int(rt::to_integer(packed.left(length_places))));
    packed.remove(0, length_places + text.size());
    return text;
}

} // namespace

QString pack_conditions(const shown_conditions &conditions)
{
    QString packed;
    for (const shown_condition &condition : conditions) packed.prepend(field_of(condition.label) + field_of(condition.text));
    return packed;
}

shown_conditions unpack_conditions(QString packed)
{
    // Braced initialisers are evaluated from left to right, so the label is taken before the text.
    shown_conditions conditions;
    while (packed.size() > length_places) conditions.push_back({.name = {}, .label = take_field(packed), .text = take_field(packed)});
    return conditions;
}
