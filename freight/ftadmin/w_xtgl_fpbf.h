/*
 * Declares a window that lists invoices for the conditions typed into dw_query and exports what
 * dw_show then lists. cb_query fills the list and cb_backup writes it out, so a query has to come
 * first.
 */
#pragma once

#include "ftcontrols/uo_controls.h"
#include "ftcontrols/uo_datawindow.h"
#include "ftcontrols/w_ancestor.h"

/// Finds invoices in the database and exports all that are listed as an XML file.
class w_xtgl_fpbf : public w_ancestor
{
public:
    w_xtgl_fpbf();

    // clang-format off
    uo_datawindow    dw_query  {this, "dw_query",  { 169,   48, 2651,  400}, "d_xtgl_fpbf_cxtj", {.tag = "请输入查询条件！", .tab = 10}};
    uo_statictext    st_query  {this, "st_query",  {  69,  148,   69,  200}, "查询条件"};
    uo_commandbutton cb_query  {this, "cb_query",  {2917,   76,  302,  100}, "查询[&Q]", {.tag = "查询发票明细！", .tab = 20}};
    // Starts disabled; query() enables it according to what was found.
    uo_commandbutton cb_backup {this, "cb_backup", {2917,  200,  302,  100}, "导出[&B]", {.tag = "导出发票明细！", .tab = 30, .enabled = false}};
    uo_commandbutton cb_exit   {this, "cb_exit",   {2917,  324,  302,  100}, "退出[&X]", {.tab = 40}};
    uo_groupbox      gb_query  {this, "gb_query",  {2866,   24,  403,  424}, ""};
    uo_datawindow    dw_show   {this, "dw_show",   { 169,  488, 3100, 1140}, "d_xtgl_fpbf", {.tooltiptype = 0, .horizontal_scroll = true, .vertical_scroll = true}};
    uo_statictext    st_show   {this, "st_show",   {  69,  700,   69,  720}, "查询结果︵双击查看详细信息 ︶"};
    uo_statictext1   st_hint   {this, "st_hint",   { 466, 1664, 2455,   48}};
    // clang-format on

private:
    void query();
    void export_list();
    // Adds to items without emptying it and returns false at the first invoice whose items cannot
    // be read, leaving those read before in place.
    bool read_items(rt::store &items) const; ///< of all listed invoices
};
