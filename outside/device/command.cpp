#include "outside/device/command.h"

#include "outside/device/errors.h"
#include "runtime/core/files.h"

#include <QFile>

#include <sys/stat.h>

namespace device {

namespace {

struct session
{
    session()
    {
        switchboard::at_reset([this] { disks = {}, last_error.clear(); });
    }

    std::array<std::unique_ptr<open_disk>, 2> disks;
    QByteArray last_error;
};

session &the_session()
{
    static session only;
    return only;
}

bool is_disk_type(qint16 type) { return type == tax_control_disk || type == transfer_disk; }

/// The open disk as long as it is plugged in.
open_disk *connected_disk(disk_type type)
{
    open_disk *disk = the_session().disks[type].get();
    return disk && disk->is_plugged_in() ? disk : nullptr;
}

/// What keeps the command from this disk; done when nothing does.
outcome admit(const command &asked, open_disk &disk)
{
    if (!asked.own_kind && !asked.needs_clock) return done();
    const row own = disk.file.values(asked.own_kind ? "invoice_kind, clock_state" : "clock_state"); // a transfer disk has no kind
    if (asked.own_kind && disk.invoice_kind < 0) return refused(error::no_kind_selected);
    if (asked.own_kind && disk.invoice_kind != own.number("invoice_kind")) return refused(error::wrong_invoice_kind);
    if (asked.needs_clock && own.text("clock_state") == "C447" && !disk.clock_given) return refused(error::clock_not_given);
    return done();
}

outcome carry_out(const command &asked, const work &work)
{
    if (!is_disk_type(asked.disk)) return bad_argument();
    open_disk *disk = connected_disk(disk_type(asked.disk));
    if (!disk || (asked.needs_pin && !disk->ready)) return no_connection();
    if (!asked.well_formed) return bad_argument();
    const ledger::steady_view view(disk->file.tables());
    const outcome admitted = admit(asked, *disk);
    return admitted.is_done() ? work(*disk) : admitted;
}

outcome with_failures_told(const std::function<outcome()> &work)
{
    try {
        return work();
    } catch (const ledger::failure &failure) {
        return failure.busy ? no_connection() : refused(error::storage_failed);
    }
}

qint16 answer(const command &asked, QByteArray &reply, const std::function<outcome()> &work)
{
    reply.clear();
    if (const auto scripted = switchboard::ask(asked.entry, asked.arguments)) {
        reply = scripted->reply;
        if (scripted->result == -1) the_session().last_error = scripted->error;
        return qint16(scripted->result);
    }
    const outcome result = with_failures_told(work);
    if (result.is_done()) reply = result.text;
    if (result.result == -1) the_session().last_error = result.text;
    return result.result;
}

QByteArray system_name(const QString &name) { return QFile::encodeName(rt::path(name)); }

} // namespace

open_disk::open_disk(disk_type type)
    : file(disk_in_slot(type)), type_(type), slot_file_(system_name(slot_path(type))), disk_file_(system_name(disk_path(file.number())))
{
}

bool open_disk::is_plugged_in()
{
    struct stat slot = {}, disk = {};
    if (::stat(slot_file_, &slot) != 0 || ::stat(disk_file_, &disk) != 0) return false;
    const std::array<qint64, 3> seen {qint64(slot.st_ino), slot.st_mtim.tv_sec, slot.st_mtim.tv_nsec};
    if (std::exchange(slot_seen_, seen) != seen) in_slot_ = disk_in_slot(type_) == file.number();
    if (disk_inode_ == 0) disk_inode_ = disk.st_ino;
    return in_slot_ && disk.st_ino == disk_inode_;
}

qint16 run(const command &asked, QByteArray &reply, const work &work)
{
    return answer(asked, reply, [&] { return carry_out(asked, work); });
}

qint16 run(const command &asked, const work &work)
{
    QByteArray no_reply;
    return run(asked, no_reply, work);
}

qint16 run_closed(const command &asked, QByteArray &reply, const std::function<outcome()> &work)
{
    return answer(asked, reply, [&] { return is_disk_type(asked.disk) ? work() : bad_argument(); });
}

bool open(disk_type type)
{
    close(type);
    auto disk = std::make_unique<open_disk>(type);
    if (!disk->file.is(type)) return false;
    the_session().disks[type] = std::move(disk);
    return true;
}

void close(disk_type type) { the_session().disks[type].reset(); }

const QByteArray &last_error() { return the_session().last_error; }

} // namespace device
