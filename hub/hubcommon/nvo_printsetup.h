#pragma once

#include "print_margins.h"
#include "runtime/core/decimal.h"
#include "runtime/core/nullable.h"

/// Stores print margins of an invoice type. Every function writes, and hands back what is stored then.
class nvo_printsetup
{
public:
    static void of_setup_initial(str_print &astr_print); ///< the standard margin for every side
    static void of_setup_modify(str_print &astr_print);
    /// A null or negative margin counts as 0.
    static rt::decimal of_setup_print(const QString &as_fplx, const QString &as_xmlx, const rt::nullable<rt::decimal> &adc_xmxx,
                                      const rt::decimal &adc_default);
};
