#pragma once

#include <QString>

/// While it lives, the drive under a folder takes every write and then refuses to keep it, as a full network drive does:
/// only a sync tells. Or it keeps all but the folder's own list of names.
/// The test program that is to have it compiles failing_drive.cpp.
class failing_drive
{
public:
    enum class loss { all, names };
    explicit failing_drive(const QString &folder, loss of = loss::all);
    ~failing_drive();
    failing_drive(const failing_drive &) = delete;
};
