#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>

#include <functional>
#include <optional>
#include <variant>
#include <vector>

/// Lets a test decide what an outside entry answers and see what was called. Empty unless a test fills it.
namespace switchboard {

struct scripted
{
    int result = 0;
    QByteArray reply {};
    QByteArray error {}; ///< the disks' last error code when the result is -1
};

/// The next calls of the entry answer this without touching anything. Answers queue up in the order given.
void answer(const QString &entry, const scripted &what, int times = 1);

/// While recording is on, each call adds "UpdateClock(0,1,110108123456789,20130603090000)". PINs and passwords show as "*".
void record(bool on);
QStringList calls();

/// Drops answers and recorded calls, closes both disks and empties the last error code.
void reset();

// --- For the outside entries themselves.

/// An argument that is never recorded in the clear.
struct secret
{
};

/// One input argument; its text is made only for a recorded call.
class argument
{
public:
    argument(int number) : held_(number) {}
    argument(const QString &text) : held_(text) {}
    argument(const QByteArray &gbk) : held_(gbk) {}
    argument(secret) : held_(secret()) {}

    QString text() const;

private:
    std::variant<int, QString, QByteArray, secret> held_;
};

using arguments = std::vector<argument>;

/// Each entry asks this first: it records the call and gives the answer scripted for it, if any.
std::optional<scripted> ask(const char *entry, const arguments &given);

/// What a library has to do at `reset`.
void at_reset(std::function<void()> action);

} // namespace switchboard
