#include "ftcommon/issuing/issuing_period.h"

#include "runtime/windows/dialogs.h"

QString check_deadline(const QDateTime &today, const monitoring_data &allowed)
{
    return today >= allowed.kpzzrq ? "当前日期已经超过开票终止日期，请到税务机关修改监控管理数据！" : "";
}

QString check_deadline()
{
    nvo_fpmx2skpxx disk;
    monitoring_data allowed;
    QDateTime today, now;
    QString failure;
    if (!disk.of_read_skp_jksj(true, allowed, false, failure)) return failure;
    if (!disk.of_read_skp_time(true, today, now, false, failure)) return failure;
    return check_deadline(today, allowed);
}

bool may_begin_issuing()
{
    nvo_fpmx2skpxx disk;
    monitoring_data allowed;
    QDateTime today, now;
    QString failure;
    if (!disk.of_read_skp_time(true, today, now, true, failure) || !disk.of_check_skp_qysj(today, true, failure)) return false;
    if (!disk.of_read_skp_jksj(true, allowed, true, failure)) return false;
    const QString refusal = check_deadline(today, allowed);
    if (!refusal.isEmpty()) rt::message_box("提示信息", refusal);
    return refusal.isEmpty();
}
