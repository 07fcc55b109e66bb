/*
 * Holds two date fields, a query button and the list of notices found. The dates bound the
 * retrieval, and a click in the list hands its row to `open_notice` together with `ole_inet`.
 */
#pragma once

#include "ftcontrols/uo_controls.h"
#include "ftcontrols/uo_datawindow.h"
#include "ftcontrols/w_ancestor.h"
#include "hubcommon/uo_internet.h"

/// The tax office's notices that the issuing programs have listed, by publishing date; a click opens one.
class w_xtgl_tzcx : public w_ancestor
{
public:
    w_xtgl_tzcx();

    // clang-format off
    uo_internet      ole_inet {this, "ole_inet"};
    uo_commandbutton cb_exit  {this, "cb_exit",  {1787, 1380,  302,  100}, "退出[&X]",   {.tab = 50}};
    uo_commandbutton cb_query {this, "cb_query", {1787,   64,  302,  100}, "查询[&Q]",   {.tab = 30}};
    uo_editmask      em_zzrq  {this, "em_zzrq",  {1190,   72,  457,   84}, "",           {.tab = 20, .mask = "yyyy-mm-dd"}};
    uo_statictext    st_zzrq  {this, "st_zzrq",  { 896,   88,  288,   56}, "终止日期："};
    uo_editmask      em_qsrq  {this, "em_qsrq",  { 344,   72,  457,   84}, "",           {.tab = 10, .mask = "yyyy-mm-dd"}};
    uo_statictext    st_qsrq  {this, "st_qsrq",  {  50,   88,  288,   56}, "起始日期："};
    // The hand pointer shows that the rows can be clicked. The named definition is registered in
    // the source file of this window.
    uo_datawindow    dw_show  {this, "dw_show",  {  50,  216, 2039, 1116}, "d_xtgl_tzlb", {.tab = 40, .hand_pointer = true, .horizontal_scroll = true, .vertical_scroll = true}};
    // clang-format on

private:
    // From the first of the current month to today, with the focus on the start.
    void preset_dates();
    void query();
};
