#pragma once

#include "ftcommon/print/nvo_fpmx2print.h"
#include "ftcontrols/uo_controls.h"
#include "ftcontrols/uo_datawindow.h"
#include "ftcontrols/w_ancestor.h"

#include <array>

struct str_print;

/// The print margins of the program's invoice type; a test page shows where they put the invoice. Its layout stands in `ftquery`.
class w_printsetup : public w_ancestor
{
public:
    w_printsetup();

    // clang-format off
    uo_datawindow    dw_print   {this, "dw_print",   { 686,  88,  686, 400}, "d_fpcx_dyyl_fpmx", {.visible = false}};
    uo_commandbutton cb_app     {this, "cb_app",     {1586, 604,  288,  92}, "应 用",         {.tag = "保存修改值！",               .tab = 100}};
    uo_commandbutton cb_cancel  {this, "cb_cancel",  {1280, 604,  288,  92}, "取 消",         {.tag = "不保存修改值退出！",         .tab = 90}};
    uo_commandbutton cb_ok      {this, "cb_ok",      { 974, 604,  288,  92}, "确 定",         {.tag = "保存修改值退出！",           .tab = 80}};
    uo_commandbutton cb_setup   {this, "cb_setup",   { 667, 604,  288,  92}, "其它设置",      {.tag = "打印机其它设置！",           .tab = 70}};
    uo_commandbutton cb_default {this, "cb_default", { 361, 604,  288,  92}, "缺省设置",      {.tag = "恢复打印发票缺省设置数值！", .tab = 60}};
    uo_commandbutton cb_print   {this, "cb_print",   {  55, 604,  288,  92}, "打印测试",      {.tag = "发票打印测试！",             .tab = 50}};
    uo_statictext    st_msg     {this, "st_msg",     { 782, 468,  402,  48}, "单位：0.1毫米", {.align = rt::alignment::centre}};
    uo_editmask      em_right   {this, "em_right",   {1294, 300,  457,  84}, "",              {.tag = "请输入纸张右边界值！",       .tab = 40, .size = 10, .mask = "####"}};
    uo_editmask      em_left    {this, "em_left",    {1294, 124,  457,  84}, "",              {.tag = "请输入纸张左边界值！",       .tab = 30, .size = 10, .mask = "####"}};
    uo_editmask      em_bottom  {this, "em_bottom",  { 421, 300,  457,  84}, "",              {.tag = "请输入纸张下边界值！",       .tab = 20, .size = 10, .mask = "####"}};
    uo_editmask      em_top     {this, "em_top",     { 421, 124,  457,  84}, "",              {.tag = "请输入纸张上边界值！",       .tab = 10, .size = 10, .mask = "####"}};
    uo_statictext    st_right   {this, "st_right",   {1015, 324,  265,  48}, "右边界：",      {.align = rt::alignment::right}};
    uo_statictext    st_left    {this, "st_left",    {1015, 148,  265,  48}, "左边界：",      {.align = rt::alignment::right}};
    uo_statictext    st_bottom  {this, "st_bottom",  { 137, 324,  265,  48}, "下边界：",      {.align = rt::alignment::right}};
    uo_statictext    st_top     {this, "st_top",     { 137, 148,  265,  48}, "上边界：",      {.align = rt::alignment::right}};
    uo_groupbox      gb_box     {this, "gb_box",     {  55,  36, 1819, 532}, "",              {.tooltiptype = 0}};
    // clang-format on

private:
    void show_margins();
    void store_margins();
    void restore_defaults();
    void print_test_page();
    /// Shows what is in force now, and says so when that is not what was wanted.
    void show_outcome(const str_print &wanted);

    const std::array<uo_editmask *, 4> fields {&em_top, &em_bottom, &em_left, &em_right}; ///< as `print_sides`
    nvo_fpmx2print iuo_print;
};
