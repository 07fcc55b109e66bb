#pragma once

#include "runtime/rows/definition.h"

/// The form of one user, read by the id. Fields without a tab order are shown as plain text.
rt::definition user_form(int id_tab, int type_tab, const QString &password_format);
