#pragma once

#include "runtime/rows/store.h"

#include <QDateTime>
#include <QString>

/// One saved party or name; a record carries the fields of its table and ignores the others.
struct str_xmlb
{
    QString kpfsbh {}, bm {}, nsrlx {}, pyjm {}, nsrmc {}, nsrsbh {}, xmlx {}, xmmc {};
    QDateTime syrq {};
    long sycs = 0;
    QString xzbz {};
};

/// The cached pick lists of this run, each with its load state (-1 never loaded, 1 whole, 0 narrowed),
/// and what a saved-list window hands to the form that opened it.
struct str_message
{
    int xzjg = 0; ///< 1: exactly one row was picked
    int xgbz = 0; ///< 1: the window changed the list

    // clang-format off
    rt::store ds_shr;   long l_shr_rowcount = -1;   ///< consignees
    rt::store ds_fhr;   long l_fhr_rowcount = -1;   ///< consignors
    rt::store ds_spf;   long l_spf_rowcount = -1;   ///< actual recipients
    rt::store ds_cyr;   long l_cyr_rowcount = -1;   ///< carriers
    rt::store ds_slv;   long l_slv_rowcount = -1;   ///< tax rates of the disk
    rt::store ds_dzmc;  long l_dzmc_rowcount = -1;  ///< places
    rt::store ds_czch;  long l_czch_rowcount = -1;  ///< vehicles
    rt::store ds_ccdw;  long l_ccdw_rowcount = -1;  ///< tonnages
    rt::store ds_tpr;   long l_tpr_rowcount = -1;   ///< form fillers
    rt::store ds_qtxm1; long l_qtxm1_rowcount = -1; ///< fee items
    rt::store ds_qtxm2; long l_qtxm2_rowcount = -1; ///< second item list
    // clang-format on
    long l_data_version = 0; ///< of the database when the lists were read; see `saved_list::follow_other_programs`

    QString s_nsrmc, s_nsrsbh, s_xmmc; ///< the picked party, the picked name
    QString s_saved;                   ///< the key of the entry that a form has saved last
};
