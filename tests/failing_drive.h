#pragma once

#include <QString>

/// While it lives, the drive under a folder takes every write and then refuses to keep it, as a full network drive does:
/// only a sync tells. The test program that is to have it compiles failing_drive.cpp.
class failing_drive
{
public:
    explicit failing_drive(const QString &folder);
    ~failing_drive();
    failing_drive(const failing_drive &) = delete;
};
