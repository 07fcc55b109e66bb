#pragma once

#include "ftcontrols/uo_controls.h"
#include "ftcontrols/w_ancestor.h"
#include "hubtemplate/warning_look.h"

/// Which tax bureau has issued the disk of an installed program. The program reads it at its next start.
class w_fpmb_xgyy : public w_ancestor
{
public:
    w_fpmb_xgyy();

    // clang-format off
    uo_radiobutton     rb_dsyy    {this, "rb_dsyy",    { 997, 820,  402,  60}, "地税应用", {.size = 10, .bold = true, .italic = true}};
    uo_radiobutton     rb_gsyy    {this, "rb_gsyy",    { 325, 820,  402,  60}, "国税应用", {.size = 10, .bold = true, .italic = true}};
    uo_commandbutton   cb_ok      {this, "cb_ok",      {1061, 984,  302, 100}, "确定[&O]", {.tag = "修改税务应用！", .tab = 20}};
    uo_dropdownlistbox ddlb_show  {this, "ddlb_show",  {  64, 640, 1682, 300}, "",         {.size = 10, .sorted = true}};
    uo_commandbutton   cb_exit    {this, "cb_exit",    {1445, 984,  302, 100}, "退出[&X]", {.tag = "退出修改税务应用！", .tab = 10}};
    uo_statictext      st_hint    {this, "st_hint",    {  78, 412, 1627, 128}, "提示：税务应用类型是指税控盘发行于国家税务局\n      还是地方税务局！", warning_look};
    uo_statictext      st_warn    {this, "st_warn",    {  78, 264, 1627, 128}, "警告：修改税务应用类型后，可能导致税控发票开\n      票子系统无法正常使用税控盘！", warning_look};
    uo_statictext      st_explain {this, "st_explain", {  78,  60, 1627, 184}, "说明：本功能主要是用户根据实际情况来修改税控\n      发票开票子系统中的税务应用类型，以便能\n      正常使用税控盘！", warning_look};
    // clang-format on

private:
    void ue_open();
    void wf_modify_show(int ai_index);
    void change_application();
};
