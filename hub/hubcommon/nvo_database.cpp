/*
 * Opens the suite's database, brings its tables up to date and lists the installed programs in
 * `gds_fplx`. The order matters: folder and permissions come before the connection, the mark and
 * the tables before the list, and a failure on the way disconnects again. Closing empties the list
 * and disconnects.
 */
#include "hubcommon/nvo_database.h"

#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/settings/nvo_profile.h"
#include "ftcommon/suite/program_descriptor.h"
#include "globals.h"
#include "hubcommon/suite_tables.h"
#include "runtime/core/files.h"
#include "runtime/database/transaction.h"
#include "runtime/windows/application.h"
#include "runtime/windows/dialogs.h"

#include <QFileInfo>

#include <filesystem>

using rt::sqlca;

/// What was copied here from a drive without rights is open to every user of the machine: invoices, passwords, and their key.
static void shut_others_out()
{
    for (const QString name : {"database", "disks", "office", "backup", "print", "report", "ini/outside.ini"}) {
        const bool is_for_copies = name == "backup" || name == "print";
        // For a symbolic link, `permissions` would change the target rather than the link, so a
        // linked backup or print folder is left alone.
        if (is_for_copies && QFileInfo(rt::path(name)).isSymLink()) continue; // it may lead to where others fetch them

        std::error_code refusal; // not the owner's, or on such a drive still
        // Takes away only the rights of others and leaves those of owner and group. Passing
        // `refusal` keeps a failure from throwing, so the database is still opened.
        std::filesystem::permissions(QFile::encodeName(rt::path(name)).toStdString(), std::filesystem::perms::others_all,
                                     std::filesystem::perm_options::remove, refusal);
    }
}

bool nvo_database::of_database_open()
{
    const rt::wait_pointer waiting;
    gs_sysdir = rt::installation_directory();
    rt::make_folder(".\\database");
    // Runs between making the folder and connecting, so that a newly created database file already
    // lies in a folder closed to others.
    shut_others_out();
    if (!sqlca.connect({.file = ".\\database\\vorn.db", .create = true})) {
        rt::message_box("出错信息", "不能连接数据库：" + sqlca.text);
        return false;
    }
    // `||` calls `tell_database_failure` only when marking failed; the tables are not touched
    // then.
    const bool is_marked = nvo_profile::mark_database() || tell_database_failure();
    if (!is_marked || !of_database_create()) {
        sqlca.disconnect();
        return false;
    }
    of_read_xmlfile();
    return true;
}

// Also serves a new database: without the table `tskfplx` there is no registration to read, and
// the default one is compared with the tables.
bool nvo_database::of_database_create()
{
    const std::vector<table_definition> tables = suite_tables();
    program_registration registration;
    if (sqlca.has_table("tskfplx") && !registration.read()) return tell_database_failure();
    registration.swyy = "0";
    // True at once when no update is due; otherwise the update decides, and its failure is told.
    return !registration.is_due(tables) || registration.update(tables) || tell_database_failure();
}

void nvo_database::of_database_close(bool ab_halt)
{
    // The list gives up its definition while the connection still exists.
    gds_fplx.set_definition(rt::definition());
    sqlca.disconnect();
    if (ab_halt) rt::halt();
}

void nvo_database::of_read_xmlfile()
{
    gds_fplx.set_definition("d_fpmb_xzxt");
    // Tries each possible type code from 0 to 255 and reads just the descriptors whose file
    // exists, so the list is in the order of the codes.
    for (int fplx = 0; fplx <= 255; ++fplx) {
        const QString file = program_descriptor::file(nvo_common::type_code(fplx));
        if (rt::file_exists(file)) of_read_fplx(gds_fplx, file);
    }
}

void nvo_database::of_read_fplx(rt::store &ads_fplx, const QString &as_filename)
{
    const auto program = program_descriptor::read(as_filename);
    // A descriptor that cannot be read adds no row, and the other programs are still listed.
    if (!program) return;
    const long row = ads_fplx.insert_row();
    ads_fplx.set(row, "fplx", program->fplx);
    ads_fplx.set(row, "name", program->appname);
    ads_fplx.set(row, "taxapp", "");
    ads_fplx.set(row, "version", program->version);
    ads_fplx.set(row, "database", program->database);
    ads_fplx.set(row, "table", program->table);
    // Keeps the path of the descriptor itself, not that of the program's database.
    ads_fplx.set(row, "path", as_filename);
    ads_fplx.set(row, "xzbz", "0");
}
