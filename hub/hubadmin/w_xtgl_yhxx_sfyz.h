#pragma once

#include "ftadmin/w_identity_check.h"

/// Stands before the operator's own record.
class w_xtgl_yhxx_sfyz : public w_identity_check
{
public:
    w_xtgl_yhxx_sfyz() : w_identity_check("w_xtgl_yhxx_sfyz") {}
};
