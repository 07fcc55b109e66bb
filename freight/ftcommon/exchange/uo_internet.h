#pragma once

#include "ftcommon/disk/nvo_skpcmd.h"
#include "ftcommon/transport/business_exchange.h"

struct ordered_section;

/// The freight client's exchange object: reports, monitoring data, purchases and notices for the session's disk.
class uo_internet : public business_exchange
{
public:
    uo_internet(rt::host *where, const QString &own_name);

    // --- What the windows start. The first two tell of their success whatever the flags say.
    /// Sends the period's report, brings the monitoring data onto the disk, or both.
    bool of_internet_upload_fpmx(const QString &as_type, bool ab_upload, bool ab_download, bool ab_tip1 = true, bool ab_tip2 = true);
    /// Applies for the section, or only confirms; with both flags the section reaches the disk between the two.
    bool of_internet_buy_invoice(const QString &as_type, const ordered_section &section, const QString &as_lgry, bool ab_upload,
                                 bool ab_download, bool ab_tip1 = true, bool ab_tip2 = true);
    /// Adds the new notices to `tsktzlb`.
    bool of_internet_download_tzlb(const QString &as_type, bool ab_tip1 = true, bool ab_tip2 = true);

    // --- Their steps, one message each
    bool of_uploadfpmx(const QString &as_type, bool ab_tip1, bool ab_tip2);
    bool of_uploadjksj_request(const QString &as_type, bool ab_tip1, bool ab_tip2);
    bool of_uploadjksj_response(const QString &as_type, bool ab_tip1, bool ab_tip2);
    bool of_uploadgpgl_request(const QString &as_type, const ordered_section &section, const QString &as_lgry, bool ab_upload,
                               bool ab_download, bool ab_tip1, bool ab_tip2);
    bool of_uploadgpgl_response(const QString &as_type, const ordered_section &section, bool ab_tip1, bool ab_tip2);

private:
    void ask_for(exchange_setting missing) override;
    static bool is_own_type(const QString &returned, bool ab_tip);
    static bool is_own_list(const reply_message &reply, bool ab_tip);

    nvo_skpcmd iuo_cmd;
};
