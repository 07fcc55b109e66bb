/*
 * Plays a clerk's working day against the invoice program's own services: log in, save list
 * entries, issue, reverse and void invoices, write the report. The constructor has to come first,
 * since it opens the database and both disks that the other methods work on. Issuing and reversing
 * fill the same invoice object and meet in check_and_issue, so they run one after the other.
 * Outcomes go to expect together with a text that says what failed.
 */
#include "samples/sample_clerk.h"

#include "ftcommon/disk/invoice_sections.h"
#include "ftcommon/exchange/reporting_period.h"
#include "ftcommon/exchange/transfer_report.h"
#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/issuing/invoice_voiding.h"
#include "ftcommon/issuing/original_invoice.h"
#include "ftcommon/suite/launch_argument.h"
#include "ftcommon/tables/nvo_datastore.h"
#include "ftcommon/tables/saved_list.h"
#include "ftsingle/invoice_pick_lists.h"
#include "globals.h"
#include "runtime/core/clock.h"
#include "runtime/core/text.h"
#include "runtime/database/transaction.h"
#include "samples/sample_parties.h"
#include "samples/sample_program.h"

using rt::sqlca;

// --- Login and end of work

sample_clerk::sample_clerk(const sample_user &who, const tax_office::disk_pair &with)
{
    const launch_argument session {.yhid = who.id,
                                   .yhmc = who.name,
                                   .yhkl = who.password,
                                   .yhlx = who.type,
                                   .isenter = "1",
                                   .fpsyzs = QString::number(warned_invoices),
                                   .bssyts = QString::number(warned_days),
                                   .skpbh = with.tax_control,
                                   .skpkl = sample_pin};
    // The stores are created only once the database is open; the tax rates and saved entries below
    // go into gstr_datastore, so this precedes them.
    expect(database.of_database_open(false, session.to_text()) && database.of_database_create(gstr_datastore), "the clerk can't log in");
    for (const int disk : {0, 1}) {
        disks.of_public_opendisk_lg(disk, true);
        // Success shows in a global flag, not in a return value, so it is looked at after each
        // disk, before the next opening can change it.
        expect(gb_skcsp_link, "a disk can't be opened");
    }
    expect(service.of_read_skp_szsm(true, gstr_datastore.ds_slv, false, failure), "the disk has no tax rates", failure);

    for (const QString &kind : {gs_xmlb_shr, gs_xmlb_fhr}) saved_list::parties(kind).load();
    for (const QString &kind : {gs_xmlb_qtxm1, gs_xmlb_tpr}) saved_list::names(kind).load();
}

sample_clerk::~sample_clerk() { database.of_database_close(gstr_datastore, false); }

// Adds the sample parties, fees and user names as saved entries. The two inner helpers pick the
// insert function and name the kind; both go through add, which fills in the columns they share.
void sample_clerk::save_parties_and_names()
{
    const auto add = [](auto insert, rt::store &rows, str_xmlb entry) {
        entry.kpfsbh = gs_dkdw_dm;
        // A party brings only nsrmc and a fee or user only xmmc, so the joined text is the one
        // name there is: 运费 is spelled from 运费 alone.
        entry.pyjm = nvo_common::of_get_initialspell(entry.nsrmc + entry.xmmc);
        entry.syrq = rt::start_of_day(rt::today());
        entry.xzbz = "0";
        expect(insert(rows, entry), "a saved entry can't be added", sqlca.text);
    };
    const auto add_party = [&](const QString &kind, rt::store &rows, const sample_party &one) {
        add(nvo_datastore::of_fpkj_insert_nsrsbh, rows, {.bm = one.code, .nsrlx = kind, .nsrmc = one.name, .nsrsbh = one.number});
    };
    const auto add_name = [&](const QString &kind, rt::store &rows, const char *name) {
        add(nvo_datastore::of_fpkj_insert_xmlb, rows, {.xmlx = kind, .xmmc = name});
    };
    for (const sample_party &one : consignees()) add_party(gs_xmlb_shr, gstr_datastore.ds_shr, one);
    for (const sample_party &one : consignors()) add_party(gs_xmlb_fhr, gstr_datastore.ds_fhr, one);
    for (const char *fee : {"运费", "装卸费", "仓储费", "过磅费", "保价费", "押车费", "停车费", "包装费"})
        add_name(gs_xmlb_qtxm1, gstr_datastore.ds_qtxm1, fee);
    for (const sample_user &user : sample_users) add_name(gs_xmlb_tpr, gstr_datastore.ds_tpr, user.name);
}

long sample_clerk::blank_invoices()
{
    QString reply;
    expect(disks.of_skp_queryinvosection(true, reply, /*ab_null=*/true, false, failure), "the invoice sections can't be read", failure);
    return read_invoice_sections(reply).left;
}

// --- Invoices

invoice_number sample_clerk::issue(const shipment &carried)
{
    // Read before issuing, while it is still the disk's next number, and returned so that the
    // caller can reverse or void this very invoice later.
    invoice_number made;
    QDateTime day, time;
    const bool is_read =
        service.of_read_skp_fphm(true, made.code, made.number, false, failure) && service.of_read_skp_time(true, day, time, false, failure);
    expect(is_read, "the disk doesn't tell its next invoice", failure);

    start_invoice(invoice, made.code, made.number, time);
    // Comes after start_invoice, so that the shipment's own fields have the last word.
    for (const auto &[column, text] : carried.fields) main.set(1, column, text);
    // Fees are appended row by row; rows of an earlier invoice would otherwise be issued again
    // with this one.
    fee_items.reset();
    for (const auto &[name, amount] : carried.fees) {
        const long row = fee_items.insert_row();
        fee_items.set(row, "xmmc", name);
        fee_items.set(row, "sjje", amount);
        fee_items.set(row, "sfhs", "1");
    }
    check_and_issue({});
    return made;
}

// Here start_reversal fills the invoice from the original, so no shipment is needed; the rules are
// told to expect the opposite sign and to leave out the data check.
void sample_clerk::reverse(const invoice_number &original)
{
    const bool is_read = start_reversal(invoice, original.code, original.number, false, failure);
    expect(is_read, "an original can't be read", failure);
    check_and_issue({.sign = -1, .ib_check_data = false});
}

// The common end of issue and reverse, which must have filled the invoice before. An outcome from
// the rules means a refusal and carries its message; none means that the invoice may go on to
// issuing.
void sample_clerk::check_and_issue(const invoice_rules &rules)
{
    if (const invoice_rules::outcome refused = rules.check(invoice)) expect(false, "an invoice breaks a rule", refused->message);
    const issue_outcome outcome = issuing.issue(invoice);
    // An invoice that was issued but left a database text still counts as failed, so both texts
    // are handed on.
    const bool is_done = outcome.result == issue_outcome::issued && outcome.database_text.isEmpty();
    expect(is_done, "an invoice can't be issued", outcome.disk_text + outcome.database_text);
    invoice_pick_lists().record_use(invoice, main.datetime(1, "kpsj").value_or({}));
}

// Needs only code and number, and leaves the shared invoice as it is.
void sample_clerk::void_invoice(const invoice_number &mistaken)
{
    const void_outcome outcome = void_issued(mistaken.code, mistaken.number);
    expect(outcome.result == void_outcome::voided, "an invoice can't be voided", outcome.reason);
}

// --- The report to the tax office

void sample_clerk::report()
{
    reporting_period period;
    // The days of the period are read first; if that fails, today is not asked for.
    expect(period.read_days(true, false) && period.read_today(false), "the period can't be read");
    expect(report_to_transfer_disk(period.first, period.cut_off()), "the report can't be written");
}
