#include "runtime/core/turn.h"

#include "runtime/core/files.h"

#include <QFile>
#include <QFileInfo>

#include <sched.h>
#include <sys/stat.h>
#include <system_error>
#include <thread>

namespace rt {

/// A pipe, say, which another user has put there: whoever reads it waits for ever.
static bool is_no_lock(const QString &file)
{
    struct stat its = {};
    return ::lstat(QFile::encodeName(file).constData(), &its) == 0 && !S_ISREG(its.st_mode);
}

/// Only who may write a lock that was left can remove it: the group that works in its folder, and no stranger.
static void share_new_files_as(const QString &folder)
{
    struct stat its = {};
    if (::stat(QFile::encodeName(folder).constData(), &its) == 0 && (its.st_mode & S_ISGID)) ::umask((~its.st_mode & S_IRWXG) | S_IRWXO);
}

turn::turn(const QString &lock_file) : lock_(path(lock_file))
{
    constexpr int patience_ms = 300'000;
    const QString file = lock_.fileName(), second = file + ".rmlock"; // which the toolkit takes to remove a lock that was left
    if (is_no_lock(file) || is_no_lock(second)) return;
    const auto wait = [&] { lock_.tryLock(patience_ms); };
    try { // the program's own rights for new files stay as they are, however long this takes
        std::thread([&] {
            if (::unshare(CLONE_FS) == 0) share_new_files_as(QFileInfo(file).path());
            wait();
        }).join();
    } catch (const std::system_error &) { // the machine has no thread left
        wait();
    }
}

} // namespace rt
