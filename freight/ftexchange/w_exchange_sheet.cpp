/*
 * Ties a window's life to the disk: the open event posts the real start, which reads the disk's
 * time and then either closes the window or hands the day to begin(). Open handlers added by
 * derived windows run before begin(), because the start is posted. The period helpers write to
 * whichever two controls the caller passes and keep no period between calls.
 */
#include "ftexchange/w_exchange_sheet.h"

#include "ftcommon/issuing/issuing_period.h"
#include "runtime/windows/dialogs.h"

w_exchange_sheet::w_exchange_sheet(const QString &class_name, const QString &title, rt::extent inside, const rt::look &exit_look)
    : w_ancestor(class_name, title, inside),
      cb_exit(this, "cb_exit", {inside.width - 370, inside.height - 150, 302, 100}, "退出[&X]", exit_look)
{
    // clang-format off
    open            += [this] { post([this] { ue_open(); }); };
    cb_exit.clicked += [this] { close_window(); };
    // clang-format on
}

void w_exchange_sheet::ue_open()
{
    const std::optional<QDateTime> now = read_disk_time();
    if (!now) return void(close_window());
    begin(now->date());
    cb_exit.set_focus();
}

bool w_exchange_sheet::confirm(const QString &question)
{
    if (rt::ask("提示信息", question)) return true;
    cb_exit.set_focus();
    return false;
}

void w_exchange_sheet::show_period(rt::control &first, rt::control &last, const reporting_period &period)
{
    const auto written = [](const QDate &day) { return day.isValid() ? day.toString(Qt::ISODate) : "0000-00-00"; };
    first.set_text(written(period.first));
    last.set_text(written(period.cut_off()));
}

std::optional<reporting_period> w_exchange_sheet::due_period(rt::control &first, rt::control &last)
{
    // Zeros go in first, so a failed read can't leave an old period on the screen.
    show_period(first, last);
    reporting_period period;
    if (!period.read_days(false, true) || !period.read_today(true)) return {};
    // Shown before the check, so that the operator sees the two days the message below speaks of.
    show_period(first, last, period);
    if (period.has_days()) return period;
    rt::message_box("错误信息", "起始日期不应该大于终止日期！");
    return {};
}
