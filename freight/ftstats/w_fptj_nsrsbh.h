#pragma once

#include "ftcontrols/uo_controls.h"
#include "ftcontrols/uo_datawindow.h"
#include "ftcontrols/w_ancestor.h"
#include "ftstats/taxpayer_sums.h"

/// Count and sums of one taxpayer's invoices, as consignee, as consignor and as either. The conditions' form is that of the
/// query by taxpayer, in `ftquery`.
class w_fptj_nsrsbh : public w_ancestor
{
public:
    w_fptj_nsrsbh();

    // clang-format off
    uo_commandbutton cb_query {this, "cb_query", {2976,  104,  256,   92}, "统计[&T]", {.tag = "统计发票明细！",         .tab = 20}};
    uo_commandbutton cb_print {this, "cb_print", {2976,  252,  256,   92}, "打印[&P]", {.tag = "打印查询结果！",         .tab = 30}};
    uo_commandbutton cb_save  {this, "cb_save",  {2976,  400,  256,   92}, "保存[&S]", {.tag = "保存查询结果！",         .tab = 40}};
    uo_commandbutton cb_exit  {this, "cb_exit",  {2976,  548,  256,   92}, "退出[&X]", {.tag = "退出纳税人识别号统计！", .tab = 50}};
    uo_statictext    st_show  {this, "st_show",  {  50,  992,   59,  336}, "统  计  结  果"};
    uo_statictext    st_query {this, "st_query", {  50,  188,   59,  344}, "查  询  条  件"};
    uo_datawindow    dw_show  {this, "dw_show",  { 137,  752, 3136,  872}, "d_fptj_nsrsbh", {.horizontal_scroll = true, .vertical_scroll = true}};
    uo_datawindow    dw_query {this, "dw_query", { 137,   24, 2757,  700}, "d_fpcx_cxtj_nsrsbh", {.tab = 10}};
    uo_groupbox      gb_query {this, "gb_query", {2926,    0,  347,  728}, ""};
    // clang-format on

private:
    void run();
    std::optional<taxpayer> choose_taxpayer(query_conditions &conditions);
    void offer_result();
    void show_outcome(bool was_read);

    rt::store dw_print {"d_fptj_nsrsbh_dyyl"};
    shown_conditions istr_string; ///< of the run whose rows are shown
};
