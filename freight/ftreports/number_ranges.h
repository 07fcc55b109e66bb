#pragma once

#include <QString>

#include <vector>

/// Invoices of one code, from the first number to the last, both included.
struct number_range
{
    QString code;
    qint64 first = 0, last = 0;

    qint64 count() const { return last - first + 1; }
    friend bool operator==(const number_range &, const number_range &) = default;
};

/// Ranges may repeat and overlap: a number that two of them hold counts twice.
using range_list = std::vector<number_range>;

range_list wf_tj_sort(range_list as_data);       ///< by code, first and last number
range_list wf_tj_add(const range_list &as_data); ///< joins neighbours of which one goes on where the other ends
inline range_list merged(range_list ranges) { return wf_tj_add(wf_tj_sort(std::move(ranges))); }

/// The first list less the second, occurrence by occurrence; sorted and merged.
range_list wf_tj_minus(const range_list &as_array1, const range_list &as_array2);
