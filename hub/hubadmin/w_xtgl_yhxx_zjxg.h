#pragma once

#include "ftadmin/w_user_form.h"

/// Adds a user ("1"), or changes the operator's own record ("21" and the id) or another one ("20" and the id). The
/// back button closes it with "1" when something was saved, else with "0". The first user of all is an administrator.
class w_xtgl_yhxx_zjxg : public w_user_form
{
public:
    w_xtgl_yhxx_zjxg();

    uo_commandbutton cb_back {this, "cb_back", {1947, 1256, 302, 100}, "返回[&B]", {.tag = "退出用户信息！", .tab = 50}};

private:
    void read_parameter();
    void ue_open();
    void fix_type();

    QString is_yhid;
};
