#pragma once

#include "outside/device/tax_control.h"
#include "outside/switchboard/switchboard.h"
#include "runtime/testing/testing.h"

#include <gtest/gtest.h>

#include "tests/freight/plugged_disks.h"

/// Opens the disk in the slot and gives it the PIN; the tax-control disk works with invoice kind 9 then.
inline void log_in(qint16 type)
{
    QByteArray number;
    EXPECT_EQ(tax_control::OpenDisk(type, number), 0);
    EXPECT_EQ(tax_control::CheckPIN(type, "88888888"), 0);
    if (type == device::tax_control_disk) {
        EXPECT_EQ(tax_control::SelectInvoType(9), 0);
    }
}

inline QByteArray last_error()
{
    QByteArray code;
    tax_control::GetLastErr(code);
    return code;
}

/// The reply of a command that must succeed.
template <class Command, class... Arguments>
QByteArray reply_of(Command command, const Arguments &...arguments)
{
    QByteArray reply;
    EXPECT_EQ(command(arguments..., reply), 0) << last_error().toStdString();
    return reply;
}
