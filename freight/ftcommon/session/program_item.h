#pragma once

#include "runtime/windows/menu.h"

/// Adds a menu entry that switches to the issuing program of a type: "0b".
void add_program_item(rt::menu_item &above, const QString &text, const QString &type_code);
