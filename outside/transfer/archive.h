#pragma once

#include <QByteArray>
#include <QStringList>

#include <optional>
#include <vector>

/// Zip archives.
namespace archive {

struct entry
{
    QString name;
    QByteArray content {};
    int mode = 0100644; ///< kind and rights, as `stat` tells them
};

/// Empty when it can't be made.
QByteArray packed(const std::vector<entry> &entries);
/// The content of the file with that name, of the first one without a name; nothing when it is missing, damaged or larger.
std::optional<QByteArray> file_in(const QByteArray &zip, const QString &name, qint64 most_bytes);

/// Of its files and folders, as `unpack` finds their places; nothing when it is damaged.
std::optional<QStringList> names_in(const QString &zip_file);

/// Writes all files beside their targets and then puts them in place, the descriptors when the drive has all others: an
/// upgrade that breaks off is made again, and a running program keeps its file. An archive that reaches out of the folder
/// or is larger changes nothing.
bool unpack(const QString &zip_file, const QString &folder, const QString &password, qint64 most_bytes);

} // namespace archive
