#pragma once

#include "ftcontrols/uo_controls.h"
#include "ftcontrols/w_ancestor.h"

/// Asks for the operator's password, which may have been changed since the login. Closes with "1" when that was typed, with
/// "0" when the operator gives up or was wrong three times.
class w_identity_check : public w_ancestor
{
public:
    explicit w_identity_check(const QString &class_name);

    // clang-format off
    uo_commandbutton  cb_cancel    {this, "cb_cancel",    {672, 480, 302, 100}, "取消[&C]",     {.tag = "取消验证身份！",   .tab = 30}};
    uo_commandbutton  cb_affirm    {this, "cb_affirm",    {238, 480, 302, 100}, "确定[&O]",     {.tag = "确定验证身份！",   .tab = 20}};
    uo_singlelineedit sle_password {this, "sle_password", {544, 240, 512,  84}, "",             {.tag = "请用户输入口令！", .tab = 10, .limit = 8, .password = true}};
    uo_statictext     st_msg       {this, "st_msg",       {165, 384, 942,  64}, "用户口令错误，请重新输入！", {.visible = false, .align = rt::alignment::centre, .size = 10}};
    uo_statictext     st_passwd    {this, "st_passwd",    {183, 256, 361,  64}, "请输入口令：", {.size = 10}};
    uo_statictext     st_title     {this, "st_title",     {439,  64, 453,  80}, "身 份 验 证",  {.align = rt::alignment::centre, .size = 12}};
    // clang-format on

private:
    void check_password();

    int ii_count = 0; ///< wrong entries
};
