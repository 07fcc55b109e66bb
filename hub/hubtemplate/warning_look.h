#pragma once

#include "runtime/windows/control.h"

/// The texts that tell what a change to an installed program brings about.
inline const rt::look warning_look {.size = 11, .bold = true, .italic = true, .colour = rt::colour::dark_red};
