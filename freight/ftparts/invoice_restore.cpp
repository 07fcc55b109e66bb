#include "ftparts/invoice_restore.h"

#include "ftcommon/invoice/nvo_fpmx2skpxx.h"
#include "runtime/core/text.h"
#include "runtime/database/transaction.h"

namespace {

/// The disk keeps GBK only: where it has "10m?", a stored "10m³" is the same text, and the better copy.
bool stands_for(const rt::value &stored, const rt::value &on_disk)
{
    if (stored == on_disk) return true;
    const auto *text = std::get_if<QString>(&stored.held()), *disk_text = std::get_if<QString>(&on_disk.held());
    return text && disk_text && rt::to_gbk(*text) == rt::to_gbk(*disk_text);
}

/// One of the three invoice tables: the disk's rows, and the stored ones on their way to being the same.
class restored_table
{
public:
    explicit restored_table(const QString &definition) : on_disk(definition), stored(definition), xh_(stored.column_number("xh"))
    {
        constexpr int append = 2;
        stored.retrievestart() += [] { return append; };
    }

    /// The disk's rows of one invoice stand together, so the invoices are taken, or passed over, in the disk's order.
    void pass_over(const QString &code, const QString &number)
    {
        while (is_next(code, number)) ++next_;
    }

    /// Appends what is stored of an invoice and makes it what the disk has. Both stand in the order of `xh`, so one walk
    /// pairs them. False when the database refused.
    bool take(const QString &code, const QString &number)
    {
        long row = stored.row_count() + 1; // the first of this invoice
        if (stored.retrieve(code, number) < 0) return false;
        for (; is_next(code, number); ++next_, ++row) {
            while (row <= stored.row_count() && place(stored, row) < place(on_disk, next_)) stored.delete_row(row);
            if (row <= stored.row_count() && place(stored, row) == place(on_disk, next_))
                correct(row);
            else
                on_disk.copy_rows(next_, next_, stored, row);
        }
        while (row <= stored.row_count()) stored.delete_row(row);
        return true;
    }

    rt::store on_disk, stored;

private:
    /// False behind the last row, where all cells read as null.
    bool is_next(const QString &code, const QString &number) const
    {
        return on_disk.text(next_, "jdhm") == number && on_disk.text(next_, "jddm") == code;
    }

    /// Among the rows of its invoice. The main table has one an invoice, and no `xh`.
    qint64 place(const rt::store &rows, long row) const { return xh_ ? rows.number(row, xh_).value_or(0) : 0; }

    /// What the disk does not know is null there, and stays as it is stored.
    void correct(long row)
    {
        static const QStringList null_unless_voided {"zfrq", "zfsj"};
        const std::vector<rt::column> &columns = stored.layout().columns;
        for (int column = 1; column <= int(columns.size()); ++column) {
            const rt::value wanted = on_disk.cell(next_, column);
            if (wanted.is_null() && !null_unless_voided.contains(columns[column - 1].name)) continue;
            if (!stands_for(stored.cell(row, column), wanted)) stored.set(row, column, wanted);
        }
    }

    const int xh_;
    long next_ = 1;
};

/// The disk is asked day by day, and the centuries of a mistyped year would keep the database locked. No clock bounds the days:
/// the disk's may have been ahead and put back since.
query_period days_to_read(const query_period &asked)
{
    return {std::max(asked.first, QDate(2000, 1, 1)), std::min(asked.last, QDate(2099, 12, 31))};
}

/// Their definitions stand in `ftexchange`, with the list that the window shows.
struct restored_tables
{
    restored_table main {"d_xxjh_hfmxsj"}, fee_items {"d_xxjh_hfmxsj_qtxm1"}, second_items {"d_xxjh_hfmxsj_qtxm2"};

    bool take_all(const query_conditions &conditions)
    {
        for (long row = 1; row <= main.on_disk.row_count(); ++row) {
            const QString code = main.on_disk.text(row, "jddm"), number = main.on_disk.text(row, "jdhm");
            const bool wanted = conditions.admits(main.on_disk, row);
            for (restored_table *table : {&main, &fee_items, &second_items}) {
                if (!wanted)
                    table->pass_over(code, number);
                else if (!table->take(code, number))
                    return false;
            }
        }
        return true;
    }

    /// The database is locked before the disk is read: what a colleague voids from then on is written after this.
    bool restore(const query_conditions &conditions, QStringList &unread_days)
    {
        const query_period days = days_to_read(conditions.period);
        if (!rt::sqlca.begin()) return rt::sqlca.finish(false);
        nvo_fpmx2skpxx().append_days(true, days.first, days.last, {main.on_disk, fee_items.on_disk, second_items.on_disk}, unread_days);
        if (!take_all(conditions)) return rt::sqlca.finish(false);
        return rt::save_all({&second_items.stored, &fee_items.stored, &main.stored});
    }
};

} // namespace

restore_outcome restore_invoices(const query_conditions &conditions, rt::store &restored)
{
    restored.reset();
    restored_tables tables;
    restore_outcome outcome;
    const bool is_there = nvo_skpcmd().of_public_getcurstatus(tax_control_disk, true, true);
    outcome.failed = !is_there || !tables.restore(conditions, outcome.unread_days);
    if (!outcome.failed) tables.main.stored.copy_rows(1, tables.main.stored.row_count(), restored);
    return outcome;
}
