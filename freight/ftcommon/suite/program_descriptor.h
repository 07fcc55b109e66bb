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
    QString id;                                           ///< of the installed build; upgrades lead from one to the next

    /// Two hexadecimal digits. A code comes from a file that others write, and becomes part of paths.
    static bool is_type_code(const QString &text);
    /// The file for an invoice type, by its two hexadecimal digits.
    static QString file(const QString &type_code);
    /// The same by invoice type; all is empty when there is no such file or it cannot be read.
    static program_descriptor of_type(const QString &type_code);
    /// None when the file cannot be read, of which `tell` tells the operator; what the file lacks stays empty.
    static std::optional<program_descriptor> read(const QString &file, bool tell = true);
};
