/*
 * Moves data between the transfer disk and the tax-control disk, with one job for each of four
 * buttons. A click passes run() a description of the job; run() asks, calls the work function and,
 * on success, logs and reports it. The work functions chain disk commands, so that a later one
 * runs on what an earlier one has read. The period on the screen and the state of the report
 * button come from wf_initialize_date(), at the start and again after jobs that can move the
 * period.
 */
#include "ftexchange/w_xxjh_hzbg.h"

#include "ftcommon/exchange/transfer_report.h"
#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/helpers/please_wait.h"
#include "ftcommon/issuing/issuing_period.h"
#include "globals.h"

static const rt::registered<w_xxjh_hzbg> registration("w_xxjh_hzbg");

w_xxjh_hzbg::w_xxjh_hzbg() : w_exchange_sheet("w_xxjh_hzbg", "汇总与变更", {2647, 1370}, {.tag = "退出汇总与变更！", .tab = 10})
{
    // clang-format off
    open                += [this] { show_period(sle_qsrq, sle_zzrq); };
    cb_bssj.clicked     += [this] { run(cb_bssj,     {"是否报送数据？",         "10", "数据报送成功！",         &w_xxjh_hzbg::report}); };
    cb_fxfplgxx.clicked += [this] { run(cb_fxfplgxx, {"是否反写发票领购信息？", "05", "发票领购信息反写成功！", &w_xxjh_hzbg::write_back_purchases}); };
    cb_fxjkglsj.clicked += [this] { run(cb_fxjkglsj, {"是否反写监控管理数据？", "05", "监控管理数据反写成功！", &w_xxjh_hzbg::write_back_monitoring_data, /*moves_period=*/true}); };
    cb_gxskpsz.clicked  += [this] { run(cb_gxskpsz,  {"是否更新税控盘时钟？",   "05", "税控盘时钟更新成功！",   &w_xxjh_hzbg::wf_update_skp_time, /*moves_period=*/true}); };
    // clang-format on
}

// After No or a failed job the button stays usable; after success it is disabled, so a second
// click can't repeat the job. The report button can be enabled again later, because
// wf_initialize_date() sets it by the period.
void w_xxjh_hzbg::run(rt::command_button &pressed, const operation &what)
{
    if (confirm(what.question) && (this->*what.work)()) {
        if (what.moves_period) follow_period();
        nvo_common::of_write_log(gs_yhid, gs_yhlx, gs_fplx, what.log_code, "汇总与变更", what.success);
        rt::message_box("提示信息", what.success);
        pressed.disable();
    }
    cb_exit.set_focus();
}

// When the disk gives no time, an invalid day is passed on, which leads to zeros in both fields
// and a disabled report button.
void w_xxjh_hzbg::follow_period() { wf_initialize_date(read_disk_time().value_or(QDateTime()).date()); }

void w_xxjh_hzbg::wf_initialize_date(const QDate &adate_cur)
{
    reporting_period period;
    period.today = adate_cur;
    // An invalid day skips the read, and a failed read shows an empty period instead of whatever
    // read_days() left in this one.
    const bool is_read = adate_cur.isValid() && period.read_days(false, true);
    show_period(sle_qsrq, sle_zzrq, is_read ? period : reporting_period());
    cb_bssj.enable(is_read && period.has_days());
}

// --- To the tax office and back

/// While the window stands, a day may end or an online report move the period.
bool w_xxjh_hzbg::report()
{
    if (!iuo_cmd.of_public_getcurstatus(transfer_disk, true, true)) return false;
    const std::optional<reporting_period> period = due_period(sle_qsrq, sle_zzrq);
    // An empty period needs no message here, as due_period() has already given it.
    return period && while_waiting([&] { return report_to_transfer_disk(period->first, period->cut_off()); });
}

bool w_xxjh_hzbg::write_back_purchases()
{
    QString sections;
    return iuo_cmd.of_csp_readbuyinvoinfo(gs_skpbh, gi_fplx, sections, true, told)
        && iuo_cmd.of_skp_recordinvo(false, sections, true, told);
}

