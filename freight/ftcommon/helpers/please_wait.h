#pragma once

#include "runtime/windows/dialogs.h"
#include "runtime/windows/window.h"

/// Shows the operator that the program works, while it lives: the wait pointer and the popup.
struct please_wait
{
    const rt::wait_pointer pointer;
    const rt::popup notice {"w_public_show"};
};

/// What the work gives; the signs are gone before the caller tells of it.
template <class Work>
auto while_waiting(Work work)
{
    const please_wait waiting;
    return work();
}
