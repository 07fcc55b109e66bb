#pragma once

#include <QString>

namespace rt {
class menu;
}

/// Changes the frame's menu while the program runs.
class nvo_menu
{
public:
    /// Offers the other issuing programs that are installed, for invoice types listed as in `gs_skp_fplx`.
    static void of_update_menu(const QString &as_fplx);
    /// Adds a program below the one that was added last; the operator is told when there is none.
    static void of_create_level_3(rt::menu &am_menu, const QString &as_text, const QString &as_tag);
    /// The program's name in a descriptor file; "" when the file is another type's or cannot be read.
    static QString of_read_appname(const QString &as_fplx, const QString &as_filename);
};
