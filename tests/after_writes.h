#pragma once

#include <functional>
#include <sqlite3.h>
#include <unistd.h>

/// The database and the disks are SQLite files: does the work, once, when this process has written to them that often.
inline void after_writes(int count, std::function<void()> work)
{
    static int left;
    static std::function<void()> then;
    left = count, then = std::move(work);
    const auto write = +[](int file, const void *bytes, size_t size, off_t at) {
        if (left-- == 0) then();
        return ::pwrite(file, bytes, size, at);
    };
    sqlite3_vfs *files = sqlite3_vfs_find(nullptr);
    for (const char *call : {"pwrite", "pwrite64"}) files->xSetSystemCall(files, call, reinterpret_cast<sqlite3_syscall_ptr>(write));
}
