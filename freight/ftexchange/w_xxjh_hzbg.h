/*
 * Lays out the window in two groups, one for the report and one for updates of the tax-control
 * disk, and declares the work behind its buttons. Each job is a member function without parameters
 * that returns whether it succeeded, so run() can treat all four alike. follow_period() is public
 * because the online report window calls it after a download. The jobs share one command object
 * and one failure text.
 */
#pragma once

#include "ftcommon/disk/nvo_skpcmd.h"
#include "ftexchange/w_exchange_sheet.h"

/// The exchange with the tax office by transfer disk: the period's report goes onto it, the office's answers come from it.
class w_xxjh_hzbg : public w_exchange_sheet
{
public:
    w_xxjh_hzbg();

    void follow_period(); ///< after the disk may have moved it

    // clang-format off
    uo_singlelineedit sle_qsrq    {this, "sle_qsrq",    { 585, 412,  393,  80}, "",                     {.tooltiptype = 0, .size = 10, .display_only = true}};
    uo_singlelineedit sle_zzrq    {this, "sle_zzrq",    {1394, 412,  393,  80}, "",                     {.tooltiptype = 0, .size = 10, .display_only = true}};
    uo_commandbutton  cb_bssj     {this, "cb_bssj",     {1979, 384,  389, 128}, "报送数据[&B]",         {.tag = "从税控盘中提取相关发票明细反写到传输盘中！", .tab = 20}};
    uo_commandbutton  cb_fxfplgxx {this, "cb_fxfplgxx", { 297, 868,  613, 128}, "反写发票领购信息[&G]", {.tag = "从传输盘中提取发票领购信息反写到税控盘中！", .tab = 30}};
    uo_commandbutton  cb_fxjkglsj {this, "cb_fxjkglsj", {1047, 868,  613, 128}, "反写监控管理数据[&J]", {.tag = "从传输盘中提取监控管理数据反写到税控盘中！", .tab = 40}};
    uo_commandbutton  cb_gxskpsz  {this, "cb_gxskpsz",  {1797, 868,  613, 128}, "更新税控盘时钟[&T]",   {.tag = "从传输盘中获取时间更新到税控盘中！", .tab = 50}};
    uo_statictext     st_bssj     {this, "st_bssj",     { 187, 228,  539,  56}, "报送数据的时间段：",   {.size = 10}};
    uo_statictext     st_qsrq     {this, "st_qsrq",     { 283, 420,  297,  56}, "起始日期：",           {.size = 10}};
    uo_statictext     st_zzrq     {this, "st_zzrq",     {1093, 420,  297,  56}, "终止日期：",           {.size = 10}};
    uo_groupbox       gb_bssj     {this, "gb_bssj",     {  55,  56, 2523, 564}, "报送明细数据",         {.tooltiptype = 0, .size = 10}};
    uo_groupbox       gb_gxxx     {this, "gb_gxxx",     {  59, 672, 2519, 488}, "更新税控盘信息",       {.tooltiptype = 0, .size = 10}};
    // clang-format on

private:
    // The strings are bare pointers that run() reads during the click, so their text has to live
    // at least that long, as literals do.
    struct operation
    {
        const char *question, *log_code, *success;
        // On false nothing is logged and the button stays enabled. run() shows no message of its
        // own then.
        bool (w_xxjh_hzbg::*work)();
        // When true, the period is read again before the success message appears.
        bool moves_period = false;
    };
    void run(rt::command_button &pressed, const operation &what);

    // Replaces the zeros that the open handler put into the date fields.
    void begin(const QDate &today) override { wf_initialize_date(today); }
    void wf_initialize_date(const QDate &adate_cur);

    bool report();
    bool write_back_purchases();
    bool write_back_monitoring_data();
    // Serves its own button and is also the first step of write_back_monitoring_data().
    bool wf_update_skp_time();
    bool copy_time(bool ab_check);
    bool copy_time_to_guarded_disk();
    bool copy_time_from_guarded_disk();

    nvo_skpcmd iuo_cmd;
    QString told; ///< what the disks have said of a failure
};
