#pragma once

#include "runtime/core/files.h"

#include <QFile>

/// Work files hold invoices, and some stay when an exchange fails: nobody but the user can read them.
inline bool make_work_folder(const QString &name)
{
    if (!rt::make_folder(name)) return false;
    QFile::setPermissions(rt::path(name), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner); // as far as the drive knows rights
    return true;
}
