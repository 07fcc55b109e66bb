/*
 * Lays out a window with one large form for a blank invoice, two grids that start hidden, and
 * three buttons at the right that void the invoice, go on to the next or leave.
 */
#pragma once

#include "ftcommon/invoice/nvo_fpmx2skpxx.h"
#include "ftcommon/issuing/invoice_rules.h"
#include "ftcontrols/uo_controls.h"
#include "ftcontrols/uo_datawindow.h"
#include "ftcontrols/w_ancestor.h"

/// Voids the disk's next blank invoice, one after the other.
class w_fpzf_zfzz : public w_ancestor
{
public:
    w_fpzf_zfzz();

    // clang-format off
    uo_commandbutton cb_exit  {this, "cb_exit",  {3054, 1504,  256,   92}, "退出[&X]",   {.tag = "退出空白发票作废！", .tab = 10}};
    uo_commandbutton cb_next  {this, "cb_next",  {3054, 1376,  256,   92}, "下一张[&N]", {.tag = "作废下一张发票！",   .tab = 30}};
    uo_commandbutton cb_zf    {this, "cb_zf",    {3054, 1248,  256,   92}, "作废[&D]",   {.tag = "作废空白发票！",     .tab = 20}};
    // The rectangles of this grid and dw_qtxm1 lie inside that of dw_main, which ends at 14 + 3022
    // = 3036 across; the buttons begin at 3054.
    uo_datawindow    dw_qtxm2 {this, "dw_qtxm2", {2034,  744,  896,  488}, "d_fpzf_zfzz_qtxm2", {.visible = false}};
    uo_datawindow    dw_qtxm1 {this, "dw_qtxm1", { 137,  748, 1723,  488}, "d_fpzf_zfzz_qtxm1", {.visible = false}};
    uo_datawindow    dw_main  {this, "dw_main",  {  14,   16, 3022, 1640}, "d_fpzf_zfzz"};
    // clang-format on

private:
    void ue_open();
    void show_next();
    bool wf_fpzf_add_fpmx();
    void void_shown();
    void wf_fpzf_msgerr(const invoice_refusal &refused);
    void wf_fpzf_control_invalid(); ///< locks the window: only the way out is left

    nvo_fpmx2skpxx iuo_skpxx;
};
