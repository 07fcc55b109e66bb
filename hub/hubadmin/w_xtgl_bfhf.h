/*
 * Lays out a window in two halves, backup on the left and restore on the right, each with a folder
 * field, a browse button, a list that allows several selected items, and an action button. The
 * action buttons start disabled, are enabled by a selection in their list and are disabled again
 * by `report`. Behind each list stands a vector that has to be refilled together with it.
 */
#pragma once

#include "ftcontrols/uo_controls.h"
#include "ftcontrols/w_ancestor.h"
#include "hubadmin/registered_tables.h"

/// Backs the programs' tables up, a file each in a folder named by the day, and adds the rows of such files again.
class w_xtgl_bfhf : public w_ancestor
{
public:
    w_xtgl_bfhf();

    // clang-format off
    uo_commandbutton  cb_exit           {this, "cb_exit",           {2967, 1532,  302,  100}, "退出[&X]", {.tag = "退出数据备份与恢复！", .tab = 10}};
    uo_statictext     st_backup         {this, "st_backup",         { 101,  104,  274,   48}, "备份路径："};
    uo_singlelineedit sle_backup        {this, "sle_backup",        { 379,   92,  928,   84}, "",         {.tag = "请输入备份路径！", .tab = 20}};
    uo_commandbutton  cb_backup_browse  {this, "cb_backup_browse",  {1339,   88,  256,   92}, "浏览[&L]", {.tag = "浏览备份路径！",   .tab = 30}};
    uo_listbox        lb_backup         {this, "lb_backup",         { 101,  212, 1499, 1140}, "",         {.tag = "请选择备份文件！", .size = 10, .vertical_scroll = true, .several = true}};
    uo_commandbutton  cb_backup         {this, "cb_backup",         {1225, 1372,  302,  100}, "备份[&B]", {.tag = "备份文件！",       .tab = 40, .enabled = false}};
    uo_statictext     st_restore        {this, "st_restore",        {1733,  104,  274,   48}, "恢复路径："};
    // Display only, because the restore list is valid just for the folder shown here; a new folder
    // has to come through the browse button, which refills the list too.
    uo_singlelineedit sle_restore       {this, "sle_restore",       {2011,   92,  928,   84}, "",         {.tag = "请选择备份路径！", .display_only = true}};
    uo_commandbutton  cb_restore_browse {this, "cb_restore_browse", {2971,   88,  256,   92}, "浏览[&L]", {.tag = "浏览恢复路径！",   .tab = 50}};
    uo_listbox        lb_restore        {this, "lb_restore",        {1733,  212, 1499, 1140}, "",         {.tag = "请选择恢复文件！", .size = 10, .vertical_scroll = true, .several = true}};
    uo_commandbutton  cb_restore        {this, "cb_restore",        {2853, 1372,  302,  100}, "恢复[&R]", {.tag = "恢复文件！",       .tab = 60, .enabled = false}};
    uo_groupbox       gb_backup         {this, "gb_backup",         {  59,   20, 1582, 1488}, "备份",     {.tooltiptype = 0}};
    uo_groupbox       gb_restore        {this, "gb_restore",        {1691,   20, 1582, 1488}, "恢复",     {.tooltiptype = 0}};
    // clang-format on

private:
    void preset_folders();
    void ue_open();
    // Moves the focus to `sle_backup` first, for either half, and starts in the installation
    // directory.
    QString choose_folder(const QString &title); ///< "" when cancelled
    void choose_backup_folder();
    void back_up_selected();
    void choose_restore_folder();
    void restore_selected();
    // Ends both jobs: names the counts when something failed, then clears the selection and
    // disables `button` until the next one.
    void report(const QString &work, int succeeded, int total, rt::list_box &list, rt::command_button &button);

    // Set by `ue_open`; the restore side takes its candidates from here too.
    registered_tables tables;     ///< one for each item of `lb_backup`
    // The part of `tables` with a file in the chosen folder; empty until one is chosen.
    registered_tables restorable; ///< one for each item of `lb_restore`
};
