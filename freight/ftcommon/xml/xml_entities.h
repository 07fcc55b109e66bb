#pragma once

#include <QStringView>

#include <optional>

/// The characters that mean something in XML, and how a text writes them.
inline constexpr std::pair<QChar, QStringView> xml_entities[] = {
    {u'<', u"&lt;"}, {u'>', u"&gt;"}, {u'&', u"&amp;"}, {u'\'', u"&apos;"}, {u'"', u"&quot;"}};

/// Takes such a sign off the text's front and gives its character, if one stands there.
inline std::optional<QChar> take_xml_entity(QStringView &text)
{
    for (const auto &[character, written] : xml_entities) {
        if (!text.startsWith(written)) continue;
        text = text.sliced(written.size());
        return character;
    }
    return {};
}
