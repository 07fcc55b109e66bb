#include "ftcommon/issuing/issuing_period.h"
#include "ftshell/program_menu.h"
#include "globals.h"
#include "runtime/windows/registry.h"

namespace {

// clang-format off
const std::vector<rt::menu_entry> table {
    {.name = "m_企业基本信息", .text = "企业基本信息", .items = {
        {.name = "m_用户信息查询",   .text = "用户信息查询",   .microhelp = "用户信息查询", .opens = "w_skcx_yhjbxx"},
        {.name = "m_监控数据查询",   .text = "监控数据查询",   .microhelp = "监控数据查询", .opens = "w_skcx_jksj"},
        {.name = "m_税控盘使用状况", .text = "税控盘使用状况", .microhelp = "税控盘使用状况", .opens = "w_skcx_syzk"},
        {.name = "m_发票信息查询",   .text = "发票信息查询",   .microhelp = "发票信息查询", .opens = "w_skcx_fpdxx"},
        {.name = "m_税务信息1",      .text = "-"},
        {.name = "m_打印设置",       .text = "打印设置",       .microhelp = "打印边界设置", .picture = "print!", .toolbar_text = "打印设置,打印边界设置", .toolbar_order = 90, .opens = "w_printsetup"},
        {.name = "m_税务信息2",      .text = "-"},
        {.name = "m_退出",           .text = "退出",           .microhelp = "退出本软件", .picture = "exit!", .toolbar_text = "退出,退出本软件", .toolbar_order = 99, .does = leave_program},
    }},
    {.name = "m_发票模板切换", .text = "发票模板切换", .visible = false}, // `nvo_menu` fills it
    {.name = "m_发票开具", .text = "发票开具", .items = {
        {.name = "m_正数发票开具",     .text = "正数发票开具",     .microhelp = "发票开具", .picture = "table!", .toolbar_text = "正票开具,正数发票开具", .opens = "w_dzkj_zskj"},
        {.name = "m_负数发票开具",     .text = "负数发票开具",     .microhelp = "发票开具", .picture = "query!", .toolbar_text = "负票开具,负数发票开具", .opens = "w_dzkj_fskj"},
        {.name = "m_测试程序",         .text = "测试程序",         .visible = false, .opens = "w_dzkj_kjcs"},
        {.name = "m_发票开具1",        .text = "-"},
        {.name = "m_发票复制开具",     .text = "发票复制开具",     .microhelp = "发票开具", .picture = "custom092!", .toolbar_text = "复制开具,发票复制开具", .opens = "w_plkj_fzkj"},
        {.name = "m_发票批量开具",     .text = "发票批量开具",     .microhelp = "发票开具", .picture = "paste!", .toolbar_text = "批量开具,发票批量开具", .opens = "w_plkj_plkj"},
        {.name = "m_发票开具2",        .text = "-"},
        {.name = "m_已开具发票作废",   .text = "已开具发票作废",   .microhelp = "发票作废", .picture = "custom094!", .toolbar_text = "发票作废,已开具发票作废", .opens = "w_fpzf_zfsj"},
        {.name = "m_空白发票单张作废", .text = "空白发票单张作废", .opens = "w_fpzf_zfzz"},
        {.name = "m_空白发票批量作废", .text = "空白发票批量作废", .microhelp = "发票作废", .opens = "w_fpzf_plzfzz"},
        {.name = "m_发票开具3",        .text = "-"},
        {.name = "m_发票补打",         .text = "发票补打",         .microhelp = "发票补打", .opens = "w_fpzf_fpbd"},
    }},
    {.name = "m_发票查询", .text = "发票查询", .items = {
        {.name = "m_发票号码查询",     .text = "发票号码查询",     .microhelp = "根据发票的代码和号码进行查询", .opens = "w_fpcx_fphm"},
        {.name = "m_开具日期查询",     .text = "开具日期查询",     .microhelp = "根据发票的开具日期进行查询", .picture = "computetoday!", .toolbar_text = "日期查询,根据发票的开具日期进行查询", .opens = "w_fpcx_kprq"},
        {.name = "m_开票人查询",       .text = "开票人查询",       .microhelp = "根据发票的开票人进行查询", .opens = "w_fpcx_kpr"},
        {.name = "m_合计金额查询",     .text = "合计金额查询",     .opens = "w_fpcx_hjje"},
        {.name = "m_纳税人识别号查询", .text = "纳税人识别号查询", .opens = "w_fpcx_nsrsbh"},
        {.name = "m_发票复合查询",     .text = "发票复合查询",     .microhelp = "根据发票的主要信息进行查询", .picture = "compile!", .toolbar_text = "复合查询,根据发票的主要信息进行查询", .opens = "w_fpcx_fhxx"},
        {.name = "m_发票查询1",        .text = "-"},
        {.name = "m_作废日期查询",     .text = "作废日期查询",     .microhelp = "根据发票的作废日期进行查询", .opens = "w_fpcx_zfrq"},
        {.name = "m_作废人查询",       .text = "作废人查询",       .microhelp = "根据发票的作废人进行查询", .opens = "w_fpcx_zfr"},
    }},
    {.name = "m_发票统计", .text = "发票统计", .items = {
        {.name = "m_开具日期统计",     .text = "开具日期统计",     .microhelp = "根据发票的开具日期进行统计", .picture = "properties!", .toolbar_text = "日期统计,根据发票的开具日期进行统计", .opens = "w_fptj_kprq"},
        {.name = "m_收货人统计",       .text = "收货人统计",       .microhelp = "根据发票的收货人识别号进行统计", .opens = "w_fptj_shrsbh"},
        {.name = "m_发货人统计",       .text = "发货人统计",       .microhelp = "根据发票的发货人识别号进行统计", .opens = "w_fptj_fhrsbh"},
        {.name = "m_承运人统计",       .text = "承运人统计",       .microhelp = "根据发票的承运人识别号进行统计", .opens = "w_fptj_cyrsbh"},
        {.name = "m_纳税人识别号统计", .text = "纳税人识别号统计", .microhelp = "根据发票的纳税人识别号进行统计", .opens = "w_fptj_nsrsbh"},
        {.name = "m_发票代码统计",     .text = "发票代码统计",     .microhelp = "根据发票的代码进行统计", .opens = "w_fptj_fpdm"},
        {.name = "m_实点分析统计",     .text = "实点分析统计",     .microhelp = "根据发票的开具日期进行实点分析统计", .opens = "w_fptj_sdfx"},
    }},
    {.name = "m_常用信息管理", .text = "常用信息管理", .items = {
        {.name = "m_收货人信息",    .text = "收货人信息",   .microhelp = "收货人信息", .opens = "w_cyxx_nsrsbh", .with = gs_xmlb_shr + "1"},
        {.name = "m_发货人信息",    .text = "发货人信息",   .microhelp = "发货人信息", .opens = "w_cyxx_nsrsbh", .with = gs_xmlb_fhr + "1"},
        {.name = "m_承运人信息",    .text = "承运人信息",   .microhelp = "承运人信息", .visible = false, .opens = "w_cyxx_nsrsbh", .with = gs_xmlb_cyr + "1"},
        {.name = "m_常用信息管理1", .text = "-"},
        {.name = "m_地址名称信息",  .text = "地址名称信息", .microhelp = "地址名称信息", .visible = false, .opens = "w_cyxx_xmlb", .with = gs_xmlb_dzmc + "1"},
        {.name = "m_车种车号信息",  .text = "车种车号信息", .microhelp = "车种车号信息", .visible = false, .opens = "w_cyxx_xmlb", .with = gs_xmlb_czch + "1"},
        {.name = "m_车船吨位信息",  .text = "车船吨位信息", .microhelp = "车船吨位信息", .visible = false, .opens = "w_cyxx_xmlb", .with = gs_xmlb_ccdw + "1"},
        {.name = "m_填票人信息",    .text = "填票人信息",   .microhelp = "填票人信息", .opens = "w_cyxx_xmlb", .with = gs_xmlb_tpr + "1"},
        {.name = "m_常用信息管理2", .text = "-"},
        {.name = "m_费用项目信息",  .text = "费用项目信息", .microhelp = "费用项目信息", .opens = "w_cyxx_xmlb", .with = gs_xmlb_qtxm1 + "1"},
    }},
    {.name = "m_清单管理", .text = "清单管理", .items = {
        {.name = "m_发票明细清单",     .text = "发票明细清单",     .opens = "w_qdgl_fpqd"},
        {.name = "m_发票领用存月报表", .text = "发票领用存月报表", .visible = false, .opens = "w_qdgl_fplycybb"},
    }},
    {.name = "m_信息交互管理", .text = "信息交互管理", .items = {
        {.name = "m_恢复明细数据",   .text = "恢复明细数据",   .microhelp = "把发票明细从税控盘恢复到计算机中的数据库", .opens = "w_xxjh_hfmxsj"},
        {.name = "m_汇总与变更",     .text = "汇总与变更",     .microhelp = "汇总发票数据和更新税控盘信息", .picture = "librarylist!", .toolbar_text = "汇总变更,汇总发票数据和更新税控盘信息", .opens = "w_xxjh_hzbg"},
        {.name = "m_信息交互管理2",  .text = "-"},
        {.name = "m_查询税控盘信息", .text = "查询税控盘信息", .microhelp = "查询税控盘相关数据信息", .opens = "w_xxjh_skpjc"},
        {.name = "m_信息交互管理3",  .text = "-"},
        {.name = "m_网上抄报数据",   .text = "网上抄报数据",   .microhelp = "抄报发票相关数据", .opens = "w_xxjh_sbsj_zx"},
        {.name = "m_信息交互管理4",  .text = "-", .visible = false},
        {.name = "m_网上领购发票",   .text = "网上领购发票",   .microhelp = "网上领购发票段", .visible = false, .opens = "w_xxjh_lgfp"},
        {.name = "m_信息交互管理5",  .text = "-", .visible = false},
        {.name = "m_在线通知",       .text = "在线通知",       .microhelp = "在线通知", .visible = false, .opens = "w_xxjh_zxtz_lb"},
    }},
    {.name = "m_系统管理", .text = "系统管理", .items = {
        {.name = "m_操作员信息",   .text = "操作员信息",   .microhelp = "操作员信息", .opens = "w_xtgl_czy"},
        {.name = "m_日期和时间",   .text = "日期和时间",   .microhelp = "日期和时间", .opens = "w_xtgl_rqsj"},
        {.name = "m_导出发票明细", .text = "导出发票明细", .microhelp = "导出发票明细", .opens = "w_xtgl_fpbf"},
    }},
    {.name = "m_窗口", .text = "窗口", .sheet_list = true, .items = {
        {.name = "m_工具条", .text = "工具条", .microhelp = "工具条", .picture = "custom096!", .toolbar_text = "工具条", .toolbar_order = 95, .opens = "w_toolbars"},
    }},
    {.name = "m_帮助", .text = "帮助", .items = {
        {.name = "m_帮助0",    .text = "帮助\tF1", .microhelp = "帮助信息", .picture = "help!", .toolbar_text = "帮助,帮助信息", .toolbar_order = 96, .does = [] { show_help(".\\help\\vorn" + gs_fplx + ".html"); }},
        {.name = "m_关于",     .text = "关于",     .microhelp = "关于", .opens = "w_about"},
        {.name = "m_在线帮助", .text = "在线帮助", .visible = false, .opens = "w_help"},
    }},
};
// clang-format on

/// The freight client's menu.
class m_main : public program_menu
{
public:
    m_main() : program_menu("m_main", table)
    {
        find("m_常用信息管理")->clicked += [this] { show_carriers(); };
    }

private:
    void show_carriers();
};
const rt::registered<m_main> registration("m_main");

/// Whoever issues his own invoices is the carrier himself.
void m_main::show_carriers()
{
    if (read_disk_time()) find("m_承运人信息")->show(gs_kplx != "1");
}

} // namespace
