#include "outside/device/command.h"
#include "outside/device/errors.h"
#include "outside/device/hex.h"
#include "outside/device/tax_control.h"
#include "outside/device/transfer_records.h"

using namespace device;

namespace {

constexpr int condition_length = 22;

} // namespace

namespace tax_control {

qint16 WriteDeclareData(qint16 bdataflag, const QByteArray &sdeclaredata)
{
    const command asked {.entry = "WriteDeclareData",
                         .arguments = {bdataflag, sdeclaredata},
                         .disk = transfer_disk,
                         .well_formed = bdataflag == 0 && is_transfer_record(sdeclaredata),
                         .needs_clock = true};
    return run(asked, [&](open_disk &disk) { return write_record(disk.file, declare_records, sdeclaredata); });
}

qint16 WriteCheckInvoDetail(const QByteArray &sinvodetail)
{
    const command asked {.entry = "WriteCheckInvoDetail",
                         .arguments = {sinvodetail},
                         .disk = transfer_disk,
                         .well_formed = is_transfer_record(sinvodetail),
                         .needs_clock = true};
    return run(asked, [&](open_disk &disk) { return write_record(disk.file, section_records, sinvodetail); });
}

qint16 ReadDeclareData(qint16 bdatatype, const QByteArray &scondition, QByteArray &sdeclaredata)
{
    const command asked {.entry = "ReadDeclareData",
                         .arguments = {bdatatype, scondition},
                         .disk = transfer_disk,
                         .well_formed = bdatatype == 0 && scondition.size() == condition_length};
    return run(asked, sdeclaredata, [&](open_disk &disk) { return read_declare_records(disk.file, field(scondition, 1, 12)); });
}

qint16 ReadRTCDeclareData(const QByteArray &sskdisknumber, qint16 binvotype, QByteArray &srespbuffer)
{
    const command asked {.entry = "ReadRTCDeclareData", .arguments = {sskdisknumber, binvotype}, .disk = transfer_disk};
    return run(asked, srespbuffer,
               [&](open_disk &disk) { return read_reply(disk.file, sskdisknumber, binvotype, text_kind::report_receipt); });
}

qint16 ReadCtlData(const QByteArray &sskdisknumber, qint16 binvotype, QByteArray &srespbuffer)
{
    const command asked {.entry = "ReadCtlData", .arguments = {sskdisknumber, binvotype}, .disk = transfer_disk, .needs_clock = true};
    return run(asked, srespbuffer,
               [&](open_disk &disk) { return read_reply(disk.file, sskdisknumber, binvotype, text_kind::monitoring_data); });
}

qint16 ReadBuyInvoInfo(const QByteArray &sskdisknumber, qint16 binvotype, QByteArray &srespbuffer)
{
    const command asked {.entry = "ReadBuyInvoInfo", .arguments = {sskdisknumber, binvotype}, .disk = transfer_disk};
    return run(asked, srespbuffer,
               [&](open_disk &disk) { return read_reply(disk.file, sskdisknumber, binvotype, text_kind::purchased_sections); });
}

qint16 ReadLoginInfo(const QByteArray &sskdisknumber, qint16 binvotype, QByteArray &srespbuffer)
{
    return run({.entry = "ReadLoginInfo", .arguments = {sskdisknumber, binvotype}, .disk = transfer_disk}, srespbuffer,
               [](open_disk &) { return refused(error::nothing_found); });
}

qint16 GetRTCTime(QByteArray &stime)
{
    return run({.entry = "GetRTCTime", .disk = transfer_disk}, stime, [](open_disk &disk) { return sealed_clock(disk.file); });
}

} // namespace tax_control
