/*
 * Defines three data sets: saved parties and saved names, selected by issuer and kind, and tax
 * rates, which have no select and so get their rows from code.
 */
#include "ftcommon/invoice/invoice_tables.h"
#include "ftcommon/tables/client_tables.h"
#include "runtime/windows/registry.h"

/// What `gstr_datastore` caches.
namespace {

/// The entries of one issuer and kind; none is selected yet.
rt::definition entries_in(const table_definition &table, const QString &kind)
{
    QStringList read;
    // A stored xzbz is passed over for a constant '0' under the same column name.
    for (const auto &[column, type] : table.columns) read << (column == "xzbz" ? "'0' AS xzbz" : column);
    // For kind nsrlx the condition reads kpfsbh = :as_kpfsbh AND nsrlx = :as_nsrlx, with the
    // arguments in that order. The table's key must be separated by a comma and a space, or split
    // leaves it whole.
    return {
        .columns = table.grid_columns(),
        .select = "SELECT " + read.join(", ") + " FROM " + table.name + " WHERE kpfsbh = :as_kpfsbh AND " + kind + " = :as_" + kind,
        .arguments = {{"as_kpfsbh"}, {"as_" + kind}},
        .table = table.name,
        .keys = table.key.split(", "),
    };
}

rt::definition d_datastore_nsrsbh() { return entries_in(t09qtnsrsbh(), "nsrlx"); }
rt::definition d_datastore_xmlb() { return entries_in(t09qtxmlb(), "xmlx"); }

/// The tax rates of the disk, in per cent.
rt::definition d_datastore_slv()
{
    rt::definition rates;
    rates.columns = {rt::decimal_column("slv", 2)};
    rates.detail.height = 68;
    // clang-format off
    rates.detail.objects = {
        rt::text_object("slv_t", "税率：", {0, 8, 200, 52}),
        rt::field("slv", {210, 8, 300, 52}, {.format = rate_format}),
    };
    // clang-format on
    return rates;
}

const rt::registered<rt::definition> parties("d_datastore_nsrsbh", d_datastore_nsrsbh);
const rt::registered<rt::definition> names("d_datastore_xmlb", d_datastore_xmlb);
const rt::registered<rt::definition> rates("d_datastore_slv", d_datastore_slv);

} // namespace
