/*
 * Loads saved parties and names into the caller's stores, narrows them by a text, and passes
 * changes on to saved_table. A load state travels with each store: never loaded, narrowed by a
 * filter, or whole. of_data_read and of_data_filter change it, and load decides by it whether to
 * read from the database. Functions on nsrsbh work on the parties and those on xmlb on the names.
 */
#include "ftcommon/tables/nvo_datastore.h"

#include "ftcommon/tables/saved_table.h"
#include "runtime/windows/dialogs.h"

namespace {

enum load_state : long { never_loaded = -1, narrowed = 0, whole = 1 };

bool load(const QString &issuer, const QString &kind, rt::store &rows, long &state, const QString &filter, const QString &sort)
{
    // Nothing is sorted or filtered here, so another issuer, kind or sort has no effect until the
    // caller sets the state back.
    if (state == whole) return true;
    if (state == narrowed) {
        // An empty text takes the filter off and sorts; the rows are not read from the database
        // again.
        nvo_datastore::of_data_filter(rows, state, filter, "", sort);
        return true;
    }
    rows.reset();
    if (nvo_datastore::of_data_read(issuer, kind, rows, state, sort)) return true;
    rt::message_box("错误信息", "读取数据失败！");
    return false;
}

} // namespace

bool nvo_datastore::of_data_read(const QString &as_kpfsbh, const QString &as_kind, rt::store &ads_data, long &al_state,
                                 const QString &as_sort)
{
    const rt::wait_pointer waiting;
    // Read into a store of its own, so a failed query leaves the caller's rows and state as they
    // were. Through load the rows are already gone by then, but the unchanged state makes the next
    // call try again.
    rt::store read(ads_data.definition_name());
    // No rows at all is a success and leaves an empty list that counts as whole.
    if (read.retrieve(as_kpfsbh, as_kind) < 0) return false;
    read.sort(as_sort, rt::direction::ascending, saved_table::order_of(as_sort));
    ads_data.reset();
    read.copy_rows(1, read.row_count(), ads_data);
    ads_data.accept_as_read();
    al_state = whole;
    return true;
}

bool nvo_datastore::of_data_initial_nsrsbh(const QString &as_kpfsbh, const QString &as_nsrlx, rt::store &ads_data, long &al_state,
                                           const QString &as_filter, const QString &as_sort)
{
    return load(as_kpfsbh, as_nsrlx, ads_data, al_state, as_filter, as_sort);
}

bool nvo_datastore::of_data_initial_xmlb(const QString &as_kpfsbh, const QString &as_xmlx, rt::store &ads_data, long &al_state,
                                         const QString &as_filter, const QString &as_sort)
{
    return load(as_kpfsbh, as_xmlx, ads_data, al_state, as_filter, as_sort);
}

void nvo_datastore::of_data_filter(rt::store &ads_data, long &al_state, const QString &as_column_filter,
                                   const rt::nullable<QString> &as_xmxx_filter, const QString &as_column_sort)
{
    const QString wanted = as_xmxx_filter;
    // There is nothing to narrow before a load, and nothing to take off a whole list. With "ab" a
    // whole list becomes narrowed; an empty text then makes it whole again.
    if (al_state == never_loaded || (al_state == whole && wanted.isEmpty())) return;
    if (wanted.isEmpty())
        ads_data.filter({});
    else
        ads_data.filter([&](const rt::row &row) { return QString(row.text(as_column_filter)).contains(wanted); });
    al_state = wanted.isEmpty() ? whole : narrowed;
    ads_data.sort(as_column_sort, rt::direction::ascending, saved_table::order_of(as_column_sort));
}

bool nvo_datastore::of_fpkj_modify_nsrsbh(rt::store &ads_data, str_xmlb astr_xmlb)
{
    // From here on each function passes its store to saved_table and returns the answer unchanged;
    // the load state takes no part.
    return saved_table::parties().record_use(ads_data, std::move(astr_xmlb));
}

bool nvo_datastore::of_fpkj_modify_xmlb(rt::store &ads_data, str_xmlb astr_xmlb)
{
    return saved_table::names().record_use(ads_data, std::move(astr_xmlb));
}

bool nvo_datastore::of_fpkj_update_nsrsbh(rt::store &ads_data, const str_xmlb &astr_xmlb, long al_row)
{
    return saved_table::parties().write_use(ads_data, astr_xmlb, al_row);
}

bool nvo_datastore::of_fpkj_update_xmlb(rt::store &ads_data, const str_xmlb &astr_xmlb, long al_row)
{
    return saved_table::names().write_use(ads_data, astr_xmlb, al_row);
}

bool nvo_datastore::of_fpkj_insert_nsrsbh(rt::store &ads_data, const str_xmlb &astr_xmlb)
{
    return saved_table::parties().add(ads_data, astr_xmlb);
}

bool nvo_datastore::of_fpkj_insert_xmlb(rt::store &ads_data, const str_xmlb &astr_xmlb)
{
    return saved_table::names().add(ads_data, astr_xmlb);
}

bool nvo_datastore::of_cyxx_modify_nsrsbh(rt::store &ads_data, const str_xmlb &astr_xmlb_old, const str_xmlb &astr_xmlb_new)
{
    return saved_table::parties().change(ads_data, astr_xmlb_old, astr_xmlb_new);
}

bool nvo_datastore::of_cyxx_modify_xmlb(rt::store &ads_data, const str_xmlb &astr_xmlb_old, const str_xmlb &astr_xmlb_new)
{
    return saved_table::names().change(ads_data, astr_xmlb_old, astr_xmlb_new);
}

// No entry or row number is passed, so remove_marked has to tell from the store alone which rows
// go.
bool nvo_datastore::of_data_delete_nsrsbh(rt::store &ads_nsrxx) { return saved_table::parties().remove_marked(ads_nsrxx); }

bool nvo_datastore::of_data_delete_xmlb(rt::store &ads_data) { return saved_table::names().remove_marked(ads_data); }
