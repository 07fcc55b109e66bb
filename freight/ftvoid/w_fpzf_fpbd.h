/*
 * Adds a print button to the window of issued invoices and supplies its own condition for
 * beginning.
 */
#pragma once

#include "ftvoid/w_issued_invoices.h"

/// Prints issued invoices again.
class w_fpzf_fpbd : public w_issued_invoices
{
public:
    w_fpzf_fpbd();

    uo_commandbutton cb_print {this, "cb_print", action_place, "打印发票", {.tag = "打印发票！", .tab = 50}};

private:
    bool may_begin() override;
    rt::control &action() override { return cb_print; }

    void print_ticked();
};
