/*
 * Runs the editing of one user between the data window, user_record and the messages. A change
 * enables cb_save, and that state also serves as the mark of unsaved changes: ask_to_save() looks
 * at it on closing, and a successful save clears it. Saving checks first, then stores, then renews
 * the session if the record is the operator's own.
 */
#include "ftadmin/w_user_form.h"

#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/suite/suite_users.h"
#include "globals.h"
#include "runtime/database/transaction.h"
#include "runtime/windows/dialogs.h"

w_user_form::w_user_form(const QString &class_name, const QString &title, rt::window_kind kind, const QString &form,
                         user_record::rules rules)
    : w_ancestor(class_name, title, {2313, 1480}, kind), user(dw_show, std::move(rules))
{
    dw_show.set_definition(form);
    // clang-format off
    closequery          += [this] { return ask_to_save(); };
    cb_save.clicked     += [this] { wf_save_data(true); };
    dw_show.editchanged += [this](long, const QString &column, const QString &) { edited(column); };
    dw_show.itemchanged += [this] { cb_save.enable(); };
    // clang-format on
}

void w_user_form::edited(const QString &column)
{
    cb_save.enable();
    if (column == "yhkl") user.password_typed();
}

int w_user_form::ask_to_save()
{
    if (!cb_save.is_enabled() || !rt::ask_about_saving("数据已被修改，是否保存？", rt::answer::yes)) return 0;
    // The question has just been put, so the save does not ask again. A refused (-1) or failed
    // (-2) save gives 1, and the window stays open with the input.
    return wf_save_data(false) < 0 ? 1 : 0;
}

bool w_user_form::wf_check_data()
{
    // Brings text still being typed into the row, which check() reads.
    dw_show.accept_text();
    const auto fault = user.check();
    if (!fault) return true;
    rt::message_box("错误信息", fault->message);
    dw_show.set_focus_at(1, fault->column);
    return false;
}

int w_user_form::wf_save_data(bool ab_tip)
{
    constexpr int failed = -2, refused = -1, declined = 0, saved = 1;
    if (!wf_check_data()) return refused;
    if (ab_tip && !rt::ask_about_saving("是否保存数据？")) return declined;
    if (!store_user()) {
        // Put together before has_other_password_by_now() runs another query on the same sqlca.
        const QString text = "数据保存失败！" + rt::sqlca.advice;
        nvo_common::of_write_log(gs_yhid, gs_yhlx, gs_fplx, "09", title(), "数据更改失败！");
        rt::message_box("出错信息", ib_own_record && user.has_other_password_by_now() ? "口令已被他人更改，数据保存失败！" : text);
        return failed;
    }
    if (ib_own_record) begin_session(dw_show, 1, dw_show.text(1, "yhkl"));
    cb_save.disable();
    nvo_common::of_write_log(gs_yhid, gs_yhlx, gs_fplx, "05", title(), "数据更改成功！");
    rt::message_box("提示信息", "数据保存成功！");
    is_save = "1";
    return saved;
}

bool w_user_form::store_user()
{
    const rt::wait_pointer waiting;
    return user.save(ib_own_record);
}
