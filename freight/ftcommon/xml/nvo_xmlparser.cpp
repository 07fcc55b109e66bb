#include "ftcommon/xml/nvo_xmlparser.h"

#include "ftcommon/xml/xml_entities.h"
#include "runtime/core/text.h"

#include <algorithm>

namespace {

bool same_name(const QString &a, const QString &b) { return a.compare(b, Qt::CaseInsensitive) == 0; }

bool is_whitespace(QChar character) { return character.unicode() <= 32; }

/// Hands the text over in pieces: some are nearly as long as their document.
template <class Writer>
void write_escaped(const Writer &put, QStringView text, const QString &line_end)
{
    qsizetype from = 0;
    const auto replace = [&](qsizetype at, qsizetype length, QStringView with) {
        put(text.sliced(from, at - from));
        put(with);
        from = at + length;
    };
    for (qsizetype i = 0; i < text.size(); ++i) {
        if ((text[i] >= u'0' && text[i] <= u'9') || text[i] > u'>') continue; // most of any text
        if (text.sliced(i).startsWith(u"\r\n")) replace(i, 2, line_end);
        for (const auto &[character, written] : xml_entities)
            if (text[i] == character) replace(i, 1, written);
    }
    put(text.sliced(from));
}

} // namespace

nvo_xmlparser *nvo_xmlparser::getelement(long al_index)
{
    if (al_index < 1 || al_index > gettotalelements()) return nullptr;
    lastfoundindex = std::size_t(al_index);
    nvo_xmlparser *found = element[lastfoundindex - 1].get();
    lastfoundtagnamed = found->tag;
    return found;
}

nvo_xmlparser *nvo_xmlparser::getelementnamed(const QString &as_tagname)
{
    nvo_xmlparser *found = find_after(0, as_tagname);
    if (found) lastfoundtagnamed = as_tagname;
    return found;
}

nvo_xmlparser *nvo_xmlparser::getnextelement() { return find_after(lastfoundindex, lastfoundtagnamed); }

nvo_xmlparser *nvo_xmlparser::find_after(std::size_t position, const QString &as_tagname)
{
    for (std::size_t i = position; i < element.size(); ++i) {
        if (!as_tagname.isEmpty() && !same_name(element[i]->tag, as_tagname)) continue;
        lastfoundindex = i + 1;
        return element[i].get();
    }
    return nullptr;
}

nvo_xmlparser *nvo_xmlparser::findelementnamed(const QString &as_tagname)
{
    if (same_name(tag, as_tagname)) return this;
    for (const auto &child : element)
        if (nvo_xmlparser *found = child->findelementnamed(as_tagname)) return found;
    return nullptr;
}

nvo_xmlparser *nvo_xmlparser::addelement(std::unique_ptr<nvo_xmlparser> aux_newelement)
{
    if (!aux_newelement) return nullptr;
    xmltype = type::node;
    return element.emplace_back(std::move(aux_newelement)).get();
}

nvo_xmlparser *nvo_xmlparser::addelement(const QString &as_tagname, const QString &as_text)
{
    auto child = std::make_unique<nvo_xmlparser>();
    child->tag = as_tagname;
    child->text = as_text;
    return addelement(std::move(child));
}

void nvo_xmlparser::deleteelement(long al_index)
{
    if (al_index >= 1 && al_index <= gettotalelements()) element.erase(element.begin() + al_index - 1);
}

void nvo_xmlparser::deleteelement(const nvo_xmlparser &aux_elementobj)
{
    std::erase_if(element, [&](const auto &child) { return child.get() == &aux_elementobj; });
}

void nvo_xmlparser::deleteelementnamed(const QString &as_tagname)
{
    const QString name = as_tagname; // may be the tag of a child that goes
    std::erase_if(element, [&](const auto &child) { return same_name(child->tag, name); });
}

long nvo_xmlparser::addattribute(const QString &as_newattributename, const QString &as_newattributevalue)
{
    attributename.append(as_newattributename);
    attributevalue.append(as_newattributevalue);
    return long(attributename.size());
}