/// A disk of the old generation takes no answer while a newer report waits on the transfer disk.
bool w_xxjh_hzbg::write_back_monitoring_data()
{
    // The clock is set first, and the receipt is written before the control data are read and
    // sent. Nothing here takes back a step, so after a failure the tax-control disk keeps what was
    // already written.
    QString receipt, edition, data;
    bool is_new = false;
    // clang-format off
    return wf_update_skp_time()
        && iuo_cmd.of_csp_readrtcdeclaredata(gs_skpbh, gi_fplx, receipt, true, told)
        && iuo_cmd.of_public_getdiskversion(tax_control_disk, true, gs_skpbh, edition, is_new, true, told)
        && (is_new || iuo_cmd.of_csp_readdeclaredata(gs_cspbh, true, told))
        && iuo_cmd.of_skp_writertcinvoice(receipt, true, told)
        && iuo_cmd.of_csp_readctldata(gs_dkdw_dm, gs_skpbh, gi_fplx, data, true, told)
        && iuo_cmd.of_skp_sendctldata(gs_dkdw_dm, true, data, true, told);
    // clang-format on
}

// --- The transfer disk's time onto the tax-control disk

bool w_xxjh_hzbg::wf_update_skp_time()
{
    QString transfer_state, own_state;
    if (!iuo_cmd.of_public_queryrtckeystate(transfer_disk, false, transfer_state, true, told)) return false;
    if (!iuo_cmd.of_public_queryrtckeystate(tax_control_disk, false, own_state, true, told)) return false;
    // When both disks are guarded or neither is, a plain copy is enough; otherwise the extra clock
    // steps depend on which side is guarded.
    const bool from_guarded = iuo_cmd.is_guarded(transfer_state), to_guarded = iuo_cmd.is_guarded(own_state);
    const bool is_copied = from_guarded == to_guarded ? copy_time(true)
                         : to_guarded                 ? copy_time_to_guarded_disk()
                                                      : copy_time_from_guarded_disk();
    // In all three cases the time is then read afresh and set a second time, now with ab_check
    // off.
    return is_copied && copy_time(false);
}

bool w_xxjh_hzbg::copy_time(bool ab_check)
{
    QString time;
    return iuo_cmd.of_csp_getrtctime(time, true, told) && iuo_cmd.of_skp_setrtctime(ab_check, time, true, told);
}

bool w_xxjh_hzbg::copy_time_to_guarded_disk()
{
    QString time, shown_clock, clock;
    const bool is_set = iuo_cmd.of_csp_getrtctime(time, true, told)
                     && iuo_cmd.of_public_getclock(transfer_disk, true, shown_clock, clock, true, told)
                     && iuo_cmd.of_skp_setrtctime(true, time, true, told);
    // By now the time is set, so the result of this update is ignored and can't turn the job into
    // a failure.
    if (is_set) iuo_cmd.of_public_updateclock(gs_dkdw_dm, tax_control_disk, true, 1, clock, false, told);
    return is_set;
}

bool w_xxjh_hzbg::copy_time_from_guarded_disk()
{
    QString time, shown_clock, clock;
    if (!iuo_cmd.of_public_getclock(transfer_disk, true, shown_clock, clock, true, told)) return false;
    if (!iuo_cmd.of_public_updateclock(gs_dkdw_dm, transfer_disk, true, 0, clock, true, told)) return false;
    const bool is_read = iuo_cmd.of_csp_getrtctime(time, true, told);
    // The update with 1 follows the one with 0 even if the time couldn't be read in between; that
    // is why the read's result is kept and not returned at once.
    iuo_cmd.of_public_updateclock(gs_dkdw_dm, transfer_disk, true, 1, clock, !is_read, told);
    return is_read && iuo_cmd.of_skp_setrtctime(true, time, true, told);
}
