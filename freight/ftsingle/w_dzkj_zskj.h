#pragma once

#include "ftsingle/w_dzkj.h"

/// Issues positive invoices.
class w_dzkj_zskj : public w_dzkj
{
public:
    w_dzkj_zskj();
};
