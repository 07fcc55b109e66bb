#pragma once

#include "ftbatch/invoice_batch.h"
#include "ftsingle/w_invoice_entry.h"

/// What the editor is opened with. Batch and list stay the opener's.
struct str_fpmx_message
{
    QString s_kjlx; ///< "1": the copy of an issued invoice, "2": an imported one
    invoice_batch *batch = nullptr;
    rt::store *dw_show = nullptr;
    long row = 0; ///< of the invoice in that list
};

/// One invoice of a batch, to be mended before it is issued. Saving puts it back into the batch and its list, nowhere else.
class w_plkj_fpmx : public w_invoice_entry
{
public:
    w_plkj_fpmx();

    // clang-format off
    uo_statictext    st_msg  {this, "st_msg",  {3067,   92,  242,  320}, "修改发票明细数据后请点击“保存”按钮", {.size = 10}};
    uo_commandbutton cb_save {this, "cb_save", {3054, 1376,  256,   92}, "保存[&S]", {.tag = "保存数据！",     .tab = 50, .enabled = false}};
    uo_commandbutton cb_back {this, "cb_back", {3054, 1504,  256,   92}, "返回[&B]", {.tag = "退出发票明细！", .tab = 60}};
    // clang-format on

private:
    void read_parameter();
    void ue_open();
    bool load();
    int ask_to_save();
    bool wf_plkj_save_data(bool ab_tip);
    void wf_plkj_modify_fpmx();

    void wf_dzkj_control_invalid() override;
    rt::control &way_out() override { return cb_back; }

    str_fpmx_message istr_message;
};
