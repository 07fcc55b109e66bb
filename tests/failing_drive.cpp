/*
 * Takes the place of fsync and fdatasync in the whole test program, so that a sync under the
 * chosen folder fails as on a full disk, while any other goes on to the kernel.
 */
#include "tests/failing_drive.h"

#include <QFile>
#include <QFileInfo>

#include <cerrno>
#include <sys/syscall.h>
#include <unistd.h>

// Shared by all drives: a second one replaces the first, and the end of either ends the failing.
static QString failing_folder;
static failing_drive::loss lost;

failing_drive::failing_drive(const QString &folder, loss of)
{
    // Links are resolved because /proc names open files by their real path. A folder that does not
    // exist gives an empty name, and then nothing fails.
    failing_folder = QFileInfo(folder).canonicalFilePath();
    lost = of;
}

failing_drive::~failing_drive() { failing_folder.clear(); }

static bool is_lost(const QString &name)
{
    if (failing_folder.isEmpty()) return false;
    return name == failing_folder || (lost == failing_drive::loss::all && name.startsWith(failing_folder + "/"));
}

static int synced(long how, int file)
{
    // The kernel is called directly, since fsync() here would lead back into this function.
    if (!is_lost(QFile::symLinkTarget("/proc/self/fd/" + QString::number(file)))) return int(::syscall(how, file));
    errno = ENOSPC;
    return -1;
}

// The program's own functions go before those of the C library, also for the libraries that it uses.
extern "C" int fsync(int file) { return synced(SYS_fsync, file); }
extern "C" int fdatasync(int file) { return synced(SYS_fdatasync, file); }
