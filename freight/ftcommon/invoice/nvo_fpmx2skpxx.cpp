/*
 * Carries out invoice work on the tax-control disk through the command object iuo_cmd, turning the
 * disk's text replies into values and store rows and the stores into command strings. Issuing
 * reads the new invoice back and compares it with what was sent. Periods are read day by day:
 * append_days goes on after a bad day and collects its date, while read_days stops there. The
 * transfer disk is fed by read_days through write_days, which numbers the records. Most failures
 * end in fail, which sets the text and shows it if asked.
 */
#include "ftcommon/invoice/nvo_fpmx2skpxx.h"

#include "ftcommon/disk/invoice_sections.h"
#include "ftcommon/helpers/nvo_common.h"
#include "globals.h"
#include "runtime/core/text.h"
#include "runtime/windows/dialogs.h"

/// Always false, for a plain return.
static bool fail(const QString &text, bool ab_tip, QString &as_returninfo, const QString &title = "提示信息")
{
    as_returninfo = text;
    if (ab_tip) rt::message_box(title, text);
    return false;
}

// --- The disk's state

bool nvo_fpmx2skpxx::of_read_skp_fphm(bool ab_check, QString &as_fpdm, QString &as_fphm, bool ab_tip, QString &as_returninfo)
{
    QString reply;
    // If the query itself fails, code and number keep their old values; they are emptied only when
    // the disk answers that nothing is left.
    if (!iuo_cmd.of_skp_queryinvosection(ab_check, reply, /*ab_null=*/false, ab_tip, as_returninfo)) return false;
    const invoice_sections held = read_invoice_sections(reply);
    as_fpdm = held.left > 0 ? held.code : QString();
    as_fphm = held.left > 0 ? held.number : QString();
    return held.left > 0 || fail("没有可以使用的发票，请购买发票！", ab_tip, as_returninfo);
}

bool nvo_fpmx2skpxx::of_read_skp_time(bool ab_check, QDateTime &adt_date, QDateTime &adt_time, bool ab_tip, QString &as_returninfo)
{
    QString clock, raw_clock;
    if (!iuo_cmd.of_public_getclock(tax_control_disk, ab_check, clock, raw_clock, ab_tip, as_returninfo)) return false;
    // The clock must pass this check before it is cut up: below, its first ten characters are
    // taken as the date and its last eight as the time.
    if (const QString fault = iuo_cmd.clock_fault(clock, raw_clock); !fault.isEmpty())
        return fail(fault, ab_tip, as_returninfo, "错误信息");
    const QDate day = rt::to_date(clock.left(10)).value_or({});
    adt_date = rt::start_of_day(day);
    adt_time = rt::date_time(day, rt::to_time(clock.right(8)).value_or({}));
    return true;
}

bool nvo_fpmx2skpxx::of_read_skp_szsm(bool ab_check, rt::store &ads_data, bool ab_tip, QString &as_returninfo)
{
    // Lengths in characters of the block, which has one head and then records of equal size. With
    // 354 characters (6 + 2 * 174) the loop stops at 6 and 180 and adds two rows, their rates cut
    // from 14 and 188. An incomplete record at the end is left out.
    constexpr int head = 6, record = 174;
    QString block;
    if (!iuo_cmd.of_public_readmanagedata(tax_control_disk, ab_check, "04", block, ab_tip, as_returninfo)) return false;
    // Emptied only after the read succeeded, so a failing disk leaves the old rows in place.
    ads_data.reset();
    for (int at = head; at + record <= block.size(); at += record)
        ads_data.set(ads_data.insert_row(), "slv", iuo_cmd.of_switch_hex2dec(block.mid(at + 8, 6), 3));
    return true;
}

bool nvo_fpmx2skpxx::of_read_skp_jksj(bool ab_check, monitoring_data &a_jksj, bool ab_tip, QString &as_returninfo)
{
    QString block;
    if (!iuo_cmd.of_public_readmanagedata(tax_control_disk, ab_check, "01", block, ab_tip, as_returninfo)) return false;
    a_jksj = read_monitoring_data(block);
    return true;
}

bool nvo_fpmx2skpxx::of_check_skp_qysj(const QDateTime &adt_date, bool ab_tip, QString &as_returninfo)
{
    static const QDateTime start_of_use = rt::start_of_day(QDate(2012, 1, 1));
    // An invalid date passes. The first day counts as inside: 2012-01-01 00:00 passes, 2011-12-31
    // is refused.
    return !adt_date.isValid() || adt_date >= start_of_use || fail("未到启用时间！", ab_tip, as_returninfo);
}

// --- Issuing and voiding

