#pragma once

#include "ftbatch/batch_issuing.h"
#include "ftvoid/w_issued_invoices.h"

/// Issues earlier invoices once more, as they are or mended, under new numbers. The originals stay as they are.
class w_plkj_fzkj : public w_issued_invoices
{
public:
    w_plkj_fzkj();

    uo_commandbutton cb_make {this, "cb_make", action_place, "开具[&M]", {.tag = "开具发票！", .tab = 50}};

private:
    bool may_begin() override;
    rt::control &action() override { return cb_make; }
    void open_row(long row) override { issuing.edit(row); }

    batch_issuing issuing;
};
