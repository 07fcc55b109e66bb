#include "runtime/core/mistakes.h"

#include <QDebug>

#include <mutex>

namespace rt {

static std::mutex lock;

/// Made at its first use, since names are registered before `main`.
static QStringList &noted()
{
    static QStringList all;
    return all;
}

void note_mistake(const QString &what)
{
    const std::scoped_lock locked(lock);
    if (noted().contains(what)) return;
    noted() << what;
    qWarning().noquote() << what;
}

QStringList take_mistakes()
{
    const std::scoped_lock locked(lock);
    return std::exchange(noted(), {});
}

} // namespace rt
