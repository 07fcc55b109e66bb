/*
 * Adds a voiding button to the window of issued invoices; its run takes the ticked ones and
 * reports into one result object.
 */
#pragma once

#include "ftvoid/w_issued_invoices.h"

class void_results;

/// Voids issued invoices.
class w_fpzf_zfsj : public w_issued_invoices
{
public:
    w_fpzf_zfsj();

    uo_commandbutton cb_zf {this, "cb_zf", action_place, "作废[&D]", {.tag = "作废发票！", .tab = 50}};

private:
    bool may_begin() override;
    rt::control &action() override { return cb_zf; }

    void void_ticked();
    void void_each(const std::vector<invoice_number> &invoices, void_results &results);
};
