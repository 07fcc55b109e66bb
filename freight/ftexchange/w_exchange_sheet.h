#pragma once

#include "ftcommon/exchange/reporting_period.h"
#include "ftcontrols/uo_controls.h"
#include "ftcontrols/w_ancestor.h"

#include <optional>

/// The base of the windows that need the tax-control disk: each closes at once when the disk doesn't tell its day.
class w_exchange_sheet : public w_ancestor
{
public:
    uo_commandbutton cb_exit; ///< in the lower right corner

protected:
    w_exchange_sheet(const QString &class_name, const QString &title, rt::extent inside, const rt::look &exit_look);

    /// Runs once the window stands and the disk has answered.
    virtual void begin(const QDate & /*today*/) {}
    /// After No the exit button has the focus.
    bool confirm(const QString &question);

    /// Puts the days to report into two fields; without a period, zeros.
    static void show_period(rt::control &first, rt::control &last, const reporting_period &period = {});
    /// Reads the period anew and shows it. None when it can't be read or has no day to report; the operator has been told.
    static std::optional<reporting_period> due_period(rt::control &first, rt::control &last);

private:
    void ue_open();
};
