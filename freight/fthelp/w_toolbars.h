/*
 * Lays out the toolbar dialog and ties its five radio buttons to the sides that a toolbar can
 * take. The table `placements` is the one place where button and side meet; enabling, click
 * handling and check marks all run over it. `bar` is set while the window opens and is then shared
 * by the handlers.
 */
#pragma once

#include "ftcontrols/uo_controls.h"
#include "ftcontrols/w_ancestor.h"
#include "runtime/windows/menu.h"

#include <array>

/// Shows, hides and places the frame's toolbar, and sets what holds for all toolbars. Everything acts at once.
class w_toolbars : public w_ancestor
{
public:
    w_toolbars();

    // clang-format off
    uo_checkbox      cbx_powertips   {this, "cbx_powertips",   { 974, 648, 302,  60}, "显示提示",   {.tag = "是否显示工具条提示信息！"}};
    uo_checkbox      cbx_showtext    {this, "cbx_showtext",    { 512, 648, 302,  60}, "显示文本",   {.tag = "是否显示工具条文本信息！"}};
    uo_checkbox      cbx_usercontrol {this, "cbx_usercontrol", {  50, 648, 302,  60}, "可以移动",   {.tag = "是否自由移动工具条！"}};
    uo_commandbutton cb_exit         {this, "cb_exit",         {1147, 384, 302, 100}, "退出[&X]",   {.tag = "退出工具条管理！",   .tab = 10}};
    // This caption is just the first one; `show_state` words it for what the next click will do.
    uo_commandbutton cb_visible      {this, "cb_visible",      {1147, 208, 302, 100}, "隐藏[&H]",   {.tag = "显示与隐藏工具条！", .tab = 20}};
    uo_radiobutton   rb_float        {this, "rb_float",        { 704, 468, 302,  60}, "浮    动"};
    uo_radiobutton   rb_bottom       {this, "rb_bottom",       { 704, 388, 302,  60}, "放到底部"};
    uo_radiobutton   rb_top          {this, "rb_top",          { 704, 308, 302,  60}, "放到顶部"};
    uo_radiobutton   rb_right        {this, "rb_right",        { 704, 228, 302,  60}, "放到右边"};
    uo_radiobutton   rb_left         {this, "rb_left",         { 704, 148, 302,  60}, "放到左边"};
    uo_listbox       lb_toolbar      {this, "lb_toolbar",      {  41,  92, 544, 496}, "",           {.tag = "请选择工具条！", .vertical_scroll = true}};
    uo_statictext    st_1            {this, "st_1",            {  41,  24, 370,  64}, "选择工具条"};
    uo_groupbox      gb_1            {this, "gb_1",            { 613,  60, 498, 524}, "移动",       {.tooltiptype = 0}};
    // clang-format on

private:
    // Refers to the window's own button and copies nothing, so an entry is good only as long as
    // its window.
    struct placement
    {
        uo_radiobutton &button;
        rt::toolbar_side side;
    };

    // Has to run before the methods that use `bar`, since it alone sets it.
    void list_toolbar();
    // Needs `bar`. Compares the bar's side with each entry of `placements`, so one button at most
    // ends up checked.
    void show_state();
    void toggle();
    void place(rt::toolbar_side side);
    void store_options();

    // clang-format off
    const std::array<placement, 5> placements {{
        {rb_left,   rt::toolbar_side::left},
        {rb_right,  rt::toolbar_side::right},
        {rb_top,    rt::toolbar_side::top},
        {rb_bottom, rt::toolbar_side::bottom},
        {rb_float,  rt::toolbar_side::floating},
    }};
    // clang-format on
    rt::toolbar *bar = nullptr; ///< the frame's; sheets have none
};
