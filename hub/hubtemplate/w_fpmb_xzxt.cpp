#include "hubtemplate/w_fpmb_xzxt.h"

#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/suite/program_descriptor.h"
#include "globals.h"
#include "hubcontrols/ticked_deletion.h"
#include "runtime/core/files.h"
#include "runtime/core/processes.h"
#include "runtime/database/transaction.h"
#include "runtime/windows/dialogs.h"

#include <QScopeGuard>

#include <ranges>

using rt::sqlca;

namespace {

const rt::registered<w_fpmb_xzxt> registration("w_fpmb_xzxt");

void raise_frame()
{
    if (!rt::frame()) return;
    rt::frame()->bring_to_front();
    rt::frame()->maximise();
}

/// Marks the program as no longer in use, provided that its descriptor is gone then.
bool release(const QString &fplx, const QString &descriptor)
{
    const bool released = sqlca.finish(sqlca.execute("UPDATE tskfplx SET sybz = '0' WHERE fplx = ?", fplx)
                                       && (!rt::file_exists(descriptor) || rt::remove_file(descriptor)));
    nvo_common::of_write_log(gs_yhid, gs_yhlx, gs_fplx, released ? "06" : "09", "卸载子系统",
                             released ? "卸载子系统成功！" : "卸载子系统失败！");
    return released;
}

} // namespace

w_fpmb_xzxt::w_fpmb_xzxt() : w_ancestor("w_fpmb_xzxt", "卸载子系统", {2313, 1480}, rt::window_kind::response)
{
    // clang-format off
    open                 += [this] { gds_fplx.share(dw_show); follow_rows(); };
    closequery           += [this] { return uninstaller_runs ? 1 : 0; };
    close                += [this] { ticks.tick_all(false); };
    cb_uninstall.clicked += [this] { uninstall(); };
    cb_exit.clicked      += [this] { close_window(); };
    // clang-format on
}

void w_fpmb_xzxt::follow_rows()
{
    cb_select.enable(dw_show.row_count() > 0);
    ticks.count_again();
}

void w_fpmb_xzxt::uninstall()
{
    if (dw_show.row_count() < 1 || !confirms_deletion(ticks, "发票种类", "name")) return;
    const QStringList staying = wf_delete_inifile();
    ticks.tick_all(false);
    follow_rows();
    if (dw_show.scroll_to_row(1)) dw_show.set_focus();
    if (!staying.isEmpty()) return rt::message_box("错误信息", "卸载子系统失败！\r\n" + nvo_common::first_ten(staying, "\r\n", "个"));
    rt::message_box("提示信息", "卸载子系统完毕！");
}

QStringList w_fpmb_xzxt::wf_delete_inifile()
{
    QStringList staying;
    for (const long row : ticks.rows() | std::views::reverse) {
        if (rt::remove_file(dw_show.text(row, "path")))
            dw_show.delete_row(row);
        else
            staying.prepend(dw_show.text(row, "name"));
    }
    raise_frame();
    return staying;
}

void w_fpmb_xzxt::wf_uninstall_data()
{
    for (const long row : ticks.rows() | std::views::reverse) {
        const QString fplx = dw_show.text(row, "fplx"), descriptor = dw_show.text(row, "path");
        if (!run_uninstaller(fplx) || rt::file_exists(descriptor)) continue;
        dw_show.delete_row(row);
        release(fplx, descriptor);
    }
    follow_rows();
    raise_frame();
}

/// The hub keeps out of its way, and the list stays as it is meanwhile.
bool w_fpmb_xzxt::run_uninstaller(const QString &fplx)
{
    if (!program_descriptor::is_type_code(fplx)) return false;
    const auto wait = [this](bool on) {
        uninstaller_runs = on;
        for (rt::control *one : controls()) one->enable(!on);
    };
    wait(true);
    const auto waited = qScopeGuard([&] { wait(false); });
    return rt::run_program(".\\vorn" + fplx + "\\UNWISE", [] {
        if (rt::frame()) rt::frame()->minimise();
        rt::pause(0);
    });
}

void w_fpmb_xzxt::wf_delete_data()
{
    const rt::wait_pointer waiting;
    for (const long row : ticks.rows() | std::views::reverse)
        if (release(dw_show.text(row, "fplx"), dw_show.text(row, "path"))) dw_show.delete_row(row);
    follow_rows();
}
