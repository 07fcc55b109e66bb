#pragma once

#include "outside/transfer/transfer_control.h"
#include "runtime/controls/controls.h"

/// The transfer control as a window holds it: one call of it each.
///
/// `ab_tip1` tells the operator of a failure; `ab_tip2` shows the please-wait notice while the control works.
class transfer_calls : public rt::service
{
public:
    using service::service;

    /// User and password count for the proxy type that takes them, host and port for one that has a server.
    bool of_setproxyservertype(const QString &as_proxytype, const QString &as_proxyhost, const QString &as_proxyport,
                               const QString &as_username, const QString &as_userpasswd, bool ab_tip1, bool ab_tip2 = false);
    bool of_isservercanconnect(const QString &as_server, int al_port, bool ab_tip1, bool ab_tip2 = false);

    bool of_addonefile(const QString &as_surfilename, const QString &as_destfilename, bool ab_tip1, bool ab_tip2 = false);
    bool of_extracefile(const QString &as_zipfile, const QString &as_extracedir, const QString &as_password, bool ab_tip1,
                        bool ab_tip2 = false);

    bool of_postfileto80andsavefile(const QString &as_server, int al_port, const QString &as_urlobj, const QString &as_postfile,
                                    const QString &as_savefile, bool ab_tip1, bool ab_tip2 = false);
    bool of_postfiletosslandsavefile(const QString &as_server, int al_port, const QString &as_urlobj, const QString &as_postfile,
                                     const QString &as_savefile, bool ab_tip1, bool ab_tip2 = false);
    bool of_gethttptofile(const QString &as_url, const QString &as_filename, bool ab_tip1, bool ab_tip2 = false);
    bool of_getssltofile(const QString &as_server, int al_port, const QString &as_urlobj, const QString &as_savepathfilename, bool ab_tip1,
                         bool ab_tip2 = false);

    /// A port as the settings hold it; 0, which the control refuses, for what is none.
    static int port_number(const QString &port);

protected:
    static constexpr char exchange_failed[] = "客户端与服务器交互信息失败！";
    /// Tells the reason when `ab_tip` says so. Returns false, for the caller to return.
    static bool refuse(const QString &reason, bool ab_tip);

private:
    static bool call(const char *failure, bool ab_tip1, bool ab_tip2, const std::function<bool()> &method);

    transfer_control control_;
};
