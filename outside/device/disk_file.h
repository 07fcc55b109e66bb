#pragma once

#include "outside/device/ledger.h"
#include "outside/device/outcome.h"

#include <QDateTime>
#include <QMap>

#include <functional>

namespace device {

enum disk_type : qint16 { tax_control_disk = 0, transfer_disk = 1 };

/// A disk's file, without slot, PIN and session; several processes may work on it at once.
class disk_file
{
public:
    explicit disk_file(const QString &number);

    bool is(disk_type type) const { return type_ == type; } ///< false for both types when there is no such disk
    const QString &number() const { return number_; }

    /// The disk's own row at this moment. Most commands need one value of the thirty, and an invoice takes twenty commands.
    row values(const QString &columns = "*");
    QString text(const char *column) { return values(column).text(column); }
    qint64 number(const char *column) { return values(column).number(column); }
    ledger &tables() { return tables_; }
    /// The change is made when the work is done, and undone when it refuses.
    outcome change(const std::function<outcome()> &work);

    qint64 free_space(const row &own);

private:
    bool has_change(qint64 change);

    QString number_;
    ledger tables_;
    int type_ = -1;
};

QString disk_path(const QString &number);
/// A new disk with these values of its row and the usual ones for the rest; false when it exists or can't be written.
bool make_disk(disk_type type, const QMap<QString, QString> &values);
QString pin_check(const QString &number, const QByteArray &pin);

QString slot_path(disk_type type);
QString disk_in_slot(disk_type type); ///< empty when nothing is plugged in

// Days and times of the disks know no time zone.
QDateTime local_time(); ///< the computer's, to the second
/// What a disk's clock shows.
QDateTime disk_time(const row &own);
/// The setting of a clock that shows this time now and runs on.
QString running_clock(const QDateTime &time);
QString clock_text(const QDateTime &time); ///< 14 digits
QDateTime clock_time(const QString &text); ///< not valid when the text is no date and time of 14 digits

QString day_text(const QDate &day); ///< 8 digits
QDate day_of(const QString &text);  ///< not valid when the text is no day of 8 digits

} // namespace device
