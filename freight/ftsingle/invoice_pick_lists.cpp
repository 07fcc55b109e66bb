#include "ftsingle/invoice_pick_lists.h"

#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/tables/nvo_datastore.h"
#include "ftcommon/tables/saved_list.h"
#include "globals.h"
#include "runtime/core/text.h"
#include "runtime/database/transaction.h"

namespace {

const party_fields parties[] = {{gs_xmlb_shr, "shrmc", "shrsbh"}, {gs_xmlb_fhr, "fhrmc", "fhrsbh"}, {gs_xmlb_cyr, "cyrmc", "cyrsbh"}};
const party_fields recipient = {gs_xmlb_spf, "spfmc", "spfsbh"};

QString held(const rt::store &rows, long row, const QString &column) { return rt::trim(rows.text(row, column)); }

/// The list behind a field.
struct source
{
    QString column;
    const saved_list &list;
    QString searched;

    void narrow(const QString &text) const { list.narrow(searched, text); }
};

const std::vector<source> &sources()
{
    // clang-format off
    static const std::vector<source> fields = {
        {"shrmc",  saved_list::parties(gs_xmlb_shr), "pyjm"},
        {"shrsbh", saved_list::parties(gs_xmlb_shr), "nsrsbh"},
        {"fhrmc",  saved_list::parties(gs_xmlb_fhr), "pyjm"},
        {"fhrsbh", saved_list::parties(gs_xmlb_fhr), "nsrsbh"},
        {"cyrmc",  saved_list::parties(gs_xmlb_cyr), "pyjm"},
        {"cyrsbh", saved_list::parties(gs_xmlb_cyr), "nsrsbh"},
        {"skr",    saved_list::names(gs_xmlb_tpr),   "pyjm"},
        {"fhr",    saved_list::names(gs_xmlb_tpr),   "pyjm"},
        {"xmmc",   saved_list::names(gs_xmlb_qtxm1), "pyjm"},
    };
    // clang-format on
    return fields;
}

void add(rt::store &to, const QString &name, const QString &number)
{
    const long row = to.insert_row();
    to.set(row, "nsrmc", name);
    to.set(row, "nsrsbh", number);
}

const source *source_of(const QString &column)
{
    const auto found = std::ranges::find(sources(), column, &source::column);
    return found == sources().end() ? nullptr : &*found;
}

void load_lists()
{
    saved_list::follow_other_programs();
    for (const party_fields &one : listed_parties()) saved_list::parties(one.kind).load();
    for (const QString &kind : {gs_xmlb_qtxm1, gs_xmlb_tpr}) saved_list::names(kind).load();
}

} // namespace

std::span<const party_fields> listed_parties() { return std::span(parties).first(gs_kplx == "1" ? 2 : 3); }

// --- What the fields offer

void invoice_pick_lists::offer(rt::grid &main, rt::grid &fee_items)
{
    load_lists();
    const auto share = [&](rt::store &rows, const QString &column) {
        for (rt::grid *form : {&main, &fee_items})
            if (rt::store *list = form->list(column)) rows.share(*list);
    };
    for (const source &one : sources()) share(one.list.rows, one.column);
    share(ids_spf_share, "spfmc");
    share(ids_spf_share, "spfsbh");
    share(gstr_datastore.ds_slv, "slv");
}

void invoice_pick_lists::show_all()
{
    for (const source &one : sources()) one.narrow("");
}

static bool offer_narrowed(rt::grid &form, const QString &column, const QString &text)
{
    const source *list = source_of(column);
    if (!list) return false;
    list->narrow(text.toUpper());
    if (rt::store *shown = form.list(column)) list->list.rows.share(*shown); // in place of one party's numbers
    return true;
}

bool invoice_pick_lists::narrow_by_typed(rt::grid &form, const QString &column, const QString &text)
{
    if (!form.list(column)) return false; // the recipient's fields have one, too, and look into those of the others
    saved_list::follow_other_programs();
    return offer_narrowed(form, column, text);
}

void invoice_pick_lists::narrow_by_held(rt::grid &form, const QString &column)
{
    saved_list::follow_other_programs();
    for (const party_fields &one : {parties[0], parties[1], parties[2], recipient})
        if (column == one.number && offer_numbers_of_name(form, one)) return;
    if (column == recipient.name || column == recipient.number) {
        gather_recipients(form);
        ids_spf_share.share(*form.list(column));
        return;
    }
    const QString text = held(form, form.current_row(), column);
    const source *list = source_of(column);
    offer_narrowed(form, column, list && list->searched == "pyjm" ? nvo_common::of_get_initialspell(text) : text);
}

/// The consignee and the consignor, as far as they are complete; once when they are the same.
void invoice_pick_lists::gather_recipients(const rt::store &main)
{
    ids_spf_share.reset();
    std::pair<QString, QString> before;
    for (const party_fields &one : std::span(parties).first(2)) {
        const std::pair party(held(main, main.current_row(), one.name), held(main, main.current_row(), one.number));
        if (party.first.isEmpty() || party.second.isEmpty() || party == before) continue;
        add(ids_spf_share, party.first, party.second);
        before = party;
    }
}

