/*
 * Lets the operator change one invoice of a batch in the entry form. Opening takes the parameter
 * and posts a second step, which reads the disk's time, sets up the stores and fetches the invoice
 * by the code and number in the list's row. Saving goes the other way: the checked invoice is kept
 * in the batch, then its values are written back into that row.
 */
#include "ftbatch/w_plkj_fpmx.h"

#include "ftcommon/issuing/invoice_issue.h"
#include "ftcommon/issuing/issuing_period.h"
#include "runtime/windows/dialogs.h"

w_plkj_fpmx::w_plkj_fpmx() : w_invoice_entry("w_plkj_fpmx", "发票明细", rt::window_kind::response)
{
    rules = rules_of_batch_editor();
    cb_add.move(3054, 1120);
    cb_del.move(3054, 1248);

    // clang-format off
    open            += [this] { read_parameter(); };
    edited          += [this] { cb_save.enable(); };
    closequery      += [this] { return ask_to_save(); };
    cb_save.clicked += [this] { work_and_come_back(cb_save, [this] { wf_plkj_save_data(true); }); };
    cb_back.clicked += [this] { close_window(); };
    // clang-format on
}

void w_plkj_fpmx::read_parameter()
{
    const str_fpmx_message *given = parameter<str_fpmx_message>();
    if (!given) return wf_dzkj_control_invalid();
    // The message is copied, but its batch and list are pointers, so both have to live as long as
    // this window.
    istr_message = *given;
    if (istr_message.s_kjlx == "2")
        for (const char *provisional : {"kprq", "jddm", "jdhm"}) dw_main.object(provisional).set_visible(false);
    dw_main.insert_row();
    cb_back.set_focus(); // leaving the form would reckon the invoice anew before the operator has seen it
    post([this] { ue_open(); });
}

void w_plkj_fpmx::ue_open()
{
    const rt::wait_pointer wait;
    // No answer from the disk closes the window, while a failed set-up below leaves it open with
    // saving disabled.
    if (!read_disk_time()) {
        close_window();
        return;
    }
    if (!wf_dzkj_initial_datastore()) return wf_dzkj_control_invalid();
    if (!load()) close_window();
}

bool w_plkj_fpmx::load()
{
    if (!istr_message.batch->fetch(number_in(*istr_message.dw_show, istr_message.row), invoice)) {
        rt::message_box("错误信息", "读取数据失败！");
        return false;
    }
    // An invoice without fees still gets one blank row to fill in.
    if (dw_qtxm1.row_count() == 0) append_fee_item(dw_qtxm1);
    return true;
}

void w_plkj_fpmx::wf_dzkj_control_invalid()
{
    cb_save.disable();
    w_invoice_entry::wf_dzkj_control_invalid();
}

// --- Saving. The button is enabled while there are changes that the batch does not have.

int w_plkj_fpmx::ask_to_save()
{
    // Gives 1 only when the operator wants to save and the save fails, as when the checks refuse
    // the entries. With no changes, or when saving is declined, it gives 0.
    return cb_save.is_enabled() && rt::ask_about_saving("数据已经改动，是否保存？") && !wf_plkj_save_data(false);
}

bool w_plkj_fpmx::wf_plkj_save_data(bool ab_tip)
{
    const rt::wait_pointer wait;
    if (!accept_entries() || !wf_dzkj_check_fpmx()) return false;
    // Asked only after the checks, so that no one confirms an invoice that is then refused. On
    // closing, ab_tip is false because ask_to_save has already put the question.
    if (ab_tip && !rt::ask_about_saving("是否保存数据？")) return false;

    // Batch and list row are brought up to date together, since the next edit or issue finds the
    // invoice by what the row says.
    istr_message.batch->keep(invoice);
    wf_plkj_modify_fpmx();
    cb_back.set_focus();
    cb_save.disable();
    return true;
}

/// The list's row shows the invoice as it is now, and keeps its tick.
void w_plkj_fpmx::wf_plkj_modify_fpmx()
{
    // Columns are matched by name, so their order in the form and in the list does not matter.
    for (const rt::column &one : dw_main.layout().columns)
        if (one.name != "xzbz") istr_message.dw_show->set(istr_message.row, one.name, dw_main.cell(1, one.name));
}

static const rt::registered<w_plkj_fpmx> registration("w_plkj_fpmx");
