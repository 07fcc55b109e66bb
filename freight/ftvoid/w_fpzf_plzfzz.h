/*
 * Declares a window that takes an end number and voids the blank invoices up to it. Code and first
 * number come from the disk; the methods then check the end, have it confirmed and void number by
 * number. One `iuo_skpxx` serves the display, the loop and the reading of the time.
 */
#pragma once

#include "ftcommon/invoice/nvo_fpmx2skpxx.h"
#include "ftcontrols/uo_controls.h"
#include "ftcontrols/w_ancestor.h"

#include <optional>

class void_results;
// An incomplete type is enough for a declared return type; callers and the definition need the
// full one.
struct void_outcome;

/// Voids the disk's blank invoices from the next one up to a number.
class w_fpzf_plzfzz : public w_ancestor
{
    // Takes the look by value and sets only the shared style, so a tab order or mask given by the
    // caller is kept.
    static rt::look shown_number(rt::look with)
    {
        with.size = 11;
        with.bold = with.italic = true;
        with.colour = rt::colour::dark_red;
        with.border = rt::border::lowered;
        return with;
    }

public:
    w_fpzf_plzfzz();

    // clang-format off
    uo_editmask      em_fpzzhm    {this, "em_fpzzhm",    { 987, 556,  539,  88}, "", shown_number({.tab = 1, .mask = "########"})};
    // Read back as the start of the range, so its text is data and not only display.
    uo_statictext    st_fpqshm    {this, "st_fpqshm",    { 987, 352,  539,  88}, "", shown_number({})};
    uo_statictext    st_fpdm      {this, "st_fpdm",      { 987, 148,  539,  88}, "", shown_number({})};
    uo_statictext    st_fpzzhm_mc {this, "st_fpzzhm_mc", {  98, 572,  876,  72}, "当前需要作废的发票终止号码：", {.align = rt::alignment::right, .size = 10}};
    uo_statictext    st_fpqshm_mc {this, "st_fpqshm_mc", {  98, 368,  876,  72}, "当前需要作废的发票起始号码：", {.align = rt::alignment::right, .size = 10}};
    uo_statictext    st_fpdm_mc   {this, "st_fpdm_mc",   {  98, 164,  876,  72}, "当前需要作废的发票代码：",     {.align = rt::alignment::right, .size = 10}};
    uo_commandbutton cb_exit      {this, "cb_exit",      {1029, 772,  283,  92}, "退出[&X]", {.tag = "退出空白发票批量作废!", .tab = 3}};
    uo_commandbutton cb_zf        {this, "cb_zf",        { 457, 772,  283,  92}, "作废[&D]", {.tag = "作废当前发票段!",       .tab = 2}};
    uo_groupbox      gb_1         {this, "gb_1",         {  69,  48, 1559, 668}, ""};
    // clang-format on

private:
    void ue_open();
    bool show_next_blank();
    void void_range();
    bool end_number_passes();
    std::optional<QString> confirmed_end();
    // `last` must be as long as the disk's numbers, since they are compared as text.
    void void_each(const QString &last, void_results &results);
    void_outcome wf_fpzf_save_fpmx(const QString &code, const QString &number);

    nvo_fpmx2skpxx iuo_skpxx;
};
