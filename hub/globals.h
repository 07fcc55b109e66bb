#pragma once

#include "maker.h"
#include "print_margins.h"
#include "runtime/store.h"

#include <QString>
#include <QStringList>

/// The hub's global variables. The GUI thread alone uses them.

inline QString gs_appname = "Quellon";
inline QString gs_fpmc = "Quellon";
inline QString gs_fplx = "KJ";
inline QString gs_version_table = "2.0";

inline QString gs_about_edition = "V1.1.0  2012.05";
inline QString gs_about_copyright = "版权所有：Quellon";
inline QString gs_about_hyperlink = QString("相关网站：") + maker::sites[0];
inline QString gs_about_phone; ///< only the issuing programs name one

// --- The operator who is logged in
inline QString gs_yhid;
inline QString gs_yhmc;
inline QString gs_yhkl;
inline QString gs_yhlx;
inline QString gs_isenter;
inline long gl_fpsyzs = 0;
inline long gl_bssyts = 0;

inline const QString gs_dkdw_mc; ///< the issuing unit is known to issuing programs alone

// --- What uo_datawindow does here
inline const QStringList gs_enter_stays {"bz"}; ///< columns that Enter does not leave
inline const bool gb_enter_moves_unasked = true; ///< while `gs_isenter` is null
inline const QString gs_total_column = "jshj"; ///< null or 0 in a voided blank invoice

// --- Environment
inline QString gs_tooltip = "1";
inline QString gs_sysdir;
inline int gi_menu_location = 4;
inline str_print gs_prnset;

inline rt::store gds_fplx; ///< the installed issuing programs
