/*
 * Fills stores with a blank invoice, and takes a finished one through the database and the disk.
 * `start_invoice` builds the main row with `start_main_row`, which ends in `stamp_invoice`, and
 * then adds one fee row. `issue` copies the caller's stores into its own, writes those uncommitted
 * and hands the same rows to the disk. The shared `sqlca` carries the one transaction: a failed
 * write or a refusal by the disk rolls it back, and the commit waits until the disk has issued.
 */
#include "ftcommon/issuing/invoice_issue.h"

#include "ftcommon/invoice/invoice_states.h"
#include "globals.h"
#include "runtime/core/text.h"
#include "runtime/database/transaction.h"

using rt::sqlca;

// --- A new invoice

void start_main_row(rt::store &main, const QString &code, const QString &number, const QDateTime &time)
{
    const rt::value rate = gstr_datastore.ds_slv.cell(1, "slv");
    // A name whose GBK length exceeds `gi_len_tpr` is not cut off: `skr` and `fhr` then start
    // empty.
    const QString filler = rt::gbk_length(gs_yhmc) <= gi_len_tpr ? gs_yhmc : QString("");
    // clang-format off
    const std::pair<const char *, rt::value> content[] = {
        {"shrmc", ""}, {"shrsbh", ""}, {"fhrmc", ""}, {"fhrsbh", ""}, {"spfmc", ""}, {"spfsbh", ""}, {"cyrmc", ""}, {"cyrsbh", ""},
        {"qyd", ""}, {"jyd", ""}, {"ddd", ""}, {"dz", ""}, {"qtxm1", ""}, {"qtxm2", ""},
        {"xmje1", 0}, {"xmje2", 0}, {"hjje", 0}, {"slv", rate}, {"se", 0}, {"jshj", 0},
        {"czch", ""}, {"ccdw", ""}, {"bz", ""}, {"skr", filler}, {"fhr", filler}, {"wspzhm", ""}, {"tzdh", ""},
    };
    // clang-format on

    main.reset();
    main.insert_row();
    for (const auto &[column, value] : content) main.set(1, column, value);
    // The stamp comes last: with `gs_kplx` "1" it fills `cyrmc` and `cyrsbh`, which the blanks
    // above would otherwise erase.
    stamp_invoice(main, code, number, time);
}

void start_invoice(const invoice_stores &invoice, const QString &code, const QString &number, const QDateTime &time)
{
    start_main_row(invoice.main, code, number, time);
    invoice.fee_items.reset();
    invoice.second_items.reset();
    append_fee_item(invoice.fee_items, code, number);
}

void stamp_invoice(rt::store &main, const QString &code, const QString &number, const QDateTime &time)
{
    // clang-format off
    const std::pair<const char *, rt::value> stamp[] = {
        {"jddm", code}, {"jdhm", number}, {"jqbh", gs_skpbh}, {"kprq", time.date()}, {"kpsj", time}, {"skm", ""},
        {"dkdw_mc", gs_dkdw_mc}, {"dkdw_dm", gs_dkdw_dm}, {"zgswjg_mc", gs_zgswjg_mc}, {"zgswjg_dm", gs_zgswjg_dm}, {"kpr", gs_yhmc},
        {"dkbz", "1"}, {"fpbz", invoice_flag::positive}, {"fplx", "1"}, {"kplx", gs_kplx},
        {"zfrq", {}}, {"zfsj", {}}, {"zfr", ""}, {"tpdm", ""}, {"tphm", ""}, {"xzbz", "0"},
    };
    // clang-format on

    const long row = main.current_row();
    for (const auto &[column, value] : stamp) main.set(row, column, value);
    // For other kinds the two cells keep what the row held, so an existing invoice can be stamped
    // anew without losing them.
    if (gs_kplx != "1") return;
    main.set(row, "cyrmc", gs_dkdw_mc);
    main.set(row, "cyrsbh", gs_dkdw_dm);
}

