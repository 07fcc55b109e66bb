#include "outside/device/sealed_text.h"

#include "outside/device/hex.h"
#include "runtime/core/text.h"

#include <QMessageAuthenticationCode>

namespace device {

namespace {

constexpr char marker[] = "VX01";
constexpr int head_length = 33;
constexpr int check_length = 32;

QByteArray check_value(const QByteArray &text, const QByteArray &secret)
{
    const QByteArray code = QMessageAuthenticationCode::hash(text, secret, QCryptographicHash::Sha256);
    return code.toHex().toUpper().left(check_length);
}

QByteArray written(const sealed_text::lines &payload)
{
    QStringList lines;
    for (const auto &[name, value] : payload) lines << name + "=" + value;
    return rt::to_gbk(lines.join('\n')).toHex().toUpper();
}

sealed_text::lines read(const QByteArray &payload)
{
    sealed_text::lines lines;
    for (const QString &line : rt::from_gbk(QByteArray::fromHex(payload)).split('\n')) {
        const auto equals = line.indexOf('=');
        lines.emplace_back(line.left(equals), line.mid(equals + 1));
    }
    return lines;
}

} // namespace

QString sealed_text::value(const QString &name) const
{
    for (const auto &[known, value] : payload)
        if (known == name) return value;
    return {};
}

QByteArray seal(text_kind kind, const QString &disk, int invoice_kind, quint32 serial, const sealed_text::lines &payload,
                const QByteArray &secret)
{
    const QByteArray body = written(payload);
    const QByteArray text = marker + QByteArray(1, char(kind)) + disk.toLatin1() + hex_number(invoice_kind, 2) + hex_number(serial, 8)
                          + hex_number(body.size(), 6) + body;
    return text + check_value(text, secret);
}

std::optional<sealed_text> unseal(const QByteArray &text, const QByteArray &secret)
{
    if (!text.startsWith(marker) || text.size() < head_length + check_length) return {};
    const auto checked = head_length + qsizetype(from_hex(field(text, 28, 6)));
    if (text.size() < checked + check_length) return {};
    if (text.mid(checked, check_length) != check_value(text.left(checked), secret)) return {};

    return sealed_text {.kind = text_kind(text[4]),
                        .disk = field(text, 6, 12),
                        .invoice_kind = int(from_hex(field(text, 18, 2))),
                        .serial = quint32(from_hex(field(text, 20, 8))),
                        .payload = read(text.mid(head_length, checked - head_length)),
                        .length = checked + check_length};
}

} // namespace device
