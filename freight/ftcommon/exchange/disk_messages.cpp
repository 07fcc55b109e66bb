/*
 * Builds the business messages about reports, monitoring data, purchases, notices and
 * configuration, writes them to files and reads the replies. Each writer fills a request_message,
 * mostly through the helpers below, and hands it the file name; each reader passes its
 * reply_message the id that the matching writer sent, so the two ids must change together. No
 * state is kept between calls, and the result is that of the file operation.
 */
#include "ftcommon/exchange/disk_messages.h"

#include "ftcommon/helpers/nvo_common.h"
#include "runtime/core/text.h"

namespace {

// Pads to three digits, so 4 becomes "004" and 26 becomes "026"; a longer number is not cut.
QString type_text(int fplx) { return QString::number(fplx).rightJustified(3, '0'); }

// The common start of the messages that carry a sender: `fplx_dm` is the first item, and callers
// append theirs behind it.
request_message disk_request(const QString &id, const QString &comment, const message_sender &from, int fplx)
{
    return {.id = id, .comment = comment, .body = from, .items = {{"fplx_dm", type_text(fplx)}}};
}

// Both report writers build on this, so their content is the same and only the line ends differ.
request_message report(const message_sender &from, int fplx, const upload_pieces &pieces)
{
    request_message request = disk_request("KPXXSC", "开票信息上传", from, fplx);
    // Must be set before the message is turned into bytes; no other message here departs from the
    // default encoding.
    request.encoding = "gbk";
    request.items.insert(request.items.end(), {{"sq", pieces.sq},
                                               {"fpmx", pieces.fpmx},
                                               {"fpdxx", pieces.fpdxx},
                                               {"fphz", pieces.fphz},
                                               {"szfphz", pieces.szfphz},
                                               {"qtxx", pieces.qtxx}});
    return request;
}

// Works on its own copy of the request and returns it, so calls can be nested.
request_message with_section(request_message request, const ordered_section &section)
{
    // Both ends belong to the section, hence the + 1: 00000101 to 00000150 gives 50, and a single
    // number gives 1.
    const qint64 count = rt::to_integer(section.zzhm) - rt::to_integer(section.qshm) + 1;
    request.items.insert(request.items.end(),
                         {{"fpdm", section.fpdm}, {"qshm", section.qshm}, {"zzhm", section.zzhm}, {"fs", QString::number(count)}});
    return request;
}

} // namespace

// --- The report

bool of_write_xml_uploadfpmx(const QString &as_filename, const message_sender &from, int ai_fplx_dm, const upload_pieces &pieces,
                             bool ab_tip)
{
    QByteArray text = report(from, ai_fplx_dm, pieces).text();
    // Works on the encoded bytes. In GBK the second byte of a character is never a line feed, so
    // no character is split.
    text.removeIf([](char one) { return one == '\n'; });
    // The added CR ends the last line like the others.
    return nvo_common::of_writeblobfile(as_filename, text.append('\r'), ab_tip);
}

bool of_write_xml_uploadfpmx1(const QString &as_filename, const message_sender &from, int ai_fplx_dm, const upload_pieces &pieces,
                              bool ab_tip)
{
    return report(from, ai_fplx_dm, pieces).write(as_filename, ab_tip);
}

bool of_read_xml_uploadfpmx(const QString &as_filename, const message_sender &from, reply_message &reply, bool ab_tip)
{
    return reply.read_bodies(as_filename, "KPXXSC", from, ab_tip);
}

// --- Monitoring data

bool of_write_xml_uploadjksj_request(const QString &as_filename, const message_sender &from, int ai_fplx_dm, bool ab_tip)
{
    return disk_request("JKHCQQ", "监控回传请求", from, ai_fplx_dm).write(as_filename, ab_tip);
}

bool of_read_xml_uploadjksj_request(const QString &as_filename, const message_sender &from, reply_message &reply, bool ab_tip)
{
    return reply.read_bodies(as_filename, "JKHCQQ", from, ab_tip);
}

// Sent once the data are on the disk, as the second step after JKHCQQ.
bool of_write_xml_uploadjksj_response(const QString &as_filename, const message_sender &from, int ai_fplx_dm, bool ab_tip)
{
    return disk_request("JKHCCG", "监控回传成功", from, ai_fplx_dm).write(as_filename, ab_tip);
}

bool of_read_xml_uploadjksj_response(const QString &as_filename, reply_message &reply, bool ab_tip)
{
    // The confirmation's reply is read with an empty sender, whereas the reader for the request
    // passes `from`.
    return reply.read_bodies(as_filename, "JKHCCG", {}, ab_tip);
}

// --- A purchase

bool of_write_xml_uploadgpgl_request(const QString &as_filename, const message_sender &from, int ai_fplx_dm, const ordered_section &section,
                                     const QString &as_lgry, bool ab_tip)
{
    request_message request = with_section(disk_request("GPXPQQ", "购票写盘请求", from, ai_fplx_dm), section);
    // Only the request names `lgry`; the confirmation below repeats just the section.
    request.items.emplace_back("lgry", as_lgry);
    return request.write(as_filename, ab_tip);
}

bool of_read_xml_uploadgpgl_request(const QString &as_filename, const message_sender &from, reply_message &reply, bool ab_tip)
{
    return reply.read_bodies(as_filename, "GPXPQQ", from, ab_tip);
}

bool of_write_xml_uploadgpgl_response(const QString &as_filename, const message_sender &from, int ai_fplx_dm,
                                      const ordered_section &section, bool ab_tip)
{
    return with_section(disk_request("GPXPCG", "购票写盘成功", from, ai_fplx_dm), section).write(as_filename, ab_tip);
}

bool of_read_xml_uploadgpgl_response(const QString &as_filename, reply_message &reply, bool ab_tip)
{
    return reply.read_bodies(as_filename, "GPXPCG", {}, ab_tip);
}

// --- Notices and configuration

bool of_write_xml_downloadtzlb(const QString &as_filename, int ai_fplx_dm, const notice_query &asked, bool ab_tip)
{
    // Has no sender body: the taxpayer and the tax office travel as items with upper-case names.
    // All seven items are sent whichever way `hqlbfs` selects, so the fields of the other way go
    // out empty unless the caller set them.
    const request_message request {.id = "HQTZLB",
                                   .comment = "获取通知列表",
                                   .items = {{"NSRSBH", asked.nsrsbh},
                                             {"FPLX_DM", type_text(ai_fplx_dm)},
                                             {"ZGSWJG_DM", asked.zgswjg_dm},
                                             {"HQLBFS", asked.hqlbfs},
                                             {"KHDZXID", asked.khdzxid},
                                             {"QSRQ", asked.qsrq},
                                             {"ZZRQ", asked.zzrq}}};
    return request.write(as_filename, ab_tip);
}

bool of_read_xml_downloadtzlb(const QString &as_filename, reply_message &reply, bool ab_tip)
{
    // This reply is read by its "jbxx" sections, not by bodies as the others are.
    return reply.read_sections(as_filename, "HQTZLB", "jbxx", ab_tip);
}

bool of_write_xml_downloadconfig(const QString &as_filename, bool ab_tip)
{
    // The id alone makes the request; there are no items and no sender.
    return request_message {.id = "XZPZWJ", .comment = "下载配置文件"}.write(as_filename, ab_tip);
}
