#pragma once

#include "runtime/rows/store.h"

/// The form in which every program tells of a run-time error.
rt::definition error_form(long background);
/// Gives such a form a row for `rt::error`.
void show_error(rt::store &form);
