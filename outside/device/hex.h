#pragma once

#include <QByteArray>

namespace device {

/// Exactly `width` capital digits, with zeros in front; "F" throughout when the number does not fit.
QByteArray hex_number(quint64 number, int width);
/// Exactly `width` digits: cut after the last whole character that fits, filled up with blanks.
QByteArray hex_text(const QByteArray &gbk, int width);
/// The number that the leading digits give, 0 when there are none.
quint64 from_hex(const QByteArray &digits);

bool is_digits(const QByteArray &text); ///< decimal ones only

inline QByteArray eight_digits(qint64 number) { return QByteArray::number(number).rightJustified(8, '0'); }

/// Characters of a text with fixed places, counted from 1.
inline QByteArray field(const QByteArray &text, int position, int length) { return text.mid(position - 1, length); }

} // namespace device
