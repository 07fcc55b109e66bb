/*
 * Turns list definitions into printed pages and carries out the printing. `list_heading::over`
 * moves the captions down and draws title, labelled texts, page counters and a rule above them.
 * The texts are left empty and named "t_" plus the condition's name; `print_copy` later fills them
 * by these same names, so both sides must agree on them. `print_list` leads the user through
 * question, printer setup, printing and result.
 */
#include "ftparts/list_printing.h"

#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/helpers/please_wait.h"
#include "ftcommon/invoice/nvo_fpmx2skpxx.h"
#include "runtime/grid/printing.h"
#include "runtime/windows/dialogs.h"
#include "runtime/windows/window.h"

using rt::alignment;

namespace {

constexpr int line_height = 48;

// Lines follow each other by `heading.step`: with the default top of 132 and step of 52 they stand
// at 132, 184, 236. In the default left column the text begins at 187 + 398 + 14 = 599 and ends at
// 1285, short of the right column at 1335.
void add_lines(std::vector<rt::object> &objects, const list_heading &heading, const list_heading::column &column)
{
    int y = heading.top;
    for (const shown_condition &line : column.lines) {
        // The last line is known by its address, so the loop must go by reference. Only its text
        // gets the other height; at 96 it is no longer held to one line.
        const int height = &line == &column.lines.back() ? heading.last_line_height : line_height;
        objects.push_back(rt::text_object("t_" + line.name + "_1", line.label, {column.x, y, column.label_width, line_height},
                                          {.align = alignment::right, .colour = list_heading::green, .one_line = true}));
        objects.push_back(rt::text_object("t_" + line.name, {}, {column.x + column.label_width + 14, y, column.text_width, height},
                                          {.one_line = height == line_height}));
        y += heading.step;
    }
}

/// "第 1 页": a number between two words.
void add_counter(std::vector<rt::object> &objects, const QString &name, const QString &word, int x, int y, int rt::cell_context::*number)
{
    // `number` points to a member of the cell's context, so the same code counts pages and gives
    // their total, read when the cell is computed.
    const rt::cell_look words {.align = alignment::centre, .colour = list_heading::green};
    const auto counted = [number](const rt::cell_context &where) { return rt::value(where.*number); };
    objects.push_back(rt::text_object("t_" + name + "_1", word, {x, y, 69, line_height}, words));
    objects.push_back(rt::computed("compute_" + name, {x + 73, y, 142, line_height}, counted, {.align = alignment::centre}));
    objects.push_back(rt::text_object("t_" + name + "_2", "页", {x + 219, y, 69, line_height}, words));
}

bool print_copy(const rt::store &rows, rt::store &dw_print, const QString &title, const shown_conditions &conditions)
{
    const please_wait waiting;
    // Rows of an earlier printing would otherwise stay in front of the new ones.
    dw_print.reset();
    rows.copy_rows(1, rows.row_count(), dw_print);
    dw_print.object("t_title").set_text(title);
    for (const shown_condition &one : conditions) dw_print.object("t_" + one.name).set_text(one.text);
    // Changes the copy after the rows are in it; `rows` stays as it was. Layouts without `spfsbh`
    // are passed over.
    if (dw_print.column_number("spfsbh") > 0) nvo_fpmx2skpxx::of_modify_nsrxx(dw_print);
    return rt::print(dw_print) == 1;
}

} // namespace

rt::definition list_heading::over(rt::definition list) const
{
    list.background = rt::colour::white;
    list.row_background = {};
    for (rt::object &caption : list.header.objects) {
        // With the default rule of 568 a caption moves down by 584, and the header below grows by
        // 588 to hold it.
        caption.at.y += rule + 16;
        caption.look.border = rt::border::none;
        caption.look.colour = green;
    }
    list.header.height += rule + 20;
    for (rt::object &total : list.summary.objects) total.look.colour = green;

    std::vector<rt::object> &objects = list.foreground;
    objects.push_back(
        rt::text_object("t_title", title, {0, 0, width, 120}, {.align = alignment::centre, .size = 20, .bold = true, .colour = green}));
    add_lines(objects, *this, left);
    add_lines(objects, *this, right);
    if (page_numbers) {
        add_counter(objects, "page", "第", width - 900, rule - 80, &rt::cell_context::page);
        add_counter(objects, "pagecount", "共", width - 420, rule - 80, &rt::cell_context::page_count);
    }
    objects.push_back(rt::line_object("l_1", {0, rule, width, 0}, {.dotted = true}));
    return list;
}

void print_list(const rt::store &rows, rt::store &dw_print, const QString &title, const shown_conditions &conditions,
                const QString &document)
{
    // Saying no here, or leaving the printer setup, ends without a message and without touching
    // the rows of `dw_print`.
    if (!rt::ask("提示信息", "是否打印" + document + "？")) return;
    if (!nvo_common::of_printer_setup(dw_print, true, 0, 0, 0, 0, 0)) return;
    const bool printed = print_copy(rows, dw_print, title, conditions);
    rt::message_box("提示信息", (document.isEmpty() ? "数据" : document) + (printed ? "打印成功！" : "打印失败！"));
}

// Splitting at "" yields the single characters with an empty part at either end; skipping those
// keeps blanks off the ends.
QString spaced_out(const QString &title) { return title.split("", Qt::SkipEmptyParts).join(' '); }
