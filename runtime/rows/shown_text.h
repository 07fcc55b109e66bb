#pragma once

#include "runtime/rows/definition.h"

namespace rt {

/// What a cell shows of a value: formatted, masked, or the text that stands for it.
QString shown_text(const object &of, const value &held);

} // namespace rt
