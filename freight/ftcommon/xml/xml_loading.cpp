#include "ftcommon/xml/nvo_xmlparser.h"
#include "ftcommon/xml/xml_tokens_p.h"

#include <QHash>

#include <algorithm>

namespace {

using kind = xml_token::kind;

constexpr int deepest_level = 200;             ///< elements below it are passed over
constexpr std::size_t most_tokens = 1'000'000; ///< a document of more is refused

/// Reads elements from a document's tokens. It takes what it can read and never fails; each step moves on,
/// so the time grows with the document's length.
class loader
{
public:
    explicit loader(const QString &document) : document_(document), tokens_(xml_tokens(document, most_tokens)) {}

    bool is_readable() const { return !tokens_.empty() && tokens_.size() <= most_tokens; }

    void load(nvo_xmlparser &root)
    {
        find_end_tags();
        const int first = read_declaration(root);
        read_element(root, first, count(), 1);
    }

private:
    int count() const { return int(tokens_.size()); }
    kind what(int i) const { return i < count() ? tokens_[i].what : kind::none; }

    QStringView view(int i) const
    {
        return i < count() ? QStringView(document_).sliced(tokens_[i].start, tokens_[i].length) : QStringView();
    }

    /// A value that does not stand between quotation marks is marked as data.
    QString value(int i) const { return what(i) == kind::data ? "+=" + view(i).toString() : view(i).toString(); }

    /// The positions of each name's end tags, in order.
    void find_end_tags()
    {
        for (int i = 0; i + 2 < count(); ++i)
            if (what(i) == kind::end_tag_open && what(i + 1) == kind::data && what(i + 2) == kind::tag_close)
                end_tags_[view(i + 1)].push_back(i);
    }

    /// The first end tag of that name from a position on that is complete before `end`; -1: none.
    int end_tag(const QString &name, int from, int end) const
    {
        const auto found = end_tags_.constFind(name);
        if (found == end_tags_.constEnd()) return -1;
        const auto position = std::lower_bound(found->begin(), found->end(), from);
        return position != found->end() && *position + 3 <= end ? *position : -1;
    }

    int read_declaration(nvo_xmlparser &root) const
    {
        root.xmlversion.clear();
        root.xmlencoding.clear();
        root.xmlstandalone.clear();
        if (what(0) != kind::declaration) return 0;

        int i = 1;
        while (i < count() && what(i) != kind::instruction_close) {
            QString *target = declared_value(root, i);
            if (target) *target = value(i + 3);
            i += target ? 5 : 1;
        }
        return std::min(i + 1, count());
    }

    QString *declared_value(nvo_xmlparser &root, int i) const
    {
        if (what(i) != kind::data) return nullptr;
        const auto is = [&](QStringView name) { return view(i).compare(name, Qt::CaseInsensitive) == 0; };
        if (is(u"version")) return &root.xmlversion;
        if (is(u"encoding")) return &root.xmlencoding;
        if (is(u"standalone")) return &root.xmlstandalone;
        return nullptr;
    }

    /// Reads all that stands before the next start tag; the start tag's position, or `end`.
    int read_prolog(nvo_xmlparser &target, int i, int end) const
    {
        target.comment.clear();
        target.doctype.clear();
        target.specification.clear();
        while (i < end && what(i) != kind::tag_open) {
            switch (what(i)) {
            case kind::comment_open:
                target.comment.append(value(i + 1));
                i += 3;
                break;
            case kind::doctype_open: i = read_doctype(target, i + 1, end); break;
            case kind::instruction_open: i = read_instruction(target, i, end); break;
            default: ++i;
            }
        }
        return std::min(i, end);
    }

    int read_doctype(nvo_xmlparser &target, int i, int end) const
    {
        while (i < end && what(i) != kind::tag_close) {
            const bool quoted = what(i) == kind::quote;
            target.doctype.append(quoted ? "\"" + view(i + 1).toString() + "\"" : view(i).toString());
            i += quoted ? 3 : 1;
        }
        return i;
    }

    int read_instruction(nvo_xmlparser &target, int i, int end) const
    {
        const auto belongs = [](kind one) {
            return one == kind::data || one == kind::enclosed || one == kind::assign || one == kind::quote;
        };
        const int start = tokens_[i].start + tokens_[i].length;
        int stop = start;
        for (++i; i < end && belongs(what(i)); ++i) stop = tokens_[i].start + tokens_[i].length;
        target.specification.append(document_.sliced(start, stop - start));
        return i;
    }

    /// Reads the element whose start tag is the next one before `end`; the position after what it read.
    int read_element(nvo_xmlparser &target, int i, int end, int level) const
    {
        i = read_prolog(target, i, end);
        if (i >= end) return end;

        target.tag.clear();
        if (what(++i) != kind::data) return i;
        target.tag = view(i++).toString();
        for (; i < end && what(i) == kind::data; i += 5) target.addattribute(view(i).toString(), value(i + 3));
        target.text.clear();
        target.xmltype = nvo_xmlparser::type::data;

        if (what(i) == kind::empty_tag_close) return i + 1;
        if (what(i) != kind::tag_close) return std::min(i, end);
        switch (what(++i)) {
        case kind::data: target.text = view(i).toString(); return i + 4;
        case kind::end_tag_open: return i + 3;
        default: return read_children(target, i, end, level);
        }
    }

    /// Without its end tag the element has no children, and nothing after it can be told apart.
    int read_children(nvo_xmlparser &target, int i, int end, int level) const
    {
        target.xmltype = nvo_xmlparser::type::node;
        const int end_of_children = end_tag(target.tag, i, end);
        if (end_of_children < 0) return count();

        const int end_of_element = end_of_children + 3;
        while (i < end_of_children && level < deepest_level) {
            auto child = std::make_unique<nvo_xmlparser>();
            i = read_element(*child, i, end_of_element, level + 1);
            if (!child->tag.isEmpty()) target.addelement(std::move(child));
        }
        return std::max(i, end_of_element);
    }

    const QString &document_;
    std::vector<xml_token> tokens_;
    QHash<QStringView, std::vector<int>> end_tags_;
};

} // namespace

bool nvo_xmlparser::loadxml(const QString &as_xmldata)
{
    errortext.clear();
    loader document(as_xmldata);
    if (!document.is_readable()) return false;
    document.load(*this);
    return true;
}
