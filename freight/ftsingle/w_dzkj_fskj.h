#pragma once

#include "ftsingle/w_dzkj.h"

/// Issues negative invoices: read from their original by the row above the form, or entered by hand.
class w_dzkj_fskj : public w_dzkj
{
    static rt::look look_up_box(const QString &tag, int tab, int digits)
    {
        return {.tag = tag, .tab = tab, .on_top = true, .size = 10, .sorted = true, .editable = true, .mask = QString(digits, '#')};
    }

public:
    w_dzkj_fskj();

    // clang-format off
    uo_commandbutton   cb_query  {this, "cb_query",  {2775, 12, 256,  92}, "查询[&Q]", {.tag = "查询发票明细！", .tab = 3}};
    uo_statictext      st_fphm   {this, "st_fphm",   {1682, 28, 288,  48}, "发票号码："};
    uo_statictext      st_fpdm   {this, "st_fpdm",   { 699, 28, 288,  48}, "发票代码："};
    uo_statictext      st_msg    {this, "st_msg",    {  73, 28, 562,  48}, "请输入原始发票信息："};
    uo_dropdownlistbox ddlb_fpdm {this, "ddlb_fpdm", {1006, 16, 535, 524}, "", look_up_box("请输入发票代码！", 1, 10)};
    uo_dropdownlistbox ddlb_fphm {this, "ddlb_fphm", {1989, 16, 402, 524}, "", look_up_box("请输入发票号码！", 2, 8)};
    // clang-format on

private:
    void set_up() override;
    bool wf_dzkj_add_fpmx() override;

    void wf_dzkj_fphmxx_initialize();
    void wf_dzkj_fphmxx_show(int ai_type); ///< 0: the number follows the code; else the code follows the number
    void look_up();
};
