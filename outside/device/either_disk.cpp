#include "outside/device/command.h"
#include "outside/device/disk_replies.h"
#include "outside/device/errors.h"
#include "outside/device/hex.h"
#include "outside/device/tax_control.h"
#include "runtime/core/text.h"

using namespace device;

namespace {

constexpr int pin_tries = 10;
constexpr int longest_pin = 8;

bool is_pin(const QByteArray &pin) { return !pin.isEmpty() && pin.size() <= longest_pin; }

/// Each wrong PIN takes one of the tries, the right one gives them back.
outcome check_pin(disk_file &disk, const QByteArray &pin)
{
    outcome checked;
    const auto keep_tries = [&](qint64 left) { disk.tables().execute("UPDATE disk SET pin_left = ?", left); };
    disk.change([&] {
        const row own = disk.values();
        const qint64 left = own.number("pin_left");
        if (left == 0) {
            checked = refused(error::pin_locked);
        } else if (is_pin(pin) && pin_check(disk.number(), pin) == own.text("pin_check").toUpper()) {
            if (left != pin_tries) keep_tries(pin_tries);
        } else {
            checked = refused(error::wrong_pin + hex_number(left - 1, 1));
            keep_tries(left - 1);
        }
        return done();
    });
    return checked;
}

} // namespace

namespace tax_control {

qint16 OpenDisk(qint16 uctype, QByteArray &sdiskserialnumber)
{
    return run_closed({.entry = "OpenDisk", .arguments = {uctype}, .disk = uctype}, sdiskserialnumber,
                      [&] { return device::open(disk_type(uctype)) ? done(disk_in_slot(disk_type(uctype)).toLatin1()) : no_connection(); });
}

qint16 CloseDisk(qint16 uctype)
{
    QByteArray no_reply;
    return run_closed({.entry = "CloseDisk", .arguments = {uctype}, .disk = uctype}, no_reply, [&] {
        device::close(disk_type(uctype));
        return done();
    });
}

qint16 GetCurStatus(qint16 uctype, QByteArray &sstatus)
{
    return run({.entry = "GetCurStatus", .arguments = {uctype}, .disk = uctype}, sstatus, [](open_disk &disk) {
        const bool has_invoices = disk.file.is(tax_control_disk);
        return done(has_invoices ? status_word(disk.file, disk.invoice_kind >= 0) : QByteArray(16, '0'));
    });
}

qint16 CheckPIN(qint16 uctype, const QByteArray &spwd)
{
    const command asked {.entry = "CheckPIN", .arguments = {uctype, switchboard::secret()}, .disk = uctype, .needs_pin = false};
    return run(asked, [&](open_disk &disk) {
        const outcome checked = check_pin(disk.file, spwd);
        if (!checked.is_done()) return checked;
        if (disk.file.is(tax_control_disk)) disk.invoice_kinds = disk.file.values("kinds").list("kinds");
        disk.ready = true;
        return checked;
    });
}

qint16 ModifyPIN(qint16 uctype, const QByteArray &soldpwd, const QByteArray &snewpwd)
{
    const command asked {.entry = "ModifyPIN",
                         .arguments = {uctype, switchboard::secret(), switchboard::secret()},
                         .disk = uctype,
                         .needs_pin = false,
                         .well_formed = is_pin(snewpwd)};
    return run(asked, [&](open_disk &disk) {
        const outcome checked = check_pin(disk.file, soldpwd);
        if (!checked.is_done()) return checked;
        return disk.file.change([&] {
            disk.file.tables().execute("UPDATE disk SET pin_check = ?", pin_check(disk.file.number(), snewpwd));
            return done();
        });
    });
}

qint16 QuerySpace(qint16 uctype, QByteArray &sspace)
{
    return run({.entry = "QuerySpace", .arguments = {uctype}, .disk = uctype}, sspace,
               [](open_disk &disk) { return done(hex_number(disk.file.free_space(disk.file.values()), 8)); });
}

qint16 SelectTaxApp(qint16 uctype, qint16 bapptype)
{
    const command asked {.entry = "SelectTaxApp",
                         .arguments = {uctype, bapptype},
                         .disk = uctype,
                         .needs_pin = false,
                         .well_formed = bapptype == 1 || bapptype == 2};
    return run(asked, [&](open_disk &disk) {
        if (!disk.file.values("applications").list("applications").contains(bapptype)) return refused(error::no_such_application);
        disk.application = bapptype;
        return done();
    });
}

qint16 QueryCurTaxApp(qint16 uctype, QByteArray &staxapp)
{
    return run({.entry = "QueryCurTaxApp", .arguments = {uctype}, .disk = uctype}, staxapp,
               [](open_disk &disk) { return done(hex_number(disk.application, 2)); });
}

qint16 UpdateLoginInfo(qint16 uctype, qint16 bauthmode, const QByteArray &slogininfo)
{
    return run({.entry = "UpdateLoginInfo", .arguments = {uctype, bauthmode, slogininfo}, .disk = uctype},
               [](open_disk &) { return refused(error::no_such_command); });
}

qint16 GetDiskVersion(qint16 uctype, const QByteArray &sskdisknumber, QByteArray &sversion)
{
    return run({.entry = "GetDiskVersion", .arguments = {uctype, sskdisknumber}, .disk = uctype}, sversion,
               [](open_disk &disk) { return done(rt::to_gbk(disk.file.text("edition"))); });
}

qint16 ReadManageData(qint16 uctype, qint16 btag, QByteArray &smanagedata)
{
    return run({.entry = "ReadManageData", .arguments = {uctype, btag}, .disk = uctype}, smanagedata,
               [&](open_disk &disk) { return management_data(disk.file, btag); });
}

qint16 GetExeResult(qint16 uctype, QByteArray &srespbuffer)
{
    return run({.entry = "GetExeResult", .arguments = {uctype}, .disk = uctype}, srespbuffer, [](open_disk &) { return done("0000"); });
}

qint16 GetClock(qint16 uctype, QByteArray &sclock)
{
    return run({.entry = "GetClock", .arguments = {uctype}, .disk = uctype}, sclock,
               [](open_disk &disk) { return done(clock_text(disk_time(disk.file.values("clock"))).toLatin1()); });
}

qint16 UpdateClock(qint16 uctype, qint16 bmode, const QByteArray &snsrsbh, const QByteArray &sclock)
{
    const command asked {.entry = "UpdateClock",
                         .arguments = {uctype, bmode, snsrsbh, sclock},
                         .disk = uctype,
                         .well_formed = (bmode == 0 || bmode == 1) && clock_time(sclock).isValid()};
    return run(asked, [&](open_disk &disk) {
        if (snsrsbh.trimmed() != disk.file.text("taxpayer").toLatin1()) return refused(error::wrong_taxpayer);
        disk.clock_given = bmode == 0;
        return done();
    });
}

qint16 QueryRTCKeyState(qint16 uctype, QByteArray &sstate)
{
    return run({.entry = "QueryRTCKeyState", .arguments = {uctype}, .disk = uctype}, sstate,
               [](open_disk &disk) { return done(QByteArray(20, '0') + disk.file.text("clock_state").toLatin1()); });
}

void GetLastErr(QByteArray &serror)
{
    const auto scripted = switchboard::ask("GetLastErr", {});
    serror = scripted ? scripted->reply : last_error();
}

} // namespace tax_control
