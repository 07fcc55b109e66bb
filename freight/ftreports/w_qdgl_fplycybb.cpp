#include "ftreports/w_qdgl_fplycybb.h"

#include "ftcommon/helpers/please_wait.h"
#include "ftcommon/invoice/nvo_fpmx2skpxx.h"
#include "ftreports/stock_table.h"
#include "runtime/core/clock.h"
#include "runtime/core/text.h"
#include "runtime/windows/dialogs.h"

static const rt::registered<w_qdgl_fplycybb> registration("w_qdgl_fplycybb");

w_qdgl_fplycybb::w_qdgl_fplycybb() : w_ancestor("w_qdgl_fplycybb", "发票领用存月报表", {3333, 1752})
{
    // clang-format off
    open             += [this] { offer_months(rt::today()); post([this] { ue_open(); }); };
    cb_tj.clicked    += [this] { wf_tj_data(); };
    cb_print.clicked += [this] { stock_heading().print(dw_show, dw_print, shown_month, idt_skpdate); };
    cb_exit.clicked  += [this] { close_window(); };
    dw_show.clicked  += [] { return 1; };
    // clang-format on
}

void w_qdgl_fplycybb::ue_open()
{
    QDateTime time;
    QString unused;
    if (nvo_fpmx2skpxx().of_read_skp_time(true, idt_skpdate, time, true, unused))
        offer_months(idt_skpdate.date());
    else
        close_window();
}

void w_qdgl_fplycybb::offer_months(const QDate &today)
{
    const stock_months months = wf_calculate_month(today);
    for (std::size_t i = 0; i < months.size(); ++i) month_buttons[i]->set_text(rt::format(months[i].first_day, "yyyy年mm月"));
}

void w_qdgl_fplycybb::wf_tj_data()
{
    dw_show.reset();
    cb_print.disable();
    if (!iuo_cmd.of_public_getcurstatus(tax_control_disk, true, true)) return;
    stock_months months = wf_calculate_month(idt_skpdate.date());
    const QStringList unread_days = wf_tj_fpmx(months);
    if (!wf_tj_fpdxx(months)) return;

    const stock_month &chosen = months[rb_date1.checked() ? 0 : rb_date2.checked() ? 1 : 2];
    shown_month = chosen.first_day;
    wf_tj_write(chosen, dw_show);
    cb_print.enable(dw_show.row_count() > 0);
    if (!unread_days.isEmpty()) return nvo_fpmx2skpxx::tell_unread_days(unread_days);
    if (dw_show.row_count() == 0) rt::message_box("提示信息", "没有找到符合条件的数据！");
}

QStringList w_qdgl_fplycybb::wf_tj_fpmx(stock_months &months)
{
    const please_wait waiting;
    QStringList unread_days;
    for (stock_month &month : months) {
        for (QDate day = month.first_day; day <= month.last_day; day = day.addDays(1)) {
            QString reply, unused;
            const bool is_read = iuo_cmd.of_skp_readinvodetail(true, 1, day, day, "", "", "", reply, false, unused);
            if (!is_read || !count_invoices(reply, month)) unread_days << day.toString(Qt::ISODate);
        }
    }
    return unread_days;
}

bool w_qdgl_fplycybb::wf_tj_fpdxx(stock_months &months)
{
    QString reply, unused;
    if (!iuo_cmd.of_skp_queryinvosection(true, reply, /*ab_null=*/false, true, unused)) return false;
    count_stock(read_invoice_sections(reply).sections, months);
    return true;
}
