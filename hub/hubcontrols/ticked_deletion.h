#pragma once

#include "ftcontrols/ticked_list.h"

/// Asks whether the ticked rows are to go, or tells that none is ticked; `what` names them: "记录".
bool confirms_deletion(const ticked_list &ticks, const QString &what);

/// Takes the ticked rows out of the list and out of its table; the caller ends the transaction.
[[nodiscard]] bool delete_ticked(const ticked_list &ticks, rt::store &list);
