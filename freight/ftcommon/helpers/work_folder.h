#pragma once

#include "runtime/core/files.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>

#include <unistd.h>

/// The user's own among a program's work folders ("temp/hub"): an installation may be shared.
inline QString own_work_folder(const QString &of_program) { return of_program + "-" + QString::number(::getuid()); }

/// Makes a folder for files that hold invoices: nobody but the user can read them.
inline bool make_closed_folder(const QString &name)
{
    if (!rt::make_folder(name)) return false;
    QFile::setPermissions(rt::path(name), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner); // as far as the drive knows rights
    return true;
}

/// A program fills and empties its work folder, but not the folder that a link in its place leads to.
inline void remove_link(const QString &name)
{
    if (QFileInfo(rt::path(name)).isSymLink()) rt::remove_file(name);
}

inline bool make_work_folder(const QString &name)
{
    remove_link(name);
    rt::share_as_folder_above("temp"); // which an earlier version had made for one user
    return make_closed_folder(name);
}

inline void remove_work_folder(const QString &name)
{
    remove_link(name);
    QDir(rt::path(name)).removeRecursively();
}
