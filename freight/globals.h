#pragma once

#include "structures.h"
#include "suite_globals.h"

#include <QStringList>

#include <array>

/// The freight client's global variables. The GUI thread alone uses them.

// --- The program and its invoice type
inline QString gs_appname = "Quellon－－Fraxlin";
inline QString gs_fpmc = "货物运输业增值税专用发票";
inline QString gs_fplx = "09";
inline int gi_fplx = 9;
inline QString gs_kplx = "1"; ///< the taxpayer issues its own invoices
inline int gi_taxapp = 1;
inline const QString gs_temp_folder = "temp/vorn09"; ///< made when needed
inline QString gs_about_phone = QString("技术支持电话：") + maker::phone;

// --- The disks
inline QString gs_skpbh;
inline QString gs_skpkl;
inline QString gs_cspbh;
inline bool gb_skcsp_link = false; ///< whether the latest opening, of whichever disk, ended with its data read
inline QString gs_skp_fplx;        ///< the disk's other invoice types, decimal, 5 characters each
inline QString gs_dkdw_dm;
inline QString gs_dkdw_mc;
inline QString gs_zgswjg_dm;
inline QString gs_zgswjg_mc;

// --- Characters of codes and numbers in the disk's invoice template; 0 until it has been read
inline int gi_len_jddm = 0;
inline int gi_len_jdhm = 0;
inline int gi_len_tpdm = 0;
inline int gi_len_tphm = 0;

// --- The disk's invoice sections, entries 1 to gi_fpds: code and first number
inline int gi_fpds = 0;
inline std::array<QString, 101> gs_fpdm;
inline std::array<QString, 101> gs_fphm;

// --- Limits of the invoice form's fields, in bytes of GBK
inline const int gi_len_shrmc = 80;
inline const int gi_len_fhrmc = 80;
inline const int gi_len_cyrmc = 80;
inline const int gi_len_spfmc = 80;
inline const int gi_len_dzmc = 90;
inline const int gi_len_qtxm2 = 200; ///< the goods text, column qtxm1
inline const int gi_len_czch = 30;
inline const int gi_len_ccdw = 8;
inline const int gi_len_bz = 200;
inline const int gi_len_tpr = 16;
inline const int gi_len_wspzhm = 80;
inline const int gi_len_tzdh = 80;
inline const int gi_len_qtxm11 = 20; ///< a fee item's name, with at most 10 fee rows
inline const int gi_len_qtxm12 = 12; ///< the same with more
inline const int gi_skm_width = 36;

// --- Category codes of the saved lists
inline const QString gs_xmlb_shr = "1";
inline const QString gs_xmlb_fhr = "2";
inline const QString gs_xmlb_cyr = "3";
inline const QString gs_xmlb_spf = "4";
inline const QString gs_xmlb_qtxm1 = "1";
inline const QString gs_xmlb_qtxm2 = "2";
inline const QString gs_xmlb_dzmc = "3";
inline const QString gs_xmlb_czch = "4";
inline const QString gs_xmlb_ccdw = "5";
inline const QString gs_xmlb_tpr = "6";

inline const int gi_num_qtxm1 = 18; ///< most fee rows of an invoice
inline const int gi_num_qtxm2 = 0;

// --- What uo_datawindow does here
inline const QStringList gs_enter_stays {"bz", "qtxm1", "qtxm2"}; ///< columns that Enter does not leave
inline const bool gb_enter_moves_unasked = false;                 ///< while `gs_isenter` is null
inline const QString gs_total_column = "hjje";                    ///< null or 0 in a voided blank invoice

inline const bool gb_test = true; ///< one tax-included flag for all fee rows

inline str_message gstr_datastore;
