/*
 * Fills a reporting period from the tax-control disk. cut_off() and has_days() combine both
 * readings, so read_days and read_today must each have succeeded before they are asked.
 */
#include "ftcommon/exchange/reporting_period.h"

#include "ftcommon/invoice/nvo_fpmx2skpxx.h"
#include "runtime/windows/dialogs.h"

bool reporting_period::read_days(bool ab_check, bool ab_tip)
{
    monitoring_data allowed;
    QString told;
    if (!nvo_fpmx2skpxx().of_read_skp_jksj(ab_check, allowed, ab_tip, told)) return false;
    first = QDate::fromString(allowed.written.sbsjqsrq, Qt::ISODate);
    last = QDate::fromString(allowed.written.sbsjzzrq, Qt::ISODate);
    // Text that is no ISO date, an empty one included, gives an invalid QDate.
    if (first.isValid() && last.isValid()) return true;
    if (ab_tip) rt::message_box("提示信息", "数据异常！");
    return false;
}

bool reporting_period::read_today(bool ab_tip)
{
    QDateTime day, time;
    QString told;
    if (!nvo_fpmx2skpxx().of_read_skp_time(true, day, time, ab_tip, told)) return false;
    today = day.date();
    return true;
}
