#include "outside/device/command.h"
#include "outside/device/disk_replies.h"
#include "outside/device/errors.h"
#include "outside/device/hex.h"
#include "outside/device/invoices.h"
#include "outside/device/office_texts.h"
#include "outside/device/tax_control.h"

using namespace device;

namespace {

constexpr int highest_invoice_kind = 255;

bool are_days(const QByteArray &from, const QByteArray &to) { return day_of(from).isValid() && day_of(to).isValid(); }

} // namespace

namespace tax_control {

// --- Invoice kinds, sections and sums

qint16 SelectInvoType(qint16 binvotype)
{
    const bool is_kind = binvotype >= 0 && binvotype <= highest_invoice_kind;
    return run({.entry = "SelectInvoType", .arguments = {binvotype}, .well_formed = is_kind}, [&](open_disk &disk) {
        if (!disk.invoice_kinds.contains(binvotype)) return refused(error::wrong_invoice_kind);
        disk.invoice_kind = binvotype;
        return done();
    });
}

qint16 QueryCurInvoType(QByteArray &sinvotype)
{
    return run({.entry = "QueryCurInvoType"}, sinvotype, [](open_disk &disk) {
        return disk.invoice_kind < 0 ? refused(error::no_kind_selected) : done(hex_number(disk.invoice_kind, 2));
    });
}

qint16 QueryAllInvoType(QByteArray &sinvotypes)
{
    return run({.entry = "QueryAllInvoType"}, sinvotypes, [](open_disk &disk) {
        QByteArray reply;
        for (const int application : disk.file.values("applications").list("applications"))
            for (const int kind : std::as_const(disk.invoice_kinds)) reply += hex_number(application, 2) + hex_number(kind, 2);
        return done(reply);
    });
}

qint16 QueryCurInvoTemp(QByteArray &stemplate)
{
    return run({.entry = "QueryCurInvoTemp", .own_kind = true}, stemplate, [](open_disk &) { return done(invoice_template); });
}

qint16 QueryInvoSection(QByteArray &srespbuffer)
{
    return run({.entry = "QueryInvoSection", .own_kind = true}, srespbuffer, [](open_disk &disk) { return held_sections(disk.file); });
}

qint16 GetInvoStatus(const QByteArray &sinvocode, const QByteArray &sinvonumber, QByteArray &sstatus)
{
    return run({.entry = "GetInvoStatus", .arguments = {sinvocode, sinvonumber}, .own_kind = true}, sstatus,
               [&](open_disk &disk) { return done(invoice_status(disk.file, sinvocode, sinvonumber)); });
}

qint16 QueryCurSum(QByteArray &srespbuffer)
{
    return run({.entry = "QueryCurSum", .own_kind = true, .needs_clock = true}, srespbuffer,
               [](open_disk &disk) { return done(sums_reply(sums_of(disk.file, disk.file.text("period_from"), end_of_time))); });
}

qint16 QueryInvoUsed(const QByteArray &sstartdate, const QByteArray &senddate, QByteArray &sinvoinfo)
{
    const command asked {
        .entry = "QueryInvoUsed", .arguments = {sstartdate, senddate}, .well_formed = are_days(sstartdate, senddate), .own_kind = true};
    return run(asked, sinvoinfo, [&](open_disk &disk) { return done(sums_reply(sums_of(disk.file, sstartdate, senddate))); });
}

// --- Invoices

qint16 MakeoutInvo(qint16 binvotype, qint16 bdkflag, const QByteArray &sinvodetail, QByteArray &srespbuffer)
{
    const auto is_flag = [](qint16 value) { return value == 0 || value == 1; };
    const command asked {.entry = "MakeoutInvo",
                         .arguments = {binvotype, bdkflag, sinvodetail},
                         .well_formed = is_flag(binvotype) && is_flag(bdkflag) && is_detail_string(sinvodetail),
                         .own_kind = true,
                         .needs_clock = true};
    return run(asked, srespbuffer, [&](open_disk &disk) { return issue(disk.file, binvotype, bdkflag, sinvodetail); });
}

qint16 BlankoutInvo(const QByteArray &sinvoinfo)
{
    const command asked {.entry = "BlankoutInvo",
                         .arguments = {sinvoinfo},
                         .well_formed = is_void_request(sinvoinfo),
                         .own_kind = true,
                         .needs_clock = true};
    return run(asked, [&](open_disk &disk) { return void_invoice(disk.file, sinvoinfo); });
}

qint16 ReadInvoDetailLength(qint16 bmode, const QByteArray &scondition, QByteArray &srespbuffer)
{
    const read_condition which = read_condition_of(bmode, scondition);
    return run({.entry = "ReadInvoDetailLength", .arguments = {bmode, scondition}, .well_formed = which.mode >= 0, .own_kind = true},
               srespbuffer, [&](open_disk &disk) { return length_of_invoices(disk.file, which); });
}

qint16 ReadInvoDetail(qint16 bmode, const QByteArray &scondition, QByteArray &srespbuffer)
{
    const read_condition which = read_condition_of(bmode, scondition);
    return run({.entry = "ReadInvoDetail", .arguments = {bmode, scondition}, .well_formed = which.mode >= 0, .own_kind = true}, srespbuffer,
               [&](open_disk &disk) { return read_invoices(disk.file, which); });
}

qint16 QueryLastInvoDetail(QByteArray &srespbuffer)
{
    return run({.entry = "QueryLastInvoDetail", .own_kind = true}, srespbuffer, [](open_disk &disk) { return latest_invoice(disk.file); });
}

// --- What goes to the tax office and comes from it

qint16 GetSignature(const QByteArray &sdatestart, const QByteArray &sdateend, QByteArray &srespbuffer)
{
    const command asked {
        .entry = "GetSignature", .arguments = {sdatestart, sdateend}, .well_formed = are_days(sdatestart, sdateend), .own_kind = true};
    return run(asked, srespbuffer, [&](open_disk &disk) { return report_signature(disk.file, sdatestart, sdateend); });
}

qint16 ReadRTCInvoice(qint16 bapptype, qint16 binvotype, QByteArray &srespbuffer)
{
    return run({.entry = "ReadRTCInvoice", .arguments = {bapptype, binvotype}}, srespbuffer,
               [&](open_disk &disk) { return monitoring_state(disk.file, bapptype, binvotype); });
}

qint16 WriteRTCInvoice(qint16 bauthmode, const QByteArray &sinvoinfo)
{
    return run({.entry = "WriteRTCInvoice", .arguments = {bauthmode, sinvoinfo}, .well_formed = bauthmode == 0},
               [&](open_disk &disk) { return take_receipt(disk.file, sinvoinfo); });
}

qint16 ReadLastDeclareDate(QByteArray &sdate)
{
    return run({.entry = "ReadLastDeclareDate"}, sdate, [](open_disk &disk) { return done(disk.file.text("declared_to").toLatin1()); });
}

qint16 SendCtlData(qint16 bauthmode, const QByteArray &sctldata, const QByteArray &sdate, const QByteArray &sfactor)
{
    const command asked {
        .entry = "SendCtlData", .arguments = {bauthmode, sctldata, sdate, sfactor}, .well_formed = bauthmode == 0, .needs_clock = true};
    return run(asked, [&](open_disk &disk) { return take_monitoring_data(disk.file, sctldata); });
}

qint16 RecordInvo(qint16 bauthmode, const QByteArray &sinvoinfo)
{
    return run({.entry = "RecordInvo", .arguments = {bauthmode, sinvoinfo}, .well_formed = bauthmode == 0, .own_kind = true},
               [&](open_disk &disk) { return take_sections(disk.file, sinvoinfo); });
}

qint16 SetRTCTime(const QByteArray &stime)
{
    return run({.entry = "SetRTCTime", .arguments = {stime}}, [&](open_disk &disk) { return take_clock(disk.file, stime); });
}

// --- Without a use here

qint16 QuerySubUser(const QByteArray &ssubyhsbh)
{
    return run({.entry = "QuerySubUser", .arguments = {ssubyhsbh}}, [](open_disk &) { return refused(error::no_such_subuser); });
}

qint16 WriteSKPDeclareData(const QByteArray &sdeclaredata)
{
    return run({.entry = "WriteSKPDeclareData", .arguments = {sdeclaredata}}, [](open_disk &) { return refused(error::no_such_command); });
}

qint16 ReadSKPDeclareIndex(qint16 bdatatype, QByteArray &sdeclareindex)
{
    return run({.entry = "ReadSKPDeclareIndex", .arguments = {bdatatype}}, sdeclareindex,
               [](open_disk &) { return refused(error::nothing_found); });
}

qint16 ReadSKPDeclareData(const QByteArray &scondition, QByteArray &sdeclaredata)
{
    return run({.entry = "ReadSKPDeclareData", .arguments = {scondition}}, sdeclaredata,
               [](open_disk &) { return refused(error::nothing_found); });
}

} // namespace tax_control