QString nvo_xmlparser::getattributevalue(const QString &as_attributename) const
{
    for (qsizetype i = 0; i < attributename.size(); ++i)
        if (same_name(attributename[i], as_attributename)) return attributevalue[i];
    return {};
}

QString nvo_xmlparser::findattribute(long al_index) const { return attributename.value(al_index - 1); }

void nvo_xmlparser::deleteattribute(const QString &as_attributename)
{
    const QString name = as_attributename;
    for (long i = long(attributename.size()); i >= 1; --i)
        if (same_name(attributename[i - 1], name)) deleteattribute(i);
}

void nvo_xmlparser::deleteattribute(long al_index)
{
    if (al_index < 1 || al_index > attributename.size()) return;
    attributename.removeAt(al_index - 1);
    attributevalue.removeAt(al_index - 1);
}

void nvo_xmlparser::deleteallattributes()
{
    attributename.clear();
    attributevalue.clear();
}

void nvo_xmlparser::reset()
{
    tag.clear();
    text.clear();
    xmltype = type::data;
    deleteallelements();
    deleteallattributes();
}

QString nvo_xmlparser::generatexml(bool ab_header) const
{
    QString document;
    write_document([&](QStringView part) { document += part; }, ab_header);
    return document;
}

QByteArray nvo_xmlparser::generategbk(bool ab_header) const
{
    QByteArray document;
    write_document([&](QStringView part) { rt::append_gbk(document, part); }, ab_header);
    return document;
}

void nvo_xmlparser::write_document(const writer &put, bool ab_header) const
{
    const QString line_end = "\r\n";
    if (ab_header) {
        put(u"<?xml");
        if (!xmlversion.isEmpty()) put(" version=\"" + xmlversion + "\"");
        if (!xmlencoding.isEmpty()) put(" encoding=\"" + xmlencoding + "\"");
        if (!xmlstandalone.isEmpty()) put(" standalone=\"" + xmlstandalone + "\"");
        put("?>" + line_end);
    }
    write(put, line_end);
}

/// `line_end` brings the element's indentation with it, also within its texts.
void nvo_xmlparser::write(const writer &put, const QString &line_end) const
{
    write_prolog(put, line_end);
    if (tag.isEmpty()) return;

    put("<" + tag);
    for (qsizetype i = 0; i < attributename.size(); ++i) {
        put(" " + attributename[i] + "=\"");
        write_escaped(put, attributevalue[i], line_end);
        put(u"\"");
    }
    if (text.isEmpty() && element.empty()) return put(u"/>");

    put(u">");
    write_escaped(put, text, line_end);
    const QString child_line_end = line_end + "\t";
    for (const auto &child : element) {
        put(child_line_end);
        child->write(put, child_line_end);
    }
    if (xmltype == type::node) put(line_end);
    put("</" + tag + ">");
}

void nvo_xmlparser::write_prolog(const writer &put, const QString &line_end) const
{
    const auto line = [&](QString content) { put(content.replace("\r\n", line_end) + line_end); };

    for (const QString &one : specification) line("<?" + one + "?>");
    for (const QString &one : comment) line("<!-- " + rt::trim(one) + " -->");
    if (!doctype.isEmpty()) line("<!DOCTYPE " + doctype.join(" ") + ">");
}

QString nvo_xmlparser::uf_xmlentities(const QString &as_data)
{
    QString escaped;
    write_escaped([&](QStringView part) { escaped += part; }, as_data, "\r\n");
    return escaped;
}

QString nvo_xmlparser::trimwhitespace(const QString &as_data) { return righttrimwhitespace(lefttrimwhitespace(as_data)); }

QString nvo_xmlparser::righttrimwhitespace(const QString &as_data)
{
    const auto last = std::find_if_not(as_data.crbegin(), as_data.crend(), is_whitespace);
    return as_data.left(as_data.crend() - last);
}

QString nvo_xmlparser::lefttrimwhitespace(const QString &as_data)
{
    const auto first = std::find_if_not(as_data.cbegin(), as_data.cend(), is_whitespace);
    return as_data.sliced(first - as_data.cbegin());
}
