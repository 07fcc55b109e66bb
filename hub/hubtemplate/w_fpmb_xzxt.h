#pragma once

#include "ftcontrols/ticked_list.h"
#include "ftcontrols/uo_controls.h"
#include "ftcontrols/uo_datawindow.h"
#include "ftcontrols/w_ancestor.h"
#include "hubtemplate/warning_look.h"

/// The installed issuing programs, as a view of `gds_fplx`. Removing one deletes its descriptor; its files and rows stay.
class w_fpmb_xzxt : public w_ancestor
{
public:
    w_fpmb_xzxt();

    // clang-format off
    uo_commandbutton cb_select    {this, "cb_select",    {1179, 1256,  302, 100}, "全选[&A]", {.tag = "选择发票种类！",   .tab = 20}};
    uo_commandbutton cb_uninstall {this, "cb_uninstall", {1563, 1256,  302, 100}, "卸载[&U]", {.tag = "卸载子系统！",     .tab = 30}};
    uo_commandbutton cb_exit      {this, "cb_exit",      {1947, 1256,  302, 100}, "退出[&X]", {.tag = "退出卸载子系统！", .tab = 10}};
    uo_datawindow    dw_show      {this, "dw_show",      {  59,  504, 2185, 704}, "d_fpmb_xzxt", {.tooltiptype = 0, .horizontal_scroll = true, .vertical_scroll = true}};
    uo_statictext    st_hint      {this, "st_hint",      {  78,  340, 2158, 128}, "提示：在卸载与发票类型相关的开票子系统前，最好备份数据库中\n      与之相应的数据，以便日后使用！", warning_look};
    uo_statictext    st_warn      {this, "st_warn",      {  78,  192, 2158, 128}, "警告：卸载与发票类型相关的开票子系统后，数据库中与之相应的\n      数据同时也被删除！", warning_look};
    uo_statictext    st_explain   {this, "st_explain",   {  78,   44, 2158, 128}, "说明：本功能主要是卸载与用户选择发票类型相关的税控发票开票\n      子系统！", warning_look};
    // clang-format on

    /// Both release the ticked programs: these also count as no longer in use, so that the backup passes them over.
    void wf_uninstall_data(); ///< through each program's own uninstaller, which deletes the descriptor
    void wf_delete_data();    ///< without it

private:
    void follow_rows();
    void uninstall();
    QStringList wf_delete_inifile(); ///< the names of the ticked programs that stay
    bool run_uninstaller(const QString &fplx);

    ticked_list ticks {dw_show, cb_select, [this](long ticked) { cb_uninstall.enable(ticked > 0); }};
    bool uninstaller_runs = false;
};
