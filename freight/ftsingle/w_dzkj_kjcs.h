/*
 * Declares the window's controls as members, each built with the window as its parent and with its
 * place, definition and look. The operator fills the two masked boxes, and `query` hands their
 * text to `iuo_skpxx` together with the three grids that receive the invoice.
 */
#pragma once

#include "ftcommon/invoice/nvo_fpmx2skpxx.h"
#include "ftcontrols/uo_controls.h"
#include "ftcontrols/uo_datawindow.h"
#include "ftcontrols/w_ancestor.h"

/// For diagnosis: shows one invoice with all its columns, as it is read from the disk. Changes nothing.
class w_dzkj_kjcs : public w_ancestor
{
public:
    w_dzkj_kjcs();

    // clang-format off
    uo_statictext    st_msg   {this, "st_msg",   {  73,   28,  562,  48}, "请输入原始发票信息："};
    uo_statictext    st_fpdm  {this, "st_fpdm",  { 699,   28,  288,  48}, "发票代码："};
    // Fixed at ten places, and the number below at eight; this window does not adapt them to the
    // lengths in use as `w_dzkj_fskj` does.
    uo_editmask      em_fpdm  {this, "em_fpdm",  {1006,   16,  535,  84}, "", {.tab = 10, .mask = "##########"}};
    uo_statictext    st_fphm  {this, "st_fphm",  {1682,   28,  288,  48}, "发票号码："};
    uo_editmask      em_fphm  {this, "em_fphm",  {1989,   16,  402,  84}, "", {.tab = 20, .mask = "########"}};
    uo_commandbutton cb_query {this, "cb_query", {2775,   12,  256,  92}, "查询[&Q]", {.tag = "查询发票明细！", .tab = 30}};
    // The name must match the one registered in the source file.
    uo_datawindow    dw_main  {this, "dw_main",  {  14,  124, 3022, 348}, "d_dzkj_kjcs",       {.horizontal_scroll = true, .vertical_scroll = true}};
    // Both fee grids use the definitions of the negative invoice's window, so a change to those
    // shows here too.
    uo_datawindow    dw_qtxm1 {this, "dw_qtxm1", {  14,  496, 3022, 648}, "d_dzkj_fskj_qtxm1", {.horizontal_scroll = true, .vertical_scroll = true}};
    uo_datawindow    dw_qtxm2 {this, "dw_qtxm2", {  14, 1164, 3022, 488}, "d_dzkj_fskj_qtxm2", {.horizontal_scroll = true, .vertical_scroll = true}};
    uo_commandbutton cb_exit  {this, "cb_exit",  {3054, 1504,  256,  92}, "退出[&X]", {.tag = "退出发票开具！", .tab = 40}};
    // clang-format on

private:
    void ue_open();
    void query();

    nvo_fpmx2skpxx iuo_skpxx;
};
