#pragma once

#include "ftcommon/invoice/nvo_fpmx2skpxx.h"
#include "ftcontrols/uo_controls.h"
#include "ftcontrols/uo_datawindow.h"

/// One of four views of the tax-control disk, read when its window opens. The disk services tell of what fails.
class uo_skcx_skpxx : public rt::panel
{
public:
    struct view
    {
        QString czlx, title;
        QString definition; ///< of its grid, which stands in `ftdevquery`
        void (uo_skcx_skpxx::*fill)();
        bool is_list = false; ///< else a form of one row
    };

    uo_skcx_skpxx(rt::host *where, const QString &own_name, rt::place at, const QString &as_czlx);

    const view &mode;

    // clang-format off
    uo_commandbutton cb_exit {this, "cb_exit", {2967, 1532,  302,  100}, "退出[&X]",      {.tag = "退出" + mode.title + "！", .tab = 10}};
    uo_datawindow    dw_show {this, "dw_show", {  55,   44, 3218, 1460}, mode.definition, {.tooltiptype = 0, .horizontal_scroll = mode.is_list, .vertical_scroll = mode.is_list}};
    // clang-format on

    static QString space_text(qint64 bytes); ///< "0.98 KB (1,001 字节)"

private:
    static const view views[4];

    void ue_open();
    void wf_skpxx_fpdxx();  ///< invoice sections
    void wf_skpxx_yhjbxx(); ///< user registration
    void wf_skpxx_jksj();   ///< monitoring data
    void wf_skpxx_fpsyzk(); ///< usage
    void show_row(long row, std::initializer_list<std::pair<const char *, QString>> texts);

    nvo_fpmx2skpxx iuo_skpxx;
    nvo_skpcmd iuo_cmd;
};
