#include "ftexchange/w_xxjh_zxtz_lb.h"

#include "ftexchange/notice_list.h"
#include "ftexchange/w_notice_detail.h"
#include "globals.h"
#include "runtime/windows/dialogs.h"

namespace {

constexpr char date_format[] = "yyyy-mm-dd hh:mm:ss";

rt::definition d_xxjh_zxtz_lb()
{
    return notice_list("fplx = :as_fplx AND nsrsbh = :as_nsrsbh AND sfyd = '0'", {{"as_fplx"}, {"as_nsrsbh"}}, date_format);
}

struct w_xxjh_zxtz_mx : w_notice_detail
{
    w_xxjh_zxtz_mx() : w_notice_detail("w_xxjh_zxtz_mx", "d_xxjh_zxtz_mx") {}
};

const rt::registered<w_xxjh_zxtz_lb> list_window("w_xxjh_zxtz_lb");
const rt::registered<w_xxjh_zxtz_mx> detail_window("w_xxjh_zxtz_mx");
const rt::registered<rt::definition> table("d_datastore_tzlb", notice_table);
const rt::registered<rt::definition> list("d_xxjh_zxtz_lb", d_xxjh_zxtz_lb);
const rt::registered<rt::definition> detail("d_xxjh_zxtz_mx", [] { return w_notice_detail::form(date_format); });

} // namespace

w_xxjh_zxtz_lb::w_xxjh_zxtz_lb() : w_exchange_sheet("w_xxjh_zxtz_lb", "在线通知", {2139, 1344}, {.tab = 10})
{
    dw_show.clicked += [this](int, int, long row, const QString &) { open_notice(dw_show, row, ole_inet, "w_xxjh_zxtz_mx"); };
}

/// What is stored is listed also when the server can't be reached.
void w_xxjh_zxtz_lb::begin(const QDate &)
{
    ole_inet.of_internet_download_tzlb("2");
    if (dw_show.retrieve(gs_fplx, gs_dkdw_dm) < 0) rt::message_box("错误信息", "读取数据失败！");
}
