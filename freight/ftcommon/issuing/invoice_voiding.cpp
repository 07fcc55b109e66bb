/*
 * Voids a number on the disk and records that in the database, in one of two ways. `void_blank`
 * writes a new record first and commits it once the disk has agreed. `void_issued` opens a
 * transaction, has the disk void the invoice and then marks its row. Either way a refusal by the
 * disk is rolled back, and a database failure after its consent ends as `voided_on_disk_alone`.
 * What may be voided is decided from the disk's answers, not from the database.
 */
#include "ftcommon/issuing/invoice_voiding.h"

#include "ftcommon/invoice/invoice_states.h"
#include "ftcommon/issuing/invoice_issue.h"
#include "ftcommon/issuing/invoice_on_disk.h"
#include "ftcommon/issuing/issuing_period.h"
#include "globals.h"
#include "runtime/core/text.h"
#include "runtime/database/transaction.h"

using rt::sqlca;

/// After the disk has voided.
static void_outcome commit_voided(bool is_written)
{
    // A failed write and a failed commit end alike, since the disk has already voided.
    if (sqlca.finish(is_written)) return {void_outcome::voided};
    return {void_outcome::voided_on_disk_alone, "税控盘已作废此张发票，但数据保存到数据库过程中失败！请用“恢复明细数据”恢复！"};
}

/// Before the disk is asked.
static void_outcome not_saved()
{
    // The text is put together before the rollback, while `sqlca` still describes the failure.
    const void_outcome outcome {void_outcome::not_saved, not_saved_text + sqlca.advice};
    sqlca.rollback();
    return outcome;
}

// --- A blank number

static void void_when_issued(rt::store &record)
{
    // A blank number is issued and voided at the same moment, so this must follow each change of
    // `kprq` and `kpsj`.
    const long row = record.current_row();
    record.set(row, "zfrq", record.cell(row, "kprq"));
    record.set(row, "zfsj", record.cell(row, "kpsj"));
}

void start_void_record(rt::store &record, const QString &code, const QString &number, const QDateTime &time)
{
    // This makes the row a positive invoice with empty voiding cells, so the cells below and the
    // voiding time have to come after it.
    start_main_row(record, code, number, time);
    const std::pair<const char *, rt::value> cells[] = {
        {"slv", 0}, {"skr", ""}, {"fhr", ""}, {"dkbz", "0"}, {"fpbz", invoice_flag::voided}, {"zfr", gs_yhmc}};
    for (const auto &[column, value] : cells) record.set(1, column, value);
    void_when_issued(record);
}

bool stamp_void_time(rt::store &record, bool ab_tip, QString &as_returninfo)
{
    if (!stamp_time(record, ab_tip, as_returninfo)) return false;
    void_when_issued(record);
    return true;
}

invoice_rules::outcome check_void_record(rt::store &record)
{
    const long row = record.current_row();
    // The checks below read the current row, so an empty store is turned away first.
    if (row < 1) return invoice_refusal {"数据内容有问题！"};
    if (const invoice_rules::outcome refused = check_void_fields(record)) return refused;
    // The number must still be blank and the deadline ahead, just as for issuing; `voiding`
    // changes the wording.
    return invoice_rules::check_number_and_deadline(record.text(row, "jddm"), record.text(row, "jdhm"), number_use::voiding);
}

void_outcome void_blank(rt::store &record)
{
    QString failure;
    // Stamped before the copy, so that the saved record and the disk get the same day.
    if (!stamp_void_time(record, false, failure)) return {void_outcome::refused, failure};

    rt::store ids_save(invoice_table());
    // Just the current row is saved, whatever else the store holds. The disk is then given the
    // values of this copy.
    record.copy_rows(record.current_row(), record.current_row(), ids_save);
    if (ids_save.update() != 1) return not_saved();
    if (!nvo_fpmx2skpxx().of_fpkj_blankoutinvo(gs_dkdw_dm, /*ab_tip=*/false, ids_save.text(1, "jddm"), ids_save.text(1, "jdhm"),
                                               ids_save.decimal(1, "hjje"), ids_save.datetime(1, "zfrq"), ids_save.text(1, "zfr"),
                                               failure)) {
        sqlca.rollback();
        return {void_outcome::disk_refused, failure};
    }
    return commit_voided(true);
}

