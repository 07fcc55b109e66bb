#pragma once

#include "ftcontrols/uo_controls.h"
#include "ftcontrols/uo_datawindow.h"
#include "ftcontrols/w_ancestor.h"

/// One stored notice of the tax office. Opened with its invoice type, filled with blanks to `type_width`, and its id.
class w_notice_detail : public w_ancestor
{
public:
    // clang-format off
    uo_commandbutton cb_back {this, "cb_back", {2309, 1412,  274,   92}, "返回[&B]", {.tab = 10}};
    uo_datawindow    dw_show {this, "dw_show", {  41,   36, 2542, 1332}};
    // clang-format on

    static constexpr int type_width = 10;
    /// What a program registers as the window's definition.
    static rt::definition form(const QString &date_format);

protected:
    w_notice_detail(const QString &class_name, const QString &definition);

private:
    void ue_open();
    bool read_notice(const QString &fplx, const QString &id);
};
