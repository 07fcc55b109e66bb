#include "runtime/core/turn.h"

#include "runtime/core/files.h"

#include <QFile>

#include <sys/stat.h>

namespace rt {

/// A pipe, say, which another user has put there: whoever reads it waits for ever.
static bool is_no_lock(const QString &file)
{
    struct stat its = {};
    return ::lstat(QFile::encodeName(file).constData(), &its) == 0 && !S_ISREG(its.st_mode);
}

turn::turn(const QString &lock_file) : lock_(path(lock_file))
{
    constexpr int patience_ms = 300'000;
    const QString file = lock_.fileName(), second = file + ".rmlock"; // which the toolkit takes to remove a lock that was left
    if (!is_no_lock(file) && !is_no_lock(second)) lock_.tryLock(patience_ms);
}

} // namespace rt