int nvo_fpmx2skpxx::of_fpkj_makeoutinvo(const QString &as_nsrsbh, bool ab_tip, int ai_type, const invoice_stores &ads_data, QString &as_skm,
                                        QString &as_returninfo)
{
    const rt::store &main = ads_data.main;
    const long row = main.current_row();
    const QString deduction = main.text(row, "dkbz");
    // Both are checked before the disk is touched, so invoice_refused means that no command was
    // sent.
    const bool is_type = ai_type == 0 || ai_type == 1, is_deduction = deduction == "0" || deduction == "1";
    if (!is_type || !is_deduction) {
        fail(is_type ? "抵扣标志错误！！" : "参数错误！！", ab_tip, as_returninfo);
        return invoice_refused;
    }

    // Kept in a variable because the same string is needed again for the comparison after issuing.
    const QString sent = device_string(ads_data);
    QString tax_code;
    if (!iuo_cmd.of_skp_makeoutinvo(as_nsrsbh, ai_type, deduction, sent, tax_code, ab_tip, as_returninfo)) return disk_refused;
    as_skm = tax_code;

    const QString code = main.text(row, "jddm"), number = main.text(row, "jdhm");
    const QDate day = main.datetime(row, "kprq").value_or({}).date();
    QString held;
    // From here on the invoice exists on the disk, so a failed read can't count as a refusal: the
    // answer stays issued, and no box comes up.
    if (!iuo_cmd.of_skp_readinvodetail(false, 0, day, day, code, number, number, held, false, as_returninfo)) return issued;
    // The disk's reply is a head, the detail as sent and the tax-control code behind it. The head
    // is skipped, since it has no counterpart in what was sent.
    if (held.size() >= detail_head && held.mid(detail_head) == sent + tax_code) return issued;

    // Written before the message, so the report is already there when the operator reads the box.
    nvo_common::of_write_report(gs_fplx, main.text(row, "jqbh"), day, code, number, sent + tax_code, held);
    fail("税控盘内部数据异常，请迅速与厂商联系！", ab_tip, as_returninfo);
    return issued_but_kept_wrongly;
}

bool nvo_fpmx2skpxx::of_fpkj_blankoutinvo(const QString &as_nsrsbh, bool ab_tip, const rt::nullable<QString> &as_fpdm,
                                          const rt::nullable<QString> &as_fphm, const rt::nullable<rt::decimal> &adc_jehj,
                                          const rt::nullable<QDateTime> &adt_zfrq, const rt::nullable<QString> &as_zfr,
                                          QString &as_returninfo)
{
    // A null time becomes an invalid day here, so the isValid test below also covers a null
    // adt_zfrq.
    const QDate day = adt_zfrq.value_or({}).date();
    if (as_fpdm.is_null() || as_fphm.is_null() || adc_jehj.is_null() || !day.isValid() || as_zfr.is_null())
        return fail("参数错误！！", ab_tip, as_returninfo);
    return iuo_cmd.of_skp_blankoutinvo(as_nsrsbh, void_string(day, adc_jehj.value_or({}), as_zfr, as_fpdm, as_fphm), ab_tip, as_returninfo);
}

// --- Reading invoices back

static void empty(const invoice_stores &stores)
{
    // The struct is const but holds references, so the stores behind it can still be changed.
    stores.main.reset();
    stores.fee_items.reset();
    stores.second_items.reset();
}

bool nvo_fpmx2skpxx::of_read_fpmx_code(bool ab_check, const QString &as_fpdm, const QString &as_fphm_qs, const QString &as_fphm_zz,
                                       const invoice_stores &ads_data, bool ab_tip, QString &as_returninfo)
{
    as_returninfo.clear();
    if (as_fpdm.size() != gi_len_jddm || as_fphm_qs.size() != gi_len_jdhm || as_fphm_zz.size() != gi_len_jdhm) return false;

    empty(ads_data);
    QString reply;
    // True even when the disk refuses: false is kept for wrong lengths. The caller tells the cases
    // apart by the rows and by as_returninfo, which was cleared at the start.
    if (!iuo_cmd.of_skp_readinvodetail(ab_check, 0, {}, {}, as_fpdm, as_fphm_qs, as_fphm_zz, reply, ab_tip, as_returninfo)) return true;
    if (append_invoices(reply, ads_data)) return true;
    as_returninfo = "数据异常！";
    if (ab_tip) rt::message_box("提示信息", "数据异常！！");
    return true;
}

bool nvo_fpmx2skpxx::of_read_fpmx_date(bool ab_check, const QDate &adate_qs, const QDate &adate_zz, const invoice_stores &ads_data,
                                       QStringList &as_unread)
{
    as_unread.clear();
    if (!adate_qs.isValid() || !adate_zz.isValid()) return false;
    empty(ads_data);
    // Asked once before the loop, so a disk that isn't ready gives one refusal instead of a list
    // of unread days. The stores are already empty by then.
    if (!iuo_cmd.of_public_getcurstatus(tax_control_disk, true, true)) return false;
    // Unread days don't change the answer; the caller has to look at as_unread as well.
    append_days(ab_check, adate_qs, adate_zz, ads_data, as_unread);
    return true;
}

