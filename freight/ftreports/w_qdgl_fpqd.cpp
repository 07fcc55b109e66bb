#include "ftreports/w_qdgl_fpqd.h"

#include "ftcommon/helpers/please_wait.h"
#include "ftcommon/invoice/invoice_tables.h"
#include "ftcommon/issuing/issuing_period.h"
#include "ftparts/invoice_list.h"
#include "ftreports/invoice_xml_file.h"
#include "ftreports/report_heading.h"
#include "runtime/core/clock.h"
#include "runtime/core/text.h"
#include "runtime/windows/dialogs.h"

namespace {

const report_heading heading {"货物运输业增值税专用发票明细清单", 3049, 32, "yyyy-mm", "yyyy-mm-dd", "清单"};

const rt::registered<rt::definition> list("d_qdgl_fpqd", [] { return invoice_list().on_screen(); });
const rt::registered<rt::definition> printed("d_qdgl_fpqd_dyyl", [] { return invoice_list::on_paper(heading.layout()); });
const rt::registered<rt::definition> fee_items("d_qdgl_fpqd_qtxm1", fee_item_table);
const rt::registered<rt::definition> second_items("d_qdgl_fpqd_qtxm2", second_item_table);
const rt::registered<w_qdgl_fpqd> registration("w_qdgl_fpqd");

} // namespace

w_qdgl_fpqd::w_qdgl_fpqd() : w_ancestor("w_qdgl_fpqd", "发票明细清单", {3333, 1752})
{
    em_date.set_spin(1, "2010-01");
    // clang-format off
    open             += [this] { offer_month(rt::today()); post([this] { ue_open(); }); };
    cb_query.clicked += [this] { query(); em_date.set_focus(); };
    cb_save.clicked  += [this] { save_as_xml(invoices, "清单生成完毕！"); };
    cb_print.clicked += [this] { heading.print(dw_show, dw_print, idate_ssrq, idt_skpdate); };
    cb_exit.clicked  += [this] { close_window(); };
    dw_show.clicked  += [] { return 1; };
    // clang-format on
}

void w_qdgl_fpqd::ue_open()
{
    const std::optional<QDateTime> now = read_time_in_use();
    if (!now) {
        close_window();
        return;
    }
    idt_skpdate = rt::start_of_day(now->date());
    offer_month(idt_skpdate.date());
    em_date.set_focus();
}

void w_qdgl_fpqd::offer_month(const QDate &day) { em_date.set_text(rt::format(day, "yyyy-mm")); }

std::optional<QDate> w_qdgl_fpqd::entered_month()
{
    const int year = em_date.text().section('-', 0, 0).toInt(), month = em_date.text().section('-', 1).toInt();
    if (year < 2011)
        rt::message_box("错误信息", "年份不能早于２０１１年！");
    else if (year > 2100)
        rt::message_box("错误信息", "年份不能晚于２１００年！");
    else if (month < 1 || month > 12)
        rt::message_box("出错信息", "月份应该在１－１２之间！");
    else
        return QDate(year, month, 1);
    return {};
}

void w_qdgl_fpqd::query()
{
    const std::optional<QDate> month = entered_month();
    if (!month) return;
    idate_ssrq = *month;

    QStringList unread_days;
    const bool is_read = read_month(unread_days), has_rows = dw_show.row_count() > 0;
    cb_save.enable(has_rows);
    cb_print.enable(has_rows);
    if (!is_read) return rt::message_box("提示信息", "查询数据失败！");
    if (!unread_days.isEmpty()) return nvo_fpmx2skpxx::tell_unread_days(unread_days);
    if (!has_rows) rt::message_box("提示信息", "没有找到符合条件的数据！");
}

bool w_qdgl_fpqd::read_month(QStringList &unread_days)
{
    const please_wait waiting;
    dw_show.reset();
    if (!iuo_skpxx.of_read_fpmx_date(true, idate_ssrq, idate_ssrq.addMonths(1).addDays(-1), invoices, unread_days)) return false;
    ids_main.copy_rows(1, ids_main.row_count(), dw_show);
    return true;
}

void w_qdgl_fpqd::wf_write_fpmx(rt::store &adw_print)
{
    for (long row = 1; row <= adw_print.row_count(); ++row)
        adw_print.set(row, "jqbh", rt::format(adw_print.datetime(row, "kprq"), "yyyy-mm-dd"));
    if (adw_print.row_count() > 0) return;
    const long row = adw_print.insert_row();
    for (const char *text : {"jqbh", "jddm", "jdhm", "spfmc", "spfsbh"}) adw_print.set(row, text, "--");
    for (const char *amount : {"hjje", "se", "jshj"}) adw_print.set(row, amount, 0);
}
