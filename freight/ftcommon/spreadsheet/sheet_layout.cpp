/*
 * Arranges a store's rows in a workbook, either by reshaping a sheet that already holds the saved
 * cells or by writing the cells itself. Both ways start from shown_columns, count sheet columns
 * from 1 with `at`, and write headings to row 1, with data from row 2 and sums below. Title and
 * conditions are inserted above only at the end, because each insertion moves all rows down and
 * the earlier steps rely on fixed row numbers.
 */
#include "ftcommon/spreadsheet/sheet_layout.h"

#include "ftcommon/spreadsheet/code_words.h"
#include "ftcommon/spreadsheet/packed_conditions.h"
#include "runtime/rows/shown_text.h"

#include <algorithm>

namespace {

using enum workbook::alignment;

constexpr double units_a_character = 35, default_width = 12;
constexpr char title_size = 24, condition_size = 10;

// Refers into the store's definition, which must therefore outlive it.
struct exported_column
{
    int number; ///< in the store
    const rt::column &data;
    const rt::object *field; ///< none when the list does not show it
    QString heading;
    double width;
};

const rt::object *object_in(const rt::band &band, const QString &name)
{
    const auto found = std::ranges::find(band.objects, name, &rt::object::name);
    return found == band.objects.end() ? nullptr : &*found;
}

const rt::object *object_named(const rt::definition &layout, const QString &name)
{
    for (const rt::band *band : {&layout.header, &layout.detail, &layout.summary, &layout.footer})
        if (const rt::object *found = object_in(*band, name)) return found;
    return nullptr;
}

std::vector<exported_column> shown_columns(const rt::definition &layout)
{
    std::vector<exported_column> shown;
    for (int number = 0; const rt::column &column : layout.columns) {
        // Counted before a column can be skipped, so that it stays the column's number in the
        // store.
        ++number;
        const rt::object *field = object_in(layout.detail, column.name);
        if (!field || !field->look.visible) continue;
        const rt::object *heading = object_named(layout, column.name + "_t");
        // A column without a heading object gets "!" as its heading. A field 700 units wide
        // becomes 700 / 35 = 20 characters wide.
        shown.push_back({number, column, field, heading ? heading->text : "!", field->at.width / units_a_character});
    }
    return shown;
}

void write_heading(workbook &book, int at, const exported_column &column)
{
    book.set_column_width(at, column.width);
    book.set_column_look(at, {.horizontalalignment = centre});
    book.set_column_border(at);
    book.set_look(1, at, {.bold = true});
    book.set_value(1, at, column.heading);
}

/// A column's sum is the computed value that is named after it.
void write_sum(workbook &book, int at, const rt::store &rows, const exported_column &column)
{
    const rt::object *field = object_named(rows.layout(), column.data.name + "_sum");
    if (!field || !field->compute) return;
    const rt::value sum = field->compute({.rows = rows, .row = 1});
    // Row 1 is the heading, so three rows of data fill 2 to 4 and the sum stands in row 3 + 2 = 5.
    const long row = rows.row_count() + 2;
    if (std::holds_alternative<QString>(sum.held())) book.set_look(row, at, {.numberformat = workbook::format::text});
    book.set_look(row, at, {.bold = true});
    book.set_value(row, at, sum.text());
}

void put_title_on_top(workbook &book, const QString &title, int last_column)
{
    if (title.isEmpty()) return;
    book.insert_first_row();
    book.set_value(1, 1, title);
    book.set_look(1, 1, {.bold = true, .size = title_size});
    book.merge(1, 1, last_column);
}

void put_condition_on_top(workbook &book, const shown_condition &condition, int last_column)
{
    book.insert_first_row();
    book.set_value(1, 1, condition.label);
    book.set_value(1, 2, condition.text);
    book.set_look(1, 1, {.horizontalalignment = right, .italic = true, .size = condition_size});
    book.set_look(1, 2, {.horizontalalignment = general, .italic = true, .size = condition_size});
    book.merge(1, 2, last_column);
}

void delete_hidden_columns(workbook &book, const rt::definition &layout, const std::vector<exported_column> &shown)
{
    // From the right, since a deletion shifts only the columns after it: the numbers still to be
    // checked keep matching the store's.
    for (int number = int(layout.columns.size()); number > 0; --number)
        if (std::ranges::find(shown, number, &exported_column::number) == shown.end()) book.delete_column(number);
}

/// A list tells voided and negative invoices by colour, which the sheet does not get: there the flag comes last.
void add_hidden_invoice_flag(std::vector<exported_column> &columns, const rt::store &rows)
{
    const int number = rows.column_number("fpbz");
    // Number 0 would index before the first column, and a flag that is shown already is not added
    // twice. The added column has no field, so only code that leaves `field` alone may handle it.
    if (number == 0 || std::ranges::find(columns, number, &exported_column::number) != columns.end()) return;
    columns.push_back({number, rows.layout().columns[std::size_t(number) - 1], nullptr, "发票标志", default_width});
}

void format_dates_and_amounts(workbook &book, int at, const rt::store &rows, const rt::column &column)
{
    if (column.type != rt::column_type::datetime && column.type != rt::column_type::decimal) return;
    const workbook::format format = column.type == rt::column_type::datetime ? workbook::format::date : workbook::format::amount;
    for (long row = 1; row <= rows.row_count(); ++row) book.set_look(row + 1, at, {.numberformat = format});
}

void put_codes_into_words(workbook &book, int at, const rt::store &rows, const exported_column &column)
{
    const QStringList words = code_words(column.data.name);
    if (words.isEmpty()) return;
    for (long row = 1; row <= rows.row_count(); ++row) {
        const QString code = rows.text(row, column.number);
        // Code "1" takes the second word. A digit beyond the list, or a code of several
        // characters, is written as it stands.
        book.set_value(row + 1, at, code.size() == 1 ? words.value(code[0].unicode() - u'0', code) : code);
    }
}

/// An amount goes without its grouping, so that it becomes a number.
QString cell_text(const rt::store &rows, long row, const exported_column &column)
{
    // Types other than decimal dereference `field`, so the column must come from shown_columns.
    const rt::value held = rows.cell(row, column.number);
    return column.data.type == rt::column_type::decimal ? QString(held.text()) : rt::shown_text(*column.field, held);
}

} // namespace

