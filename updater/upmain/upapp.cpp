#include "upmain/upapp.h"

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
    else
        running->raise_first();
}
