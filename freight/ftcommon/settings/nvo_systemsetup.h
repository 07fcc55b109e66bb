#pragma once

#include "runtime/core/nullable.h"

namespace rt {
class check_box;
}

/// The program's toolbar options in the suite's table: whether the operator may move the bars, whether their buttons
/// show texts, whether they show tips.
class nvo_systemsetup
{
public:
    static void of_setup_initial(); ///< applies what is stored
    /// Ticks the boxes as the options stand in the program.
    static void of_toolbar_initial(rt::check_box &acbx_usercontrol, rt::check_box &acbx_showtext, rt::check_box &acbx_powertips);
    /// Stores and applies what the boxes say. The tips of other controls follow at the next start.
    static void of_toolbar_modify(rt::check_box &acbx_usercontrol, rt::check_box &acbx_showtext, rt::check_box &acbx_powertips);

    static QString of_toolbar_read(const QString &as_fplx, const QString &as_xmlx, const QString &as_default);
    /// Stores the value and returns it, or the default when that failed.
    static QString of_toolbar_update(const QString &as_fplx, const QString &as_xmlx, const rt::nullable<QString> &as_xmxx,
                                     const QString &as_default);
};
