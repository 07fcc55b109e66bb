#include "ftshell/program_menu.h"
#include "runtime/windows/registry.h"

namespace {

// clang-format off
const std::vector<rt::menu_entry> table {
    {.name = "m_发票模版", .text = "发票模版", .items = {
        {.name = "m_卸载软件",  .text = "卸载软件", .microhelp = "卸载软件", .picture = "custom094!", .toolbar_text = "卸载软件,卸载软件", .opens = "w_fpmb_xzxt"},
        {.name = "m_发票模版1", .text = "-"},
        {.name = "m_修改应用",  .text = "修改应用", .microhelp = "修改应用", .picture = "custom082!", .toolbar_text = "修改应用", .opens = "w_fpmb_xgyy"},
        {.name = "m_发票模版2", .text = "-"},
        {.name = "m_退出",      .text = "退出", .microhelp = "退出本软件", .picture = "exit!", .toolbar_text = "退出,退出本软件", .toolbar_order = 99, .does = leave_program},
    }},
    {.name = "m_参数设置", .text = "参数设置", .opens = "w_cssz"},
    {.name = "m_系统管理", .text = "系统管理", .items = {
        {.name = "m_用户管理",       .text = "用户管理",       .microhelp = "用户管理", .picture = "library!", .toolbar_text = "用户管理", .opens = "w_xtgl_yhxx"},
        {.name = "m_日志管理",       .text = "日志管理",       .microhelp = "日志管理", .picture = "properties!", .toolbar_text = "日志管理", .visible = false, .opens = "w_xtgl_rzgl"},
        {.name = "m_数据备份与恢复", .text = "数据备份与恢复", .microhelp = "数据备份与恢复", .picture = "registrationdir!", .toolbar_text = "备份恢复", .opens = "w_xtgl_bfhf"},
        {.name = "m_通知查询",       .text = "通知查询",       .microhelp = "通知查询", .picture = "newspapercolumns!", .toolbar_text = "通知查询", .visible = false, .opens = "w_xtgl_tzcx"},
    }},
    {.name = "m_窗口", .text = "窗口", .sheet_list = true, .items = {
        {.name = "m_工具条", .text = "工具条", .microhelp = "工具条", .picture = "custom096!", .toolbar_text = "工具条", .toolbar_order = 95, .opens = "w_toolbars"},
    }},
    {.name = "m_帮助", .text = "帮助", .items = {
        {.name = "m_帮助0", .text = "帮助\tF1", .microhelp = "帮助信息", .picture = "help!", .toolbar_text = "帮助,帮助信息", .toolbar_order = 96, .does = [] { show_help(".\\help\\deroza.html"); }},
        {.name = "m_关于",  .text = "关于",     .microhelp = "关于", .opens = "w_about"},
    }},
};
// clang-format on

/// The hub's menu.
class m_menu : public program_menu
{
public:
    m_menu() : program_menu("m_menu", table) {}
};
const rt::registered<m_menu> registration("m_menu");

} // namespace
