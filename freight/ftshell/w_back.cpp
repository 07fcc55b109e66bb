#include "ftshell/w_back.h"

#include "globals.h"
#include "runtime/core/clock.h"
#include "runtime/core/text.h"

#include <QLocale>

static const rt::registered<w_back> registration("w_back");

w_back::w_back() : rt::window("w_back", "", {1925, 1224}, rt::window_kind::sheet)
{
    open += [this] {
        dw_status_bar.insert_row();
        lay_out();
        show_status();
        start_timer(1);
    };
    // clang-format off
    resize += [this] { lay_out(); };
    timer  += [this] { show_status(); };
    // clang-format on
}

void w_back::lay_out()
{
    const rt::extent room = size();
    dw_status_bar.set_place({0, room.height - 80, room.width, 92});
    p_back.set_place({0, 0, room.width, room.height});
}

static QString day_in_words(const QDate &day)
{
    static const QStringList weekdays {"星期一", "星期二", "星期三", "星期四", "星期五", "星期六", "星期天"};
    return rt::format(day, "yyyy年mm月dd日 ") + weekdays[day.dayOfWeek() - 1] + " " + QLocale::c().dayName(day.dayOfWeek());
}

/// The title of the sheet in front.
static QString page_in_front()
{
    const QString title = rt::frame()->sheets().front()->title();
    return title.isEmpty() ? "开票软件主界面" : title;
}

void w_back::show_status()
{
    const QDateTime now = rt::now();
    dw_status_bar.set(1, "department", "    单位：" + gs_dkdw_mc);
    // clang-format off
    dw_status_bar.set(1, "user",       "    操作员：" + gs_yhmc);
    dw_status_bar.set(1, "sysdate",    "    日期：" + day_in_words(now.date()));
    dw_status_bar.set(1, "systime",    "    时间：" + now.toString("HH:mm:ss"));
    dw_status_bar.set(1, "other",      "    " + page_in_front());
    // clang-format on
}
