/*
 * Works out a taxpayer's sums in two steps. `find_taxpayers` gathers the distinct pairs of number
 * and name from the invoices that meet the conditions; `sum_by_role` takes one such pair, reads
 * its invoices and adds each to the roles it plays there. Both use the same condition form, the
 * second with the chosen pair in place of what was typed. Each clears its target store before it
 * reads.
 */
#include "ftstats/taxpayer_sums.h"

#include "runtime/core/text.h"
#include "runtime/database/transaction.h"

#include <QSet>

namespace {

/// The taxpayer's name and number stand whole in place of what was typed for them.
std::vector<rt::value> values_for(const query_conditions &conditions, const taxpayer &chosen)
{
    // Values are matched to arguments by position, so both lists must have the same order and
    // length.
    const std::vector<rt::argument> arguments = conditions.form->arguments();
    std::vector<rt::value> values = conditions.values();
    for (std::size_t i = 0; i < values.size(); ++i) {
        if (arguments[i].name == "as_nsrmc") values[i] = chosen.name;
        if (arguments[i].name == "as_nsrsbh") values[i] = chosen.number;
    }
    return values;
}

// The running sums of one role: `add` is called for each invoice that belongs to it, then
// `append_to` once to write the row.
struct role_sums
{
    const char *role;
    long count = 0;
    rt::decimal hjje {}, se {}, jshj {};

    void add(const rt::store &invoices, long row)
    {
        ++count;
        // A null amount counts as zero, though its invoice is still counted.
        hjje += invoices.decimal(row, "hjje").value_or({});
        se += invoices.decimal(row, "se").value_or({});
        jshj += invoices.decimal(row, "jshj").value_or({});
    }

    void append_to(rt::store &sums, const taxpayer &whose) const
    {
        const std::pair<const char *, rt::value> cells[] = {
            {"nsrmc", whose.name}, {"nsrdm", whose.number}, {"nsrlx", role}, {"fpsl", count}, {"hjje", hjje}, {"se", se}, {"jshj", jshj}};
        const long row = sums.insert_row();
        for (const auto &[column, value] : cells) sums.set(row, column, value);
    }
};

} // namespace

bool find_taxpayers(const query_conditions &conditions, rt::store &candidates)
{
    candidates.reset();
    using number_and_name = std::pair<QByteArray, QByteArray>;
    QSet<number_and_name> known;
    const auto add = [&](std::string_view number_read, std::string_view name_read) {
        // `fromRawData` does not copy, so these keys serve for the look-up only. What `known`
        // keeps are the byte arrays made from the trimmed text below.
        const auto bytes = [](std::string_view text) { return QByteArray::fromRawData(text.data(), qsizetype(text.size())); };
        if (known.contains({bytes(number_read), bytes(name_read)})) return; // most are, so they cost no text of their own
        const QString number = rt::trim(QString::fromUtf8(number_read)), name = rt::trim(QString::fromUtf8(name_read));
        const number_and_name one {number.toUtf8(), name.toUtf8()};
        // A pair without a number or a name is no candidate. The second look-up catches text that
        // matches a known pair only once trimmed, such as "A " after "A". One number under two
        // names makes two rows.
        if (number.isEmpty() || name.isEmpty() || known.contains(one)) return;
        known.insert(one);
        const long row = candidates.insert_row();
        candidates.set(row, "nsrdm", number);
        candidates.set(row, "nsrmc", name);
    };

    std::string_view consignee_number, consignee, consignor_number, consignor;
    rt::cursor invoices =
        rt::sqlca.open("SELECT shrsbh, shrmc, fhrsbh, fhrmc FROM t09fpmx WHERE " + conditions.form->where(), conditions.values());
    while (invoices.fetch(consignee_number, consignee, consignor_number, consignor)) {
        add(consignee_number, consignee);
        add(consignor_number, consignor);
    }
    // Checked after the loop, because a failure can come after some rows were added; these are
    // dropped so that no partial list is offered.
    if (rt::sqlca.code < 0) candidates.reset();
    return rt::sqlca.code >= 0;
}

bool sum_by_role(const query_conditions &conditions, const taxpayer &chosen, rt::store &sums)
{
    sums.reset();
    rt::store invoices("d_fptj_nsrsbh_fpje");
    const long count = invoices.retrieve_with(values_for(conditions, chosen));
    // No invoice is a success with an empty `sums`; a negative count is a failure.
    if (count < 1) return count == 0;

    role_sums as_consignee {"收货人"}, as_consignor {"发货人"}, as_either {"收＋发"};
    for (long row = 1; row <= count; ++row) {
        // An invoice with the taxpayer on both sides goes into all three sums, but only once into
        // the third. With 3 received and 2 sent, one of them both, the counts are 3, 2 and 4.
        const bool receives = invoices.text(row, "shrsbh") == chosen.number, sends = invoices.text(row, "fhrsbh") == chosen.number;
        if (receives) as_consignee.add(invoices, row);
        if (sends) as_consignor.add(invoices, row);
        if (receives || sends) as_either.add(invoices, row);
    }
    // All three rows are written even if one role has no invoice; its row then shows zeros.
    for (const role_sums &one : {as_consignee, as_consignor, as_either}) one.append_to(sums, chosen);
    return true;
}
