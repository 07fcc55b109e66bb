#pragma once

#include "runtime/windows/dialogs.h"
#include "runtime/windows/window.h"

/// Shows the operator that the program works, while it lives: the wait pointer and the popup.
struct please_wait
{
    const rt::wait_pointer pointer;
    const rt::popup notice {"w_public_show"};
};

/// Does the work behind these signs and returns its result. They are gone by then, so the caller can show a box.
template <class Work>
auto while_waiting(Work work)
{
    const please_wait waiting;
    return work();
}
