/*
 * Finds the tables registered by programs in use and backs them up to, or restores them from, one
 * XML file per table. Both directions take the file's name from file_in(), so a change to it cuts
 * off existing backups.
 */
#include "hubadmin/registered_tables.h"

#include "ftcommon/helpers/nvo_common.h"
#include "hubadmin/table_file.h"
#include "runtime/core/files.h"
#include "runtime/core/text.h"
#include "runtime/database/transaction.h"

#include <algorithm>

using rt::sqlca;

QString registered_table::list_item() const
{
    const auto field = [](const QString &text, int bytes) { return nvo_common::of_fill_character(text, 1, bytes, " "); };
    return field(sjbxx, 120) + field(fplx, 10) + field(sjbm, 120) + field(bbxx, 10);
}

QString registered_table::file_in(const QString &folder) const
{
    const QString name = "vorn" + rt::trim(fplx) + "_" + rt::trim(sjbxx) + "(" + bbxx + ").xml";
    // A separator in the description could lead out of the folder. For 09, 发票 and 2.00 the name is
    // vorn09_发票(2.00).xml.
    if (name.contains('/') || name.contains('\\') || name.contains(QChar::Null)) return {};
    return rt::path(folder) + "/" + name;
}

std::optional<registered_tables> tables_in_use()
{
    rt::cursor rows = sqlca.open_cursor("SELECT t.fplx, t.sjbm, t.sjbxx, printf('%.2f', t.bbxx) "
                                        "FROM tskfplx p JOIN tsksjbxx t USING (fplx, bbxx) "
                                        "WHERE p.sybz = '1' AND t.sybz = '1' ORDER BY t.fplx, t.sjbm");
    registered_tables found;
    for (registered_table one; rows.fetch(one.fplx, one.sjbm, one.sjbxx, one.bbxx);) found.push_back(one);
    // The loop also ends at a read error, and a partial list would pass for the whole one.
    if (sqlca.code == -1) return {};
    return found;
}

int back_up(const registered_tables &tables, const QString &folder)
{
    // While one read stands open, all others see what it sees: no invoice is saved without its items.
    rt::cursor moment = sqlca.open_cursor("SELECT 1 FROM sqlite_schema");
    // SQLite begins the read at the first fetch, not when the cursor opens; moment holds it until
    // the return.
    moment.fetch();

    QStringList taken;
    return int(std::ranges::count_if(tables, [&](const registered_table &table) {
        const QString file = table.file_in(folder);
        // Two tables of one type with equal description and version share a name; the second is
        // left out and not counted, or it would overwrite the first.
        if (file.isEmpty() || taken.contains(file)) return false;
        taken << file;
        return table_file::write_table(table.sjbm, file);
    }));
}

int restore(const registered_tables &tables, const QString &folder)
{
    return int(std::ranges::count_if(tables, [&](const registered_table &table) {
        return table_file::restore(table.sjbm, table.file_in(folder)) == table_file::outcome::restored;
    }));
}
