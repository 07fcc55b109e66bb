#pragma once

#include "ftcommon/tables/saved_list.h"

#include <optional>

/// What an entry must meet to be saved. The first row of `form` is checked and, as far as the check gets, tidied;
/// `before` is the entry as it is saved now, empty for a new one.

struct entry_fault
{
    QString message;
    QString column;
};
using entry_rules = std::optional<entry_fault>(rt::store &form, const saved_list &list, const str_xmlb &before);

std::optional<entry_fault> check_party(rt::store &form, const saved_list &list, const str_xmlb &before);
std::optional<entry_fault> check_name(rt::store &form, const saved_list &list, const str_xmlb &before);
