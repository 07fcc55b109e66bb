/*
 * Describes the user table, checks a typed password against it and keeps the current operator in
 * global variables. begin_session fills these from a user's row, and is_own_password and
 * operator_session read them, so it must run first.
 */
#include "ftcommon/suite/suite_users.h"

#include "ftcommon/helpers/nvo_cipher.h"
#include "globals.h"
#include "runtime/core/text.h"
#include "runtime/database/transaction.h"

rt::definition suite_users()
{
    return {
        .columns =
            {
                rt::text_column("yhid", 20),
                rt::text_column("yhmc", 120),
                rt::text_column("yhkl", 120),
                rt::text_column("yhlx", 1),
                rt::text_column("isenter", 1),
                rt::integer_column("fpsyzs"),
                rt::integer_column("bssyts"),
                rt::text_column("isidkl", 2),
                rt::text_column("xzbz", 1),
            },
        .select = "SELECT yhid, yhmc, yhkl, yhlx, isenter, fpsyzs, bssyts, isidkl, xzbz FROM tskyhxx",
        .table = "tskyhxx",
        .keys = {"yhid"},
        .background = rt::colour::button_face,
    };
}

bool no_users_yet()
{
    // Stays -1 when the query fails, so that an unreadable table does not pass for an empty one.
    int users = -1;
    rt::sqlca.select("SELECT count(*) FROM tskyhxx").into(users);
    return users == 0;
}

bool is_own_password(const QString &typed)
{
    rt::nullable<QString> stored;
    rt::sqlca.select("SELECT yhkl FROM tskyhxx WHERE yhid = ?", rt::as_key(gs_yhid)).into(stored);
    // A copy, because of_cipher_enc changes its argument. The typed text is enciphered and
    // compared with the stored form; a missing user or a null password gives false.
    QString enciphered = typed;
    return !stored.is_null() && nvo_cipher().of_cipher_enc(enciphered) && enciphered == rt::trim(stored);
}

void begin_session(const rt::store &users, long row, const QString &password)
{
    gs_yhid = users.text(row, "yhid");
    gs_yhmc = users.text(row, "yhmc");
    // From the caller, since the table holds the enciphered form.
    gs_yhkl = password;
    gs_yhlx = users.text(row, "yhlx");
    gs_isenter = users.text(row, "isenter");
    gl_fpsyzs = long(users.number(row, "fpsyzs").value_or(0));
    gl_bssyts = long(users.number(row, "bssyts").value_or(0));
}

launch_argument operator_session()
{
    return {
        .yhid = gs_yhid,
        .yhmc = gs_yhmc,
        .yhkl = gs_yhkl,
        .yhlx = gs_yhlx,
        .isenter = gs_isenter,
        .fpsyzs = QString::number(gl_fpsyzs),
        .bssyts = QString::number(gl_bssyts),
    };
}
