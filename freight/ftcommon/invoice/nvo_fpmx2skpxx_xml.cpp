/*
 * Turns invoices into XML text and takes single elements out of such text. Tables of leaves say
 * which store column goes into which element and in what form, and of_xml_fpmx_write walks the
 * main rows and nests each invoice's fee items under it. Values pass through of_xml_switch1 on the
 * way out and through of_xml_switch2 when of_xml_analyze reads them.
 */
#include "ftcommon/invoice/nvo_fpmx2skpxx.h"
#include "ftcommon/xml/nvo_xmlparser.h"
#include "ftcommon/xml/xml_entities.h"
#include "runtime/core/text.h"

#include <QHash>

namespace {

enum class value_form { date, time, text, number };

// An element without children. The column defaults to the element's name, which works because
// element is declared, and so initialized, before it; {"dzmc", text, "dz"} writes column dz into
// element dzmc.
struct leaf
{
    QString element;
    value_form form = value_form::text;
    QString column = element;
};

// clang-format off
const std::vector<leaf> invoice_leaves {
    {"jddm"}, {"jdhm"}, {"jqbh"}, {"kprq", value_form::date}, {"kpsj", value_form::time}, {"skm"},
    {"shrmc"}, {"shrsbh"}, {"fhrmc"}, {"fhrsbh"}, {"spfmc"}, {"spfsbh"}, {"cyrmc"}, {"cyrsbh"},
    {"zgswjg_mc"}, {"zgswjg_dm"}, {"dzmc", value_form::text, "dz"}, {"yshwxx", value_form::text, "qtxm1"},
    {"hjje", value_form::number}, {"slv", value_form::number}, {"se", value_form::number}, {"jshj", value_form::number},
    {"czch"}, {"ccdw"}, {"bz"}, {"skr"}, {"fhr"}, {"kpr"}, {"fpbz"},
    {"zfrq", value_form::date}, {"zfsj", value_form::time}, {"zfr"}, {"tpdm"}, {"tphm"},
};

// The order here is the order of the elements in the output.
const std::vector<leaf> fee_item_leaves {
    {"xmmc"}, {"bhsje", value_form::number}, {"sjje", value_form::number}, {"sfhs"},
};
// clang-format on

QString value_text(const leaf &what, const rt::store &rows, long row)
{
    switch (what.form) {
    case value_form::date: return rt::format(rows.datetime(row, what.column), "yyyy-mm-dd");
    case value_form::time: return rt::format(rows.datetime(row, what.column), "hh:mm:ss");
    default: return rows.text(row, what.column);
    }
}

/// Each line ends with a carriage return alone.
class invoice_document
{
public:
    void line(const QString &content) { text += content + "\r"; }

    void leaves(const std::vector<leaf> &all, const rt::store &rows, long row)
    {
        // Only the values are escaped; element names come from the tables above and are written as
        // they stand.
        for (const leaf &one : all)
            line("<" + one.element + ">" + nvo_fpmx2skpxx::of_xml_switch1(value_text(one, rows, row)) + "</" + one.element + ">");
    }

    QString text;
};

} // namespace

QString nvo_fpmx2skpxx::of_xml_switch1(const QString &as_string) { return nvo_xmlparser::uf_xmlentities(as_string); }

QString nvo_fpmx2skpxx::of_xml_switch2(const QString &as_string)
{
    QString plain;
    for (QStringView rest = as_string; !rest.isEmpty();) {
        // A hit also takes the entity off the front of rest, so the loop goes on without moving
        // ahead itself. A decoded character isn't looked at again: &amp;lt; becomes &lt; and not
        // <.
        if (const auto character = take_xml_entity(rest)) {
            plain += *character;
            continue;
        }
        plain += rest.front();
        rest = rest.sliced(1);
    }
    return plain;
}

bool nvo_fpmx2skpxx::of_xml_analyze(QString &as_xml, const QString &as_field, QString &as_content, bool ab_alter)
{
    as_content.clear();
    const QString begin_tag = "<" + as_field + ">", end_tag = "</" + as_field + ">";
    const qsizetype begin = as_xml.indexOf(begin_tag), end = as_xml.indexOf(end_tag);
    const qsizetype start = begin + begin_tag.size();
    // This also covers a missing end tag, whose -1 is below start, and an end tag that comes
    // before the begin tag. The content is then empty and as_xml unchanged.
    if (begin < 0 || end < start) return false;
    // Trimmed before unescaping, so blanks that were written as entities survive.
    as_content = of_xml_switch2(rt::trim(as_xml.mid(start, end - start)));
    // With <a>1</a><a>2</a> the content is 1, and the first eight characters go, so the next call
    // gives 2.
    if (ab_alter) as_xml.remove(0, end + end_tag.size());
    return true;
}

QString nvo_fpmx2skpxx::of_xml_fpmx_write(const invoice_stores &ads_data)
{
    const auto &[main, fee_items, second_items] = ads_data;
    const auto invoice_of = [](const rt::store &rows, long row) {
        return std::pair<QString, QString>(rows.text(row, "jddm"), rows.text(row, "jdhm"));
    };
    // Groups the item rows by code and number in one pass, in row order, so the store isn't
    // searched again for each invoice.
    QHash<std::pair<QString, QString>, std::vector<long>> items;
    for (long row = 1; row <= fee_items.row_count(); ++row) items[invoice_of(fee_items, row)].push_back(row);

    invoice_document document;
    document.line("<fpmx>");
    for (long row = 1; row <= main.row_count(); ++row) {
        document.line("<fpmx_row>");
        document.leaves(invoice_leaves, main, row);
        document.line("<child_row_qtxm>");
        // An invoice without items gets an empty list here, and so an empty child_row_qtxm
        // element.
        for (const long item : items.value(invoice_of(main, row))) {
            document.line("<child_qtxm>");
            document.leaves(fee_item_leaves, fee_items, item);
            document.line("</child_qtxm>");
        }
        document.line("</child_row_qtxm>");
        document.line("</fpmx_row>");
    }
    document.line("</fpmx>");
    // The declaration only names the encoding. The result is still a QString, so whoever saves it
    // has to encode it to match.
    const QString encoding = rt::is_gb2312(document.text) ? "gb2312" : "GBK";
    return "<?xml version=\"1.0\" encoding=\"" + encoding + "\" ?> \r\r" + document.text;
}
