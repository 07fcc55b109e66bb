#include "ftcommon/xml/nvo_xmlparser.h"
#include "runtime/controls/controls.h"
#include "runtime/core/text.h"
#include "runtime/rows/store.h"

#include <algorithm>

namespace {

using element_list = std::vector<const nvo_xmlparser *>;

element_list children_of(const nvo_xmlparser &parent)
{
    element_list found;
    for (const auto &child : parent.element) found.push_back(child.get());
    return found;
}

int number(const QString &text) { return int(rt::to_integer(text)); }

int month_by_name(const QString &name)
{
    static const QStringList names {"JAN", "FEB", "MAR", "APR", "MAY", "JUN", "JUL", "AUG", "SEP", "OCT", "NOV", "DEC"};
    return int(names.indexOf(name.toUpper())) + 1;
}

/// Invalid when the text does not fit or the pattern is none of these.
QDate read_date(const QString &text, const QString &pattern)
{
    struct arrangement
    {
        QString pattern;
        int year, month, day; ///< which part of the text
        int century = 0;
    };
    // clang-format off
    static const std::vector<arrangement> arrangements {
        {"yyyy-mm-dd", 0, 1, 2},
        {"mm/dd/yy",   2, 0, 1, 2000},
        {"mm/dd/yyyy", 2, 0, 1},
        {"dd/mm/yy",   2, 1, 0, 2000},
        {"dd/mm/yyyy", 2, 1, 0},
        {"dd-mmm-yy",  2, 1, 0, 2000},
    };
    // clang-format on

    const QString wanted = pattern.toLower();
    if (wanted == "yyyymmdd") return {number(text.left(4)), number(text.mid(4, 2)), number(text.right(2))};
    for (const arrangement &one : arrangements) {
        if (one.pattern != wanted) continue;
        const QStringList parts = text.split(wanted.contains('/') ? '/' : '-');
        if (parts.size() < 3) return {};
        const QString month = parts[one.month];
        return {number(parts[one.year]) + one.century, wanted.contains("mmm") ? month_by_name(month) : number(month),
                number(parts[one.day])};
    }
    return {};
}

QDateTime read_datetime(const QString &text, const QString &pattern)
{
    if (pattern.toLower() != "yyyymmddhhmmss") return {};
    return rt::date_time(read_date(text.left(8), "yyyymmdd"),
                         QTime(number(text.mid(8, 2)), number(text.mid(10, 2)), number(text.mid(12, 2))));
}

/// The value as the column's type takes it; null when it fits in no way.
rt::value converted(const QString &text, const rt::column_info &column)
{
    if (column.type.startsWith("char")) return text;
    if (column.type.startsWith("long")) return rt::to_integer(text);
    if (column.type.startsWith("decimal")) return rt::decimal::parse(text);
    const QDateTime moment =
        column.format.contains('h') ? read_datetime(text, column.format) : rt::start_of_day(read_date(text, column.format));
    return moment.isValid() ? rt::value(moment) : rt::value();
}

void set_cell(rt::store &rows, long row, const rt::column_info &column, const QString &text)
{
    if (text.isEmpty()) return;
    const rt::value value = converted(text, column);
    if (!value.is_null()) rows.set(row, column.name, value);
}

/// Fills the columns named like the element's attributes, then the one named like the element.
void apply(const nvo_xmlparser &element, rt::store &rows, long row, const std::vector<rt::column_info> &columns)
{
    for (const rt::column_info &column : columns) {
        set_cell(rows, row, column, element.getattributevalue(column.name));
        if (column.name.compare(element.tag, Qt::CaseInsensitive) == 0) set_cell(rows, row, column, element.text);
    }
}

/// Puts the columns of a list together, one for each text and attribute.
class list_builder
{
public:
    /// Of children with the same tag only the first tells the columns.
    void add_children(const nvo_xmlparser &parent)
    {
        QString previous;
        for (const auto &child : parent.element) {
            if (child->tag == previous) return;
            previous = child->tag;
            add(*child);
        }
    }

    const std::vector<rt::list_column> &columns() const { return columns_; }

private:
    void add(const nvo_xmlparser &element)
    {
        if (element.element.empty()) add_column(element.tag, 50 * std::max(element.tag.size(), element.text.size()));
        for (const QString &name : element.attributename) add_column(name, 60 * name.size());
        add_children(element);
    }

    void add_column(const QString &name, qsizetype width)
    {
        columns_.push_back({name, name, int(width), {.tab = 10, .face = "Arial", .size = 10, .format = "[general]"}});
    }

    std::vector<rt::list_column> columns_;
};

} // namespace

long nvo_xmlparser::export_to(rt::store &adw_obj, const QString &as_tagname, bool ab_reset_data) const
{
    if (ab_reset_data) adw_obj.reset();

    const element_list children = children_of(*this);
    const bool are_alike = children.size() > 1 && !children[0]->element.empty() && children[0]->tag == children[1]->tag;
    element_list around; ///< what every record shares, outermost first
    element_list records;
    if (!as_tagname.isEmpty()) {
        const auto named = [&](Qt::CaseSensitivity sensitivity) {
            return std::find_if(children.begin(), children.end(),
                                [&](auto *child) { return child->tag.compare(as_tagname, sensitivity) == 0; });
        };
        const auto container = named(Qt::CaseInsensitive);
        if (container == children.end()) return 0;
        records = children_of(**container);
        around = {this};
        around.insert(around.end(), children.begin(), named(Qt::CaseSensitive));
        around.push_back(*container);
    } else if (are_alike) {
        around = {this};
        records = children;
    } else {
        records = {this};
    }

    const std::vector<rt::column_info> columns = adw_obj.columns();
    for (const nvo_xmlparser *record : records) {
        const long row = adw_obj.insert_row();
        for (const nvo_xmlparser *outer : around) apply(*outer, adw_obj, row, columns);
        apply(*record, adw_obj, row, columns);
        for (const auto &child : record->element) {
            apply(*child, adw_obj, row, columns);
            for (const auto &grandchild : child->element) apply(*grandchild, adw_obj, row, columns);
        }
    }
    return long(records.size());
}

bool nvo_xmlparser::createdatawindow(rt::store &adw_obj) const
{
    list_builder list;
    list.add_children(*this);
    if (list.columns().empty()) return false;

    rt::definition layout;
    for (const rt::list_column &one : list.columns()) layout.columns.push_back(rt::text_column(one.column, 0));
    rt::lay_out_list(layout, list.columns(), 84, 88);
    adw_obj.set_definition(layout);
    return true;
}

void nvo_xmlparser::generatetreeviewitem(rt::tree &atv_treeviewobject, long al_parenthandle) const
{
    QString label = tag;
    for (qsizetype i = 0; i < attributename.size(); ++i) label += " " + attributename[i] + "=" + attributevalue[i];
    const long item = atv_treeviewobject.insert_last(al_parenthandle, label);

    for (const QString &one : specification) atv_treeviewobject.insert_last(item, one);
    if (!text.isEmpty()) atv_treeviewobject.insert_last(item, text);
    for (const QString &one : comment) atv_treeviewobject.insert_last(item, one);
    if (!doctype.isEmpty()) atv_treeviewobject.insert_last(item, doctype.join(" "));
    for (const auto &child : element) child->generatetreeviewitem(atv_treeviewobject, item);
}
