#pragma once

#include "ftcommon/disk/nvo_skpcmd.h"
#include "ftexchange/w_exchange_sheet.h"

/// Shows what the tax-control disk holds, exactly as it replies.
class w_xxjh_skpjc : public w_exchange_sheet
{
public:
    w_xxjh_skpjc();

    // clang-format off
    uo_radiobutton   rb_fpmx    {this, "rb_fpmx",    { 247, 152,  380,   72}, "发票信息", {.tab = 10}};
    uo_radiobutton   rb_qtxx    {this, "rb_qtxx",    { 750, 152,  380,   72}, "其他信息", {.tab = 20}};
    uo_radiobutton   rb_fphm    {this, "rb_fphm",    {1509, 152,  380,   72}, "号码查询", {.tab = 30}};
    uo_radiobutton   rb_fprq    {this, "rb_fprq",    {2011, 152,  380,   72}, "日期查询", {.tab = 40}};
    uo_statictext    st_1       {this, "st_1",       { 247, 352,  297,   56}, "发票代码："};
    uo_editmask      em_1       {this, "em_1",       { 553, 340,  521,   80}, "",         {.tab = 50}};
    uo_statictext    st_2       {this, "st_2",       { 247, 472,  297,   56}, "发票号码："};
    uo_editmask      em_2       {this, "em_2",       { 553, 460,  521,   80}, "",         {.tab = 60}};
    uo_statictext    st_3       {this, "st_3",       {1097, 472,  110,   56}, "至",       {.align = rt::alignment::centre}};
    uo_editmask      em_3       {this, "em_3",       {1230, 460,  521,   80}, "",         {.tab = 70}};
    uo_commandbutton cb_query   {this, "cb_query",   {2149, 388,  302,  100}, "查询[&Q]", {.tag = "查询税控盘信息！", .tab = 80}};
    uo_multilineedit mle_result {this, "mle_result", { 110, 740, 2414,  620}, "",         {.background = rt::colour::button_face, .display_only = true, .vertical_scroll = true}};
    uo_groupbox      gb_2       {this, "gb_2",       { 110,  96, 1152,  164}, ""};
    uo_groupbox      gb_3       {this, "gb_3",       {1371,  96, 1152,  164}, ""};
    uo_groupbox      gb_4       {this, "gb_4",       { 110, 276, 1957,  304}, ""};
    uo_groupbox      gb_1       {this, "gb_1",       {  55,  24, 2523,  600}, "查询条件"};
    uo_groupbox      gb_cxjg    {this, "gb_cxjg",    {  55, 660, 2523,  744}, "查询结果"};
    // clang-format on

private:
    void begin(const QDate &today) override;
    void wf_set_focus(bool ab_state); ///< invoices, or all else
    void wf_set_mask(bool ab_state);  ///< by numbers, or by days

    void query();
    void show_invoices_by_number();
    void show_invoices_by_day();
    void show_other_information();

    QDate idt_skpdate; ///< when the window opened
    nvo_skpcmd iuo_cmd;
};