void lay_out_saved_rows(workbook &book, const rt::store &rows, const QString &title, const QString &packed_conditions)
{
    std::vector<exported_column> columns = shown_columns(rows.layout());
    // Before the flag is added: once it counted as shown, its column would stay in its old place
    // instead of being written anew at the end.
    delete_hidden_columns(book, rows.layout(), columns);
    add_hidden_invoice_flag(columns, rows);

    int at = 0;
    for (const exported_column &column : columns) {
        write_heading(book, ++at, column);
        format_dates_and_amounts(book, at, rows, column.data);
        put_codes_into_words(book, at, rows, column);
        write_sum(book, at, rows, column);
    }
    // Conditions A, B, C come out of the packed text as C, B, A; each goes above the one before,
    // so the sheet shows A, B, C and then the headings.
    for (const shown_condition &condition : unpack_conditions(packed_conditions)) put_condition_on_top(book, condition, at);
    put_title_on_top(book, title, at);
}

void lay_out_cell_by_cell(workbook &book, const rt::store &rows, const QString &title)
{
    int at = 0;
    for (const exported_column &column : shown_columns(rows.layout())) {
        write_heading(book, ++at, column);
        for (long row = 1; row <= rows.row_count(); ++row) {
            // The format is set before the value, so that digits such as 00123 are taken as text
            // and keep their zeros.
            if (column.data.type == rt::column_type::text) book.set_look(row + 1, at, {.numberformat = workbook::format::text});
            book.set_value(row + 1, at, cell_text(rows, row, column));
        }
        write_sum(book, at, rows, column);
    }
    put_title_on_top(book, title, at);
}
