#include "runtime/core/turn.h"

#include "runtime/core/files.h"

#include <QFile>
#include <QFileInfo>

#include <fcntl.h>
#include <sys/stat.h>

namespace rt {

/// A pipe, say, which another user has put there: whoever reads it waits for ever.
static bool is_no_lock(const QString &file)
{
    struct stat its = {};
    return ::lstat(QFile::encodeName(file).constData(), &its) == 0 && !S_ISREG(its.st_mode);
}

/// Only who may write a lock that was left can remove it. It isn't opened here: closing it would end it on some network drives.
static void share_with_group(const QString &file)
{
    struct stat above = {};
    if (::stat(QFile::encodeName(QFileInfo(file).path()).constData(), &above) != 0 || !(above.st_mode & S_ISGID)) return;
    const mode_t of_group = above.st_mode & (S_IRGRP | S_IWGRP);
    ::fchmodat(AT_FDCWD, QFile::encodeName(file).constData(), S_IRUSR | S_IWUSR | of_group, AT_SYMLINK_NOFOLLOW);
}

turn::turn(const QString &lock_file) : lock_(path(lock_file))
{
    constexpr int patience_ms = 300'000;
    const QString file = lock_.fileName(), second = file + ".rmlock"; // which the toolkit takes to remove a lock that was left
    if (!is_no_lock(file) && !is_no_lock(second) && lock_.tryLock(patience_ms)) share_with_group(file);
}

} // namespace rt
