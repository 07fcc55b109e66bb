#pragma once

#include "ftcommon/exchange/uo_internet.h"
#include "ftcontrols/uo_datawindow.h"
#include "ftexchange/w_exchange_sheet.h"

/// Fetches the tax office's new notices and lists those that are not read yet; a click shows one.
class w_xxjh_zxtz_lb : public w_exchange_sheet
{
public:
    w_xxjh_zxtz_lb();

    // clang-format off
    uo_datawindow dw_show  {this, "dw_show", {41, 36, 2039, 1116}, "d_xxjh_zxtz_lb", {.horizontal_scroll = true, .vertical_scroll = true}};
    uo_internet   ole_inet {this, "ole_inet"};
    // clang-format on

private:
    void begin(const QDate &) override;
};
