#pragma once

#include "ftcommon/disk/nvo_skpcmd.h"
#include "structures.h"

/// Opens and closes the program's connection to the local database, for the operator who was handed over.
class nvo_database
{
public:
    /// With `ab_test` no launch argument is looked at. False: the operator has been told.
    bool of_database_open(bool ab_test, const QString &as_param);
    /// Takes the operator's session from the launch argument.
    static bool of_check_parameter(const QString &as_param);
    /// Brings the program's tables up to date and creates the cached stores.
    bool of_database_create(str_message &astr_datastore);
    /// Frees the cached stores, closes both disks and the connection; with `ab_halt` ends the program.
    void of_database_close(str_message &astr_datastore, bool ab_halt);

    // --- The cached stores, empty until their first use
    static bool of_datastore_open(str_message &astr_datastore);
    static bool of_datastore_close(str_message &astr_datastore);
    static bool of_datastore_destroy(rt::store &ads_data);

private:
    nvo_skpcmd iuo_cmd;
};
