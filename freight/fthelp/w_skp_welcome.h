#pragma once

#include "ftcommon/disk/nvo_skpcmd.h"
#include "ftcontrols/uo_controls.h"
#include "ftcontrols/w_ancestor.h"

/// Asks for a disk's PIN, logs in and reads the disk's data into the session; the PIN can be changed here too.
/// Opened with the check flag (1 character), the disk's type (7) and its number (12). Closes with "1" when the
/// disk can be used, else with "0" and the disk closed.
class w_skp_welcome : public w_ancestor
{
public:
    w_skp_welcome();

    // clang-format off
    uo_singlelineedit sle_skpbh   {this, "sle_skpbh",   { 750, 376, 581,  84}, "",               {.tooltiptype = 0, .size = 11, .display_only = true}};
    uo_commandbutton  cb_cancel   {this, "cb_cancel",   { 992, 804, 302, 100}, "取消",           {.tag = "取消使用税控盘！", .tab = 60, .size = 10}};
    uo_commandbutton  cb_ok       {this, "cb_ok",       { 622, 804, 302, 100}, "确定",           {.tag = "确定启用税控盘！", .tab = 40, .size = 10}};
    uo_commandbutton  cb_modify   {this, "cb_modify",   { 251, 804, 302, 100}, "更改",           {.tag = "更改税控盘口令！", .tab = 50, .size = 10}};
    uo_singlelineedit sle_newpwd2 {this, "sle_newpwd2", { 750, 576, 581,  84}, "",               {.tag = "请重复新口令！",   .tab = 30, .visible = false, .size = 11, .limit = 8, .password = true}};
    uo_statictext     st_newpwd2  {this, "st_newpwd2",  { 233, 588, 512,  72}, "重复新口令：",   {.visible = false, .face = "楷体_GB2312", .size = 12, .bold = true}};
    uo_singlelineedit sle_newpwd1 {this, "sle_newpwd1", { 750, 376, 581,  84}, "",               {.tag = "请输入新口令！",   .tab = 20, .visible = false, .size = 11, .limit = 8, .password = true}};
    uo_statictext     st_newpwd1  {this, "st_newpwd1",  { 233, 388, 512,  72}, "输入新口令：",   {.visible = false, .face = "楷体_GB2312", .size = 12, .bold = true}};
    uo_statictext     st_title    {this, "st_title",    { 375, 136, 878,  96}, "欢迎使用税控盘", {.align = rt::alignment::centre, .face = "楷体_GB2312", .size = 18, .bold = true}};
    uo_statictext     st_skpbh    {this, "st_skpbh",    { 233, 388, 512,  72}, "税控盘编号：",   {.face = "楷体_GB2312", .size = 12, .bold = true}};
    uo_statictext     st_oldpwd   {this, "st_oldpwd",   { 233, 588, 512,  72}, "请输入口令：",   {.face = "楷体_GB2312", .size = 12, .bold = true}};
    uo_singlelineedit sle_oldpwd  {this, "sle_oldpwd",  { 750, 576, 581,  84}, "",               {.tag = "请用户输入口令！", .tab = 10, .size = 11, .limit = 8, .password = true}};
    // clang-format on

private:
    void read_parameter();
    void unlock();
    void change_pin();
    void begin_change();
    void cancel();
    void give_up(); ///< closes the disk and the dialog
    void show_change_mode(bool on);

    bool wf_check_checkpin(); ///< whether the PIN opened the disk and its data was read
    bool wf_read_data();
    bool read_transfer_disk();
    bool wf_getcurstatus();

    nvo_skpcmd iuo_cmd;
    bool ib_modify = false; ///< the PIN is being changed
    int ii_in_count = 0;    ///< PINs that the disk refused
    int ii_type = 0;
    bool ib_check = false;
    QString is_disknumber;
};
