/*
 * Shows two running clocks, the disk's and the computer's, and sets the computer's from typed
 * fields or from the disk's time. The disk is read once in start(); after that its time is
 * computed from the monotonic clock. A one-second timer drives tick(), which redraws the clocks
 * and refills each field that still follows the computer. ib_date and ib_time hold that state: an
 * entry by hand clears one, a successful manual setting sets both again.
 */
#include "ftadmin/w_xtgl_rqsj.h"

#include "ftcommon/invoice/nvo_fpmx2skpxx.h"
#include "runtime/core/clock.h"
#include "runtime/core/text.h"
#include "runtime/windows/dialogs.h"

namespace {

const rt::registered<w_xtgl_rqsj> registration("w_xtgl_rqsj");

// rt::format takes mm as the month here, while Qt's fromString in wf_get_date() needs MM, since mm
// means minutes there.
QString date_text(const QDate &day) { return rt::format(day, "yyyy年mm月dd日"); }

bool is_digit(int key, int modifiers)
{
    return modifiers == 0 && ((key >= '0' && key <= '9') || (key >= rt::key_numpad0 && key <= rt::key_numpad0 + 9));
}

void show_moment(uo_calendar &calendar, const QDateTime &moment)
{
    // The timer leads here every second; the date is set up again only when the day has changed.
    if (calendar.sle_date.text() != date_text(moment.date())) calendar.init_date(moment.date());
    calendar.init_time(moment.time());
}

} // namespace

w_xtgl_rqsj::w_xtgl_rqsj() : w_ancestor("w_xtgl_rqsj", "日期和时间", {3333, 1752})
{
    uo_modification.pb_cmd = &pb_ddlb;
    // clang-format off
    open                  += [this] { start(); };
    timer                 += [this] { tick(); };
    em_date.keydown       += [this](int key, int modifiers) { if (is_digit(key, modifiers)) changed_by_hand(ib_date); };
    em_time.keydown       += [this](int key, int modifiers) { if (is_digit(key, modifiers)) changed_by_hand(ib_time); };
    // open_picker() hides the button, so a click that arrives while it is hidden ends the pick.
    pb_ddlb.clicked       += [this] { if (pb_ddlb.is_visible()) open_picker(); else take_picked_date(); };
    cb_app_manual.clicked += [this] { set_by_hand(); };
    cb_app_auto.clicked   += [this] { wf_settime_computer(wf_calculate_time()); };
    cb_exit.clicked       += [this] { close_window(); };
    // clang-format on
}

void w_xtgl_rqsj::start()
{
    ib_skp = wf_skp_read_time();
    st_show.show(!ib_skp);
    cb_app_auto.enable(ib_skp);
    uo_skp.init_state(/*ab_month=*/true, /*ab_buttons=*/false, /*ab_clock=*/true, /*ab_hands=*/ib_skp);
    uo_computer.init_state(/*ab_month=*/true, /*ab_buttons=*/false, /*ab_clock=*/true, /*ab_hands=*/true);
    uo_modification.init_state(/*ab_month=*/true, /*ab_buttons=*/true, /*ab_clock=*/false, /*ab_hands=*/false);
    show_clocks();
    fill_date();
    fill_time();
    follow_clock();
    cb_exit.set_focus();
    start_timer(1);
}

// --- The running clocks

bool w_xtgl_rqsj::wf_skp_read_time()
{
    QDateTime day;
    QString unused;
    if (!nvo_fpmx2skpxx().of_read_skp_time(true, day, idt_skptime, false, unused)) return false;
    read_at_ms = rt::current_clock().monotonic_ms();
    return true;
}

// If the disk gave 10:00:00 at 5000 ms, its time at 65000 ms is 10:01:00. Setting the computer's
// clock does not disturb this, as the monotonic clock does not jump with it.
QDateTime w_xtgl_rqsj::wf_calculate_time() const { return idt_skptime.addMSecs(rt::current_clock().monotonic_ms() - read_at_ms); }

void w_xtgl_rqsj::tick()
{
    // Catches changes that no digit key made. This has to come before the refill, which would
    // overwrite them.
    if (ib_date && em_date.text() != filled_date) changed_by_hand(ib_date);
    if (ib_time && em_time.text() != filled_time) changed_by_hand(ib_time);
    if (ib_date) fill_date();
    if (ib_time) fill_time();
    show_clocks();
}

void w_xtgl_rqsj::show_clocks()
{
    if (ib_skp) show_moment(uo_skp, wf_calculate_time());
    show_moment(uo_computer, rt::now());
}

// --- The fields

void w_xtgl_rqsj::fill_date()
{
    filled_date = date_text(rt::today());
    em_date.set_text(filled_date);
}

void w_xtgl_rqsj::fill_time()
{
    filled_time = rt::now().toString("HH:mm:ss");
    em_time.set_text(filled_time);
}

void w_xtgl_rqsj::follow_clock()
{
    ib_date = ib_time = true;
    cb_app_manual.disable();
}

void w_xtgl_rqsj::changed_by_hand(bool &follows)
{
    // The reference is to ib_date or ib_time itself, so the other field goes on running.
    follows = false;
    cb_app_manual.enable();
}

QDate w_xtgl_rqsj::wf_get_date(const QString &as_date)
{
    const QDate day = QDate::fromString(as_date, "yyyy年MM月dd日");
    return day.isValid() ? day : rt::today();
}

/// The picker's own date field and button then stand in the place of the window's.
void w_xtgl_rqsj::open_picker()
{
    uo_modification.init_date(wf_get_date(em_date.text()));
    uo_modification.show();
    pb_ddlb.hide();
    uo_modification.dw_cal.set_focus();
}

void w_xtgl_rqsj::take_picked_date()
{
    // Picking the date that is already there leaves the field following the clock.
    if (const QString picked = uo_modification.sle_date.text(); picked != em_date.text()) {
        changed_by_hand(ib_date);
        em_date.set_text(picked);
    }
    pb_ddlb.show();
    em_date.set_focus();
}

// --- Setting the computer's clock

void w_xtgl_rqsj::set_by_hand()
{
    const QString date = em_date.text();
    const QTime time = QTime::fromString(em_time.text(), "HH:mm:ss");
    // A text such as 2023年02月30日 is whole but no day, so an invalid moment is passed on and the
    // setting fails with a message. An unfinished date becomes today's in wf_get_date().
    const bool no_such_day = date.endsWith("日") && !rt::is_date(date); // the mask ends only a whole date so
    if (wf_settime_computer(time.isValid() && !no_such_day ? QDateTime(wf_get_date(date), time) : QDateTime())) follow_clock();
}

bool w_xtgl_rqsj::wf_settime_computer(const QDateTime &adt_time)
{
    // An invalid moment does not reach the clock. The fields are refilled with the current time
    // either way.
    const bool is_set = adt_time.isValid() && rt::current_clock().set(adt_time);
    fill_date();
    fill_time();
    show_clocks();
    start_timer(1);
    if (!is_set) rt::message_box("出错信息", "修改计算机的日期和时间失败！");
    return is_set;
}
