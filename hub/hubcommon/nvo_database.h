#pragma once

#include <QString>

namespace rt {
class store;
}

/// The hub's connection to the local database, and the list of installed issuing programs.
class nvo_database
{
public:
    /// Connects, brings the suite's tables up to date and lists the installed programs. A missing database is
    /// created. False: the operator has been told.
    bool of_database_open();
    /// Brings the suite's tables up to date when that is due.
    bool of_database_create();
    /// With `ab_halt` ends the program.
    void of_database_close(bool ab_halt);

    void of_read_xmlfile(); ///< fills `gds_fplx` from the descriptors under ini/
    /// Appends a row for one descriptor; none when it cannot be read, of which the operator has been told.
    static void of_read_fplx(rt::store &ads_fplx, const QString &as_filename);
};
