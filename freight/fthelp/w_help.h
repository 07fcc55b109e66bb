#pragma once

#include "ftcontrols/uo_controls.h"
#include "ftcontrols/w_ancestor.h"
#include "maker.h"

/// Where questions are answered and updates are published.
class w_help : public w_ancestor
{
public:
    w_help();

    // clang-format off
    uo_picture         p_about           {this, "p_about",           {  59,  36,  274,  220}, ".\\image\\icon.gif", {.tooltiptype = 0}};
    uo_commandbutton   cb_ok             {this, "cb_ok",             {1298, 856,  256,   92}, "确 定",          {.tooltiptype = 0, .tab = 10}};
    uo_statictext      st_bz             {this, "st_bz",             { 119, 712, 1426,  104}, "备注：软件补丁及最新资讯的发布均以以上网站为准，      请及时关注。", {.size = 10}};
    uo_statictext      st_tel            {this, "st_tel",            { 439, 620, 1088,   52}, QString("技术支持电话：") + maker::phone, {.size = 10}};
    uo_statichyperlink st_chn_hyperlink2 {this, "st_chn_hyperlink2", { 649, 528,  878,   48}, maker::chinese_sites[1],{.tooltiptype = 0}};
    uo_statichyperlink st_chn_hyperlink1 {this, "st_chn_hyperlink1", { 649, 440,  878,   48}, maker::chinese_sites[0],{.tooltiptype = 0}};
    uo_statichyperlink st_eng_hyperlink3 {this, "st_eng_hyperlink3", { 649, 352,  878,   48}, maker::sites[2],        {.tooltiptype = 0}};
    uo_statichyperlink st_eng_hyperlink2 {this, "st_eng_hyperlink2", { 649, 264,  878,   48}, maker::sites[1],        {.tooltiptype = 0}};
    uo_statichyperlink st_eng_hyperlink1 {this, "st_eng_hyperlink1", { 649, 176,  878,   48}, maker::sites[0],        {.tooltiptype = 0}};
    uo_statictext      st_chn_hyperlink  {this, "st_chn_hyperlink",  { 439, 440,  192,   52}, "中文：",         {.size = 10}};
    uo_statictext      st_eng_hyperlink  {this, "st_eng_hyperlink",  { 439, 176,  192,   52}, "英文：",         {.size = 10}};
    uo_statictext      st_title          {this, "st_title",          { 439,  84, 1088,   52}, "如有疑问或软件升级请访问以下网址：", {.size = 10}};
    // clang-format on
};
