/*
 * Lets one updater work at a time: the first opens w_main, a later one raises the first or,
 * failing that, shows a message.
 */
#include "upmain/upapp.h"

#include "runtime/windows/dialogs.h"
#include "runtime/windows/window.h"

upapp::upapp() : rt::application("upapp")
{
    // clang-format off
    open        += [this] { start(); };
    systemerror += [] { rt::open_response("w_systemerror"); };
    // clang-format on
}

void upapp::start()
{
    running.emplace(own_name());
    if (running->is_first())
        rt::open_window("w_main");
    else if (!running->raise_first())
        rt::message_box("提示信息", "升级程序已经在另一个桌面上运行！");
}
