/*
 * Turns requests into GBK XML and replies back into name and value pairs. A request is a
 * `business` element with its id, holding `data` elements in a group, which itself may sit in a
 * body that names the sender. Both ways of reading a reply go through `read_reply`, which checks
 * root and id and takes out the return code and message; they differ only in where they look for
 * the items. The last two functions apply this to the content of a notice.
 */
#include "ftcommon/transport/business_message.h"

#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/xml/nvo_xmlparser.h"

namespace {

constexpr int longest_message = 1000; ///< in characters; a small archive can hold millions, which no box can show

void add_attributes(nvo_xmlparser &element, const std::vector<std::pair<QString, QString>> &attributes)
{
    for (const auto &[name, value] : attributes) element.addattribute(name, value);
}

nvo_xmlparser &add_child(nvo_xmlparser &parent, const QString &tag, const std::vector<std::pair<QString, QString>> &attributes = {})
{
    nvo_xmlparser &child = *parent.addelement(tag);
    add_attributes(child, attributes);
    return child;
}

// The parent itself keeps the place of the search, so the matches are collected first; a caller
// can then start another search on the same parent without losing any.
std::vector<nvo_xmlparser *> children(nvo_xmlparser &parent, const QString &tag)
{
    std::vector<nvo_xmlparser *> found;
    for (nvo_xmlparser *child = parent.getelementnamed(tag); child; child = parent.getnextelement()) found.push_back(child);
    return found;
}

/// A later item replaces an earlier one of its name.
reply_message::item_values items_in(const std::vector<nvo_xmlparser *> &holders)
{
    reply_message::item_values items;
    for (nvo_xmlparser *holder : holders)
        for (const nvo_xmlparser *data : children(*holder, "data"))
            items[data->getattributevalue("name")] = data->getattributevalue("value");
    return items;
}

/// `read_business` takes a reply with the request's id apart and gives the items that hold its result.
template <class Read>
bool read_reply(const QString &file, const QString &id, reply_message &reply, bool ab_tip, Read read_business)
{
    QString text;
    // False means only that the file could not be read. A reply with another root or id gives true
    // and an empty code, which the caller has to check.
    if (!nvo_common::of_readblobfile(file, text, ab_tip)) return false;
    // Clears what an earlier read left, as `read_sections` appends its notices.
    reply = {};
    nvo_xmlparser root;
    root.loadxml(text);
    const QString given = root.getattributevalue("id");
    if (root.tag != "business" || (given != id && given != "RESPONES")) return true;
    // A reply under the general id `RESPONES` has only its `result` read, so `items` stays empty.
    // The spelling has to stay as it is, because it is compared with what arrives.
    const reply_message::item_values result = given == id ? read_business(root) : items_in(children(root, "result"));
    reply.code = result["returnCode"];
    reply.message = result["returnMessage"].left(longest_message);
    return true;
}

} // namespace

QByteArray request_message::text() const
{
    nvo_xmlparser root;
    root.tag = "business";
    root.xmlencoding = encoding;
    add_attributes(root, {{"id", id}, {"comment", comment}});
    // A request without items is just the root with its id and comment, without an empty group.
    if (items.empty()) return root.generategbk(true);

    nvo_xmlparser &group =
        body ? add_child(add_child(root, "body", {{"count", "1"}, {"skph", body->skph}, {"nsrsbh", body->nsrsbh}}), "group", {{"xh", "1"}})
             : add_child(root, "group");
    for (const auto &[name, value] : items) add_child(group, "data", {{"name", name}, {"value", value}});
    return root.generategbk(true);
}

bool request_message::write(const QString &as_filename, bool ab_tip) const
{
    return nvo_common::of_writeblobfile(as_filename, text(), ab_tip);
}

bool reply_message::read_bodies(const QString &as_filename, const QString &id, const std::optional<message_sender> &sender, bool ab_tip)
{
    return read_reply(as_filename, id, *this, ab_tip, [&](nvo_xmlparser &root) {
        std::vector<nvo_xmlparser *> groups;
        for (nvo_xmlparser *body : children(root, "body")) {
            // With a sender given, both card number and tax number must match; without one, the
            // bodies are read whoever they name.
            if (sender && (body->getattributevalue("skph") != sender->skph || body->getattributevalue("nsrsbh") != sender->nsrsbh))
                continue;
            for (nvo_xmlparser *group : children(*body, "group"))
                if (group->getattributevalue("xh") == "1") groups.push_back(group);
        }
        // Code and message stand among the same `data` items here, so the items kept are also
        // given back as the result.
        return items = items_in(groups);
    });
}

bool reply_message::read_sections(const QString &as_filename, const QString &id, const QString &section, bool ab_tip)
{
    return read_reply(as_filename, id, *this, ab_tip, [&](nvo_xmlparser &root) {
        items = items_in(children(root, section));
        // Each notice gets a map of its own. Read together, their equal item names would overwrite
        // one another and only the last would remain.
        for (nvo_xmlparser *list : children(root, "tzlbs"))
            for (nvo_xmlparser *notice : children(*list, "tz")) notices.push_back(items_in({notice}));
        // Unlike in `read_bodies`, code and message come from a separate `result` section and do
        // not appear among the items.
        return items_in(children(root, "result"));
    });
}

bool of_write_xml_downloadtzmx(const QString &as_filename, const QString &as_id, bool ab_tip)
{
    return request_message {.id = "HQTZNR", .comment = "获取通知内容", .items = {{"ID", as_id}}}.write(as_filename, ab_tip);
}

// The id must equal the one that `of_write_xml_downloadtzmx` sends, or the reply is taken for a
// foreign one and its items are left out.
bool of_read_xml_downloadtzmx(const QString &as_filename, reply_message &reply, bool ab_tip)
{
    return reply.read_sections(as_filename, "HQTZNR", "tznr", ab_tip);
}
