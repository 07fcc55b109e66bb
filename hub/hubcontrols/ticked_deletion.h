#pragma once

#include "ftcontrols/ticked_list.h"

/// Takes the ticked rows out of the list and out of its table; the caller ends the transaction.
[[nodiscard]] bool delete_ticked(const ticked_list &ticks, rt::store &list);
