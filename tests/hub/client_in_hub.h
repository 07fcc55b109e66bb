#pragma once

#include "ftcommon/tables/client_tables.h"
#include "globals.h"

#include <gtest/gtest.h>

/// Makes the freight client's tables and registers them, as its first start does.
inline void register_client()
{
    const QString own_type = std::exchange(gs_fplx, "09"), own_name = std::exchange(gs_fpmc, "货运");
    program_registration client;
    client.swyy = "1";
    EXPECT_TRUE(client.update(client_tables()));
    gs_fplx = own_type;
    gs_fpmc = own_name;
}
