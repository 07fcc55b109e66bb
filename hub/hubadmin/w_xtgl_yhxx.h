/*
 * Puts a list of users with ticks below a row of type filters and action buttons. The filters
 * choose what `wf_query` retrieves, the ticks decide whether changing and deleting are enabled,
 * and the actions work on the ticked rows.
 */
#pragma once

#include "ftcontrols/ticked_list.h"
#include "ftcontrols/uo_controls.h"
#include "ftcontrols/uo_datawindow.h"
#include "ftcontrols/w_ancestor.h"

/// The suite's users by type; leads to adding, changing and deleting them.
class w_xtgl_yhxx : public w_ancestor
{
public:
    w_xtgl_yhxx();

    // clang-format off
    uo_datawindow    dw_show   {this, "dw_show",   {  55, 196, 3209, 1424}, "d_xtgl_yhxx_show", {.tag = "用户信息！", .horizontal_scroll = true, .vertical_scroll = true}};
    uo_commandbutton cb_exit   {this, "cb_exit",   {3008,  64,  256,   92}, "退出[&X]", {.tag = "退出用户管理！", .tab = 10}};
    uo_commandbutton cb_modify {this, "cb_modify", {2697,  64,  256,   92}, "修改[&M]", {.tag = "修改用户信息！", .tab = 50}};
    uo_commandbutton cb_del    {this, "cb_del",    {2386,  64,  256,   92}, "删除[&D]", {.tag = "删除用户信息！", .tab = 40}};
    uo_commandbutton cb_add    {this, "cb_add",    {2075,  64,  256,   92}, "增加[&I]", {.tag = "增加用户信息！", .tab = 30}};
    uo_commandbutton cb_select {this, "cb_select", {1765,  64,  256,   92}, "全选[&A]", {.tag = "选择用户信息！", .tab = 20}};
    // Checked from the start, to match the query for "0" that is posted on opening.
    uo_radiobutton   rb_all    {this, "rb_all",    {1015,  76,  219,   60}, "全部",     {.tag = "查询全部用户信息！", .checked = true}};
    uo_radiobutton   rb_normal {this, "rb_normal", { 686,  76,  293,   60}, "开票员",   {.tag = "查询权限为开票员的用户信息！"}};
    uo_radiobutton   rb_admin  {this, "rb_admin",  { 357,  76,  293,   60}, "管理员",   {.tag = "查询权限为管理员的用户信息！"}};
    uo_statictext    st_query  {this, "st_query",  {  78,  76,  183,   64}, "查询：",   {.size = 10}};
    uo_groupbox      gb_query  {this, "gb_query",  { 270,  24, 1029,  140}, "",         {.tooltiptype = 0}};
    // clang-format on

private:
    // "1" stands for administrators and "2" for those who issue invoices, as the radio buttons
    // pass them.
    void wf_query(const QString &as_yhlx); ///< "0": users of all types
    void query_again();
    void follow_ticks(long ticked);
    // Treats the list as unticked without counting, so it is right only when no ticked row
    // remains.
    void start_without_ticks();
    // `parameter` is "1" for a new user, or "20" or "21" followed by the id.
    void open_form(const QString &parameter);
    void change_user();
    void delete_users();
    // True only when the deletion is stored and an administrator remains.
    bool store_deletion();

    // Refers to `dw_show` and `cb_select`, so it has to be declared after them.
    ticked_list ticks {dw_show, cb_select, [this](long ticked) { follow_ticks(ticked); }};
};
