#pragma once

#include <QString>

namespace rt {

/// Settings files are INI files in GBK, read afresh at each call. A value is all that follows "=",
/// without blanks at its ends; writing changes that one line and keeps every other as it is.
QString read_setting(const QString &file, const QString &section, const QString &key, const QString &otherwise = {});
bool write_setting(const QString &file, const QString &section, const QString &key, const QString &value);

} // namespace rt
