#include "outside/device/transfer_records.h"

#include "outside/device/errors.h"
#include "outside/device/hex.h"

namespace device {

namespace {

constexpr int header_length = 22;

} // namespace

bool is_transfer_record(const QByteArray &record) { return record.size() >= header_length; }

outcome write_record(disk_file &disk, record_area area, const QByteArray &record)
{
    const QString of_disk = field(record, 1, 12);
    const auto kind = qint64(from_hex(field(record, 13, 2)));
    const auto serial = qint64(from_hex(field(record, 15, 8)));
    const QByteArray payload = record.mid(header_length);
    return disk.change([&] {
        ledger &tables = disk.tables();
        if (area == declare_records && serial == 0) tables.execute("DELETE FROM record WHERE disk = ? AND kind = ?", of_disk, kind);
        if (payload.size() > disk.free_space(disk.values())) return refused(error::disk_full);
        tables.execute("INSERT OR REPLACE INTO record VALUES (?, ?, ?, ?, ?)", int(area), of_disk, kind, serial, payload);
        return done();
    });
}

outcome read_declare_records(disk_file &disk, const QString &tax_control_disk)
{
    QByteArray payload, reply;
    ledger::rows rows =
        disk.tables().select("SELECT payload FROM record WHERE area = 0 AND disk = ? ORDER BY kind, serial", tax_control_disk);
    bool found = false;
    for (; rows.fetch(payload); found = true) reply += payload;
    return found ? done(reply) : refused(error::nothing_found);
}

outcome read_reply(disk_file &disk, const QString &tax_control_disk, int invoice_kind, text_kind kind)
{
    QByteArray text;
    const QString sql = "SELECT text FROM reply WHERE disk = ? AND kind = ? AND letter = ?";
    const bool found = disk.tables().select(sql, tax_control_disk, invoice_kind, letter_of(kind)).fetch(text);
    return found ? done(text) : refused(error::nothing_found);
}

outcome sealed_clock(disk_file &disk)
{
    const row own = disk.values();
    return done(seal(text_kind::clock, any_disk, 0, 0, {{"time", clock_text(disk_time(own))}}, own.bytes("secret")));
}

} // namespace device
