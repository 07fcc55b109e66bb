#pragma once

#include "ftadmin/user_record.h"
#include "ftcontrols/uo_controls.h"
#include "ftcontrols/uo_datawindow.h"
#include "ftcontrols/w_ancestor.h"

/// Adds a user ("1"), or changes the operator's own record ("21" and the id) or another one ("20" and the id). The
/// back button closes it with "1" when something was saved, else with "0". The first user of all is an administrator.
class w_xtgl_yhxx_zjxg : public w_ancestor
{
public:
    w_xtgl_yhxx_zjxg();

    // clang-format off
    uo_commandbutton cb_save {this, "cb_save", {1563, 1256,  302,  100}, "保存[&S]", {.tag = "保存数据！",     .tab = 20}};
    uo_commandbutton cb_back {this, "cb_back", {1947, 1256,  302,  100}, "返回[&B]", {.tag = "退出用户信息！", .tab = 30}};
    uo_datawindow    dw_show {this, "dw_show", {  59,   56, 2185, 1152}, "d_xtgl_yhxx_register", {.tooltiptype = 0, .tab = 10}};
    // clang-format on

private:
    void read_parameter();
    void ue_open();
    void fix_type();
    int ask_to_save(); ///< 1 keeps the window open
    bool wf_check_data();
    int wf_save_data(bool ab_tip); ///< 1 saved, 0 declined, below 0 failed, of which the operator has been told
    bool store_user();

    user_record user {dw_show};
    QString is_yhid;
    bool ib_own_record = false;
    QString is_save = "0"; ///< "1" once a save has succeeded
};
