#pragma once

#include "ftcommon/helpers/shown_condition.h"
#include "ftcontrols/uo_controls.h"
#include "ftcontrols/uo_datawindow.h"

/// Finds invoices by one criterion, which its mode names; lists and exports them.
class uo_fpcx_kprq : public rt::panel
{
public:
    struct entry
    {
        QString label {}, tip {};
        QString exported = label;
    };
    struct query
    {
        enum kind { period, numbers, name, amounts };

        QString czlx;
        kind by;
        QString title;
        QString list; ///< its definition, which stands in `ftquery`
        bool voided_only;
        entry first, second {};
    };

    uo_fpcx_kprq(rt::host *where, const QString &own_name, rt::place at, const QString &as_czlx);

    const query &mode;

    // clang-format off
    uo_statictext     st_1       {this, "st_1",       { 869,   48,  434,   48}, mode.first.label,  {.align = rt::alignment::right}};
    uo_singlelineedit sle_1      {this, "sle_1",      {1522,   32,  741,   84}, "",                {.tag = mode.first.tip, .tab = 30, .limit = 20}};
    uo_statictext1    st_explain {this, "st_explain", { 466, 1444, 2455,   48}};
    uo_datawindow     dw_show    {this, "dw_show",    { 137,  152, 3136, 1260}, mode.list,         {.tag = "查询结果（双击指定行可以查看发票详细信息）！", .horizontal_scroll = true, .vertical_scroll = true}};
    uo_commandbutton  cb_exit    {this, "cb_exit",    {2967, 1532,  302,  100}, "退出[&X]",        {.tag = "退出" + mode.title + "！", .tab = 60}};
    uo_commandbutton  cb_save    {this, "cb_save",    {2583, 1532,  302,  100}, "保存[&S]",        {.tag = "保存查询结果！",           .tab = 50, .enabled = false}};
    uo_commandbutton  cb_query   {this, "cb_query",   {3008,   28,  256,   92}, "查询[&Q]",        {.tag = "查询发票明细！",           .tab = 40}};
    uo_editmask       em_2       {this, "em_2",       {2322,   32,  442,   84}, "",                {.tag = mode.second.tip,            .tab = 20}};
    uo_editmask       em_1       {this, "em_1",       {1303,   32,  442,   84}, "",                {.tag = mode.first.tip,             .tab = 10}};
    uo_statictext     st_2       {this, "st_2",       {1888,   48,  434,   48}, mode.second.label, {.align = rt::alignment::right}};
    uo_statictext     st_tj      {this, "st_tj",      { 144,   48,  718,   48}, "请输入需要查询的发票信息："};
    uo_statictext     st_show    {this, "st_show",    {  55,  440,   59,  700}, "查询结果︵双击查看详细信息 ︶", {.align = rt::alignment::centre}};
    // clang-format on

private:
    void of_initial();
    void preset_fields();
    rt::control &first_field();

    void run();
    void of_query_kjrq();
    void of_query_fphm();
    void of_query_kpr();
    void of_query_hjje();
    /// `texts`: the conditions as the export shows them.
    void list(const std::vector<rt::value> &arguments, const QStringList &texts);

    shown_conditions conditions; ///< of the listed invoices
};
