#pragma once

#include "ftcommon/transport/exchange_transport.h"

struct reply_message;

/// What the freight client's and the hub's `uo_internet` share: their settings, the course of one business message, and
/// the download of a notice. `as_type` is "1" for HTTP and "2" for HTTPS.
class business_exchange : public exchange_transport
{
public:
    /// `folder` is the program's own, "temp/hub".
    business_exchange(rt::host *where, const QString &own_name, const QString &folder);

    bool ib_test = false; ///< while set, `is_type` stands for every `as_type`
    QString is_type = "1";

    void of_read_config_program();
    bool of_checkparameter(bool ab_tip) override;

    /// True when the notice stands in `tsktzmx` with its text.
    bool of_internet_download_tzmx(const QString &as_type, const QString &as_fplx, const QString &as_id, const QString &as_nsrsbh,
                                   const QString &as_swjgdm, const QString &as_skpbh, bool ab_tip1 = true, bool ab_tip2 = true);

protected:
    /// Follows the message about a setting that is missing.
    virtual void ask_for(exchange_setting) {}

    // --- The course of one message, in this order
    bool begin_exchange(const QString &as_type, bool ab_tip1, bool ab_tip2);
    /// Removes what earlier exchanges left, so that none of it is read as the reply, and tells where to write the request.
    QString start_request();
    bool send_request(const QString &as_type, bool ab_tip1, bool ab_tip2);
    QString reply_file() const { return work_file(is_downloadxml); }
    static bool is_accepted(const reply_message &reply, bool ab_tip);
    bool end_exchange(); ///< removes its files; always true

    /// Commits what was written, or takes it back and tells the operator.
    static bool finish_saving(bool written, bool ab_tip);

private:
    QString type_in_force(const QString &as_type) const { return ib_test ? is_type : as_type; }
};
