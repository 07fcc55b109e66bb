#pragma once

#include "runtime/rows/definition.h"

inline rt::edit_style user_types() { return rt::code_edit({{"管理员", "1"}, {"开票员", "2"}}); }
inline rt::edit_style enter_as_tab() { return rt::code_edit({{"不代替", "0"}, {"代替", "1"}}); }

/// The form of one user, read by the id. Fields without a tab order are shown as plain text.
rt::definition user_form(int id_tab, int type_tab, const QString &password_format);
