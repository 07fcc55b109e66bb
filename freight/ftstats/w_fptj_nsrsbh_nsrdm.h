#pragma once

#include "ftcontrols/uo_controls.h"
#include "ftcontrols/uo_datawindow.h"
#include "ftcontrols/w_ancestor.h"
#include "ftstats/taxpayer_sums.h"

/// Lets the operator mark one of several taxpayers.
class w_fptj_nsrsbh_nsrdm : public w_ancestor
{
public:
    w_fptj_nsrsbh_nsrdm();
    /// Opens it over rows of `d_fptj_nsrsbh_nsrdm`; none when the operator cancels.
    static std::optional<taxpayer> pick(rt::store &candidates);

    // clang-format off
    uo_statictext    st_title  {this, "st_title",  { 393,  72, 1120,  80}, "请选定唯一的纳税人识别号", {.align = rt::alignment::centre, .size = 14, .bold = true}};
    uo_commandbutton cb_affirm {this, "cb_affirm", { 517, 988,  302, 100}, "确定[&O]", {.tab = 20}};
    uo_commandbutton cb_cancel {this, "cb_cancel", {1083, 988,  302, 100}, "取消[&C]", {.tab = 20}};
    uo_datawindow    dw_show   {this, "dw_show",   {  48, 184, 1797, 760}, "d_fptj_nsrsbh_nsrdm", {.tab = 10, .horizontal_scroll = true, .vertical_scroll = true}};
    // clang-format on

private:
    void show_candidates();
    long marked_after(long row) const;
    void mark_only(long row);
    void confirm();
};
