#pragma once

#include "print_margins.h"
#include "runtime/decimal.h"
#include "runtime/nullable.h"

/// The program's print margins in the suite's table. All functions hand back what is stored now.
class nvo_printsetup
{
public:
    static void of_setup_initial(str_print &astr_print); ///< reads them
    static void of_setup_modify(str_print &astr_print);  ///< stores them
    static void of_setup_restore(str_print &astr_print); ///< stores the standard margin for every side
    /// Stores one margin; `adc_default` when that failed.
    static rt::decimal of_setup_update(const QString &as_fplx, const QString &as_xmlx, const rt::nullable<rt::decimal> &adc_xmxx,
                                       const rt::decimal &adc_default);
};
