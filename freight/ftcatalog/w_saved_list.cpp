#include "ftcatalog/w_saved_list.h"

#include "ftcommon/helpers/nvo_common.h"
#include "globals.h"
#include "runtime/database/transaction.h"
#include "runtime/windows/dialogs.h"
#include "runtime/windows/keys.h"

static constexpr const char *picking = "2";

w_saved_list::w_saved_list(const QString &class_name, const QString &title, int width, const saved_table &table, const QString &form_class)
    : w_saved_entries(class_name, title, {width, 1580}, table), width(width), form_class(form_class)
{
    // clang-format off
    open              += [this] { read_parameter(); };
    closequery        += [this] { if (ib_open) wf_modify_state(); };
    cb_add.clicked    += [this] { if (ib_open) add(); };
    cb_modify.clicked += [this] { modify(); };
    cb_del.clicked    += [this] { delete_ticked(); };
    cb_exit.clicked   += [this] { leave(); };
    // clang-format on
}

void w_saved_list::list_in(rt::grid &grid)
{
    shown = &grid;
    ticks.emplace(grid, cb_select, [this](long ticked) { follow_ticks(ticked); });
    // clang-format off
    grid.clicked       += [this](int, int, long row, const QString &object) { if (object != "xzbz") highlight(is_czlx == picking ? row : 0); };
    grid.keydown       += [this](int key, int) { if (rt::moves_about(key)) post([this] { follow_arrows(); }); };
    grid.doubleclicked += [this](int, int, long row, const QString &) { if (row > 0 && is_czlx == picking) pick(row); };
    // clang-format on
}

void w_saved_list::read_parameter()
{
    if (given().size() != 2 || !read_list_and_mode()) return;
    set_title(list->title);
    shown->object(table.name_column + "_t").set_text(list->label);
    if (is_czlx == picking) cb_exit.set_text("确定[&O]");
    post([this] { ue_open(); });
}

void w_saved_list::ue_open()
{
    saved_list::follow_other_programs();
    if (!load_or_close()) return;
    list->rows.share(*shown);
    follow_rows();
    ticks->count_again();
}

void w_saved_list::follow_change()
{
    ib_modify = true;
    follow_rows();
    ticks->tick_all(false);
}

void w_saved_list::follow_ticks(long ticked)
{
    if (is_czlx != picking) highlight(0);
    cb_select.enable(shown->row_count() > 0);
    cb_del.enable(ticked > 0);
    cb_modify.enable(ticked > 0);
}

bool w_saved_list::edit(const QString &mode_and_key)
{
    gstr_datastore.xgbz = 0;
    gstr_datastore.s_saved.clear();
    rt::open_response(form_class, list->code + mode_and_key);
    if (gstr_datastore.xgbz != 1) return false;
    follow_change();
    if (is_czlx == picking) show_entry(gstr_datastore.s_saved);
    return true;
}

void w_saved_list::show_entry(const QString &key)
{
    const long row = shown->find(1, shown->row_count(), [&](const rt::row &one) { return one.text(table.order_column) == key; });
    if (row == 0) return;
    shown->scroll_to_row(row);
    highlight(row);
}

void w_saved_list::highlight(long row)
{
    shown->select_row(0, false);
    if (row > 0) shown->select_row(row);
}

void w_saved_list::follow_arrows()
{
    if (is_czlx == picking && highlighted() > 0) highlight(shown->current_row());
}

void w_saved_list::modify()
{
    if (shown->row_count() == 0) return;
    const std::vector<long> ticked = ticks->rows();
    if (ticked.size() != 1) return rt::message_box("提示信息", "请选择一条记录进行修改！");
    edit("2" + QString(shown->text(ticked.front(), table.order_column)));
}

void w_saved_list::delete_ticked()
{
    if (shown->row_count() == 0 || !confirms_deletion(*ticks, "记录", table.name_column)) return;

    const bool deleted = list->delete_ticked();
    const QString result = deleted ? "数据删除成功！" : "数据删除失败！" + rt::sqlca.advice;
    follow_change();
    if (shown->row_count() > 0) shown->set_focus_at(1, "xzbz");
    nvo_common::of_write_log(gs_yhid, gs_yhlx, gs_fplx, deleted ? "06" : "09", log_page(), result);
    rt::message_box(deleted ? "提示信息" : "出错信息", result);
}

// --- What is handed back

long w_saved_list::highlighted() const
{
    for (long row = 1; row <= shown->row_count(); ++row)
        if (shown->is_selected(row)) return row;
    return 0;
}

/// 确定 takes the ticked entry, else the highlighted one, which is also the one that was just saved.
void w_saved_list::leave()
{
    if (ib_open && is_czlx == picking) {
        const std::vector<long> ticked = ticks->rows();
        if (ticked.size() > 1) return rt::message_box("提示信息", "请只选择一条记录！");
        if (const long chosen = ticked.empty() ? highlighted() : ticked.front()) return pick(chosen);
    }
    close_window();
}

void w_saved_list::pick(long row)
{
    hand_back(table.entry_in(*shown, row));
    has_picked = true;
    close_window();
}

/// The ticks live in the cached rows, which outlast the window.
void w_saved_list::wf_modify_state()
{
    const rt::wait_pointer waiting;
    for (const long row : ticks->rows()) shown->set(row, "xzbz", "0");
}
