/*
 * Cuts loosely written XML into a flat list of tags and reads elements and values from it, without
 * building a tree. tags_of lists the tags in one pass, elements pairs those of one name into spans
 * of that list, and value_of decodes the text between an element's outer tags. The helpers that
 * take something off the front move the view behind it, and callers rely on the view staying put
 * when they give nothing. Tags point into the text and elements into the list, so both must
 * outlive them.
 */
#include "ftbatch/tagged_text.h"

#include "ftcommon/xml/xml_entities.h"
#include "runtime/core/large_blocks.h"
#include "runtime/core/text.h"

#include <algorithm>
#include <optional>

namespace tagged_text {

namespace {

/// Markup in which tags and references mean nothing.
struct section
{
    QStringView opening, closing;
    bool is_text;
};
constexpr section sections[] = {{u"<!--", u"-->", false}, {u"<![CDATA[", u"]]>", true}, {u"<?", u"?>", false}};

/// Takes a section off the front, if one begins there, and gives the text that it holds.
std::optional<QStringView> take_section(QStringView &rest)
{
    for (const auto &[opening, closing, is_text] : sections) {
        if (!rest.startsWith(opening)) continue;
        const qsizetype end = rest.indexOf(closing, opening.size());
        // Without the closing mark nobody can tell where tags would begin to count again.
        if (end < 0) throw unreadable();
        const QStringView held = rest.first(end).sliced(opening.size());
        rest = rest.sliced(end + closing.size());
        // A comment gives an empty view, not an empty optional, so callers can tell a section
        // without text from no section at all.
        return is_text ? held : QStringView();
    }
    return {};
}

/// The same for a reference: "&amp;", "&#20140;", "&#x4EAC;".
std::optional<char32_t> take_reference(QStringView &rest)
{
    if (const auto named = take_xml_entity(rest)) return named->unicode();
    if (!rest.startsWith(u"&#")) return {};

    const qsizetype end = rest.indexOf(u';');
    if (end < 0) throw unreadable();
    const QStringView digits = rest.first(end).sliced(2);
    // "x4EAC" loses its x and is read in base 16, which gives 20140, the same character as
    // "&#20140;".
    const char32_t code = digits.startsWith(u'x') ? digits.sliced(1).toUInt(nullptr, 16) : digits.toUInt();
    // toUInt gives 0 for what is no number, so "&#;" and "&#12 a;" are refused here along with a
    // written 0.
    if (code == 0 || code > QChar::LastValidCodePoint || QChar::isSurrogate(code)) throw unreadable();
    rest = rest.sliced(end + 1);
    return code;
}

/// The tag at the front; none when that "<" is a sign like any other.
std::optional<tag> tag_at(QStringView rest)
{
    // Whichever sign comes next decides: in "a < b <c>" the first "<" meets another "<" before any
    // ">", so it is plain text.
    const auto last = std::find_if(rest.begin() + 1, rest.end(), [](QChar one) { return one == u'<' || one == u'>'; });
    if (last == rest.end()) throw unreadable();
    if (*last == u'<') return {};

    const QStringView written(rest.begin(), last + 1);
    const tag::kind what = written.startsWith(u"</") ? tag::kind::end : written.endsWith(u"/>") ? tag::kind::empty : tag::kind::start;
    // Leaves name and attributes: "</a>" and "<a/>" both give "a". An empty rest, or one that
    // begins with a digit as in "<5>", makes no tag.
    const QStringView inside(rest.begin() + (what == tag::kind::end ? 2 : 1), last - (what == tag::kind::empty ? 1 : 0));
    if (inside.isEmpty() || !(inside.front().isLetter() || inside.front() == u'_')) return {};
    const QStringView name(inside.begin(), std::ranges::find_if(inside, [](QChar one) { return one.isSpace(); }));
    return tag {what, name, written, inside.sliced(name.size()).trimmed().isEmpty()};
}

} // namespace

std::pmr::vector<tag> tags_of(QStringView text)
{
    std::pmr::vector<tag> found(rt::large_blocks());
    // Each tag uses up one "<", so their count is an upper bound and the vector never has to grow.
    found.reserve(std::size_t(text.count(u'<')));
    for (qsizetype next; (next = text.indexOf(u'<')) >= 0;) {
        text = text.sliced(next);
        if (take_section(text)) continue;
        if (const std::optional<tag> one = tag_at(text)) found.push_back(*one);
        // One sign is enough to get ahead, since no tag holds a second "<".
        text = text.sliced(1);
    }
    return found;
}

std::vector<element> elements(std::span<const tag> within, QStringView name)
{
    std::vector<element> found;
    const tag *start = nullptr;
    for (const tag &one : within) {
        if (one.name != name || one.what == tag::kind::empty) continue;
        // Start and end must take turns. "<a><a></a></a>" throws at the second start, so an
        // element cannot hold another of its own name.
        if ((one.what == tag::kind::end) != bool(start)) throw unreadable();
        // The span takes in the end tag, so front() and back() are the element's own two tags.
        if (start) found.emplace_back(start, &one + 1);
        start = start ? nullptr : &one;
    }
    if (start) throw unreadable();
    return found;
}

QString value_of(element one)
{
    QString value = "";
    for (QStringView rest(one.front().written.end(), one.back().written.begin()); !rest.isEmpty();) {
        if (const std::optional<QStringView> held = take_section(rest)) {
            value += *held;
        } else if (const std::optional<char32_t> code = take_reference(rest)) {
            value += QStringView(QChar::fromUcs4(*code));
        } else {
            // The search begins behind the first sign, so at least one is taken each time and the
            // loop ends. "A&B" is added as "A" and then "&B"; tags of inner elements also go into
            // the value as written.
            const auto markup = std::find_if(rest.begin() + 1, rest.end(), [](QChar sign) { return sign == u'<' || sign == u'&'; });
            value += QStringView(rest.begin(), markup);
            rest = QStringView(markup, rest.end());
        }
    }
    // Trimming comes after decoding, so white space that a reference or CDATA section puts at the
    // ends goes too.
    return rt::trim_invisible(value);
}

} // namespace tagged_text
