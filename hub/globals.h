#pragma once

#include "runtime/rows/store.h"
#include "suite_globals.h"

#include <QStringList>

/// The hub's global variables. The GUI thread alone uses them.

inline QString gs_appname = "Quellon";
inline QString gs_fpmc = "Quellon";
inline QString gs_fplx = "KJ";
inline const QString gs_temp_folder = "temp/hub"; ///< made when needed
inline QString gs_about_phone;                    ///< only the issuing programs name one

inline const QString gs_dkdw_mc; ///< the issuing unit is known to issuing programs alone

// --- What uo_datawindow does here
inline const QStringList gs_enter_stays {"bz"};  ///< columns that Enter does not leave
inline const bool gb_enter_moves_unasked = true; ///< while `gs_isenter` is null
inline const QString gs_total_column = "jshj";   ///< null or 0 in a voided blank invoice

inline rt::store gds_fplx; ///< the installed issuing programs
