#pragma once

#include "ftvoid/w_result_list.h"

/// What differs between the results of an imported batch and those of copies.
struct result_layout
{
    const char *window, *title, *definition;
    const char *code, *number; ///< the columns of the new invoice
    bool tells_unread;         ///< why an invoice cannot be read back for printing
};

// clang-format off
inline constexpr result_layout results_of_import {"w_plkj_plkj_czjg", "发票批量开具清单", "d_plkj_plkj_czjg", "fpdm",     "fphm",     false};
inline constexpr result_layout results_of_copy   {"w_plkj_fzkj_czjg", "发票复制开具清单", "d_plkj_fzkj_czjg", "fpdm_new", "fphm_new", true};
// clang-format on

/// What became of each invoice of an issue run; the new invoices are printed from here.
class w_plkj_czjg : public w_result_list
{
public:
    explicit w_plkj_czjg(const result_layout &layout);

    uo_commandbutton cb_print {this, "cb_print", {1687, 1144, 302, 100}, "打印发票", {.tag = "打印发票！", .tab = 30}};

private:
    void ue_open();
    void print();

    const result_layout layout_;
};
