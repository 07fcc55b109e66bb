#include "hubtemplate/w_fpmb_xgyy.h"

#include "ftcommon/helpers/nvo_common.h"
#include "globals.h"
#include "runtime/database/transaction.h"
#include "runtime/windows/dialogs.h"

using rt::sqlca;

namespace {

const rt::registered<w_fpmb_xgyy> registration("w_fpmb_xgyy");

constexpr const char *national = "1", *local = "2";

/// None for a program that has not registered itself yet.
std::optional<QString> application_of(const QString &fplx)
{
    QString swyy;
    if (!sqlca.select("SELECT swyy FROM tskfplx WHERE fplx = ?", fplx).into(swyy)) return {};
    return swyy;
}

bool store_application(const QString &fplx, const QString &swyy)
{
    const rt::wait_pointer waiting;
    return sqlca.finish(sqlca.execute("UPDATE tskfplx SET swyy = ? WHERE fplx = ?", swyy, fplx) && sqlca.rows == 1);
}

} // namespace

w_fpmb_xgyy::w_fpmb_xgyy() : w_ancestor("w_fpmb_xgyy", "修改税务应用", {1819, 1208}, rt::window_kind::response)
{
    // clang-format off
    open                       += [this] { post([this] { ue_open(); }); };
    ddlb_show.selectionchanged += [this](int index) { wf_modify_show(index); };
    cb_ok.clicked              += [this] { change_application(); };
    cb_exit.clicked            += [this] { close_window(); };
    // clang-format on
}

/// Each item's value is the program's invoice type code.
void w_fpmb_xgyy::ue_open()
{
    for (long row = 1; row <= gds_fplx.row_count(); ++row) {
        const QString fplx = gds_fplx.text(row, "fplx"), name = gds_fplx.text(row, "name");
        if (application_of(fplx)) ddlb_show.add_item(nvo_common::of_fill_character(fplx, 1, 4, " ") + name, fplx);
    }
    for (rt::control *one : std::initializer_list<rt::control *> {&rb_gsyy, &rb_dsyy, &ddlb_show, &cb_ok})
        one->enable(ddlb_show.count() > 0);
    if (ddlb_show.count() != 1) return;
    ddlb_show.select(1);
    wf_modify_show(1);
}

void w_fpmb_xgyy::wf_modify_show(int ai_index)
{
    const auto swyy = application_of(ddlb_show.value(ai_index));
    if (!swyy) return;
    rb_gsyy.set_checked(*swyy == national);
    rb_dsyy.set_checked(*swyy == local);
}

void w_fpmb_xgyy::change_application()
{
    if (!rt::ask("提示信息", "是否修改税务应用？")) return;
    if (!rb_gsyy.checked() && !rb_dsyy.checked()) return rt::message_box("提示信息", "请选择所要修改的税务应用类型！");
    const bool changed = store_application(ddlb_show.value(ddlb_show.selected()), rb_gsyy.checked() ? national : local);
    const QString outcome = changed ? "修改税务应用类型成功！" : "修改税务应用类型失败！";
    nvo_common::of_write_log(gs_yhid, gs_yhlx, gs_fplx, changed ? "05" : "09", "修改税务应用", outcome);
    rt::message_box(changed ? "提示信息" : "出错信息", outcome);
}
