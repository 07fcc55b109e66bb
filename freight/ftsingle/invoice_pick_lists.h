#pragma once

#include "ftcommon/invoice/device_invoice.h"
#include "ftcommon/issuing/party_entry.h"
#include "runtime/grid/grid.h"

#include <QHash>

#include <span>

/// A party's two fields on the invoice, and the code of its saved list.
struct party_fields
{
    const QString &kind;
    const char *name, *number;
};

/// Those whose lists learn: of the consignee, the consignor, and the carrier unless that is the issuing unit itself.
std::span<const party_fields> listed_parties();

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
    static bool narrow_by_typed(rt::grid &form, const QString &column, const QString &text);
    /// The same before a field's list opens, by what the row holds.
    void narrow_by_held(rt::grid &form, const QString &column);
    /// Within `itemchanged`: a party's name and number follow each other, see `party_entry`.
    void complete(rt::grid &main, long row, const QString &column, const QString &text);
    /// The same for one that was picked in a window of its own.
    void take(const party_fields &one, rt::store &main, long row, const party &picked);

    /// Forgets how the last one's parties were entered.
    void begin_invoice();
    /// Counts the use of each party and name on an issued invoice. New ones are added, but no party that was saved when it was
    /// entered and that a colleague has corrected or deleted since.
    void record_use(const invoice_stores &invoice, const QDateTime &time);

private:
    void write_uses(const invoice_stores &invoice, const QDateTime &time) const;
    void complete_party(const party_fields &one, rt::grid &main, long row, const QString &column, const QString &text);
    void replace_party(const party_fields &one, rt::store &main, long row, const party &before, const party &now,
                       bool mends_number = false);
    void gather_recipients(const rt::store &main);
    bool offer_numbers_of_name(rt::grid &main, const party_fields &one);
    known_parties known_for(const party_fields &to, const rt::store &main);

    QHash<QString, party_entry> entries; ///< by the party's kind
    QHash<QString, party> saved_ones;    ///< the last of each kind that its list held when he was entered
    following_recipient follower;
    rt::store ids_spf_share {"d_datastore_nsrsbh"}, ids_numbers {"d_datastore_nsrsbh"};
};
