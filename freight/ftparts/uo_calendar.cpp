/*
 * Shows a month of days in a grid and a clock face drawn from shapes, so one panel can act as date
 * picker or as clock. Clicks on days, the two arrow buttons and Ctrl with a key all end in
 * init_date, which stores the selected date, redraws the month and writes the date field. The
 * selected date and the name of the framed cell are the state that these steps share. Whether the
 * time field is visible decides if days can be picked at all.
 */
#include "ftparts/uo_calendar.h"

#include "runtime/core/text.h"
#include "runtime/windows/keys.h"
#include "runtime/windows/registry.h"

#include <QLocale>

#include <cmath>
#include <numbers>

namespace {

// Six weeks of seven are enough for the longest case: 31 days starting on a Saturday fill cells 7
// to 37.
constexpr int cells = 42;

QString cell_name(int cell) { return "cell" + QString::number(cell); }

/// Six weeks, Sunday first, under the month's name and the weekdays.
rt::definition d_xtgl_rqsj()
{
    constexpr int left = 41, top = 180, column_step = 92, week_step = 72, width = 78;
    const rt::cell_look small {.align = rt::alignment::centre, .face = "MS Sans Serif", .size = 8, .colour = rt::colour::black};
    rt::cell_look large = small;
    large.size = 10;

    rt::definition month {.background = rt::colour::button_face, .detail = {.height = 612}};
    std::vector<rt::object> &objects = month.detail.objects;
    objects = {rt::text_object("st_month", "", {115, 20, 485, 64}, large), rt::line_object("l_1", {37, 164, 640, 0})};
    const QString weekdays = "日一二三四五六";
    for (int day = 0; day < 7; ++day)
        objects.push_back(
            rt::text_object("t_" + QString::number(day + 1), weekdays[day], {left + day * column_step, 104, width, 52}, small));
    for (int cell = 0; cell < cells; ++cell) {
        month.columns.push_back(rt::text_column(cell_name(cell + 1), 2));
        // Remainder and whole quotient by 7 give column and week: index 8, which is "cell9", lands
        // at x 41 + 92 = 133 and y 180 + 72 = 252.
        objects.push_back(rt::field(cell_name(cell + 1), {left + cell % 7 * column_step, top + cell / 7 * week_step, width, 60}, small));
    }
    return month;
}

const rt::registered<rt::definition> registration("d_xtgl_rqsj", d_xtgl_rqsj);

} // namespace

uo_calendar::uo_calendar(rt::host *where, const QString &own_name, rt::place at, const rt::look &with)
    : rt::panel(where, own_name, at, {}, with)
{
    place_hands(QTime(5, 45));
    // enter_day_numbers writes into row 1, so the row must exist before the first month is drawn.
    dw_cal.insert_row();
    // clang-format off
    pb_prev.clicked      += [this] { turn_month(-1); };
    pb_next.clicked      += [this] { turn_month(1); };
    pb_ddlb.clicked      += [this] { close_picker(); };
    dw_cal.clicked       += [this](int, int, long, const QString &object) { pick_day(object); };
    // A double-click on a heading or an empty cell picks nothing and leaves the picker open.
    dw_cal.doubleclicked += [this](int, int, long, const QString &object) { if (pick_day(object)) close_picker(); };
    dw_cal.keydown       += [this](int key, int modifiers) { return ue_dwnkey(key, modifiers); };
    // clang-format on
}

// The four groups are switched independently, but ab_clock does more than show: with sle_time
// visible, pick_day and ue_dwnkey do nothing.
void uo_calendar::init_state(bool ab_month, bool ab_buttons, bool ab_clock, bool ab_hands)
{
    dw_cal.show(ab_month);
    for (rt::control *button : {&pb_ddlb, &pb_prev, &pb_next}) button->show(ab_buttons);
    for (rt::control &mark : marks) mark.show(ab_clock);
    for (rt::control &numeral : numerals) numeral.show(ab_clock);
    ov_1.show(ab_clock);
    ov_14.show(ab_clock);
    sle_time.show(ab_clock);
    for (rt::control *hand : {&ln_1, &ln_2, &ln_3}) hand->show(ab_hands);
}

// --- The month

QString uo_calendar::get_month_string(int as_month) { return QLocale::c().monthName(as_month); }

// Compares exactly three letters, case included: "Jan" gives 1, while "January" or "jan" gives 0.
int uo_calendar::get_month_number(const QString &as_month)
{
    for (int month = 1; month <= 12; ++month)
        if (get_month_string(month).left(3) == as_month) return month;
    return 0;
}

