#include "ftcontrols/uo_datawindow.h"

#include "ftcommon/invoice/invoice_states.h"
#include "globals.h"
#include "runtime/windows/dialogs.h"
#include "runtime/windows/keys.h"
#include "runtime/windows/window.h"

uo_datawindow::uo_datawindow(rt::host *where, const QString &own_name, rt::place at, const QString &definition_name, const rt::look &with)
    : rt::grid(where, own_name, at, definition_name, with)
{
    // clang-format off
    clicked   += [this](int, int, long row, const QString &object) { return press(row, object); };
    released  += [this] { sort_by_pressed_header(); };
    enterkey  += [this] { return enter(); };
    keydown   += [this](int key, int) { return page_key(key); };
    dberror   += [] { return 1; };
    itemerror += [] { return 1; };
    // clang-format on
}

void uo_datawindow::of_initial(const QString &definition_name, bool tablesort, rt::place at, const rt::look &with)
{
    if (!definition_name.isEmpty()) set_definition(definition_name);
    show(with.visible);
    if (!with.visible) return;
    ib_tablesort = tablesort;
    set_up(at, with.title, with);
}

int uo_datawindow::press(long row, const QString &object)
{
    if (!ib_tablesort) return 0;
    select_row(0, false);
    if (row > 0) select_row(row);
    const bool is_column_header = object.endsWith("_t") && column_number(object.chopped(2)) > 0;
    if (row < 1 || row_count() == 0) is_clickedtitle = row_count() > 0 && is_column_header ? object : QString();
    if (row < 1 && !is_clickedtitle.isEmpty()) this->object(is_clickedtitle).set_border(rt::border::lowered);
    return 1;
}

void uo_datawindow::sort_by_pressed_header()
{
    if (!ib_tablesort || is_clickedtitle.isEmpty()) return;
    const rt::wait_pointer wait;
    const QString title = std::exchange(is_clickedtitle, {});
    sort(title.chopped(2), descending ? rt::direction::descending : rt::direction::ascending, rt::text_order::chinese);
    descending = !descending;
    object(title).set_border(rt::border::raised);
}

int uo_datawindow::enter()
{
    const bool moves = gs_isenter.isNull() ? gb_enter_moves_unasked : gs_isenter == "1";
    if (moves && !gs_enter_stays.contains(current_column())) next_cell();
    return 1;
}

/// A list that takes no entry keeps its paging.
int uo_datawindow::page_key(int key)
{
    if (current_column().isEmpty() || (key != rt::key_page_down && key != rt::key_page_up)) return 0;
    post([this, key] {
        if (key == rt::key_page_down)
            next_cell();
        else
            previous_cell();
    });
    return 1;
}

QString str_datawindow::kind_of(const rt::store &rows, long row)
{
    const QString flag = rows.text(row, "fpbz");
    if (flag == invoice_flag::positive) return "1";
    if (flag == invoice_flag::negative) return "2";
    if (flag != invoice_flag::voided) return {};
    const bool blank = rows.decimal(row, gs_total_column).value_or({}) == rt::decimal();
    return blank ? "4" : "3";
}

void uo_datawindow::of_show_cxfpmx(const QString &window_name, long row, const QString &kplx, bool print)
{
    if (window_name.isNull() || row < 1) return;
    rt::open_response(window_name, str_datawindow {text(row, "jddm"), text(row, "jdhm"), kplx, str_datawindow::kind_of(*this, row), print});
}
