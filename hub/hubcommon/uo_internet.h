#pragma once

#include "ftcommon/transport/business_exchange.h"

/// The hub's exchange object: it fetches notices.
class uo_internet : public business_exchange
{
public:
    uo_internet(rt::host *where, const QString &own_name) : business_exchange(where, own_name, "temp/hub") {}
};
