#pragma once

#include "ftadmin/user_record.h"
#include "ftcontrols/uo_controls.h"
#include "ftcontrols/uo_datawindow.h"
#include "ftcontrols/w_ancestor.h"

/// The base of the windows in which one user is edited: checks and saves, and asks before changes are lost.
class w_user_form : public w_ancestor
{
public:
    // clang-format off
    uo_commandbutton cb_save {this, "cb_save", {1563, 1256,  302,  100}, "保存[&S]", {.tag = "保存数据！", .tab = 40, .enabled = false}};
    uo_datawindow    dw_show {this, "dw_show", {  59,   56, 2185, 1152}, "",         {.tooltiptype = 0,    .tab = 10}};
    // clang-format on

protected:
    w_user_form(const QString &class_name, const QString &title, rt::window_kind kind, const QString &form, user_record::rules rules);

    user_record user;
    bool ib_own_record = false; ///< the session follows what is saved
    QString is_save = "0";      ///< "1" once a save has succeeded

private:
    void edited(const QString &column);
    int ask_to_save(); ///< 1 keeps the window open
    bool wf_check_data();
    int wf_save_data(bool ab_tip); ///< 1 saved, 0 declined, below 0 failed, of which the operator has been told
    bool store_user();
};
