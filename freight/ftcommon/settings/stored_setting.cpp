#include "ftcommon/settings/stored_setting.h"

#include "runtime/database/transaction.h"

using rt::sqlca;

bool stored_setting::read(rt::value &xmxx) const
{
    return sqlca.select("SELECT xmxx FROM " + table + " WHERE fplx = ? AND xmlx = ?", fplx, xmlx).into(xmxx);
}

rt::value stored_setting::read_or_add(const rt::value &standard) const
{
    rt::value stored;
    const bool found = read(stored);
    if (!found && sqlca.code == 100) write(standard);
    return stored.is_null() ? standard : stored;
}

bool stored_setting::write(const rt::value &xmxx) const
{
    const bool written =
        sqlca.execute("UPDATE " + table + " SET xmxx = ? WHERE fplx = ? AND xmlx = ?", xmxx, fplx, xmlx)
        && (sqlca.rows > 0 || sqlca.execute("INSERT INTO " + table + " (fplx, xmlx, xmxx) VALUES (?, ?, ?)", fplx, xmlx, xmxx));
    return sqlca.finish(written);
}
