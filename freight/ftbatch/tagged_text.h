#pragma once

#include <QString>

#include <memory_resource>
#include <span>
#include <vector>

/// XML as other people's programs write it, which a strict parser would refuse: it needs no root element, and a "&" or "<"
/// that begins no markup stands for itself. Elements are cut from the text as it is written, and only values are decoded.
namespace tagged_text {

/// Thrown where the text could be read only by guessing.
struct unreadable
{
};

struct tag
{
    enum class kind { start, end, empty } what;
    QStringView name;
    QStringView written;   ///< from "<" to ">"
    bool is_plain = false; ///< holds nothing but its name
};

/// All tags outside comments and CDATA sections; they refer to the text. One that is cut short is unreadable.
std::pmr::vector<tag> tags_of(QStringView text);

/// From its start tag to its end tag.
using element = std::span<const tag>;

/// Those of that name at any depth; each must have its own two tags. A self-closing one does not count.
std::vector<element> elements(std::span<const tag> within, QStringView name);

/// What stands between its tags, decoded, without white space at its ends.
QString value_of(element one);

} // namespace tagged_text
