#pragma once

#include "ftcommon/exchange/upload_pieces.h"
#include "ftcommon/transport/business_message.h"

/// The business messages that the freight client alone sends, and their replies.

/// Invoice numbers of one code that are being bought.
struct ordered_section
{
    QString fpdm, qshm, zzhm; ///< code, first and last number
};

/// Which notices are asked for.
struct notice_query
{
    QString nsrsbh, zgswjg_dm;
    QString hqlbfs; ///< "0": those after `khdzxid`; "1": those published from `qsrq` to `zzrq`
    QString khdzxid {};
    QString qsrq {}, zzrq {};
};

// --- The report. The first writer ends each line with a CR alone, the second as all other messages do.
bool of_write_xml_uploadfpmx(const QString &as_filename, const message_sender &from, int ai_fplx_dm, const upload_pieces &pieces,
                             bool ab_tip);
bool of_write_xml_uploadfpmx1(const QString &as_filename, const message_sender &from, int ai_fplx_dm, const upload_pieces &pieces,
                              bool ab_tip);
bool of_read_xml_uploadfpmx(const QString &as_filename, const message_sender &from, reply_message &reply, bool ab_tip);

// --- Monitoring data: the request, and the word that they are on the disk
bool of_write_xml_uploadjksj_request(const QString &as_filename, const message_sender &from, int ai_fplx_dm, bool ab_tip);
bool of_read_xml_uploadjksj_request(const QString &as_filename, const message_sender &from, reply_message &reply, bool ab_tip);
bool of_write_xml_uploadjksj_response(const QString &as_filename, const message_sender &from, int ai_fplx_dm, bool ab_tip);
bool of_read_xml_uploadjksj_response(const QString &as_filename, reply_message &reply, bool ab_tip);

// --- A purchase, in the same two steps
bool of_write_xml_uploadgpgl_request(const QString &as_filename, const message_sender &from, int ai_fplx_dm, const ordered_section &section,
                                     const QString &as_lgry, bool ab_tip);
bool of_read_xml_uploadgpgl_request(const QString &as_filename, const message_sender &from, reply_message &reply, bool ab_tip);
bool of_write_xml_uploadgpgl_response(const QString &as_filename, const message_sender &from, int ai_fplx_dm,
                                      const ordered_section &section, bool ab_tip);
bool of_read_xml_uploadgpgl_response(const QString &as_filename, reply_message &reply, bool ab_tip);

// --- The list of notices
bool of_write_xml_downloadtzlb(const QString &as_filename, int ai_fplx_dm, const notice_query &asked, bool ab_tip);
bool of_read_xml_downloadtzlb(const QString &as_filename, reply_message &reply, bool ab_tip);

bool of_write_xml_downloadconfig(const QString &as_filename, bool ab_tip);