void uo_calendar::init_date(const QDate &adate_start_date)
{
    // Must be stored before draw_month, which takes the day to frame from it.
    idate_selected = adate_start_date;
    draw_month(idate_selected.year(), idate_selected.month());
    set_date(idate_selected);
}

void uo_calendar::draw_month(int year, int month)
{
    // Qt counts Monday as 1 and Sunday as 7, so the remainder turns Sunday into 0 and cell 1. A
    // month that starts on a Wednesday has its first day in cell 4 and its fifth in cell 8, the
    // next Sunday.
    const int days = days_in_month(month, year), first_cell = QDate(year, month, 1).dayOfWeek() % 7 + 1;
    idate_selected = QDate(year, month, std::min(idate_selected.day(), days));
    dw_cal.object("st_month").set_text(get_month_string(month) + " " + QString::number(year));
    enter_day_numbers(first_cell, days);
    // The old frame goes before its name is overwritten, so that only one cell carries a frame.
    unhighlight_column(is_old_column);
    is_old_column = cell_name(first_cell + idate_selected.day() - 1);
    highlight_column(is_old_column);
}

void uo_calendar::enter_day_numbers(int ai_start_day_num, int ai_days_in_month)
{
    for (int cell = 1; cell <= cells; ++cell) {
        // With a start in cell 4, cell 3 yields day 0 and stays blank, and cell 34 yields 31.
        const int day = cell - ai_start_day_num + 1;
        dw_cal.set(1, cell, day >= 1 && day <= ai_days_in_month ? QString::number(day) : "");
    }
}

void uo_calendar::highlight_column(const QString &as_column) { dw_cal.object(as_column).set_border(rt::border::lowered); }

void uo_calendar::unhighlight_column(const QString &as_column)
{
    // The name is empty until the first month has been drawn.
    if (!as_column.isEmpty()) dw_cal.object(as_column).set_border(rt::border::none);
}

void uo_calendar::set_date(const QDate &adate_date)
{
    if (adate_date.isValid()) sle_date.set_text(rt::format(adate_date, "yyyy年mm月dd日"));
}

// --- Picking; a calendar that shows its clock only tells the time

bool uo_calendar::pick_day(const QString &object)
{
    if (sle_time.is_visible() || !object.startsWith("cell")) return false;
    const int day = int(rt::to_integer(dw_cal.text(1, object)));
    // No day is numbered 0, so it stands for a cell outside the month, and the selection stays as
    // it was.
    if (day == 0) return false;
    init_date(QDate(idate_selected.year(), idate_selected.month(), day));
    return true;
}

// Gives 1 when the key turned the month and 0 for every other key.
int uo_calendar::ue_dwnkey(int key, int modifiers)
{
    if (sle_time.is_visible() || !(modifiers & rt::with_control)) return 0;
    const bool next = key == rt::key_right || key == rt::key_down || key == rt::key_page_down;
    const bool previous = key == rt::key_left || key == rt::key_up || key == rt::key_page_up;
    if (next || previous) turn_month(next ? 1 : -1);
    return next || previous;
}

/// A day that the new month lacks becomes its first.
void uo_calendar::turn_month(int by)
{
    // addMonths shortens a day that does not fit: 31 January becomes the last of February, the
    // days differ, and 1 February is chosen.
    const QDate turned = idate_selected.addMonths(by);
    if (turned.isValid()) init_date(turned.day() == idate_selected.day() ? turned : QDate(turned.year(), turned.month(), 1));
}

void uo_calendar::close_picker()
{
    // Hidden first, so the handlers of pb_cmd run with the picker already closed. Without a pb_cmd
    // it just closes.
    hide();
    if (pb_cmd) pb_cmd->clicked.raise();
}

// --- The clock

void uo_calendar::set_time(const QTime &at_time)
{
    sle_time.set_text(at_time.toString("HH:mm:ss"));
    place_hands(at_time);
}

void uo_calendar::place_hands(const QTime &time)
{
    point(ln_1, 250, time.second() / 60.0);
    point(ln_2, 200, time.minute() / 60.0);
    // The hour hand also moves with the minutes: 5:45 is 345 of 720 minutes, a little short of
    // half a turn.
    point(ln_3, 150, (time.hour() % 12 * 60 + time.minute()) / 720.0);
}

/// From the middle of the face, clockwise from twelve.
void uo_calendar::point(rt::line &hand, int length, double turns)
{
    const rt::place face = ov_1.where();
    const double angle = turns * 2 * std::numbers::pi;
    // Width and height are signed offsets from the centre. As y grows downwards, the cosine is
    // negated: a quarter turn gives (length, 0), three o'clock.
    hand.set_place(
        {face.x + face.width / 2, face.y + face.height / 2, qRound(length * std::sin(angle)), qRound(-length * std::cos(angle))});
}
