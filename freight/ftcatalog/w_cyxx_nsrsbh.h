#pragma once

#include "ftcatalog/w_saved_list.h"
#include "ftcontrols/uo_datawindow.h"

/// Saved taxpayers of one party kind, with the tree of their codes.
class w_cyxx_nsrsbh : public w_saved_list
{
public:
    w_cyxx_nsrsbh();

    // clang-format off
    uo_datawindow dw_bm {this, "dw_bm", { 869,  100, 3430, 1164}, "d_cyxx_nsrsbh", {.tooltiptype = 0, .horizontal_scroll = true, .vertical_scroll = true}};
    uo_treeview   tv_bm {this, "tv_bm", { 114,   96,  713, 1164}, {.tooltiptype = 0}};
    uo_groupbox   gb_bm {this, "gb_bm", {  59,   32, 4294, 1276}, ""};
    // clang-format on

private:
    void add() override;
    void follow_rows() override { wf_make_treeview(); }
    void hand_back(const str_xmlb &picked) override;
    QString log_page() const override;

    QString code_at(long row) const;
    void wf_make_treeview();
    long nest_given_codes(); ///< the first row that has none
    void show_row_of(long item);
};
