/*
 * Runs one business message from the check of the settings to the removal of its files, and uses
 * these steps to download a notice into `tsktzmx`. The steps are chained so that the first failure
 * ends the exchange: begin, clear the folder and write the request, send, read the reply, check
 * its code. They share the settings and the work folder, and the same `as_type` must go to the
 * beginning and the sending, as one picks the port and the other the protocol.
 */
#include "ftcommon/transport/business_exchange.h"

#include "ftcommon/helpers/work_folder.h"
#include "ftcommon/settings/nvo_profile.h"
#include "ftcommon/transport/business_message.h"
#include "outside/cipher/cipher.h"
#include "runtime/core/files.h"
#include "runtime/core/text.h"
#include "runtime/database/transaction.h"
#include "runtime/windows/dialogs.h"

#include <QStringEncoder>

using rt::sqlca;

business_exchange::business_exchange(rt::host *where, const QString &own_name, const QString &folder)
    : exchange_transport(where, own_name, folder, "/SkpDo")
{
    of_read_config_program();
}

// --- Settings

void business_exchange::of_read_config_program() { settings = exchange_settings::read(nvo_profile()); }

// A missing password alone does not stop an exchange. The operator is led to the missing setting
// only when messages are wanted, so a silent check just returns false.
bool business_exchange::of_checkparameter(bool ab_tip)
{
    // clang-format off
    static const QMap<exchange_setting, QString> messages {
        {exchange_setting::host,       "网站地址不能为空！"},
        {exchange_setting::http_port,  "普通端口号不能为空！"},
        {exchange_setting::ssl_port,   "加密端口号不能为空！"},
        {exchange_setting::proxy_type, "代理服务器类型错误！"},
        {exchange_setting::proxy_host, "代理服务器地址不能为空！"},
        {exchange_setting::proxy_port, "服务器端口号不能为空！"},
        {exchange_setting::user_name,  "用户名称不能为空！"},
    };
    // clang-format on
    const exchange_setting missing = first_missing(settings);
    if (missing == exchange_setting::none || missing == exchange_setting::password) return true;
    refuse(messages[missing], ab_tip);
    if (ab_tip) ask_for(missing);
    return false;
}

// --- The course of one message

bool business_exchange::begin_exchange(const QString &as_type, bool ab_tip1, bool ab_tip2)
{
    const QString type = type_in_force(as_type);
    // For an unknown type the preparation still runs, and the type is refused only when that
    // succeeded.
    if (type != "1" && type != "2") return prepare(ab_tip1, ab_tip2) && refuse("参数错误！", ab_tip1);
    return reach(type == "1" ? settings.http_port : settings.ssl_port, ab_tip1, ab_tip2);
}

// Must run before the request is written, since it empties the folder that the request goes into.
QString business_exchange::start_request()
{
    end_exchange(); // one that failed has left its files
    return work_file(is_uploadxml);
}

bool business_exchange::send_request(const QString &as_type, bool ab_tip1, bool ab_tip2)
{
    // Anything but "1" goes by SSL; `begin_exchange` has by then let through only "1" and "2".
    const auto exchange =
        type_in_force(as_type) == "1" ? &exchange_transport::of_interactivehttpdata : &exchange_transport::of_interactivessldata;
    return (this->*exchange)(work_file(is_uploadxml), work_file(is_uploadzip), work_file(is_downloadzip), is_pathname, ab_tip1, ab_tip2);
}

/// A reply that is unreadable or meant for another disk brings no words of its own.
bool business_exchange::is_accepted(const reply_message &reply, bool ab_tip)
{
    // The readers return true even for a reply with a foreign id and leave its code empty. Such a
    // reply is stopped here, because only "00" passes.
    return reply.code == "00" || refuse(reply.message.isEmpty() ? exchange_failed : reply.message, ab_tip);
}

/// An archive may have brought more than the reply.
bool business_exchange::end_exchange()
{
    remove_work_folder(is_pathname);
    return true;
}

bool business_exchange::finish_saving(bool written, bool ab_tip)
{
    if (sqlca.finish(written)) return true;
    if (ab_tip) rt::message_box("出错信息", "数据保存失败！");
    return false;
}

// --- A notice's content

bool business_exchange::of_internet_download_tzmx(const QString &as_type, const QString &as_fplx, const QString &as_id,
                                                  const QString &as_nsrsbh, const QString &as_swjgdm, const QString &as_skpbh, bool ab_tip1,
                                                  bool ab_tip2)
{
    // Read again for each download, so that settings changed since the object was made take
    // effect.
    of_read_config_program();
    reply_message reply;
    const bool is_answered = begin_exchange(as_type, ab_tip1, ab_tip2) && of_write_xml_downloadtzmx(start_request(), as_id, ab_tip1)
                          && send_request(as_type, ab_tip1, ab_tip2) && of_read_xml_downloadtzmx(reply_file(), reply, ab_tip1)
                          && is_accepted(reply, ab_tip1);
    if (!is_answered) return false;
    const reply_message::item_values &notice = reply.items;
    // The text is stored under the id that was asked for, so a reply about another notice must not
    // get through.
    if (!notice.contains("ID") || notice["ID"] != as_id) return refuse("返回的ＩＤ值错误！", ab_tip1);
    QByteArray content;
    if (digest::Base64(2, rt::to_gbk(notice["CONTENT"]), content) != 1) return refuse("解码失败！", ab_tip1);

    // The decoded bytes are GBK text, and the column takes UTF-16LE without a byte order mark: 中
    // arrives as D6 D0 and is stored as 2D 4E.
    const QByteArray body = QStringEncoder(QStringEncoder::Utf16LE)(rt::from_gbk(content));
    const bool written =
        sqlca.execute("INSERT INTO tsktzmx (fplx, id, bt, tzmx, fbrq, fbjg_mc, fbjg_dm, sfbd, nsrsbh, swjgdm, skpbh, sjlx, xzbz) "
                      "VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, '0') ON CONFLICT DO UPDATE SET tzmx = excluded.tzmx",
                      rt::as_key(as_fplx), rt::as_key(as_id), notice["TITLE"], body, rt::value(notice["FBRQ"]).datetime(), notice["FBJGMC"],
                      notice["FBJGDM"], notice["SFBD"], as_nsrsbh, as_swjgdm, as_skpbh, notice["SJLX"]);
    // Files are removed only after a successful save. After a failure they stay until the next
    // `start_request`.
    return finish_saving(written, ab_tip1) && end_exchange();
}
