#include "ftcommon/helpers/nvo_common.h"

#include "runtime/core/files.h"
#include "runtime/core/text.h"
#include "runtime/windows/dialogs.h"

#include <QFile>
#include <QSaveFile>
#include <QStringDecoder>

namespace {

bool refuse(const QString &reason, bool tell)
{
    if (tell) rt::message_box("错误信息", reason);
    return false;
}

/// The byte-order mark tells the encoding; without one it is GBK.
QString decoded(const QByteArray &content)
{
    const auto marked = QStringConverter::encodingForData(content);
    return marked ? QString(QStringDecoder(*marked)(content)) : rt::from_gbk(content);
}

} // namespace

bool nvo_common::of_readtxtfile(const QString &as_filename, QString &as_data, bool ab_tip)
{
    as_data = "";
    QByteArray content;
    if (!of_readblobfile(as_filename, content, ab_tip)) return false;
    as_data = decoded(content).remove('\r').remove('\n');
    return true;
}

bool nvo_common::of_readblobfile(const QString &as_filename, QString &as_data, bool ab_tip)
{
    as_data = "";
    QByteArray content;
    if (!of_readblobfile(as_filename, content, ab_tip)) return false;
    as_data = rt::from_gbk(content);
    return true;
}

bool nvo_common::of_readblobfile(const QString &as_filename, QByteArray &ablb_data, bool ab_tip)
{
    if (!rt::file_exists(as_filename)) return refuse("文件不存在！", ab_tip);
    QFile file(rt::path(as_filename));
    if (!file.open(QIODevice::ReadOnly)) return refuse("打开文件失败！", ab_tip);
    ablb_data = file.readAll();
    return file.error() == QFileDevice::NoError || refuse("读文件失败！", ab_tip);
}

bool nvo_common::of_writetxtfile(const QString &as_filename, const QString &as_data, bool ab_tip)
{
    return of_writeblobfile(as_filename, rt::to_gbk(as_data), ab_tip);
}

bool nvo_common::of_writeblobfile(const QString &as_filename, const QByteArray &ablb_data, bool ab_tip)
{
    if (as_filename.isNull()) return refuse("文件名错误！", ab_tip);
    QSaveFile file(rt::path(as_filename));
    if (as_filename.isEmpty() || !file.open(QIODevice::WriteOnly)) return refuse("打开文件失败！", ab_tip);
    const bool written = file.write(ablb_data) == ablb_data.size() && rt::put_in_place(file);
    return written || refuse("写文件失败！", ab_tip);
}
