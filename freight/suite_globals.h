#pragma once

#include "maker.h"
#include "print_margins.h"

#include <QString>

/// The global variables that all programs of the suite have alike; each program's `globals.h` adds its own.

inline QString gs_version_table = "2.0";

inline QString gs_about_edition = "V1.1.0  2012.05";
inline QString gs_about_copyright = "版权所有：Quellon";
inline QString gs_about_hyperlink = QString("相关网站：") + maker::sites[0];

// --- The operator
inline QString gs_yhid;
inline QString gs_yhmc;
inline QString gs_yhkl;    ///< the password as typed
inline QString gs_yhlx;    ///< "1": administrator, "2": invoice clerk
inline QString gs_isenter; ///< "1": Enter moves to the next column of a grid
inline long gl_fpsyzs = 0; ///< warn when no more blank invoices than these remain
inline long gl_bssyts = 0; ///< warn when no more days than these remain for reporting

// --- Environment
inline QString gs_tooltip = "1"; ///< "1": controls show their tips
inline QString gs_sysdir;
inline str_print gs_prnset;
