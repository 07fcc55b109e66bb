#include "tests/failing_drive.h"

#include <QFile>
#include <QFileInfo>

#include <cerrno>
#include <sys/syscall.h>
#include <unistd.h>

static QString failing_folder;

failing_drive::failing_drive(const QString &folder) { failing_folder = QFileInfo(folder).canonicalFilePath(); }

failing_drive::~failing_drive() { failing_folder.clear(); }

static int synced(long how, int file)
{
    const QString name = QFile::symLinkTarget("/proc/self/fd/" + QString::number(file));
    if (failing_folder.isEmpty() || !(name + "/").startsWith(failing_folder + "/")) return int(::syscall(how, file));
    errno = ENOSPC;
    return -1;
}

// The program's own functions go before those of the C library, also for the libraries that it uses.
extern "C" int fsync(int file) { return synced(SYS_fsync, file); }
extern "C" int fdatasync(int file) { return synced(SYS_fdatasync, file); }
