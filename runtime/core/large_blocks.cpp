/*
 * Hands out memory whose large blocks start on a 2 MiB boundary and are offered to the system for
 * huge pages.
 */
#include "runtime/core/large_blocks.h"

#include <cstdint>
#include <sys/mman.h>

namespace rt {

namespace {

constexpr std::size_t huge_page = 2 << 20;

class block_source : public std::pmr::memory_resource
{
    // Allocation and release must both come through here with the same size, as `operator delete`
    // needs the alignment the block was made with.
    static std::align_val_t aligned(std::size_t bytes, std::size_t least)
    {
        return std::align_val_t(bytes < huge_page ? least : huge_page);
    }

    void *do_allocate(std::size_t bytes, std::size_t alignment) override
    {
        void *block = ::operator new(bytes, aligned(bytes, alignment));
        if (bytes >= huge_page) ::madvise(block, bytes, MADV_HUGEPAGE);
        return block;
    }
    void do_deallocate(void *block, std::size_t bytes, std::size_t alignment) override
    {
        ::operator delete(block, aligned(bytes, alignment));
    }
    bool do_is_equal(const memory_resource &other) const noexcept override { return this == &other; }
};

} // namespace

std::pmr::memory_resource *large_blocks()
{
    // Never deleted, so it outlives every static object.
    static auto *const only = new block_source; // global stores use it to the very end
    return only;
}

void ask_for_huge_pages(const void *block, std::size_t bytes)
{
    // Keeps to the whole huge pages inside the block: 6 MiB from address 3 MiB on gives 4 to 8
    // MiB.
    const auto start = (std::uintptr_t(block) + huge_page - 1) / huge_page * huge_page;
    const auto end = (std::uintptr_t(block) + bytes) / huge_page * huge_page;
    if (start < end) ::madvise(reinterpret_cast<void *>(start), end - start, MADV_HUGEPAGE);
}

} // namespace rt
