#pragma once

#include "print_margins.h"
#include "runtime/core/decimal.h"
#include "runtime/core/nullable.h"

/// The program's print margins in the suite's table.
class nvo_printsetup
{
public:
    static void of_setup_initial(str_print &astr_print); ///< reads them
    /// Stores them. A side that can't be stored holds the standard margin afterwards, while the table keeps its old one.
    static void of_setup_modify(str_print &astr_print);
    /// Stores the standard margin for every side. One that can't be stored stays as it is.
    static void of_setup_restore(str_print &astr_print);
    /// Stores one margin and returns it, or `adc_default` when that failed.
    static rt::decimal of_setup_update(const QString &as_fplx, const QString &as_xmlx, const rt::nullable<rt::decimal> &adc_xmxx,
                                       const rt::decimal &adc_default);
};
