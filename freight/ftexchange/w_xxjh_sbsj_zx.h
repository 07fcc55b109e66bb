#pragma once

#include "ftcommon/exchange/uo_internet.h"
#include "ftexchange/w_exchange_sheet.h"

/// What both windows for reporting online have.
class w_online_report : public w_exchange_sheet
{
public:
    // clang-format off
    uo_singlelineedit sle_qsrq {this, "sle_qsrq", { 485, 292, 393, 80}, "",                   {.size = 10, .background = rt::colour::button_face, .display_only = true}};
    uo_singlelineedit sle_zzrq {this, "sle_zzrq", {1294, 292, 393, 80}, "",                   {.size = 10, .background = rt::colour::button_face, .display_only = true}};
    uo_statictext     st_bssj  {this, "st_bssj",  { 137, 148, 539, 56}, "抄报数据的时间段：", {.size = 10}};
    uo_statictext     st_qsrq  {this, "st_qsrq",  { 183, 300, 297, 56}, "起始日期：",         {.size = 10}};
    uo_statictext     st_zzrq  {this, "st_zzrq",  { 993, 300, 297, 56}, "终止日期：",         {.size = 10}};
    uo_internet       ole_inet {this, "ole_inet"};
    // clang-format on

protected:
    w_online_report(const QString &class_name, rt::extent inside);
    /// Shows the period, asks, and sends it. The question names its first and last day, as %1 and %2.
    void upload(const QString &question, bool ab_download);
    void exchange(bool ab_upload, bool ab_download);
};

/// The report is sent, and the monitoring data are fetched, each by its own button.
class w_xxjh_sbsj_zx : public w_online_report
{
public:
    w_xxjh_sbsj_zx();

    // clang-format off
    rt::command_button cb_upload   {this, "cb_upload",   { 265, 640,  613, 128}, "上传发票明细数据[&U]", {.tab = 20}};
    rt::command_button cb_download {this, "cb_download", {1074, 640,  613, 128}, "下载监控管理数据[&D]", {.tab = 30}};
    uo_groupbox        gb_1        {this, "gb_1",        {  55,  36, 1833, 448}, ""};
    rt::group_box      gb_2        {this, "gb_2",        {  55, 516, 1833, 352}, ""};
    // clang-format on
};

/// Both by one button.
class w_xxjh_sbsj_zx1 : public w_online_report
{
public:
    w_xxjh_sbsj_zx1();

    // clang-format off
    uo_commandbutton cb_bssj {this, "cb_bssj", {1829, 268,  389, 128}, "抄报数据[&U]", {.tab = 20}};
    uo_groupbox      gb_bssj {this, "gb_bssj", {  55,  36, 2272, 448}, ""};
    // clang-format on
};
