#pragma once

#include "ftcatalog/w_saved_list.h"
#include "ftcontrols/uo_datawindow.h"

/// Saved names of one kind: fee items, places, vehicles and the like.
class w_cyxx_xmlb : public w_saved_list
{
public:
    w_cyxx_xmlb();

    // clang-format off
    uo_datawindow dw_show {this, "dw_show", { 114,  100, 2747, 1164}, "d_cyxx_xmlb", {.tooltiptype = 0, .horizontal_scroll = true, .vertical_scroll = true}};
    uo_groupbox   gb_bm   {this, "gb_bm",   {  59,   32, 2862, 1276}, ""};
    // clang-format on

private:
    void hand_back(const str_xmlb &picked) override;
};
