#pragma once

#include "ftcommon/issuing/invoice_issue.h"
#include "ftsingle/w_invoice_entry.h"

/// A window that issues one invoice after the other: entered, issued, printed, and on to the next blank one.
class w_dzkj : public w_invoice_entry
{
public:
    // clang-format off
    uo_datawindow    dw_print {this, "dw_print", {2501,  372,  686,  400}, "d_dzkj_dyyl_fpmx", {.visible = false}};
    uo_commandbutton cb_make  {this, "cb_make",  {3054, 1120,  256,   92}, "开具[&M]",   {.tag = "开具发票！",       .tab = 50}};
    uo_commandbutton cb_exit  {this, "cb_exit",  {3054, 1504,  256,   92}, "退出[&X]",   {.tag = "退出发票开具！",   .tab = 80}};
    uo_commandbutton cb_next  {this, "cb_next",  {3054, 1376,  256,   92}, "下一张[&N]", {.tag = "开具下一张发票！", .tab = 70}};
    uo_commandbutton cb_print {this, "cb_print", {3054, 1248,  256,   92}, "打印[&P]",   {.tag = "打印发票！",       .tab = 60}};
    // clang-format on

protected:
    w_dzkj(const QString &class_name, const QString &title);

    virtual void set_up(); ///< once the disk has answered: the lists, and the first invoice
    /// Puts the disk's next blank invoice on the form; when there is none, the form stays locked.
    virtual bool wf_dzkj_add_fpmx();
    void wf_dzkj_control_invalid() override;
    rt::control &way_out() override { return cb_exit; }

private:
    void ue_open();
    void make();
    bool take_next_number();
    void show_issued(const issue_outcome &outcome);
    void wf_dzkj_update();
    void print();

    invoice_issue issuing;
};
