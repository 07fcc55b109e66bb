#pragma once

#include "print_margins.h"

#include <array>

/// The sides of a page as `tskymsz` numbers them.
struct print_side
{
    const char *xmlx;
    int str_print::*margin;
};

inline constexpr std::array print_sides {
    print_side {"1", &str_print::top},
    print_side {"2", &str_print::bottom},
    print_side {"3", &str_print::left},
    print_side {"4", &str_print::right},
};
inline constexpr int standard_margin = 10; ///< in tenths of a millimetre
