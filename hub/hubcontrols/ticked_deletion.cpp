#include "hubcontrols/ticked_deletion.h"

#include <ranges>

bool delete_ticked(const ticked_list &ticks, rt::store &list)
{
    for (const long row : ticks.rows() | std::views::reverse) list.delete_row(row);
    return list.update() == 1;
}
