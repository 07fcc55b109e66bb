#pragma once

#include <memory_resource>

namespace rt {

/// For what holds many thousand rows. It asks for huge pages: fetching fresh memory page by page takes as long as filling it.
std::pmr::memory_resource *large_blocks();

} // namespace rt
