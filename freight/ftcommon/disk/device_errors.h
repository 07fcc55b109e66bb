#pragma once

#include <QString>

/// "税控盘", "传输盘", or either for any other type.
QString disk_name(int ai_type);
/// What a disk's error code says about the failed command that `operation` names.
QString device_error_text(int ai_type, const QString &operation, const QString &code);
