#pragma once

#include <QtGlobal>

#include <algorithm>
#include <memory_resource>

namespace rt {

/// For what holds many thousand rows. It asks for huge pages: fetching fresh memory page by page takes as long as filling it.
std::pmr::memory_resource *large_blocks();

void ask_for_huge_pages(const void *block, std::size_t bytes);

/// The most room that is set aside on a guess, or on an outsider's word.
inline constexpr qint64 most_guessed = 1 << 26;

/// Room in a text, or in its bytes, that may become many megabytes long. It grows by doubling, as the text itself would.
template <class Text>
void make_room(Text &text, qsizetype size)
{
    if (size <= text.capacity()) return;
    text.reserve(std::max(size, 2 * text.size()));
    ask_for_huge_pages(text.constData(), std::size_t(text.capacity()) * sizeof(*text.constData()));
}

template <class Text, class More>
void append_long(Text &text, const More &more)
{
    make_room(text, text.size() + more.size());
    text += more;
}

} // namespace rt
