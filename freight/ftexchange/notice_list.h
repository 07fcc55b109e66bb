#pragma once

#include "runtime/rows/store.h"

class business_exchange;

/// What the freight client's and the hub's lists of notices share.

/// The columns of `tsktzlb`, to write through.
rt::definition notice_table();
/// Its rows that meet the condition, newest first; the publishing date is shown in that format.
rt::definition notice_list(const QString &condition, const std::vector<rt::argument> &arguments, const QString &date_format);

/// What a click on a row does: fetches the notice's text unless it is stored, marks it read and shows it in that
/// `w_notice_detail`. Whether it came that far; if not, the operator knows why.
bool open_notice(const rt::store &list, long row, business_exchange &ole_inet, const QString &detail_window);
