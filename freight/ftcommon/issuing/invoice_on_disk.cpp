/*
 * Reads one invoice from the disk into the inherited stores and gives each failure a text.
 */
#include "ftcommon/issuing/invoice_on_disk.h"

#include "ftcommon/invoice/nvo_fpmx2skpxx.h"
#include "runtime/windows/dialogs.h"

bool invoice_on_disk::read(const QString &code, const QString &number, bool ab_tip, QString &as_returninfo)
{
    const bool is_answered = nvo_fpmx2skpxx().of_read_fpmx_code(true, code, number, number, stores, ab_tip, as_returninfo);
    if (is_answered && main.row_count() > 0) return true;
    // `as_returninfo` should come in empty: a text left from before would pass for this read's
    // reason and keep the general one away.
    if (!as_returninfo.isEmpty()) return false;
    as_returninfo = "读取数据失败！";
    if (ab_tip) rt::message_box("错误信息", as_returninfo);
    return false;
}
