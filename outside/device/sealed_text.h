#pragma once

#include <QByteArray>
#include <QList>
#include <QString>

#include <optional>
#include <utility>

namespace device {

enum class text_kind : char {
    report_signature = 'S',
    monitoring_state = 'M',
    report_receipt = 'R',
    monitoring_data = 'C',
    purchased_sections = 'P',
    clock = 'T'
};

inline QString letter_of(text_kind kind) { return QString(QChar(char(kind))); }

/// What the tax office and the disks send each other: digits and capital letters, sealed with the taxpayer's secret.
/// Its length is readable from its head, so that texts written end to end can be taken apart.
struct sealed_text
{
    using lines = QList<std::pair<QString, QString>>;

    text_kind kind;
    QString disk; ///< number of the tax-control disk
    int invoice_kind = 0;
    quint32 serial = 0;
    lines payload {};
    qsizetype length = 0; ///< of the whole text

    QString value(const QString &name) const; ///< of the first line with this name
};

/// A clock text is for every disk of the taxpayer: it names the disk of 12 zeros and the invoice kind 0.
inline const QString any_disk = "000000000000";

QByteArray seal(text_kind kind, const QString &disk, int invoice_kind, quint32 serial, const sealed_text::lines &payload,
                const QByteArray &secret);
/// The text at the beginning; nothing when it is damaged or another taxpayer's.
std::optional<sealed_text> unseal(const QByteArray &text, const QByteArray &secret);

} // namespace device
