#pragma once

#include <QString>

namespace rt {

/// Settings files are INI files in GBK, read afresh at each call. A value is all that follows "=",
/// without blanks at its ends; writing changes that one line and keeps every other as it is.
QString read_setting(const QString &file, const QString &section, const QString &key, const QString &otherwise = {});
/// Whether the value would come back as it is: not with a character that GBK lacks, say.
bool is_storable_setting(const QString &value);
/// False also for a value that is not storable.
bool write_setting(const QString &file, const QString &section, const QString &key, const QString &value);
/// Finds out by writing the file as it stands.
bool can_write_settings(const QString &file);

} // namespace rt
