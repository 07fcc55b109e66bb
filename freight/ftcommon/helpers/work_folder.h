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

/// An earlier version made it for its first user alone. He opens it to those who share the installation; for another one of
/// them it gives way to a new one.
inline void open_to_all(const QString &name)
{
    rt::share_as_folder_above(name);
    const QFileInfo its(rt::path(name));
    if (its.isDir() && !its.isWritable()) QDir().rename(its.filePath(), its.filePath() + "-" + QString::number(its.ownerId()));
}

inline bool make_work_folder(const QString &name)
{
    remove_link(name);
    open_to_all("temp");
    return make_closed_folder(name);
}

inline void remove_work_folder(const QString &name)
{
    remove_link(name);
    QDir(rt::path(name)).removeRecursively();
}