long append_fee_item(rt::store &fee_items, const QString &code, const QString &number)
{
    // Read before the insert, so that row 1 is still an older row if there is one. The new row has
    // to agree with it, because `check_totals` refuses mixed flags.
    const QString tax_flag = fee_items.text(1, "sfhs") == "0" ? "0" : "1";
    const long row = fee_items.insert_row();
    const std::pair<const char *, rt::value> cells[] = {{"jddm", code}, {"jdhm", number},   {"xh", row}, {"xmmc", ""},
                                                        {"sjje", 0},    {"sfhs", tax_flag}, {"bhsje", 0}};
    for (const auto &[column, value] : cells) fee_items.set(row, column, value);
    return row;
}

bool stamp_time(rt::store &main, bool ab_tip, QString &as_returninfo)
{
    QDateTime day, time;
    if (!nvo_fpmx2skpxx().of_read_skp_time(true, day, time, ab_tip, as_returninfo)) return false;
    main.set(main.current_row(), "kprq", day);
    main.set(main.current_row(), "kpsj", time);
    return true;
}

// --- Saving and issuing

static bool insert(const rt::store &rows, rt::store &into)
{
    // The target stores outlive one call, so rows of the previous invoice must go first. An
    // invoice may have no second items, so success here relies on `update` answering 1 for an
    // empty store too.
    into.reset();
    rows.copy_rows(1, rows.row_count(), into);
    return into.update() == 1;
}

/// The tax-control code joins the rows that are still uncommitted; they are kept without it rather than lost.
static bool commit_issued(const rt::store &main)
{
    const long row = main.current_row();
    const bool has_code = sqlca.execute("UPDATE t09fpmx SET skm = ? WHERE jddm = ? AND jdhm = ?", main.text(row, "skm"),
                                        main.text(row, "jddm"), main.text(row, "jdhm"));
    // `finish` stands first in the condition: after a failed UPDATE, `has_code` in its place would
    // skip the commit.
    return sqlca.finish(true) && has_code;
}

issue_outcome invoice_issue::issue(const invoice_stores &invoice)
{
    issue_outcome outcome;
    // The time is set before the rows are copied, so the database and the disk get the same one.
    // Nothing is written yet, hence no rollback.
    if (!stamp_time(invoice.main, false, outcome.disk_text)) return outcome;

    const bool is_written = insert(invoice.main, ids_update_main) && insert(invoice.fee_items, ids_update_qtxm1)
                         && insert(invoice.second_items, ids_update_qtxm2);
    if (!is_written) {
        // Advice and lock flag are taken while `sqlca` still describes the failed write, before
        // the rollback.
        outcome.database_text = not_saved_text + sqlca.advice;
        outcome.is_locked = sqlca.busy;
        sqlca.rollback();
        return outcome;
    }

    const int kind = ids_update_main.text(1, "fpbz") == invoice_flag::negative ? 1 : 0;
    QString tax_code;
    const invoice_stores saved {ids_update_main, ids_update_qtxm1, ids_update_qtxm2};
    const int result = iuo_skpxx.of_fpkj_makeoutinvo(gs_dkdw_dm, /*ab_tip=*/false, kind, saved, tax_code, outcome.disk_text);
    // Zero and above count as issued. Below zero the rollback removes the rows of all three
    // stores.
    if (result < 0) {
        sqlca.rollback();
        outcome.result = issue_outcome::refused;
        return outcome;
    }

    // From here on nothing is rolled back, since the invoice exists on the disk. The result stays
    // `issued` even if the commit fails. `commit_issued` reads the code from the caller's row, so
    // it must be set there first.
    outcome.result = issue_outcome::issued;
    invoice.main.set(invoice.main.current_row(), "skm", tax_code);
    if (!commit_issued(invoice.main))
        outcome.database_text = "税控盘已开具此张发票，但数据保存到数据库过程中失败！请用“恢复明细数据”恢复！";
    return outcome;
}
