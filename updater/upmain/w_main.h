#pragma once

#include "runtime/windows/window.h"

/// The updater's frame. It stays when the upgrade has ended; closing it ends upgrade and program.
class w_main : public rt::frame_window
{
public:
    w_main();

private:
    void ue_open();
};
