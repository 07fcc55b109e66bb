/*
 * Runs the form for one saved entry. read_parameter sets the labels and posts ue_open, which loads
 * the list and fills row 1 with the entry to change or a fresh one. Saving goes through
 * wf_check_data and its rules to list->save. Closing asks about unsaved changes first, and
 * istr_xmlb_old holds the entry that the next save replaces.
 */
#include "ftcatalog/w_saved_form.h"

#include "ftcommon/helpers/nvo_common.h"
#include "globals.h"
#include "runtime/core/text.h"
#include "runtime/database/transaction.h"
#include "runtime/windows/dialogs.h"

w_saved_form::w_saved_form(const QString &class_name, const QString &title, const saved_table &table, const QString &layout,
                           entry_rules &rules)
    : w_saved_entries(class_name, title, {2441, 1364}, table), rules(rules)
{
    dw_show.set_definition(layout);
    // clang-format off
    open                += [this] { read_parameter(); };
    closequery          += [this] { return ask_to_save(); };
    dw_show.editchanged += [this](long, const QString &column, const QString &text) { follow_typing(column, text); };
    dw_show.itemchanged += [this](long, const QString &column, const QString &text) { follow_typing(column, text); };
    cb_save.clicked     += [this] { wf_save_data(true); };
    cb_back.clicked     += [this] { close_window(); };
    // clang-format on
}

void w_saved_form::read_parameter()
{
    if (!read_list_and_mode()) return;
    set_title(list->form_title);
    dw_show.object(table.name_column + "_t").set_text(list->form_label + "：");
    dw_show.insert_row();
    post([this] { ue_open(); });
}

void w_saved_form::ue_open()
{
    if (!load_or_close()) return;
    // Removes the empty row from read_parameter, so that the entry lands in row 1, which checking
    // and saving read.
    dw_show.reset();
    if (const long row = row_to_change()) {
        istr_xmlb_old = table.entry_in(list->rows, row);
        list->rows.copy_rows(row, row, dw_show);
    } else {
        table.put(dw_show, dw_show.insert_row(),
                  {.kpfsbh = gs_dkdw_dm, .nsrlx = list->code, .xmlx = list->code, .syrq = idt_skpdate, .xzbz = "0"});
    }
    // cb_save is created enabled, which ask_to_save would take for unsaved changes.
    cb_save.disable();
    dw_show.set_focus();
}

// A key that is not found gives 0 just as mode "1" does, and ue_open then starts a new entry.
long w_saved_form::row_to_change()
{
    if (is_czlx != "2") return 0;
    const QString key = rt::trim(given().mid(2));
    return list->rows.find(1, list->rows.row_count(), [&](const rt::row &row) { return row.text(table.order_column) == key; });
}

void w_saved_form::follow_typing(const QString &column, const QString &text)
{
    // Each change of the name overwrites the initials, so initials of one's own have to be typed
    // after it.
    if (column == table.name_column) dw_show.set(1, "pyjm", nvo_common::of_get_initialspell(text));
    cb_save.enable();
}

int w_saved_form::ask_to_save()
{
    if (!ib_open || !cb_save.is_enabled() || !rt::ask_about_saving("是否保存数据？")) return 0;
    // The operator has just agreed, so it saves without asking again; a refused or failed save
    // keeps the window open.
    return wf_save_data(false) < 0 ? 1 : 0;
}

bool w_saved_form::wf_check_data()
{
    // Brings an edit still in progress into the row that the rules read.
    dw_show.accept_text();
    const std::optional<entry_fault> fault = rules(dw_show, *list, istr_xmlb_old);
    if (!fault) return true;
    rt::message_box("错误信息", fault->message);
    dw_show.set_focus_at(1, fault->column);
    return false;
}

int w_saved_form::wf_save_data(bool ab_tip)
{
    constexpr int no_entry = -3, failed = -2, refused = -1, declined = 0, saved = 1;
    if (!ib_open) return no_entry;
    if (!wf_check_data()) return refused;
    if (ab_tip && !rt::ask_about_saving("是否保存数据？")) return declined;

    // Set before the save and kept if that fails, so the opener hears of a possible change either
    // way.
    ib_modify = true;
    const str_xmlb istr_xmlb_new = table.entry_in(dw_show, 1);
    if (!list->save(istr_xmlb_old, istr_xmlb_new)) {
        const QString text = "数据保存失败！" + rt::sqlca.advice;
        nvo_common::of_write_log(gs_yhid, gs_yhlx, gs_fplx, "09", title(), "数据更改失败！");
        rt::message_box("出错信息", text);
        return failed;
    }
    // A second save then starts from this entry; otherwise mode "1" would pass an empty one again,
    // and the entry's own code could count as taken.
    istr_xmlb_old = istr_xmlb_new;
    gstr_datastore.s_saved = dw_show.text(1, table.order_column);
    cb_save.disable();
    nvo_common::of_write_log(gs_yhid, gs_yhlx, gs_fplx, "05", title(), "数据更改成功！");
    rt::message_box("提示信息", "数据保存成功！");
    return saved;
}
