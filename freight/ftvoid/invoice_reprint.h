#pragma once

#include "ftcommon/invoice/invoice_number.h"

#include <vector>

/// Prints issued invoices as the disk holds them, each after the operator has been asked for its numbered form.
struct invoice_reprint
{
    long printed = 0, failed = 0;

    /// False when there is no printer, of which the operator has been told. `ab_tip`: tell why one cannot be read.
    bool print(const std::vector<invoice_number> &invoices, bool ab_tip);
    QString tally() const; ///< "2 张发票打印成功，1 张发票打印失败！"
};
