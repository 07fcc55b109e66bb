#pragma once

#include "runtime/menu.h"

/// Adds a menu entry that switches to the issuing program whose two-digit invoice type is its tag; without a tag it
/// only carries others.
rt::menu_item &add_program_item(rt::menu_item &above, const QString &text, const QString &tag, int position = 0);
