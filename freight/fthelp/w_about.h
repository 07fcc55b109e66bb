#pragma once

#include "ftcontrols/uo_controls.h"
#include "ftcontrols/w_ancestor.h"
#include "globals.h"

/// What this program is and who answers for it.
class w_about : public w_ancestor
{
public:
    w_about();

    // clang-format off
    uo_statictext      st_phone     {this, "st_phone",     { 59, 512, 1042,  64}, gs_about_phone,     {.bold = true, .colour = rt::colour::red}};
    uo_picture         p_about      {this, "p_about",      { 59,  36,  274, 220}, ".\\image\\icon.gif", {.tooltiptype = 0}};
    uo_commandbutton   cb_ok        {this, "cb_ok",        {855, 588,  256,  92}, "确 定",            {.tooltiptype = 0, .tab = 10}};
    uo_statichyperlink st_hyperlink {this, "st_hyperlink", { 59, 404, 1042,  48}, gs_about_hyperlink, {.tooltiptype = 0}};
    uo_statictext      st_copyright {this, "st_copyright", { 59, 304, 1042,  64}, gs_about_copyright};
    uo_statictext      st_edition   {this, "st_edition",   {357, 192,  782,  64}, gs_about_edition,   {.align = rt::alignment::centre, .size = 10}};
    uo_statictext      st_title     {this, "st_title",     {494,  60,  526, 112}, gs_fpmc,            {.align = rt::alignment::centre, .size = 10}};
    // clang-format on
};
