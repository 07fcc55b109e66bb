#pragma once

#include "runtime/core/processes.h"

#include <QString>

#include <optional>

/// What an installed issuing program says of itself in its file under ini/.
struct program_descriptor
{
    QString fplx; ///< invoice type, in capitals
    QString appname;
    QString version, database, table;
    rt::handed_on argument = rt::handed_on::command_line; ///< where it takes the launch argument

    /// The file for an invoice type, by its two hexadecimal digits.
    static QString file(const QString &type_code);
    /// None when the file cannot be read, of which the operator has been told; what the file lacks stays empty.
    static std::optional<program_descriptor> read(const QString &file);
    /// The same by invoice type; all is empty when there is no such file or it cannot be read.
    static program_descriptor of_type(const QString &type_code);
};