void nvo_fpmx2skpxx::append_days(bool ab_check, const QDate &adate_qs, const QDate &adate_zz, const invoice_stores &ads_data,
                                 QStringList &as_unread)
{
    // Both days must be valid, which of_read_fpmx_date checks before it calls this. Both ends are
    // included: 30 January to 1 February makes three reads. A start after the end makes none.
    // Reading single days limits the loss to the day that fails.
    for (QDate day = adate_qs; day <= adate_zz; day = day.addDays(1)) {
        QString reply, unused;
        const bool is_read = iuo_cmd.of_skp_readinvodetail(ab_check, 1, day, day, "", "", "", reply, false, unused);
        if (!is_read || !append_invoices(reply, ads_data)) as_unread += day.toString(Qt::ISODate);
    }
}

bool nvo_fpmx2skpxx::read_days(bool ab_check, const QDate &adate_qs, const QDate &adate_zz,
                               const std::function<bool(const QString &reply)> &take, QStringList &as_unread)
{
    as_unread.clear();
    for (QDate day = adate_qs; day <= adate_zz; day = day.addDays(1)) {
        QString reply, unused;
        if (!iuo_cmd.of_skp_readinvodetail(ab_check, 1, day, day, "", "", "", reply, false, unused)) {
            as_unread += day.toString(Qt::ISODate);
            return false;
        }
        // A reply no longer than its head holds no invoices, so the day is passed over. When take
        // refuses, as_unread stays empty: the day was read, and telling the operator is up to
        // take.
        if (reply.size() > detail_head && !take(reply)) return false;
    }
    return true;
}

void nvo_fpmx2skpxx::tell_unread_days(const QStringList &as_unread)
{
    if (!as_unread.isEmpty()) rt::message_box("提示信息", "数据未完全读取！\r\n" + nvo_common::first_ten(as_unread, "、", "天"));
}

// --- Onto the transfer disk

QString nvo_fpmx2skpxx::transfer_record(int serial, const QString &body) const
{
    // The serial tells the records of one run apart: write_days counts from 1, and 0 goes to the
    // signature record.
    return gs_skpbh + iuo_cmd.of_switch_dec2hex(gi_fplx, 0, 2) + iuo_cmd.of_switch_dec2hex(serial, 0, 8) + body;
}

/// A day without invoices has no record and takes no serial number.
bool nvo_fpmx2skpxx::write_days(bool ab_check, const QDate &adate_qs, const QDate &adate_zz,
                                const std::function<bool(const QString &record)> &write)
{
    int serial = 1;
    QStringList unread;
    // The serial rises only when a reply is handed over. If the second of three days is empty, the
    // first gets 1 and the third gets 2, without a gap. Records written before a failure stay on
    // the transfer disk.
    const bool is_written = read_days(
        ab_check, adate_qs, adate_zz, [&](const QString &reply) { return write(transfer_record(serial++, reply)); }, unread);
    tell_unread_days(unread);
    return is_written;
}

bool nvo_fpmx2skpxx::of_write_fpmx_csp(const QString &as_nsrsbh, bool ab_check, const QDate &adate_qs, const QDate &adate_zz)
{
    if (!adate_qs.isValid() || !adate_zz.isValid()) return false;
    return write_days(ab_check, adate_qs, adate_zz, [&](const QString &record) {
        QString unused;
        // The command shows its own failures, so the text it returns isn't needed.
        return iuo_cmd.of_csp_writecheckinvodetail(as_nsrsbh, ab_check, record, true, unused);
    });
}

bool nvo_fpmx2skpxx::of_write_bssj_fpmx(const QString &as_nsrsbh, bool ab_check, const QDate &adate_qs, const QDate &adate_zz,
                                        const QString &as_sjqm)
{
    if (!adate_qs.isValid() || !adate_zz.isValid() || as_sjqm.isEmpty()) return false;
    const auto write = [&](bool check, const QString &record) {
        QString unused;
        return iuo_cmd.of_csp_writedeclaredata(as_nsrsbh, check, 0, record, true, unused);
    };
    // The signature has to be the first record, and if it fails no day is written. It goes out
    // without the disk check, the days with it. A period without invoices leaves the signature
    // alone and still succeeds.
    return write(false, transfer_record(0, as_sjqm))
        && write_days(ab_check, adate_qs, adate_zz, [&](const QString &record) { return write(true, record); });
}

// --- Lists

void nvo_fpmx2skpxx::of_modify_nsrxx(rt::store &adw_data)
{
    for (long row = 1; row <= adw_data.row_count(); ++row) {
        const QString name = rt::trim(adw_data.text(row, "spfmc")), number = rt::trim(adw_data.text(row, "spfsbh"));
        // The result goes back into spfmc itself, so a second call on the same rows would put the
        // number in front again.
        adw_data.set(row, "spfmc", number.isEmpty() ? name : nvo_common::of_fill_character(number, 1, 20, " ") + name);
    }
}
