#pragma once

#include <QString>

/// What a disk's error code says about the failed command that `operation` names.
QString device_error_text(int ai_type, const QString &operation, const QString &code);
