#pragma once

#include <QStringList>

#include <functional>
#include <memory>
#include <vector>

namespace rt {
class store;
class tree;
} // namespace rt

/// One element of an XML document with all below it; the document is its root element.
///
/// Positions count from 1. Tags and attributes are found whatever their letter case, and a search that finds
/// nothing gives nullptr or "". Entity references are read as they are written; writing escapes the text.
class nvo_xmlparser
{
public:
    enum class type { data, node };

    QString tag;
    type xmltype = type::data; ///< node: its end tag stands on a line of its own
    QString text;
    QStringList attributename;
    QStringList attributevalue;
    std::vector<std::unique_ptr<nvo_xmlparser>> element;

    // --- What stands before the start tag
    QStringList comment;
    QStringList specification; ///< processing instructions
    QStringList doctype;       ///< the parts of a document type declaration

    // --- The declaration, of the root alone
    QString xmlversion = QStringLiteral("1.0");
    QString xmlencoding = QStringLiteral("iso-8859-1");
    QString xmlstandalone;

    QString errortext; ///< each reading empties it; what cannot be read is passed over

    // --- Children. `getnextelement` goes on after the child found last, to the next one with that tag.
    long gettotalelements() const { return long(element.size()); }
    nvo_xmlparser *getelement(long al_index);
    nvo_xmlparser *getelement(const QString &as_tagname) { return getelementnamed(as_tagname); }
    nvo_xmlparser *getelementnamed(const QString &as_tagname); ///< "": any tag
    nvo_xmlparser *getnextelement();
    nvo_xmlparser *findelementnamed(const QString &as_tagname); ///< this element or the first below it
    nvo_xmlparser *addelement(std::unique_ptr<nvo_xmlparser> aux_newelement);
    nvo_xmlparser *addelement(const QString &as_tagname, const QString &as_text = {});
    void deleteelement(long al_index);
    void deleteelement(const nvo_xmlparser &aux_elementobj);
    void deleteelement(const QString &as_tagname) { deleteelementnamed(as_tagname); }
    void deleteelementnamed(const QString &as_tagname);
    void deleteallelements() { element.clear(); }

    // --- Attributes. Names may repeat; the first one counts.
    long addattribute(const QString &as_newattributename, const QString &as_newattributevalue);
    QString getattributevalue(const QString &as_attributename) const;
    QString findattribute(long al_index) const; ///< its name
    void deleteattribute(const QString &as_attributename);
    void deleteattribute(long al_index);
    void deleteallattributes();

    void reset(); ///< tag, text, children and attributes; all else stays

    // --- Documents
    /// Reads what it can of the text into this element; false when there is nothing to read or far too much.
    bool loadxml(const QString &as_xmldata);
    QString generatexml(bool ab_header) const;
    QByteArray generategbk(bool ab_header) const;          ///< the same in GBK; a long document is not made twice for it
    static QString uf_xmlentities(const QString &as_data); ///< escapes a text

    static QString trimwhitespace(const QString &as_data); ///< control characters count as blanks
    static QString righttrimwhitespace(const QString &as_data);
    static QString lefttrimwhitespace(const QString &as_data);

    // --- Into rows and trees, by column name from attributes and texts
    /// Appends a row for each child of the child with that tag, or, with "", for each child of this element
    /// when they are alike, else one for this element; the number of rows.
    long export_to(rt::store &adw_obj, const QString &as_tagname, bool ab_reset_data) const;
    long saveas(rt::store &adw_obj, const QString &as_tagname) const { return export_to(adw_obj, as_tagname, true); }
    /// Gives the store a text column for each text and attribute of the first record; false when there are none.
    bool createdatawindow(rt::store &adw_obj) const;
    void generatetreeviewitem(rt::tree &atv_treeviewobject, long al_parenthandle) const;

private:
    nvo_xmlparser *find_after(std::size_t position, const QString &as_tagname);

    using writer = std::function<void(QStringView)>;
    void write_document(const writer &put, bool ab_header) const;
    void write(const writer &put, const QString &line_end) const;
    void write_prolog(const writer &put, const QString &line_end) const;

    std::size_t lastfoundindex = 0;
    QString lastfoundtagnamed;
};
