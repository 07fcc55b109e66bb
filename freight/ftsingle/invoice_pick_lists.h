#pragma once

#include "ftcommon/invoice/device_invoice.h"
#include "runtime/grid/grid.h"

#include <span>

/// A party with its own saved list, and its fields on the invoice.
struct saved_party
{
    const QString &kind;
    const char *name, *number;
};

/// The consignee, the consignor, and the carrier unless that is the issuing unit itself.
std::span<const saved_party> saved_parties();

/// The saved parties and names that an invoice's fields offer. The lists are the program run's: one that is narrowed
/// in a form stays so in all until it is narrowed anew or shown whole.
class invoice_pick_lists
{
public:
    /// Loads the lists, whole, and lets the fields show them. The recipient is picked from the invoice's other parties.
    void offer(rt::grid &main, rt::grid &fee_items);
    static void show_all();

    /// Leaves the entries that contain the text being typed: as initials of the name, or in the number.
    /// False when the field has no such list.
    static bool narrow_by_typed(const QString &column, const QString &text);
    /// The same before a field's list opens, by what the row holds.
    void narrow_by_held(const rt::store &rows, const QString &column);
    /// A party's name or number brings the other one with it, as the field's list has them: of the picked entry, else of
    /// the first that matches.
    static void complete(rt::grid &main, long row, const QString &column, const QString &text);

    /// Counts the use of each party and name on an issued invoice; new ones are added.
    static void record_use(const invoice_stores &invoice, const QDateTime &time);

private:
    void gather_recipients(const rt::store &main);

    rt::store ids_spf_share {"d_datastore_nsrsbh"};
};
