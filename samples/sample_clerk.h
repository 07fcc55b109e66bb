#pragma once

#include "ftcommon/invoice/invoice_number.h"
#include "ftcommon/invoice/invoice_tables.h"
#include "ftcommon/issuing/invoice_issue.h"
#include "ftcommon/issuing/invoice_rules.h"
#include "ftcommon/session/nvo_database.h"
#include "outside/office/tax_office.h"
#include "samples/sample_people.h"

/// What goes onto an invoice.
struct shipment
{
    std::vector<std::pair<const char *, QString>> fields;
    std::vector<std::pair<QString, int>> fees; ///< with tax, in yuan
};

/// A clerk at work in the freight client, without its windows: from the login with the disks' PIN until the end of his work.
class sample_clerk
{
public:
    sample_clerk(const sample_user &who, const tax_office::disk_pair &with);
    ~sample_clerk();

    void save_parties_and_names();
    long blank_invoices();

    invoice_number issue(const shipment &carried);
    void reverse(const invoice_number &original);
    void void_invoice(const invoice_number &mistaken);

    /// Puts the period's report onto the transfer disk.
    void report();

private:
    void check_and_issue(const invoice_rules &rules);

    nvo_database database;
    nvo_skpcmd disks;
    nvo_fpmx2skpxx service;
    invoice_issue issuing;
    rt::store main {invoice_table()}, fee_items {fee_item_table()}, second_items {second_item_table()};
    const invoice_stores invoice {main, fee_items, second_items}; ///< the one in hand
    QString failure;
};
