#include "ftcommon/print/numbered_form.h"

#include "ftcommon/print/nvo_fpmx2print.h"
#include "runtime/grid/printing.h"
#include "runtime/windows/dialogs.h"

bool print_on_numbered_form(const invoice_stores &invoice, rt::store &dw_print)
{
    nvo_fpmx2print().of_print_fpmx(invoice.main, invoice.fee_items, invoice.second_items, dw_print);
    const QString code = invoice.main.text(1, "jddm"), number = invoice.main.text(1, "jdhm");
    rt::message_box("提示信息", "准备打印发票，请把发票代码为：" + code + " 和发票号码为：" + number + " 的发票放入打印机中！");
    return rt::print(dw_print) == 1;
}
