#pragma once

#include <QString>

#include <optional>

/// The operator's session as one program of the suite hands it to the next.
struct launch_argument
{
    QString yhid {}, yhmc {};
    QString yhkl {}; ///< the password as typed
    QString yhlx {};
    QString isenter {};
    QString fpsyzs {}, bssyts {}; ///< the two warning counts
    QString skpbh {}, skpkl {};   ///< number and PIN of the tax-control disk

    QString to_text() const;
    /// None when the text is not such an argument, whole and unchanged.
    static std::optional<launch_argument> read(const QString &text);
};
