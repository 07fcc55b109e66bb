#pragma once

#include <QString>

/// Changes the frame's menu while the program runs.
class nvo_menu
{
public:
    /// Offers the other issuing programs that are installed, for invoice types listed as in `gs_skp_fplx`.
    static void of_update_menu(const QString &as_fplx);
    /// The program's name in a descriptor file; "" when the file is another type's or cannot be read.
    static QString of_read_appname(const QString &as_fplx, const QString &as_filename);
};
