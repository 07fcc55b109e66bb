#pragma once

#include <QDate>
#include <QDateTime>

namespace rt {

/// The computer's clock. All code asks it here, so that tests and tools can drive it.
class clock
{
public:
    virtual ~clock() = default;
    virtual QDateTime now() const = 0;
    virtual qint64 monotonic_ms() const = 0;
    /// Sets the computer's clock; false when the system refuses.
    virtual bool set(const QDateTime &moment) = 0;
    /// Lets that much time pass.
    virtual void sleep_ms(qint64 duration) = 0;
};

clock &system_clock();
/// The clock in force: the system's, until another is put in its place (nullptr restores it).
clock &current_clock();
void use_clock(clock *other);

inline QDateTime now() { return current_clock().now(); }
inline QDate today() { return now().date(); }

} // namespace rt
