#include "ftreports/invoice_xml_file.h"

#include "ftcommon/helpers/file_to_write.h"
#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/helpers/please_wait.h"
#include "ftcommon/invoice/nvo_fpmx2skpxx.h"
#include "runtime/windows/window.h"

static std::optional<QString> document_of(const invoice_stores &invoices, const std::function<bool()> &fill)
{
    const please_wait waiting;
    if (fill && !fill()) return {};
    return nvo_fpmx2skpxx::of_xml_fpmx_write(invoices);
}

void save_as_xml(const invoice_stores &invoices, const QString &done, const std::function<bool()> &fill)
{
    const QString file = file_to_write("XML", "XML Files (*.XML)");
    if (file.isEmpty()) return;
    const std::optional<QString> document = document_of(invoices, fill);
    if (!document) return rt::message_box("提示信息", "查询数据失败！");
    if (nvo_common::of_writetxtfile(file, *document, true)) rt::message_box("提示信息", done);
}
