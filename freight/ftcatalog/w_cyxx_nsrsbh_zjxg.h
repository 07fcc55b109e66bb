#pragma once

#include "ftcatalog/w_saved_form.h"

/// One saved taxpayer, to be added or changed.
class w_cyxx_nsrsbh_zjxg : public w_saved_form
{
public:
    w_cyxx_nsrsbh_zjxg();
};
