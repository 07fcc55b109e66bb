#pragma once

#include <QLockFile>

namespace rt {

/// Programs that write the same file take turns. One that ended without giving its turn back is not waited for.
class turn
{
public:
    explicit turn(const QString &lock_file);
    bool has_come() const { return lock_.isLocked(); }

private:
    QLockFile lock_;
};

} // namespace rt
