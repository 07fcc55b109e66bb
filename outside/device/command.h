#pragma once

#include "outside/device/disk_file.h"
#include "outside/switchboard/switchboard.h"

#include <array>

namespace device {

/// A disk that this process has open.
class open_disk
{
public:
    explicit open_disk(disk_type type);

    /// Looks at the slot without reading it again unless it has changed, since each login asks 255 times.
    bool is_plugged_in();

    disk_file file;
    bool ready = false;          ///< its PIN was accepted
    int application = 0;         ///< selected; 0: none
    int invoice_kind = -1;       ///< selected; -1: none
    QList<int> invoice_kinds {}; ///< that can be selected
    bool clock_given = false;    ///< between the opening and the closing clock call

private:
    const disk_type type_;
    const QByteArray slot_file_, disk_file_;
    std::array<qint64, 3> slot_seen_ {}; ///< inode and time of change
    bool in_slot_ = false;
    quint64 disk_inode_ = 0; ///< a file put in the disk's place is another disk
};

/// What the device library asks before a command does its work, in this order.
struct command
{
    const char *entry;
    switchboard::arguments arguments {};
    qint16 disk = tax_control_disk;
    bool needs_pin = true;
    bool well_formed = true;  ///< the arguments have a form that callers may send
    bool own_kind = false;    ///< serves the disk's own invoice kind alone, which must be selected
    bool needs_clock = false; ///< in the clock state "C447" it needs the opening clock call
};

using work = std::function<outcome(open_disk &)>;

qint16 run(const command &asked, QByteArray &reply, const work &work);
qint16 run(const command &asked, const work &work);

/// For the entries that work without an open disk; they are asked for disk type and switchboard alone.
qint16 run_closed(const command &asked, QByteArray &reply, const std::function<outcome()> &work);

/// Opens what the slot holds; false when that is no disk of this type.
bool open(disk_type type);
void close(disk_type type);
const QByteArray &last_error();

} // namespace device
