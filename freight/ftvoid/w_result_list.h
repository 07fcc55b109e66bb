#pragma once

#include "ftcontrols/uo_controls.h"
#include "ftcontrols/uo_datawindow.h"
#include "ftcontrols/w_ancestor.h"

/// What became of each invoice of a run. Shows the rows of the store that it is opened with.
class w_result_list : public w_ancestor
{
public:
    // clang-format off
    uo_datawindow    dw_show {this, "dw_show", {  59,   56, 2309, 1044}, {}, {.tooltiptype = 0, .tab = 10, .horizontal_scroll = true, .vertical_scroll = true}};
    uo_commandbutton cb_back;
    // clang-format on

protected:
    w_result_list(const QString &class_name, const QString &title, const QString &definition, const QString &back_tip);

private:
    void show_first_failure();
};
