#include "outside/device/hex.h"

#include <algorithm>
#include <charconv>

namespace device {

namespace {

bool is_lead_byte(char byte) { return static_cast<unsigned char>(byte) > 0x80; }

/// The length of the longest beginning within `most` bytes that cuts no GBK character.
qsizetype whole_length(const QByteArray &gbk, qsizetype most)
{
    qsizetype length = 0;
    while (length < gbk.size()) {
        const qsizetype next = length + (is_lead_byte(gbk[length]) ? 2 : 1);
        if (next > most) break;
        length = next;
    }
    return qMin(length, gbk.size());
}

} // namespace

QByteArray hex_number(quint64 number, int width)
{
    const QByteArray digits = QByteArray::number(number, 16).toUpper();
    return digits.size() > width ? QByteArray(qMax(width, 0), 'F') : digits.rightJustified(width, '0');
}

QByteArray hex_text(const QByteArray &gbk, int width)
{
    if (width < 1) return {};
    QByteArray digits = gbk.left(whole_length(gbk, width / 2)).toHex().toUpper();
    while (digits.size() < width) digits += "20";
    return digits.left(width);
}

quint64 from_hex(const QByteArray &digits)
{
    quint64 number = 0;
    const auto read = std::from_chars(digits.begin(), digits.end(), number, 16);
    return read.ec == std::errc::result_out_of_range ? ~quint64(0) : number;
}

bool is_digits(const QByteArray &text)
{
    return std::ranges::all_of(text, [](char character) { return character >= '0' && character <= '9'; });
}

} // namespace device
