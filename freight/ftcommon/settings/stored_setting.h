#pragma once

#include "runtime/core/value.h"

/// One value of a program in a settings table of the suite, `tskcssz` or `tskymsz`. Each write is a transaction of
/// its own.
struct stored_setting
{
    QString table;
    QString fplx; ///< the program's invoice type
    QString xmlx; ///< which value

    /// False when there is none or it cannot be read; `rt::sqlca` tells which.
    bool read(rt::value &xmxx) const;
    /// A missing value is added as `standard`; one that is null or cannot be read gives it too.
    rt::value read_or_add(const rt::value &standard) const;
    bool write(const rt::value &xmxx) const;
};
