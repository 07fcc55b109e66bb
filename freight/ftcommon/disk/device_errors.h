#pragma once

#include <QStringList>

inline constexpr int tax_control_disk = 0, transfer_disk = 1; ///< what `ai_type` is

/// "税控盘", "传输盘", or either for any other type.
QString disk_name(int ai_type);
/// What a disk's error code says about the failed command that `operation` names.
QString device_error_text(int ai_type, const QString &operation, const QString &code);
/// Why the two texts of `of_public_getclock` are no day and time; "" when they are.
QString clock_fault(const QString &shown, const QString &raw);
/// Tells the operator of days whose invoices the disk did not give; nothing when there are none.
void tell_unread_days(const QStringList &days);