// --- An issued invoice; each check gives the reason against voiding it, or ""

static QString check_status(const QString &code, const QString &number)
{
    QString status, failure;
    if (!nvo_skpcmd().of_skp_getinvostatus(true, code, number, status, false, failure)) return failure;
    // Only these two states let an invoice through; the tests below merely pick the reason.
    if (status == number_status::positive || status == number_status::negative) return {};
    if (is_voided(status)) return "此张发票已经作废，不能对此张发票再次作废！";
    if (status == number_status::blank) return "此张发票未开具，不能作废此张发票！";
    if (status == number_status::not_on_this_disk) return "此张发票不在本税控盘中，不能作废此张发票！";
    if (status == number_status::purged) return "此张发票明细数据已被删除，不能作废此张发票！";
    return "此张发票号码有问题，不能作废此张发票！";
}

static QString check_days(const QDate &issued, const QDateTime &today)
{
    monitoring_data allowed;
    QString last_report, failure;
    if (!nvo_fpmx2skpxx().of_read_skp_jksj(true, allowed, false, failure)) return failure;
    if (!nvo_skpcmd().of_skp_readlastdeclaredate(true, last_report, false, failure)) return failure;

    if (!issued.isValid()) return "无法获取发票开具日期！";
    // An invoice of the very day of the last report counts as reported: after a report on the
    // 15th, one of the 15th is refused and one of the 16th passes this test.
    if (issued < allowed.sbsjqsrq.date() || rt::to_date(last_report) >= issued)
        return "此张发票数据已经报送税务机关，现在不能作废此张发票！";
    // The year is compared too, or an invoice of the same month a year ago would pass. One of 31
    // March can't be voided on 1 April.
    if (issued.year() != today.date().year() || issued.month() != today.date().month()) return "非当月开具的发票不能作废！";
    return past_deadline(today, allowed);
}

void_outcome void_issued(const QString &code, const QString &number)
{
    QString reason = check_status(code, number);
    if (!reason.isEmpty()) return {void_outcome::refused, reason};

    nvo_fpmx2skpxx disk;
    invoice_on_disk held;
    QDateTime today, now;
    held.read(code, number, false, reason); // one that is not read has no day of issue
    if (!disk.of_read_skp_time(true, today, now, false, reason)) return {void_outcome::refused, reason};
    // Without a successful read the day is invalid and `check_days` refuses, so the amount used
    // below comes from an invoice that was read. Its answer also replaces any text the read left
    // in `reason`.
    reason = check_days(held.main.datetime(1, "kprq").value_or({}).date(), today);
    if (!reason.isEmpty()) return {void_outcome::refused, reason};

    // Opened before the disk is asked, so a database that cannot begin a transaction stops the
    // voiding while the disk is untouched.
    if (!sqlca.begin()) return not_saved();
    if (!disk.of_fpkj_blankoutinvo(gs_dkdw_dm, /*ab_tip=*/false, code, number, held.main.decimal(1, "hjje"), today, gs_yhmc, reason)) {
        sqlca.rollback();
        return {void_outcome::disk_refused, reason};
    }
    const bool is_written = sqlca.execute("UPDATE t09fpmx SET fpbz = '1', zfrq = ?, zfsj = ?, zfr = ? WHERE jddm = ? AND jdhm = ?", today,
                                          now, gs_yhmc, code, number);
    // An UPDATE that finds no row succeeds as well, but marks nothing; the row count turns that
    // into `voided_on_disk_alone`.
    return commit_voided(is_written && sqlca.rows == 1);
}

bool is_marked_voided(const QString &code, const QString &number)
{
    QString flag;
    // A failed query gives false as well, so false does not prove that the invoice is valid.
    return sqlca.select("SELECT fpbz FROM t09fpmx WHERE jddm = ? AND jdhm = ?", rt::as_key(code), rt::as_key(number)).into(flag)
        && flag == invoice_flag::voided;
}
