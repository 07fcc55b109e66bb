#pragma once

#include "outside/device/ledger.h"
#include "outside/device/outcome.h"

#include <QDateTime>
#include <QMap>

#include <functional>

namespace device {

enum disk_type : qint16 { tax_control_disk = 0, transfer_disk = 1 };

/// The disk's own row at one moment.
class disk_values
{
public:
    QString text(const char *column) const;
    qint64 number(const char *column) const;
    QList<int> list(const char *column) const; ///< "1,2"
    QByteArray secret() const;                 ///< the taxpayer's, 32 bytes

private:
    friend class disk_file;
    QMap<QString, rt::value> values_;
};

/// A disk's file, without slot, PIN and session; several processes may work on it at once.
class disk_file
{
public:
    explicit disk_file(const QString &number);

    bool is(disk_type type) const { return type_ == type; } ///< false for both types when there is no such disk
    const QString &number() const { return number_; }

    disk_values values();
    ledger &records() { return records_; }
    /// The change is made when the work is done, and undone when it refuses.
    outcome change(const std::function<outcome()> &work);

    qint64 free_space(const disk_values &own);

private:
    bool has_change(qint64 change);

    QString number_;
    ledger records_;
    int type_ = -1;
};

QString disk_path(const QString &number);
/// A new disk with these values of its row and the usual ones for the rest; false when it exists or can't be written.
bool make_disk(disk_type type, const QMap<QString, QString> &values);
QString pin_check(const QString &number, const QByteArray &pin);

QString slot_path(disk_type type);
QString disk_in_slot(disk_type type); ///< empty when nothing is plugged in

/// What a disk's clock shows. Days and times of the disks know no time zone.
QDateTime disk_time(const disk_values &own);
/// The setting of a clock that shows this time now and runs on.
QString running_clock(const QDateTime &time);
QString clock_text(const QDateTime &time); ///< 14 digits
QDateTime clock_time(const QString &text); ///< not valid when the text is no date and time of 14 digits

QString day_text(const QDate &day); ///< 8 digits
QDate day_of(const QString &text);  ///< not valid when the text is no day of 8 digits

} // namespace device
