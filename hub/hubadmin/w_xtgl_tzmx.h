#pragma once

#include "ftexchange/w_notice_detail.h"

/// One notice, with the time of day at which it was published.
class w_xtgl_tzmx : public w_notice_detail
{
public:
    w_xtgl_tzmx() : w_notice_detail("w_xtgl_tzmx", "d_xtgl_tzmx") {}
};
