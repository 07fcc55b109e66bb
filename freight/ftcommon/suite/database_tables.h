#pragma once

#include "runtime/rows/definition.h"

#include <QString>

#include <utility>
#include <vector>

/// A table of the suite's database.
struct table_definition
{
    QString name;
    std::vector<std::pair<QString, QString>> columns; ///< name and type, "varchar(20) not null"
    QString key;
    QString description;
    QString sybz = "1";                                  ///< "1": the hub's table backup takes the table in
    std::vector<std::pair<QString, QString>> indexes {}; ///< name and "(columns) WHERE rows"

    /// The same columns for a grid definition.
    std::vector<rt::column> grid_columns() const;
};

/// Creates the tables that are missing, gives older ones the columns that they lack, and registers each under this
/// program's invoice type and version. Nothing that exists is dropped or emptied. False at the first refusal; the
/// caller ends the transaction.
bool update_tables(const std::vector<table_definition> &definitions);

/// This program's row in `tskfplx`.
struct program_registration
{
    bool exists = false;
    QString swyy; ///< tax application: "1" national, "2" local, "0" the hub

    /// False when the database refused.
    bool read();
    /// Whether the tables have to be brought up to date.
    bool is_due(const std::vector<table_definition> &tables) const;
    /// Brings the tables up to date and stores this row, all or nothing; false when the database refused.
    bool update(const std::vector<table_definition> &tables) const;

private:
    double bbxx = -1;
    QString sybz;
};

/// Rolls back and tells the operator why the database refused; always false.
bool tell_database_failure();
