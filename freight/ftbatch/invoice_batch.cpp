/*
 * Keeps copies of invoices in two stores, one of main rows and one of fee items, with a hash from
 * code and number to the rows of each. Rows are only added until the batch is cleared, so the row
 * numbers in the hash stay true. What the hash lacks is read from the tables instead.
 */
#include "ftbatch/invoice_batch.h"

void invoice_batch::clear()
{
    ids_save_main.reset();
    ids_save_qtxm1.reset();
    kept_.clear();
}

void invoice_batch::keep(const invoice_stores &invoice)
{
    // The first fee row is reckoned before the copy. With 5 rows held, an invoice with two fees
    // gets 6 to 7, and one without fees 6 to 5, an empty range.
    const long row = invoice.main.current_row(), first_fee = ids_save_qtxm1.row_count() + 1;
    invoice.main.copy_rows(row, row, ids_save_main);
    invoice.fee_items.copy_rows(1, invoice.fee_items.row_count(), ids_save_qtxm1);
    const auto [code, number] = number_in(invoice.main, row);
    kept_.insert({code, number}, {ids_save_main.row_count(), first_fee, ids_save_qtxm1.row_count()});
}

bool invoice_batch::fetch(const invoice_number &listed, const invoice_stores &into) const
{
    for (rt::store *one : {&into.main, &into.fee_items, &into.second_items}) one->reset();
    const auto found = kept_.find({listed.code, listed.number});
    if (found == kept_.end())
        return into.main.retrieve(listed.code, listed.number) >= 0 && into.fee_items.retrieve(listed.code, listed.number) >= 0;
    ids_save_main.copy_rows(found->main, found->main, into.main);
    ids_save_qtxm1.copy_rows(found->first_fee, found->last_fee, into.fee_items);
    return true;
}

void invoice_batch::list_in(rt::store &list) const
{
    list.reset();
    ids_save_main.copy_rows(1, ids_save_main.row_count(), list);
}
