#pragma once

#include "ftcommon/disk/disk_blocks.h"
#include "ftcommon/disk/nvo_skpcmd.h"
#include "ftcommon/invoice/device_invoice.h"

#include <QDateTime>

/// Issues, voids and reads invoices on the tax-control disk, tells the disk's state, and writes invoices as XML.
///
/// Failures stand in `as_returninfo`; `ab_tip` shows them to the operator as well. What an operation gives
/// back it writes only when it succeeds. `ab_check`: accept no other disk than the session's.
class nvo_fpmx2skpxx
{
public:
    // --- The disk's state
    bool of_hint_info(bool ab_fpdxx, bool ab_fpsyzs, bool ab_kpzzsj) { return iuo_cmd.of_hint_info(ab_fpdxx, ab_fpsyzs, ab_kpzzsj); }
    void warn_of_few_blanks() { of_hint_info(false, /*ab_fpsyzs=*/true, false); }
    /// Code and number of the next blank invoice; both are emptied when none is left.
    bool of_read_skp_fphm(bool ab_check, QString &as_fpdm, QString &as_fphm, bool ab_tip, QString &as_returninfo);
    /// The disk's day at 00:00:00, and its day and time.
    bool of_read_skp_time(bool ab_check, QDateTime &adt_date, QDateTime &adt_time, bool ab_tip, QString &as_returninfo);
    bool of_read_skp_fpmb(bool ab_check, bool ab_tip, QString &as_returninfo)
    {
        return iuo_cmd.of_read_template(ab_check, ab_tip, as_returninfo);
    }
    /// Fills the store with a row for each tax rate, in percent in `slv`.
    bool of_read_skp_szsm(bool ab_check, rt::store &ads_data, bool ab_tip, QString &as_returninfo);
    bool of_read_skp_jksj(bool ab_check, monitoring_data &a_jksj, bool ab_tip, QString &as_returninfo);
    /// Whether the day lies in the time for which the system may be used.
    static bool of_check_skp_qysj(const QDateTime &adt_date, bool ab_tip, QString &as_returninfo);

    // --- Issuing and voiding
    /// What `of_fpkj_makeoutinvo` answers; below 0 the disk is unchanged.
    enum issue_result { disk_refused = -3, invoice_refused = -1, issued_but_kept_wrongly = 0, issued = 1 };

    /// Issues the main store's current row with all item rows, then compares what the disk holds.
    /// `ai_type`: 0 positive, 1 negative. `as_skm` receives the tax-control code.
    int of_fpkj_makeoutinvo(const QString &as_nsrsbh, bool ab_tip, int ai_type, const invoice_stores &ads_data, QString &as_skm,
                            QString &as_returninfo);
    /// Voids a blank or an issued invoice; `adc_jehj` is its total before tax. A null argument is refused.
    bool of_fpkj_blankoutinvo(const QString &as_nsrsbh, bool ab_tip, const rt::nullable<QString> &as_fpdm,
                              const rt::nullable<QString> &as_fphm, const rt::nullable<rt::decimal> &adc_jehj,
                              const rt::nullable<QDateTime> &adt_zfrq, const rt::nullable<QString> &as_zfr, QString &as_returninfo);

    // --- Reading invoices back; the stores are emptied first
    /// False when code or numbers have the wrong length. Otherwise the rows tell what was found.
    bool of_read_fpmx_code(bool ab_check, const QString &as_fpdm, const QString &as_fphm_qs, const QString &as_fphm_zz,
                           const invoice_stores &ads_data, bool ab_tip, QString &as_returninfo);
    /// `as_unread` names the days that were not read completely; the caller tells the operator with `tell_unread_days`.
    bool of_read_fpmx_date(bool ab_check, const QDate &adate_qs, const QDate &adate_zz, const invoice_stores &ads_data,
                           QStringList &as_unread);
    /// The same work alone: the stores keep what they hold, and no box comes up.
    void append_days(bool ab_check, const QDate &adate_qs, const QDate &adate_zz, const invoice_stores &ads_data, QStringList &as_unread);
    /// Hands over the disk's own reply for each day that has invoices. Stops when `take` refuses one, or at a day that can't
    /// be read, which `as_unread` then names.
    bool read_days(bool ab_check, const QDate &adate_qs, const QDate &adate_zz, const std::function<bool(const QString &reply)> &take,
                   QStringList &as_unread);
    static void tell_unread_days(const QStringList &as_unread); ///< says nothing when there are none

    // --- Invoices of a period onto the transfer disk, a record a day; the operator is told of every failure
    QString transfer_record(int serial, const QString &body) const;
    bool of_write_fpmx_csp(const QString &as_nsrsbh, bool ab_check, const QDate &adate_qs, const QDate &adate_zz);
    /// As a report to the tax office, headed by the signature `as_sjqm`.
    bool of_write_bssj_fpmx(const QString &as_nsrsbh, bool ab_check, const QDate &adate_qs, const QDate &adate_zz, const QString &as_sjqm);

    // --- XML text
    static QString of_xml_switch1(const QString &as_string); ///< escapes
    static QString of_xml_switch2(const QString &as_string); ///< and takes that back
    /// Finds the first element of that name, without attributes, and gives its unescaped content.
    /// `ab_alter` drops the text up to its end, so that the next call finds the next one.
    static bool of_xml_analyze(QString &as_xml, const QString &as_field, QString &as_content, bool ab_alter);
    static QString of_xml_fpmx_write(const invoice_stores &ads_data);

    /// Puts the recipient's taxpayer number in front of the name, for printed lists.
    static void of_modify_nsrxx(rt::store &adw_data);

private:
    bool write_days(bool ab_check, const QDate &adate_qs, const QDate &adate_zz, const std::function<bool(const QString &record)> &write);

    nvo_skpcmd iuo_cmd;
};
