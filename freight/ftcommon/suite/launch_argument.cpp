/*
 * Turns an operator's session into one text for another program and back. The text is its total
 * length in eight places, the marker and nine fields, each behind its length in four places; all
 * lengths count GBK bytes. With nine empty fields the total is 8 + 4 + 9 × 4 = 48.
 */
#include "ftcommon/suite/launch_argument.h"

#include "runtime/core/text.h"

#include <algorithm>
#include <array>

namespace {

const QByteArray marker = "VORN";
constexpr int total_width = 8, length_width = 4; ///< decimal digits, then blanks

// clang-format off
constexpr std::array fields = {
    &launch_argument::yhid,   &launch_argument::yhmc,    &launch_argument::yhkl,
    &launch_argument::yhlx,   &launch_argument::isenter, &launch_argument::fpsyzs,
    &launch_argument::bssyts, &launch_argument::skpbh,   &launch_argument::skpkl,
};
// clang-format on

QByteArray number(qsizetype value, int width) { return QByteArray::number(value).leftJustified(width, ' '); }

qint64 number_in(const QByteArray &bytes) { return rt::to_integer(QString::fromLatin1(bytes)); }

} // namespace

QString launch_argument::to_text() const
{
    QByteArray content = marker;
    for (const auto field : fields) {
        const QByteArray value = rt::to_gbk(this->*field);
        content += number(value.size(), length_width) + value;
    }
    return rt::from_gbk(number(total_width + content.size(), total_width) + content);
}

std::optional<launch_argument> launch_argument::read(const QString &text)
{
    const QByteArray bytes = rt::to_gbk(text);
    // The total covers its own eight places too, so a text cut short or lengthened is refused.
    if (bytes.size() < total_width + marker.size() || number_in(bytes.left(total_width)) != bytes.size()) return {};
    if (bytes.mid(total_width, marker.size()) != marker) return {};

    launch_argument session;
    qsizetype at = total_width + marker.size();
    for (const auto field : fields) {
        // A negative length becomes 0, since mid would take it to mean everything up to the end.
        const auto length = qsizetype(std::max<qint64>(0, number_in(bytes.mid(at, length_width))));
        at += length_width;
        session.*field = rt::from_gbk(bytes.mid(at, length));
        // Capped so that an oversized length cannot overflow `at`; past the end the remaining
        // fields come out empty.
        at += std::min(length, bytes.size());
    }
    return session;
}
