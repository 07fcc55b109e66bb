#pragma once

#include "ftcommon/disk/disk_type.h"
#include "ftcommon/helpers/nvo_cipher.h"
#include "runtime/core/decimal.h"

#include <QDate>
#include <QString>

#include <functional>

/// The commands of the two disks.
///
/// Every command returns whether the disk did what was asked, gives no reply when not, and puts the
/// failure in words into `as_returninfo`; `ab_tip` shows them to the operator as well. A disk that does not
/// answer is opened again on the way, which may ask for its PIN; a tax-control disk must be the session's then, and with
/// `ab_check` a transfer disk too. While rows wait for their commit it stays as it is. Instances are interchangeable.
/// Of a call's flags `ab_check` comes first, and `ab_tip` right before `as_returninfo`.
///
/// of_public_: either disk. of_skp_: the tax-control disk. of_csp_: the transfer disk.
class nvo_skpcmd : public nvo_cipher
{
public:
    static constexpr int ii_connect_number = 3; ///< calls of the device that one command makes at most

    // --- Connection
    bool of_public_closedisk(int ai_type);
    bool of_public_getcurstatus(int ai_type, bool ab_check, bool ab_tip); ///< opens the disk again when it does not answer

    // --- Opening a disk and taking its data into the session, in ftcommon/session. `gb_skcsp_link` tells the outcome.
    void of_public_opendisk(int ai_type, bool ab_check);
    void of_public_opendisk_lg(int ai_type, bool ab_check); ///< at the program's start, with the PIN of the launch argument
    /// The registration and template of a disk that accepted its PIN, into the session. False: the disk was closed.
    bool of_read_skp_data();
    /// The same for a disk of that number; `usable` is asked once the disk serves the session's invoice type.
    bool of_read_skp_data(const QString &as_skpbh, bool ab_check, const std::function<bool()> &usable);
    /// The digit counts of invoice codes and numbers, from the disk's template into the session.
    bool of_read_template(bool ab_check, bool ab_tip, QString &as_returninfo);
    /// Lists the invoice sections in the session, warns of few blank invoices and of a near deadline.
    bool of_hint_info(bool ab_fpdxx, bool ab_fpsyzs, bool ab_kpzzsj);

    // --- Either disk
    static bool is_pin(const QString &as_password); ///< of 1 to 8 bytes of GBK; the operator is told when it is not
    bool of_public_checkpin(int ai_type, const QString &as_password, bool ab_tip, QString &as_returninfo);
    bool of_public_modifypin(int ai_type, const QString &as_old_password, const QString &as_new_password, bool ab_tip,
                             QString &as_returninfo);
    /// `as_time`: "YYYY-MM-DD  HH:MM:SS" with two blanks; `as_error`: the disk's own 14 digits.
    bool of_public_getclock(int ai_type, bool ab_check, QString &as_time, QString &as_error, bool ab_tip, QString &as_returninfo);
    /// Why these two texts are no day and time; "" when they are.
    static QString clock_fault(const QString &as_time, const QString &as_error);
    bool of_public_getexeresult(int ai_type, bool ab_check, QString &as_result, bool ab_tip, QString &as_returninfo);
    bool of_public_querycurtaxapp(int ai_type, bool ab_check, int &ai_taxapp, bool ab_tip, QString &as_returninfo);
    bool of_public_queryspace(int ai_type, bool ab_check, qint64 &al_space, bool ab_tip, QString &as_returninfo); ///< free bytes
    /// Blocks: "01" monitoring, "02" and "03" registration, "04" tax rates; "11" the transfer disk's registration.
    bool of_public_readmanagedata(int ai_type, bool ab_check, const QString &as_no, QString &as_glxx, bool ab_tip, QString &as_returninfo);
    bool of_public_selecttaxapp(int ai_type, bool ab_check, int ai_taxapp, bool ab_tip, QString &as_returninfo);
    bool of_public_updatelogininfo(int ai_type, bool ab_check, const QString &as_djxx, bool ab_tip, QString &as_returninfo);
    /// `ab_new`: whether the disk is of the newer generation.
    bool of_public_getdiskversion(int ai_type, bool ab_check, const QString &as_disknumber, QString &as_edition, bool &ab_new, bool ab_tip,
                                  QString &as_returninfo);
    bool of_public_queryrtckeystate(int ai_type, bool ab_check, QString &as_rtcstate, bool ab_tip, QString &as_returninfo);
    /// Whether a disk in that state wants `of_public_updateclock` around its commands.
    static bool is_guarded(const QString &as_rtcstate) { return as_rtcstate.mid(20, 4).toUpper() == "C447"; }
    bool of_public_updateclock(const QString &as_nsrsbh, int ai_type, bool ab_check, int ai_mode, const QString &as_clock, bool ab_tip,
                               QString &as_returninfo);

    // --- Tax-control disk: issuing and voiding
    /// `ai_fplx`: 0 positive, 1 negative. `as_skm` receives the tax-control code.
    bool of_skp_makeoutinvo(const QString &as_nsrsbh, int ai_fplx, const QString &as_dkbz, const QString &as_fpmx, QString &as_skm,
                            bool ab_tip, QString &as_returninfo);
    bool of_skp_blankoutinvo(const QString &as_nsrsbh, const QString &as_fpmx, bool ab_tip, QString &as_returninfo);

