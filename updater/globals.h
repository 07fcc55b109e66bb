#pragma once

#include "suite_globals.h"

/// The updater's global variables. The GUI thread alone uses them.

inline QString gs_appname = "Quellon";
inline QString gs_fpmc = "Quellon";
inline QString gs_fplx = "KJ"; ///< it belongs to the hub

// --- In the tray
inline QString gs_oldicon = ".\\image\\icon.gif";
inline QString gs_tips = "Quellon 系统升级";
