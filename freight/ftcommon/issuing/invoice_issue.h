#pragma once

#include "ftcommon/invoice/invoice_tables.h"
#include "ftcommon/invoice/nvo_fpmx2skpxx.h"

/// Makes the stores hold one blank invoice with one empty fee row, under the disk's next number. What the disk, its
/// registration and the operator decide is filled in.
void start_invoice(const invoice_stores &invoice, const QString &code, const QString &number, const QDateTime &time);

/// Fills in that part alone in the main store's current row: with its other content it becomes a new positive invoice.
void stamp_invoice(rt::store &main, const QString &code, const QString &number, const QDateTime &time);

/// As `start_invoice`, for the main row alone.
void start_main_row(rt::store &main, const QString &code, const QString &number, const QDateTime &time);

/// Appends an empty fee item with the first one's tax-included flag. Returns its row.
long append_fee_item(rt::store &fee_items, const QString &code = "", const QString &number = "");

/// Takes the disk's clock as the invoice's day and time.
bool stamp_time(rt::store &main, bool ab_tip, QString &as_returninfo);

inline const QString not_saved_text = "数据保存到数据库过程中失败！";

/// What became of an invoice that was to be issued. The texts are for the operator, the disk's first.
struct issue_outcome
{
    enum result_type {
        not_tried, ///< the disk was not asked; the same invoice can be tried again
        refused,   ///< by the disk
        issued,    ///< it stands on the disk
    } result = not_tried;
    QString disk_text {};     ///< title "提示信息"; may come with an issued invoice too
    QString database_text {}; ///< title "出错信息"; with an issued invoice: it stands on the disk alone
    bool is_locked = false;   ///< another program kept the database for as long as one waits for it
};

/// Saves an invoice and has the disk issue it, in one transaction that is committed after the disk has issued: however it
/// ends, the database holds no invoice that the disk does not have, and none in part. Opens no window of its own, but a disk
/// that has to be opened again may ask for its PIN, before anything is written.
class invoice_issue
{
public:
    /// Takes an invoice that has passed the rules, from any stores or grids with the tables' columns, and gives its main
    /// row the disk's time and the tax-control code.
    issue_outcome issue(const invoice_stores &invoice);

private:
    nvo_fpmx2skpxx iuo_skpxx;
    rt::store ids_update_main {invoice_table()};
    rt::store ids_update_qtxm1 {fee_item_table()};
    rt::store ids_update_qtxm2 {second_item_table()};
};
