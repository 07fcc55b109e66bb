#pragma once

#include <QMap>
#include <QString>

#include <optional>
#include <vector>

/// The XML messages of the exchange server. Writing and reading fail only for their file, of which `ab_tip` tells the
/// operator; what a reply says is for the caller to judge.

/// The tax-control disk that a message speaks for.
struct message_sender
{
    QString skph, nsrsbh;
};

struct request_message
{
    QString id, comment;
    std::optional<message_sender> body {}; ///< without one the items stand right under the root
    std::vector<std::pair<QString, QString>> items {};
    QString encoding = "GBK";

    QByteArray text() const; ///< in GBK
    bool write(const QString &as_filename, bool ab_tip) const;
};

/// Empty where the reply is silent, or is none to that request.
struct reply_message
{
    using item_values = QMap<QString, QString>;

    QString code, message;
    item_values items;
    std::vector<item_values> notices;

    /// Takes the items from that sender's bodies, or from all when none is named.
    bool read_bodies(const QString &as_filename, const QString &id, const std::optional<message_sender> &sender, bool ab_tip);
    /// Takes the items from the sections of that name, also the list of notices and the result.
    bool read_sections(const QString &as_filename, const QString &id, const QString &section, bool ab_tip);
};

bool of_write_xml_downloadtzmx(const QString &as_filename, const QString &as_id, bool ab_tip);
bool of_read_xml_downloadtzmx(const QString &as_filename, reply_message &reply, bool ab_tip);
