/*
 * Makes folders and files with the owner's rights in the creating call itself, so there is no
 * moment with wider ones. The second look accepts what another process made in between.
 */
#include "outside/switchboard/private_files.h"

#include "runtime/core/files.h"

#include <QDir>
#include <QFile>

bool make_private_folder(const QString &name)
{
    return rt::folder_exists(name) || QDir().mkdir(rt::path(name), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner)
        || rt::folder_exists(name);
}

bool make_private_file(const QString &name)
{
    QFile file(rt::path(name));
    return file.exists() || file.open(QIODevice::NewOnly, QFile::ReadOwner | QFile::WriteOwner) || file.exists();
}

bool write_private_file(const QString &name, const QByteArray &content) { return make_private_file(name) && rt::write_file(name, content); }
