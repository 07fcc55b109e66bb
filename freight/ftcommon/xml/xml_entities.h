#pragma once

#include <QStringView>

#include <optional>

/// The characters that mean something in XML, and how a text writes them.
inline constexpr std::pair<QChar, QStringView> xml_entities[] = {
    {u'<', u"&lt;"}, {u'>', u"&gt;"}, {u'&', u"&amp;"}, {u'\'', u"&apos;"}, {u'"', u"&quot;"}};

/// When the text begins with such an entity, cuts it off and returns its character.
inline std::optional<QChar> take_xml_entity(QStringView &text)
{
    for (const auto &[character, written] : xml_entities) {
        if (!text.startsWith(written)) continue;
        text = text.sliced(written.size());
        return character;
    }
    return {};
}
