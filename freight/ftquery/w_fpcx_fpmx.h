#pragma once

#include "ftcontrols/uo_controls.h"
#include "ftcontrols/uo_datawindow.h"
#include "ftcontrols/w_ancestor.h"

/// One stored invoice in the form of its kind, opened with a `str_datawindow`. Prints it, form and all, on plain paper.
class w_fpcx_fpmx : public w_ancestor
{
public:
    w_fpcx_fpmx();

    // clang-format off
    uo_datawindow    dw_qtxm1 {this, "dw_qtxm1", { 137,  748, 1723,  488}, "d_fpcx_fpmx_qtxm1", {.vertical_scroll = true}};
    uo_commandbutton cb_back  {this, "cb_back",  {3054, 1504,  256,   92}, "返回[&B]",          {.tag = "退出发票明细！",     .tab = 10}};
    uo_commandbutton cb_print {this, "cb_print", {3054, 1344,  256,   92}, "打印[&P]",          {.tag = "打印发票明细数据！", .tab = 20, .enabled = false}};
    uo_datawindow    dw_main  {this, "dw_main",  {  14,   16, 3022, 1640}, "d_fpcx_fpmx_zskj",  {.tooltiptype = 0}};
    // clang-format on

    rt::store dw_qtxm2 {"d_fpcx_fpmx_qtxm2"};
    rt::store dw_print {"d_fpcx_dyyl_fpmx"};

private:
    void read_parameter();
    void take_form_of(const QString &kind);
    void ue_open();
    void print();

    str_datawindow istr_cxfpmx;
};
