#pragma once

#include <QByteArray>

namespace device {

/// What a command came to.
struct outcome
{
    qint16 result = 0;
    QByteArray text {}; ///< the reply, or why it was refused

    bool is_done() const { return result == 0; }
};

inline outcome done(const QByteArray &reply = {}) { return {0, reply}; }
inline outcome refused(const QByteArray &code) { return {-1, code}; }
inline outcome no_connection() { return {-2}; }
inline outcome bad_argument() { return {-3}; }

} // namespace device
