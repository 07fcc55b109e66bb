#pragma once

#include "ftvoid/w_result_list.h"

/// What became of each issued invoice that was to be voided.
class w_fpzf_zfsj_czjg : public w_result_list
{
public:
    w_fpzf_zfsj_czjg();
};
