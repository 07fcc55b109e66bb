#pragma once

#include "ftcommon/helpers/nvo_cipher.h"
#include "globals.h"
#include "hubcommon/nvo_database.h"
#include "runtime/database/transaction.h"
#include "runtime/testing/testing.h"

#include <gtest/gtest.h>

/// A hub that has just opened its new database.
class hub_users : public testing::Test
{
protected:
    hub_users() { EXPECT_TRUE(database.of_database_open()); }
    ~hub_users() override { database.of_database_close(false); }

    /// A null password is none at all.
    static void add_user(const QString &id, const QString &password, const QString &type = "2", const QString &flags = "10")
    {
        rt::value stored;
        if (QString enciphered = password; !password.isNull() && nvo_cipher().of_cipher_enc(enciphered)) stored = enciphered;
        const QString insertion =
            "INSERT INTO tskyhxx (yhid, yhmc, yhkl, yhlx, isenter, fpsyzs, bssyts, isidkl, xzbz) VALUES (?, '王 五', ?, ?, '1', 7, 3, ?, '0')";
        EXPECT_TRUE(rt::sqlca.execute(insertion, id, stored, type, flags) && rt::sqlca.commit()) << rt::sqlca.text.toStdString();
    }

    /// A user's columns as stored, "null" for a null one, the password deciphered.
    static QString stored(const QString &id, const QString &columns)
    {
        QStringList found;
        rt::cursor rows = rt::sqlca.open_cursor("SELECT " + columns + " FROM tskyhxx WHERE yhid = ?", id);
        if (!rows.fetch()) return "no such user";
        for (int i = 0; i < rows.column_count(); ++i) {
            QString text = rows.column(i).text().value_or("null");
            if (rows.column_name(i) == "yhkl") nvo_cipher().of_cipher_des(text);
            found << text;
        }
        return found.join(",");
    }

    rt::testing::session session;
    nvo_database database;
};
