/*
 * Holds the controls of the import window, which become usable in turn: cb_select and cb_make
 * start disabled, an import that lists rows enables cb_select, and ticking a row enables cb_make.
 */
#pragma once

#include "ftbatch/batch_issuing.h"
#include "ftcontrols/ticked_list.h"

/// Issues the invoices of a file: imported, ticked, mended where need be.
class w_plkj_plkj : public w_ancestor
{
public:
    w_plkj_plkj();

    // clang-format off
    uo_commandbutton cb_select {this, "cb_select", {1815, 1532,  302,  100}, "全选[&A]", {.tag = "选择数据！",         .tab = 30, .enabled = false}};
    uo_commandbutton cb_exit   {this, "cb_exit",   {2967, 1532,  302,  100}, "退出[&X]", {.tag = "退出发票批量开具！", .tab = 50}};
    uo_commandbutton cb_make   {this, "cb_make",   {2583, 1532,  302,  100}, "开具[&M]", {.tag = "开具发票！",         .tab = 40, .enabled = false}};
    uo_commandbutton cb_import {this, "cb_import", {2199, 1532,  302,  100}, "导入[&I]", {.tag = "导入发票数据！",     .tab = 30}};
    uo_statictext    st_show   {this, "st_show",   {  50,  448,   59,  760}, "导入数据︵双击查看详细信息 ︶"};
    uo_datawindow    dw_show   {this, "dw_show",   { 137,   40, 3131, 1464}, "d_plkj_plkj", {.tab = 20, .horizontal_scroll = true, .vertical_scroll = true}};
    // clang-format on

private:
    void ue_open();
    void import_file();
    bool read_into_list(const QByteArray &content);

    // Stands after the controls because members are built in the order declared and this one is
    // given dw_show and cb_select. With no row ticked, its callback disables cb_make.
    ticked_list ticks {dw_show, cb_select, [this](long ticked) { cb_make.enable(ticked > 0); }};
    batch_issuing issuing;
};
