#pragma once

#include <QString>

#include <optional>

/// What an installed issuing program says of itself in its file under ini/.
struct program_descriptor
{
    QString fplx; ///< invoice type, in capitals
    QString appname;
    QString version, database, table;

    /// The file for an invoice type, by its two hexadecimal digits.
    static QString file(const QString &type_code);
    /// None when the file cannot be read, of which the operator has been told; what the file lacks stays empty.
    static std::optional<program_descriptor> read(const QString &file);
};
