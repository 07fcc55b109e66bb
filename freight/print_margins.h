#pragma once

#include "runtime/core/decimal.h"

/// Print margins in tenths of a millimetre.
struct str_print
{
    int top = 0, bottom = 0, left = 0, right = 0;
    rt::decimal rowspacing {};
    int papersize = 0;
};
