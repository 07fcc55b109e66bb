/*
 * Finds out whether this process's locks on a file would stop another process, by forking a child
 * that asks and returns the answer as its exit status.
 */
#pragma once

#include "runtime/core/files.h"

#include <QFile>

#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>

/// Whether another program would find this one's locks on that file.
inline bool is_locked_for_others(const QString &file)
{
    const QByteArray name = QFile::encodeName(rt::path(file));
    // F_GETLK does not report the caller's own locks, and a forked child does not inherit them, so
    // the question has to come from the child.
    const pid_t other = ::fork();
    if (other == 0) {
        struct flock found = {};
        found.l_type = F_WRLCK;
        // If the file cannot be opened, fcntl fails on the invalid descriptor and the answer is
        // "not locked".
        const bool is_known = ::fcntl(::open(name.constData(), O_RDWR | O_CLOEXEC), F_GETLK, &found) == 0;
        ::_exit(is_known && found.l_type != F_UNLCK ? 1 : 0);
    }
    int status = 0;
    ::waitpid(other, &status, 0);
    return WIFEXITED(status) && WEXITSTATUS(status) == 1;
}
