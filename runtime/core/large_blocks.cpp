#include "runtime/core/large_blocks.h"

#include <sys/mman.h>

namespace rt {

namespace {

class block_source : public std::pmr::memory_resource
{
    static constexpr std::size_t huge_page = 2 << 20;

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
    static auto *const only = new block_source; // global stores use it to the very end
    return only;
}

} // namespace rt
