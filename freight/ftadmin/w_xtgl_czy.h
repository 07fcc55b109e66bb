#pragma once

#include "ftadmin/w_user_form.h"

/// The operator's own record; it can be changed once the password has been typed again.
class w_xtgl_czy : public w_user_form
{
public:
    w_xtgl_czy();

    // clang-format off
    uo_commandbutton cb_modify {this, "cb_modify", {1179, 1256, 302, 100}, "修改[&M]", {.tag = "修改数据！",       .tab = 30, .enabled = false}};
    uo_commandbutton cb_exit   {this, "cb_exit",   {1947, 1256, 302, 100}, "退出[&X]", {.tag = "退出操作员信息！", .tab = 20}};
    // clang-format on

private:
    void show_empty_form();
    bool read_record();
    void unlock();
};