    // --- Tax-control disk: invoices
    /// `ab_null`: a disk without sections counts as success with an empty reply.
    bool of_skp_queryinvosection(bool ab_check, QString &as_fpdxx, bool ab_null, bool ab_tip, QString &as_returninfo);
    bool of_skp_getinvostatus(bool ab_check, const QString &as_fpdm, const QString &as_fphm, QString &as_fpstatus, bool ab_tip,
                              QString &as_returninfo);
    bool of_skp_querylastinvodetail(bool ab_check, QString &as_fpmx, bool ab_tip, QString &as_returninfo);
    /// `ai_mode` 0: by code and numbers; 1: by days, where a period without invoices gives true and no records.
    bool of_skp_readinvodetail(bool ab_check, int ai_mode, const QDate &adate_qs, const QDate &adate_zz, const QString &as_fpdm,
                               const QString &as_fphm_qs, const QString &as_fphm_zz, QString &as_fpmx, bool ab_tip, QString &as_returninfo);
    bool of_skp_queryinvoused(bool ab_check, const QDate &adate_qs, const QDate &adate_zz, QString &as_fpsyxx, bool ab_tip,
                              QString &as_returninfo);
    bool of_skp_querycursum(const QString &as_nsrsbh, bool ab_check, QString &as_fpxx, bool ab_tip, QString &as_returninfo);
    bool of_skp_recordinvo(bool ab_check, const QString &as_fpxx, bool ab_tip, QString &as_returninfo);

    // --- Tax-control disk: invoice types, template, sub-users
    bool of_skp_selectinvotype(bool ab_check, int ai_fplx, bool ab_tip, QString &as_returninfo);
    bool of_skp_queryallinvotype(bool ab_check, QString &as_fplx, bool ab_tip, QString &as_returninfo);
    bool of_skp_querycurinvotype(bool ab_check, int &ai_fplx, bool ab_tip, QString &as_returninfo);
    bool of_skp_querycurinvotemp(bool ab_check, QString &as_fpmb, bool ab_tip, QString &as_returninfo);
    bool of_skp_querysubuser(const QString &as_nsrsbh, bool ab_check, QString &as_yhlx, bool ab_tip, QString &as_returninfo);

    // --- Tax-control disk: reporting, monitoring data, clock
    bool of_skp_getsignature(bool ab_check, const QDate &adate_qs, const QDate &adate_zz, QString &as_sjqm, bool ab_tip,
                             QString &as_returninfo);
    bool of_skp_readlastdeclaredate(bool ab_check, QString &as_time, bool ab_tip, QString &as_returninfo); ///< "YYYY-MM-DD  "
    bool of_skp_readrtcinvoice(bool ab_check, int ai_taxapp, int ai_fplx, QString &as_fpjkxxk, bool ab_tip, QString &as_returninfo);
    bool of_skp_writertcinvoice(const QString &as_fpjkxxk, bool ab_tip, QString &as_returninfo);
    bool of_skp_sendctldata(const QString &as_nsrsbh, bool ab_check, const QString &as_jkglsj, bool ab_tip, QString &as_returninfo);
    bool of_skp_setrtctime(bool ab_check, const QString &as_time, bool ab_tip, QString &as_returninfo);
    bool of_skp_readskpdeclaredata(bool ab_check, const QString &as_condition, QString &as_declaredata, bool ab_tip,
                                   QString &as_returninfo);
    bool of_skp_readskpdeclareindex(bool ab_check, int ai_datatype, QString &as_declareindex, bool ab_tip, QString &as_returninfo);
    bool of_skp_writeskpdeclaredata(bool ab_check, const QString &as_declaredata, bool ab_tip, QString &as_returninfo);

    // --- Transfer disk
    bool of_csp_getrtctime(QString &as_time, bool ab_tip, QString &as_returninfo);
    bool of_csp_readbuyinvoinfo(const QString &as_skpbh, int ai_fplx, QString &as_fplgxx, bool ab_tip, QString &as_returninfo);
    bool of_csp_readlogininfo(const QString &as_skpbh, int ai_fplx, QString &as_djxx, bool ab_tip, QString &as_returninfo);
    bool of_csp_readrtcdeclaredata(const QString &as_skpbh, int ai_fplx, QString &as_data, bool ab_tip, QString &as_returninfo);
    bool of_csp_readctldata(const QString &as_nsrsbh, const QString &as_skpbh, int ai_fplx, QString &as_jkglsj, bool ab_tip,
                            QString &as_returninfo);
    bool of_csp_writecheckinvodetail(const QString &as_nsrsbh, bool ab_check, const QString &as_fpmx, bool ab_tip, QString &as_returninfo);
    bool of_csp_writedeclaredata(const QString &as_nsrsbh, bool ab_check, int ai_fplx, const QString &as_bssj, bool ab_tip,
                                 QString &as_returninfo);
    /// True when the transfer disk holds no copied report of the session's tax-control disk.
    bool of_csp_readdeclaredata(const QString &as_skpbh, bool ab_tip, QString &as_returninfo);

    // --- Hexadecimal fields of the disks' texts; widths count hexadecimal digits
    QString of_switch_asc2hex(const QString &as_asc, int al_len) const;
    QString of_switch_hex2asc(const QString &as_hex) const;
    rt::decimal of_switch_hex2dec(const QString &as_hex, int ai_decimal) const;
    QString of_switch_dec2hex(const rt::decimal &adc_number, int ai_decimal, int al_len) const;

    // --- Failures in the operator's words
    /// `ai_state`: what the device function returned; `as_err` names the command.
    void of_public_show_error_code(int ai_type, bool ab_tip, int ai_state, const QString &as_err, QString &as_returninfo);
    bool of_public_getlasterr_code(int ai_type, bool ab_tip, const QString &as_err, const QString &as_code,
                                   QString &as_returninfo); ///< always false
};