/// Where a party's number is missing, those that are saved with its name, whatever party it was then. False when there are none.
bool invoice_pick_lists::offer_numbers_of_name(rt::grid &main, const party_fields &one)
{
    const QString name = held(main, main.current_row(), one.name);
    if (name.isEmpty() || !held(main, main.current_row(), one.number).isEmpty()) return false;
    known_parties known = known_for(one, main);
    if (known.on_invoice) known.saved.insert(known.saved.begin(), known.on_invoice);
    QStringList numbers;
    for (const rt::store *list : known.saved)
        for (long row = 1; row <= list->row_count(); ++row)
            if (list->text(row, "nsrmc") == name) numbers << list->text(row, "nsrsbh");
    numbers.removeDuplicates();
    ids_numbers.reset();
    for (const QString &number : std::as_const(numbers)) add(ids_numbers, name, number);
    return !numbers.isEmpty() && ids_numbers.share(*main.list(one.number));
}

// --- A party's name and number

/// All that is saved, as whatever party and however typing has narrowed the lists; the party's own list comes first.
known_parties invoice_pick_lists::known_for(const party_fields &to, const rt::store &main)
{
    known_parties known;
    for (const party_fields &one : listed_parties()) {
        const saved_list &list = saved_list::parties(one.kind);
        list.narrow("pyjm", "");
        known.saved.insert(one.kind == to.kind ? known.saved.begin() : known.saved.end(), &list.rows);
    }
    if (to.kind != recipient.kind) return known;
    gather_recipients(main);
    known.on_invoice = &ids_spf_share;
    return known;
}

void invoice_pick_lists::complete(rt::grid &main, long row, const QString &column, const QString &text)
{
    for (const party_fields &one : listed_parties())
        if (column == one.name || column == one.number) complete_party(one, main, row, column, text);
    if (column == recipient.name || column == recipient.number) complete_party(recipient, main, row, column, text);
}

static party party_in(const rt::store &main, long row, const party_fields &one)
{
    return {main.text(row, one.name), main.text(row, one.number)};
}

static void put_party(const party_fields &into, rt::store &main, long row, const party &one)
{
    main.set(row, into.name, one.name);
    main.set(row, into.number, one.number);
}

static bool is_saved(const party_fields &as, const party &one)
{
    return known_parties {.saved = {&saved_list::parties(as.kind).rows}}.has(one);
}

void invoice_pick_lists::replace_party(const party_fields &one, rt::store &main, long row, const party &before, const party &now,
                                       bool mends_number)
{
    put_party(one, main, row, now);
    if (one.kind == recipient.kind) return;
    if (is_saved(one, now)) saved_ones[one.kind] = now;
    const party was = party_in(main, row, recipient);
    if (const auto followed = follower.follow(was, before, now, mends_number, known_for(recipient, main)))
        put_party(recipient, main, row, *followed);
}

void invoice_pick_lists::complete_party(const party_fields &one, rt::grid &main, long row, const QString &column, const QString &text)
{
    party_entry &entry = entries[one.kind];
    const party before = party_in(main, row, one), settled = entry.settle(before);
    std::optional<party> picked;
    if (const long line = main.picked_row()) {
        const rt::store &offered = *main.list(column);
        picked = party {offered.text(line, "nsrmc"), offered.text(line, "nsrsbh")};
    }
    main.accept_text(); // or the text itself would be stored after what it becomes

    const known_parties known = known_for(one, main);
    const bool is_number = column == one.number;
    if (picked) entry = {};
    const party now = picked ? *picked : is_number ? entry.with_number(before, text, known) : entry.with_name(before, text, known);
    const bool mends_number = is_number && !settled.has_valid_number() && !known.has_saved(settled.name);
    replace_party(one, main, row, settled, now, mends_number);
}

void invoice_pick_lists::take(const party_fields &one, rt::store &main, long row, const party &picked)
{
    party_entry &entry = entries[one.kind];
    const party settled = entry.settle(party_in(main, row, one));
    entry = {};
    replace_party(one, main, row, settled, picked);
}

void invoice_pick_lists::begin_invoice()
{
    entries.clear();
    saved_ones.clear();
    follower = {};
}

// --- What is learned from an invoice

void invoice_pick_lists::write_uses(const invoice_stores &invoice, const QDateTime &time) const
{
    str_xmlb use {
        .kpfsbh = gs_dkdw_dm, .bm = "L" + time.toString("yyyyMMddHHmmss") + "000", .syrq = rt::start_of_day(time.date()), .xzbz = "0"};

    const long row = invoice.main.current_row();
    for (const party_fields &one : listed_parties()) {
        const party used = party_in(invoice.main, row, one);
        if (used.is_same(saved_ones.value(one.kind)) && !is_saved(one, used)) continue;
        use.nsrlx = one.kind;
        use.nsrmc = used.name;
        use.nsrsbh = used.number;
        nvo_datastore::of_fpkj_modify_nsrsbh(saved_list::parties(one.kind).rows, use);
    }
    const auto record_name = [&use](const QString &kind, const rt::store &rows, long at, const char *column) {
        use.xmlx = kind;
        use.xmmc = rows.text(at, column);
        nvo_datastore::of_fpkj_modify_xmlb(saved_list::names(kind).rows, use);
    };
    record_name(gs_xmlb_tpr, invoice.main, row, "skr");
    record_name(gs_xmlb_tpr, invoice.main, row, "fhr");
    for (long fee = 1; fee <= invoice.fee_items.row_count(); ++fee) record_name(gs_xmlb_qtxm1, invoice.fee_items, fee, "xmmc");
}

void invoice_pick_lists::record_use(const invoice_stores &invoice, const QDateTime &time)
{
    show_all();
    if (!rt::sqlca.begin()) return;
    write_uses(invoice, time);
    if (rt::sqlca.finish(true)) return;

    for (const source &one : sources()) one.list.state = -1; // they hold what the tables have lost
    load_lists();
}
