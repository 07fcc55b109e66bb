#include "ftreports/number_ranges.h"

#include <algorithm>
#include <ranges>
#include <tuple>

namespace {

bool overlap(const number_range &a, const number_range &b)
{
    return a.code == b.code && std::max(a.first, b.first) <= std::min(a.last, b.last);
}

/// Appends what is left of a range before and behind another, which overlaps it.
void keep_rest(const number_range &whole, const number_range &cut, range_list &rest)
{
    if (whole.first < cut.first) rest.push_back({whole.code, whole.first, cut.first - 1});
    if (cut.last < whole.last) rest.push_back({whole.code, cut.last + 1, whole.last});
}

} // namespace

range_list wf_tj_sort(range_list as_data)
{
    std::ranges::sort(as_data, [](const number_range &a, const number_range &b) {
        return std::tie(a.code, a.first, a.last) < std::tie(b.code, b.first, b.last);
    });
    return as_data;
}

range_list wf_tj_add(const range_list &as_data)
{
    range_list joined;
    for (const number_range &next : as_data) {
        if (!joined.empty() && joined.back().code == next.code && joined.back().last + 1 == next.first)
            joined.back().last = next.last;
        else
            joined.push_back(next);
    }
    return joined;
}

range_list wf_tj_minus(const range_list &as_array1, const range_list &as_array2)
{
    range_list left = merged(as_array1), to_take = merged(as_array2);
    while (!to_take.empty()) {
        const number_range taken = to_take.back();
        to_take.pop_back();
        const auto found = std::ranges::find_if(left | std::views::reverse, [&](const number_range &one) { return overlap(one, taken); });
        if (found == left.rend()) continue;
        const number_range held = *found;
        left.erase(std::next(found).base());
        keep_rest(held, taken, left);
        keep_rest(taken, held, to_take);
    }
    return merged(std::move(left));
}
