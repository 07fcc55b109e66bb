#include "ftcommon/issuing/issuing_period.h"

#include "runtime/windows/dialogs.h"

QString past_deadline(const QDateTime &today, const monitoring_data &allowed)
{
    return today >= allowed.kpzzrq ? "当前日期已经超过开票终止日期，请到税务机关修改监控管理数据！" : "";
}

QString past_deadline()
{
    nvo_fpmx2skpxx disk;
    monitoring_data allowed;
    QDateTime today, now;
    QString failure;
    if (!disk.of_read_skp_jksj(true, allowed, false, failure)) return failure;
    if (!disk.of_read_skp_time(true, today, now, false, failure)) return failure;
    return past_deadline(today, allowed);
}

std::optional<QDateTime> read_disk_time()
{
    QDateTime today, now;
    QString failure;
    if (!nvo_fpmx2skpxx().of_read_skp_time(true, today, now, true, failure)) return {};
    return now;
}

std::optional<QDateTime> read_time_in_use()
{
    const std::optional<QDateTime> now = read_disk_time();
    QString failure;
    return now && nvo_fpmx2skpxx().of_check_skp_qysj(*now, true, failure) ? now : std::nullopt;
}

bool may_begin_issuing()
{
    const std::optional<QDateTime> now = read_time_in_use();
    monitoring_data allowed;
    QString failure;
    if (!now || !nvo_fpmx2skpxx().of_read_skp_jksj(true, allowed, true, failure)) return false;
    const QString refusal = past_deadline(*now, allowed);
    if (!refusal.isEmpty()) rt::message_box("提示信息", refusal);
    return refusal.isEmpty();
}
