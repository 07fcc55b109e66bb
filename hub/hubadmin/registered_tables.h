#pragma once

#include <QString>

#include <optional>
#include <vector>

/// A table that a program of the suite has registered for the backup.
struct registered_table
{
    QString fplx;
    QString sjbm;  ///< its name
    QString sjbxx; ///< its description
    QString bbxx;  ///< its version, "2.00"

    QString list_item() const;
    /// Its backup file in that folder; "" when what is registered cannot be part of a file's name.
    QString file_in(const QString &folder) const;
};
using registered_tables = std::vector<registered_table>;

/// Those of all programs in use, by invoice type and name; none when the registers cannot be read.
std::optional<registered_tables> tables_in_use();

/// Both tell how many of the tables succeeded.
int back_up(const registered_tables &tables, const QString &folder); ///< all as of one moment
int restore(const registered_tables &tables, const QString &folder); ///< each wholly or not at all
