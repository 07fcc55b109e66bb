#pragma once

#include "ftcommon/helpers/nvo_cipher.h"
#include "ftcontrols/uo_controls.h"
#include "ftcontrols/w_ancestor.h"
#include "runtime/rows/store.h"

#include <functional>

/// Asks for the operator's id and password, and lets him change the password. A program's `w_welcome` derives from it
/// and names between the two greetings what is entered. Closes with "0" when the operator gave up or failed four
/// times, else with what `wf_run_system` gave.
class login_window : public w_ancestor
{
public:
    explicit login_window(rt::extent inside);

    // clang-format off
    uo_checkbox        cbx_yhkl     {this, "cbx_yhkl",     {1774, 1036,  297,   64}, "记住口令",     {.tag = "下次登录软件时，自动显示口令！",   .size = 8}};
    uo_checkbox        cbx_yhid     {this, "cbx_yhid",     {1216, 1036,  457,   64}, "记住用户ＩＤ", {.tag = "下次登录软件时，显示用户ＩＤ！", .size = 8, .checked = true}};
    uo_commandbutton   cb_cancel    {this, "cb_cancel",    {1801,  904,  256,   92}, "取消",         {.tag = "退出本软件！",     .tab = 70, .size = 10}};
    uo_commandbutton   cb_ok        {this, "cb_ok",        {1509,  904,  256,   92}, "确定",         {.tag = "确定进入本软件！", .tab = 50, .size = 10}};
    uo_commandbutton   cb_modify    {this, "cb_modify",    {1216,  904,  256,   92}, "更改",         {.tag = "更改用户口令！",   .tab = 60, .size = 10}};
    uo_statictext      st_password  {this, "st_password",  {1216,  668,  402,   84}, "口　　令：",   {.size = 11}};
    uo_singlelineedit  sle_password {this, "sle_password", {1458,  760,  594,   84}, "",             {.tag = "请用户输入口令！", .tab = 20, .size = 11, .limit = 8, .password = true}};
    uo_statictext      st_userid    {this, "st_userid",    {1216,  448,  402,   84}, "用户ＩＤ：",   {.size = 11}};
    uo_dropdownlistbox ddlb_userid  {this, "ddlb_userid",  {1458,  536,  594,  400}, "",             {.tag = "请输入用户ＩＤ！", .tab = 10, .size = 11, .limit = 20, .sorted = true, .editable = true}};
    uo_statictext      st_intro     {this, "st_intro",     {1033,  324, 1193,   72}, "开 票 软 件",  {.align = rt::alignment::centre, .face = "楷体_GB2312", .size = 12, .bold = true}};
    uo_statictext      st_welcome   {this, "st_welcome",   {1033,  104, 1193,   72}, "欢 迎 进 入",  {.align = rt::alignment::centre, .face = "楷体_GB2312", .size = 12, .bold = true}};
    uo_picture         p_picture    {this, "p_picture",    {  41,   48,  928, 1060}, ".\\image\\welcome.bmp", {.tooltiptype = 0}};
    uo_groupbox        gb_1         {this, "gb_1",         {  14,    0,  983, 1136}, ""};
    uo_groupbox        gb_2         {this, "gb_2",         {1024,    0, 1211, 1136}, ""};
    uo_statictext      st_newpwd1   {this, "st_newpwd1",   {1216,  448,  402,   84}, "输入新口令:",  {.visible = false, .size = 11}};
    uo_singlelineedit  sle_newpwd1  {this, "sle_newpwd1",  {1458,  536,  594,   84}, "",             {.tag = "请输入新口令！",   .tab = 30, .visible = false, .size = 11, .limit = 8, .password = true}};
    uo_statictext      st_newpwd2   {this, "st_newpwd2",   {1216,  668,  402,   84}, "重复新口令:",  {.visible = false, .size = 11}};
    uo_singlelineedit  sle_newpwd2  {this, "sle_newpwd2",  {1458,  760,  594,   84}, "",             {.tag = "请重复新口令！",   .tab = 40, .visible = false, .size = 11, .limit = 8, .password = true}};
    // clang-format on

protected:
    /// What follows the login. 0 keeps the window open, of which the operator has been told; else it closes with that number.
    virtual int wf_run_system() { return 1; }

private:
    void ue_open();
    void follow_id();
    void look_again();
    void wf_modify_state();
    void log_in();
    void count_failure();
    void remember_choice(long user);
    void begin_change();
    bool wf_modify_passwd();
    void cancel();
    void show_change_state(bool on);

    /// The row of the user whose id and password stand in the fields; `refuse` answers wrong ones. 0: go no further, the
    /// operator has been told why.
    long matching_user(const std::function<void()> &refuse);
    bool encipher(QString &password);
    bool read_users(); ///< anew each time: others change them while the window is open
    bool save_users();

    nvo_cipher iuo_cmd;
    rt::store ids_yhxx {"d_welcome"};
    bool ib_modify = false; ///< the password is being changed
    int ii_count = 0;       ///< failed logins
};
