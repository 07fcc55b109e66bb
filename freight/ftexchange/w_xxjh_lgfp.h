#pragma once

#include "ftcommon/exchange/uo_internet.h"
#include "ftexchange/w_exchange_sheet.h"

/// What both windows for buying invoices online have.
class w_online_purchase : public w_exchange_sheet
{
public:
    // clang-format off
    uo_editmask   em_fpdm    {this, "em_fpdm",    { 521, 160, 430, 80}, "",               {.tab = 20, .mask = "##########"}};
    uo_editmask   em_fphm_qs {this, "em_fphm_qs", { 521, 312, 430, 80}, "",               {.tab = 30, .mask = "########"}};
    uo_editmask   em_fphm_zz {this, "em_fphm_zz", {1417, 312, 430, 80}, "",               {.tab = 40, .mask = "########"}};
    uo_statictext st_fpdm    {this, "st_fpdm",    { 110, 172, 402, 56}, "发票代码：",     {.align = rt::alignment::right}};
    uo_statictext st_fphm_qs {this, "st_fphm_qs", { 110, 324, 402, 56}, "发票起始号码：", {.align = rt::alignment::right}};
    uo_statictext st_fphm_zz {this, "st_fphm_zz", {1006, 324, 402, 56}, "发票终止号码：", {.align = rt::alignment::right}};
    uo_internet   ole_inet   {this, "ole_inet"};
    // clang-format on

protected:
    w_online_purchase(const QString &class_name, rt::extent inside, int exit_tab);
    /// Checks the section, asks, and applies for it.
    void order(const QString &question, bool ab_download);
};

/// Application and confirmation have a button each; the section comes later, by transfer disk.
class w_xxjh_lgfp : public w_online_purchase
{
public:
    w_xxjh_lgfp();

    // clang-format off
    rt::command_button cb_upload   {this, "cb_upload",   { 338, 640,  613, 128}, "申请发票领购信息[&U]", {.tab = 50}};
    rt::command_button cb_download {this, "cb_download", {1106, 640,  613, 128}, "下载发票领购信息[&D]", {.tab = 60}};
    uo_groupbox        gb_1        {this, "gb_1",        {  55,  36, 1938, 448}, "", {.tooltiptype = 0}};
    rt::group_box      gb_2        {this, "gb_2",        {  55, 516, 1938, 352}, ""};
    // clang-format on

private:
    void download();
};

/// One button buys the section and loads it onto the disk.
class w_xxjh_lgfp1 : public w_online_purchase
{
public:
    w_xxjh_lgfp1();

    // clang-format off
    uo_commandbutton cb_lgfp {this, "cb_lgfp", {1943, 288,  389, 128}, "领购发票[&B]", {.tab = 50}};
    uo_groupbox      gb_lgfp {this, "gb_lgfp", {  55,  36, 2368, 448}, "发票段信息",   {.tooltiptype = 0}};
    // clang-format on

private:
    void begin(const QDate &) override;
};
