#include "outside/device/hex.h"
#include "outside/device/tax_control.h"
#include "outside/switchboard/switchboard.h"

#include <algorithm>
#include <cctype>
#include <charconv>

namespace tax_control {

void Asc2Hex(const QByteArray &ascii, qint32 len, QByteArray &hex)
{
    const auto scripted = switchboard::ask("Asc2Hex", {ascii, len});
    hex = scripted ? scripted->reply : device::hex_text(ascii, len);
}

void Hex2Asc(const QByteArray &hex, QByteArray &ascii)
{
    const auto scripted = switchboard::ask("Hex2Asc", {hex});
    const auto end = std::find_if_not(hex.begin(), hex.end(), [](unsigned char digit) { return std::isxdigit(digit); });
    const auto digits = (end - hex.begin()) / 2 * 2;
    ascii = scripted ? scripted->reply : QByteArray::fromHex(hex.left(digits));
}

void Int2Hex(const QByteArray &deci, qint32 len, QByteArray &hex)
{
    const auto scripted = switchboard::ask("Int2Hex", {deci, len});
    const QByteArray magnitude = deci.startsWith('-') ? deci.mid(1) : deci;
    quint64 number = 0;
    const auto read = std::from_chars(magnitude.begin(), magnitude.end(), number);
    const bool fits = read.ec != std::errc::result_out_of_range;
    const QByteArray digits = fits ? device::hex_number(number, len) : QByteArray(qMax(len, 0), 'F');
    hex = scripted ? scripted->reply : digits;
}

void Hex2Int(const QByteArray &hex, QByteArray &deci)
{
    const auto scripted = switchboard::ask("Hex2Int", {hex});
    deci = scripted ? scripted->reply : QByteArray::number(device::from_hex(hex));
}

} // namespace tax_control
