#pragma once

#include "structures.h"

/// Loads, narrows and changes the cached lists of saved parties (`_nsrsbh`) and saved names (`_xmlb`).
/// A change goes to the table first, then to the store, so that both always say the same.
class nvo_datastore
{
public:
    /// Makes a list loaded and whole. False when it could not be read, of which the operator has been told.
    static bool of_data_initial_nsrsbh(const QString &as_kpfsbh, const QString &as_nsrlx, rt::store &ads_data, long &al_state,
                                       const QString &as_filter, const QString &as_sort);
    static bool of_data_initial_xmlb(const QString &as_kpfsbh, const QString &as_xmlx, rt::store &ads_data, long &al_state,
                                     const QString &as_filter, const QString &as_sort);
    /// Reads a list anew, whole. False when the database refused; then it stays as it is.
    static bool of_data_read(const QString &as_kpfsbh, const QString &as_kind, rt::store &ads_data, long &al_state, const QString &as_sort);
    /// Shows only the rows whose column contains the text; an empty text shows all again.
    static void of_data_filter(rt::store &ads_data, long &al_state, const QString &as_column_filter,
                               const rt::nullable<QString> &as_xmxx_filter, const QString &as_column_sort);

    // All of these return false when the database refused; then nothing has changed. They look at the rows shown.

    /// Records one use of an entry, which is added when it is new. These join a transaction that the caller has begun.
    static bool of_fpkj_modify_nsrsbh(rt::store &ads_data, str_xmlb astr_xmlb);
    static bool of_fpkj_modify_xmlb(rt::store &ads_data, str_xmlb astr_xmlb);
    static bool of_fpkj_update_nsrsbh(rt::store &ads_data, const str_xmlb &astr_xmlb, long al_row);
    static bool of_fpkj_update_xmlb(rt::store &ads_data, const str_xmlb &astr_xmlb, long al_row);
    static bool of_fpkj_insert_nsrsbh(rt::store &ads_data, const str_xmlb &astr_xmlb);
    static bool of_fpkj_insert_xmlb(rt::store &ads_data, const str_xmlb &astr_xmlb);
    /// Changes the old entry into the new one, or adds the new one.
    static bool of_cyxx_modify_nsrsbh(rt::store &ads_data, const str_xmlb &astr_xmlb_old, const str_xmlb &astr_xmlb_new);
    static bool of_cyxx_modify_xmlb(rt::store &ads_data, const str_xmlb &astr_xmlb_old, const str_xmlb &astr_xmlb_new);
    /// Deletes the marked rows, all or none.
    static bool of_data_delete_nsrsbh(rt::store &ads_nsrxx);
    static bool of_data_delete_xmlb(rt::store &ads_data);
};
