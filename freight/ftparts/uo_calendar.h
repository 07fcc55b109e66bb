#pragma once

#include "runtime/controls/controls.h"
#include "runtime/grid/grid.h"

#include <array>

/// A month on the left, a clock on the right. Without the clock it is a date picker: a click picks a day, a double-click
/// takes it, Ctrl with an arrow or page key turns the month.
class uo_calendar : public rt::panel
{
public:
    uo_calendar(rt::host *where, const QString &own_name, rt::place at, const rt::look &with = {});

    // clang-format off
    rt::picture_button   pb_prev  {this, "pb_prev",  { 78,  84,  69,  64}, "", {.tab = 10, .picture = ".\\image\\prior.bmp"}};
    rt::picture_button   pb_next  {this, "pb_next",  {645,  84,  73,  64}, "", {.tab = 20, .picture = ".\\image\\next.bmp"}};
    rt::grid             dw_cal   {this, "dw_cal",   { 37,  64, 722, 632}, "d_xtgl_rqsj", {.tab = 30, .border = rt::border::lowered}};
    rt::single_line_edit sle_date {this, "sle_date", {142, 740, 517,  92}, "", {.size = 10, .bold = true}};
    rt::picture_button   pb_ddlb  {this, "pb_ddlb",  {667, 740,  87,  92}, "", {.tab = 40, .picture = ".\\image\\ddlb.bmp"}};
    rt::single_line_edit sle_time {this, "sle_time", {969, 740, 334,  92}, "", {.size = 10, .bold = true}};

    rt::oval ov_14 {this, "ov_14", {1111, 356, 50, 44}, {.background = green}};
    rt::line ln_3  {this, "ln_3",  {}, {.colour = rt::colour::red,         .pen = 3}}; ///< hours
    rt::line ln_2  {this, "ln_2",  {}, {.colour = blue,                    .pen = 2}}; ///< minutes
    rt::line ln_1  {this, "ln_1",  {}, {.colour = rt::colour::window_text, .pen = 1}}; ///< seconds
    std::array<rt::oval, 12> marks {{
        {this, "ov_2",  {1115, 128, 37, 32}, {.background = rt::colour::red}},
        {this, "ov_13", {1257, 152, 18, 20}, {.background = yellow}},
        {this, "ov_12", {1362, 236, 18, 20}, {.background = yellow}},
        {this, "ov_5",  {1381, 360, 37, 32}, {.background = rt::colour::red}},
        {this, "ov_11", {1358, 500, 18, 20}, {.background = yellow}},
        {this, "ov_10", {1257, 580, 18, 20}, {.background = yellow}},
        {this, "ov_4",  {1115, 588, 37, 32}, {.background = rt::colour::red}},
        {this, "ov_9",  { 992, 580, 18, 20}, {.background = yellow}},
        {this, "ov_8",  { 891, 500, 18, 20}, {.background = yellow}},
        {this, "ov_3",  { 850, 360, 37, 32}, {.background = rt::colour::red}},
        {this, "ov_7",  { 887, 236, 18, 20}, {.background = yellow}},
        {this, "ov_6",  { 992, 152, 18, 20}, {.background = yellow}},
    }};
    rt::oval ov_1 {this, "ov_1", {841, 120, 585, 512}, {.background = rt::colour::window_background}}; ///< the face
    std::array<rt::static_text, 4> numerals {{
        {this, "st_1", {1088,  48, 91, 72}, "12", {.face = numeral_face, .size = 14}},
        {this, "st_3", {1426, 340, 50, 72}, "3",  {.face = numeral_face, .size = 14}},
        {this, "st_4", {1110, 632, 50, 72}, "6",  {.face = numeral_face, .size = 14}},
        {this, "st_2", { 791, 340, 50, 72}, "9",  {.face = numeral_face, .size = 14}},
    }};
    // clang-format on

    rt::picture_button *pb_cmd = nullptr; ///< the host's button, pressed when the picker has closed itself

    void init_state(bool ab_month, bool ab_buttons, bool ab_clock, bool ab_hands); ///< what is shown
    void init_date(const QDate &adate_start_date);
    void init_time(const QTime &at_start_time) { set_time(at_start_time); }

    void draw_month(int year, int month);   ///< the selected day stays, or becomes the month's last
    void set_date(const QDate &adate_date); ///< the date field alone
    void set_time(const QTime &at_time);

    static int days_in_month(int month, int year) { return QDate(year, month, 1).daysInMonth(); }
    static QString get_month_string(int as_month);        ///< "January"; "" when it is no month
    static int get_month_number(const QString &as_month); ///< of "Jan"; 0 when it is no month

private:
    static constexpr long green = 65280, yellow = 65535, blue = 16711680;
    static constexpr const char *numeral_face = "Monotype Corsiva";

    void enter_day_numbers(int ai_start_day_num, int ai_days_in_month);
    void highlight_column(const QString &as_column);
    void unhighlight_column(const QString &as_column);
    bool pick_day(const QString &object);
    int ue_dwnkey(int key, int modifiers);
    void turn_month(int by);
    void close_picker();
    void place_hands(const QTime &time);
    void point(rt::line &hand, int length, double turns);

    QDate idate_selected;
    QString is_old_column; ///< the cell that carries the frame
};
