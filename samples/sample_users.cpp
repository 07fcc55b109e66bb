// Makes the database of a new installation as the hub's first start does, and adds its users.

#include "ftcommon/helpers/nvo_cipher.h"
#include "hubcommon/nvo_database.h"
#include "runtime/database/transaction.h"
#include "samples/sample_people.h"
#include "samples/sample_program.h"

using rt::sqlca;

static void add(const sample_user &user)
{
    // A copy, because the cipher works in place: after the next line it holds the enciphered text,
    // which is what goes into the table.
    QString password = user.password;
    expect(nvo_cipher().of_cipher_enc(password), "the password can't be enciphered");
    const bool is_added = sqlca.execute("INSERT INTO tskyhxx (yhid, yhmc, yhkl, yhlx, isenter, fpsyzs, bssyts, isidkl, xzbz) "
                                        "VALUES (?, ?, ?, ?, '1', ?, ?, '00', '0')",
                                        user.id, user.name, password, user.type, warned_invoices, warned_days);
    expect(is_added, "the user can't be added", sqlca.text);
}

int main(int argc, char **argv)
{
    // A failed `expect` throws, so the commit is reached only when every user has been added. The
    // insertions go through `sqlca`, hence between the opening and the closing of the database.
    return run_sample_program(argc, argv, [] {
        expect(nvo_database().of_database_open(), "the database can't be made");
        for (const sample_user &user : sample_users) add(user);
        expect(sqlca.commit(), "the users can't be saved", sqlca.text);
        nvo_database().of_database_close(false);
    });
}
