/*
 * Gives each hub test its own session with an open database and closes that database when the test
 * ends. Rows go in and come out through the global rt::sqlca, and the values read are joined with
 * commas so that one comparison checks them all. Helpers that drive windows register the expected
 * dialogs first and act afterwards, because the dialogs come up during the action.
 */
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
        // Stays null for a null password and also when enciphering fails. An empty password that
        // is not null is enciphered.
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

    static void change(const QString &statement)
    {
        EXPECT_TRUE(rt::sqlca.finish(rt::sqlca.execute(statement))) << rt::sqlca.text.toStdString();
    }

    /// The first column of all rows, with commas between them.
    static QString listed(const QString &selection)
    {
        QStringList found;
        rt::cursor rows = rt::sqlca.open_cursor(selection);
        // A failed fetch ends the loop just as the last row does, so the code is checked
        // afterwards.
        for (QString text; rows.fetch(text);) found << text;
        EXPECT_NE(rt::sqlca.code, -1) << rt::sqlca.text.toStdString();
        return found.join(",");
    }

    static QString listed(const rt::store &rows, const char *column)
    {
        QStringList found;
        for (long row = 1; row <= rows.row_count(); ++row) found << rows.text(row, column);
        return found.join(",");
    }

    template <class Window>
    static Window &opened(const QString &class_name)
    {
        // Casting to a reference throws when the sheet is of another class, so a wrong name ends
        // the test here.
        auto &window = dynamic_cast<Window &>(*rt::open_sheet(class_name));
        rt::testing::settle();
        return window;
    }

    /// Presses a button, agrees to its question and expects that outcome.
    static void confirm(rt::control &button, const QString &question, const QString &told)
    {
        rt::testing::expect_question(question, rt::answer::yes);
        rt::testing::expect_message(told);
        rt::testing::click(button);
    }

    // Declared before the database, so it is built first and destroyed last, and the database is
    // opened and closed while the session exists.
    rt::testing::session session;
    nvo_database database;
};
