#pragma once

#include "ftvoid/w_result_list.h"

/// What became of each blank number of a range that was to be voided.
class w_fpzf_plzfzz_czjg : public w_result_list
{
public:
    w_fpzf_plzfzz_czjg();
};
