/*
 * Gives each test an installation of its own: it creates and marks the database, makes the suite's
 * tables and stores one operator. The program keeps its state in globals, so the destructor closes
 * the database and clears those of the disk and the switchboard, or one test would find what
 * another left.
 */
#pragma once

#include "ftcommon/helpers/nvo_cipher.h"
#include "ftcommon/session/nvo_database.h"
#include "ftcommon/settings/nvo_profile.h"
#include "globals.h"
#include "hubcommon/suite_tables.h"
#include "outside/switchboard/switchboard.h"
#include "runtime/core/files.h"
#include "runtime/database/transaction.h"
#include "runtime/testing/testing.h"

#include <gtest/gtest.h>

/// An installation whose database holds the suite's tables, as the hub leaves it, and one operator.
class local_database : public testing::Test
{
protected:
    local_database()
    {
        rt::make_folder("database");
        EXPECT_TRUE(rt::sqlca.connect({.file = "database/vorn.db", .create = true})) << rt::sqlca.text.toStdString();
        EXPECT_TRUE(nvo_profile::mark_database()) << rt::sqlca.text.toStdString();
        // Swapped for the update of the tables alone and put back right after it.
        const QString own_type = std::exchange(gs_fplx, "KJ");
        EXPECT_TRUE(update_tables(suite_tables())) << rt::sqlca.text.toStdString();
        gs_fplx = own_type;
        QString password = "Secret1";
        EXPECT_TRUE(nvo_cipher().of_cipher_enc(password));
        EXPECT_TRUE(rt::sqlca.execute("INSERT INTO tskyhxx (yhid, yhmc, yhkl) VALUES ('OP1', '王五', ?)", password));
        EXPECT_TRUE(rt::sqlca.commit());
    }
    ~local_database() override
    {
        database.of_database_close(gstr_datastore, false);
        gb_skcsp_link = false;
        for (QString *of_disk : {&gs_skpbh, &gs_skpkl, &gs_cspbh, &gs_dkdw_dm, &gs_dkdw_mc}) of_disk->clear();
        switchboard::reset();
    }

    // Declared before database, so it is built first and goes last.
    rt::testing::session session;
    nvo_database database;
};
