#pragma once

#include "ftcommon/invoice/device_invoice.h"
#include "ftcommon/issuing/invoice_refusal.h"

#include <functional>
#include <optional>

enum class number_use { issuing, voiding };

/// The texts in which one way of issuing words its refusals otherwise than another.
struct refusal_wording
{
    QString issuing_unit = "代开单位名称"; ///< the field's label
    QString wrong_gross = "价税合计错误！";
    QString totals_differ = "发票的合计金额与其他项目金额不一致，请重新输入！";
    QString above_single_limit = "当前开具的发票合计金额 ";
};

/// The rules for one invoice: its main store's current row with all item rows, which may be the grids of a form.
/// They bring what they check into its normal form, and ask the disk anew each time. What they refuse is the caller's to tell.
/// Pending edits are the caller's to accept. The members are what differs from one way of issuing to another.
struct invoice_rules
{
    int sign = 1;                ///< of the totals; -1: a negative invoice
    bool has_disk_number = true; ///< false: it gets its number later, so the disk is not asked about it
    /// The rate is one of the disk's, and the totals follow from the fee items; false: they stand as the original had them.
    /// The form for negative invoices turns it off while it holds an original that it has looked up.
    bool ib_check_data = true;
    /// Puts a question to the operator; without it the answer is No.
    std::function<bool(const QString &question)> confirms {};
    refusal_wording words {};

    using outcome = std::optional<invoice_refusal>; ///< none: all is well

    /// Whether the fee items are complete, and another one has room.
    outcome check_before_adding(rt::store &fee_items) const;

    /// Makes all the checks below, in this order, up to the first refusal.
    outcome check(const invoice_stores &invoice) const;

    outcome check_row_counts(const invoice_stores &invoice) const;
    outcome check_rate(const invoice_stores &invoice) const; ///< against the rates in `gstr_datastore.ds_slv`
    /// Each fee row's net amount and the four totals. `flag_row`: whose tax-included flag has just been changed and
    /// goes to all; 0: each row keeps its own, since it is not known which one is right.
    /// Without a rate it changes nothing and returns false.
    bool calculate_totals(const invoice_stores &invoice, long flag_row = 0) const;
    outcome check_fields(const invoice_stores &invoice) const; ///< also gives the item rows the invoice's number
    outcome check_totals(const invoice_stores &invoice) const;
    outcome check_original_status(const invoice_stores &invoice) const; ///< of the invoice that a negative one reverses
    /// While the disk holds the original's details: it is not exceeded and not reversed yet. Gives its day of issue then.
    outcome check_original_amount(const invoice_stores &invoice, QDate &issued) const;
    /// The number is blank on the disk, and the deadline lies ahead.
    static outcome check_number_and_deadline(const QString &code, const QString &number, number_use use = number_use::issuing);
    static outcome check_deadline();                           ///< alone, for an invoice that has no number yet
    outcome check_original_day(const QDate &issued) const;     ///< neither too long ago nor in the running month
    outcome check_limits(const invoice_stores &invoice) const; ///< of a single positive invoice, and of the period's together
};

// --- The rules for each way of issuing. Plain `invoice_rules` are those of the form for a positive invoice.

invoice_rules rules_of_negative(std::function<bool(const QString &question)> confirms);
invoice_rules rules_of_copy();
invoice_rules rules_of_import();
invoice_rules rules_of_batch_editor(); ///< in which copies and imported invoices are mended before their run

/// The field rules for the record of a blank number that is to be voided: the store's current row.
invoice_rules::outcome check_void_fields(rt::store &record);
