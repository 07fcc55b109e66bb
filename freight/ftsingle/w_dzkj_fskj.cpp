/*
 * Lets a negative invoice start from its original instead of a blank form. The two boxes above the
 * form take the original's code and number, and an empty one is filled from the disk's sections
 * once the other is given. `look_up` checks both and has `start_reversal` work on the shared
 * `invoice`, which can then be issued but not edited. `rules.ib_check_data` tells the two ways
 * apart: true for entry by hand, false after a successful look-up.
 */
#include "ftsingle/w_dzkj_fskj.h"

#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/invoice/invoice_states.h"
#include "ftcommon/issuing/original_invoice.h"
#include "globals.h"
#include "runtime/windows/dialogs.h"

static const rt::registered<w_dzkj_fskj> registration("w_dzkj_fskj");

w_dzkj_fskj::w_dzkj_fskj() : w_dzkj("w_dzkj_fskj", "负数发票开具")
{
    rules = rules_of_negative([](const QString &question) { return rt::ask("提示信息", question); });
    dw_main.of_initial("d_dzkj_fskj", false, {14, 112, 3022, 1544});
    dw_qtxm1.of_initial("d_dzkj_fskj_qtxm1", false, {137, 844, 1723, 304}, {.vertical_scroll = true});
    dw_qtxm2.set_definition("d_dzkj_fskj_qtxm2");

    // clang-format off
    ddlb_fpdm.losefocus        += [this] { wf_dzkj_fphmxx_show(0); };
    ddlb_fpdm.selectionchanged += [this] { wf_dzkj_fphmxx_show(0); };
    ddlb_fphm.losefocus        += [this] { wf_dzkj_fphmxx_show(1); };
    ddlb_fphm.selectionchanged += [this] { wf_dzkj_fphmxx_show(1); };
    cb_query.clicked           += [this] { look_up(); };
    // clang-format on
}

void w_dzkj_fskj::set_up()
{
    if (!nvo_common::of_fphm_setmask(dw_main, {{"tpdm", gi_len_tpdm}, {"tphm", gi_len_tphm}})) {
        close_window();
        return;
    }
    if (!wf_dzkj_initial_datastore()) {
        wf_dzkj_control_invalid();
        // The base locking does not know these three. After an issued invoice they stay enabled,
        // so that a look-up can begin the next one.
        for (rt::control *one : std::initializer_list<rt::control *> {&ddlb_fpdm, &ddlb_fphm, &cb_query}) one->disable();
        return;
    }
    if (!wf_dzkj_add_fpmx()) return;
    // The boxes are built with masks for 10 and 8 digits; here the masks take the lengths in use,
    // so a length of 12 gives twelve `#`.
    for (const auto &[box, digits] : {std::pair(&ddlb_fpdm, gi_len_jddm), {&ddlb_fphm, gi_len_jdhm}})
        box->of_initial({}, "", look_up_box(box->tag(), box->tab_order(), digits));
    ddlb_fpdm.set_focus();
}

bool w_dzkj_fskj::wf_dzkj_add_fpmx()
{
    // An earlier look-up may have left this false, which must not carry over to an invoice entered
    // by hand.
    rules.ib_check_data = true;
    wf_dzkj_fphmxx_initialize();
    if (!w_dzkj::wf_dzkj_add_fpmx()) return false;
    // Set after the base call, which empties the grid and would wipe the mark.
    dw_main.set(1, "fpbz", invoice_flag::negative);
    return true;
}

// --- The original's code and number; the boxes offer the disk's sections

void w_dzkj_fskj::wf_dzkj_fphmxx_initialize()
{
    if (gi_fpds <= 0) return;
    for (const auto &[box, entries] : {std::pair(&ddlb_fpdm, &gs_fpdm), {&ddlb_fphm, &gs_fphm}}) {
        box->clear();
        // Sections count from 1. Two with the same code offer it once.
        for (int section = 1; section <= gi_fpds; ++section)
            if (box->find_item((*entries)[section]) == 0) box->add_item((*entries)[section]);
    }
}

void w_dzkj_fskj::wf_dzkj_fphmxx_show(int ai_type)
{
    const bool by_code = ai_type == 0;
    rt::control &given = by_code ? ddlb_fpdm : ddlb_fphm, &other = by_code ? ddlb_fphm : ddlb_fpdm;
    // Stops as soon as the other box has text, so the first matching section wins and nothing
    // typed is overwritten. With codes A, A, B, choosing A fills in the number of section 1.
    for (int section = 1; section <= gi_fpds && other.text().isEmpty(); ++section)
        if ((by_code ? gs_fpdm : gs_fphm)[section] == given.text()) other.set_text((by_code ? gs_fphm : gs_fpdm)[section]);
}

static bool holds_digits(rt::control &box, int length, const QString &label)
{
    if (box.text().size() == length && nvo_common::of_isfphm(box.text())) return true;
    rt::message_box("出错信息", label + QString("为 %1 位数字！").arg(length));
    box.set_focus();
    return false;
}

void w_dzkj_fskj::look_up()
{
    if (!holds_digits(ddlb_fpdm, gi_len_jddm, "发票代码") || !holds_digits(ddlb_fphm, gi_len_jdhm, "发票号码")) return;
    const rt::wait_pointer wait;
    wf_dzkj_control_invalid(); // also takes the focus off the grids, which would compute the totals anew on losing it later

    QString failure;
    // On success `cb_make` is enabled but the grids stay locked; otherwise the form goes back to a
    // blank invoice.
    if (start_reversal(invoice, ddlb_fpdm.text(), ddlb_fphm.text(), true, failure)) {
        rules.ib_check_data = false;
        dw_main.object("t_skm").set_text("");
        cb_make.enable();
        cb_make.set_focus();
    } else {
        wf_dzkj_add_fpmx();
        let_enter(true);
    }
    // Emptied in both cases: `wf_dzkj_fphmxx_show` fills an empty box only, so an old number would
    // stay beside the next code.
    ddlb_fpdm.set_text("");
    ddlb_fphm.set_text("");
}
